/*
 * Exercises a character's bone lookup, animation states, carried objects, ragdoll matching and
 * springy bones on real scene objects. CharacterModel builds the tree that the tests share and
 * removes it afterwards, AddCharacterInfo puts the character component on it, and SpringBones adds
 * a spring system with one springy bone. A test changes transforms or settings, steps the main
 * loop by hand and reads back poses, materials or captured log texts. Log lists are compared
 * whole, so one extra message fails a test.
 */
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "simulation/animation/character_info.h"
#include "simulation/animation/spring_system.h"
#include "tests/simulation/fixtures/animation_content.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using Engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

struct Listener : BaseCharacterComponent {
    CharacterRuntimeInfo* Info = nullptr;
    void Init(CharacterRuntimeInfo& info) override { Info = &info; }
};

/// A character with a model whose bones are Pelvis > Chest > Head.
struct CharacterModel : testing::Test, AnimationContent {
    LogLines Lines;
    // Members are built in the order of declaration and the objects take their parents from
    // members above them, so this order matters.
    SceneObject& Character = Engine::Scenes::Active().Top.AddChild("Character");
    SceneObject& Model = Character.AddChild("Model");
    SceneObject& Root = Model.AddChild("Bones");
    SceneObject& Pelvis = Root.AddChild("Pelvis");
    SceneObject& Chest = Pelvis.AddChild("Chest");
    SceneObject& Head = Chest.AddChild("Head");
    Character3DModelInfo& Info = Model.Add<Character3DModelInfo>();
    Engine::MeshRenderer& Skin = Model.Add<Engine::MeshRenderer>();

    CharacterModel() {
        Skeleton.Bones[2].Slot = SkeletonSlot::Head;
        Info.ModelRoot = &Model;
        Info.BonesRoot = &Root;
        Info.MainBone = &Pelvis;
        Info.Skeleton = &Skeleton;
        Info.MainRenderers = {&Skin};
    }
    ~CharacterModel() override {
        Engine::Destroy(Character);
        // A step of no length lets the loop act on the destruction without time passing. Derived
        // destructors run first, so it follows what they destroy too.
        Engine::MainLoop().Step(0);
    }

    QuarvelCharacterInfo& AddCharacterInfo() {
        Model.SetActive(false); // so that it comes to life when it is filled in
        auto& info = Model.Add<QuarvelCharacterInfo>();
        info.CharacterModel = &Info;
        info.Animator = &Model.Add<Engine::Animator>();
        // Core has a controller and the toon flag, Ship has neither, so switching between them
        // shows that Init also takes things away.
        info.States = {{.StateType = CharacterStateType::Core, .Controller = "Hero", .IsToon = true},
                       {.StateType = CharacterStateType::Ship}};
        Model.SetActive(true);
        return info;
    }
};

TEST_F(CharacterModel, KnowsWhichObjectsPlayItsBones) {
    // Both extra objects come later in the tree than the bones whose names they bear, so the
    // original Chest and Head are still found.
    Head.AddChild("Chest"); // the first of two wins
    Chest.AddChild("Head").SetActive(false);
    // No object is called Tail, so four bones give three entries and one message.
    Skeleton.Bones.push_back({40, "Tail"});
    auto map = Info.GenerateBoneToTransformMap(true);
    EXPECT_EQ(map.size(), 3);
    EXPECT_EQ(map[20].Transform, &Chest);
    EXPECT_EQ(map[20].BoneData.Name, "Chest");
    EXPECT_THAT(
        Lines.Texts,
        ElementsAre("Bone-to-transform map generation error: failed to find transform for Tail (40) bone"));

    auto cached = Info.GetCachedTransforms();
    EXPECT_EQ(cached.Bones.at(30).Object.Get(), &Head);
    EXPECT_EQ(cached.Slots.at(SkeletonSlot::Head).Get(), &Head);
    EXPECT_EQ(cached.Slots.at(SkeletonSlot::Bottom).Get(), &Root);

    Lines.Texts.clear();
    Info.Skeleton = nullptr;
    EXPECT_THAT(Info.GenerateBoneToTransformMap(true), IsEmpty());
    EXPECT_THAT(Info.GetCachedTransforms().Slots, IsEmpty());
    EXPECT_THAT(Lines.Texts,
                ElementsAre("Bone-to-transform map generation failed: character model setup is ivalid",
                            "Bones view initialization failed: skeleton is invalid"));
}

