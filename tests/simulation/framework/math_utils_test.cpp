/*
 * Checks vector, rotation, box and curve mathematics at the inputs where plain formulas break:
 * zero lengths, parallel directions, rounding, overflow, NaN and times outside a curve. The
 * functions take values and give values, so the tests need no entities and no order. Exact
 * comparison is used where a result must be hit precisely, and a tolerance where rounding is
 * expected.
 */
#include <gtest/gtest.h>

#include "simulation/basics/math_utils.h"
#include "simulation/basics/sampled_animation_curve.h"

using namespace Quarvel::Gameplay::Core::Logic;
using Engine::Math::FromEuler;

TEST(MathUtils, VectorsAtTheirEdges) {
    glm::vec3 v(3, -4, 0);
    // A zero vector has no direction; it stays zero instead of becoming NaN.
    EXPECT_EQ(MathUtils::Normalize(glm::vec3(0)), glm::vec3(0));
    EXPECT_EQ(MathUtils::Normalize(glm::vec2(0, 5)), glm::vec2(0, 1));
    // The vector is divided by the given number, not by its own length of 5: (3, -4, 0) / 2. A
    // negative number leaves it as it is.
    EXPECT_EQ(MathUtils::ClampNormalize(v, 2), glm::vec3(1.5f, -2, 0));
    EXPECT_EQ(MathUtils::ClampNormalize(v, -5), v);
    // Length 5 is brought down to 2, a factor of 0.4.
    EXPECT_NEAR(glm::distance(MathUtils::ClampMagnitude(v, 2), glm::vec3(1.2f, -1.6f, 0)), 0, 1e-6);
    EXPECT_EQ(MathUtils::ClampMagnitude(v, 6), v);
    // Length and limit are both zero here, which must not end in 0 / 0.
    EXPECT_EQ(MathUtils::ClampMagnitude(glm::vec3(0), 0), glm::vec3(0));
    // Each component is judged alone, and one of exactly 0.0001 is still cut.
    EXPECT_EQ(MathUtils::CutByEpsilon(glm::vec3(0.0001f, -0.00011f, -0.0001f)), glm::vec3(0, -0.00011f, 0));
    EXPECT_EQ(MathUtils::MoveTowards(glm::vec3(0), v, 10), v);
    EXPECT_EQ(MathUtils::MoveTowards(v, v, 1), v);
    EXPECT_EQ(MathUtils::MoveTowards(v, glm::vec3(0), 1), v * 0.8f);
    // A step longer than the way must land exactly on the target, without a rest from rounding.
    EXPECT_EQ(MathUtils::MoveTowards(glm::vec3(9.26f, 0, 7.63f), glm::vec3(0), 99), glm::vec3(0));
    EXPECT_EQ(VectorUtils::GetTargetPosition({4, 0, 0}, {2, 0, 0}, 1.5f), glm::vec3(5, 0, 0));
}

TEST(MathUtils, ParallelVectorsHaveAnAngle) {
    // Rounding takes the cosine of such vectors beyond 1.
    for (int i = 1; i < 2000; i++) {
        glm::vec3 v(0.1f * i, 0.7f / i, 0.3f);
        EXPECT_NEAR(MathUtils::Angle(v, v * 3.3f), 0, 0.1f);
        EXPECT_NEAR(MathUtils::Angle(v, v * -3.3f), 180, 0.1f);
    }
    EXPECT_EQ(MathUtils::Angle(glm::vec2(0), glm::vec2(1, 0)), 0);
    EXPECT_FLOAT_EQ(MathUtils::Angle(glm::vec2(0, 2), glm::vec2(1, 0)), 90);
}

