// What telekinesis could take hold of, and at whom it would throw what it holds.
#include "simulation/abilities/target_selection.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/movement/telekinesis.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Loose objects, for abilities that hold none.
class TelekinesisSelectionGrabbableSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // Heroes are left out of the candidates here, since they are what a held object is thrown
        // at, not what is picked up.
        TargetSelectionUtils::Select(
            Entities(),
            Entities()
                .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData, ActiveAbilityData,
                           TelekinesisImmutableData>,
                      Without<AbilityActivatedTag, AbilityUseRequest>>(),
            Entities()
                .Each<With<PhysicsVelocity, PhysicsMass, PhysicsCollider>,
                      Without<TelekinesisIgnoreTag, StickyData, HeroImmutableData>>(),
            {.Filter = FilterOptions::IgnoreDisabledEntities | FilterOptions::CheckLineOfSight |
                       FilterOptions::IgnoreFriendlyControllable | FilterOptions::OnlyMovable,
             .IsGrab = true});
    }
};
REGISTER_SYSTEM(TelekinesisSelectionGrabbableSystem);

/// Heroes, for abilities that are used in this step.
class TelekinesisUseTargetSelectionSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // Fills the same kind of buffer as the search for loose objects, but for abilities with a
        // use request, which that search leaves out. So no ability matches both queries at once.
        TargetSelectionUtils::Select(
            Entities(),
            Entities()
                .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData, AbilityUseRequest,
                           ActiveAbilityData, TelekinesisImmutableData>>(),
            Entities().Each<With<PhysicsVelocity, HeroImmutableData>, Without<AimIgnoreTag, InvisibleTag>>(),
            {FilterOptions::CheckLineOfSight});
    }
};
REGISTER_SYSTEM(TelekinesisUseTargetSelectionSystem);

/// The best object that can be held is the one that the next use takes. An ability that holds one isn't
/// restricted: its next use throws.
class TelekinesisAbilityGrabbableSelectionSystem : public TelekinesisAbilitySystemBase {
    void OnUpdate() override {
        // Leaves out the same tags as the search for loose objects, so heroes found for a throw
        // aren't mistaken for things to grab.
        for (auto [ability, settings, cooldown, found, state, restriction] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityCooldownData,
                       const Buffer<TargetWithDistance>, TelekinesisDynamicData, AbilityUsageRestrictionData,
                       With<ActiveAbilityData>, Without<AbilityActivatedTag, AbilityUseRequest>>()) {
            // Chosen anew each time, so an object that is no longer found isn't kept as the
            // target.
            state.TargetEntity = {};
            restriction.NoValidTargets = false;
            // An ability that cools down has no target, but it isn't reported as lacking one
            // either, since the restriction was cleared just above.
            if (cooldown.IsActive) continue;
            // Takes the first entry whose collider passes the filter, so the order of the buffer
            // decides which object is the best.
            auto best = std::find_if(found.begin(), found.end(), [&](const TargetWithDistance& target) {
                auto* collider = Entities().Find<PhysicsCollider>(target.Target);
                return collider && settings.GrabCollisionFilter.Accepts(collider->Filter);
            });
            // Once an object is found this is false, and it isn't touched here during the hold,
            // because activated abilities aren't visited.
            restriction.NoValidTargets = best == found.end();
            if (restriction.NoValidTargets) continue;
            state.TargetEntity = best->Target;
            // Gives the state a valid point before the hold begins; from then on the carry system
            // refreshes it.
            state.GrabWorldPoint = GetGrabCenter(best->Target);
        }
    }
};
REGISTER_SYSTEM(TelekinesisAbilityGrabbableSelectionSystem);

} // namespace Quarvel::Gameplay::Core::Logic