TEST_F(CharacterModel, TellsTheMatchItsBones) {
    auto& character = AddCharacterInfo();
    EXPECT_EQ(character.CollectBoneTransforms().size(), 3);
    // Names match loosely: pelvis_1 gives bone 10 and head gives bone 30. Wing matches nothing and
    // Chest is not listed, so neither is collected. The flag decides whether HasSyncBone accepts
    // the bone.
    character.ServerBones.ServerBonesList = {{"pelvis_1", true}, {"head", false}, {"Wing", true}};
    // Names without a bone use up no index: HEAD gets 0 and Pelvis gets 1, though they stand
    // second and fourth.
    character.RagdollBones.RagdollBonesList = {{"Wing"}, {"HEAD"}, {""}, {"Pelvis"}};
    character.ActualizeBones();
    EXPECT_THAT(character.CollectBoneTransforms(), ElementsAre(Pair(10, &Pelvis), Pair(30, &Head)));
    EXPECT_TRUE(character.HasSyncBone(10));
    EXPECT_FALSE(character.HasSyncBone(30) || character.HasSyncBone(99));
    EXPECT_THAT(character.RagdollSyncToBoneIdMap(), ElementsAre(Pair(0, 30), Pair(1, 10)));
    EXPECT_EQ(character.GetBoneId(SceneObject("RagdollHead")), -1);
    EXPECT_EQ(character.GetBoneId(SceneObject("Heads")), 30);

    // Without a main bone the old ragdoll map is emptied, not kept. The two messages are all that
    // this test logs, so the unmatched names above were passed over silently.
    Info.MainBone = nullptr;
    character.ActualizeBones();
    EXPECT_THAT(character.RagdollSyncToBoneIdMap(), IsEmpty());
    EXPECT_THAT(Lines.Texts,
                ElementsAre("Character model has invalid setup!", "Character model has invalid setup!"));
}

TEST_F(CharacterModel, TurnsBonesThatWereBuiltInOtherAxes) {
    auto& adjustments = Info.BoneTransformAdjustments;
    adjustments.MainBoneRotationAdjustment = {0, 90, 0};
    // The transforms start as null and are looked up by name: heads finds bone 30, while Wing
    // finds none and gives no rotation later.
    adjustments.BoneAdjustments = {{"heads", nullptr, {0, 0, 45}}, {"Wing", nullptr, {0, 0, 30}}};
    adjustments.FillBoneAdjustmentTransforms(&Info);
    auto& character = AddCharacterInfo();
    glm::quat main;
    std::map<int, glm::quat> rotations;
    EXPECT_FALSE(character.TryGetBoneAdjustments(main, rotations));
    // The rotation is written even when the call returns false, so a caller gets identity and not
    // a leftover value.
    EXPECT_EQ(main, Engine::Math::Identity);
    adjustments.IsActive = true;
    EXPECT_TRUE(character.TryGetBoneAdjustments(main, rotations));
    EXPECT_EQ(main, Engine::Math::FromEuler({0, 90, 0}));
    EXPECT_THAT(rotations, ElementsAre(Pair(30, Engine::Math::FromEuler({0, 0, 45}))));
}

TEST_F(CharacterModel, ATemplateTellsItsBonesToo) {
    // This object is never put into the scene, and Init is not called on it, yet its bones must be
    // found.
    auto copy = std::make_unique<SceneObject>("Template");
    auto& model = copy->Add<Character3DModelInfo>();
    model.ModelRoot = model.BonesRoot = model.MainBone = copy.get();
    model.Skeleton = &Skeleton;
    copy->AddChild("Head");
    auto& character = copy->Add<QuarvelCharacterInfo>();
    character.CharacterModel = &model;
    glm::quat main;
    std::map<int, glm::quat> rotations;
    EXPECT_FALSE(character.TryGetBoneAdjustments(main, rotations));
    EXPECT_NE(character.RuntimeInfo()->TryGetTransform(30), nullptr);
}

