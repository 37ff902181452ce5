/*
 * Stores records of match events in the log buffer of a given entity, and later turns them into
 * the form meant for players and statistics. Most methods differ just in which fields they fill
 * before they hand the record to Add; the other fields keep the defaults of MatchLogInfoData.
 * Records hold entities, not ids, and ToResultLog looks the ids up when it is called. The buffer
 * has to exist before anything is logged, which Init sees to.
 */
#include "simulation/combat/match_log.h"

#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/wind_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

// Without the buffer the record is dropped in silence, so callers needn't check the log first.
void Add(EntityManager& entities, Entity log, const MatchLogInfoData& record) {
    if (auto* records = entities.Find<Buffer<MatchLogInfoData>>(log)) records->push_back(record);
}

/// Whoever kills an enemy who stands on his team's point defends it, if he stands there too.
void LogPointDefence(EntityManager& entities, Entity log, Entity victim, Entity dealer) {
    Team victimTeam = TeamUtils::GetTeam(entities, victim);
    for (auto [entity, point, contesters] :
         entities.Each<const CapturePointData, const CapturePointContestersData,
                       Without<CapturePointActivationDynamicData>>()) {
        // A kill on a point that the victim's own team holds is no defence.
        if (point.OwnerTeam == victimTeam) continue;
        auto& list = contesters.Contesters;
        auto isVictim = [&](const ContesterInfo& contester) { return contester.Entity == victim; };
        if (std::none_of(list.begin(), list.end(), isVictim)) continue;
        for (const ContesterInfo& contester : list) {
            // The dealer must be listed himself, on the owner's side. If team A owns the point,
            // and a victim of team B and his killer of team A are both listed, a record is added;
            // a killer who isn't listed gets none.
            if (contester.Team != point.OwnerTeam || contester.Entity != dealer) continue;
            Add(entities, log, {.Owner = dealer, .LogType = MatchLogType::DefendPointKill, .Value = 1});
        }
    }
}

struct Party {
    int PlayerId = NetworkData::NO_NETWORK_ID;
    int HeroId = 0;
    int HeroNetworkId = NetworkData::NO_NETWORK_ID;
};

// A character without an owner or hero data keeps the defaults for them, such as hero 0. PlayerId
// is the network id of the owning player entity, HeroNetworkId that of the character itself.
Party Describe(const EntityManager& entities, Entity character) {
    Party party{.HeroNetworkId = NetworkDataUtils::TryGetNetworkId(entities, character)};
    if (auto* owner = entities.Find<OwnerPlayerEntityData>(character))
        party.PlayerId = NetworkDataUtils::TryGetNetworkId(entities, owner->Entity);
    if (auto* hero = entities.Find<HeroImmutableData>(character)) party.HeroId = hero->HeroId;
    return party;
}

} // namespace

// The buffer is queued through commands, so records added before these are played back are lost.
void MatchLogInfoUtils::Init(CommandBuffer& commands, Entity log) {
    commands.Add<Buffer<MatchLogInfoData>>(log);
}

// Empties the buffer but leaves it on the entity, so logging can go on.
void MatchLogInfoUtils::ClearBuffer(EntityManager& entities, Entity log) {
    if (auto* records = entities.Find<Buffer<MatchLogInfoData>>(log)) records->clear();
}

void MatchLogInfoUtils::AddDamageRecord(EntityManager& entities, Entity log, Entity owner, Entity target,
                                        Entity ability, int value, bool isFinalHit, bool isFromModifier) {
    // LogType stays at its default, Damage. An owner with WindModifierStaticData makes it a
    // modifier's hit even if the caller says otherwise.
    Add(entities, log,
        {.Owner = owner,
         .Target = target,
         .IsFromModifier = isFromModifier || entities.Has<WindModifierStaticData>(owner),
         .Abilities = {ability},
         .Value = value,
         .IsFinalHit = isFinalHit});
}

