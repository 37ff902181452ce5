// The packaged looks load, and show what the match is made of.
#include <gmock/gmock.h>

#include "client/view_components/states/state_component.h"
#include "design_data/storage/content_catalog.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "foundation/characters/character.h"
#include "tests/support/lobby_client.h"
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
            // The first path that does not load ends the whole test, while an empty model below is
            // noted and the loop goes on.
            ASSERT_NE(item, nullptr) << path;
            // Assets that are no scene objects, such as materials, give null here and have only
            // their loading tested.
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
        // Effects without a particle system at their root have nothing to play and are passed over
        // too.
        if (!root || path.ends_with("Tracer")) continue; // which only its weapon emits
        root->Play();
        std::size_t particles = 0;
        // The effect travels 3 units in 30 frames. The particles of all frames are added up, so
        // those that are gone before the last frame still count.
        for (int frame = 0; frame < 30; frame++) {
            effect.LocalPosition.z += 0.1f;
            player.Frames();
            for (ParticleSystem* system : effect.FindAllInTree<ParticleSystem>())
                particles += system->Particles().size();
        }
        EXPECT_GT(particles, 0) << path;
        root->Stop();
        // A stopped effect may let its last particles fade, but a system that goes on playing
        // fails here under the effect's path.
        player.WaitUntil([&] { return !root->IsPlaying(); }, path, 4);
        Destroy(effect);
    }
}

TEST(WorldContent, HeroesStandOnTheFloorInBothSkins) {
    Tests::Player player;
    std::size_t skins = 0;
    for (const std::string& path : Tests::PackagedPaths("Heroes")) {
        // Takes the skins in the heroes' own folders and leaves out the one that lies directly in
        // "Heroes".
        if (!path.ends_with("Skin") || path == "Heroes/Skin") continue;
        auto& hero = *Instantiate(*Assets::Load<SceneObject>(path)).Find<BaseCharacterInfo>();
        hero.Init(CharacterStateType::Ship);
        player.Wait(0.5);
        const Bounds bounds = hero.RuntimeInfo()->MainRenderers().at(0)->WorldBounds();
        // The feet may be off the floor by 0.1 at most, and the top has to lie between 2 and 3.
        EXPECT_NEAR(bounds.Min.y, 0, 0.1f) << path;
        EXPECT_NEAR(bounds.Max.y, 2.5f, 0.5f) << path;

        // The hand is looked up before the pose changes but read after it, so the position below
        // is that of the new pose.
        const SceneObject& hand = *hero.RuntimeInfo()->TryGetTransform(SkeletonSlot::HandRight);
        hero.SetState(Quarvel::AnimationState::VictoryPose, 2);
        player.Wait(0.5);
        EXPECT_GT(hand.Position().y, 1.55f) << path;
        skins++;
    }
    // Guards the filter above: if it matched too few paths, the loop would pass without having
    // looked at every skin.
    EXPECT_EQ(skins, 2 * Packaged::Names().Of(EntityType::Hero).size());
}

/// Of every corner that is drawn, or of those that hang on the feet.
Bounds Reach(const SceneObject& top, bool isOfFeet = false) {
    // Each vertex is placed as its renderer stands at this moment, so the result follows the pose
    // and has to be taken anew after every step of an animation.
    Bounds reach;
    for (MeshRenderer* renderer : top.FindAllInTree<MeshRenderer>()) {
        const PlacedMesh placed = renderer->Place({});
        for (const MeshVertex& vertex : renderer->Model->Triangles().Vertices) {
            // A vertex's index names the bone it hangs on, and that bone's name decides whether it
            // is part of a foot.
            if (isOfFeet && !renderer->Model->Bones().at(vertex.Index).Name.starts_with("Foot")) continue;
            // A mesh without bones moves as a whole by one matrix. Otherwise each vertex has the
            // matrix of its own bone.
            const glm::mat4& matrix = placed.Bones.empty() ? placed.ToWorld : placed.Bones[vertex.Index];
            const glm::vec3 corner = matrix * glm::vec4(vertex.Position, 1);
            reach.Add({corner, corner});
        }
    }
    return reach;
}

