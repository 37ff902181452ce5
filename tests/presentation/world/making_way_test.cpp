// What stands between the eye and the player's hero.
#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"
#include "presentation/world/level_dressing.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

/// The pink shirt of the player's hero on a level, seen from behind as in a match.
class Shirt {
public:
    explicit Shirt(const std::string& level)
        : _eye(*_player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 50}})").Find<Camera>()),
          _level(*_player.Make(fmt::format(R"({{"Template": "Looks/Moods/{0}"}})", level))
                      .FindInTree<LevelDressing>()) {
        ModelShape& shape = _model.Shapes.emplace_back();
        shape.Size = {0.7f, 0.4f, 0.4f};
        shape.Color = shape.Bottom = "#FF00FF";
        shape.Unlit = 1;
        _shirt.Model = &_model;
        _shirt.Materials = {Assets::Load<Material>("Materials/Own"),
                            Assets::Load<Material>("Materials/SeeThrough"),
                            Assets::Load<Material>("Materials/Behind")};
        // The whole scene is searched through its top object, because the particle systems need
        // not hang below the level's own object.
        for (auto* fireflies : _level.Object().Scene()->Top.FindAllInTree<ParticleSystem>())
            fireflies->Stop(); // one may fly past
        _player.Frames();
    }
    // The globals belong to the main stage and not to this object. Without the removal, the last
    // hero's position would still be set when the next level's Shirt is built.
    ~Shirt() { MainStage().Globals.Remove("LocalCharacterPos"); }

    /// Of whoever can stand there with dry feet, beside a slope or an edge.
    std::optional<glm::vec3> MiddleAt(glm::vec2 place) const {
        // Looks down from a height of 9. Where there is no floor, -9 stands in, so beside an
        // ordinary floor a drop into nothing counts as an edge.
        auto floorAt = [&](float x, float z) {
            return _level.FloorBelow({place.x + x, 9, place.y + z}).value_or(-9);
        };
        const float floor = floorAt(0, 0);
        bool isAtEdge = false, isWithinWall = false;
        // Nine directions, the middle included, are sampled at two distances. From a floor at 1, a
        // step up to 1.3 makes an edge when it is 1.5 away, but no wall when it is 0.6 away, since
        // 0.3 is below the 0.4 allowed there.
        for (float x : {-1, 0, 1})
            for (float z : {-1, 0, 1}) {
                isAtEdge |= std::abs(floorAt(1.5f * x, 1.5f * z) - floor) > 0.25f;
                isWithinWall |= floorAt(0.6f * x, 0.6f * z) > floor + 0.4f;
            }
        const glm::vec3 foot(place.x, floor + 0.1f, place.y);
        const auto* water = _level.Object().FindInTree<OpenWater>();
        // A level need not have open water, so the pointer may be null. An empty result tells the
        // caller to skip the place.
        if (water && water->Holds(foot)) return {};
        // Flat places far from an edge are refused too, as they are not what is being tested. The
        // comparison with foot is exact: the place counts only if AwayFromWalls gives back the
        // very same point, so the slightest push rules it out.
        if (!isAtEdge || isWithinWall || _level.AwayFromWalls(foot, 0.6f) != foot) return {};
        return foot + 0.9f * Math::Up;
    }

    // Puts the shirt and the eye in place, draws, and samples two points on the shirt's back. Both
    // must show pink, so half a shirt is not enough. Only this height above his middle is looked
    // at, which is why cover may hide his legs.
    bool IsSeen(const glm::vec3& hero, float yaw) {
        const glm::quat behind = Math::FromEuler({0, yaw, 0});
        _shirt.Object().LocalPosition = hero + Height * Math::Up;
        _shirt.Object().LocalRotation = behind;
        // The offset is turned with him, so the eye is behind him at any yaw. With yaw 0 and his
        // middle at (0, 1, 0), it is at (0, 5.4, -7.6).
        _eye.Object().LocalPosition = hero + behind * glm::vec3(0, 4.4f, -7.6f);
        _eye.Object().LocalRotation = Math::FromEuler({20.5f, yaw, 0});
        // Must be set before the frames run, so that the picture taken after them is drawn with
        // this position and not the one of the call before.
        MainStage().Globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
        _player.Frames();
        const Picture picture = _player.Picture();
        for (float aside : {-0.15f, 0.15f}) {
            // 0.2 is half the shirt's depth of 0.4, which puts the points on the face towards the
            // eye. 0.15 aside is well within half its width of 0.35.
            const glm::vec3 place = hero + behind * glm::vec3(aside, Height, -0.2f);
            const glm::ivec2 pixel(glm::vec2(_eye.WorldToScreenPoint(place)));
            const Color seen = picture.At(pixel.x, pixel.y);
            // Compares channels instead of an exact colour, so a tinted pink still passes: 0.8,
            // 0.5, 0.8 does, as 0.8 is not below 0.75. Any grey fails, since its channels are
            // equal.
            if (std::min(seen.R, seen.B) < seen.G + 0.25f) return false;
        }
        return true;
    }