TEST_F(CharacterModel, ChangesItsStateOnce) {
    auto& character = AddCharacterInfo();
    auto& listener = Model.Add<Listener>();
    character.Init(CharacterStateType::Core);
    EXPECT_EQ(listener.Info, character.RuntimeInfo());
    EXPECT_EQ(character.Animator->Controller, "Hero");
    EXPECT_THAT(Skin.SharedMaterial()->Keywords, ElementsAre("_TOON_ON"));
    character.SetState(AnimationState::Idle);
    character.SetState(AnimationState::Idle);
    character.SetStateForce(AnimationState::Idle);
    character.SetState(AnimationState::VictoryPose, 1);
    character.SetState(AnimationState::VictoryPose, 2);
    // Five calls give four triggers: repeating Idle adds none unless it is forced, while
    // VictoryPose with another index triggers again.
    EXPECT_THAT(character.Animator->Triggers, ElementsAre("Reset", "Reset", "Victory", "Victory"));
    EXPECT_EQ(character.Animator->Integers["VictoryIndex"], 2);
    EXPECT_THROW(character.SetState(static_cast<AnimationState>(7)), std::out_of_range);

    character.Init(CharacterStateType::Ship);
    EXPECT_FALSE(character.Animator->IsEnabled());
    EXPECT_THAT(Skin.SharedMaterial()->Keywords, IsEmpty());
}

TEST_F(CharacterModel, NewPartsFlash) {
    auto& character = AddCharacterInfo();
    auto& state = character.States[0];
    state.DoFresnel = true;
    state.FresnelColor = {1, 0, 0, 1};
    state.FresnelPower = 5;
    state.FillDuration = 0.125f;
    state.DiscardDuration = 0.125f;
    character.Init(CharacterStateType::Core);
    auto& material = Skin.OwnMaterial();
    material.SetFloat("_FresnelPower", 1);
    character.SetRenderObject(Skin, false);
    EXPECT_EQ(glm::vec4(material.GetColor("_FresnelColor")), glm::vec4(0));
    character.SetRenderObject(Skin, true);
    EXPECT_EQ(glm::vec4(material.GetColor("_FresnelColor")), state.FresnelColor);
    // Each step is half of FillDuration and half of DiscardDuration, so the power goes from the
    // material's own 1 through 3 to 5 and back through 3 to 1. Both times are powers of two, which
    // keeps their sums exact.
    for (float power : {3, 5, 3, 1}) {
        Engine::MainLoop().Step(0.0625);
        EXPECT_NEAR(material.GetFloat("_FresnelPower"), power, 1e-4);
    }
    EXPECT_EQ(glm::vec4(material.GetColor("_FresnelColor")), glm::vec4(0));
}

TEST_F(CharacterModel, CarriesThingsAndHidesWithThem) {
    auto& character = AddCharacterInfo();
    character.Init(CharacterStateType::Core);
    CharacterRuntimeInfo& info = *character.RuntimeInfo();
    SceneObject& hat = Character.AddChild("Hat");
    auto& hatRenderer = hat.Add<Engine::Renderer>();
    hat.LocalPosition = {1, 2, 3};
    info.BindTransform(SkeletonSlot::Head, hat);
    EXPECT_EQ(hat.Parent(), &Head);
    EXPECT_EQ(hat.LocalPosition, glm::vec3(0));
    // No bone holds this slot, so the hat goes to the character itself and does not stay on the
    // head.
    info.BindTransform(SkeletonSlot::Belt, hat);
    EXPECT_EQ(hat.Parent(), &Character);

    info.RegisterRenderers({&hatRenderer, &hatRenderer});
    EXPECT_EQ(info.OtherRenderers().size(), 1);
    info.SetIsInBlink(true);
    EXPECT_FALSE(Skin.IsEnabled() || hatRenderer.IsEnabled());
    // Skin is one of the model's main renderers, so unregistering it here changes nothing and the
    // next call shows it again. The hat is no longer known by then and stays as hidden as it was.
    info.UnregisterRenderers({&hatRenderer, &Skin});
    info.SetIsInRollingBall(false);
    EXPECT_TRUE(Skin.IsEnabled());
    EXPECT_FALSE(hatRenderer.IsEnabled());

    // Id 99 belongs to no bone and is passed over.
    info.SetResult(std::vector<QuarvelAnimationBoneData>{{20, {0, 5, 0}, {1, 0, 0, 0}, 2}, {99}});
    EXPECT_EQ(Chest.LocalPosition.y, 5);
    EXPECT_EQ(Chest.LocalScale, glm::vec3(2));
}

