// When something explodes, and the barrel that is its own explosion.
#include "engine/physics/physics_authoring.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/component_authoring.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

// The same time can serve this entity or, in a container, the consumables of an ability. The
// container is another component type, so the ability doesn't get the plain timer itself.
class AutomaticExplosionTimerAuthoring : public SceneComponent {
    float _autoexplosionTime = 0;  ///< seconds
    bool _isDataContainer = false; ///< on an ability: for its consumables

    void Bake(Baker& baker) override {
        AutomaticExplodableActivationImmutableData data{_autoexplosionTime};
        if (_isDataContainer)
            baker.Add(ComponentDataContainer<AutomaticExplodableActivationImmutableData>{data});
        else
            baker.Add(data);
    }

    FIELDS(AutomaticExplosionTimerAuthoring, _autoexplosionTime, _isDataContainer);
};
REGISTER_CONTENT(AutomaticExplosionTimerAuthoring);

// A delay of its own, apart from the timer above: both can be on one object, since they bake
// different components.
class ExplosionDelayAuthoring : public SceneComponent {
    float _time = 0; ///< seconds

    void Bake(Baker& baker) override { baker.Add(ExplosionDelayImmutableData{_time}); }

    FIELDS(ExplosionDelayAuthoring, _time);
};
REGISTER_CONTENT(ExplosionDelayAuthoring);

// The tag is baked only when the shape on the same object collides and raises collision events,
// since an impact without an event would go unnoticed. Otherwise an error is logged and the entity
// is baked without the tag, so it doesn't explode on impact, but the rest of the object is
// unaffected.
class ExplodeOnImpactAuthoring : public SceneComponent {
    void Bake(Baker& baker) override {
        constexpr auto needed = CollisionResponse::CollideRaiseCollisionEvents;
        auto* shape = Object().Find<PhysicsShapeAuthoring>();
        if (!shape) {
            Log::Error("Failed to setup explosion-on-impact for {0}: {1} component is required",
                       Object().Name, "PhysicsShapeAuthoring");
        } else if (shape->Surface().Response != needed) {
            Log::Error(
                "Failed to setup explosion-on-impact for {0}: {1} should have {2} value (current is {3})",
                Object().Name, "PhysicsShapeAuthoring", EnumText(needed), EnumText(shape->Response));
        } else {
            baker.Add<ExplodeOnImpact>();
        }
    }
};
REGISTER_CONTENT(ExplodeOnImpactAuthoring);

// The barrel entity carries its explosion with it: barrel state, explosion parameters, target
// filter and target selection are baked together, so no separate explosion entity has to be
// described in content.
class ExplosionBarrelAuthoring : public SceneComponent {
    ExplosionBarrelImmutableData _immutableData;
    ExplosionParams _explosionParams;
    Ref<CollisionFilterPreset> _explosionTargetsFilter; ///< a barrel can't do without
    ExplosionTargetSelectionImmutableData _explosionTargetSettings;

    void Bake(Baker& baker) override {
        // The preset is resolved to a plain filter while baking, so the entity keeps the values
        // and not a reference to the asset.
        CollisionFilter filter = _explosionTargetsFilter->Settings.ToCollisionFilter();
        // Works on a copy because DamageValue is replaced below; the authored parameters stay as
        // they are, and baking again starts from the same values.
        ExplosionParams params = _explosionParams;
        // Whatever DamageValue was authored is overwritten by the default modifier's damage, so
        // the damage of a barrel has to be set there.
        params.DamageValue = params.DefaultModifierDamage();
        baker.Use(Placement::Dynamic);
        baker.Add(_immutableData);
        baker.Add<ExplosionBarrelDynamicData>();
        baker.Add<BaseDamageOnlyTag>();
        baker.Add<ExplosionActivationData>();
        // The parameters go into the dynamic part and the filter into the immutable one, so the
        // parameters belong to the explosion's changeable state while the filter stays fixed.
        baker.Add(ExplosionDynamicData{{}, params});
        baker.Add(ExplosionImmutableData{filter});
        baker.Add(_explosionTargetSettings);
        // The trigger is there from the start but switched off, so it has to be switched on, not
        // added, when it is needed.
        EntityCreationUtils::AddSwitchedOff<ExplosionNetworkTrigger>(baker.Entities, baker.Self());
        baker.Add<ForceExplosionOwner>();
    }

    FIELDS(ExplosionBarrelAuthoring, _immutableData, _explosionParams, _explosionTargetsFilter,
           _explosionTargetSettings);
};
REGISTER_CONTENT(ExplosionBarrelAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
