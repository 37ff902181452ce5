// The packaged looks load, and show what the match is made of.
#include <gmock/gmock.h>

#include "design_data/storage/content_catalog.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/light.h"
#include "engine/rendering/stage.h"
#include "foundation/characters/character.h"
#include "presentation/world/level_blocks.h"
#include "tests/support/packaged_paths.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

TEST(WorldContent, LoadsWithoutAMistake) {
    Tests::Player player;
    for (const char* folder : {"Models", "Materials", "Heroes", "Looks", "Effects", "Views"}) {
        for (const std::string& path : Tests::PackagedPaths(folder)) {
            Referable* item = Assets::Load(path);
            ASSERT_NE(item, nullptr) << path;
            auto* object = dynamic_cast<SceneObject*>(item);
            for (auto* renderer :
                 object ? object->FindAllInTree<MeshRenderer>() : std::vector<MeshRenderer*>())
                EXPECT_TRUE(!renderer->Model || !renderer->WorldBounds().IsEmpty()) << path;
        }
    }
}

TEST(WorldContent, EveryEffectShowsSomethingAndEnds) {
    Tests::Player player;
    for (const std::string& path : Tests::PackagedPaths("Effects")) {
        SceneObject& effect = Instantiate(*Assets::Load<SceneObject>(path));
        auto* root = effect.Find<ParticleSystem>();
        if (!root || path.ends_with("Tracer")) continue; // which only its weapon emits
        root->Play();
        std::size_t particles = 0;
        for (int frame = 0; frame < 30; frame++) {
            effect.LocalPosition.z += 0.1f;
            player.Frames();
            for (ParticleSystem* system : effect.FindAllInTree<ParticleSystem>())
                particles += system->Particles().size();
        }
        EXPECT_GT(particles, 0) << path;
        root->Stop();
        player.WaitUntil([&] { return !root->IsPlaying(); }, path, 4);
        Destroy(effect);
    }
}

TEST(WorldContent, HeroesStandOnTheFloorInBothSkins) {
    Tests::Player player;
    std::size_t skins = 0;
    for (const std::string& path : Tests::PackagedPaths("Heroes")) {
        if (!path.ends_with("Skin") || path == "Heroes/Skin") continue;
        auto& hero = *Instantiate(*Assets::Load<SceneObject>(path)).Find<BaseCharacterInfo>();
        hero.Init(CharacterStateType::Ship);
        player.Wait(0.5);
        const Bounds bounds = hero.RuntimeInfo()->MainRenderers().at(0)->WorldBounds();
        EXPECT_NEAR(bounds.Min.y, 0, 0.1f) << path;
        EXPECT_NEAR(bounds.Max.y, 2.5f, 0.5f) << path;

        const SceneObject& hand = *hero.RuntimeInfo()->TryGetTransform(SkeletonSlot::HandRight);
        hero.SetState(Quarvel::AnimationState::VictoryPose, 2);
        player.Wait(0.5);
        EXPECT_GT(hand.Position().y, 1.55f) << path;
        skins++;
    }
    EXPECT_EQ(skins, 2 * Packaged::Names().Of(EntityType::Hero).size());
}

TEST(WorldContent, EveryPortraitShowsSomethingAgainstNothing) {
    Tests::Player player({32, 32});
    const Texture* portrait = nullptr;
    auto showing = player.Display().On(DrawStage::Interface, [&](Gpu& gpu) {
        gpu.ProgramOf("Copy").Set("Source", portrait);
        gpu.Cover(gpu.ProgramOf("Copy"));
    });
    for (const std::string& path : Tests::PackagedPaths("Heroes")) {
        if (!(portrait = Assets::Load<Texture>(path))) continue;
        const auto empty = std::ranges::count(player.Picture().Pixels, Color::Black.Packed());
        EXPECT_THAT(empty, testing::AllOf(testing::Gt(50), testing::Lt(950))) << path;
    }
}

