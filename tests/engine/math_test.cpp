/*
 * Tries the number and rotation helpers at their edges: NaN, infinity, the ends of the integer
 * range, angles across 360 and directions straight up or down. Most rotations are judged by where
 * they take Forward, Right and Up or by the angle between them, because a quaternion and its
 * negative are the same rotation. Vectors are compared through ExpectNear.
 */
#include <gtest/gtest.h>

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

using namespace Engine::Math;

namespace {

constexpr float NaN = std::numeric_limits<float>::quiet_NaN();
constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr int32_t Lowest = std::numeric_limits<int32_t>::min();
constexpr int32_t Highest = std::numeric_limits<int32_t>::max();

// A NaN in the actual vector fails as well, since no comparison with it is true.
void ExpectNear(glm::vec3 actual, glm::vec3 expected, float tolerance = 1e-5f) {
    EXPECT_LT(glm::distance(actual, expected), tolerance) << fmt::format(
        "({} {} {}) is not ({} {} {})", actual.x, actual.y, actual.z, expected.x, expected.y, expected.z);
}

} // namespace

TEST(Numbers, ConversionToIntegersIsDefinedForEveryValue) {
    struct Case {
        float Value;
        int32_t Rounded, Truncated;
    };
    // Halves go to the even neighbour: 0.5 to 0, but 1.5 and 2.5 both to 2. Finite values beyond
    // the range stop at its end, while NaN and both infinities give the lowest integer. A plain
    // cast would be undefined for all of these.
    for (auto [value, rounded, truncated] : std::initializer_list<Case>{
             {0.5f, 0, 0},
             {1.5f, 2, 1},
             {2.5f, 2, 2},
             {-0.5f, 0, 0},
             {-2.7f, -3, -2},
             {2147483648.0f, Highest, Highest},
             {1e30f, Highest, Highest},
             {-1e30f, Lowest, Lowest},
             {Infinity, Lowest, Lowest},
             {-Infinity, Lowest, Lowest},
             {NaN, Lowest, Lowest},
         }) {
        EXPECT_EQ(RoundToInt(value), rounded) << value;
        EXPECT_EQ(ToInt(value), truncated) << value;
    }
}

TEST(Numbers, NaNInAClampGivesTheUpperEnd) {
    EXPECT_EQ(Clamp(NaN, -2, 3), 3);
    // Max drops the NaN in favour of -2, so this pair can't stand in for Clamp, which gives 3.
    EXPECT_EQ(Min(Max(NaN, -2), 3), -2);
    EXPECT_EQ(Clamp(-5, -2, 3), -2);
    EXPECT_EQ(Clamp01(Infinity), 1);
}

TEST(Numbers, HeadingsTurnTheShorterWay) {
    // 10 - 350 = -340, and a full turn more makes 20.
    EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
    // Exactly half a turn counts as positive.
    EXPECT_FLOAT_EQ(DeltaAngle(0, 180), 180);
    EXPECT_FLOAT_EQ(DeltaAngle(-730, 30), 40);
    EXPECT_FLOAT_EQ(MoveTowardsAngle(350, 10, 5), 355);
    EXPECT_FLOAT_EQ(MoveTowardsAngle(10, 350, 5), 5);
    // The step of 30 exceeds the distance of 20, so the target is returned as given.
    EXPECT_FLOAT_EQ(MoveTowardsAngle(350, 10, 30), 10);
    // A step equal to the distance is still added: 350 + 20 = 370, which isn't wrapped.
    EXPECT_FLOAT_EQ(MoveTowardsAngle(350, 10, 20), 370);
}

TEST(Numbers, SmoothDampReachesItsTargetWithoutPassingIt) {
    // The velocity is carried from call to call through the reference, so it has to live outside
    // the loop.
    float value = 0, velocity = 0, before = 0;
    for (int i = 0; i < 500; i++) {
        value = SmoothDamp(value, 90, velocity, 0.2f, 100, 0.02f);
        ASSERT_LE(value, 90);
        ASSERT_GE(value, before);
        // A top speed of 100 allows 2 per step of 0.02 seconds. The small addition is for
        // rounding.
        ASSERT_LE(value - before, 100 * 0.02f + 1e-3f);
        before = value;
    }
    EXPECT_FLOAT_EQ(value, 90);
}

TEST(Rotation, EulerAnglesTurnAboutZThenXThenY) {
    ExpectNear(FromEuler({0, 90, 0}) * Forward, Right);
    ExpectNear(FromEuler({90, 0, 0}) * Forward, -Up);
    ExpectNear(FromEuler({0, 0, 90}) * Right, Up);
    // X tips Forward down and Y then leaves it there. With Y first it would end at Right.
    ExpectNear(FromEuler({90, 90, 0}) * Forward, -Up);
    ExpectNear(FromEuler({0, 90, 90}) * Right, Up);
    ExpectNear(FromEuler({90, 0, 90}) * Right, Forward);
}

