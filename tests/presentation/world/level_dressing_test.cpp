// What is built of a level's shapes, and how it makes way for the player's hero.
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "engine/physics/physics_authoring.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/light.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"
#include "presentation/world/floor_painting.h"
#include "presentation/world/level_dressing.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

/// Blocks in their own shapes on a green lawn.
constexpr std::string_view Park =
    R"({"Sky": "Looks/Moods/MorningAir", "LevelDressing": {"Level": "Levels/ToyBox", "Colors": {
    "lawn": "#74D45E", "lawnDark": "#68C957", "west": "#2CC4C9", "east": "#8F7BEA", "westYard": "#BDEBEA", "eastYard": "#E6D9F7",
    "wall": "#FFF4E0", "wallFoot": "#E3D5F0", "plinth": "#6C66B0", "slope": "#FFE6BC", "slopeFoot": "#FAC98F",
    "tile": "#9C98E8", "tileDark": "#8C86DC", "deck": "#9C98E8", "deckDark": "#8C86DC", "line": "#FFFAF0"}}})";

// Counts the blocks by kind, sixteen in all, then measures the floor at places of known height.
// The counts alone wouldn't tell if a block lay in the wrong place or sloped the wrong way.
TEST(LevelBlocks, AreWhatBlocksInTheArena) {
    const std::vector<LevelBlock> blocks = FindLevelBlocks(*Assets::Load<SceneObject>("Levels/ToyBox"));
    using enum LevelBlock::Kind;
    for (auto [kind, count] :
         {std::pair(Ground, 1), {Stage, 1}, {Border, 4}, {Platform, 2}, {Ramp, 4}, {Pillar, 4}})
        EXPECT_EQ(std::ranges::count(blocks, kind, &LevelBlock::Is), count) << int(kind);

    // Blocks lie above one another, so the highest floor counts: in the middle the stage's 1.2
    // wins over the lawn beneath it. A block without a floor there counts as -10, so a place over
    // no block fails the check instead of throwing.
    auto floorAt = [&](glm::vec2 place) {
        float highest = -10;
        for (const LevelBlock& block : blocks)
            highest = std::max(highest, block.FloorAt(place).value_or(-10));
        return highest;
    };
    // The stage and its slope, the lawn, a balcony, and a quarter up its ramp in both halves
    for (glm::vec3 place : {glm::vec3(0, 1.2f, 0),
                            {8, 0.6f, 0},
                            {18, 0, 3},
                            {-10, 2.4f, 16},
                            {-19, 0.6f, 17.5f},
                            {19, 0.6f, -17.5f}})
        EXPECT_NEAR(floorAt({place.x, place.z}), place.y, 1e-3) << place.x;
}

/// Seen from above, the corners of what a thing stands on. Round ones stand on little.
std::vector<glm::vec2> FootOf(const PhysicsShapeAuthoring& shape) {
    // Half of its extent to each side. For a round shape half the radius is taken: with a radius
    // of 0.4 the corners lie 0.2 m out on both axes, which is 0.28 m from the middle and so still
    // within the circle.
    const glm::vec3 half =
        shape.Shape == PhysicsShapeType::Box ? shape.Size / 2.f : glm::vec3(shape.Radius / 2);
    std::vector<glm::vec2> corners;
    for (const glm::vec2& side : {glm::vec2(-1, -1), {-1, 1}, {1, -1}, {1, 1}}) {
        // The last component is 1 so that the world matrix also moves the corner and doesn't just
        // turn and scale it. Only x and z are kept; the test below takes the height from the
        // thing's position.
        const glm::vec4 local(shape.Center.x + side.x * half.x, 0, shape.Center.z + side.y * half.z, 1);
        const glm::vec3 corner = shape.Object().WorldMatrix() * local;
        corners.emplace_back(corner.x, corner.z);
    }
    return corners;
}

// Each corner of a loose thing's foot needs a floor at the thing's own height. Otherwise it would
// drop, sink in or jut out over an edge as soon as physics moves it. The same corners may not lie
// within cover.
TEST(LevelBlocks, LooseThingsStandWhollyOnTheirGround) {
    for (const char* name : {"ToyBox", "Carousel", "LanternWalk", "JewelCase"}) {
        const auto level = Assets::Load<SceneObject>(std::string("Levels/") + name);
        const std::vector<LevelBlock> blocks = FindLevelBlocks(*level);
        int count = 0;
        for (const auto* body : level->FindAllInTree<PhysicsBodyAuthoring>()) {
            const SceneObject& thing = body->Object();
            const auto* shape = thing.Find<PhysicsShapeAuthoring>();
            // The search starts at the parent, so the thing's own body can't be what is found. A
            // part of another body needn't stand on the floor, so its height would say nothing
            // here.
            const bool isPart = thing.Parent()->FindInParents<PhysicsBodyAuthoring>();
            if (body->Motion != PhysicsMotion::Dynamic || !shape || isPart) continue;
            count++;
            for (const glm::vec2& corner : FootOf(*shape)) {
                // A corner over no block counts as -10 and fails. There are 5 cm of play up and
                // down.
                EXPECT_NEAR(FloorAt(blocks, corner).value_or(-10), thing.Position().y, 0.05f)
                    << thing.Path() << " at " << corner.x << " " << corner.y;
                // The thing may stand on cover: if both the top and the thing are at 1 m, the top
                // is not more than 5 cm higher, and that passes. Cover with its top at 2 m around
                // a corner of the same thing fails.
                for (const LevelBlock& block : blocks)
                    EXPECT_FALSE(block.IsCover() && block.Top() > thing.Position().y + 0.05f &&
                                 block.DistanceTo(corner) == 0)
                        << thing.Path() << " is within " << block.Name;
            }
        }
        // At least nine things have to be checked in each level, or a filter that lets nothing
        // through would pass unnoticed.
        EXPECT_GT(count, 8) << name;
    }
}

// Shows each of the four levels alone to the same camera and takes two samples of colour from it.
// All eight have to differ, even the two of one level. Rows count from the bottom, so (80, 89)
// lies in the topmost one.
TEST(LevelDressing, EachLevelHasColoursOfItsOwnAndLightOnItsStands) {
    Tests::Player player({160, 90});
    player.Make(R"({"Position": [0, 30, -24], "Rotation": [35, 0, 0], "Camera": {}})");
    std::set<std::string> colors;
    for (const char* name : {"ToyBox", "Carousel", "LanternWalk", "JewelCase"}) {
        SceneObject& level = Instantiate(*Assets::Load<SceneObject>(std::string("Views/Levels/") + name));
        const Picture picture = player.Picture();
        colors.insert({picture.At(50, 30).ToHex(), picture.At(80, 89).ToHex()});
        // The direction in the world that the front of the stands faces. A dot product above 0
        // means that the sun is on that side of them and not behind.
        const glm::vec3 toCamera = level.FindByPath("Stands")->Rotation() * glm::vec3(0, 0, -1);
        EXPECT_GT(glm::dot(level.FindInTree<Sky>()->Atmosphere->ToSun, toCamera), 0)
            << name << ": the podiums would be seen in the shade";
        // The old level has to be gone before the next one is made, or its colours could get into
        // the next picture and its sun into the scene.
        Destroy(level);
        player.Frames();
    }
    EXPECT_EQ(colors.size(), 8);
}

// Changes one property of the air at a time and compares three places with a picture that has none
// of them: a ball made apart from the level, the level's floor and a piece of its cover. What
// should stay may differ by 0.02, what should change has to differ by more than 0.1, so nothing in
// between passes as either.
TEST(LevelDressing, AirLiesOnTheLevelAndNotOnLooseThings) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [-40, 9, 0], "Rotation": [12, 90, 0], "Camera": {"FieldOfView": 20}})")
             .Find<Camera>();
    // A reference, so that look() changes the very air that the sky draws with. The usual values
    // are therefore noted before the first picture and put back after the last.
    Atmosphere& air = *player.Make(R"({"Template": "Looks/Moods/ToyBox"})").FindInTree<Sky>()->Atmosphere;
    player.Make(R"({"MeshRenderer": {"Model": "Models/Props/Ball"}, "Position": [0, 1.2, 0]})");
    auto look = [&](float haze, const Color& calm, const Color& farCover = Color::Clear) {
        air.Haze = haze;
        air.Calm = calm;
        air.FarCover = farCover;
        const Picture picture = player.Picture();
        auto at = [&](const glm::vec3& place) {
            // The camera stands still, so a place falls on the same pixel in each of the four
            // pictures, and only the air can make a difference there.
            const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
            return picture.At(pixel.x, pixel.y).Rgb();
        };
        return std::array{at({0, 1.9f, 0}), at({16, 0, 3}), at({15.6f, 0.8f, -1})};
    };
    const float usualHaze = air.Haze;
    const Color usualCalm = air.Calm, usualFarCover = air.FarCover, dark = Color::Black.WithAlpha(0.3f);
    const auto [ball, floor, books] = look(0, Color::Clear);
    const auto [ballInHaze, floorInHaze, booksInHaze] = look(0.6f, Color::Clear);
    const auto [ballInCalm, floorInCalm, booksInCalm] = look(0, dark);
    const auto [ballFarAway, floorFarAway, booksFarAway] = look(0, Color::Clear, dark);
    air.Haze = usualHaze;
    air.Calm = usualCalm;
    air.FarCover = usualFarCover;
    EXPECT_LT(glm::distance(ball, ballInHaze), 0.02f);
    EXPECT_GT(glm::distance(floor, floorInHaze), 0.1f);
    EXPECT_LT(glm::distance(ball, ballInCalm), 0.02f);
    EXPECT_GT(glm::distance(floor, floorInCalm), 0.1f);
    // The colour for far cover is for cover alone: the books take it on, while the floor near
    // them, about as far from the eye, stays as it was.
    EXPECT_LT(glm::distance(ball, ballFarAway), 0.02f);
    EXPECT_LT(glm::distance(floor, floorFarAway), 0.02f);
    EXPECT_GT(glm::distance(books, booksFarAway), 0.1f);
}

