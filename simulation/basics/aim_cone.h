// The elliptic cone in which a weapon or an ability reaches its targets and spreads its shots. Its apex is at
// the origin of its own frame: +z along the axis, +y up.
#pragma once

#include <optional>

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AimConeParameters {
    float Height = 0;
    float TruncationRate = 0;  ///< above 0 the cone is cut near its apex, to this share of its width
    float HorizontalAngle = 0; ///< from the axis to the side, in degrees
    float VerticalAngle = 0;
    bool HasInfiniteVerticalRange = false;
    FIELDS(AimConeParameters, Height, TruncationRate, HorizontalAngle, VerticalAngle,
           HasInfiniteVerticalRange);

    std::string ToString() const;
};

/// What modifiers make of a cone for the moment.
struct AimConeFactors {
    float HorizontalAngle = 1;
    float VerticalAngle = 1;
    float Height = 1;
};

namespace EllipticConeUtils {

/// The angle from the axis to the edge, towards the side that lies `angle` degrees from straight up.
float GetBaseAngle(const AimConeParameters& cone, float angle, const AimConeFactors& factors = {});

/// A target may be a sphere.
bool IsInside(const AimConeParameters& cone, const glm::vec3& position, const glm::quat& rotation,
              const glm::vec3& target, const AimConeFactors& factors = {}, float radius = 0);

/// The end of the axis.
glm::vec3 GetDirection(const AimConeParameters& cone, const glm::vec3& position, const glm::quat& rotation,
                       float heightFactor = 1);

/// Any point of the far cap, in the cone's frame. With a share across, 0 to 1 from left to right, only its
/// height is left to chance.
glm::vec3 GetRandomDirectionLocal(const AimConeParameters& cone, const AimConeFactors& factors = {},
                                  std::optional<float> across = {});
glm::vec3 GetRandomDirection(const AimConeParameters& cone, const glm::vec3& position,
                             const glm::quat& rotation, const AimConeFactors& factors = {},
                             std::optional<float> across = {});

} // namespace EllipticConeUtils

/// Shots in rings around the middle of a cone.
struct ScatterPatternData {
    bool ShootCenter = false;
    FixedList<int, 31> BulletsInRadius; ///< on each ring, the outermost first
    AimConeParameters ConeParameters;
    int ShootsTotal = 0;
};

namespace ScatterPatternUtils {

/// Where this shot goes, in the cone's frame. One shot of each round goes through the middle.
glm::vec3 GetPatternDirectionLocal(const ScatterPatternData& pattern, int index,
                                   const AimConeFactors& factors = {});

} // namespace ScatterPatternUtils

} // namespace Quarvel::Gameplay::Core::Logic
