/*
 * Drives runtime controllers through parameters and time, and reads the resulting pose mostly as
 * the x of its first bone. Each clip stands at its own x or moves evenly, so one number tells
 * which clips are mixed and by how much. The parameter tests use the store alone; the others fill
 * in the layers and the asset, call Start to build a controller from them, then set parameters and
 * call Update. A parameter takes effect in the pose with the next update.
 */
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "tests/simulation/fixtures/animation_content.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::Pair;

namespace {

// ---- parameters

TEST(AnimationParameters, OneValueIsReachedByMemberNameAndId) {
    AnimationContent content;
    QuarvelAnimationRuntimeParameters parameters(&content.ParameterSet);
    int id = content.Id("ForwardSpeed");
    parameters.SetFloat(EAnimationParameter::ForwardSpeed, 2.5f);
    EXPECT_EQ(parameters.GetFloat("ForwardSpeed"), 2.5f);
    EXPECT_EQ(parameters.GetFloat(id), 2.5f);
    EXPECT_EQ(parameters.ChangesCount(), 1);
    // Only real changes are counted: neither writing the same value again nor resetting a trigger
    // that isn't set adds one.
    parameters.SetFloat(id, 2.5f);
    parameters.ResetTrigger("Fire");
    EXPECT_EQ(parameters.ChangesCount(), 1);
    parameters.SetTrigger("Fire");
    // A trigger that is already set doesn't count again, so the total goes from 1 to 2.
    parameters.SetTrigger("Fire");
    EXPECT_EQ(parameters.ChangesCount(), 2);
    EXPECT_TRUE(parameters.GetBool(EAnimationParameter::Fire));
    EXPECT_EQ(parameters.GetParameterName(id), EAnimationParameter::ForwardSpeed);
}

TEST(AnimationParameters, WrongWritesChangeNothing) {
    AnimationContent content;
    QuarvelAnimationRuntimeParameters parameters(&content.ParameterSet);
    LogLines lines;
    // Fire exists but is a trigger, so SetBool refuses it although GetBool can read it. The other
    // three writes name parameters that the set lacks.
    parameters.SetBool(EAnimationParameter::Fire, true);
    parameters.SetInt(99, 1);
    parameters.SetFloat("Speed", 1);
    parameters.SetTrigger(EAnimationParameter::Taunt);
    EXPECT_THAT(lines.Texts, ElementsAre("Failed to set Boolean: parameter \"Fire\" type is Trigger!",
                                         "Failed to set Integer: no parameter with \"99\" registered!",
                                         "Failed to set Float: no parameter with \"Speed\" registered!",
                                         "Failed to set Trigger: no parameter with \"Taunt\" registered!"));
    EXPECT_EQ(parameters.ChangesCount(), 0);
    // Reading an unknown parameter gives a neutral value: 0, -1 or None.
    EXPECT_EQ(parameters.GetInt(99), 0);
    EXPECT_EQ(parameters.GetParameterId("Speed"), -1);
    EXPECT_EQ(parameters.GetParameterType(99), EAnimationParameterType::None);
}

TEST(AnimationParameters, BrokenDescriptionsAreLeftOut) {
    using enum EAnimationParameterType;
    QuarvelAnimationParameterSet set;
    set.Path = "Set";
    // The entries in order: no type, no name, a name outside the enum, and two that share id 4.
    // Only the first three are logged; the shared id passes without a word.
    set.Parameters = {
        {1, None, "Fire"}, {2, Float, ""}, {3, Float, "Mood"}, {4, Trigger, "Hit"}, {4, Float, "AimWeight"}};
    LogLines lines;
    QuarvelAnimationRuntimeParameters parameters(&set);
    EXPECT_THAT(lines.Texts,
                ElementsAre("Parameter of Set at 0 has None type", "Parameter of Set at 1 has empty name",
                            "Can't parse parameter name: Mood Float 3"));
    EXPECT_FALSE(parameters.HasParameter(1) || parameters.HasParameter("Fire"));
    // The name still comes from the description, although no parameter was registered for it.
    EXPECT_EQ(parameters.GetName(1), "Fire");
    // A name without an enum member is logged but kept. It can be reached by id and by string, and
    // just its enum name is None.
    EXPECT_TRUE(parameters.HasParameter(3) && parameters.HasParameter("Mood"));
    EXPECT_EQ(parameters.GetParameterName(3), EAnimationParameter::None);
    EXPECT_EQ(parameters.GetParameterType(4), Float); // the later of two with one id
    EXPECT_TRUE(parameters.HasParameter(EAnimationParameter::Hit));

    // Both names lead to the one value stored under id 1.
    set.Parameters = {{1, Float, "AimVertical"}, {1, Float, "AimWeight"}};
    QuarvelAnimationRuntimeParameters twins(&set);
    twins.SetFloat("AimWeight", 2);
    EXPECT_EQ(twins.GetFloat(1), 2);
}

// ---- layers

/// Three looping clips of 1 s whose x positions are 0, 10 and 100, and a controller that plays them in one
/// layer.
struct AnimationLayers : testing::Test, AnimationContent {
    // The controller is built from these assets, so they are declared before it and outlive it.
    QuarvelAnimationLayer Layer;
    QuarvelAnimationController Asset;
    std::unique_ptr<QuarvelAnimationRuntimeController> Controller;