TEST_F(CharacterModel, RagdollPartsFindTheirBones) {
    BoneToTransformMap map;
    map.CharacterModel = &Info;
    SceneObject ragdoll("Ragdoll");
    SceneObject& head = ragdoll.AddChild("HeadPart");
    SceneObject& better = head.AddChild("head");
    SceneObject& worse = better.AddChild("Head__");
    // Several parts may share one bone. Only the part without a bone is logged, and asking for
    // null gives -1 without a message.
    map.FillBonesMap(ragdoll);
    EXPECT_EQ(map.GetBoneId(&head), 30);
    EXPECT_EQ(map.GetBoneId(&better), 30);
    EXPECT_EQ(map.GetBoneId(&worse), 30); // measured against the first part only
    EXPECT_EQ(map.GetBoneId(&ragdoll), -1);
    EXPECT_EQ(map.GetBoneId(nullptr), -1);
    EXPECT_THAT(Lines.Texts,
                ElementsAre("Bone associations error: failed to get valid bone id for Ragdoll body part"));
}

// ---- springs

struct SpringBones : CharacterModel {
    SceneObject& Level = Engine::Scenes::Active().Top.AddChild("Level");
    // Created before the manager, so that there is a current system when the manager comes to
    // life.
    SpringSystem& System = Level.Add<SpringSystem>();
    SpringManager& Manager = Character.Add<SpringManager>();

    SpringBones() {
        Manager.Bones.resize(1);
        Manager.Bones[0].Transform = &Head;
        Manager.Bones[0].Tip = {0, -1, 0};
        Manager.States.resize(1);
    }
    ~SpringBones() override { Engine::Destroy(Level); }

    // The direction from Head to its tip in world axes, (0, -1, 0) at rest. It leaves out Head's
    // position, so x and z show the sway alone.
    glm::vec3 Tip() { return Head.Rotation() * glm::vec3(0, -1, 0); }
    // At 0.02 seconds a frame, 50 frames are one second.
    void Frames(int count) {
        for (int i = 0; i < count; i++) {
            Engine::MainLoop().Step(0.02);
        }
    }
};

TEST_F(SpringBones, LagBehindAndComeToRest) {
    Frames(1);
    Character.LocalPosition.x = 1;
    Frames(1);
    EXPECT_EQ(Tip().x, 0); // no settings yet
    Manager.SetState(CharacterStateType::Core);
    Frames(1);
    // Half a unit within one frame leaves the tip trailing on the negative side.
    Character.LocalPosition.x = 1.5f;
    Frames(1);
    EXPECT_LT(Tip().x, -0.3f);
    Frames(500);
    EXPECT_NEAR(Tip().x, 0, 0.01f);

    Manager.Colliders = {{&Pelvis, 0.5f}};
    Pelvis.LocalPosition = {0, 0, 0};
    // The tip would come to rest 0.2 from the centre of a sphere with radius 0.5, so the collider
    // has to push it out. The check at 0.45 leaves some slack.
    Head.LocalPosition = {-0.2f, 1, 0};
    Frames(300);
    EXPECT_GE(glm::distance(Head.Position() + Tip(), Pelvis.Position()), 0.45f);
}

TEST_F(SpringBones, FlutterInTheWindUntilItDrops) {
    Manager.SetState(CharacterStateType::Core);
    Frames(2);
    // A unit direction has x between -1 and 1, so the first sample replaces both starting values.
    float nearest = 1, farthest = -1;
    for (int i = 0; i < 100; i++) {
        // Wind lasts for the frame it is blown in, so it is given anew each time and the tip
        // settles once the loop ends.
        Manager.Blow({8, 0, 0});
        Frames(1);
        // The first 20 frames are the swing up from rest and would pass for flutter.
        if (i < 20) continue;
        nearest = std::min(nearest, Tip().x);
        farthest = std::max(farthest, Tip().x);
    }
    EXPECT_GT(farthest, 0.3f);
    EXPECT_GT(farthest - nearest, 0.2f);
    Frames(200);
    EXPECT_NEAR(Tip().x, 0, 0.01f);
}

