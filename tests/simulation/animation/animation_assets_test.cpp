/*
 * Checks how animation assets look up, keep and drop what they refer to, with no runtime
 * controller involved. Parameters and bones are referred to by id, so several tests swap the
 * parameter set or skeleton underneath an asset and see which ids stay, move or become -1. The
 * last test builds a controller with nested blend trees and breaks it step by step, each time
 * reading the error that validation stops at.
 */
#include <gmock/gmock.h>

#include "simulation/animation/validation.h"
#include "tests/simulation/fixtures/animation_content.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

TEST(AnimationAssets, ParametersAreFoundByName) {
    QuarvelAnimationParameterSet set;
    set.Parameters = {{3, EAnimationParameterType::Float, "Speed"},
                      {4, EAnimationParameterType::Trigger, "Jump"}};
    EXPECT_EQ(set.GetName(4), "Jump");
    // An unknown id gives the name None and an unknown name gives -1. Case counts, so jump doesn't
    // find Jump.
    EXPECT_EQ(set.GetName(5), "None");
    EXPECT_EQ(set.GetId("Jump"), 4);
    EXPECT_EQ(set.GetId("jump"), -1);
}

TEST(AnimationAssets, AnotherParameterSetDropsWhatItLacks) {
    QuarvelAnimationParameterSet set;
    set.Parameters = {{3, EAnimationParameterType::Integer, "Speed"}};

    QuarvelAnimationTransition transition;
    // The first condition leaves its type at the default and takes Integer from the set. The
    // second brings a type of its own, but the set has no id 4, so it loses both type and id.
    transition.TransitionConditions = {{.Parameter = 3},
                                       {.ParameterType = EAnimationParameterType::Float, .Parameter = 4}};
    transition.SetParameterSet(&set);
    EXPECT_EQ(transition.TransitionConditions[0].ParameterType, EAnimationParameterType::Integer);
    EXPECT_EQ(transition.TransitionConditions[0].Parameter, 3);
    EXPECT_EQ(transition.TransitionConditions[1].ParameterType, EAnimationParameterType::None);
    EXPECT_EQ(transition.TransitionConditions[1].Parameter, -1);

    QuarvelAnimationBlendTree2D tree;
    tree.Parameter1 = 3;
    tree.Parameter2 = 4;
    tree.SetParameterSet(&set);
    EXPECT_EQ(tree.Parameter1, 3);
    EXPECT_EQ(tree.Parameter2, -1);
    // Without a set no id can be resolved, so the one that survived before goes too.
    tree.SetParameterSet(nullptr);
    EXPECT_EQ(tree.Parameter1, -1);
}

TEST(AnimationAssets, BonesAreFoundByNamesThatAreNearlyRight) {
    QuarvelAnimationSkeleton skeleton;
    skeleton.Bones = {{10, "HandLeft"}, {20, "HandRight"}, {30, "Spine1"}, {40, "Spine2"}};
    auto idOf = [&](std::string_view name) {
        auto* bone = skeleton.FindApproximately(name);
        return bone ? bone->Id : -1;
    };
    EXPECT_EQ(idOf("handright"), 20);
    EXPECT_EQ(idOf("Hand_Left"), 10);
    EXPECT_EQ(idOf("Spine"), 30); // as near to the next one
    EXPECT_EQ(idOf("xyz"), -1);
    EXPECT_EQ(idOf(""), -1);
    // Only the approximate search forgives a difference in case.
    EXPECT_EQ(skeleton.Find("handright"), nullptr);
}