TEST(MathUtils, Rotations) {
    glm::quat fallback = FromEuler({1, 2, 3});
    glm::quat look = MathUtils::LookRotationSafeOrDefault({5, 0, 0}, {0, 3, 0}, fallback);
    EXPECT_NEAR(glm::distance(look * glm::vec3(0, 0, 1), glm::vec3(1, 0, 0)), 0, 1e-6);
    // None of these gives a usable direction: no length, parallel to up, NaN, and a vector whose
    // squared length of 1e60 overflows a float.
    for (glm::vec3 forward : {glm::vec3(0), glm::vec3(0, 2, 0), glm::vec3(NAN, 0, 0), glm::vec3(1e30f, 0, 0)})
        EXPECT_EQ(MathUtils::LookRotationSafeOrDefault(forward, {0, 1, 0}, fallback), fallback);

    std::array<glm::quat, 2> turns{FromEuler({0, 10, 0}), FromEuler({0, 50, 0})};
    // The weights add up to 2, so they need not be normalized beforehand.
    std::array<float, 2> weights{1, 1};
    EXPECT_NEAR(Engine::Math::ToEuler(MathUtils::WeightedAverageQuaternions(turns, weights)).y, 30, 1e-3);
}

TEST(MathUtils, BoxAroundATurnedBox) {
    Engine::BoundingBox box{{-1, 0, -2}, {3, 2, 2}};
    // Scaled by 2, the box reaches from (-2, 0, -4) to (6, 4, 4). The turn makes x out of z and z
    // out of -x, giving x -4 to 4 and z -6 to 2, and then x moves by 10.
    auto turned = MathUtils::TransformAabb(box, {10, 0, 0}, FromEuler({0, 90, 0}), 2);
    EXPECT_NEAR(glm::distance(turned.Min, glm::vec3(6, 0, -6)), 0, 1e-5);
    EXPECT_NEAR(glm::distance(turned.Max, glm::vec3(14, 4, 2)), 0, 1e-5);
    // Min lies beyond Max in x. Such a box comes back untouched.
    Engine::BoundingBox invalid{{1, 0, 0}, {0, 1, 1}};
    EXPECT_EQ(MathUtils::TransformAabb(invalid, {5, 5, 5}, FromEuler({0, 90, 0})).Min, invalid.Min);
}

TEST(SampledCurve, FollowsTheAuthoredCurve) {
    // Both slopes are 2, so the curve is a straight line from (1, 0) to (3, 4). The 10 multiplies
    // its values: at time 2 it gives 2 * 10 = 20.
    Engine::Curve line{{{1, 0, 0, 2}, {3, 4, 2, 0}}};
    SampledAnimationCurve curve(line, 10);
    EXPECT_NEAR(curve.Evaluate(2), 20, 1e-4);
    EXPECT_NEAR(curve.Evaluate(1.504f), 10.08f, 1e-3);
    EXPECT_EQ(curve.Evaluate(-5), 0);
    EXPECT_EQ(curve.Evaluate(5), 40);
    // Huge times and NaN must be caught before a sample is chosen from them. The first gives the
    // last value, the second gives 0.
    EXPECT_EQ(curve.Evaluate(1e30f), 40);
    EXPECT_EQ(curve.Evaluate(NAN), 0);
    // Keys without slopes are flat at both ends, which makes the curve 3t² - 2t³.
    EXPECT_FLOAT_EQ((Engine::Curve{{{0, 0}, {1, 1}}}).Evaluate(0.25f), 3 * 0.0625f - 2 * 0.015625f);
}

TEST(SampledCurve, ConstantsNeedNoTime) {
    // A curve without keys gives 1 at any of these times, and the multiplier of 5 does not touch
    // that.
    SampledAnimationCurve missing(Engine::Curve{}, 5);
    // Both keys lie at time 2, so the curve has no length to divide by. The test asks just for
    // finite values.
    SampledAnimationCurve instant(Engine::Curve{{{2, 3}, {2, 7}}});
    for (float time : {-1.0f, 0.0f, 0.5f, 2.0f, 100.0f, NAN, INFINITY}) {
        EXPECT_EQ(SampledAnimationCurve::One.Evaluate(time), 1);
        EXPECT_EQ(SampledAnimationCurve::Zero.Evaluate(time), 0);
        EXPECT_EQ(missing.Evaluate(time), 1);
        EXPECT_TRUE(std::isfinite(instant.Evaluate(time)));
    }
}