    AnimationLayers() {
        Asset.Path = "Heroes/Hero";
        Asset.Skeleton = &Skeleton;
        Asset.ParameterSet = &ParameterSet;
        Asset.Layers = {&Layer};
        // Eleven equal frames, 0.1 s apart, make 1 s in which the clip doesn't move. The clips get
        // the ids 0, 1 and 2 in this order.
        for (float x : {0.0f, 10.0f, 100.0f})
            AddClip(&Clip(std::vector<float>(11, x)));
        Layer.DefaultClip = 0;
    }

    void AddClip(QuarvelAnimationAbstractClip* clip) {
        // AddNewClip only hands back an entry; it is in the layer once it has been pushed.
        auto layerClip = Layer.AddNewClip();
        layerClip.Clip = clip;
        Layer.Clips.push_back(layerClip);
    }

    // A source of -1 stands for any clip. The duration is in seconds, and 0 switches at once. An
    // empty parameter name leaves the transition without conditions. The returned reference points
    // into Layer.Transitions, so finish with it before adding another transition.
    QuarvelAnimationTransition& Transition(int from, int to, std::string_view parameter, float duration = 0) {
        auto transition = Layer.AddNewTransition();
        transition.From = from;
        transition.To = to;
        transition.FixedDuration = true;
        transition.TransitionDuration = duration;
        if (!parameter.empty()) transition.TransitionConditions = {Condition(parameter)};
        return Layer.Transitions.emplace_back(transition);
    }