TEST(LevelBlocks, HideWhatIsBehindThem) {
    using enum LevelBlock::Kind;
    // The wall reaches from x = -3 to 3 and is 2 m high. The line from the eye to (0, 1, 0)
    // crosses z = -2 after five sixths of its way, at a height of 6 - 5 * 5/6 = 1.83, so the wall
    // hides that place. Towards (0, 2.5, 0) it crosses at 3.08, above the top, and towards (5, 1,
    // 0) at x = 4.17, beside the end.
    const glm::vec3 eye(0, 6, -12), foot(0, 0, -2);
    // The ramp rises along x. The line to (2.9, 1, 0) leaves it at x = 2.66 and a height of 1.42,
    // where the ramp is 1.89 high and hides the place. The line to (-2.5, 1, 0) leaves it just as
    // high, but over a part of the ramp that is only 0.24 high.
    const LevelBlock wall{Wall, foot, {6, 2, 0.5f}}, turned{Wall, foot, {6, 2, 0.5f}, 90},
        ramp{Ramp, foot, {6, 2, 2}}, border{Border, foot, {40, 30, 1}};
    // The border is 30 m high in its size, yet the place 1 m up behind it is seen, with the line
    // leaving the border at 1.63 m. The place at 0.3 m is hidden, with the line at 1.01 m. So a
    // border hides things only up to a low top, not up to its full size.
    for (auto [block, place, isHidden] : {std::tuple(&wall, glm::vec3(0, 1, 0), true),
                                          {&wall, {0, 1, -4}, false},
                                          {&wall, {5, 1, 0}, false},
                                          {&wall, {0, 2.5f, 0}, false},
                                          {&turned, {1.5f, 1, 2}, false},
                                          {&turned, {0, 1, 2}, true},
                                          {&ramp, {-2.5f, 1, 0}, false},
                                          {&ramp, {2.9f, 1, 0}, true},
                                          {&border, {0, 1, 0}, false},
                                          {&border, {0, 0.3f, 0}, true}})
        EXPECT_EQ(block->Hides(eye, place), isHidden)
            << int(block->Is) << " at " << place.x << ' ' << place.z;
}

// Both blocks have a radius of 4 m at the foot. The stage narrows to 2 m at its top and so slopes
// from there to the rim, while the drum is flat all over.
TEST(LevelBlocks, RoundOnesAreRound) {
    using enum LevelBlock::Kind;
    LevelBlock stage{Stage, {0, 0, 0}, {8, 2, 8}}, drum{Platform, {0, 0, 0}, {8, 2, 8}};
    stage.TopSize = {4, 4};
    for (LevelBlock* block : {&stage, &drum})
        block->IsRound = true;
    // (2.1, 2.1) is 2.97 m from the middle. The slope takes 2 m to fall by 2 m, so 4 - 2.97 = 1.03
    // is left there, and at 3.9 m from the middle 0.1.
    for (auto [place, onStage, onDrum] :
         {std::tuple(glm::vec2(1, 1), 2.f, 2.f), {{2.1f, 2.1f}, 1.03f, 2.f}, {{0, -3.9f}, 0.1f, 2.f}}) {
        EXPECT_NEAR(stage.FloorAt(place).value(), onStage, 0.01f);
        EXPECT_NEAR(drum.FloorAt(place).value(), onDrum, 0.01f);
    }
    EXPECT_FALSE(drum.FloorAt({3, 3})) << "a corner of its box";
    // At z = 3.5 the circle reaches only from x = -1.94 to 1.94, though its box goes from -4 to 4.
    // The line to x = -2.5 thus ends before the drum, and the one to 2.5 passes right through. The
    // last line climbs to 9 m and is already more than 4 m up where it reaches the drum, which is
    // 2 m high.
    const glm::vec3 eye(-10, 1, 3.5f);
    EXPECT_FALSE(drum.Hides(eye, {-2.5f, 1, 3.5f})) << "the corner, too";
    EXPECT_TRUE(drum.Hides(eye, {2.5f, 1, 3.5f}));
    EXPECT_TRUE(drum.Hides(eye, {5, 1, 0}));
    EXPECT_FALSE(drum.Hides(eye, {5, 9, 0}));
}

// "Base gate" begins with both names of the list, and the longer one wins, whatever their order.
// "Old base" doesn't begin with either and gets no look, which is no error.
TEST(LevelStyle, TheLongestNameThatABlockBeginsWithSaysHowItLooks) {
    Model wall, gate;
    const LevelStyle style{.Looks = {{"Base", &wall}, {"Base gate", &gate}}};
    for (auto [name, look] :
         {std::pair("Base", &wall), {"Base wall 2", &wall}, {"Base gate", &gate}, {"Old base", nullptr}}) {
        LevelBlock block;
        block.Name = name;
        EXPECT_EQ(style.LookOf(block), look) << name;
    }
}

// Takes the walls of 2 m and more that have a look. This has to be as large as the block in each
// direction, less 10 cm, or the block would be in the way where nothing is seen. For a block of 3
// by 2.4 by 0.8 m that means more than 2.9 by 2.3 by 0.7.
TEST(LevelStyle, NoCoverReachesFurtherThanItLooks) {
    for (const char* name : {"ToyBox", "Carousel", "LanternWalk", "JewelCase"}) {
        const auto mood = Assets::Load<SceneObject>(std::string("Looks/Moods/") + name);
        const LevelStyle& style = *mood->FindInTree<LevelDressing>();
        for (const LevelBlock& block :
             FindLevelBlocks(*Assets::Load<SceneObject>(std::string("Levels/") + name))) {
            const Model* look = style.LookOf(block);
            if (!look || block.Is != LevelBlock::Kind::Wall || block.Size.y < 2) continue;
            const Bounds& seen = look->Bones().front().Bounds;
            // The height is measured from 0, where the model stands, so what reaches below that
            // doesn't make it any higher. The size is compared as it is, which holds only as long
            // as looks are not scaled to their blocks.
            const glm::vec3 size(seen.Max.x - seen.Min.x, seen.Max.y, seen.Max.z - seen.Min.z);
            EXPECT_TRUE(glm::all(glm::greaterThan(size, block.Size - 0.1f))) << name << ": " << block.Name;
        }
    }
}

/// How wide and deep it is from that height on.
glm::vec2 SizeAbove(const Model& model, float height) {
    // A triangle that crosses the height counts by its corners above it; no cut is made.
    Bounds seen;
    for (const MeshVertex& vertex : model.Triangles().Vertices)
        if (vertex.Position.y > height) seen.Add(vertex.Position);
    // If nothing is above the height, 0 by 0 is returned, and the test below is content with that.
    return seen.IsEmpty() ? glm::vec2(0) : glm::vec2(seen.Size().x, seen.Size().z);
}

TEST(LevelStyle, OnlySlimThingsRiseAboveLowCover) {
    // Cover lower than `eyes` can be looked over, and its look shouldn't undo that. What rises
    // more than 0.25 m above the block's top has to fit a box of less than 0.6 of the block's
    // ground area: for 3 by 0.8 m, less than 1.44 square metres.
    constexpr float eyes = 2, above = 0.25f;
    for (const char* name : {"ToyBox", "Carousel", "LanternWalk", "JewelCase"}) {
        const auto mood = Assets::Load<SceneObject>(std::string("Looks/Moods/") + name);
        const LevelStyle& style = *mood->FindInTree<LevelDressing>();
        for (const LevelBlock& block :
             FindLevelBlocks(*Assets::Load<SceneObject>(std::string("Levels/") + name))) {
            if (!block.IsCover() || block.Size.y >= eyes) continue;
            auto expectSlim = [&](const Model& look, float foot) {
                // The model measures heights from its own foot, so the foot's height in the world
                // is taken off. With the foot at 1.2 and the top at 2.2, what lies above 2.2 +
                // 0.25 - 1.2 = 1.25 in the model counts.
                const glm::vec2 size = SizeAbove(look, block.Top() + above - foot);
                EXPECT_LT(size.x * size.y, 0.6f * block.Size.x * block.Size.z) << name << ": " << block.Name;
            };
            if (const Model* look = style.LookOf(block)) expectSlim(*look, block.Foot.y);
            for (const auto& thing : mood->Children()) { // such as lamps
                const glm::vec3 place = thing->Position();
                const auto* renderer = thing->Find<MeshRenderer>();
                // It stands on this block if its origin is within 10 cm of the top and over the
                // block's ground area. It is then held to the same limit, measured from its own
                // origin.
                if (renderer && renderer->Model && std::abs(place.y - block.Top()) < 0.1f &&
                    block.DistanceTo({place.x, place.z}) == 0)
                    expectSlim(*renderer->Model, place.y);
            }
        }
    }
}

