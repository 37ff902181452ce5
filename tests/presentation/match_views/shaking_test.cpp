// How a camera shakes.
#include <gtest/gtest.h>

#include "presentation/match_views/camera/shaking.h"

using namespace Quarvel;

TEST(Shaking, SwingsFromWhereTheCameraIsAndComesBackThere) {
    for (int shake = 0; shake < 20; shake++) {
        Shaking shaking;
        shaking.Amplitude = glm::vec3(1);
        shaking.Period = glm::vec3(20);
        shaking.ShortestTime = shaking.LongestTime = 1;
        shaking.Begin(ShakePower::Normal, 0);
        glm::vec3 before{0};
        float furthest = 0, fastest = 0;
        // Ninety frames of 1/60 s make 1.5 s, half a second more than the shake lasts, so the last
        // offset has to be exactly zero.
        for (int frame = 0; frame < 90; frame++) {
            const glm::vec3 offset = shaking.Follow({0, 0, 1}, 1 / 60.f);
            furthest = std::max(furthest, std::abs(offset.x));
            // The exchange stores this offset and hands back the one of the frame before, so the
            // difference is the jump between two frames.
            fastest = std::max(fastest, std::abs(offset.x - std::exchange(before, offset).x));
        }
        EXPECT_GT(furthest, 0.8f);
        EXPECT_LT(fastest, 0.4f) << "metres between two pictures";
        EXPECT_EQ(before, glm::vec3(0));
    }
}