TEST_F(SpringBones, HangWhileTheFaceIsSadAndRiseAgainWithoutAJerk) {
    SceneObject& face = Head.AddChild("Hurt");
    Manager.Bones[0].SadFace = &face;
    Manager.Bones[0].Hanging = {0, 0, 60};
    Manager.SetState(CharacterStateType::Core);
    float widest = 0;
    // Uses the size of the face as the switch between hanging and resting, then gives the bone two
    // seconds. It returns the tip's angle from straight down and widens the shared maximum step on
    // the way.
    auto leanAfter = [&](float size) {
        face.LocalScale = glm::vec3(size);
        for (int frame = 0; frame < 100; frame++) {
            const glm::vec3 before = Tip();
            Frames(1);
            widest = std::max(widest, glm::distance(before, Tip()));
        }
        return Engine::Math::Angle(Tip(), -Engine::Math::Up);
    };
    EXPECT_NEAR(leanAfter(1), 60, 1);
    EXPECT_NEAR(leanAfter(0.001f), 0, 1);
    // A jump of 60 degrees in one frame would move the tip by 1, since 2 * sin(30°) = 1. The limit
    // of 0.25 allows about 14 degrees a frame.
    EXPECT_LT(widest, 0.25f) << "between two pictures";
}

TEST_F(SpringBones, SwingPastTheirPlaceAlikeAtAnyFrameRate) {
    Manager.SetState(CharacterStateType::Core);
    auto swing = [&](int framesPerSecond) {
        // Switching the manager off and on forgets the sway and the distance covered by the last
        // run, so both frame rates start alike.
        Manager.SetEnabled(false);
        Manager.SetEnabled(true);
        Engine::MainLoop().Step(1.0 / framesPerSecond);
        EXPECT_EQ(Tip().x, 0) << "after a rest";
        auto run = [&](float speed, double seconds) {
            for (int i = 0; i < seconds * framesPerSecond; i++) {
                Character.LocalPosition.x += speed / static_cast<float>(framesPerSecond);
                Engine::MainLoop().Step(1.0 / framesPerSecond);
            }
            return Tip().x;
        };
        // Has a statement of its own because function arguments may be evaluated in either order,
        // and the stop has to follow the run.
        const float running = run(5, 1);
        return std::pair(running, run(0, 0.2));
    };
    const auto [trail, past] = swing(10);
    EXPECT_LT(trail, -0.2f);
    EXPECT_GT(past, 0.1f);
    // The same second of running is cut into 120 steps where it was 10 before, and the halt into
    // 24 where it was 2. The results may differ by 0.002 only.
    const auto [sameTrail, samePast] = swing(120);
    EXPECT_NEAR(trail, sameTrail, 0.002f);
    EXPECT_NEAR(past, samePast, 0.002f);
}

TEST_F(SpringBones, TurnAboutTheirRootsAsFarAsTheyReach) {
    Manager.Bones[0].Root = {0.2f, -0.5f, 0};
    Manager.Bones[0].Reach = 10;
    Manager.SetState(CharacterStateType::Core);
    Frames(1);
    const glm::vec3 place = Head.LocalPosition;
    // Far enough in one frame to swing beyond Reach, so the tip stops at 10 degrees: x is
    // -sin(10°), about -0.17.
    Character.LocalPosition.x += 1.4f;
    Frames(1);
    EXPECT_NEAR(Tip().x, -std::sin(glm::radians(10.f)), 0.01f);
    // Turning about Root shifts Head's own position as well. The root, carried through the new
    // position and rotation, must be where it was.
    const glm::vec3 root = Head.LocalPosition + Head.LocalRotation * Manager.Bones[0].Root;
    EXPECT_LT(glm::distance(root, place + Manager.Bones[0].Root), 1e-5f);

    Character.LocalPosition.x += 20; // he was put there
    // A jump of 20 in a frame starts the spring afresh, while the 1.4 above still counted as
    // movement.
    Frames(1);
    EXPECT_EQ(Tip().x, 0);
    EXPECT_EQ(Head.LocalPosition, place);
}