private:
    static constexpr float Height = 0.35f; // above his middle

    // Declared first because the initializers of the references below call Make on it. Members are
    // built in order of declaration, whatever the order in the constructor's list.
    Tests::Player _player{{320, 180}};
    Model _model;
    MeshRenderer& _shirt = _player.Make("{}").Add<MeshRenderer>();
    Camera& _eye;
    LevelDressing& _level;
};

/// A piece of its own.
void MakeWay(Obstacle& cover, const Sight& sight) {
    // The cover's own answer is passed straight on, so no neighbour has a say in it.
    cover.MakeWay(cover.Hides(sight), sight);
}

TEST(MakingWay, CoverIsClearWhileItHidesThePlayersHeroAndComesBackAfterAWhile) {
    Tests::Player player({16, 16});
    using enum LevelBlock::Kind;
    const LevelBlock wall{Wall, {0, 0, 0}, {4, 2.5f, 1}}, low{Wall, {0, 0, 0}, {4, 1.6f, 1}},
        house{Wall, {0, 0, 0}, {4, 4, 3}}, raised{Wall, {0, 2.4f, 0}, {4, 2, 1}},
        post{Wall, {0, 0, 0}, {1, 1.2f, 1}}, baseWall{Wall, {0, 0, 0}, {6, 1.5f, 1}},
        railing{Wall, {0, 0, 0}, {6, 0.85f, 1}};
    const glm::vec3 eye(0, 5, -6), near(0, 3.5f, -2.2f);
    struct Case {
        const char* Name;
        LevelBlock Block;
        glm::vec3 Eye, Hero;
        // Top is given apart from the block's height and may differ from it: the house is 4 high,
        // yet its Top is 2.5 in "below its roof".
        float Top, Rise;
        bool IsClear;
    };
    // Heroes are given by their middle, 1 above the floor they stand on. In "behind it" the line
    // from the eye leaves the wall's far side, at z 0.5, at a height of 1.39, below 2.5. In
    // "behind low cover" it is at 1.67 there, just above 1.6. The line alone does not decide: it
    // also passes over the post of 1.2, which must still clear.
    for (const auto& [name, block, from, hero, top, rise, isClear] :
         {Case{"behind it", wall, eye, {0, 1, 1.2f}, 2.5f, 0, true},
          {"behind low cover", low, eye, {0, 1, 1.8f}, 1.6f, 0, false},
          {"a post on his ring", post, eye, {0, 1, 1.2f}, 1.2f, 0, true},
          {"a base's wall on his ring", baseWall, eye, {0, 1, 1.2f}, 1.5f, 0, true},
          {"a base's wall before him", baseWall, eye, {0, 1, -1.2f}, 1.5f, 0, false},
          {"a railing on his ring", railing, eye, {0, 1, 0.8f}, 0.85f, 0, false},
          {"a post farther behind him", post, eye, {0, 1, 2.2f}, 1.2f, 0, false},
          {"some way behind it", wall, eye, {0, 1, 2.2f}, 2.5f, 0, true},
          {"only his legs", wall, eye, {0, 1, 4.6f}, 2.5f, 0, false},
          {"half behind its end", wall, eye, {2.7f, 1, 1.2f}, 2.5f, 0, false},
          {"before it", wall, eye, {0, 1, -2}, 2, 0, false},
          {"below its edge", raised, eye, {0, 1, -0.45f}, 4.4f, 0, false},
          {"beside it", wall, eye, {4, 1, 1.2f}, 2, 0, false},
          {"at what reaches out over him", house, eye, {0, 1, -1}, 4, 0, false},
          {"behind what reaches out over him", house, eye, {0, 1, 1}, 4, 0, true},
          {"on it", wall, eye, {0, 3.5f, 0}, 2.5f, 0, false},
          {"below its roof", house, eye, {0, 2.8f, 0}, 2.5f, 0, true},
          {"riding on it", house, eye, {0, 3, 0}, 2, 0.1f, false},
          {"at the eye", house, near, {9, 1, 9}, 4, 0, true},
          {"beside the eye", house, near, {0, 1, -9}, 4, 0, false}}) {
        Obstacle cover{.Block = block, .Motion = {.Rise = rise}, .Top = top, .Bone = &player.Make("{}")};
        MakeWay(cover, {from, hero, 0.7f});
        EXPECT_EQ(cover.Clear.Way > 0.5f, isClear) << name;
        // Eight short looks of 0.25, by turns away from the case's place and back to it, must not
        // tip the cover either way: clear cover stays clear, and the rest does not add up short
        // moments until it clears.
        for (int i = 0; i < 4; i++) // he looks out of it now and then
            for (const glm::vec3& place : {glm::vec3(9, 1, -9), hero}) {
                MakeWay(cover, {from, place, 0.25f});
                EXPECT_EQ(cover.Clear.Way > 0.5f, isClear) << name;
            }
        // One long step without a place for the hero must bring every cover back completely, hence
        // the exact 0.
        MakeWay(cover, {eye, {}, 3});
        EXPECT_EQ(cover.Clear.Way, 0) << name;
    }
    Obstacle passed{.Block = wall, .Top = 2.5f, .Bone = &player.Make("{}")};
    MakeWay(passed, {eye, glm::vec3(0, 1, 1.2f), 0.7f});
    // Now eye and hero are both on the near side of the wall. A step of 0.2 has to end it, though
    // the loop above lets clear cover outlast 0.25 of looking elsewhere.
    MakeWay(passed, {{0, 5, -9}, glm::vec3(0, 1, -3), 0.2f});
    EXPECT_EQ(passed.Clear.Way, 0) << "at once, when he has it before him";
}

