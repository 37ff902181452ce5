/*
 * Tests targets against an elliptic cone and picks points on its far cap. GetBaseAngle gives the
 * cone's edge in a direction around the axis, and both the test in IsInside and the placing of
 * shots in OnCap rest on it. Random and patterned shots first choose a point of the unit disc,
 * which OnCap then lays onto the sphere around the apex.
 */
#include "simulation/basics/aim_cone.h"

#include "engine/random/random.h"
#include "simulation/basics/math_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

constexpr float Pi = 3.1415927f;

float Sine(float degrees) {
    return std::sin(degrees * Math::DegreesToRadians);
}
float Cosine(float degrees) {
    return std::cos(degrees * Math::DegreesToRadians);
}

float Sign(glm::vec2 p1, glm::vec2 p2, glm::vec2 p3) {
    return (p1.x - p3.x) * (p2.y - p3.y) - (p2.x - p3.x) * (p1.y - p3.y);
}

// Inside, the point lies on the same side of all three edges, so the corners may go round either
// way.
bool IsPointInTriangle(glm::vec2 point, glm::vec2 a, glm::vec2 b, glm::vec2 c) {
    bool side = Sign(point, a, b) < 0;
    return side == (Sign(point, b, c) < 0) && side == (Sign(point, c, a) < 0);
}

/// From the unit disc onto the part of the sphere around the apex that the cone cuts out.
glm::vec3 OnCap(const AimConeParameters& cone, const AimConeFactors& factors, glm::vec2 disc) {
    float height = cone.Height * factors.Height;
    float x = disc.x * height * std::abs(Sine(EllipticConeUtils::GetBaseAngle(cone, 90, factors)));
    float y = disc.y * height * std::abs(Sine(EllipticConeUtils::GetBaseAngle(cone, 0, factors)));
    // The result must lie at the cone's height from the apex, which fixes z: at height 10 and 30
    // degrees to the side, disc (1, 0) gives x = 5 and z = 8.66. Max keeps a rounding error below
    // 0 out of the root.
    return {x, y, std::sqrt(Math::Max(height * height - x * x - y * y, 0))};
}

} // namespace

std::string AimConeParameters::ToString() const {
    return fmt::format("Height: {0}, TruncationRate: {1}, HorizontalAngle: {2}, VerticalAngle: {3}, "
                       "HasInfiniteVerticalRange: {4}",
                       Height, TruncationRate, HorizontalAngle, VerticalAngle,
                       HasInfiniteVerticalRange ? "True" : "False");
}

// The polar form of an ellipse. With 40 horizontal and 20 vertical, angle 0 gives 800 / 40 = 20
// and angle 90 gives 800 / 20 = 40. A length of 0 can't be divided by and yields 0.
float EllipticConeUtils::GetBaseAngle(const AimConeParameters& cone, float angle,
                                      const AimConeFactors& factors) {
    float horizontal = cone.HorizontalAngle * factors.HorizontalAngle;
    float vertical = cone.VerticalAngle * factors.VerticalAngle;
    float length = std::hypot(horizontal * Cosine(angle), vertical * Sine(angle));
    return length == 0 ? 0 : horizontal * vertical / length;
}

