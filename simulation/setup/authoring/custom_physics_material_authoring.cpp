/*
 * Bakes how a body reacts to collisions: the damage it takes, its reactions to impacts and the
 * change to the damage it deals. Bake first picks one set of settings, then handles these three
 * parts independently, so one can be left out without the others. Damage data goes through Add,
 * which decides between a component for this body and a container meant for others. Incoming
 * damage on the body itself also depends on its physics shape, which RaisesCollisionEvents checks.
 */
#include "engine/physics/physics_authoring.h"
#include "engine/scenes/baker.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/physics/physics_material.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What the body takes of impacts, and what it deals. A preset replaces the component's own settings.
class CustomPhysicsMaterialAuthoring : public SceneComponent {
    Ref<CustomPhysicsMaterialPreset> _customPhysicsMaterialPreset;
    CustomPhysicsMaterialSettings _customPhysicsMaterialSettings;
    bool _useAsDataContainer = false; ///< for other bodies, not for this one

    void Bake(Baker& baker) override {
        if (!IsEnabled()) return;
        // The choice is all or nothing: with a preset, none of the component's own values are
        // mixed in. The reference avoids copying the curves and arrays.
        const CustomPhysicsMaterialSettings& settings = _customPhysicsMaterialPreset
                                                            ? _customPhysicsMaterialPreset->Settings
                                                            : _customPhysicsMaterialSettings;
        // The order of the conditions matters. A data container skips the check of the shape, so
        // it needs no PhysicsShapeAuthoring and logs no error for lacking one. If the check fails,
        // the incoming part is left out and the parts below are still baked.
        if (settings.CanReceiveCollisionDamage && (_useAsDataContainer || RaisesCollisionEvents()))
            Add(baker, ToData(settings.IncomingCollisionDamagePreset));
        // Without reactions the entity gets no buffer, rather than an empty one.
        if (const auto& reactions = settings.ImpactSettingsArray; !reactions.empty())
            baker.AddBuffer<ImpactReactionMaterialData>().assign(reactions.begin(), reactions.end());
        if (settings.UseOutgoingCollisionDamageModifiers)
            Add(baker,
                OutgoingCollisionReactionMaterialData{settings.OutgoingCollisionSettings.DamageMultiplier});
    }

    // The container is a different component type from T, so code that looks for T on this entity
    // doesn't take the values as the body's own.
    template<class T>
    void Add(Baker& baker, const T& data) const {
        if (_useAsDataContainer)
            baker.Add(ComponentDataContainer<T>{data});
        else
            baker.Add(data);
    }

    // Without a damage preset the default settings are used, so a body that can receive damage
    // still gets a full component. The curves are sampled here; the contact window is the same for
    // all bodies, as it isn't authored.
    static IncomingCollisionReactionMaterialData ToData(const Ref<CollisionDamagePreset>& preset) {
        CollisionIncomingImpactSettings settings =
            preset ? preset->Settings : CollisionIncomingImpactSettings();
        return {.MinCollisionDamage = settings.MinCollisionDamage,
                .DamageWindowDuration = settings.DamageWindowDuration,
                .ContactWindowDuration = 0.1f,
                .MassDamageCurve = SampledAnimationCurve(settings.MassDamageCurve),
                .VelocityMultCurve = SampledAnimationCurve(settings.VelocityMultCurve),
                .ImpulseMultCurve = SampledAnimationCurve(settings.ImpulseMultCurve)};
    }

    /// Without them the body never learns of what hits it.
    bool RaisesCollisionEvents() const {
        // The response has to be exactly this one. Another value is refused with an error that
        // names both the needed and the current one, so that the content can be corrected.
        constexpr auto needed = CollisionResponse::CollideRaiseCollisionEvents;
        auto* shape = Object().Find<PhysicsShapeAuthoring>();
        if (!shape) {
            Log::Error("Collision damage settings error: {0} component is required at {1}",
                       "PhysicsShapeAuthoring", Object().Name);
            return false;
        }
        CollisionResponse response = shape->Surface().Response;
        if (response == needed) return true;
        Log::Error(
            "Collision damage settings error at {0}: {1} component should have '{2}' collision response "
            "value (current value is '{3}')",
            Object().Name, "PhysicsShapeAuthoring", EnumText(needed), EnumText(response));
        return false;
    }

    FIELDS(CustomPhysicsMaterialAuthoring, _customPhysicsMaterialPreset, _customPhysicsMaterialSettings,
           _useAsDataContainer);
};
REGISTER_CONTENT(CustomPhysicsMaterialAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