TEST(MakingWay, CoverThatRocksStandsOnItsFoot) {
    Tests::Player player({16, 16});
    const glm::vec3 foot(7, 1, -4);
    // Turned by 90 degrees, the block's length of 3 lies along the world's z axis. The checks on
    // the up axis below depend on that.
    const LevelBlock block{LevelBlock::Kind::Wall, foot, {3, 1, 1}, 90};
    Obstacle boat{.Block = block, .Motion = {.Rock = 10, .Time = 2}, .Bone = &player.Make("{}")};
    float steepest = 0;
    // Sixteen steps of 0.125 make 2, the whole Motion.Time, so the steepest lean is met on the
    // way.
    for (int i = 0; i < 16; i++) {
        player.Wait(0.125f);
        MakeWay(boat, {{0, 5, 9}, {}, 0.1f});
        const glm::mat4 placed = boat.Bone->WorldMatrix();
        // The matrix has to leave the foot where it is. Rocking by 10 degrees about the world's
        // origin instead would carry this foot off by about 0.7.
        EXPECT_LT(glm::distance(glm::vec3(placed * glm::vec4(foot, 1)), foot), 0.01f);
        // Column 1 is the bone's up axis in the world. It may lean along z, the block's length,
        // but not along x.
        EXPECT_NEAR(placed[1].x, 0, 0.01f) << "it rocks along its length";
        steepest = std::max(steepest, std::abs(placed[1].z));
    }
    // For a unit axis the sideways part is the sine of the lean, about 0.174 at 10 degrees.
    EXPECT_NEAR(steepest, std::sin(glm::radians(10.f)), 0.02f);
}

