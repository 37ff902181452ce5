// How explosions are set off. A consumable isn't made to explode directly: it is asked to, and its state
// decides.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/hazards/explosive_data.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class EExplodableTriggerRequestSource {
    None,
    AutoExplosionTimer,
    DelayedExplosionTimer,
    Impact,
    Trigger,
    Explosion
};
/// On a consumable that is asked to explode, in this step.
struct ExplodableTriggerRequest {
    EExplodableTriggerRequestSource Source = EExplodableTriggerRequestSource::None;
};

/// The consumable's ability answers its requests.
struct ExplodableTriggerCustomLogicTag {};
/// Other explosions don't set it off.
struct ActivationFromExplosionIgnoreTag {};

/// How strong an explosion is, without regard to a hero.
struct ExplosionData {
    Logic::Damage Damage;
    float Force = 0;
    float Radius = 0;
    float CharacterUngroundTime = 0;
    float CharacterControlsLossTime = 0;
};

namespace ExplosionUtils {

/// It explodes when the explosions are next run. False for an entity that is no explosion.
bool TryActivate(const EntityManager& entities, Entity explosion, const glm::vec3& position);
/// The same, but only once the buffer has been played.
bool TryActivate(const EntityManager& entities, CommandBuffer& commands, Entity explosion,
                 const glm::vec3& position);
/// Where its source is; false when it has none.
bool TryActivate(const EntityManager& entities, Entity explosion);

/// The ability's own explosion, with the strength of its hero and where he stands. Nothing happens when it
/// has none.
void TryExplodeAtHero(EntityManager& entities, Entity ability, Entity hero);

void SetupExplosion(ExplosionDynamicData& explosion, const ExplosionData& data);
void SetupExplosion(EntityManager& entities, Entity explosion, const ExplosionData& data);
/// With the damage of this hero.
void SetupExplosion(EntityManager& entities, Entity hero, Entity explosion,
                    const ExplosionFromCharacterData& data);

/// Only a mandatory request takes the place of one that is there already.
void RequestConsumableExplosion(const EntityManager& entities, CommandBuffer& commands, Entity consumable,
                                EExplodableTriggerRequestSource source, bool isMandatory = false);

} // namespace ExplosionUtils

namespace PostExplosionUtils {

/// What whoever exploded does next.
void ProcessPostExplosionData(EntityManager& entities, Entity source);

} // namespace PostExplosionUtils

namespace ExplosionTimerUtils {

// Entities without a timer have nothing to start.

void StartTimer(EntityManager& entities, Entity entity, const ExplosionTimerDynamicData& timer);
void StartTimer(EntityManager& entities, Entity entity,
                const AutomaticExplodableActivationImmutableData& data);
void StartTimer(EntityManager& entities, Entity entity, const ExplosionDelayImmutableData& data);

} // namespace ExplosionTimerUtils

} // namespace Quarvel::Gameplay::Core::Logic
