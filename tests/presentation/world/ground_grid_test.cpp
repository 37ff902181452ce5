/*
 * Asks a grid built of boxes for what lies at single places and expects the indices of the boxes
 * there, in ascending order, judged by x and z alone.
 */
#include "presentation/world/ground_grid.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Engine;
using namespace Quarvel;
using testing::IsEmpty;

TEST(GroundGrid, ItFindsWhatLiesAtAPlaceAlsoRightAtAnEdge) {
    // The default box never turns up. At (4, 4.5) three answer, as edges count: box 2 with its
    // corner and box 3 with its side.
    const std::vector<Bounds> things{
        {{-10, 0, -10}, {10, 0, 10}}, {}, {{-2, 1, 3}, {4, 5, 4.5f}}, {{4, 0, 4}, {10, 1, 10}}};
    const GroundGrid grid(things);
    const struct {
        glm::vec3 Place;
        std::vector<int> Things;
    } cases[]{
        {{-10, 0, -10}, {0}},      {{10, 0, 10}, {0, 3}}, {{0, 0, 0}, {0}}, {{-2, 99, 3}, {0, 2}},
        {{4, 0, 4.5f}, {0, 2, 3}}, {{9, -9, 4}, {0, 3}},  {{12, 0, 0}, {}}, {{0, 0, -1e9f}, {}},
    };
    for (const auto& [place, expected] : cases) {
        const auto found = grid.At(place);
        EXPECT_THAT(std::vector(found.begin(), found.end()), testing::ElementsAreArray(expected))
            << place.x << ", " << place.z;
    }
    EXPECT_THAT(GroundGrid().At({0, 0, 0}), IsEmpty());
}