// Top equals the block's height here. The bone is an object made by the player, so the player has
// to outlive the cover.
Obstacle Cover(Tests::Player& player, float height) {
    const LevelBlock block{LevelBlock::Kind::Wall, {0, 0, 0}, {4, height, 1}};
    return {.Block = block, .Top = height, .Bone = &player.Make("{}")};
}

TEST(MakingWay, CoverStaysWhenThePlayersHeroOnlyRunsPastBehindItOrIsHigherThanIt) {
    Tests::Player player({16, 16});
    Obstacle high = Cover(player, 2.5f), low = Cover(player, 1.6f);
    const Sight sight{{0, 5, -6}, glm::vec3(0, 1, 1.2f), 0.4f};
    // Each pass adds 0.4 of hiding. After the first the high cover is still untouched, after the
    // second, at 0.8, it is wholly clear. The low one stays at 0 through both.
    for (const bool isClear : {false, true}) {
        MakeWay(high, sight);
        EXPECT_EQ(high.Clear.Way, isClear);
        MakeWay(low, sight);
        EXPECT_EQ(low.Clear.Way, 0);
    }
}

TEST(MakingWay, CoverShrinksAwayWithinATenthOfASecond) {
    Tests::Player player({16, 16});
    Obstacle cover = Cover(player, 2.5f);
    Sight sight{{0, 5, -6}, glm::vec3(0, 1, 1.2f)};
    // The times add up over the calls: full size at 0.59, three quarters at 0.64 and nothing at
    // 0.70. The steps therefore depend on their order.
    for (auto [time, size] : {std::pair(0.59f, 1.f), {0.05f, 0.75f}, {0.06f, 0.f}}) {
        sight.Time = time;
        MakeWay(cover, sight);
        EXPECT_NEAR(cover.Clear.SizeLeft(), size, 0.01f);
    }
}

TEST(MakingWay, CoverIsClearWhileItFillsMuchOfThePicturesFoot) {
    Tests::Player player({160, 90});
    const glm::vec3 hero(0, 1, 0);
    SceneObject& eye = player.Make(R"({"Rotation": [20.5, 0, 0], "Camera": {"FieldOfView": 50}})");
    eye.LocalPosition = hero + glm::vec3(0, 4.4f, -7.6f);
    // The last value holds the places at the picture's foot, worked out from this camera's view,
    // so the eye must be placed before it is read.
    const Sight sight{eye.LocalPosition, hero, 0.7f, PlacesAtFoot(eye.Find<Camera>()->View(), hero)};
    struct Case {
        const char* Name;
        glm::vec3 Foot, Size;
        float Yaw;
        bool IsClear;
    };
    // These covers are judged by the picture and not by hiding him: the line to him runs along x
    // 0, while the first booth spans x -3.2 to -1.6. The turned walls differ only in their foot;
    // moving it from x 3.05 to 2.65 and z -2.2 to -1.7 is enough to keep the wall.
    for (const auto& [name, foot, size, yaw, isClear] :
         {Case{"a booth behind him", {-2.4f, 0, -2.2f}, {1.6f, 3, 1.6f}, 0, true},
          {"a bollard there", {-2.4f, 0, -2.2f}, {0.4f, 1, 0.4f}, 0, false},
          {"a booth beside him", {-2.4f, 0, 0.6f}, {1.6f, 3, 1.6f}, 0, false},
          {"what is below the picture", {-2.4f, 0, -4.5f}, {1.6f, 1, 1.6f}, 0, false},
          {"a wall that ends beside him", {3.05f, 0, -2.2f}, {7, 2.5f, 0.8f}, 50, true},
          {"a wall whose end stops his shots", {2.35f, 0, -1.8f}, {7, 2.5f, 0.8f}, 50, false},
          {"one that stops those at an enemy aside", {2.65f, 0, -1.7f}, {7, 2.5f, 0.8f}, 50, false}}) {
        const LevelBlock block{LevelBlock::Kind::Wall, foot, size, yaw};
        Obstacle cover{.Block = block, .Top = size.y, .Bone = &player.Make("{}")};
        MakeWay(cover, sight);
        EXPECT_EQ(cover.Clear.Way == 1, isClear) << name;
    }
}

