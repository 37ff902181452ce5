/*
 * Plays single motions without a controller and samples them at chosen play times. The fixture's
 * Play has the factory turn an asset into a runtime clip and starts it; X then sets the play time
 * and reads the pose computed for it. Blend trees read their parameters from the store that all
 * clips of a test share, so a test sets a parameter and then samples. Frames are 0.1 s apart,
 * which makes the expected values easy to work out by hand.
 */
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "tests/simulation/fixtures/animation_content.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

struct AnimationMotions : testing::Test, AnimationContent {
    // The content is a base class, so its parameter set and skeleton exist before these members
    // are built from them.
    QuarvelAnimationRuntimeParameters Parameters{&ParameterSet};
    QuarvelAnimationRuntimeAffectedBones AllBones{&Skeleton, nullptr};
    LogLines Lines;

    std::unique_ptr<IQuarvelAnimationRuntimeClip> Play(QuarvelAnimationAbstractClip* motion, float speed = 1,
                                                       bool isAdditive = false) {
        // The 5 is an arbitrary id that turns up again in the log when no clip can be made.
        auto clip = QuarvelAnimationRuntimeClipsFactory::Create({5, motion, speed, isAdditive},
                                                                {Parameters, AllBones});
        clip->Play();
        return clip;
    }

    /// The first bone's x.
    static float X(IQuarvelAnimationRuntimeClip& clip, float playTime) {
        clip.SetPlayTime(playTime);
        // The empty argument stands for the pose of the layers below, which these motions don't
        // need.
        return clip.GetLastSimulationResult({})[0].LocalPosition.x;
    }
};

} // namespace

TEST_F(AnimationMotions, ClipsAreSampledBetweenTheirFrames) {
    auto& once = Clip({0, 1, 4}, false);
    auto& loop = Clip({0, 1, 4});
    struct Case {
        QuarvelAnimationClip& Clip;
        float Speed, PlayTime, X;
    };
    // The clips last 0.2 s. At 0.15 s x is halfway between 1 and 4, so 2.5. Past the end one clip
    // holds its last frame and the other wraps, so 0.25 s reads as 0.05 s. With a negative speed
    // the play time still counts up, but frames are read from the end: 0.05 s reads the frame at
    // 0.15 s.
    const Case cases[] =
        {
            {once, 1, 0, 0},         {once, 1, 0.05f, 0.5f},  {once, 1, 0.15f, 2.5f},
            {once, 1, 0.5f, 4},      {loop, 1, 0.25f, 0.5f},  {loop, 2, 0.075f, 2.5f},
            {loop, -1, 0.05f, 2.5f}, {loop, -1, 0.15f, 0.5f}, {loop, -1, 0.25f, 2.5f},
            {once, -1, 0.05f, 2.5f}, {once, -1, 0.5f, 4}, // backwards it ends where it began
        };
    for (auto& [clip, speed, playTime, x] : cases)
        EXPECT_NEAR(X(*Play(&clip, speed), playTime), x, 1e-5) << speed << " " << playTime;

    once.Frames.pop_back(); // frames that end before the clip does
    // The last remaining frame is held for the rest of the clip.
    EXPECT_EQ(X(*Play(&once), 0.15f), 1);
}

TEST_F(AnimationMotions, ClipsKeepTheirTime) {
    auto clip = Play(&Clip(std::vector<float>(21)), 2);
    // Twenty steps of 0.1 s make 2 s, which speed 2 halves.
    EXPECT_EQ(clip->Duration(), 1);
    clip->Update(0.75f);
    clip->Update(0.75f);
    // The play time runs on to 1.5 s past the loop, while the normalized time is the place within
    // the current loop.
    EXPECT_EQ(clip->NormalizedTime(), 0.5f);
    clip->Play(); // it plays already
    EXPECT_EQ(clip->PlayTime(), 1.5f);
    clip->Stop();
    // A stopped clip ignores updates, but it can still be rewound below.
    clip->Update(1);
    EXPECT_EQ(clip->PlayTime(), 0);
    clip->Rewind(1);
    EXPECT_EQ(clip->PlayTime(), 1);

    Play(&Clips[0], 0);
    EXPECT_THAT(Lines.Texts, ElementsAre("Play speed of the Clip1 clip is zero! Setting to 1"));
}

