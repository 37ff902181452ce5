// Heroes don't stand on their colliders: a spring holds them above the ground that a probe finds below them,
// and their body turns back upright by itself.
#pragma once

#include "engine/physics/physics_world.h"
#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

struct SoaringImmutableData {
    glm::vec3 RaycastOffset{0}; ///< from the hero to where the probe starts, in world axes
    glm::vec3 RaycastDirection{0, -1, 0};
    float RaycastDistance = 0; ///< how far below the hero the probe ends
    bool RaycastAsSphere = false;
    float RaycastSphereRadius = 0;
    Engine::CollisionFilter CollisionFilter;
    float GroundedVelocityTreshold = 0;
    float Height = 0;                    ///< from the start of the probe to the ground, at rest
    float GroundedDetectionTreshold = 0; ///< how much farther the ground may be
    float ForceUpdateSpeedMultiplier = 0;
    float SpringStrength = 0;
    float SpringDamper = 0;
};

struct SoaringDynamicData {
    int ForceUngroundedCounter = 0; ///< how many want the hero to be in the air
};

/// What the players' views know of the ground below a hero, or below its ragdoll.
struct GroundedSyncData {
    int OwnerNetworkDataId = NetworkData::NO_NETWORK_ID; ///< the hero's
    float UnderlyingGroundY = 0;
    glm::vec3 UnderlyingSurfaceNormal{0};
    bool IsGrounded = false;
};

struct VerticalStabilizationData {
    SampledAnimationCurve AngularVelocityMultCurve; ///< by the tilt: 1 is upside down
};

namespace SoaringUtils {

// Tags of surfaces
constexpr std::uint8_t NoGroundTag = 1; ///< nobody stands there, and nothing is put there
constexpr std::uint8_t SlipperyTag = 2;

/// Whoever wants the hero in the air calls it with true, and once more with false when he is done.
inline void SetForceUngrounded(SoaringDynamicData& data, bool value) {
    if (value)
        data.ForceUngroundedCounter++;
    else if (data.ForceUngroundedCounter > 0)
        data.ForceUngroundedCounter--;
}

/// Where the ground is when the hero rests above it.
inline glm::vec3 GetBottomPosition(const SoaringImmutableData& data, const glm::vec3& heroPosition) {
    return heroPosition + data.RaycastOffset - glm::vec3(0, data.Height, 0);
}

struct Ground {
    float Height = 0; ///< in the world; far below when there is no ground
    glm::vec3 Normal = Math::Up;
    float Distance = std::numeric_limits<float>::infinity(); ///< from the start of the probe
    std::uint8_t Tags = 0;                                   ///< of its surface

    /// Near enough to stand on.
    bool IsInReach(const SoaringImmutableData& data) const {
        return Distance <= data.Height + data.GroundedDetectionTreshold;
    }
};
/// What is below a hero, or its ragdoll.
Ground ProbeGround(const PhysicsWorld& physics, const SoaringImmutableData& data, const glm::vec3& position);

} // namespace SoaringUtils

} // namespace Quarvel::Gameplay::Core::Logic