void MatchLogInfoUtils::AddKnockoutRecord(EntityManager& entities, Entity log, Entity owner, Entity target,
                                          Entity ability, ImpactSource impactSource, int value) {
    Add(entities, log,
        {.Owner = owner,
         .Target = target,
         .ImpactSource = impactSource,
         .LogType = MatchLogType::Knockout,
         .Abilities = {ability},
         .Value = value});
}

void MatchLogInfoUtils::AddHealRecord(EntityManager& entities, Entity log, Entity owner, Entity target,
                                      Entity ability, int value, HealSource healSource) {
    // Every source but MedkitHeal becomes a plain Heal, None included.
    Add(entities, log,
        {.Owner = owner,
         .Target = target,
         .LogType = healSource == HealSource::MedkitHeal ? MatchLogType::MedKitHeal : MatchLogType::Heal,
         .Abilities = {ability},
         .Value = value});
}

void MatchLogInfoUtils::AddRegenerationRecord(EntityManager& entities, Entity log, Entity owner,
                                              Entity target, int value) {
    // Abilities stays empty, and so will the ids in the result log. That differs from a list with
    // one null ability, which gives a single id of 0.
    Add(entities, log,
        {.Owner = owner, .Target = target, .LogType = MatchLogType::Regeneration, .Value = value});
}

void MatchLogInfoUtils::LogCharacterDeath(EntityManager& entities, Entity log, Entity victim,
                                          const DamageData& lastDamage, int eliminationCounter) {
    // Add would drop the record anyway; leaving here also spares the walk over the capture points.
    if (!entities.Has<Buffer<MatchLogInfoData>>(log)) return;
    // Written even if nobody dealt the last hit; Owner is null then.
    Add(entities, log,
        {.Owner = lastDamage.DamageDealerEntity,
         .Target = victim,
         .ImpactSource = lastDamage.ImpactSource,
         .LogType = MatchLogType::FinishHit,
         .Abilities = {lastDamage.Ability},
         .Value = 1,
         .Count = eliminationCounter});
    LogPointDefence(entities, log, victim, lastDamage.DamageDealerEntity);
}

void MatchLogInfoUtils::LogElimination(EntityManager& entities, Entity log, Entity victim, Entity eliminator,
                                       std::span<const Entity> abilities, int count) {
    MatchLogInfoData record{.Owner = eliminator, .Target = victim, .Value = 1};
    auto* gems = entities.Find<Buffer<CharacterGem>>(victim);
    // A victim who carries gems gives two records, the gem one first. Both are made from the same
    // variable, so each field set here has to be set again below.
    if (gems && !gems->empty()) {
        record.LogType = MatchLogType::EliminationGem;
        record.Abilities = {Entity()};
        record.Count = 1;
        Add(entities, log, record);
    }
    record.LogType = MatchLogType::Elimination;
    record.Abilities = {};
    // The list has room for 7 abilities, so of 9 the first 7 are kept and the last 2 dropped.
    for (Entity ability : abilities.first(std::min<std::size_t>(abilities.size(), 7)))
        record.Abilities.Add(ability);
    record.Count = count;
    Add(entities, log, record);
}

void MatchLogInfoUtils::AddAssistRecord(EntityManager& entities, Entity log, Entity owner, Entity target) {
    Add(entities, log, {.Owner = owner, .Target = target, .LogType = MatchLogType::Assist, .Value = 1});
}

void MatchLogInfoUtils::LogEliminationCombo(EntityManager& entities, Entity log, Entity character,
                                            int count) {
    // The size of the combo goes into Count, while Value stays 1 for the one event.
    Add(entities, log,
        {.Owner = character, .LogType = MatchLogType::EliminationCombo, .Value = 1, .Count = count});
}

void MatchLogInfoUtils::AddUseAbility(EntityManager& entities, Entity log, Entity owner, Entity ability) {
    Add(entities, log,
        {.Owner = owner, .LogType = MatchLogType::UseAbility, .Abilities = {ability}, .Value = 1});
}

