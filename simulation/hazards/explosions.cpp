/*
 * Writes the components that make explosions happen: strength, activation, requests to
 * consumables, fuses and what follows a blast. Strength has to be set up apart from activation,
 * which writes only a flag and a position. Calls without a command buffer change components in
 * place, while those with one take effect when it is played. Fuses started here are counted down
 * by ExplosionTimerSystem, which then comes back for the request.
 */
#include "simulation/hazards/explosions.h"

#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"

namespace Quarvel::Gameplay::Core::Logic {

bool ExplosionUtils::TryActivate(const EntityManager& entities, Entity explosion, const glm::vec3& position) {
    auto* activation = entities.Find<ExplosionActivationData>(explosion);
    if (activation) *activation = {true, position};
    return activation != nullptr;
}

bool ExplosionUtils::TryActivate(const EntityManager& entities, CommandBuffer& commands, Entity explosion,
                                 const glm::vec3& position) {
    // The test is made now but the write comes later, so true means that the activation was
    // recorded, not that it is already there.
    if (!entities.Has<ExplosionActivationData>(explosion)) return false;
    commands.Add(explosion, ExplosionActivationData{true, position});
    return true;
}

bool ExplosionUtils::TryActivate(const EntityManager& entities, Entity explosion) {
    auto* source = entities.Find<ExplosionSourceEntityData>(explosion);
    // The position is read at this moment, so the explosion doesn't follow a source that moves on
    // afterwards.
    return source &&
           TryActivate(entities, explosion, QuarTransformAspect(entities, source->Entity).WorldPosition());
}

void ExplosionUtils::TryExplodeAtHero(EntityManager& entities, Entity ability, Entity hero) {
    auto* explosion = entities.Find<ExplosionEntityData>(ability);
    auto* strength = entities.Find<ExplosionFromCharacterData>(ability);
    if (!explosion || !strength) return;
    // The strength goes first, so that the explosion isn't activated with the values of an earlier
    // use.
    SetupExplosion(entities, hero, explosion->Entity, *strength);
    TryActivate(entities, explosion->Entity, QuarTransformAspect(entities, hero).WorldPosition());
}

// Fills just these five parameters; anything else in Params keeps its value.
void ExplosionUtils::SetupExplosion(ExplosionDynamicData& explosion, const ExplosionData& data) {
    ExplosionParams& params = explosion.Params;
    params.DamageValue = data.Damage;
    params.Force = data.Force;
    params.Radius = data.Radius;
    params.CharacterUngroundTime = data.CharacterUngroundTime;
    params.CharacterControlsLossTime = data.CharacterControlsLossTime;
}

void ExplosionUtils::SetupExplosion(EntityManager& entities, Entity explosion, const ExplosionData& data) {
    SetupExplosion(entities.Get<ExplosionDynamicData>(explosion), data);
}

void ExplosionUtils::SetupExplosion(EntityManager& entities, Entity hero, Entity explosion,
                                    const ExplosionFromCharacterData& data) {
    // The hero must have HeroDynamicDamageData, as it isn't tested here. A damage of 40 with a
    // multiplier of 1.5 gives 60, while force, radius and times are the same for every hero.
    const Damage& damage = entities.Get<HeroDynamicDamageData>(hero).Damage;
    SetupExplosion(entities, explosion,
                   {damage * data.BaseDamageMultiplier, data.Force, data.Radius, data.CharacterUngroundTime,
                    data.CharacterControlsLossTime});
}

void ExplosionUtils::RequestConsumableExplosion(const EntityManager& entities, CommandBuffer& commands,
                                                Entity consumable, EExplodableTriggerRequestSource source,
                                                bool isMandatory) {
    if (isMandatory || !entities.Has<ExplodableTriggerRequest>(consumable))
        commands.Add(consumable, ExplodableTriggerRequest{source});
}

void PostExplosionUtils::ProcessPostExplosionData(EntityManager& entities, Entity source) {
    auto* next = entities.Find<PostExplosionImmutableData>(source);
    if (!next || next->Behaviour != PostExplosionBehaviour::Cluster) return;
    auto* cluster = entities.Find<PostExplosionClusterActiveData>(source);
    if (!cluster) return;
    auto* owner = entities.Find<OwnerCharacterImmutableData>(source);
    QuarTransformAspect transform(entities, source);
    *cluster = {owner ? owner->Entity : Entity{}, transform.WorldPosition(), transform.WorldRotation()};
    // Switched on only after it is filled, so that it isn't on with old values. Without an owner
    // the entity in it is empty.
    entities.SetEnabled<PostExplosionClusterActiveData>(source, true);
}

void ExplosionTimerUtils::StartTimer(EntityManager& entities, Entity entity,
                                     const ExplosionTimerDynamicData& timer) {
    // A fuse that already runs starts over with the new time.
    if (auto* running = entities.Find<ExplosionTimerDynamicData>(entity)) *running = timer;
    entities.SetEnabled<ExplosionTimerDynamicData>(entity, true);
}

void ExplosionTimerUtils::StartTimer(EntityManager& entities, Entity entity,
                                     const AutomaticExplodableActivationImmutableData& data) {
    // True lets ExplosionTimerSystem append the delay, if the entity has one.
    StartTimer(entities, entity, ExplosionTimerDynamicData{true, data.Time});
}

void ExplosionTimerUtils::StartTimer(EntityManager& entities, Entity entity,
                                     const ExplosionDelayImmutableData& data) {
    // False makes the next expiry the final one.
    StartTimer(entities, entity, ExplosionTimerDynamicData{false, data.Time});
}

} // namespace Quarvel::Gameplay::Core::Logic
