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
    // The camera hangs straight above the pool point at a height of 12 and looks down, so a step
    // along x from the pool is a step across the picture.
    const glm::vec3 pool(1, 0, 7.3f), quay(-13, 1.2f, 5);
    EXPECT_TRUE(water.Holds(pool));
    // The height counts as well: two units above the same spot is no longer in the water.
    EXPECT_FALSE(water.Holds(pool + glm::vec3(0, 2, 0)));
    EXPECT_FALSE(water.Holds(quay));
    EXPECT_FALSE(water.Holds({500, 0, 0}));

    // Nothing here takes the surrounding back, so the calm water has to be measured before the
    // surrounded one.
    auto brightest = [&](bool isSurrounded) {
        if (isSurrounded) water.Surround({{pool.x, pool.z}});
        player.Frames();
        const Picture picture = player.Picture();
        float found = 0; // foam is pale blue, and the lanterns' light on the water is golden
        // Looks along a line from 0.25 to just under 1 beside the point and keeps the bluest
        // pixel, so the foam may lie anywhere in that stretch.
        for (float away = 0.25f; away < 1; away += 0.05f) {
            const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(pool + glm::vec3(away, 0, 0))));
            found = std::max(found, picture.At(pixel.x, pixel.y).B);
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
    // The dry splash comes first, because drops() counts every living particle and those of the
    // pool would still be there. No frame runs in between, so a splash has to emit at once.
    water.Splash(quay, 1);
    EXPECT_EQ(drops(), 0);
    water.Splash(pool, 1);
    EXPECT_GT(drops(), 5);
}

TEST(OpenWater, ThePlayersHeroWhoWadesBehindABankIsSeenThroughItDownToTheWater) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [9, 6, -25], "Rotation": [35, 0, 0], "Camera": {"FieldOfView": 50}})")
             .Find<Camera>();
    player.Make(R"({"Template": "Looks/Moods/LanternWalk"})");
    Model model;
    ModelShape& shape = model.Shapes.emplace_back();
    shape.Size = {0.6f, 2, 0.6f};
    shape.Color = shape.Bottom = "#FF0000";
    shape.Unlit = 1;
    auto& hero = player.Make(R"({"Position": [9, 1, -18.1]})").Add<MeshRenderer>();
    hero.Model = &model;
    hero.Materials = {Assets::Load<Material>("Materials/Own"), Assets::Load<Material>("Materials/SeeThrough"),
                      Assets::Load<Material>("Materials/Behind")};
    MainStage().Globals.SetVector("LocalCharacterPos", {9, 1, -18.1f, 0});
    player.Frames();
    const Picture picture = player.Picture();
    // The value belongs to the main stage and not to this test, so it is taken away once the
    // picture is made.
    MainStage().Globals.Remove("LocalCharacterPos");
    auto isSeenAt = [&](float height) {
        // The point lies 0.3 nearer to the camera than the hero's centre, which is half the
        // shape's depth of 0.6.
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint({9, height, -18.4f})));
        const Color seen = picture.At(pixel.x, pixel.y);
        // Red must be more than twice the other channels: (0.6, 0.2, 0.1) passes, since 0.6 > 0.4,
        // while a mere tint of red does not.
        return seen.R > 2 * std::max(seen.G, seen.B);
    };
    EXPECT_TRUE(isSeenAt(1.5f));
    EXPECT_TRUE(isSeenAt(0.8f));
    EXPECT_FALSE(isSeenAt(0.2f));
}

} // namespace