TEST(LevelBlocks, AreWhatBlocksInTheArena) {
    const std::vector<LevelBlock> blocks = FindLevelBlocks(*Assets::Load<SceneObject>("Levels/Arena"));
    using enum LevelBlock::Kind;
    for (auto [kind, count] :
         {std::pair(Ground, 1), {Stage, 1}, {Border, 4}, {Platform, 2}, {Ramp, 4}, {Pillar, 4}})
        EXPECT_EQ(std::ranges::count(blocks, kind, &LevelBlock::Is), count) << int(kind);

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

TEST(LevelDressing, EachMoodHasALawnAndASkyOfItsOwn) {
    Tests::Player player({160, 90});
    player.Make(R"({"Position": [18, 3, -8], "Rotation": [15, 0, 0], "Camera": {}})");
    std::set<std::string> colors;
    for (const char* mood : {"Noon", "Sunset", "Twilight"}) {
        SceneObject& level = Instantiate(*Assets::Load<SceneObject>(std::string("Looks/Moods/") + mood));
        const Picture picture = player.Picture();
        const Color lawn = picture.At(80, 3);
        EXPECT_GT(lawn.G, std::max(lawn.R, lawn.B)) << mood;
        colors.insert({lawn.ToHex(), picture.At(80, 89).ToHex()});
        EXPECT_GT(level.Find<Sky>()->Atmosphere->ToSun.z, 0)
            << mood << ": the podiums would be seen in the shade";
        level.SetActive(false);
    }
    EXPECT_EQ(colors.size(), 6);
}

TEST(LevelBlocks, HideWhatIsBehindThem) {
    using enum LevelBlock::Kind;
    const glm::vec3 eye(0, 6, -12), foot(0, 0, -2);
    const LevelBlock wall{Wall, foot, {6, 2, 0.5f}}, turned{Wall, foot, {6, 2, 0.5f}, 90},
        ramp{Ramp, foot, {6, 2, 2}}, border{Border, foot, {40, 30, 1}};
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

TEST(LevelDressing, APillarSinksWhileItWouldHideThePlayersHero) {
    Tests::Player player({160, 90});
    player.Make(R"({"Position": [-22, 6, -6], "Rotation": [20, 90, 0], "Camera": {}})");
    SceneObject& level = Instantiate(*Assets::Load<SceneObject>("Looks/Moods/Noon"));
    ShaderValues& globals = MainStage().Globals;
    for (auto [z, sunk] :
         {std::pair(-6.f, 2),
          {0.f, 0}}) { // behind the pillar at -12.5 and -6, which has a pennant, and beside it
        globals.SetVector("LocalCharacterPos", {-10, 1, z, 0});
        player.Wait(0.5);
        int below = 0;
        for (const MeshRenderer* renderer : level.FindAllInTree<MeshRenderer>()) {
            for (const Model::Bone& bone : renderer->Model->Bones()) {
                const SceneObject* place = renderer->Object().FindChild(bone.Name);
                below += place && bone.Bounds.Moved(place->WorldMatrix()).Max.y < 0.1f;
            }
        }
        EXPECT_EQ(below, sunk);
    }
    globals.Remove("LocalCharacterPos");
}

TEST(LevelDressing, MarksLieOnTheGroundWhereverItBends) {
    Tests::Player player({320, 180});
    const Camera& eye =
        *player.Make(R"({"Position": [-6, 9, -11], "Rotation": [38, 0, 0], "Camera": {}})").Find<Camera>();
    Instantiate(*Assets::Load<SceneObject>("Looks/Moods/Noon"));
    const Picture bare = player.Picture();
    auto markAt = [&](const glm::vec3& place) {
        SceneObject& point = Instantiate(*Assets::Load<SceneObject>("Looks/Props/CapturePoint"));
        point.LocalPosition = place;
        const Picture marked = player.Picture();
        point.SetActive(false);
        return marked;
    };
    auto isMarked = [&](const Picture& picture, const glm::vec3& place) {
        const glm::ivec2 pixel(glm::vec2(eye.WorldToScreenPoint(place)));
        const Color now = picture.At(pixel.x, pixel.y), before = bare.At(pixel.x, pixel.y);
        return glm::distance(now.Rgb(), before.Rgb()) > 0.1f;
    };
    const Picture onSlope = markAt({-8, 0.6f, 0});
    EXPECT_TRUE(isMarked(onSlope, {-8, 0.6f, 0.5f}));
    EXPECT_TRUE(isMarked(onSlope, {-5.4f, 1.2f, 0.5f})) << "the stage is higher";
    EXPECT_TRUE(isMarked(onSlope, {-10.8f, 0, 0.5f})) << "the lawn is lower";
    EXPECT_FALSE(isMarked(onSlope, {-3.5f, 1.2f, 0.5f}));
    const Picture belowWall = markAt({-4, 1.2f, 2.8f});
    EXPECT_TRUE(isMarked(belowWall, {-4, 1.2f, 1.5f}));
    EXPECT_FALSE(isMarked(belowWall, {-4, 1.5f, 2.6f})) << "it shines through the wall that stands on it";
}

TEST(LevelDressing, WhatHidesThePlayersHeroLeavesNothingOfItselfInItsWindow) {
    Tests::Player player({160, 90});
    SceneObject& eye = player.Make(R"({"Name": "Eye", "Camera": {"FieldOfView": 30}})");
    Instantiate(*Assets::Load<SceneObject>("Looks/Moods/Noon"));
    ShaderValues& globals = MainStage().Globals;
    struct Look {
        glm::vec3 Hero;
        float Yaw; // from behind him
        glm::ivec2 Pixel;
    };
    // Behind a corner of the platform at -10 and 16, whose inside would show; and near the end of the wall at
    // -22 and 0, of which a corner would be left.
    for (const Look& look : {Look{{-8.5f, 1, 11.3f}, -107, {94, 38}}, {{-21, 1, -2.2f}, 39.9f, {94, 28}}}) {
        const float way = glm::radians(look.Yaw);
        eye.LocalPosition = look.Hero + glm::vec3(-11 * std::sin(way), 5, -11 * std::cos(way));
        eye.LocalRotation = Math::FromEuler({24.4f, look.Yaw, 0});
        auto isLawn = [&] {
            const Color seen = player.Picture().At(look.Pixel.x, look.Pixel.y);
            return seen.G > 1.2f * std::max(seen.R, seen.B);
        };
        EXPECT_FALSE(isLawn());
        globals.SetVector("LocalCharacterPos", glm::vec4(look.Hero, 0));
        player.Wait(0.5);
        EXPECT_TRUE(isLawn());
        globals.Remove("LocalCharacterPos");
        player.Wait(0.5);
    }
}

} // namespace