/// A yard with what the words add.
void Dress(const char* blocks, LevelStyle style, LevelModels& models) {
    Tests::Player player({16, 16});
    const SceneObject& yard = player.Make(blocks);
    // With all of these white, a test can tell its own colours apart. The style is a copy, so the
    // caller's stays as it is, and colours under further names, such as "edge", are kept.
    for (const char* role : {"west", "east", "lawn", "lawnDark", "westYard", "eastYard", "line", "wall",
                             "wallFoot", "plinth", "deck", "deckDark", "slope", "slopeFoot"})
        style.Colors[role] = Color::White;
    const std::vector<LevelBlock> found = FindLevelBlocks(yard);
    // Each block is dressed with the whole list at hand, because its neighbours matter too: sides
    // that touch another platform are left out. Its index is also the number by which what is
    // built of it can be told from the rest.
    for (std::size_t i = 0; i < found.size(); i++)
        DressBlock(i, found, style, models);
    // Shapes name their colours by role, so a model needs this table before its triangles are
    // asked for. Only walls and decks get it here; a test that wants the triangles of another
    // model has to hand the table on first.
    models.Walls.Colors = models.Decks.Colors = style.Colors;
}

std::size_t TrianglesOf(const char* blocks) {
    LevelModels models;
    Dress(blocks, {}, models);
    // This is the number of indices, three for each triangle, and of the walls alone. It is good
    // for comparing one yard with another, not as a count of what is drawn.
    return models.Walls.Triangles().Indices.size();
}

TEST(LevelDressing, WhatIsPaintedOnAPlatformLiesOnItAndOpensWithIt) {
    Model rug;
    ModelShape& shape = rug.Shapes.emplace_back();
    shape.Shape = Form::Quad;
    // 6 m along x and 1 m along z. The pier is 4 m by 8 m, so the rug has to be turned to lie
    // along it, and its corners are then at z = -3 and 3.
    shape.Size = {6, 0, 1};
    shape.Color = "#FF0000";
    LevelModels models;
    Dress(R"({"Children": [
        {"Template": "Props/Block", "Name": "Quay", "Scale": [8, 1, 8]},
        {"Template": "Props/Block", "Name": "Pier", "Position": [20, 0, 0], "Scale": [4, 2, 8]}]})",
          {.Rugs = {{"Pier", &rug}},
           .Areas = {{{-30, -30}, {30, 30}, "#0000FF", 1.5f}, {{-9, 0}, {0, 9}, "#00FF00"}}},
          models);
    int painted = 0, green = 0;
    for (const MeshVertex& vertex : models.Decks.Triangles().Vertices) {
        green += vertex.Color == Color(0, 1, 0).Packed();
        // The rug's corners are told by a red with an alpha of 0. They should lie 1 to 5 cm above
        // the pier's top at 2 m: in the same plane the two would flicker.
        if (vertex.Color != Color(1, 0, 0, 0).Packed()) continue;
        painted++;
        EXPECT_EQ(vertex.Team, 1) << "the number of its block";
        EXPECT_EQ(vertex.Uv.x, 0xFFFFFF) << "fades into the white deck";
        EXPECT_NEAR(vertex.Uv.y, 1, 0.01f) << "as what is a metre wide";
        EXPECT_NEAR(vertex.Position.y, 2.03f, 0.02f);
        EXPECT_NEAR(std::abs(vertex.Position.z), 3, 0.01f) << "along it";
    }
    EXPECT_EQ(painted, 4);
    // The second area covers the quay where x is below 0 and z above 0, which is 4 by 4 m. With
    // tiles of 2 m these are four, with four corners each.
    EXPECT_EQ(green, 4 * 4) << "tiles of a quarter of the quay, which is too low for the other colour";
}

// Paints 16 by 16 m of ground with a border from z = 6 to 7 and cover from z = -2.5 to -1.5. The
// border should shade the ground at its foot, but the cover shouldn't, since it can vanish and
// would leave its shade behind.
TEST(LevelDressing, EachTileHasItsToneAndTheFootOfAWallIsDark) {
    using enum LevelBlock::Kind;
    LevelBlock ground{Ground, {0, -1, 0}, {16, 1, 16}};
    ground.TopSize = {16, 16};
    const LevelBlock border{Border, {0, 0, 6.5f}, {16, 2, 1}}, cover{Wall, {0, 0, -2}, {16, 2, 1}};
    const Picture paint =
        PaintFloors({ground, border, cover}, {.GroundTiles = {.Tones = 0.1f}}, {-8, -8}, {16, 16});
    auto at = [&](float x, float z) {
        // From metres to texels, whatever size the painting has: x = -8 is the first column and x
        // = 0 the middle one. x = 8 would already lie outside.
        const glm::ivec2 texel = glm::vec2(x + 8, z + 8) / 16.f * glm::vec2(paint.Size);
        return paint.At(texel.x, texel.y);
    };
    std::set<std::string> tones;
    for (float x = -8; x < 8; x += 2) {
        // Both points are in the same tile of 2 m, the second just 10 cm from the cover's face. So
        // a shade of the cover would make them differ, while the tile's own tone can't.
        EXPECT_EQ(at(x + 0.4f, -3.6f), at(x + 1.6f, -2.4f))
            << x << ": no shade is left where cover makes way";
        tones.insert(at(x + 1, -3).ToHex());
        // 10 cm before the border against 1.7 m before it, again within one tile, so that
        // different tones don't disturb the comparison.
        EXPECT_LT(at(x + 1, 5.9f).G, 0.9f * at(x + 1, 4.3f).G) << x;
    }
    // There are eight tiles in the row. Two of them may happen to share a tone, but not more.
    EXPECT_GT(tones.size(), 6);
}

// Lamplight is added to a floor that counts as 1: right under the first lamp 1 + (0.9, 0.4, -0.2)
// gives (1.9, 1.4, 0.8), so a negative part darkens. The point in the middle is 4 m from both
// round lamps, which reach 3 m, and keeps its 1.
TEST(LevelDressing, LampsLightTheFloorsAroundThemInTheirOwnColours) {
    LevelBlock ground{LevelBlock::Kind::Ground, {0, -1, 0}, {16, 1, 16}};
    ground.TopSize = {16, 16};
    const Picture paint = PaintFloors(
        {ground},
        {.GroundTiles = {.Tones = 0.1f},
         .Lamplight =
             {{.Place = {-4, 0}, .Reach = 3, .Light = {0.9f, 0.4f, -0.2f}},
              {.Place = {4, 0}, .Reach = 3, .Light = {0, 0.6f, 0}},
              {.Place = {0, 5}, .Size = {6, 1}, .Turn = 60, .Reach = 0.5f, .Light = {0.5f, 0.5f, 0}}}},
        {-8, -8}, {16, 16});
    auto at = [&](float x, float z = 0) {
        const glm::ivec2 texel = glm::vec2(x + 8, z + 8) / 16.f * glm::vec2(paint.Size);
        // A pixel can't hold more than 1, so the painting stores its colours divided by
        // BrightestPaint. Without multiplying them again, a lit floor couldn't be compared with
        // values such as 1.9.
        return glm::vec3(glm::vec4(paint.At(texel.x, texel.y))) * BrightestPaint;
    };
    const auto isNear = [](glm::vec3 a, glm::vec3 b) { return glm::distance(a, b) < 0.03f; };
    EXPECT_TRUE(isNear(at(-4), {1.9f, 1.4f, 0.8f}));
    EXPECT_TRUE(isNear(at(4), {1, 1.6f, 1}));
    EXPECT_TRUE(isNear(at(0), {1, 1, 1})) << "out of reach";
    // What falls through a window is as bright up to its edges.
    EXPECT_TRUE(isNear(at(1.2f, 2.9f), {1.5f, 1.5f, 1}));
    // The window is 6 by 1 m and turned by 60 degrees, so its long side runs along (0.5, -0.87).
    // This place and the one before are 2.42 m from its middle on that line, within its half
    // length of 3 m, and get the full light. The next one is as far away, but 2.1 m to the side of
    // the line, beyond half the width and the reach, together 1 m.
    EXPECT_TRUE(isNear(at(-1.2f, 7.1f), {1.5f, 1.5f, 1}));
    EXPECT_TRUE(isNear(at(1.2f, 7.1f), {1, 1, 1})) << "turned the other way";
}