TEST(AnimationAssets, BoneLimitsFollowTheBonesToAnotherSkeleton) {
    QuarvelAnimationSkeleton first, second;
    first.Bones = {{1, "Hip"}, {2, "Arm"}, {3, "Leg"}};
    second.Bones = {{7, "Arm"}, {8, "Tail"}, {9, "Leg"}};
    QuarvelAnimationLimitedBoneSet set;
    set.SetSkeleton(&first);
    set.Bones[1].isEnabled = true;
    // The limits move by name: Arm was second with id 2, becomes first with id 7 and stays
    // enabled. Tail is new and starts disabled.
    set.SetSkeleton(&second);
    ASSERT_EQ(set.Bones.size(), 3);
    EXPECT_TRUE(set.Bones[0].isEnabled && set.Bones[0].Bone == 7 && set.Bones[0].BoneName == "Arm");
    EXPECT_FALSE(set.Bones[1].isEnabled || set.Bones[2].isEnabled);
    // A single bone goes by its id, not its name: the first skeleton does have an Arm, but with id
    // 2 and not 7.
    set.Bones[0].SetSkeleton(&first);
    EXPECT_EQ(set.Bones[0].Bone, -1);
}

TEST(AnimationAssets, ABlendTreeLastsAsLongAsItsLongestMotion) {
    AnimationContent content;
    QuarvelAnimationBlendTree1D tree;
    EXPECT_EQ(tree.Duration(), 0);
    // Three frames last 0.2 s and two last 0.1 s. The speeds 4 and 0.1 don't count, or the result
    // would be 1 s, and the entry without a motion adds nothing.
    tree.BlendlineEntries = {{&content.Clip({0, 0, 0}), 4, 0}, {&content.Clip({0, 0}), 0.1f, 1}, {}};
    EXPECT_FLOAT_EQ(tree.Duration(), 0.2f);
}

TEST(AnimationValidation, ReportsClipsByTheNumberOfTheirBones) {
    AnimationContent content;
    QuarvelAnimationController controller;
    controller.Path = "Hero";
    controller.Skeleton = &content.Skeleton;
    std::string error;
    EXPECT_TRUE(AnimationValidationUtils::ValidateLayers(controller, error));

    QuarvelAnimationLayer layer;
    layer.Path = "Base";
    controller.Layers = {&layer};
    QuarvelAnimationClip& shared = content.Clip({0, 0});
    QuarvelAnimationClip& small = content.Clip({0, 0});
    QuarvelAnimationClip& dummy = content.Clip({0, 0});
    // One bone short of the skeleton's three. This clip is reached only through the inner tree, so
    // its report shows that nested trees are searched.
    small.Frames[0].BonesData.pop_back();
    dummy.Path = "Any_Dummy";
    dummy.Frames.clear();
    QuarvelAnimationBlendTree1D tree, inner;
    tree.Path = "Tree";
    inner.BlendlineEntries = {{&small}};
    // The shared clip is also in the layer itself, yet it is counted once: three clips in total,
    // not four.
    tree.BlendlineEntries = {{&inner}, {&shared}, {&dummy}};
    layer.Clips = {{.Id = 0, .Clip = &shared}, {.Id = 1, .Clip = &tree}};

    // Created after the first validation, so that the exact list below holds the lines of the
    // second one alone.
    LogLines lines;
    EXPECT_FALSE(AnimationValidationUtils::ValidateLayers(controller, error));
    EXPECT_EQ(error, "Error in layers! See console for error details.");
    EXPECT_THAT(lines.Texts, ElementsAre("Validate Hero. 3 clips total. Skeleton bones count: 3",
                                         "<color=red>1 clips with 2 bones: \nClip2</color>",
                                         "<color=white>1 clips with 3 bones: \nClip1</color>",
                                         "<color=red>Clips are NOT valid</color>"));

    // From here on, earlier faults stay in place. Each new one is met sooner than the last, so the
    // error names the new one: first a tree entry, then the layer clip before that tree, then the
    // layer itself.
    inner.BlendlineEntries[0].Clip = nullptr;
    inner.Path = "Inner";
    EXPECT_FALSE(AnimationValidationUtils::ValidateLayers(controller, error));
    EXPECT_EQ(error, "Clip in Inner is null");
    layer.Clips[0].Clip = nullptr;
    EXPECT_FALSE(AnimationValidationUtils::ValidateLayers(controller, error));
    EXPECT_EQ(error, "Layer Base contains null layerClip.Clip");
    controller.Layers[0] = nullptr;
    EXPECT_FALSE(AnimationValidationUtils::ValidateLayers(controller, error));
    EXPECT_EQ(error, "There is null layer");
}
