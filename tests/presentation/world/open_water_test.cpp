// The water that heroes wade through.
#include <gtest/gtest.h>

#include "engine/rendering/camera.h"
#include "engine/rendering/stage.h"
#include "presentation/world/open_water.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

TEST(OpenWater, FoamsAroundWhatStandsInItAndSplashesOnlyWhereItIsWet) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [1, 12, 7.3], "Rotation": [90, 0, 0], "Camera": {"FieldOfView": 40}})")
             .Find<Camera>();
    SceneObject& level = player.Make(R"({"Template": "Looks/Moods/LanternWalk"})");
    auto& water = *level.FindInTree<OpenWater>();
    const glm::vec3 pool(1, 0, 7.3f), quay(-13, 1.2f, 5);
    EXPECT_TRUE(water.Holds(pool));
    EXPECT_FALSE(water.Holds(pool + glm::vec3(0, 2, 0)));
    EXPECT_FALSE(water.Holds(quay));
    EXPECT_FALSE(water.Holds({500, 0, 0}));

    auto brightest = [&](bool isSurrounded) {
        if (isSurrounded) water.Surround({{pool.x, pool.z}});
        player.Frames();
        const Picture picture = player.Picture();
        float found = 0;
        for (float away = 0.25f; away < 1; away += 0.05f) {
            const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(pool + glm::vec3(away, 0, 0))));
            found = std::max(found, picture.At(pixel.x, pixel.y).R);
        }
        return found;
    };
    const float calm = brightest(false);
    EXPECT_GT(brightest(true), calm + 0.2f);

    auto drops = [&] {
        std::size_t count = 0;
        for (ParticleSystem* system : water.Object().FindAllInTree<ParticleSystem>())
            count += system->Particles().size();
        return count;
    };
    water.Splash(quay, 1);
    EXPECT_EQ(drops(), 0);
    water.Splash(pool, 1);
    EXPECT_GT(drops(), 5);
}

TEST(OpenWater, IsSeenThroughTheBankThatHidesItAroundThePlayersHero) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player
             .Make(R"({"Position": [-5, 5.4, -16], "Rotation": [20.5, 0, 0], "Camera": {"FieldOfView": 50}})")
             .Find<Camera>();
    player.Make(R"({"Template": "Looks/Moods/LanternWalk"})");
    auto isWater = [&](const glm::vec3& place) {
        player.Wait(0.5);
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
        const Color seen = player.Picture().At(pixel.x, pixel.y);
        return seen.B > 1.5f * seen.R;
    };
    const glm::vec3 besideHim(-4.2f, 0, -8.4f), belowTheQuay(-4.2f, 0, -9.4f);
    EXPECT_FALSE(isWater(besideHim));
    for (auto [x, height, isShown] : {std::tuple(-5.f, 2.2f, false), // he leaps across
                                      {-5.f, 1.f, true},
                                      {-7.f, 2.2f, false}, // he hops away
                                      {-5.f, 2.2f, true},
                                      {-5.f, 4.f, false}}) {
        MainStage().Globals.SetVector("LocalCharacterPos", {x, height, -8.4f, 0});
        EXPECT_EQ(isWater(besideHim), isShown) << x << " " << height;
        EXPECT_FALSE(isWater(belowTheQuay)) << x << " " << height;
    }
    MainStage().Globals.Remove("LocalCharacterPos");
}

} // namespace