// The picture is laid over the whole ground and multiplies its colour, with 128 for "as it is".
// The pixel FF4000 thus gives 255/128, 64/128 and 0, or about (2, 0.5, 0), and the grey ones about
// 1.
TEST(LevelDressing, APictureOfTheGroundLiesOnItWithNorthAbove) {
    LevelBlock ground{LevelBlock::Kind::Ground, {0, -1, 0}, {16, 1, 16}};
    ground.TopSize = {16, 16};
    Picture picture({2, 2}, Color::Hex(0x808080));
    // Pixels are stored row by row from the bottom, so in a picture of two by two the third is the
    // left one of the upper row. On the ground it is expected at negative x and positive z.
    picture.Pixels[2] = Color::Hex(0xFF4000).Packed(); // top left
    const std::string file = testing::TempDir() + "ground_picture.png";
    picture.SavePng(file);
    const Picture paint =
        PaintFloors({ground}, {.GroundTiles = {.Tones = 0.1f}, .GroundPicture = file}, {-8, -8}, {16, 16});
    // The file can go now: the painting is complete when PaintFloors returns.
    std::filesystem::remove(file);
    // 16 texels to the metre, which needs a painting 256 texels wide. The places asked for are the
    // middles of the picture's four pixels, each 8 m wide on the ground, so that blending between
    // pixels wouldn't change them.
    auto at = [&](int x, int z) { return paint.At(16 * (x + 8), 16 * (z + 8)).Rgb() * BrightestPaint; };
    for (glm::ivec2 plain : {glm::ivec2(4, 4), glm::ivec2(4, -4), glm::ivec2(-4, -4)})
        EXPECT_LT(glm::distance(at(plain.x, plain.y), glm::vec3(1)), 0.02f) << plain.x << ' ' << plain.y;
    EXPECT_LT(glm::distance(at(-4, 4), glm::vec3(2, 0.5f, 0)), 0.02f);
}

// The deck covers the half with x above 0. Its picture of one pixel makes it (2, 0.5, 0), as a
// picture of the ground would, but the ground beside it has to stay at 1.
TEST(LevelDressing, APictureOfThePlatformsLeavesTheGroundAsItIs) {
    LevelBlock ground{LevelBlock::Kind::Ground, {0, -1, 0}, {16, 1, 16}},
        deck{LevelBlock::Kind::Platform, {4, 0, 0}, {8, 1, 16}};
    ground.TopSize = {16, 16};
    deck.TopSize = {8, 16};
    const std::string file = testing::TempDir() + "deck_picture.png";
    Picture({1, 1}, Color::Hex(0xFF4000)).SavePng(file);
    const Picture paint = PaintFloors({ground, deck}, {.DeckPicture = file}, {-8, -8}, {16, 16});
    std::filesystem::remove(file);
    auto at = [&](int x) { return paint.At(16 * (x + 8), 128).Rgb() * BrightestPaint; };
    EXPECT_LT(glm::distance(at(4), glm::vec3(2, 0.5f, 0)), 0.02f);
    EXPECT_LT(glm::distance(at(-4), glm::vec3(1)), 0.02f);
}

// The light for walls is a picture of its own, with 128 for 1, so it can hold up to 255/128. As
// long as LightsWalls is not set, it should brighten nothing, though the style has a lamp.
TEST(LevelDressing, LamplightFallsOnWallsIfTheLevelSaysSo) {
    LevelStyle style{.Lamplight = {{.Place = {-4, 0}, .Reach = 3, .Light = {0.8f, 0.4f, -0.2f}}}};
    auto brightest = [&] {
        glm::vec3 most(0);
        const Picture light = PaintLamplight(style, {-8, -8}, {16, 16});
        // Only the middle row is searched, at z = 0, where the lamp is. The maximum is taken for
        // each channel on its own: blue is lowered near the lamp by 0.2, but remains 1 beyond its
        // reach, hence the 1 in the expected colour.
        for (int i = 0; i < light.Size.x; i++)
            most = glm::max(most, light.At(i, light.Size.y / 2).Rgb() * 255.f / 128.f);
        return most;
    };
    EXPECT_EQ(brightest(), glm::vec3(1));
    style.LightsWalls = true;
    EXPECT_LT(glm::distance(brightest(), glm::vec3(1.8f, 1.4f, 1)), 0.05f);
}

// The painting has to take on the picture's 512 texels here, 32 to the metre, because with fewer
// the black line of one pixel, about 3 cm wide, would blur into its neighbours.
TEST(LevelDressing, AFinePictureOfTheGroundKeepsItsThinnestLines) {
    LevelBlock ground{LevelBlock::Kind::Ground, {0, -1, 0}, {16, 1, 16}};
    ground.TopSize = {16, 16};
    Picture picture({512, 512}, Color::Hex(0x808080));
    for (int y = 0; y < 512; y++)
        picture.Pixels[y * 512 + 301] = Color::Hex(0x000000).Packed();
    const std::string file = testing::TempDir() + "fine_ground_picture.png";
    picture.SavePng(file);
    const Picture paint =
        PaintFloors({ground}, {.GroundTiles = {.Tones = 0.1f}, .GroundPicture = file}, {-8, -8}, {16, 16});
    std::filesystem::remove(file);
    // Stops the test if the size differs, since the columns below are counted in the picture's own
    // pixels and would mean other places.
    ASSERT_EQ(paint.Size, picture.Size);
    for (int x : {300, 301, 302})
        EXPECT_EQ(paint.At(x, 99).R < 0.1f, x == 301) << x;
}

// The alpha of the painting says how open the water is, and it has to fall steadily over the last
// metre before a bank. The quay begins at z = 4, the stairs at z = 0 with x from -6 to -2.
TEST(LevelDressing, WaterGetsShallowerUpToItsBanksAndStairs) {
    using enum LevelBlock::Kind;
    LevelBlock water{Ground, {0, -1, 0}, {16, 1, 16}}, quay{Platform, {0, 0, 6}, {16, 1.2f, 4}};
    water.TopSize = {16, 16};
    quay.TopSize = {16, 4};
    const LevelBlock stairs{Ramp, {-4, 0, 2}, {4, 1.2f, 4}};
    float height = 0;
    // Reads `height` anew at each call, the height of the water's surface. openAt below likewise
    // looks into whatever `painted` holds at the time, so both have to be set before it is asked
    // again.
    auto paint = [&] { return PaintFloors({water, quay, stairs}, {}, {-8, -8}, {16, 16}, height); };
    Picture painted = paint();
    auto openAt = [&](float x, float z) {
        const glm::ivec2 texel = glm::vec2(x + 8, z + 8) / 16.f * glm::vec2(painted.Size);
        return painted.At(texel.x, texel.y).A;
    };
    // Compares each place with the one 10 cm further out, from 0.9 m down to 0.1 m. A step of
    // equal values on the way would fail, too.
    for (float near = 0.9f; near > 0.05f; near -= 0.1f) {
        EXPECT_LT(openAt(4, 4 - near), openAt(4, 4 - near - 0.1f)) << near << " m before the quay";
        EXPECT_LT(openAt(-4, -near), openAt(-4, -near - 0.1f)) << near << " m before the stairs";
    }
    // The stairs rise from 0 at x = -6 to 1.2 at x = -2, so water at 0.6 ends at x = -4. At -4.2
    // it is just 6 cm deep, at -5.5 45 cm.
    height = 0.6f;
    painted = paint();
    EXPECT_LT(openAt(-4.2f, 2), openAt(-5.5f, 2) - 0.2f) << "it ends halfway up the stairs";
}

// One lamp with a negative light and a reach of 100 m darkens the whole scene. The quay takes this
// on, but open water doesn't. So the water's colour has to have become the quay's right at its
// edge, z = 4, or a bright line would run along it.
TEST(LevelDressing, DarkBanksEndWithoutALineAsBrightAsTheWater) {
    using enum LevelBlock::Kind;
    LevelBlock water{Ground, {0, -1, 0}, {16, 1, 16}}, quay{Platform, {0, 0, 6}, {16, 1.2f, 4}};
    water.TopSize = {16, 16};
    quay.TopSize = {16, 4};
    const FloorLamp dusk{.Reach = 100, .Light = glm::vec3(-0.3f)};
    const Picture painted = PaintFloors({water, quay}, {.Lamplight = {dusk}}, {-8, -8}, {16, 16}, 0.5f);
    // Red stands for all three channels here, as the lamp takes the same from each. The column is
    // the middle one, at x = 0.
    auto redAt = [&](float z) {
        return painted.At(painted.Size.x / 2, int((z + 8) / 16 * float(painted.Size.y))).R;
    };
    EXPECT_NEAR(redAt(3.98f), redAt(4.02f), 0.01f);
    EXPECT_GT(redAt(1), redAt(5) + 0.05f) << "only what is bright is seen in water";
}

// Takes the same pixel of the water with and without what is mirrored in it. The spot mirrors the
// dark of a tunnel, so with the mirror image it has to be darker, by a tenth at least.
TEST(LevelDressing, WaterMirrorsItsBanks) {
    Tests::Player player({320, 180});
    player.Make(R"({"Position": [9, 5, -10], "Rotation": [24, 180, 0], "Camera": {"FieldOfView": 50}})");
    SceneObject& level = player.Make(R"({"Template": "Looks/Moods/LanternWalk"})");
    player.Wait(0.1);
    const float surface = 0.42f, above = 0.6f; // in the dark of a tunnel
    auto light = [&] {
        // What is 0.6 m above the surface seems to be as far below it: 0.42 - 0.6 = -0.18. That
        // point is projected by hand: dividing by w gives -1 to 1, and halving and adding 0.5
        // gives the share of the picture's width and height.
        const glm::vec4 clip =
            Camera::Main()->View().WorldToClip() * glm::vec4(8.5f, surface - above, -18.9f, 1);
        const glm::vec2 share = glm::vec2(clip) / clip.w / 2.f + 0.5f;
        const Color seen = player.Picture().At(int(share.x * 320), int(share.y * 180));
        return seen.R + seen.G + seen.B;
    };
    float mirrored = 0, plain = 0;
    // Five moments are added up on both sides, so that a single wave doesn't decide. Each moment
    // is taken in both ways before time goes on, and the mirror image is switched on again for the
    // next.
    for (int moment = 0; moment < 5; moment++) { // a wave may show the sky there
        player.Wait(0.3f);
        mirrored += light();
        level.FindChild("InWater")->SetActive(false);
        plain += light();
        level.FindChild("InWater")->SetActive(true);
    }
    EXPECT_LT(mirrored, 0.9f * plain);
}

