// Consumables that a hero doesn't throw but puts down before him.
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/combat/health.h"
#include "simulation/framework/ownership.h"
#include "simulation/framework/quar_transform_aspect.h"

namespace Quarvel::Gameplay::Core::Logic {

// Answers each use of an active ability by finding a spot, moving a pooled consumable there,
// enabling it and giving it timers, which PlacedConsumableLifetimeLogicSystem then counts down.
// The entities are reused, so what an earlier stay left on one is reset here.
class PlaceConsumableAbilitySystem : public AbilitySystemBase {
    // Ground is looked for from so far above to so far below a point.
    static constexpr float HeightAbove = 20;
    static constexpr float DepthBelow = 100;

    void OnUpdate() override {
        for (auto [ability, settings, placement, owner, use, cooldown, pool] :
             Entities()
                 .Each<const AbilityImmutableData, const ConsumablePlacementAbilityData,
                       const OwnerCharacterImmutableData, AbilityUseRequest, AbilityCooldownData,
                       ConsumableEntitiesData, With<ActiveAbilityData>>()) {
            use.Phase = EAbilityUsagePhase::Start;
            StartCooldown(cooldown, settings.Cooldown);
            // When all of the pool stand, the oldest moves.
            if (Entity consumable = ConsumableUtils::GetNextFreeConsumable(pool))
                PlaceConsumable(placement, owner.Entity, consumable);
        }
    }

    void PlaceConsumable(const ConsumablePlacementAbilityData& settings, Entity owner, Entity consumable) {
        LocalTransform goal = CalculatePositionAndRotation(settings, owner);
        QuarTransformAspect place(Entities(), consumable);
        place.SetWorldPosition(goal.Position);
        place.SetWorldRotation(goal.Rotation);
        MarkTeleporting(consumable);
        // Has to come before the entity is enabled below: one that is enabled here still stands
        // from an earlier use and gets a ReLaunch, one at rest in the pool a Launch.
        ConsumableUtils::TrySetConsumableTrigger(Entities(), consumable,
                                                 IsEntityEnabled(consumable) ? EConsumableTrigger::ReLaunch
                                                                             : EConsumableTrigger::Launch);
        ConsumableUtils::TrySetConsumableState(Entities(), consumable, EConsumableState::Active);
        SetEntityEnabled(consumable, true);
        // Both timers start full, and the totals stay beside them for the ratios: with 2 seconds
        // to unfold, GetDeploymentRatio gives 0 now and 0.5 after one second.
        CreateCommandBuffer().Add(consumable,
                                  ConsumablePlacementDynamicData{.JustPlaced = true,
                                                                 .TotalDeployTime = settings.DeploymentTime,
                                                                 .TotalLifeTime = settings.Lifetime,
                                                                 .RemainDeployTime = settings.DeploymentTime,
                                                                 .RemainLifetime = settings.Lifetime});
        // Hit points are optional. Without the refill, a consumable that was shot down would be
        // found dead by the lifetime system and taken away again.
        if (auto* hp = Entities().Find<HpData>(consumable)) {
            hp->Hp = hp->MaxHp;
            // It may have been hit once more when it was gone already.
            HpDataUtils::ClearBuffers(Entities(), *hp);
        }
    }

    /// On the ground ahead of the owner, the farther the better, but not on what is high above him. Where he
    /// is himself when there is no such ground.
    LocalTransform CalculatePositionAndRotation(const ConsumablePlacementAbilityData& settings,
                                                Entity owner) const {
        QuarTransformAspect place(Entities(), owner);
        glm::vec3 position = place.WorldPosition(), forward = place.Forward();
        float step = settings.IterativeDistanceIncrement;
        // The increment is a divisor and has to be above 0. With a Distance of 5 and an increment
        // of 2, i starts at 3 and the tries are at 5, 4, 2 and 0, since Min cuts the 6 down to 5.
        for (int i = Math::ToInt(std::ceil(settings.Distance / step)); i >= 0; i--) {
            float distance = Math::Min(static_cast<float>(i) * step, settings.Distance);
            glm::vec3 point = position + forward * distance;
            auto ground = Physics().Cast({.From = point + Math::Up * HeightAbove,
                                          .To = point - Math::Up * DepthBelow,
                                          .Filter = settings.GroundFilter});
            // The limit holds for ground at the hero's height or higher, in a straight line. If it
            // is 4, ground 3 ahead and 3 up is 4.24 away and skipped, while ground 5 ahead and 1
            // down is taken.
            if (!ground || (ground->Position.y >= position.y &&
                            glm::distance(position, ground->Position) > settings.MaximumDeployDistance))
                continue;
            glm::vec3 up = settings.UseSurfaceNormal ? ground->Normal : Math::Up;
            // The columns are right, up and forward. On a slope forward isn't perpendicular to the
            // normal, so this is no pure rotation and the quaternion needs normalising.
            glm::mat3 axes(glm::cross(up, forward), up, forward);
            return {.Position = ground->Position, .Rotation = glm::normalize(glm::quat_cast(axes))};
        }
        return {.Position = position, .Rotation = Math::LookRotation(forward)};
    }
};
REGISTER_SYSTEM(PlaceConsumableAbilitySystem);

/// Placed consumables unfold, stand for a while and go; earlier when they are destroyed or switched off.
class PlacedConsumableLifetimeLogicSystem : public AbilitySystemBase {
    void OnUpdate() override {
        for (auto [consumable, placement] :
             Entities().Each<ConsumablePlacementDynamicData, IncludeDisabled>()) {
            placement.JustPlaced = false;
            placement.RemainDeployTime -= DeltaTime();
            // The step that ends the unfolding already counts for the lifetime. With 1 second to
            // unfold, 2 to stand and steps of 0.5, it is over in the fifth step.
            if (placement.RemainDeployTime <= 0) placement.RemainLifetime -= DeltaTime();
            auto* hp = Entities().Find<HpData>(consumable);
            bool isOver = placement.RemainDeployTime <= 0 && placement.RemainLifetime <= 0;
            if (isOver || Entities().IsDisabled(consumable) || (hp && !HpDataUtils::IsAlive(*hp)))
                DestroyConsumable(consumable);
        }
    }

    // The entity is disabled, not deleted, so PlaceConsumable can take it again with a Launch.
    // Without its placement data the loop above no longer visits it.
    void DestroyConsumable(Entity consumable) {
        CreateCommandBuffer().Remove<ConsumablePlacementDynamicData>(consumable);
        SetEntityEnabled(consumable, false);
        ConsumableUtils::TrySetConsumableTrigger(Entities(), consumable, EConsumableTrigger::Destroy);
        ConsumableUtils::TrySetConsumableState(Entities(), consumable, EConsumableState::None);
    }
};
REGISTER_SYSTEM(PlacedConsumableLifetimeLogicSystem);

} // namespace Quarvel::Gameplay::Core::Logic
