// An explosion is an entity of its own that waits, for the whole match, until whoever it belongs to explodes.
#pragma once

#include "engine/physics/collision_filter.h"
#include "foundation/contracts/perk_modifier_type.h"
#include "simulation/basics/sampled_animation_curve.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/damage.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Times in seconds.
struct ExplosionParams {
    bool IsHealing = false;
    int Damage = 0; ///< as authored, or the healing
    float Force = 0;
    float Radius = 0;
    float CharacterUngroundTime = 0;
    float CharacterControlsLossTime = 0;
    Logic::Damage DamageValue; ///< what is dealt
    FIELDS(ExplosionParams, IsHealing, Damage, Force, Radius, CharacterUngroundTime,
           CharacterControlsLossTime);

    Logic::Damage DefaultDamage() const { return Logic::Damage(Damage); }
    Logic::Damage DefaultModifierDamage() const { return Logic::Damage(Damage, true); }
    std::string ToString() const;
};

// On the explosion

struct ExplosionImmutableData {
    Engine::CollisionFilter CollisionFilter; ///< whom it can reach
};
struct ExplosionDynamicData {
    FixedList<Entity, 7> IgnoredEntities;
    ExplosionParams Params;

    std::string ToString() const;
};
struct ExplosionTargetSelectionImmutableData {
    TargetingRulesData TargetingRules;
    FIELDS(ExplosionTargetSelectionImmutableData, TargetingRules);
};
/// It explodes in this step.
struct ExplosionActivationData {
    bool Trigger = false;
    glm::vec3 Position{0};

    std::string ToString() const;
};
/// Switched on when the players must see it.
struct ExplosionNetworkTrigger {
    static constexpr bool Enableable = true;
    glm::vec3 Position{0};
};
/// Who explodes.
struct ExplosionSourceEntityData {
    Engine::Entity Entity;
};
/// The same, until the first step has found him.
struct ExplosionSourceInitializationData {
    int NetworkId = NetworkData::NO_NETWORK_ID;
};
/// Who is credited, whoever it belongs to.
struct ForceExplosionOwner {
    Entity Owner;
};
/// Heroes are knocked down for so many seconds.
struct KnockdownSourceData {
    float Duration = 0;
};
/// How damage and force fall off: factors by the distance, 1 at the edge.
struct DamageScaleWithDistanceData {
    SampledAnimationCurve ScaleCurve;
};
struct ForceScaleWithDistanceData {
    SampledAnimationCurve ScaleCurve;
};

// On whoever explodes

struct ExplosionEntityData {
    Engine::Entity Entity;
};

/// On an ability or a consumable: the explosion takes its strength from the hero.
struct ExplosionFromCharacterData {
    float BaseDamageMultiplier = 0;
    float Force = 0;
    float Radius = 0;
    float CharacterUngroundTime = 0;
    float CharacterControlsLossTime = 0;
    PerkModifierType PerkModifier = PerkModifierType::None; ///< the perk effect that changes its damage
};

/// On an ability until the first step has told its explosions.
struct AbilityExplosionKnockdownData {
    float Duration = 0; ///< seconds
    FIELDS(AbilityExplosionKnockdownData, Duration);
};

// Seconds until it explodes by itself, and from the impact to the explosion

struct AutomaticExplodableActivationImmutableData {
    float Time = 0;
};
struct ExplosionDelayImmutableData {
    float Time = 0;
};

/// In matches where heroes explode after their death; a singleton. Times in seconds.
struct ExplosionOnDeathStaticData {
    enum class Owner { Killer, Victim };
    friend ENUM_NAMES(Owner, Killer, Victim);

    int Damage = 0;
    float Force = 0;
    float Radius = 0;
    float CharacterUngroundTime = 0;
    float CharacterControlsLossTime = 0;
    Owner ExplosionOwner = Owner::Killer; ///< who is credited
    float ExplosionDelay = 0;
    float DestroyAdditionalDelay = 0; ///< from the explosion until the ragdoll is gone
    FIELDS(ExplosionOnDeathStaticData, Damage, Force, Radius, CharacterUngroundTime,
           CharacterControlsLossTime, ExplosionOwner, ExplosionDelay, DestroyAdditionalDelay);
};

/// On a hero between its death and the end of its ragdoll.
struct ExplosionOnDeathTimer {
    float Time = 0;            ///< seconds since the death, or since the explosion
    bool WasExplosion = false; ///< it waits for the ragdoll's end
};

enum class PostExplosionBehaviour { None, Cluster };
ENUM_NAMES(PostExplosionBehaviour, None, Cluster);
struct PostExplosionImmutableData {
    PostExplosionBehaviour Behaviour = PostExplosionBehaviour::None;
};
/// Switched on when fragments fly from here.
struct PostExplosionClusterActiveData {
    static constexpr bool Enableable = true;
    Entity ExplosionOwner;
    glm::vec3 Position{0};
    glm::quat Rotation{1, 0, 0, 0};
};

} // namespace Quarvel::Gameplay::Core::Logic