// Four platforms leave a gap in the middle that a fifth just fills. With all its sides hidden by
// its neighbours, it should add less than half of what it needs when it stands alone.
TEST(LevelDressing, WhatTouchingPlatformsHideIsNotDrawn) {
    // 7.2 m wide each and set 7.2 m apart, so that they touch without overlapping. The doubled
    // braces are how fmt writes a single one.
    const auto quay = [](float x, float z) {
        return fmt::format(
            R"({{"Template": "Props/Block", "Position": [{0}, 0, {1}], "Scale": [7.2, 1, 7.2]}})", x, z);
    };
    const std::string around =
        fmt::format(R"({0}, {1}, {2}, {3})", quay(7.2f, 0), quay(-7.2f, 0), quay(0, 7.2f), quay(0, -7.2f));
    const std::size_t open = TrianglesOf(fmt::format(R"({{"Children": [{0}]}})", around).c_str()),
                      filled = TrianglesOf(
                          fmt::format(R"({{"Children": [{0}, {1}]}})", around, quay(0, 0)).c_str()),
                      one = TrianglesOf(fmt::format(R"({{"Children": [{0}]}})", quay(0, 0)).c_str());
    EXPECT_LT(filled - open, one / 2);
}

// The quay spans x from -8 to 0 and z from -4 to 4, the pier x from 0 to 6 and z from 0 to 4. They
// touch along x = 0 where z is above 0: there tiles go on from one to the other. Around the rest
// of their outlines there are edge stones.
TEST(LevelDressing, PlatformsEndInStonesAlsoAroundCornersAndGoOnInTiles) {
    LevelModels models;
    Dress(R"({"Children": [
        {"Template": "Props/Block", "Position": [0, -5, 0], "Scale": [40, 5, 40]},
        {"Template": "Props/Block", "Name": "Quay", "Position": [-4, 0, 0], "Scale": [8, 1, 8]},
        {"Template": "Props/Block", "Name": "Pier", "Position": [3, 0, 2], "Scale": [6, 1, 4]}]})",
          {.Colors = {{"edge", Color::White}}}, models);
    struct Case {
        glm::vec2 Place;
        bool IsStone;
    };
    for (const auto& [place, isStone] : {Case{{-7.8f, 1}, true},
                                         {{-7.8f, -3.8f}, true},
                                         {{-0.2f, -1}, true},
                                         {{-0.2f, 0.2f}, true}, // round the corner of the water
                                         {{0.2f, 0.2f}, true},
                                         {{-0.2f, 1}, false},
                                         {{0.2f, 1}, false},
                                         {{-3.5f, 1.3f}, false}}) {
        std::vector<std::string> colors;
        // Collects the colours of the shapes over the place, as if each were a box along the axes.
        // Places on the very border of a shape belong to none, so the cases keep off the seams.
        for (const ModelShape& shape : models.Decks.Shapes) {
            const glm::vec2 away = glm::abs(place - glm::vec2(shape.Position.x, shape.Position.z));
            if (away.x < shape.Size.x / 2 && away.y < shape.Size.z / 2) colors.push_back(shape.Color);
        }
        // Exactly one, or the test ends: with none there would be no front to compare, and two
        // would lie in each other.
        ASSERT_EQ(colors.size(), 1) << place.x << " " << place.y << ": nothing lies in what would flicker";
        EXPECT_EQ(colors.front() == "edge", isStone) << place.x << " " << place.y;
    }
}

// The steps go to a model that throws no shadows. What does throw them is a body below the steps,
// so that the stairs still shade their surroundings.
TEST(LevelDressing, StairsThrowNoShadowsOnTheirOwnSteps) {
    LevelModels models;
    Dress(R"({"Children": [{"Template": "Props/Ramp", "Name": "Stairs", "Scale": [4, 2, 4]}]})", {}, models);
    EXPECT_FALSE(models.Shadowless.Shapes.empty());
    EXPECT_FALSE(models.Walls.Shapes.empty()) << "they do on what is around them";
    // The stairs climb 2 m over 4 m, from x = -2 to 2. At x = 1 the line is at 2 * (0.25 + 0.5) =
    // 1.5, so no corner of the walls may reach 1.4 there.
    for (const MeshVertex& vertex : models.Walls.Triangles().Vertices)
        EXPECT_LT(vertex.Position.y, 2 * (vertex.Position.x / 4 + 0.5f) - 0.1f) << "below all steps";
}

// The block is 30 m high, but what is built of it ends at BorderTop. The stones upon it are in the
// model without shadows and have to rise at least 10 cm higher; what throws shadows stops at the
// caps.
TEST(LevelDressing, StonesOfABorderThrowNoShadowsOnTheCapsBelowThem) {
    LevelModels models;
    Dress(R"({"Children": [{"Template": "Props/Block", "Position": [0, 0, 20], "Scale": [40, 30, 1]}]})", {},
          models);
    auto top = [](Model& model) {
        float highest = 0;
        for (const MeshVertex& vertex : model.Triangles().Vertices)
            highest = std::max(highest, vertex.Position.y);
        return highest;
    };
    // Dress gives the colours to walls and decks alone, and top() asks for triangles, which need
    // them.
    models.Shadowless.Colors = models.Walls.Colors;
    // The trim is part of the walls but rises above the caps, so it would spoil the measurement.
    // It is recognised by its model, which relies on Load returning the same object for the same
    // path.
    std::erase_if(models.Walls.Shapes, [](const ModelShape& shape) { // what grows on the caps
        return shape.Model == Assets::Load<Model>("Models/Park/Trim");
    });
    EXPECT_GT(top(models.Shadowless), LevelBlock::BorderTop + 0.1f);
    EXPECT_NEAR(top(models.Walls), LevelBlock::BorderTop, 0.05f);
}

// When such cover makes way, the models for floors, decks and walls stay. So none of it may be in
// them, or a foot would be left standing without its cover.
TEST(LevelDressing, ShortCoverMakesWayWithItsFoot) {
    LevelModels models;
    Dress(R"({"Children": [{"Template": "Props/Block", "Scale": [2.5, 1.6, 0.8]}]})", {}, models);
    EXPECT_FALSE(models.Cover[0].Shapes.empty());
    for (const Model* stays : {&models.Floors, &models.Decks, &models.Walls})
        EXPECT_TRUE(stays->Shapes.empty());
}

TEST(LevelDressing, ALandmarkStaysWholeUntilItHidesThePlayersHero) {
    struct Place {
        const char *Mood, *Landmark;
        glm::vec2 Hero;
        float Yaw; ///< of his look
        bool IsWhole;
    };
    // Before each, at it, past it, and beside the pavilion as he turns
    for (const auto& [mood, name, hero, yaw, isWhole] :
         {Place{"LanternWalk", "South moon", {0, 2}, 180, true},
          {"LanternWalk", "South moon", {0, -3.7f}, 180, true},
          {"LanternWalk", "South moon", {0, -11}, 180, true}, // he is seen over it
          {"Carousel", "Pavilion", {0, -5}, 0, true},
          {"Carousel", "Pavilion", {0, 1.6f}, 0, true},
          {"Carousel", "Pavilion", {0, 1.6f}, 90, true},
          {"Carousel", "Pavilion", {0, 1.6f}, 135, true},
          {"Carousel", "Pavilion", {0, 1.6f}, 180, false},
          {"Carousel", "Pavilion", {0, 8}, 0, false},
          {"Carousel", "Pavilion", {0, 9.5f}, 0, true}}) {
        Tests::Player player({160, 90});
        SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {}})");
        const SceneObject& level = player.Make(fmt::format(R"({{"Template": "Looks/Moods/{0}"}})", mood));
        const glm::vec3 place(hero.x, 2.3f, hero.y);
        // The eye hangs 7.6 m behind the hero and 4.4 m above, as his yaw has it. It is moved but
        // never turned, so in these cases it is the eye's place that decides: the pavilion is
        // whole at yaw 135 but not at 180, with the hero on the same spot.
        eye.LocalPosition = place + Math::FromEuler({0, yaw, 0}) * glm::vec3(0, 4.4f, -7.6f);
        MainStage().Globals.SetVector("LocalCharacterPos", {place, 0});
        // The landmark may take a while to go or come. Half a second lets it settle, as exactly 1
        // is asked for below and anything less counts as not whole.
        player.Wait(0.5);
        const auto& landmark = *level.FindByPath(name)->Find<MeshRenderer>();
        EXPECT_EQ(landmark.Overrides.GetFloat("_Left") == 1, isWhole)
            << name << " " << hero.x << " " << hero.y << " " << yaw;
        // The value belongs to the stage, not to the player made here, so it is taken away by
        // hand. Otherwise whatever reads it next could find a hero who is no longer there.
        MainStage().Globals.Remove("LocalCharacterPos");
    }
}

