// What lies in a level to be picked up, and what throws things about.
#include "simulation/framework/component_authoring.h"
#include "simulation/hazards/stray_object_data.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/physics/throw_data.h"
#include "simulation/setup/authoring/detection_trigger_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Whoever touches it takes what is inside. It is filled again after a while.
class CapsuleContainerAuthoring : public BaseLogicAuthoring {
    float _timeout = 1; ///< seconds
    TargetingRulesData _targetingRules;

    // The bake adds the data that is the same for every container placed from this object; what
    // needs the new entity itself is left to Init.
    void Bake(Baker& baker) override {
        baker.Use(Placement::WorldSpace);
        baker.Add(CapsuleContainerData{_timeout});
        // The same timeout goes into both components, so the two agree from the start. Change one
        // and the other has to follow.
        baker.Add(DurationData{_timeout, 0});
        baker.Add(_targetingRules);
    }
    // Detection is attached to the created entity; the targeting rules come from the bake.
    void Init(const NewEntity& container) override { AddDetection(container, true); }

    FIELDS(CapsuleContainerAuthoring, _timeout, _targetingRules);
};
REGISTER_CONTENT(CapsuleContainerAuthoring);

class MedKitAuthoring : public SceneComponent {
    HealType _healType = HealType::Percent;
    float _healPercent = 1;
    int _healHpValue = 100;

    void Bake(Baker& baker) override {
        baker.Use(Placement::WorldSpace);
        // Both amounts are baked whichever type is chosen, so switching _healType in the content
        // needs no other edit.
        baker.Add(MedKitData{_healType, _healPercent, _healHpValue});
    }

    FIELDS(MedKitAuthoring, _healType, _healPercent, _healHpValue);
};
REGISTER_CONTENT(MedKitAuthoring);

class UltimateChargeAuthoring : public MarkerAuthoring<Placement::WorldSpace, UltimateChargeData> {};
REGISTER_CONTENT(UltimateChargeAuthoring);

class StrayObjectAuthoring : public ComponentAuthoring<StrayObjectData> {};
REGISTER_CONTENT(StrayObjectAuthoring);

class DynamicBodyThrowerAuthoring : public SceneComponent {
    /// In the thrower's frame: it throws ahead.
    struct ThrowParams {
        glm::vec3 Origin{0};
        float LinearVelocity = 0;
        glm::vec3 AngularVelocity{0};
        FIELDS(ThrowParams, Origin, LinearVelocity, AngularVelocity);
    };

    Ref<SceneObject> _throwable;
    ThrowParams _launchParams;
    double _throwCooldown = 0; ///< seconds

    void Bake(Baker& baker) override {
        // Leaves before the placement is requested, so a thrower with nothing to throw adds no
        // components at all.
        if (!_throwable) return;
        baker.Use(Placement::Dynamic);
        // The authored speed becomes a velocity along the thrower's own z axis: 12 gives (0, 0,
        // 12). The object is aimed by turning it, not by a field.
        PhysicsThrowData launch{.LinearVelocity = {0, 0, _launchParams.LinearVelocity},
                                .AngularVelocity = _launchParams.AngularVelocity};
        // The reference to the scene object is exchanged for its baked entity here, since the
        // component needs something that exists in play.
        baker.Add(DynamicBodyThrowerData{baker.GetEntity(_throwable), _launchParams.Origin, launch,
                                         _throwCooldown});
        // The running timer is kept apart from the cooldown, which stays fixed in the thrower's
        // data.
        baker.Add<LaunchTimerData>();
    }

    FIELDS(DynamicBodyThrowerAuthoring, _throwable, _launchParams, _throwCooldown);
};
REGISTER_CONTENT(DynamicBodyThrowerAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