TEST(WorldContent, OnTheStandsAllKeepToTheirPlacesAndShowHowTheyFeel) {
    constexpr float halfWay = 1.35f; // between the closest stands of Gui/MatchEnd/EndScene
    Tests::Player player;
    for (const auto& [id, item] : Tests::PackagedDesign().Data().CosmeticsStatic.Cosmetics) {
        // A hero comes up once for each of its victory poses, and is made anew each time so that
        // no pose carries over.
        if (item.Type != CosmeticsItemType::HeroVictoryPose) continue;
        const std::string name = Packaged::Names().NameOf(EntityType::Hero, item.Hero);
        SceneObject& hero = Instantiate(*Assets::Load<SceneObject>("Heroes/" + name + "/Skin"));
        auto& character = *hero.Find<BaseCharacterInfo>();
        character.Init(CharacterStateType::Meta);
        const CharacterRuntimeInfo& info = *character.RuntimeInfo();
        info.BindTransform(SkeletonSlot::ItemRight,
                           Instantiate(*Assets::Load<SceneObject>("Heroes/" + name + "/Weapon")));

        // Plays one state for 48 samples, 0.15 seconds apart, which is about 7 seconds. It checks
        // feet, width and direction on the way and returns the mean height of the gaze, negative
        // when the hero looks down.
        auto gazeIn = [&, pose = item.AnimationIndex](Quarvel::AnimationState state) {
            constexpr int moments = 48;
            character.SetState(state, pose);
            player.Wait(0.4);
            Bounds reach;
            float gaze = 0; // up or down
            int seen = 0;
            for (int moment = 0; moment < moments; moment++) {
                player.Wait(0.15);
                // The reach grows over all samples, so a single wide swing is enough to fail the
                // check of the width. The feet are checked at each sample by themselves.
                reach.Add(Reach(hero));
                const glm::quat head = info.TryGetTransform(SkeletonSlot::Head)->Rotation();
                const glm::vec3 ahead = head * glm::vec3(0, 0, 1);
                gaze += ahead.y / moments;
                // The direction has length 1, so a z above 0.5 means that the head is turned less
                // than 60 degrees away from the front.
                seen += ahead.z > 0.5f;
                EXPECT_GT(Reach(hero, true).Min.y, -0.05f) << name << EnumText(state) << pose;
            }
            // With 48 samples, the face has to be towards the front in more than 36.
            EXPECT_GT(seen, 0.75f * moments) << name << EnumText(state) << pose;
            // The farther of the two sides counts: a reach from -1.2 to 0.9 gives 1.2, which is
            // still below 1.35.
            EXPECT_LT(std::max(-reach.Min.x, reach.Max.x), halfWay) << name << EnumText(state) << pose;
            return gaze;
        };
        // C++ does not fix which of the two calls runs first. Either order will do, as each call
        // sets its own state and starts its own sums.
        EXPECT_LT(gazeIn(Quarvel::AnimationState::Defeat),
                  gazeIn(Quarvel::AnimationState::VictoryPose) - 0.1f)
            << name;
        Destroy(hero);
    }
}

TEST(WorldContent, BesideTheRewardsNoWeaponIsBeforeAFace) {
    constexpr int moments = 30;
    using Cell = std::tuple<int, int, int>; // at one moment, since they all begin together
    Tests::Player player;
    SceneObject& end = Instantiate(*Assets::Load<SceneObject>("Gui/MatchEnd/EndScene"));
    end.FindChild("Rig")->SetActive(true);
    end.Find<StateComponent>()->SetValue("ContinueLose");
    player.Wait(1);
    const Camera& camera = *end.FindChild("Rig")->FindInTree<Camera>();
    // Sorts a place into a grid of 60 by 60 cells over the view, together with its distance from
    // the camera. A viewport point of (0.505, 0.25) becomes (30.3, 15) and falls into cell (30,
    // 15) of that moment.
    auto seen = [&](int moment, const glm::vec3& place) {
        const glm::vec2 point = 60.f * glm::vec2(camera.WorldToViewportPoint(place));
        return std::pair(Cell(moment, point.x, point.y), glm::distance(place, camera.Object().Position()));
    };
    std::map<std::string, std::map<Cell, std::pair<float, std::string>>> weapons; // the nearest, by stand
    std::map<std::string, std::vector<std::pair<Cell, float>>> faces;
    // Each hero plays alone on each stand, and what was seen is kept. Every weapon can so be held
    // against every face on another stand afterwards, without staging each pair of heroes.
    for (const auto& [name, id] : Packaged::Names().Of(EntityType::Hero)) {
        for (const char* stand : {"Second/1", "Second/2", "Second/3"}) {
            SceneObject& hero = Instantiate(*Assets::Load<SceneObject>("Heroes/" + name + "/Skin"),
                                            end.FindByPath(std::string(stand) + "/Place/Hero"));
            auto& character = *hero.Find<BaseCharacterInfo>();
            character.Init(CharacterStateType::Meta);
            SceneObject& weapon = Instantiate(*Assets::Load<SceneObject>("Heroes/" + name + "/Weapon"));
            character.RuntimeInfo()->BindTransform(SkeletonSlot::ItemRight, weapon);
            character.SetState(Quarvel::AnimationState::Defeat);
            // Each hero gets the same 2 seconds before its first sample. Moment 7 must mean the
            // same time since the start for all, or the cells could not be compared.
            player.Wait(2);
            const SceneObject& head = *character.RuntimeInfo()->TryGetTransform(SkeletonSlot::Head);
            for (int moment = 0; moment < moments; moment++, player.Wait(0.2)) {
                // The point of the face lies a little above the head's origin and in front of it,
                // and turns with the head.
                faces[stand].push_back(
                    seen(moment, head.Position() + head.Rotation() * glm::vec3(0, 0.2f, 0.25f)));
                for (MeshRenderer* renderer : weapon.FindAllInTree<MeshRenderer>()) {
                    const PlacedMesh placed = renderer->Place({});
                    for (const MeshVertex& vertex : renderer->Model->Triangles().Vertices) {
                        const glm::mat4& matrix =
                            placed.Bones.empty() ? placed.ToWorld : placed.Bones[vertex.Index];
                        const auto [cell, distance] = seen(moment, matrix * glm::vec4(vertex.Position, 1));
                        // An empty cell takes this vertex; a taken one is left as it is and handed
                        // back. The smaller pair then stays, by distance first: 6.8 replaces 7.2
                        // along with the name of its hero.
                        auto& nearest = weapons[stand].try_emplace(cell, distance, name).first->second;
                        nearest = std::min(nearest, std::pair(distance, name));
                    }
                }
            }
            Destroy(weapon);
            Destroy(hero);
        }
    }
    for (const auto& [stand, cells] : weapons)
        for (const auto& [other, places] : faces)
            for (const auto& [cell, distance] : places) {
                const auto covered = cells.find(cell);
                // A hero's own weapon may pass before its face, and a cell without any weapon
                // hides nothing.
                if (stand == other || covered == cells.end()) continue;
                // A weapon in the same cell passes only if it is farther from the camera than the
                // face.
                ASSERT_GT(covered->second.first, distance)
                    << covered->second.second << " on " << stand << " hides who is on " << other;
            }
}

