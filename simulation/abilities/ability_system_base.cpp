/*
 * Gives the systems of abilities their shared steps: pauses, the end of a use, buffs, placing of
 * consumables and weapon damage. Some steps change components at once, while EndUse goes through a
 * command buffer. PutDown gets its goal from FindPlace, which tries points ahead of the hero from
 * far to near, and ShareInside keeps these points within the border.
 */
#include "simulation/abilities/ability_system_base.h"

#include "simulation/abilities/consumables.h"
#include "simulation/abilities/firm_ground.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/buff_data.h"
#include "simulation/combat/health.h"
#include "simulation/combat/soaring.h"
#include "simulation/combat/weapon_modifiers.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// The share of a way that lies inside of the level's border. There may be ground behind it, too.
float ShareInside(EntityManager& entities, const glm::vec3& from, const glm::vec3& way,
                  const CollisionFilter& filter) {
    // Hits on anything but a border are passed over. A border 6 m along a way of 10 m gives 0.6.
    for (const CastHit& hit : entities.GetSingleton<PhysicsWorldSingleton>()->CastAll(
             {.From = from, .To = from + way, .Filter = filter}))
        if (entities.Has<WorldBorderTag>(hit.Entity)) return hit.Fraction;
    return 1;
}

LocalTransform FindPlace(EntityManager& entities, const ConsumablePlacementAbilityData& settings,
                         const glm::vec3& size, const QuarTransformAspect& hero) {
    // Ground is looked for from so far above to so far below a point.
    constexpr float heightAbove = 20;
    constexpr float depthBelow = 100;
    glm::vec3 position = hero.WorldPosition(), forward = hero.Forward();
    // Has to be above 0, since the number of tries is found by dividing by it.
    float step = settings.IterativeDistanceIncrement;
    auto shareInside = [&](const glm::vec3& from, const glm::vec3& way) {
        return ShareInside(entities, from, way, settings.GroundFilter);
    };
    float front = settings.Distance + size.z / 2;
    // The border is measured for the front edge, then half the depth is taken off to get the
    // centre. With a distance of 6, a depth of 2 and a border at 5, the front of 7 is cut to 5 and
    // the centre may go as far as 4.
    float reach = Math::Max(front * shareInside(position, forward * front) - size.z / 2, 0);
    // Rounding up makes the first try the full distance: 6 with a step of 2.5 gives 6, 5, 2.5 and
    // 0. The last try is at the hero himself.
    for (int i = Math::ToInt(std::ceil(settings.Distance / step)); i >= 0; i--) {
        float distance = Math::Min(static_cast<float>(i) * step, reach);
        glm::vec3 point = position + forward * distance;
        // Aside, until neither end stands in a border.
        for (float side : {-0.5f, 0.5f}) {
            glm::vec3 toEnd = glm::cross(Math::Up, forward) * size.x * side;
            // Moves the point back by the part of the half width that is beyond the border. With a
            // width of 4 and a border 1 m to the side, the share is 0.5 and the point moves 1 m
            // away. The second side is measured from the moved point.
            point -= toEnd * (1 - shareInside(point, toEnd));
        }
        auto ground = FindFirmGround(entities, {.From = point + Math::Up * heightAbove,
                                                .To = point - Math::Up * depthBelow,
                                                .Filter = settings.GroundFilter});
        // The deploy distance limits only ground at the hero's height or above; lower ground may
        // be farther away.
        if (!ground || ground->CustomTags & SoaringUtils::NoGroundTag ||
            (ground->Position.y >= position.y &&
             glm::distance(position, ground->Position) > settings.MaximumDeployDistance))
            continue;
        glm::vec3 up = settings.UseSurfaceNormal ? ground->Normal : Math::Up;
        glm::mat3 axes(glm::cross(up, forward), up, forward);
        return {.Position = ground->Position, .Rotation = glm::normalize(glm::quat_cast(axes))};
    }
    return {.Position = position, .Rotation = Math::LookRotation(forward)};
}

} // namespace

