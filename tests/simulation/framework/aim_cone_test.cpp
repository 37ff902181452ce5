/*
 * Checks the geometry of elliptic aim cones: which points they hold, where random directions end
 * and how a scatter pattern spreads over them. Points for the inside tests are written in the
 * cone's own frame and moved into the world by a helper, while random and pattern points are
 * mostly read in the local frame, with z along the axis.
 */
#include <gtest/gtest.h>

#include "simulation/basics/aim_cone.h"

using namespace Quarvel::Gameplay::Core::Logic;

namespace {

const AimConeParameters Cone{.Height = 10, .HorizontalAngle = 30, .VerticalAngle = 10};
// Neither the apex nor the rotation is trivial, so a test point gives a wrong answer if the two
// frames get mixed up.
const glm::vec3 Apex{3, 4, 5};
const glm::quat Aim = Math::FromEuler({10, 120, 30});

/// The point is given in the cone's own frame.
bool Holds(const AimConeParameters& cone, glm::vec3 point, const AimConeFactors& factors = {},
           float radius = 0) {
    return EllipticConeUtils::IsInside(cone, Apex, Aim, Apex + Aim * point, factors, radius);
}

} // namespace

// Angles count from the axis to the edge. At z = 5 an offset of 2 is 21.8 degrees, which is within
// the 30 sideways but beyond the 10 upwards, until a factor of 3 makes those 30.
TEST(AimCone, HoldsWhatLiesWithinItsEdge) {
    EXPECT_TRUE(Holds(Cone, {0, 0, 5}));
    EXPECT_TRUE(Holds(Cone, {2, 0, 5}));
    EXPECT_FALSE(Holds(Cone, {0, 2, 5}));
    EXPECT_FALSE(Holds(Cone, {0, 0, -1}));
    EXPECT_FALSE(Holds(Cone, {0, 0, 10.5f}));
    EXPECT_TRUE(Holds(Cone, {0, 0, 10.5f}, {.Height = 2}));
    EXPECT_TRUE(Holds(Cone, {0, 2, 5}, {.VerticalAngle = 3}));
    // a sphere
    EXPECT_TRUE(Holds(Cone, {0, 0, -0.5f}, {}, 1));
    // A sphere counts as soon as it touches: its near side is at 9.5, within the height of 10.
    EXPECT_TRUE(Holds(Cone, {0, 0, 10.5f}, {}, 1));
    // a target's height may not matter
    AimConeParameters tall = Cone;
    tall.HasInfiniteVerticalRange = true;
    // Only the sideways angle is left to decide: 0.5 at z = 5 is about 6 degrees, 4 is about 39.
    EXPECT_TRUE(Holds(tall, {0.5f, 50, 5}));
    EXPECT_FALSE(Holds(tall, {4, 50, 5}));
}

TEST(AimCone, CutConeIsATrapezoidFromAbove) {
    AimConeParameters cut = Cone;
    cut.TruncationRate = 0.5f;
    EXPECT_TRUE(Holds(cut, {2, 0, 0.1f})); // beside the apex: its near side is 5 wide
    EXPECT_FALSE(Holds(cut, {3, 0, 0.1f}));
    EXPECT_TRUE(Holds(cut, {4.5f, 0, 8}));
    EXPECT_TRUE(Holds(cut, {0, 0, 9.5f}));
    EXPECT_FALSE(Holds(cut, {0, 0, 10.5f}));
}

TEST(AimCone, FlatConeHasAnEdge) {
    EXPECT_FLOAT_EQ(EllipticConeUtils::GetBaseAngle(Cone, 0), 10);
    EXPECT_NEAR(EllipticConeUtils::GetBaseAngle(Cone, 90), 30, 1e-4);
    AimConeParameters flat = Cone;
    flat.HorizontalAngle = 0;
    EXPECT_EQ(EllipticConeUtils::GetBaseAngle(flat, 0), 0);
    // With one angle at 0 the cone holds nothing, not even a point on its axis.
    EXPECT_FALSE(Holds(flat, {0, 0, 5}));
    for (int i = 0; i < 100; i++)
        EXPECT_TRUE(std::isfinite(EllipticConeUtils::GetRandomDirectionLocal(flat).z));
}

TEST(AimCone, ChanceStaysOnTheCap) {
    float left = 0, right = 0, high = 0;
    for (int i = 0; i < 2000; i++) {
        glm::vec3 point = EllipticConeUtils::GetRandomDirectionLocal(Cone);
        // The points lie on a sphere around the apex, not on a flat base. That is why the width is
        // 10 * sin(30°) = 5 and not a tangent.
        EXPECT_NEAR(glm::length(point), 10, 1e-4);
        left = std::min(left, point.x);
        right = std::max(right, point.x);
        high = std::max(high, std::abs(point.y));
    }
    EXPECT_NEAR(left, -5, 0.5f);
    EXPECT_NEAR(right, 5, 0.5f);
    EXPECT_NEAR(high, 10 * std::sin(glm::radians(10.0f)), 0.2f);
    // The last argument replaces chance across the width: 1 is the right edge and 0 the left.
    EXPECT_NEAR(EllipticConeUtils::GetRandomDirectionLocal(Cone, {}, 1).x, 5, 1e-4);
    EXPECT_NEAR(EllipticConeUtils::GetRandomDirectionLocal(Cone, {}, 0).x, -5, 1e-4);
    glm::vec3 end = EllipticConeUtils::GetDirection(Cone, Apex, Aim, 2);
    EXPECT_NEAR(glm::distance(end, Apex), 20, 1e-4);
}

TEST(AimCone, PatternFillsItsRings) {
    ScatterPatternData pattern{.BulletsInRadius = {6, 2}, .ConeParameters = Cone, .ShootsTotal = 8};
    float high = 10 * std::sin(glm::radians(10.0f));
    struct Case {
        int Index;
        float X, Y; ///< shares of the cone's width and height
    };
    // Index 0 is the centre, 1 to 6 the outer ring and 7 and 8 the inner one at half size, so 9
    // starts over. Index 2 is 60 degrees on from the top; a negative index gives the centre. The
    // first element names Case so that the compiler can tell the type of the bare braces after it.
    for (auto [index, x, y] : {Case{0, 0, 0},
                               {1, 0, 1},
                               {4, 0, -1},
                               {7, 0, 0.5f},
                               {8, 0, -0.5f},
                               {9, 0, 0},
                               {10, 0, 1},
                               {2, std::sin(1.0471976f), 0.5f},
                               {-3, 0, 0}}) {
        glm::vec3 point = ScatterPatternUtils::GetPatternDirectionLocal(pattern, index);
        EXPECT_NEAR(point.x, x * 5, 1e-4) << index;
        EXPECT_NEAR(point.y, y * high, 1e-4) << index;
    }
}