    // Replaces any earlier controller, so parameters, clip times and fades begin afresh. Change
    // the assets first, then call this.
    void Start() { Controller = std::make_unique<QuarvelAnimationRuntimeController>(Asset); }
    float X() { return Controller->LastSimulationResult()[0].LocalPosition.x; }
    float XAfter(float deltaTime) {
        Controller->Update(deltaTime);
        return X();
    }
};

TEST_F(AnimationLayers, ATriggerGoesBeforeAnEarlierConditionWithoutOne) {
    Transition(0, 1, "IsGrounded").TransitionConditions[0].ValueBool = true;
    Transition(0, 2, "Fire");
    Start();
    EXPECT_EQ(XAfter(0.1f), 0);
    Controller->SetBool(EAnimationParameter::IsGrounded, true);
    // Both conditions hold in the same update. Order alone would pick clip 1 at x = 10, but the
    // trigger wins and clip 2 shows 100.
    Controller->SetTrigger(EAnimationParameter::Fire);
    EXPECT_EQ(XAfter(0.1f), 100);
}

TEST_F(AnimationLayers, OfConditionsWithoutTriggersTheFirstWins) {
    Transition(-1, 2, "ForwardSpeed").TransitionConditions[0].EqualityType =
        EAnimationParameterEquality::Greater;
    Transition(0, 1, "ForwardSpeed").TransitionConditions[0].EqualityType =
        EAnimationParameterEquality::NotEqual;
    Transition(2, 0, "TauntIndex").TransitionConditions[0].ValueInt = 3;
    Start();
    EXPECT_EQ(XAfter(0.1f), 0);
    // A speed of 1 satisfies both of the first two transitions. The one from any clip was added
    // first, so clip 2 is entered and not clip 1.
    Controller->SetFloat(EAnimationParameter::ForwardSpeed, 1);
    EXPECT_EQ(XAfter(0.1f), 100);
    // At 0 neither speed condition holds any more, which leaves the way back to clip 0 to
    // TauntIndex alone.
    Controller->SetFloat(EAnimationParameter::ForwardSpeed, 0);
    Controller->SetInt(EAnimationParameter::TauntIndex, 3);
    EXPECT_EQ(XAfter(0.1f), 0);
}

TEST_F(AnimationLayers, ATransitionWaitsForItsExitTime) {
    auto& transition = Transition(0, 1, "");
    transition.HasExitTime = true;
    transition.ExitNormalizedTime = 0.75f;
    Start();
    // The exit time is compared before the update moves the clip on. The third update begins at
    // 0.5 and only ends at 0.75, so it still shows clip 0. Steps of a quarter are exact in
    // floating point, so the comparison at 0.75 can't miss by rounding.
    for (int i = 1; i <= 3; i++)
        EXPECT_EQ(XAfter(0.25f), 0) << i;
    EXPECT_EQ(XAfter(0.25f), 10); // the first update that finds the clip at 0.75
}

TEST_F(AnimationLayers, CrossFadesLastAsAuthored) {
    // Without a fixed duration the value is a share of the source clip: 0.5 of its 2 s gives a
    // fade of 1 s. After 0.25 s a quarter of clip 1 shows, 0.25 * 10 = 2.5.
    Transition(0, 1, "Fire").FixedDuration = false;
    Layer.Transitions[0].TransitionDuration = 0.5f;
    Layer.Clips[0].PlaySpeed = 0.5f; // so that the clip lasts 2 s
    Start();
    Controller->SetTrigger(EAnimationParameter::Fire);
    EXPECT_NEAR(XAfter(0.25f), 2.5f, 1e-5);
    EXPECT_NEAR(XAfter(0.5f), 7.5f, 1e-5);
    EXPECT_EQ(XAfter(0.25f), 10);
}

TEST_F(AnimationLayers, ACrossFadeTurnsBackOrGoesOnToAThirdClip) {
    Transition(0, 1, "Fire", 1);
    Transition(1, 0, "Hit", 1);
    Transition(-1, 2, "IsGrounded", 1).TransitionConditions[0].ValueBool = true;
    Start();
    Controller->SetTrigger(EAnimationParameter::Fire);
    EXPECT_NEAR(XAfter(0.25f), 2.5f, 1e-5);
    Controller->SetTrigger(EAnimationParameter::Hit);
    // A step of 0 shows that turning back causes no jump. The weight of clip 1 then falls from
    // 0.25, and 0.125 s later is 0.125, so x = 1.25.
    EXPECT_NEAR(XAfter(0), 2.5f, 1e-5); // the other way, from where it was
    EXPECT_NEAR(XAfter(0.125f), 1.25f, 1e-5);
    Controller->SetBool(EAnimationParameter::IsGrounded, true);
    // Clip 0 was the target, at x = 0, so 0.25 * 100 = 25. A fade from the mixed pose at 1.25
    // would give about 25.94.
    EXPECT_NEAR(XAfter(0.25f), 25, 1e-5); // from the clip that was being faded to
}

/// The second clip moves, so that a restart shows.
struct AnimationSelfTransitions : AnimationLayers {
    AnimationSelfTransitions() {
        // This clip gets id 3. Its x is ten times its time in seconds, so x tells how long the run
        // has lasted.
        AddClip(&Clip({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
        Layer.DefaultClip = 3;
    }
};

TEST_F(AnimationSelfTransitions, AClipRestartsOnlyWhenItMay) {
    Transition(-1, 3, "Fire", 0.4f).CanTransitionToSelf = true;
    Transition(-1, 3, "Hit", 0.4f);
    Start();
    EXPECT_NEAR(XAfter(0.5f), 5, 1e-5);
    // Hit leads from any clip to the one already playing and may not restart it, so x goes on from
    // 5 to 6.
    Controller->SetTrigger(EAnimationParameter::Hit);
    EXPECT_NEAR(XAfter(0.1f), 6, 1e-5);
    Controller->SetTrigger(EAnimationParameter::Fire);
    // A restart fades between two runs of one clip. After 0.1 of 0.4 s the old run is at 7 and the
    // new one at 1, with weight 0.25 for the new one.
    EXPECT_NEAR(XAfter(0.1f), 0.75f * 7 + 0.25f * 1, 1e-5); // the previous run goes on
    EXPECT_NEAR(XAfter(0.2f), 0.25f * 9 + 0.75f * 3, 1e-5);
    // The fade is over, and only the new run is left, 0.4 s after its start.
    EXPECT_NEAR(XAfter(0.1f), 4, 1e-5);
    EXPECT_NEAR(XAfter(0.1f), 5, 1e-5); // the trigger was consumed
}

TEST_F(AnimationSelfTransitions, ASourceThatWasLeftCanComeBack) {
    // The triggers lead from clip 3 to a new run of itself, on to clip 1 before that fade ends,
    // and back to clip 3 before the next one ends.
    Transition(3, 3, "Fire", 1).CanTransitionToSelf = true;
    Transition(3, 1, "Hit", 1);
    Transition(1, 3, "Fire", 1).CanTransitionToSelf = true;
    Start();
    Controller->SetTrigger(EAnimationParameter::Fire);
    Controller->Update(0.1f);
    Controller->SetTrigger(EAnimationParameter::Hit);
    Controller->Update(0.1f);
    Controller->SetTrigger(EAnimationParameter::Fire);
    Controller->Update(1);
    // The last trigger began a run from 0, which is now at 1.3 s, or 0.3 s into its second loop. A
    // run kept since the first trigger would be at 1.5 s and show 5; one left standing at its
    // start would show 0.
    EXPECT_NEAR(XAfter(0.3f), 3, 1e-4); // it moves again
}

TEST_F(AnimationLayers, TransitionsWithoutTheirClipsAreReported) {
    // No clip has id 7. The source -1 counts as valid, and the muted transition isn't reported
    // although its target is missing.
    Transition(7, 1, "");
    Transition(0, 7, "");
    Transition(-1, 7, "");
    Transition(0, 7, "").IsMuted = true;
    Layer.Path = "Base";
    Layer.DefaultClip = 7;
    LogLines lines;
    Start();
    EXPECT_THAT(lines.Texts,
                ElementsAre("Layer Base has no default clip assigned!",
                            "Failed to create transition: clipFrom is INVALID, clipTo is VALID",
                            "Failed to create transition: clipFrom is VALID, clipTo is INVALID",
                            "Failed to create transition: clipFrom is VALID, clipTo is INVALID"));
    EXPECT_EQ(XAfter(0.1f), 0);
}

// ---- controllers

/// A second layer over the first, which stands at x = 10.
struct AnimationComposition : AnimationLayers {
    QuarvelAnimationLayer Upper;

    AnimationComposition() {
        Layer.DefaultClip = 1;
        // The null layer in the middle must be passed over, without keeping the upper one from
        // being applied.
        Asset.Layers = {&Layer, nullptr, &Upper};
        // The second entry has no motion, so it lets the pose of the layer below through.
        Upper.Clips = {{.Id = 0, .Clip = &Clip({4, 4})}, {.Id = 1}};
        Upper.DefaultClip = 0;
    }
};

TEST_F(AnimationComposition, LayersLieOverEachOtherByWeightAndBones) {
    // The last clip made is the upper layer's, at x = 4. It must be edited before the loop, which
    // adds clips of its own. One frame is kept so that the pose stands still.
    auto& frame = Clips.back().Frames[0].BonesData;
    frame[0].LocalRotation = Engine::Math::FromEuler({0, 80, 0});
    frame[0].LocalScale = 3;
    frame[2].Id = 31;
    Clips.back().Frames.resize(1);
    QuarvelAnimationLimitedBoneSet bones;
    bones.SetSkeleton(&Skeleton);
    // Only the first bone is affected when the limits are used, so the last bone must keep the
    // lower layer's x of 10.
    bones.Bones[0].isEnabled = true;

    struct Case {
        EAnimationLayerType Type;
        float Weight;
        bool IsLimited;
        float X, Yaw, Scale, LastX;
    };
    using enum EAnimationLayerType;
    // Override mixes towards the upper pose: at weight 0.5 x is halfway between 10 and 4. Additive
    // puts the weighted pose on top: 10 + 0.5 * 4 = 12. At weight 2 the position takes it in full,
    // 10 + 2 * 4 = 18, while rotation and scale stop at what weight 1 gives.
    for (auto& [type, weight, isLimited, x, yaw, scale, lastX] : {Case{Override, 0, false, 10, 0, 1, 10},
                                                                  {Override, 1, false, 4, 80, 3, 4},
                                                                  {Override, 1, true, 4, 80, 3, 10},
                                                                  {Override, 0.5f, false, 7, 40, 2, 7},
                                                                  {Additive, 0.5f, true, 12, 40, 2, 10},
                                                                  {Additive, 2, false, 18, 80, 3, 18}}) {
        Upper.LayerType = type;
        Upper.WeightSettings.Weight = weight;
        Upper.AffectedBoneSet = isLimited ? &bones : nullptr;
        // Measured against an empty pose, so that the deltas are the pose itself.
        auto& reference = Clip({0});
        for (auto& bone : reference.Frames[0].BonesData)
            bone.LocalPosition = {};
        Upper.Clips[0].AdditiveReferencePose.Clip = &reference;
        Start();
        Controller->Update(0.1f);
        Pose pose = Controller->LastSimulationResult();
        EXPECT_NEAR(pose[0].LocalPosition.x, x, 1e-5) << weight;
        EXPECT_NEAR(Engine::Math::ToEuler(pose[0].LocalRotation).y, yaw, 0.01) << weight;
        EXPECT_NEAR(pose[0].LocalScale, scale, 1e-5) << weight;
        EXPECT_NEAR(pose[2].LocalPosition.x, lastX, 1e-5) << weight;
        // The upper layer's bone id comes through only where its pose replaces the lower one
        // entirely; a mixed or added bone keeps the lower id.
        EXPECT_EQ(pose[2].Id, type == Override && weight == 1 && !isLimited ? 31 : 30);
        // The result is a view of one buffer that a second call returns again. It must be read
        // before the next Start destroys the controller.
        EXPECT_EQ(Controller->LastSimulationResult().data(), pose.data());
    }
}

TEST_F(AnimationComposition, ALayersWeightFollowsItsParameter) {
    auto& weight = Upper.WeightSettings;
    weight.ControlledByParameter = true;
    weight.Parameter = Id("AimWeight");
    weight.UseSmoothTransition = true;
    weight.SmoothTransitionSpeed = 2;
    Start();
    Controller->SetFloat(EAnimationParameter::AimWeight, 1);
    // The weight follows at 2 per second: 0.5 after 0.25 s, so 10 - 0.5 * 6 = 7. It then stops at
    // the parameter's 1, although the next 0.5 s would allow 1.5.
    EXPECT_NEAR(XAfter(0.25f), 7, 1e-5);
    EXPECT_NEAR(XAfter(0.5f), 4, 1e-5);
    weight.UseSmoothTransition = false;
    // The new controller has its parameter back at 0. Without smoothing the weight then jumps to 1
    // within one update.
    Start();
    EXPECT_NEAR(XAfter(0.25f), 10, 1e-5);
    Controller->SetFloat(EAnimationParameter::AimWeight, 1);
    EXPECT_NEAR(XAfter(0.25f), 4, 1e-5);
}

TEST_F(AnimationComposition, ALayerFadesInFromNothing) {
    Upper.DefaultClip = 1;
    // The helper also adds each transition to the lower layer. The upper layer gets copies, so the
    // lower list can be emptied afterwards.
    Upper.Transitions.push_back(Transition(1, 0, "Fire", 1));
    Upper.Transitions.push_back(Transition(0, 1, "Hit", 1));
    Layer.Transitions = {};
    Transition(1, 2, "Fire"); // one trigger serves both layers
    Start();
    EXPECT_NEAR(XAfter(0.1f), 10, 1e-5);
    Controller->SetTrigger(EAnimationParameter::Fire);
    // The fade from the empty clip, which shows the pose below, counts twice: in the pose and in the weight.
    EXPECT_NEAR(XAfter(0.5f), 100 - 96 * 0.25f, 1e-4);
    EXPECT_NEAR(XAfter(0.5f), 4, 1e-4);
    Controller->SetTrigger(EAnimationParameter::Hit);
    EXPECT_NEAR(XAfter(0.5f), 100 - 96 * 0.25f, 1e-4);
    EXPECT_NEAR(XAfter(0.5f), 100, 1e-4);
}

TEST_F(AnimationLayers, ParametersHaveNetworkIndexesByType) {
    using enum EAnimationParameterType;
    // Fire's id 7 and the ids of the two floats show that network indexes don't depend on ids:
    // each type counts its own parameters from 0, in the order of the set.
    ParameterSet.Parameters = {
        {5, Float, "ForwardSpeed"}, {7, Trigger, "Fire"}, {9, Float, "Mood"}, {4, None, ""}};
    LogLines lines;
    Start();
    EXPECT_EQ(lines.Texts.back(),
              "Animation controller is running in test mode!\n - parameter Mood has no enum association");
    // These are counts, so the last valid index is one less. Mood counts as a float although it
    // has no enum member.
    EXPECT_THAT(
        (std::vector{Controller->GetMax(Float), Controller->GetMax(Trigger), Controller->GetMax(Boolean)}),
        ElementsAre(2, 1, 0));
    EXPECT_EQ(Controller->GetNetworkIndex(Float, 9), 1);
    // Id 5 exists but is a float, so it has no index among the triggers.
    EXPECT_EQ(Controller->GetNetworkIndex(Trigger, 5), -1);
    EXPECT_EQ(Controller->GetParameterId(Float, 1), 9);
    EXPECT_EQ(Controller->GetParameterId(Float, 2), -1);
    EXPECT_EQ(Controller->GetParameterId(Float, -1), -1);
    // The list keeps the order of the set and includes even the entry without a type.
    EXPECT_THAT(Controller->ListParams(),
                ElementsAre(Pair(EAnimationParameter::ForwardSpeed, Float),
                            Pair(EAnimationParameter::Fire, Trigger), Pair(EAnimationParameter::None, Float),
                            Pair(EAnimationParameter::None, None)));
}

TEST_F(AnimationLayers, AControllerWorksWithoutItsParts) {
    Layer.IsMuted = true;
    Start();
    // Before any update there is already a pose with one entry per bone of the skeleton.
    EXPECT_THAT(Xs(Controller->LastSimulationResult()), ElementsAre(0, 0, 0));
    Layer.IsMuted = false;
    Asset.Skeleton = nullptr;
    Asset.ParameterSet = nullptr;
    LogLines lines;
    Start();
    Controller->Update(0.1f);
    EXPECT_TRUE(Controller->LastSimulationResult().empty());
    // Only the missing skeleton is reported, not the missing parameter set. The name in the
    // message is the last part of the asset's path.
    EXPECT_THAT(lines.Texts, ElementsAre("Animation controller Hero has no skeleton assigned!"));
}

} // namespace