TEST_F(SpringBones, SoftOnesArePressedFlatAndDrawnLongAboveTheirRoots) {
    SpringBone& ear = Manager.Bones[0];
    ear.Root = {0, 0.2f, 0};
    ear.Tip = {0, 1, 0};
    ear.Soft = 1;
    Manager.SetState(CharacterStateType::Core);
    Frames(1);
    const glm::vec3 root = Head.LocalPosition + ear.Root;
    auto moved = [&](float metres) {
        for (int i = 0; i < 5; i++) {
            // Spread over five frames, so that 0.6 is a rise of 0.12 a frame and -1 a drop of 0.2.
            Character.LocalPosition.y += metres / 5;
            Frames(1);
            EXPECT_LT(glm::distance(Head.LocalPosition + Head.LocalScale * ear.Root, root), 1e-5f);
        }
        return Head.LocalScale;
    };
    // Declarators are evaluated from left to right, so the rise is measured before the drop.
    const glm::vec3 flat = moved(0.6f), tall = moved(-1);
    EXPECT_LT(flat.y, 0.9f);
    EXPECT_GT(flat.x, 1.02f);
    EXPECT_GT(tall.y, 1.1f);
    Frames(300);
    EXPECT_NEAR(Head.LocalScale.y, 1, 0.01f);
}

TEST_F(SpringBones, ACapeStreamsBehindWhoRunsAndNeverSwingsIntoHisBack) {
    Manager.Bones[0].IsOnBack = true;
    Manager.SetState(CharacterStateType::Core);
    Frames(1);
    for (int i = 0; i < 50; i++) {
        Character.LocalPosition.z += 0.1f;
        Frames(1);
    }
    EXPECT_LT(Tip().z, -0.2f);
    for (int i = 0; i < 100; i++) {
        Frames(1);
        // Checked on each frame, because the swing forward after a halt is brief and would be gone
        // at the end.
        EXPECT_LT(Tip().z, 0.001f);
    }
}

TEST_F(SpringBones, AreSteppedByTheSceneOrByItsOwner) {
    Manager.SetState(CharacterStateType::Core);
    System.AddListener(Manager); // it has registered itself already
    Frames(1);
    Character.LocalPosition.x = 1;
    // From here the scene's frames no longer step the springs. Only the owner's CustomLateUpdate
    // does.
    System.IsCustom = true;
    Frames(1);
    EXPECT_EQ(Tip().x, 0);
    System.CustomLateUpdate();
    float once = Tip().x;
    EXPECT_LT(once, 0);

    // Bones hold their own copy of the settings. CustomUpdate carries a changed state over to them
    // only while IsDebug is on.
    Manager.States[0].Drag = 50;
    System.CustomUpdate();
    EXPECT_NE(Manager.Bones[0].Drag, 50);
    System.IsDebug = true;
    System.CustomUpdate();
    EXPECT_EQ(Manager.Bones[0].Drag, 50);

    // A disabled manager is no longer stepped, in spite of the second AddListener above.
    Manager.SetEnabled(false);
    System.CustomLateUpdate();
    EXPECT_EQ(Tip().x, once);
}

TEST_F(SpringBones, TheSystemCreatedLastIsTheCurrentOne) {
    SceneObject& other = Level.AddChild("Other");
    auto& second = other.Add<SpringSystem>();
    EXPECT_EQ(SpringSystem::Instance(), &second);
    SceneObject& guest = Level.AddChild("Guest");
    guest.Add<SpringManager>();
    // Destroying the older system leaves no current one, although the second lives on. The guest
    // goes in that gap, and the second must still be able to step afterwards.
    Engine::Destroy(System);
    Engine::MainLoop().Step(0);
    Engine::Destroy(guest); // no system hears of it
    Engine::MainLoop().Step(0);
    EXPECT_EQ(SpringSystem::Instance(), nullptr);
    second.CustomLateUpdate();
}

} // namespace
