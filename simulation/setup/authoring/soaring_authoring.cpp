/*
 * Turns values authored on an object into components of its entity: settings and state for
 * soaring, a sampled curve for getting upright, and default ground data. BakedAuthoring::Bake
 * drives the three classes: it returns early when the authoring component is switched off, asks
 * for dynamic placement, then calls AddComponents. The overrides here therefore repeat neither
 * step.
 */
#include "simulation/combat/soaring.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A hero that hovers above the ground.
class SoaringAuthoring : public BakedAuthoring, public Authored {
public:
    float SoaringHeight = 0;
    float SoaringGroundedDetectionTreshold = 0.25f;
    // Nothing here checks ranges: the numbers reach SoaringImmutableData as authored, zeros
    // included.
    float SoaringSpringStrength = 0;
    float SoaringSpringDamper = 0;
    float SoaringForceUpdateSpeedMultiplier = 0;
    glm::vec3 RaycastOrigin{0};
    float RaycastDistance = 0;
    bool RaycastAsSphere = false;
    // Copied into the component even when RaycastAsSphere is false.
    float RaycastSphereRadius = 0.5f;
    Ref<CollisionFilterPreset> RaycastPreset;
    float GroundedVelocityThreshold = 5;
    FIELDS(SoaringAuthoring, SoaringHeight, SoaringGroundedDetectionTreshold, SoaringSpringStrength,
           SoaringSpringDamper, SoaringForceUpdateSpeedMultiplier, RaycastOrigin, RaycastDistance,
           RaycastAsSphere, RaycastSphereRadius, RaycastPreset, GroundedVelocityThreshold);

protected:
    void AddComponents(Baker& baker) override {
        // Designated initializers must follow the order in which SoaringImmutableData declares its
        // members, so reordering that struct means reordering this list.
        baker.Add(SoaringImmutableData{.RaycastOffset = RaycastOrigin,
                                       .RaycastDistance = RaycastDistance,
                                       .RaycastAsSphere = RaycastAsSphere,
                                       .RaycastSphereRadius = RaycastSphereRadius,
                                       .CollisionFilter =
                                           CollisionFilterUtils::ToCollisionFilterOrDefault(RaycastPreset),
                                       .GroundedVelocityTreshold = GroundedVelocityThreshold,
                                       .Height = SoaringHeight,
                                       .GroundedDetectionTreshold = SoaringGroundedDetectionTreshold,
                                       .ForceUpdateSpeedMultiplier = SoaringForceUpdateSpeedMultiplier,
                                       .SpringStrength = SoaringSpringStrength,
                                       .SpringDamper = SoaringSpringDamper});
        // State that changes is kept apart from the settings and starts from its default values.
        baker.Add(SoaringDynamicData{});
    }
};
REGISTER_CONTENT(SoaringAuthoring);

/// A hero that gets upright by itself.
class VerticalStabilizationAuthoring : public BakedAuthoring, public Authored {
public:
    Curve AngularVelocityMultCurve;
    FIELDS(VerticalStabilizationAuthoring, AngularVelocityMultCurve);

protected:
    void AddComponents(Baker& baker) override {
        baker.Add(VerticalStabilizationData{SampledAnimationCurve(AngularVelocityMultCurve)});
    }
};
REGISTER_CONTENT(VerticalStabilizationAuthoring);

/// The players know the ground below this hero, or below this main part of a ragdoll.
class GroundedSyncDataAuthoring : public BakedAuthoring {
    // Private, yet Bake still reaches it, because the call goes through the virtual function of
    // the base.
    void AddComponents(Baker& baker) override { baker.Add(GroundedSyncData{}); }
};
REGISTER_CONTENT(GroundedSyncDataAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
