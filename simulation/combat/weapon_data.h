// A weapon as the simulation sees it: how it fires, where it is in that, and what changes while it goes on
// firing.
#pragma once

#include "engine/core/fields.h"
#include "foundation/contracts/replicated_records.h"
#include "simulation/basics/dynamic_buffer_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Times in seconds.
struct WeaponImmutableData {
    float FireRate = 0; ///< shots a second; 0 fires a whole round at once
    int FireRoundCount = 0;
    float FireRoundInterval = 0;       ///< 0: the weapon goes on firing
    float AimTime = 0;                 ///< before the first shot at a new target
    float AimStayTime = 0;             ///< in which a lost target may come back
    float ResidualFiringTime = 0;      ///< at the place where a victim fell
    float ResidualFireMaxAngle = 0;    ///< degrees to the side of where the hero faces
    float ShotDelay = 0;               ///< from a melee swing to its hit
    float DamageMultiplier = 0;        ///< of the hero's damage
    bool CalculateDamageAsDPS = false; ///< the damage is dealt over a second, and takes no bullets
    float PushForce = 0;
    float MeleeRange = 0;
};

struct WeaponDynamicData {
    bool DebugMe = false;
    float AimTimer = 0; ///< the weapon may fire below 0
    float AimStayTimer = 0;
    Entity Target;
    glm::vec3 LastTargetPos{0};
    int RemainBulletsInFireRound = 0;
    float ResidualFireTimer = 0;
    float DamageRemainder = 0; ///< carried to the next shot
};

/// An element of a buffer: a shot of this step, for the players.
struct BulletsBufferOutput {
    ShotParams Shot;
};
struct WeaponOutputData {
    bool HasTarget = false;
    bool Start = false;
    DynamicBufferLink TargetsBuffer;
};
struct WeaponBulletStatsData {
    int HitsCount = 0;
    int MissCount = 0;
};

/// Shots don't scatter.
struct WeaponNeverMissTag {};
/// The players see single shots.
struct SyncBulletShotsTag {};

/// What the weapon becomes while it fires, and how far it is. Times in seconds, above 0.
struct WeaponModifiersData {
    ModifierCollection Modifiers = ModifierCollection::Default;
    float ModifierEnableTime = 1;
    float ModifierDisableTime = 1;
    float RemainEnableTime = 0;
    float RemainDisableTime = 0;
    bool IsActive = false;
};

} // namespace Quarvel::Gameplay::Core::Logic