/// Whether the aim cone is seen at places, from above. It is 8 m long and 60 degrees wide.
std::vector<bool> AimConeAt(std::string_view level, const glm::vec3& tip, float yaw,
                            const std::vector<glm::vec3>& places) {
    Tests::Player player({320, 180});
    SceneObject& eye = player.Make(R"({"Rotation": [90, 0, 0], "Camera": {}})");
    // The cone is 8 m long, so its middle is 4 m ahead of the tip. The eye looks straight down on
    // that point, which brings tip and end into the picture alike.
    const glm::vec3 ahead = Math::FromEuler({0, yaw, 0}) * glm::vec3(0, 0, 1), middle = tip + 4.f * ahead;
    eye.LocalPosition = middle + glm::vec3(0, 14, 0);
    player.Make(level);
    player.Make(
        R"({"Name": "Cone", "MeshRenderer": {"Model": "Models/Marks/AimCone", "Materials": ["Materials/AimCone"]}})");
    ShaderValues& globals = MainStage().Globals;
    player.Frames(2);
    // The same view without and with the aim: a place counts as lit if its colour differs by more
    // than 0.05 between the two. So nothing else may move or change between these pictures.
    const Picture bare = player.Picture();
    globals.SetVector("AimConeSize", {16, 8, 0, 0});
    globals.SetVector("AimConePosition", {middle + glm::vec3(0, 1, 0), 0});
    globals.SetFloat("AimConeRotation", yaw + 180);
    globals.SetColor("AimConeColor", {1, 0, 0});
    globals.SetFloat("AimConeEnabled", 1);
    player.Frames(2);
    const Picture aimed = player.Picture();
    globals.SetFloat("AimConeEnabled", 0);
    std::vector<bool> seen;
    for (const glm::vec3& place : places) {
        const glm::ivec2 at(glm::vec2(eye.Find<Camera>()->WorldToScreenPoint(place)));
        seen.push_back(glm::distance(aimed.At(at.x, at.y).Rgb(), bare.At(at.x, at.y).Rgb()) > 0.05f);
    }
    return seen;
}

// Its chevrons are 1.85, 3.57 and 5.69 m from the tip.
TEST(LevelDressing, TheAimEndsAtAPillarAndGoesOnBesideIt) {
    // The aim goes along x from -17.5, so -15.65 is the first chevron and -11.81 the last, 5.69 m
    // on. Between them is a pillar, which cuts off the last one. 2.5 m to the side the way is
    // free, and both are seen.
    EXPECT_THAT(AimConeAt(Park, {-17.5f, 0, -6}, 90, {{-15.65f, 0, -6}, {-11.81f, 0, -6}}),
                testing::ElementsAre(true, false));
    EXPECT_THAT(AimConeAt(Park, {-17.5f, 0, -3.5f}, 90, {{-15.65f, 0, -3.5f}, {-11.81f, 0, -3.5f}}),
                testing::Each(true));
}

// The slope climbs 1.2 m over 4 m, so at x = -9.7 it is 0.09 high, at -9 it is 0.3 and at -8.3 it
// is 0.51. The three places are the point of the last chevron and its two arms, 0.7 m to each
// side: one lower and one higher than the hero's feet.
TEST(LevelDressing, TheAimLiesWholeOnSlopesBeforeHimAndBesideHim) {
    // Along the west of the stage, whose slope begins at x = -10 and is 4 m wide
    EXPECT_THAT(
        AimConeAt(Park, {-9, 0.3f, -3}, 0, {{-9.7f, 0.09f, 2.06f}, {-9, 0.3f, 2.69f}, {-8.3f, 0.51f, 2.06f}}),
        testing::Each(true));
    // Up to the carousel, whose edge is the steepest
    EXPECT_THAT(AimConeAt(R"({"Template": "Looks/Moods/Carousel"})", {-11, 0, 4.5f}, 90,
                          {{-9.15f, 0.23f, 4.5f}, {-7.43f, 1.05f, 4.5f}, {-5.31f, 1.4f, 4.5f}}),
                testing::Each(true));
}

// Asks about the way from the muzzle to an end point, without drawing a picture. At the same x the
// end on the ground is a hit and the one 1 m above it is not; 0.8 m further on, at the same
// height, there is a pillar.
TEST(LevelDressing, AShotLeavesItsMarkOnWhatItHitsAndNoneInTheAir) {
    Tests::Player player;
    const auto& level = *player.Make(Park).FindInTree<LevelDressing>();
    const glm::vec3 muzzle(-16, 1.2f, -6);
    EXPECT_TRUE(level.StopsShot(muzzle, {-14.6f, 0, -6})) << "the ground";
    EXPECT_FALSE(level.StopsShot(muzzle, {-14.6f, 1, -6}));
    EXPECT_TRUE(level.StopsShot(muzzle, {-13.8f, 1, -6})) << "a pillar";
}

// Places a round mark on a slope, on a ramp and beside a wall, and compares pixels with the bare
// level. The mark has to follow the ground up and down, but not float beyond an edge or show on a
// wall.
TEST(LevelDressing, MarksLieOnTheGroundWhereverItBends) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [-11, 15, -8], "Rotation": [42, 0, 0], "Camera": {}})").Find<Camera>();
    player.Make(Park);
    const Picture bare = player.Picture();
    auto markAt = [&](const glm::vec3& place) {
        SceneObject& point = Instantiate(*Assets::Load<SceneObject>("Looks/Props/CapturePoint"));
        point.LocalPosition = place;
        const Picture marked = player.Picture();
        // Switched off again once its picture is taken, so that the next one shows just its own
        // mark.
        point.SetActive(false);
        return marked;
    };
    auto isMarked = [&](const Picture& picture, const glm::vec3& place) {
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
        const Color now = picture.At(pixel.x, pixel.y), before = bare.At(pixel.x, pixel.y);
        return glm::distance(now.Rgb(), before.Rgb()) > 0.1f;
    };
    // The mark lies halfway up the stage's slope. It has to reach places about 2.6 m up and 2.8 m
    // down the slope from its middle, which are 0.6 m higher and lower, but not one 4.5 m away.
    const Picture onSlope = markAt({-8, 0.6f, 0});
    EXPECT_TRUE(isMarked(onSlope, {-8, 0.6f, 0.5f}));
    EXPECT_TRUE(isMarked(onSlope, {-5.4f, 1.2f, 0.5f})) << "the stage is higher";
    EXPECT_TRUE(isMarked(onSlope, {-10.8f, 0, 0.5f})) << "the lawn is lower";
    EXPECT_FALSE(isMarked(onSlope, {-3.5f, 1.2f, 0.5f}));
    const Picture onRamp = markAt({-15.5f, 2, 16.2f});
    EXPECT_TRUE(isMarked(onRamp, {-15.5f, 2, 17}));
    EXPECT_FALSE(isMarked(onRamp, {-15.5f, 2, 14.7f})) << "it hangs over the edge";
    const Picture belowWall = markAt({-4, 1.2f, 2.8f});
    EXPECT_TRUE(isMarked(belowWall, {-4, 1.2f, 1.5f}));
    EXPECT_FALSE(isMarked(belowWall, {-4, 1.5f, 2.6f})) << "it shines through the wall that stands on it";
}

// Shade holds for one frame: the place is dark in the pictures taken before the next frame and as
// bright as before after it. Whoever wants a lasting shade has to call it anew in each frame.
TEST(LevelDressing, TheFloorIsDarkAroundWhateverStandsThereInThatFrame) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [-11, 15, -8], "Rotation": [42, 0, 0], "Camera": {}})").Find<Camera>();
    auto& level = *player.Make(Park).FindInTree<LevelDressing>();
    player.Frames();
    auto brightnessAt = [&](const glm::vec3& place) {
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
        const glm::vec3 color = player.Picture().At(pixel.x, pixel.y).Rgb();
        return color.r + color.g + color.b;
    };
    const glm::vec3 onLawn(-13, 0, 2), onSlope(-8, 0.6f, 0);
    const float lawn = brightnessAt(onLawn), slope = brightnessAt(onSlope);
    // One shade on level ground and one halfway up the slope, so that it is seen to work at a
    // height other than 0. Taking a picture doesn't use them up: two are taken before the frame
    // ends.
    level.Shade(onLawn, 1, 1);
    level.Shade(onSlope, 1, 1);
    EXPECT_LT(brightnessAt(onLawn), lawn - 0.2f);
    EXPECT_LT(brightnessAt(onSlope), slope - 0.2f);
    player.Frames();
    EXPECT_NEAR(brightnessAt(onLawn), lawn, 0.05f);
}

