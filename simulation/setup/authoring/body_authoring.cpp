// What the game asks of a body beyond its shape and mass.
#include "engine/scenes/baker.h"
#include "foundation/configs/effect_settings.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/physics/contact_rules.h"
#include "simulation/physics/throw_data.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/setup/body_initialization.h"

namespace Quarvel::Gameplay::Core::Logic {

/// It is seen and heard when the body hits something.
class CollisionEffectAuthoring : public SceneComponent {
    EffectType _effectType = EffectType::None;
    float _effectTimeout = 0.1f;
    float _minimumVelocity = 5;
    float _velocityToNormalDotThreshold = 0.2f;

    void Bake(Baker& baker) override {
        // Asked for before the check, so the body's placement stays the same whether or not an
        // effect is chosen.
        baker.Use(Placement::Dynamic);
        if (_effectType == EffectType::None) return;
        // The speed is stored squared, so that it can be compared with a squared length without a
        // root: the default of 5 becomes 25.
        baker.Add(CollisionEffectData{.Timeout = _effectTimeout,
                                      .EffectId = static_cast<int>(_effectType),
                                      .MinVelocitySq = _minimumVelocity * _minimumVelocity,
                                      .VelocityToNormalDotThreshold = _velocityToNormalDotThreshold});
    }

    FIELDS(CollisionEffectAuthoring, _effectType, _effectTimeout, _minimumVelocity,
           _velocityToNormalDotThreshold);
};
REGISTER_CONTENT(CollisionEffectAuthoring);

/// Collisions that hurt enough knock the character down.
class CollisionKnockbackAuthoring : public SceneComponent {
    int _minKnockbackDamage = 100;
    Curve _damageKnockbackCurve;

    void Bake(Baker& baker) override {
        // Both values are matched by position. The damage is authored as a whole number but kept
        // as a float.
        baker.Add(CollisionKnockbackData{static_cast<float>(_minKnockbackDamage),
                                         SampledAnimationCurve(_damageKnockbackCurve)});
    }

    FIELDS(CollisionKnockbackAuthoring, _minKnockbackDamage, _damageKnockbackCurve);
};
REGISTER_CONTENT(CollisionKnockbackAuthoring);

class IgnoreCollisionAuthoring : public SceneComponent {
    std::vector<IgnoreSettings> _ignoreSettings;

    void Bake(Baker& baker) override {
        IgnoreCollisionData data;
        for (const IgnoreSettings& settings : _ignoreSettings)
            data.Settings.Add(settings);
        // Added once the list is full. With no settings authored the body still gets an
        // IgnoreCollisionData, only an empty one.
        baker.Add(data);
    }

    FIELDS(IgnoreCollisionAuthoring, _ignoreSettings);
};
REGISTER_CONTENT(IgnoreCollisionAuthoring);

class JacobianModificationAuthoring : public SceneComponent {
    // The runtime component is authored directly and goes to the body unchanged, so its own
    // defaults are also the authoring defaults.
    JacobianModificationData _data;

    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        baker.Add(_data);
    }

    FIELDS(JacobianModificationAuthoring, _data);
};
REGISTER_CONTENT(JacobianModificationAuthoring);

class PhysicsThrowOptionsAuthoring : public SceneComponent {
    // Everything is cleared unless authored otherwise, whereas a plain PhysicsThrowOptions clears
    // nothing. Adding this component untouched therefore isn't the same as using the default
    // options.
    PhysicsThrowOptions _throwOptions = PhysicsThrowOptions::AllEnabled();

    void Bake(Baker& baker) override { baker.Add(_throwOptions); }

    FIELDS(PhysicsThrowOptionsAuthoring, _throwOptions);
};
REGISTER_CONTENT(PhysicsThrowOptionsAuthoring);

// The limits are inherited, and with them their FIELDS, so a limit added to VelocityLimitData can
// be authored without a change here.
class VelocityLimitAuthoring : public SceneComponent, public VelocityLimitData {
    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        // The type has to be named: deduced from the argument it would be this authoring class. As
        // it stands, just the inherited data is taken.
        baker.Add<VelocityLimitData>(*this);
    }
};
REGISTER_CONTENT(VelocityLimitAuthoring);

class CenterOfMassAuthoring : public SceneComponent {
    glm::vec3 _centerOfMass{0}; ///< in the body's own space

    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        // The point is only handed on for initialization; the mass isn't touched here. It is added
        // even at zero, which asks for the body's origin as the centre.
        baker.Add(CenterOfMassInitializationData{_centerOfMass});
    }

    FIELDS(CenterOfMassAuthoring, _centerOfMass);
};
REGISTER_CONTENT(CenterOfMassAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