TEST(MakingWay, LooseCoverIsClearWhereverItHidesThePlayersHero) {
    Tests::Player player({16, 16});
    const glm::vec3 hero(-11.5f, 1, 5);
    // The eye looks along x here, so in the offsets below negative x is behind him, towards the
    // eye, and z is aside.
    player.Make(R"({"Rotation": [20.5, 90, 0], "Camera": {"FieldOfView": 50}})").LocalPosition =
        hero + glm::vec3(-7.6f, 4.4f, 0);
    auto& level = *player.Make(R"({"Template": "Looks/Moods/ToyBox"})").FindInTree<LevelDressing>();
    auto& barrel = *player.Make(R"({"Template": "Looks/Props/Barrel"})").Find<MeshRenderer>();
    level.Add(barrel);
    ShaderValues& globals = MainStage().Globals;
    globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
    // The same barrel is moved on from check to check, so each starts from the state the last one
    // left. "beside him" thus also shows that a barrel that was gone comes back within 0.8.
    auto isClearAt = [&](const glm::vec3& fromHero) {
        barrel.Object().LocalPosition = hero + fromHero;
        player.Wait(0.8);
        return barrel.SizeLeft == 0;
    };
    EXPECT_TRUE(isClearAt({-0.9f, 0.2f, 0})) << "on another";
    EXPECT_TRUE(isClearAt({-0.9f, -1, 0})) << "on his ring";
    EXPECT_FALSE(isClearAt({-0.9f, -1, 1.6f})) << "beside him";
    EXPECT_FALSE(isClearAt({-4.5f, -1, 0})) << "he is seen over it";
    EXPECT_FALSE(isClearAt({2, 0, 0})) << "ahead of him";

    auto& wall = *player.Make(R"({"Template": "Looks/Consumables/Wall", "Rotation": [0, 45, 0]})")
                      .Find<MeshRenderer>();
    level.Add(wall);
    for (const float aside : {0.f, 1.6f}) {
        wall.Object().LocalPosition = hero + glm::vec3(-1, -1, aside);
        player.Wait(1.2);
        EXPECT_EQ(wall.SizeLeft == 0, aside == 0) << "a wall, " << aside << " aside";
    }
    // From here on only the wall's own rising may change its size, so the hero's position is taken
    // away first.
    globals.Remove("LocalCharacterPos");

    wall.Object().SetActive(false);
    player.Frames(2);
    wall.Object().SetActive(true);
    player.Frames(2);
    EXPECT_LT(wall.SizeLeft, 0.8f) << "it rises out of the floor";
    player.Wait(0.2);
    EXPECT_EQ(wall.SizeLeft, 1);
}