// Replaces whatever time was left, unlike the pause for a fire rate, which adds to it.
void AbilitySystemBase::StartCooldown(AbilityCooldownData& cooldown, float time) {
    cooldown = {time, true};
}

void AbilitySystemBase::StartCooldownForFireRate(AbilityCooldownData& cooldown, float fireRate) {
    // At 10 shots a second, a remaining time of -0.02 gives a pause of 0.08 instead of 0.1. This
    // relies on CooldownProgress leaving the time below 0.
    if (fireRate > 0) cooldown = {cooldown.RemainTime + 1 / fireRate, true};
}

void AbilitySystemBase::EndUse(Entity ability) {
    CommandBuffer& commands = CreateCommandBuffer();
    // Whether it has the tag or not: the ability may have been activated in this step.
    commands.Remove<AbilityActivatedTag>(ability);
    commands.Add(ability, AbilityUseRequest{false, EAbilityUsagePhase::End});
}

void AbilitySystemBase::ApplyBuffs(Entity ability, Entity hero) const {
    // Only enters the hero as a target. An ability without this buffer is left alone.
    if (auto* targets = Entities().Find<Buffer<AbilityBuffTargetData>>(ability)) targets->push_back({hero});
}

void AbilitySystemBase::DisposeBuffs(Entity ability, Entity hero) const {
    if (auto* targets = Entities().Find<Buffer<AbilityBuffTargetDisposeData>>(ability))
        targets->push_back({hero});
}

void AbilitySystemBase::PutDown(Entity consumable, const ConsumablePlacementAbilityData& settings,
                                const glm::vec3& size, Entity hero) {
    LocalTransform goal = FindPlace(Entities(), settings, size, QuarTransformAspect(Entities(), hero));
    QuarTransformAspect place(Entities(), consumable);
    place.SetWorldPosition(goal.Position);
    place.SetWorldRotation(goal.Rotation);
    MarkTeleporting(consumable);
    // Must come before the consumable is enabled below; otherwise a first launch would be taken
    // for a relaunch.
    ConsumableUtils::TrySetConsumableTrigger(Entities(), consumable,
                                             IsEntityEnabled(consumable) ? EConsumableTrigger::ReLaunch
                                                                         : EConsumableTrigger::Launch);
    ConsumableUtils::TrySetConsumableState(Entities(), consumable, EConsumableState::Active);
    SetEntityEnabled(consumable, true);
}

void AbilitySystemBase::TakeAway(Entity consumable) {
    // While it stays disabled, the next PutDown counts as a launch and not as a relaunch.
    SetEntityEnabled(consumable, false);
    ConsumableUtils::TrySetConsumableTrigger(Entities(), consumable, EConsumableTrigger::Destroy);
    ConsumableUtils::TrySetConsumableState(Entities(), consumable, EConsumableState::None);
}

int AbilitySystemBase::AddDamage(Entity attacker, Entity target, Entity weapon, float& remainder,
                                 ImpactSource impactSource) {
    // The remainder is left as it was, so it still counts for the next living target.
    if (!HpDataUtils::IsAlive(Entities(), target)) return 0;

    auto& settings = Entities().Get<WeaponImmutableData>(weapon);
    auto& modifiers = Entities().Get<WeaponModifiersData>(weapon);
    Damage damage = Entities().Get<HeroDynamicDamageData>(attacker).Damage * settings.DamageMultiplier;
    // The setting gives damage per second here: 60 with a step of 0.05 s makes 3.
    if (settings.CalculateDamageAsDPS) damage = damage * DeltaTime();
    damage = damage * WeaponModifierUtils::GetDamageFractionMultiplier(modifiers);
    // Added after all multipliers, because the remainder has already been through them. With 10.4
    // and a remainder of 0.7, the sum is 11.1: 11 is returned and 0.1 is kept.
    damage.AddDamage(remainder);
    HpDataUtils::AddDamage(Entities(), target, attacker, weapon, damage, impactSource);
    int value = damage.Value();
    remainder = damage.PreciseValue() - static_cast<float>(value);
    return value;
}

} // namespace Quarvel::Gameplay::Core::Logic
