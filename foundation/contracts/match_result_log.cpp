/*
 * Decides which battle log lines count as the same, who receives a line and what two lines become
 * when merged. GetMergeId yields the key for grouping, without the value, and Copy builds the
 * merged line from one of the group.
 */
#include "foundation/contracts/match_result_log.h"

#include <fmt/format.h>

#include "engine/math/numbers.h"
#include "foundation/extensions/hash_utils.h"

namespace Quarvel {

using HashUtils::CombineHash;

// Covers the same six fields as the defaulted comparison, so equal ids hash alike.
int MatchResultLog::MergeId::GetHashCode() const {
    return CombineHash(OwnerId, OwnerHeroId, TargetId, static_cast<int>(ImpactSource),
                       CombineHash(AbilityIds), static_cast<int>(LogType));
}

// Leaves out Count, which equality does compare: lines that differ only there share a hash and are
// told apart by operator==. A field that equality ignores must not be added here.
int MatchResultLog::GetHashCode() const {
    return CombineHash(OwnerId, OwnerHeroId, TargetId, static_cast<int>(ImpactSource), Value,
                       CombineHash(AbilityIds), static_cast<int>(LogType));
}

bool MatchResultLog::operator==(const MatchResultLog& other) const {
    auto key = [](const MatchResultLog& log) {
        return std::tie(log.ImpactSource, log.LogType, log.Value, log.Count, log.OwnerId, log.OwnerHeroId,
                        log.TargetId, log.AbilityIds);
    };
    return key(*this) == key(other);
}

// The id is compared with OwnerId and TargetId, so it must be a network id too. For a non-final
// Damage line from 5 to 8, players 5 and 8 get true and player 6 false; ConditionalDamage passes
// for everyone.
bool MatchResultLog::Check(int playerId) const {
    return LogType != MatchLogType::Damage || IsFinalHit || OwnerId == playerId || TargetId == playerId;
}

MatchResultLog::MergeId MatchResultLog::GetMergeId() const {
    return {OwnerId, OwnerHeroId, TargetId, ImpactSource, AbilityIds, LogType};
}

MatchResultLog MatchResultLog::Copy(int value, bool isAddValue) const {
    MatchResultLog copy = *this;
    // Damage that kills whatever it hits is as large as an integer can be.
    copy.Value = isAddValue ? Engine::Math::ToInt(static_cast<double>(Value) + value) : value;
    copy.OwnerHeroNetworkId = copy.TargetHeroNetworkId = 0;
    copy.IsFromModifier = copy.IsFinalHit = false;
    return copy;
}

std::string MatchResultLog::ToString() const {
    std::string text;
    auto add = [&](std::string_view label, const auto& value, bool isSaid) {
        if (isSaid) text += fmt::format("{0}: {1}; ", label, value);
    };
    add("LogType", Engine::EnumText(LogType), LogType != MatchLogType::Damage);
    add("Value", Value, Value != 0);
    add("AbilityIds", fmt::to_string(fmt::join(AbilityIds, ", ")), !AbilityIds.empty());
    add("OwnerId", OwnerId, OwnerId != 0);
    add("OwnerHeroId", OwnerHeroId, OwnerHeroId != 0);
    add("TargetId", TargetId, TargetId != 0);
    add("TargetHeroId", TargetHeroId, TargetHeroId != 0);
    add("ImpactSource", Engine::EnumText(ImpactSource), ImpactSource != Quarvel::ImpactSource::None);
    return text;
}

} // namespace Quarvel