TEST(MakingWay, CoverThatTouchesBecomesClearAsOneThing) {
    struct Case {
        const char* Level;
        glm::vec3 Hero;
        std::vector<glm::vec3> Parts, Others;
    };
    // Behind him: a low counter with the booth beside it, before a cart; and four pearls, before a cushion
    for (const auto& [level, hero, parts, others] :
         {Case{"Carousel", {-18.8f, 1, 0}, {{-21.9f, 1, 0.5f}, {-21.1f, 1.1f, -3.7f}}, {{-10.8f, 0.8f, 0}}},
          {"JewelCase",
           {-11.6f, 1, 0.4f},
           {{-14.4f, 1, 2.36f}, {-14, 1, 1.06f}, {-14, 1, -0.26f}, {-14.4f, 1, -1.56f}},
           {{-8.8f, 1.4f, -5.4f}}}}) {
        Tests::Player player({320, 180});
        const Camera& eye =
            *player.Make(R"({"Rotation": [20.5, 90, 0], "Camera": {"FieldOfView": 50}})").Find<Camera>();
        eye.Object().LocalPosition = hero + glm::vec3(-7.6f, 4.4f, 0);
        player.Make(fmt::format(R"({{"Template": "Looks/Moods/{0}"}})", level));
        player.Frames();
        // Taken before the hero's position is set, with all cover still whole, to be compared with
        // the picture after it.
        const Picture whole = player.Picture();
        MainStage().Globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
        player.Wait(1.2);
        const Picture clear = player.Picture();
        // Distance between the colours at one pixel of both pictures. A change of 0.05 in each
        // channel gives about 0.087 and counts as cleared; 0.015 in each gives about 0.026 and
        // counts as unchanged.
        auto change = [&](const glm::vec3& place) {
            const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
            return glm::distance(whole.At(pixel.x, pixel.y).Rgb(), clear.At(pixel.x, pixel.y).Rgb());
        };
        for (const glm::vec3& part : parts)
            EXPECT_GT(change(part), 0.07f) << level << " " << part.x << " " << part.z;
        for (const glm::vec3& other : others)
            EXPECT_LT(change(other), 0.03f) << level << " " << other.x << " " << other.z;
        // Has to happen within the loop, or the next level's first picture would already be drawn
        // with a hero.
        MainStage().Globals.Remove("LocalCharacterPos");
    }
}

TEST(MakingWay, TheCarouselsTentIsClearForWhoeverStandsAtItsRimAndItsHorsesHideNoEnemy) {
    Tests::Player player({16, 16});
    SceneObject& eye = player.Make(R"({"Rotation": [30, 0, 0], "Camera": {"FieldOfView": 50}})");
    SceneObject& mood = player.Make(R"({"Template": "Looks/Moods/Carousel"})");
    const auto* tent = mood.FindByPath("Pavilion")->Find<MeshRenderer>();
    // The one place where the tent must stay is about 5.5 from the origin in x and z. The nearest
    // one where it must clear is about 6.2 away.
    for (auto [x, z, eyeAbove, isClear] : {std::tuple(0.f, 7.f, 5.8f, true),
                                           {1.4f, 6.f, 5.8f, true},
                                           {2.2f, 5.f, 5.8f, false},
                                           {0.f, 8.f, 4.4f, true},
                                           {1.4f, 8.6f, 4.4f, true}}) {
        const glm::vec3 hero(x, 2.4f, z);
        MainStage().Globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
        eye.LocalPosition = hero + glm::vec3(0, eyeAbove, -7.6f); // higher to look over him at an enemy
        player.Wait(1);
        EXPECT_EQ(tent->Overrides.GetFloat("_Left") < 0.5f, isClear) << x << " " << z;
    }
    MainStage().Globals.Remove("LocalCharacterPos");

    const auto& level = *mood.FindInTree<LevelDressing>();
    EXPECT_TRUE(level.AreInSight({0, 2.4f, -2}, {0, 2.4f, 0.6f})) << "over a horse";
    EXPECT_FALSE(level.AreInSight({0, 2.4f, 2.5f}, {0, 2.4f, 6.5f})) << "through the tent";
}

TEST(MakingWay, NoSlopeOrEdgeHidesMoreThanTheLegsOfThePlayersHero) {
    for (const char* level : {"ToyBox", "Carousel", "LanternWalk", "JewelCase"}) {
        Shirt shirt(level);
        int places = 0;
        // Eleven columns by sixteen rows make 176 places for each level, of which MiddleAt keeps
        // those at a slope or an edge.
        for (float x = -22.5f; x < 23; x += 4.5f)
            for (float z = -19.5f; z < 20; z += 2.5f) {
                const std::optional<glm::vec3> hero = shirt.MiddleAt({x, z});
                places += hero.has_value();
                // Testing hero in the condition skips refused places and keeps the empty optional
                // from being read.
                for (float yaw = 0; hero && yaw < 360; yaw += 90)
                    EXPECT_TRUE(shirt.IsSeen(*hero, yaw))
                        << level << " " << x << " " << hero->y << " " << z << " " << yaw;
            }
        // Without this, a level where every place was refused would pass with nothing checked.
        EXPECT_GT(places, 15) << level;
    }
}

} // namespace
