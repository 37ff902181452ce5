// One merged line of a match's battle log.
#pragma once

#include <functional>

#include "engine/core/fields.h"

namespace Quarvel {

enum class MatchLogType {
    Damage,
    Heal,
    ExecuteAbility,
    UseAbility,
    Elimination,
    FinishHit,
    Assist,
    Knockout,
    CapturePoint,
    DefendPointKill,
    ContestPointTime,
    DefendPointTime,
    CapturePointTime,
    Regeneration,
    EliminationCombo,
    MedKitHeal,
    ConditionalDamage,
    ConditionalElimination,
    UltimateChargeCollect,
    GemCollect,
    EliminationGem,
    UseModifier,
    Count
};
ENUM_NAMES(MatchLogType, Damage, Heal, ExecuteAbility, UseAbility, Elimination, FinishHit, Assist, Knockout,
           CapturePoint, DefendPointKill, ContestPointTime, DefendPointTime, CapturePointTime, Regeneration,
           EliminationCombo, MedKitHeal, ConditionalDamage, ConditionalElimination, UltimateChargeCollect,
           GemCollect, EliminationGem, UseModifier, Count);

/// What delivered a hit.
enum class ImpactSource { None, Projectile, Explosion, PhysicsCollision, Melee, Wind, Count };
ENUM_NAMES(ImpactSource, None, Projectile, Explosion, PhysicsCollision, Melee, Wind, Count);

struct MatchResultLog {
    /// Lines with equal merge ids become one.
    struct MergeId {
        int OwnerId = 0;
        int OwnerHeroId = 0;
        int TargetId = 0;
        Quarvel::ImpactSource ImpactSource = Quarvel::ImpactSource::None;
        std::vector<int> AbilityIds;
        MatchLogType LogType = MatchLogType::Damage;

        bool operator==(const MergeId&) const = default;
        int GetHashCode() const;
    };

    MatchLogType LogType = MatchLogType::Damage;
    std::vector<int> AbilityIds; // ascending
    int OwnerId = 0;             // network id of the acting player's entity, 0 for none
    int OwnerHeroNetworkId = 0;
    int OwnerHeroId = 0;
    int TargetId = 0; // as OwnerId
    int TargetHeroNetworkId = 0;
    int TargetHeroId = 0;
    int Value = 0; // damage, heal, seconds, or 1 for a counted event
    Quarvel::ImpactSource ImpactSource = Quarvel::ImpactSource::None;
    bool IsFromModifier = false;
    bool IsFinalHit = false; // the damage killed the target
    int Count = 0;           // eliminations, or the length of a combo

    /// Whether this player's client receives the line: plain damage is only for the dealer and the victim.
    bool Check(int playerId) const;
    MergeId GetMergeId() const;
    /// The line that two merged ones become; it belongs to no single character any more.
    MatchResultLog Copy(int value, bool isAddValue) const;
    /// Only what differs from an empty line.
    std::string ToString() const;

    /// Network ids of characters, the target's hero and the flags don't count.
    bool operator==(const MatchResultLog& other) const;
    int GetHashCode() const;

    FIELDS(MatchResultLog, LogType, AbilityIds, OwnerId, OwnerHeroNetworkId, OwnerHeroId, TargetId,
           TargetHeroNetworkId, TargetHeroId, Value, ImpactSource, IsFromModifier, IsFinalHit, Count);
};

} // namespace Quarvel

template<>
struct std::hash<Quarvel::MatchResultLog::MergeId> {
    std::size_t operator()(const Quarvel::MatchResultLog::MergeId& id) const { return id.GetHashCode(); }
};
template<>
struct std::hash<Quarvel::MatchResultLog> {
    std::size_t operator()(const Quarvel::MatchResultLog& log) const { return log.GetHashCode(); }
};
