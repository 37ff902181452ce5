/*
 * Pins the small value rules of characters: the type behind each animation parameter, when two
 * bone poses count as equal, how they blend, and how long standing up takes. The similarity of
 * names is checked here too. Each test builds its own values, so none depends on another or on
 * their order.
 */
#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "foundation/characters/animation_parameters.h"
#include "foundation/characters/bone_data.h"
#include "foundation/characters/character_settings.h"
#include "foundation/extensions/string_extensions.h"

using namespace Quarvel;

TEST(CharacterContracts, EveryParameterHasItsType) {
    using enum EAnimationParameterType;
    // The index in this list is the parameter's number, so a parameter inserted in the middle
    // shifts each later expectation.
    const EAnimationParameterType types[] = {None,    Float,   Float,   Float,   Float,   Float,   Boolean,
                                             Boolean, Trigger, Trigger, Trigger, Trigger, Integer, Trigger,
                                             Trigger, Trigger, Trigger, Trigger, Trigger, Trigger, Trigger,
                                             Trigger, Float,   Float,   Boolean, Trigger, Boolean, Boolean,
                                             Boolean, Trigger, Trigger, Trigger, Integer, Trigger, None};
    for (int i = 0; i < 35; i++)
        EXPECT_EQ(AnimationParameterHelper::GetParameterType(static_cast<EAnimationParameter>(i)), types[i])
            << i;
    EXPECT_EQ(AnimationParameterHelper::GetParameterType(static_cast<EAnimationParameter>(-1)), None);
    EXPECT_EQ(AnimationParameterHelper::FindParameter("TauntCancel"), static_cast<EAnimationParameter>(33));
    EXPECT_EQ(AnimationParameterHelper::FindParameter("taunt_cancel"), std::nullopt);
}

TEST(CharacterContracts, BonePosesCompareWithinATolerance) {
    const glm::quat turn = Engine::Math::FromEuler({0, 40, 0});
    const QuarvelAnimationBoneData pose{1, {1, 2, 3}, turn, 1};
    auto same = [&](glm::vec3 position, glm::quat rotation, float scale) {
        // Id 2 against the pose's 1: the matches below show that ids take no part in the
        // comparison.
        return pose.IsValuesEqual({2, position, rotation, scale});
    };
    // A quaternion and its negation are the same turn, so comparing component by component would
    // fail here.
    EXPECT_TRUE(same({1, 2, 3}, -turn, 1));
    EXPECT_TRUE(same({1, 2, 3.00001f}, turn, 1));
    EXPECT_FALSE(same({1, 2, 3.001f}, turn, 1));
    EXPECT_FALSE(same({1, 2, 3}, Engine::Math::FromEuler({0, 41, 0}), 1));
    EXPECT_FALSE(same({1, 2, 3}, turn, 1.5f));
    EXPECT_FALSE(same({1, 2, 3}, turn, 0.5f));
}

TEST(CharacterContracts, BonePosesBlendBetweenTheirEnds) {
    const QuarvelAnimationBoneData from{1, {0, 0, 0}, Engine::Math::FromEuler({0, 0, 0}), 1};
    // The negated end still means a turn of 80 degrees; a blend that doesn't flip it to the near
    // side would miss the 40 degrees expected halfway.
    const QuarvelAnimationBoneData to{2, {4, 0, 0}, -Engine::Math::FromEuler({0, 80, 0}), 3};
    auto half = from.Lerp(to, 0.5f);
    EXPECT_EQ(half.Id, 1);
    EXPECT_EQ(half.LocalPosition.x, 2);
    EXPECT_EQ(half.LocalScale, 2);
    EXPECT_NEAR(Engine::Math::Angle(half.LocalRotation, Engine::Math::FromEuler({0, 40, 0})), 0, 0.01);
    // The factor is clamped to 0..1: unclamped, 2 would give x = 8 and -1 a scale of 1 - 2 = -1.
    EXPECT_EQ(from.Lerp(to, 2).LocalPosition.x, 4);
    EXPECT_EQ(from.Lerp(to, -1).LocalScale, 1);
}

TEST(CharacterContracts, StandingUpLastsAsLongAsItsLongestStep) {
    StandupSettings settings{.LerpToAnimationPoseDuration = 0.3f, .AnimationStartDelay = 0.5f};
    settings.CapsuleEnableDelay = 0.2f;
    // The maximum of 0.3, 0.5 and 0.2, not their sum.
    EXPECT_EQ(settings.TotalStandupTime(), 0.5f);
    settings.ControlsRestorationDelay = 0.6f;
    EXPECT_EQ(settings.TotalStandupTime(), 0.6f);
}

TEST(StringExtensions, TellHowAlikeNamesAre) {
    EXPECT_EQ(StringExtensions::LevenshteinDistance(u"flaw", u"lawn"), 2);
    EXPECT_EQ(StringExtensions::LevenshteinDistance(u"", u"four"), 4);
    EXPECT_EQ(StringExtensions::LevenshteinDistance(u"four", u""), 4);
    EXPECT_EQ(StringExtensions::CalculateSimilarity("hand", "band"), 0.75);
    // One edit over the longer length: 1 - 1/5, as 1 - 1/4 above.
    EXPECT_EQ(StringExtensions::CalculateSimilarity("рука", "рукав"), 0.8);
    EXPECT_EQ(StringExtensions::CalculateSimilarity("hand", "hand"), 1);
    // Without any length to divide by the result is 0, though other equal texts give 1.
    EXPECT_EQ(StringExtensions::CalculateSimilarity("", ""), 0);
}