TEST_F(AnimationMotions, BonesThatNeverMoveAreKnown) {
    auto clip = Play(&Clip({0, 0.00001f, 0.001f}));
    // A movement of 0.00001 is taken for standing still, one of 0.001 is not. The second bone
    // stands at 7 in every frame.
    EXPECT_EQ(clip->GetConstantBoneData(0), nullptr);
    EXPECT_EQ(clip->GetConstantBoneData(1)->LocalPosition.x, 7);
    EXPECT_TRUE(Play(&Clip({0, 0.00001f, 0}))->GetConstantBoneData(0));
    // With a single frame nothing can move.
    EXPECT_TRUE(Play(&Clip({3}))->GetConstantBoneData(2));
}

TEST_F(AnimationMotions, AdditiveClipsShowWhatDiffersFromTheReference) {
    auto& clip = Clip({1, 5, 5});
    clip.Frames[0].BonesData[0].LocalRotation = Engine::Math::FromEuler({0, 30, 0});
    clip.Frames[1].BonesData[0].LocalRotation = Engine::Math::FromEuler({0, 50, 0});
    auto own = Play(&clip, 1, true);
    // Without a reference the clip's own first frame serves as one. At 0.1 s the differences are 5
    // - 1 = 4 in x and 50 - 30 = 20 degrees.
    EXPECT_EQ(X(*own, 0), 0);
    EXPECT_NEAR(X(*own, 0.1f), 4, 1e-5);
    EXPECT_NEAR(Engine::Math::ToEuler(own->GetLastSimulationResult({})[0].LocalRotation).y, 20, 0.01);

    auto additive = [&](QuarvelAnimationClip& reference) {
        QuarvelAnimationRuntimeClipInitializationParams params{0, &clip, 1, true, {&reference, 0.05f}};
        return QuarvelAnimationRuntimeClipsFactory::Create(params, {Parameters, AllBones});
    };
    // The reference is sampled at 0.05 s, between 2 and 4, so the first frame differs by 1 - 3 =
    // -2.
    EXPECT_NEAR(X(*additive(Clip({2, 4})), 0), -2, 1e-5);
    QuarvelAnimationClip empty;
    EXPECT_EQ(X(*additive(empty), 0), 0);
}

TEST_F(AnimationMotions, WhatCantBePlayedShowsTheLayersBelow) {
    struct : QuarvelAnimationAbstractClip {
        float Duration() const override { return 1; }
    } unknown;
    QuarvelAnimationClip empty;
    QuarvelAnimationBlendTree2D noEntries;
    auto& tooFewBones = Clip({0, 0});
    // One short frame is enough to rule out the whole clip.
    tooFewBones.Frames[1].BonesData.pop_back();

    std::vector<QuarvelAnimationBoneData> below(3);
    for (int i = 0; i < 3; i++)
        below[i].LocalPosition.x = static_cast<float>(i);
    for (QuarvelAnimationAbstractClip* motion : std::initializer_list<QuarvelAnimationAbstractClip*>{
             nullptr, &unknown, &empty, &noEntries, &tooFewBones}) {
        auto dummy = Play(motion);
        EXPECT_TRUE(dummy->IsDummy());
        EXPECT_THAT(Xs(dummy->GetLastSimulationResult(below)), ElementsAre(0, 1, 2));
        // No bone is constant, since what it shows depends on the pose passed in.
        EXPECT_EQ(dummy->GetConstantBoneData(0), nullptr);
        auto identity = Play(motion, 1, true)->GetLastSimulationResult(below)[2];
        EXPECT_TRUE(identity.IsValuesEqual({30, {0, 0, 0}, {1, 0, 0, 0}, 1}) && identity.Id == 30);
    }
    // Ten clips were made, so some of these motions are replaced without a message.
    EXPECT_EQ(Lines.Texts.size(), 6);
    EXPECT_EQ(Lines.Texts[0], "Failed to create runtime clip (5): immutable data is NULL");
}