bool EllipticConeUtils::IsInside(const AimConeParameters& cone, const glm::vec3& position,
                                 const glm::quat& rotation, const glm::vec3& target,
                                 const AimConeFactors& factors, float radius) {
    // A sphere is stood for by its point nearest the apex: a target 12 away with radius 3 is
    // tested at 9. A sphere that holds the apex counts as inside whichever way the cone faces.
    glm::vec3 nearest = target;
    if (radius > 0) {
        float distance = glm::distance(position, target);
        if (distance < radius) return true;
        if (distance > 0.00001f) nearest += (position - target) / distance * radius;
    }

    glm::vec3 point = glm::inverse(rotation) * (nearest - position);
    if (point.z <= 0) return false;
    float height = cone.Height * factors.Height;
    // With y flattened to 0, neither the distance nor the angle depends on how far above or below
    // the target is.
    glm::vec3 level(point.x, cone.HasInfiniteVerticalRange ? 0 : point.y, point.z);
    if (glm::length(level) > height) return false;

    // x comes first so that 0 is straight up and 90 to the right, as GetBaseAngle expects.
    float side = std::atan2(level.x, level.y) * Math::RadiansToDegrees;
    float edgeAngle = GetBaseAngle(cone, side, factors);
    if (cone.TruncationRate <= 0) return Math::Angle(glm::vec3(0, 0, height), level) < edgeAngle;
    // With NaN corners every comparison below would be false, the signs would agree, and the point
    // would count as inside.
    if (std::isnan(edgeAngle)) {
        Log::Error(
            "Base angle is NaN. aimData.HorizontalAngle: {0}, aimData.VerticalAngle: {1}, angleXY:{2}, "
            "horizontalAngleMult:{3}, verticalAngleMult:{4}",
            cone.HorizontalAngle, cone.VerticalAngle, side, factors.HorizontalAngle, factors.VerticalAngle);
        return false;
    }

    // Seen from above, a cut cone is a trapezoid with a round far side.
    glm::vec2 at(point.x, point.z);
    // At height 10, an edge of 30 degrees and a rate of 0.4, the far corners lie at x = 5 and -5,
    // z = 8.66, the near ones at x = 2 and -2, z = 0. Beyond z = 8.66 the length check above
    // already keeps x within 5.
    glm::vec2 farRight(height * Sine(edgeAngle), height * Cosine(edgeAngle));
    if (at.y > farRight.y) return true;
    glm::vec2 farLeft(-farRight.x, farRight.y);
    glm::vec2 nearRight(farRight.x * cone.TruncationRate, 0);
    glm::vec2 nearLeft(-nearRight.x, 0);
    return IsPointInTriangle(at, nearRight, nearLeft, farLeft) ||
           IsPointInTriangle(at, nearRight, farLeft, farRight) ||
           IsPointInTriangle(at, nearRight, nearLeft, farRight);
}

glm::vec3 EllipticConeUtils::GetDirection(const AimConeParameters& cone, const glm::vec3& position,
                                          const glm::quat& rotation, float heightFactor) {
    return position + rotation * glm::vec3(0, 0, cone.Height * heightFactor);
}

glm::vec3 EllipticConeUtils::GetRandomDirectionLocal(const AimConeParameters& cone,
                                                     const AimConeFactors& factors,
                                                     std::optional<float> across) {
    // The root spreads points evenly over the disc; without it half of them would fall within half
    // the radius, a quarter of the area.
    float radius = std::sqrt(Random::Range(0.0f, 1.0f));
    float angle = Random::Range(0.0f, 1.0f) * 2 * Pi;
    glm::vec2 disc(radius * std::cos(angle), radius * std::sin(angle));
    if (across) {
        // A share of 0.9 gives x = 0.8, which leaves y between -0.6 and 0.6 on the disc.
        disc.x = 2 * *across - 1;
        float limit = std::sqrt(Math::Max(1 - disc.x * disc.x, 0));
        disc.y = Math::Clamp(disc.y, -limit, limit);
    }
    return OnCap(cone, factors, disc);
}

glm::vec3 EllipticConeUtils::GetRandomDirection(const AimConeParameters& cone, const glm::vec3& position,
                                                const glm::quat& rotation, const AimConeFactors& factors,
                                                std::optional<float> across) {
    return position + rotation * GetRandomDirectionLocal(cone, factors, across);
}

glm::vec3 ScatterPatternUtils::GetPatternDirectionLocal(const ScatterPatternData& pattern, int index,
                                                        const AimConeFactors& factors) {
    glm::vec2 disc(0);
    // Shot 0 of a round stays in the middle. With rings of 8 and 4 and ShootsTotal 12, index 10 is
    // shot 2 of the inner ring, at half the radius, and index 13 starts over. ShootsTotal must be
    // the sum of the rings if each place is to be used once a round.
    int shot = index % (pattern.ShootsTotal + 1);
    float ring = 1;
    for (int count : pattern.BulletsInRadius) {
        if (shot < 1) break;
        if (shot <= count) {
            // The first shot of a ring points straight up, and the others follow round to the
            // right.
            float angle = 2 * Pi * static_cast<float>(shot + count - 1) / static_cast<float>(count);
            disc = glm::vec2(std::sin(angle), std::cos(angle)) / ring;
            break;
        }
        shot -= count;
        ring++;
    }
    return OnCap(pattern.ConeParameters, factors, disc);
}

} // namespace Quarvel::Gameplay::Core::Logic