TEST(Rotation, EulerAnglesAreReadBackFromZeroTo360) {
    // The pitches are all below 90 or above 270, since those between can be read back as another
    // set of angles for the same rotation.
    for (glm::vec3 angles :
         {glm::vec3{10, 20, 30}, {350, 200, 359}, {270.5f, 1, 2}, {89.9f, 300, 120}, {0, 0, 0}})
        ExpectNear(ToEuler(FromEuler(angles)), angles, 0.01f);
    // Scaling the quaternion must not change the angles, and -90 is read back as 270.
    ExpectNear(ToEuler(FromEuler({0, -90, 0}) * 3.0f), {0, 270, 0}, 1e-3f);
    // Adding 360 to so small a negative angle would round to 360, which is outside the range.
    EXPECT_EQ(ToEuler(FromEuler({0, -1e-7f, 0})).y, 0);

    // Straight up and down only the sum or difference of yaw and roll counts: the rotation must be the same.
    for (glm::vec3 angles : {glm::vec3{90, 40, 15}, {270, 40, 15}, {90, 0, 180}}) {
        glm::quat rotation = FromEuler(angles), again = FromEuler(ToEuler(rotation));
        ExpectNear(again * Forward, rotation * Forward, 1e-3f);
        ExpectNear(again * Right, rotation * Right, 1e-3f);
    }
}

TEST(Rotation, LookRotationSurvivesEveryDirection) {
    // The tiny and the huge vector have squared lengths outside the normal range of a float. The
    // expected direction is therefore computed in doubles.
    for (glm::vec3 direction : {glm::vec3{1, 2, 3},
                                {0, 0, -5},
                                {0, 1, 0},
                                {0, -1e-20f, 0},
                                {-1e25f, 0, 1e25f},
                                {1e-9f, 1, 0},
                                {-1, 0, 0}}) {
        glm::quat rotation = LookRotation(direction);
        EXPECT_NEAR(glm::length(rotation), 1, 1e-5f);
        ExpectNear(rotation * Forward, glm::normalize(glm::dvec3(direction)));
        // The view never ends upside down, and its right side stays level.
        EXPECT_GE((rotation * Up).y, -1e-5f);
        EXPECT_NEAR((rotation * Right).y, 0, 1e-5f);
    }
    ExpectNear(LookRotation(Forward, Right) * Up, Right);
    // The wanted up lies along the direction and can't decide the roll, but the direction must
    // still be met.
    ExpectNear(LookRotation(-Forward, Forward) * Forward, -Forward);
    // Zero, NaN and infinity give no direction, so nothing is turned.
    for (glm::vec3 nowhere : {glm::vec3(0), glm::vec3(NaN), glm::vec3(Infinity, 0, 0)})
        EXPECT_EQ(LookRotation(nowhere), Identity);
}

TEST(Rotation, BlendsTakeTheShorterWay) {
    glm::quat from = FromEuler({0, 10, 0}), to = FromEuler({0, 70, 0});
    // Both goals are the same rotation, but towards one of them a plain blend would go the long
    // way round.
    for (const glm::quat& goal : {to, -to}) {
        // The two are 60 degrees apart: a quarter is 15, a share of 7 is held at 1 and gives 60,
        // and unclamped 1.5 gives 90.
        EXPECT_NEAR(Angle(from, Slerp(from, goal, 0.25f)), 15, 0.01f);
        EXPECT_NEAR(Angle(from, Slerp(from, goal, 7)), 60, 0.01f);
        EXPECT_NEAR(Angle(from, SlerpUnclamped(from, goal, 1.5f)), 90, 0.01f);
        EXPECT_NEAR(Angle(from, Nlerp(from, goal, 0.5f)), 30, 0.01f);
        EXPECT_NEAR(glm::length(Nlerp(from, goal, 0.2f)), 1, 1e-5f);
    }
}

TEST(Rotation, AnglesAreUnsignedDegrees) {
    EXPECT_NEAR(Angle(Right, glm::vec3(-3, 0, 0)), 180, 1e-3f);
    EXPECT_NEAR(Angle(Right, glm::vec3(0, 5, 0)), 90, 1e-3f);
    // A vector without length has no angle, and 0 is returned instead of NaN.
    EXPECT_EQ(Angle(Right, glm::vec3(0)), 0);
    // Rotations as close as 0.05 degrees count as equal and give exactly 0.
    EXPECT_EQ(Angle(Identity, FromEuler({0, 0.05f, 0})), 0);
}
