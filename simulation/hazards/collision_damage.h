// Bodies hurt what they hit. These say how much a body takes, how much more another one deals, and what can
// be seen of it.
#pragma once

#include "simulation/basics/dynamic_buffer_utils.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a body that takes damage. Times in seconds.
struct IncomingCollisionReactionMaterialData {
    DynamicBufferLink DamageBuffer; ///< the entity with the buffer below
    int MinCollisionDamage = 0;     ///< up to this much is none
    double DamageWindowDuration = 0;
    double ContactWindowDuration = 0;
    SampledAnimationCurve MassDamageCurve;   ///< the most that a hitter of this mass deals in the window
    SampledAnimationCurve VelocityMultCurve; ///< factors on the damage
    SampledAnimationCurve ImpulseMultCurve;
};
/// On a body that deals more or less than others.
struct OutgoingCollisionReactionMaterialData {
    float DamageMultiplier = 1;
};

/// On a character that can be knocked down.
struct CollisionKnockbackData {
    float MinKnockbackDamage = 0;
    SampledAnimationCurve DamageKnockbackCurve; ///< from the damage to the seconds on the ground
};

/// On a body that knocks down whatever character it damages.
struct ForceCollisionKnockdownData {
    float KnockdownTime = 0; ///< seconds
};

/// On a body that is seen to hit something.
struct CollisionEffectData {
    float Timeout = 0; ///< seconds between two effects
    int EffectId = 0;
    float MinVelocitySq = 0;
    float VelocityToNormalDotThreshold = 0; ///< glancing hits show nothing
    double NextUseTime = 0;                 ///< seconds of the match
};

namespace CollisionDamageUtils {

struct CollisionDamageData {
    Entity DamageDealer; ///< the body that hit
    int Value = 0;
    double Time = 0; ///< seconds of the match
};
/// An element of a buffer.
struct CollisionDamageBuffer {
    CollisionDamageData Data;
};

/// Gives the body its buffer; once.
void Init(EntityManager& entities, Entity entity);

// For one receiver. Times in seconds of the match.

void SaveDamageData(EntityManager& entities, const IncomingCollisionReactionMaterialData& receiver,
                    const CollisionDamageData& damage);
/// Whether the hitter has hit it just now, so that they may still be touching.
bool HasContactWithEntity(const EntityManager& entities,
                          const IncomingCollisionReactionMaterialData& receiver, Entity hitter,
                          double currentTime);
/// What the hitter has dealt in the damage window. What is older is forgotten.
int GetTotalDamageFromEntity(EntityManager& entities, const IncomingCollisionReactionMaterialData& receiver,
                             Entity hitter, double currentTime);

} // namespace CollisionDamageUtils

} // namespace Quarvel::Gameplay::Core::Logic