// Compares two places on the same deck and at the same height, one at its edge and one 7.1 m
// further in. The first has to be at least 5 percent darker.
TEST(LevelDressing, WhatStandsAtThePlatformsEdgeDarkensThisToo) {
    Tests::Player player({640, 360});
    const Camera& eye =
        *player.Make(R"({"Position": [-16, 12, 12.2], "Rotation": [90, 0, 0], "Camera": {}})").Find<Camera>();
    player.Make(Park);
    player.Frames(2);
    auto brightnessAt = [&](const glm::vec3& place) {
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
        return player.Picture().At(pixel.x, pixel.y).G;
    };
    EXPECT_LT(brightnessAt({-14.1f, 2.4f, 12.2f}), 0.95f * brightnessAt({-7, 2.4f, 12.2f}))
        << "beside a parapet";
}

// All colours are the same grey, so any difference between two places is shade. Each row of places
// goes from bright to dark, and the two steps together have to take away more than 14 percent:
// 0.95 * 0.9 = 0.855.
TEST(LevelDressing, StagesDarkenTowardsTheirFootAndRampsTowardsTheirUpperEdge) {
    Tests::Player player({640, 360});
    const Camera& eye =
        *player.Make(R"({"Position": [-8, 30, 10], "Rotation": [90, 0, 0], "Camera": {}})").Find<Camera>();
    player.Make(R"({"Sky": "Looks/Moods/MorningAir", "LevelDressing": {"Level": "Levels/ToyBox", "Colors": {
        "lawn": "#C0C0C0", "lawnDark": "#C0C0C0", "west": "#C0C0C0", "east": "#C0C0C0", "westYard": "#C0C0C0",
        "eastYard": "#C0C0C0", "wall": "#C0C0C0", "wallFoot": "#C0C0C0", "plinth": "#C0C0C0", "slope": "#C0C0C0",
        "slopeFoot": "#C0C0C0", "tile": "#C0C0C0", "tileDark": "#C0C0C0", "deck": "#C0C0C0", "deckDark": "#C0C0C0",
        "line": "#C0C0C0"}}})");
    player.Frames();
    const Picture picture = player.Picture();
    auto greenAt = [&](const glm::vec3& place) {
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
        return picture.At(pixel.x, pixel.y).G;
    };
    using Places = std::array<glm::vec3, 3>;
    // In the third row the heights are not in order: the deck comes first, then the ramp low down
    // at 0.92, and last the ramp near its upper edge at 2.24, which is to be the darkest.
    for (const auto& [bright, darker, darkest] :
         {Places{{{-4.5f, 1.2f, 0}, {-8, 0.6f, 0}, {-9.7f, 0.09f, 0}}}, // down the stage
          Places{{{-13, 0, 0}, {-11, 0, 0}, {-10.2f, 0, 0}}},           // over the lawn to it
          Places{{{-12.5f, 2.4f, 17}, {-18.2f, 0.92f, 17}, {-14.9f, 2.24f, 17}}}}) {
        EXPECT_LT(greenAt(darker), 0.95f * greenAt(bright)) << darker.x;
        EXPECT_LT(greenAt(darkest), 0.9f * greenAt(darker)) << darker.x;
    }
}

TEST(LevelDressing, OneSeesTheGroundThroughHighCover) {
    Tests::Player player({160, 90});
    SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 30}})");
    player.Make(Park);
    const glm::vec3 hero(-21, 1, 13.1f); // behind the end of the wall at -22 and 15.5
    // 11 m back and 5 m up from the hero, which makes an angle of atan(5 / 11) = 24.4 degrees.
    // Pitched down by just that, the eye has him in the middle of the picture, with the wall in
    // between.
    const float yaw = 39.9f, way = glm::radians(yaw);
    eye.LocalPosition = hero + glm::vec3(-11 * std::sin(way), 5, -11 * std::cos(way));
    eye.LocalRotation = Math::FromEuler({24.4f, yaw, 0});
    // Looks at a column a little right of the hero. Green that is a fifth stronger than red and
    // blue is the lawn; the wall's colours don't pass for it.
    auto isLawn = [&](int y) {
        const Color seen = player.Picture().At(88, y);
        return seen.G > 1.2f * std::max(seen.R, seen.B);
    };
    // As long as no hero is known to the stage, the wall stands there and hides the lawn. The same
    // pixel is asked again once he is behind it.
    EXPECT_FALSE(isLawn(49));
    MainStage().Globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
    player.Wait(0.5);
    EXPECT_TRUE(isLawn(49));
    EXPECT_TRUE(isLawn(30));
    MainStage().Globals.Remove("LocalCharacterPos");
}

// The row of dominoes is all red and the rest all grey, so any colour that is left comes from the
// cover. When it has made way, no red may remain, but a dark outline on the ground does.
TEST(LevelDressing, OfClearCoverItsOutlineIsLeftWhereverTheHeroIs) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [-24.5, 5, -12], "Rotation": [22, 90, 0], "Camera": {}})")
             .Find<Camera>();
    player.Make(R"({"Sky": "Looks/Moods/MorningAir", "LevelDressing": {"Level": "Levels/ToyBox",
        "Looks": {"Lane wall": "Models/ToyBox/DominoRow"}, "Colors": {
        "paper": "#FF0000", "faceFoot": "#FF0000", "layer": "#FF0000", "ink": "#FF0000",
        "lawn": "#C0C0C0", "lawnDark": "#C0C0C0", "west": "#C0C0C0", "east": "#C0C0C0", "westYard": "#C0C0C0",
        "eastYard": "#C0C0C0", "wall": "#C0C0C0", "wallFoot": "#C0C0C0", "plinth": "#C0C0C0", "slope": "#C0C0C0",
        "slopeFoot": "#C0C0C0", "tile": "#C0C0C0", "tileDark": "#C0C0C0", "deck": "#C0C0C0", "deckDark": "#C0C0C0",
        "line": "#C0C0C0"}}})");
    // Samples the face of the row at ten heights and about 24 places along it, some 240 points. A
    // point counts if red or blue is further from green than `least`, which grey would be only by
    // the tint of its shade.
    auto colouredPoints = [&](float least) { // on the row of dominoes with its dots, before grey ground
        const Picture picture = player.Picture();
        int count = 0;
        for (float height = 0.5f; height < 2.4f; height += 0.2f)
            for (float z = -12.4f; z < -10; z += 0.1f) {
                const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint({-15.9f, height, z})));
                const Color seen = picture.At(pixel.x, pixel.y);
                count += std::abs(seen.R - seen.G) > least || std::abs(seen.B - seen.G) > least;
            }
        return count;
    };
    EXPECT_GT(colouredPoints(0.35f), 190);
    // Just behind the row, 1.2 m from the plane that is sampled. The limit below is lower than in
    // the first count, which makes it harder to find no colour at all.
    MainStage().Globals.SetVector("LocalCharacterPos", {-14.7f, 1, -12, 0});
    player.Wait(0.5);
    EXPECT_EQ(colouredPoints(0.2f), 0); // grey ground is violet in the shade
    auto brightnessAt = [&](float x) {
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint({x, 0, -12})));
        return player.Picture().At(pixel.x, pixel.y).G;
    };
    // Walks over the ground across the line of the row in steps of 5 cm, since the outline is thin
    // and its exact place isn't given. A new picture is taken for each step.
    auto darkest = [&] {
        float least = 1;
        for (float x = -16.5f; x < -14.5f; x += 0.05f)
            least = std::min(least, brightnessAt(x));
        return least;
    };
    const float outline = darkest();
    EXPECT_LT(outline, brightnessAt(-17.5f) - 0.05f);
    // The hero is now 4.7 m further back, still in line with the row. The cover has to stay clear,
    // and its outline as dark as before, rather than fade with his distance.
    MainStage().Globals.SetVector("LocalCharacterPos", {-10, 1, -12, 0});
    player.Wait(0.1);
    EXPECT_EQ(colouredPoints(0.2f), 0);
    EXPECT_NEAR(darkest(), outline, 0.02f);
    MainStage().Globals.Remove("LocalCharacterPos");
}