void MatchLogInfoUtils::AddExecuteAbility(EntityManager& entities, Entity log, Entity owner, Entity target,
                                          Entity ability) {
    Add(entities, log,
        {.Owner = owner,
         .Target = target,
         .LogType = MatchLogType::ExecuteAbility,
         .Abilities = {ability},
         .Value = 1});
}

void MatchLogInfoUtils::LogConditionalDamage(EntityManager& entities, Entity log, Entity hero, Entity ability,
                                             int value) {
    if (value <= 0) return;
    Add(entities, log,
        {.Owner = hero, .LogType = MatchLogType::ConditionalDamage, .Abilities = {ability}, .Value = value});
}

void MatchLogInfoUtils::LogConditionalEliminations(EntityManager& entities, Entity log, Entity hero,
                                                   Entity ability, int value) {
    if (value <= 0) return;
    Add(entities, log,
        {.Owner = hero,
         .LogType = MatchLogType::ConditionalElimination,
         .Abilities = {ability},
         .Value = value});
}

void MatchLogInfoUtils::AddCapturePointRecord(EntityManager& entities, Entity log, Entity character) {
    Add(entities, log, {.Owner = character, .LogType = MatchLogType::CapturePoint, .Value = 1});
}

void MatchLogInfoUtils::AddTimeOnPointRecord(EntityManager& entities, Entity log, Entity character,
                                             MatchLogType logType, int seconds) {
    // The caller picks the type. Value is an amount of seconds here, not the 1 of a counted event.
    Add(entities, log, {.Owner = character, .LogType = logType, .Value = seconds});
}

void MatchLogInfoUtils::AddGemCollectRecord(EntityManager& entities, Entity log, Entity character) {
    Add(entities, log, {.Owner = character, .LogType = MatchLogType::GemCollect, .Value = 1});
}

void MatchLogInfoUtils::AddUltimateChargeCollectRecord(EntityManager& entities, Entity log,
                                                       Entity character) {
    Add(entities, log, {.Owner = character, .LogType = MatchLogType::UltimateChargeCollect, .Value = 1});
}

void MatchLogInfoUtils::LogModifierUsage(EntityManager& entities, Entity log, Entity owner) {
    Add(entities, log, {.Owner = owner, .LogType = MatchLogType::UseModifier, .Value = 1});
}

MatchResultLog MatchLogInfoUtils::ToResultLog(const EntityManager& entities, const MatchLogInfoData& record) {
    // Looked up now, not when the event was logged: an entity that has lost its components since
    // then gives default ids.
    Party owner = Describe(entities, record.Owner);
    Party target = Describe(entities, record.Target);
    MatchResultLog log{.LogType = record.LogType,
                       .OwnerId = owner.PlayerId,
                       .OwnerHeroNetworkId = owner.HeroNetworkId,
                       .OwnerHeroId = owner.HeroId,
                       .TargetId = target.PlayerId,
                       .TargetHeroNetworkId = target.HeroNetworkId,
                       .TargetHeroId = target.HeroId,
                       .Value = record.Value,
                       .ImpactSource = record.ImpactSource,
                       .IsFromModifier = record.IsFromModifier,
                       .IsFinalHit = record.IsFinalHit,
                       .Count = record.Count};
    for (Entity ability : record.Abilities) {
        // An ability without AbilityImmutableData still adds an id, 0, so there are as many ids as
        // abilities in the record.
        auto* data = entities.Find<AbilityImmutableData>(ability);
        log.AbilityIds.push_back(data ? data->AbilityId : 0);
    }
    // Sorting gives up the order of the record: 12, 0, 7 becomes 0, 7, 12. After this an id can't
    // be matched to record.Abilities by its position, but the same abilities give the same list in
    // whatever order they came.
    std::sort(log.AbilityIds.begin(), log.AbilityIds.end());
    return log;
}

} // namespace Quarvel::Gameplay::Core::Logic