TEST(WorldContent, EachHeroHasAFaceForEachMood) {
    Tests::Player player;
    using State = Quarvel::AnimationState;
    for (const auto& [hero, id] : Packaged::Names().Of(EntityType::Hero)) {
        SceneObject& model = Instantiate(*Assets::Load<SceneObject>("Heroes/" + hero + "/Skin"));
        auto& character = *model.Find<BaseCharacterInfo>();
        character.Init(CharacterStateType::Meta);
        const SceneObject& head = *character.RuntimeInfo()->TryGetTransform(SkeletonSlot::Head);
        const auto& bones = model.Find<MeshRenderer>()->Model->Bones();
        for (auto [state, shown] :
             {std::pair(State::Defeat, "Hurt"), {State::VictoryPose, "Glad"}, {State::Idle, "Calm"}}) {
            // No frame runs between this and the checks, so the face has to change within the call
            // itself.
            character.SetState(state);
            for (const char* face : {"Calm", "Glad", "Hurt"}) {
                EXPECT_TRUE(std::ranges::count(bones, face, &Model::Bone::Name))
                    << hero << " has no face " << face;
                // Just one of the three faces may have its size, and the others must be shrunk.
                // The std::string makes this a comparison of texts, as two plain pointers would
                // compare addresses.
                EXPECT_EQ(head.FindChild(face)->LocalScale.x > 0.5f, face == std::string(shown))
                    << hero << face;
            }
        }
        Destroy(model);
    }
}

TEST(WorldContent, EveryPortraitShowsSomethingAgainstNothing) {
    Tests::Player player({32, 32});
    const Texture* portrait = nullptr;
    // The callback refers to the variable itself, so it draws whichever portrait the loop below
    // has loaded last.
    auto showing = player.Display().On(DrawStage::Interface, [&](Gpu& gpu) {
        gpu.ProgramOf("Copy").Set("Source", portrait);
        gpu.Cover(gpu.ProgramOf("Copy"));
    });
    for (const std::string& path : Tests::PackagedPaths("Heroes")) {
        // The folder holds other assets than textures too, and these give null and are skipped.
        if (!(portrait = Assets::Load<Texture>(path))) continue;
        // Of the 1024 pixels, 51 to 949 must stay black. A blank portrait has too many of them,
        // and one that fills its whole square has too few.
        const auto empty = std::ranges::count(player.Picture().Pixels, Color::Black.Packed());
        EXPECT_THAT(empty, testing::AllOf(testing::Gt(50), testing::Lt(950))) << path;
    }
}

} // namespace