TEST_F(AnimationMotions, ATreeOfOneParameterBlendsNeighbours) {
    QuarvelAnimationBlendTree1D tree;
    tree.Parameter = Id("ForwardSpeed");
    // The entries are out of order on purpose. Creating the runtime clip sorts them by parameter
    // value in the asset itself, because blending needs the neighbours on either side.
    tree.BlendlineEntries = {{&Clip({30, 30}), 1, 2}, {&Clip({10, 10}), 1, 0}, {&Clip({20, 24}), 2, 1}};
    auto playing = Play(&tree);
    EXPECT_THAT((std::vector{tree.BlendlineEntries[0].ParameterValue, tree.BlendlineEntries[1].ParameterValue,
                             tree.BlendlineEntries[2].ParameterValue}),
                ElementsAre(0, 1, 2));
    EXPECT_TRUE(playing->GetConstantBoneData(1));
    // A bone is constant in a tree only if it is the same in all its clips. The first bone differs
    // from clip to clip.
    EXPECT_FALSE(playing->GetConstantBoneData(0));

    float time = 0;
    // At 1 the second clip alone shows 22, halfway from 20 to 24. At 0.5 it is mixed with the 10
    // before it, (10 + 22) / 2 = 16. Outside the range from 0 to 2 the end entry is used alone.
    const std::pair<float, float> cases[] = {{-1, 10},   {0, 10}, {0.5f, 16}, {1, 22},
                                             {1.5f, 26}, {2, 30}, {5, 30}};
    for (auto [parameter, x] : cases) {
        Parameters.SetFloat(tree.Parameter, parameter);
        time += 0.1f; // the middle of the second clip, which plays at twice the speed
        EXPECT_NEAR(X(*playing, time - 0.075f), x, 1e-4) << parameter;
    }
    // Comparisons with NAN are false, so no neighbours are found. The tree logs this and keeps its
    // last pose.
    Parameters.SetFloat(tree.Parameter, NAN);
    EXPECT_NEAR(X(*playing, 1), 30, 1e-4);
    EXPECT_THAT(Lines.Texts, ElementsAre("BlendTree1D simulation failed: no valid entries found"));
}

TEST_F(AnimationMotions, ATreeFollowsItsParameterSmoothly) {
    QuarvelAnimationBlendTree1D tree;
    tree.Parameter = Id("ForwardSpeed");
    tree.UseTransitionSmoothing = true;
    tree.ParameterMaxChangeSpeed = 2;
    tree.BlendlineEntries = {{&Clip({0, 0}), 1, 0}, {&Clip({1, 1}), 1, 1}};
    Parameters.SetFloat(tree.Parameter, 1);
    for (float speed : {1.0f, -1.0f}) {
        auto playing = Play(&tree, speed);
        // The smoothed value starts at 0, though the parameter was 1 before the clip was made, and
        // moves by 2 per second: 0.25 s gives 0.5. A negative speed changes nothing, as smoothing
        // goes by play time.
        EXPECT_NEAR(X(*playing, 0.25f), 0.5f, 1e-5);
        EXPECT_NEAR(X(*playing, 0.375f), 0.75f, 1e-5);
        EXPECT_NEAR(X(*playing, 1), 1, 1e-5);
        // A play time earlier than the last one counts as a new start, so smoothing begins at 0
        // again: 0.125 * 2 = 0.25.
        EXPECT_NEAR(X(*playing, 0.125f), 0.25f, 1e-5); // it started again
    }
}

TEST_F(AnimationMotions, ATreeOfTwoParametersWeighsItsEntries) {
    QuarvelAnimationBlendTree2D tree;
    tree.Parameter1 = Id("ForwardSpeed");
    tree.Parameter2 = Id("StrafeSpeed");
    // The x position tells the weights apart.
    tree.BlendlineEntries = {{&Clip({1, 1}), 1, 0, 0},
                             {&Clip({10, 10}), 1, 1, 0},
                             {&Clip({100, 100}), 1, 0, 1},
                             {&Clip({1000, 1000}), 1, -1, 0},
                             {&Clip({10000, 10000}), 1, 0, -1}};
    for (auto& frame : Clips[1].Frames)
        frame.BonesData[0].LocalRotation = Engine::Math::FromEuler({0, 60, 0});
    auto playing = Play(&tree);
    struct Case {
        float Parameter1, Parameter2, X;
    };
    float time = 0;
    // Between two entries the weights are linear: (0, -0.25) gives 0.75 * 1 + 0.25 * 10000 =
    // 2500.75. Points outside are brought back to the edge, so (3, 3) is half of each neighbour,
    // (10 + 100) / 2 = 55.
    for (auto [first, second, x] : {Case{1, 0, 10},
                                    {0, 0, 1},
                                    {0.5f, 0, 5.5f},
                                    {2, 0, 10},
                                    {0, -0.25f, 2500.75f},
                                    {3, 3, 55},
                                    {-1, 1, 550}}) {
        Parameters.SetFloat(tree.Parameter1, first);
        Parameters.SetFloat(tree.Parameter2, second);
        EXPECT_NEAR(X(*playing, time += 0.01f), x, x * 1e-4) << first << " " << second;
        auto& bone = playing->GetLastSimulationResult({})[0];
        // Every clip has scale 1, so the mix keeps it only if the weights add up to 1.
        EXPECT_NEAR(bone.LocalScale, 1, 1e-5);
        if (x == 5.5f) {
            EXPECT_NEAR(Engine::Math::ToEuler(bone.LocalRotation).y, 30, 0.01);
        }
    }
    EXPECT_TRUE(Lines.Texts.empty());
}