TEST(LevelDressing, WhereThePlayersHeroIsBehindSomethingHisWholeFigureIsSeenInHisOwnColours) {
    struct Look {
        const char* Mood;
        glm::vec3 Hero;
        float Yaw;
    };
    // In the canal below a quay and before a tunnel's mouth, beside a ramp, behind a lantern's foot, and
    // behind a scent bottle
    for (const Look& look : {Look{"LanternWalk", {10, 1, -11}, -90},
                             {"LanternWalk", {-8.1f, 1, 17.9f}, 180},
                             {"LanternWalk", {14, 2.2f, -19}, 90},
                             {"LanternWalk", {-10.7f, 2.2f, -16.1f}, -90},
                             {"JewelCase", {0, 2.2f, -2.3f}, 0}}) {
        Tests::Player player({320, 180});
        Model body;
        ModelShape& shape = body.Shapes.emplace_back();
        shape.Size = {0.8f, 1.7f, 0.8f};
        // A pure magenta that isn't lit, so neither the level's light nor its shade can change it.
        // What deviates from it in the picture is something drawn over the figure.
        shape.Color = shape.Bottom = "#FF00FF";
        shape.Unlit = 1;
        auto& hero = player.Make("{}").Add<MeshRenderer>();
        hero.Object().LocalPosition = look.Hero;
        hero.Model = &body;
        // The one body is drawn with three materials at once. The test asks only for their joint
        // result, the full figure in its own colour.
        hero.Materials = {Assets::Load<Material>("Materials/Own"),
                          Assets::Load<Material>("Materials/SeeThrough"),
                          Assets::Load<Material>("Materials/Behind")};
        SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 50}})");
        const glm::quat turn = Math::FromEuler({0, look.Yaw, 0});
        eye.LocalPosition = look.Hero + turn * glm::vec3(0, 4.4f, -7.6f);
        eye.LocalRotation = Math::FromEuler({20.5f, look.Yaw, 0});
        player.Make(fmt::format(R"({{"Name": "Level", "Template": "Looks/Moods/{0}"}})", look.Mood));
        MainStage().Globals.SetVector("LocalCharacterPos", glm::vec4(look.Hero, 0));
        MainStage().Globals.SetFloat("ClearTo", 6.5f);
        player.Wait(0.5);
        const Picture picture = player.Picture();
        // Places near the head, at both sides and near the legs of a figure 0.8 m wide and 1.7 m
        // high. They are turned with the view, so that they stay side by side for the eye at any
        // yaw.
        for (glm::vec2 part : {glm::vec2(0, 0.7f), {-0.25f, 0}, {0.25f, 0}, {0, -0.6f}}) {
            const glm::ivec2 pixel(
                glm::vec2(eye.Find<Camera>()->WorldToScreenPoint(look.Hero + turn * glm::vec3(part, 0))));
            const Color seen = picture.At(pixel.x, pixel.y);
            EXPECT_TRUE(std::min(seen.R, seen.B) > 0.6f && seen.G < 0.4f)
                << look.Mood << " " << look.Hero.x << ": " << part.x << " " << part.y << " " << seen.ToHex();
        }
        MainStage().Globals.Remove("LocalCharacterPos");
        MainStage().Globals.Remove("ClearTo");
    }
}

// Checks the material each halo is drawn with after the level has had half a second with a hero in
// it, not just as it was loaded. The count at the end makes sure that the loop met all six.
TEST(LevelDressing, AroundEachLanternThereIsAGlow) {
    Tests::Player player({160, 90});
    player.Make(R"({"Position": [-20, 8, 0], "Rotation": [15, 90, 0], "Camera": {}})");
    const SceneObject& level = player.Make(R"({"Template": "Looks/Moods/LanternWalk"})");
    MainStage().Globals.SetVector("LocalCharacterPos", {-14, 2, 0, 0});
    player.Wait(0.5);
    int count = 0;
    for (const auto* renderer : level.FindAllInTree<MeshRenderer>()) {
        if (renderer->Object().Name != "Halo") continue;
        count++;
        EXPECT_EQ(renderer->SharedMaterial(), Assets::Load<Material>("Materials/LampGlow"))
            << renderer->Object().Path() << " would be a ball around its lantern";
    }
    EXPECT_EQ(count, 6);
    MainStage().Globals.Remove("LocalCharacterPos");
}

TEST(LevelDressing, OfTheBorderBehindABaseAKerbIsLeftWhileThePlayersHeroHasHisBackToIt) {
    Tests::Player player({320, 180});
    SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 50}})");
    player.Make(Park);
    ShaderValues& globals = MainStage().Globals;
    const glm::vec3 onTop(-30.9f, 1.17f, 2.6f), onKerb(-30.9f, 0.04f, 2.6f), onEdge(-30.2f, 1.17f, 2.6f);
    glm::vec3 hero(-28, 1, 0);
    auto isThere = [&](float yaw, const glm::vec3& place) {
        // The turn comes first, because the position depends on it: 9 m back along the view, which
        // at 22 degrees is 8.3 m behind the hero and 3.4 m above him.
        eye.LocalRotation = Math::FromEuler({22, yaw, 0});
        eye.LocalPosition = hero + eye.LocalRotation * glm::vec3(0, 0, -9);
        player.Wait(0.5);
        const Picture picture = player.Picture();
        auto isCap = [&](float further) {
            const glm::vec3 part = place + glm::vec3(0, 0, further);
            const glm::ivec2 pixel(glm::vec2(eye.Find<Camera>()->WorldToScreenPoint(part)));
            const Color seen = picture.At(pixel.x, pixel.y);
            // The caps' #2CC4C9 has a red of 44 against a green of 196 and passes. The lawn's
            // #74D45E has 116 against 212, just over half, and doesn't.
            return seen.R < 0.5f * seen.G; // the west's are turquoise
        };
        return std::ranges::any_of(std::array{-0.3f, 0.f, 0.3f}, isCap); // flowers sway before it
    };
    EXPECT_TRUE(isThere(90, onTop)) << "nobody plays";
    globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
    EXPECT_FALSE(isThere(90, onTop));
    EXPECT_TRUE(isThere(90, onKerb));
    EXPECT_TRUE(isThere(-90, onTop)) << "he faces it";
    EXPECT_TRUE(isThere(10, onTop)) << "he runs along it";
    EXPECT_TRUE(isThere(15, onEdge));
    EXPECT_TRUE(isThere(40, onTop)) << "he looks half along it";
    // isThere reads the hero by reference, so the eye moves with him. The stage has its own copy
    // of his place, which has to be set as well. He is now 1.4 m nearer to the border.
    hero.x = -29.4f;
    globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
    EXPECT_FALSE(isThere(40, onTop)) << "so near it would hide his feet";
    EXPECT_FALSE(isThere(15, onEdge)) << "he would seem to stand on it";
    globals.Remove("LocalCharacterPos");
}

// Two views across the outer wall: at yaw 180 he has his back straight to it, at 228 he looks
// aslant. In the first the garland goes even where he is 3.2 m to the side, in the second only
// where it hangs before him.
TEST(LevelDressing, OfAGarlandGoesWhatHangsBeforeThePlayersHeroAndBehindHisBackAll) {
    Tests::Player player({320, 180});
    SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 50}})");
    player.Make(Park);
    ShaderValues& globals = MainStage().Globals;
    globals.SetFloat("ClearTo", 6.5f);
    // Of the garland on the outer wall, with lawn behind it
    for (auto [yaw, height] : {std::pair(180.f, 2.2f), {228.f, 2.9f}})
        for (float aside : {0.f, 3.2f, -3.2f}) {
            const glm::vec3 post(3.39f, height, 20.5f);
            // Divided by ahead.z, the step takes him to z = 18 at either yaw, 2.5 m from the
            // garland. With no step aside, the eye, the post and the hero are then in one line
            // seen from above.
            const glm::vec3 ahead = Math::FromEuler({0, yaw, 0}) * Math::Forward,
                            hero = glm::vec3(post.x + aside, 1, post.z) - 2.5f / ahead.z * ahead;
            eye.LocalPosition = hero + glm::vec3(0, 3.4f, 0) - 8.4f * ahead;
            eye.LocalRotation = Math::FromEuler({22, yaw, 0});
            // Says whether lawn is seen where the garland's post is, by the same test for green as
            // with the wall. It waits first, so that the garland has time to come or go.
            auto isGlass = [&] {
                player.Wait(0.7);
                const glm::ivec2 pixel(glm::vec2(eye.Find<Camera>()->WorldToScreenPoint(post)));
                const Color seen = player.Picture().At(pixel.x, pixel.y);
                return seen.G > 1.2f * std::max(seen.R, seen.B);
            };
            EXPECT_FALSE(isGlass()) << yaw << " " << aside;
            globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
            EXPECT_EQ(isGlass(), aside == 0 || yaw == 180) << yaw << " " << aside;
            // Taken away within the loop, because the next round begins by checking that the
            // garland is there when nobody plays.
            globals.Remove("LocalCharacterPos");
        }
    globals.Remove("ClearTo");
}

// He runs along the wall, so the garland never comes between him and the eye. At z = 19 the eye is
// only 1.5 m from it, and it would fill the side of the picture; at z = 10 it is far off.
TEST(LevelDressing, AGarlandBesideTheEyeMakesWayThoughItHidesNobody) {
    Tests::Player player({320, 180});
    SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 50}})");
    const SceneObject& level = player.Make(Park);
    ShaderValues& globals = MainStage().Globals;
    auto garlandsLeft = [&](float z) { // he runs along the outer wall at z = 20.5
        const glm::vec3 hero(3, 1, z);
        globals.SetVector("LocalCharacterPos", glm::vec4(hero, 0));
        eye.LocalPosition = hero + glm::vec3(-8.4f, 3.4f, 0);
        eye.LocalRotation = Math::FromEuler({22, 90, 0});
        player.Wait(0.5);
        // The least of all garlands' values, so a single one that has gone gives 0, and 1 means
        // that each is whole. Starting from 1, the second check would fail if no garland were
        // found at all.
        float left = 1;
        for (const auto* renderer : level.FindAllInTree<MeshRenderer>())
            if (renderer->SharedMaterial() == Assets::Load<Material>("Materials/Garlands"))
                left = std::min(left, renderer->Overrides.GetFloat("_Left"));
        return left;
    };
    EXPECT_EQ(garlandsLeft(10), 1);
    EXPECT_EQ(garlandsLeft(19), 0);
    globals.Remove("LocalCharacterPos");
}

} // namespace
