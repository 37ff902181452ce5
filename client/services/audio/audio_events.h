// The occasions on which the things of a match sound, and who hears them.
#pragma once

#include "engine/core/fields.h"
#include "engine/core/flags.h"

namespace Quarvel {

// clang-format off
enum class AudioEntityType {
    // The values index the table in AudioComponent::EventType, from Common at 0 to Laser at 11. A
    // new type must take the same position in both places.
    Common, Match, Hero, Ability, Weapon, Consumable, Explosion, CapturePoint, Breakable, WindModifier, Gem, Laser
};
// Counting from 1 leaves 0 for a component whose hero event was not set, since its fields start
// out as zero.
enum class HeroEventType {
    Run = 1, DamageReceive, UseUltimateAbility, EiminateEnemy, FirstSpawn, Respawn, LastHitEnemy, GemCollect,
    GemsThrow, PreExplosion
};
// The values follow from the position: AllyCaptureStart is 2 and Contesting is 10. EventType gives
// them out as plain numbers, so an entry put in the middle shifts all later ones.
enum class CapturePointEventType {
    Activated = 1, AllyCaptureStart, EnemyCaptureStart, AllyCaptureProgress, EnemyCaptureProgress,
    AllyCaptureSuccess, EnemyCaptureSuccess, AllyTeamScoreTick, EnemyTeamScoreTick, Contesting
};
// clang-format on
enum class MatchEventType { Start = 1 };
enum class AbilityEventType { Activated = 1, Deactivated, Triggered };
enum class WeaponEventType { Shot = 1 };
enum class ConsumableEventType { Launching = 1, Activated, Triggered, Destroyed };
enum class ExplosionEventType { Activate = 1 };
enum class BreakableEventType { Destruction = 1, Idle };
enum class WindModifierType { StartWind = 1 };
enum class GemEventType { Spawn };
enum class LaserType { Laser = 1 };

// These lists repeat the enumerators above, so adding or renaming one means a change in both
// places.
ENUM_NAMES(HeroEventType, Run, DamageReceive, UseUltimateAbility, EiminateEnemy, FirstSpawn, Respawn,
           LastHitEnemy, GemCollect, GemsThrow, PreExplosion);
ENUM_NAMES(CapturePointEventType, Activated, AllyCaptureStart, EnemyCaptureStart, AllyCaptureProgress,
           EnemyCaptureProgress, AllyCaptureSuccess, EnemyCaptureSuccess, AllyTeamScoreTick,
           EnemyTeamScoreTick, Contesting);
ENUM_NAMES(MatchEventType, Start);
ENUM_NAMES(AbilityEventType, Activated, Deactivated, Triggered);
ENUM_NAMES(WeaponEventType, Shot);
ENUM_NAMES(ConsumableEventType, Launching, Activated, Triggered, Destroyed);
ENUM_NAMES(ExplosionEventType, Activate);
ENUM_NAMES(BreakableEventType, Destruction, Idle);
ENUM_NAMES(WindModifierType, StartWind);
ENUM_NAMES(GemEventType, Spawn);
ENUM_NAMES(LaserType, Laser);

// Each relation is a bit of its own, so that a component can name several: LocalPlayer and Ally
// make 3. A further relation would take 8, which the component's default of 7 doesn't include.
enum class AudioActivationRelationType { None = 0, LocalPlayer = 1, Ally = 2, Enemy = 4 };
ENUM_NAMES(AudioActivationRelationType, None, LocalPlayer, Ally, Enemy);
ENUM_FLAGS(AudioActivationRelationType)

/// A view that plays the audio elements below it.
class IRootAudioComponent {
public:
    virtual AudioEntityType Type() const = 0;

protected:
    // Protected and not virtual: nobody can delete a view through this interface, so ownership
    // stays with the view's own type.
    ~IRootAudioComponent() = default;
};

} // namespace Quarvel
