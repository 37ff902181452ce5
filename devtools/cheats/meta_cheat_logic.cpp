/*
 * Composes larger cheats out of single commands. The bulk methods walk the design data or the
 * player's state and send one command for each item that qualifies. The emulating ones apply a
 * match result from the settings to the client, which CanEmulate allows just when no backend
 * replays the commands. State is read afresh between commands, so a later step sees what the
 * earlier ones have changed.
 */
#include "devtools/cheats/meta_cheat_logic.h"

#include <fmt/format.h>

#include "devtools/cheats/cheat_ids.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/settings/settings_container.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr int RelicsOfADay = 200;

// The wait is a coroutine in the task scope, so SkipTime returns at once. The reloader is held by
// reference and must still be there after the wait.
Task<> ReloadSoon(IReloader& reloader) {
    co_await MainLoop().After(1); // for the command to go out
    reloader.Reload();
}

} // namespace

// All but isSyncMeta is kept by reference, so the facade, the settings, the reloader and the task
// scope must outlive this object.
MetaCheatLogic::MetaCheatLogic(Meta::ClientMetaFacade& client, const CheatSettings& settings, bool isSyncMeta,
                               IReloader& reloader, TaskScope& tasks)
    : _client(client), _commands(client.CommandsCheat()), _staticData(client.Static()), _settings(settings),
      _isSyncMeta(isSyncMeta), _reloader(reloader), _tasks(tasks) {}

MetaCheatLogic::MetaCheatLogic(DependencyManager& services)
    : MetaCheatLogic(services.Resolve<Meta::ClientMetaFacade>(),
                     *services.Resolve<SettingsContainer>().Cheats,
                     services.Resolve<SettingsContainer>().Meta->IsSyncMeta, services.Resolve<IReloader>(),
                     services.Tasks) {}

void MetaCheatLogic::AddAllCurrencies(int value) const {
    for (const auto& [id, currency] : _staticData.CurrenciesStatic.CurrencyCollection)
        _commands.AddCurrency(id, value);
}

void MetaCheatLogic::UnlockAllHeroes() const {
    for (const auto& [id, hero] : _staticData.HeroesStatic.HeroCollection)
        _commands.UnlockHero(id);
}

void MetaCheatLogic::UpgradeAllHeroes(int level) const {
    for (const auto& [id, hero] : _staticData.HeroesStatic.HeroCollection)
        _commands.UpgradeHeroToLevel(id, level);
}

void MetaCheatLogic::UnlockPerk(int perkId) const {
    int heroId = _staticData.PerksStatic.PerkCollection.at(perkId).HeroId;
    if (_client.State().HeroesState->HeroCollection.Find(heroId)) _commands.UnlockPerk(perkId);
}

void MetaCheatLogic::UnlockAllPerks() const {
    for (const auto& [id, perk] : _staticData.PerksStatic.PerkCollection) {
        const auto* hero = _client.State().HeroesState->HeroCollection.Find(perk.HeroId);
        // Perks of a hero or slot that the player lacks are passed over, and so are those already
        // available, which saves sending needless commands.
        const auto* slot = hero ? hero->PerkSlots.Find(perk.SlotId) : nullptr;
        if (slot && !slot->AvailablePerkIds.Contains(id)) _commands.UnlockPerk(id);
    }
}

void MetaCheatLogic::UpgradeAllPerks(int level) const {
    const auto& heroes = _client.State().HeroesState->HeroCollection;
    for (int heroId : heroes.OrderedKeys()) {
        const auto& slots = heroes.At(heroId).PerkSlots;
        for (int slotId : slots.OrderedKeys())
            if (slots.At(slotId).Level.Get() > 0) _commands.UpgradePerkSlotToLevel(heroId, slotId, level);
    }
}

void MetaCheatLogic::CosmeticsUnlockAll() const {
    for (const auto& [id, item] : _staticData.CosmeticsStatic.Cosmetics)
        _commands.UnlockCosmeticsItemCheat(id);
}

void MetaCheatLogic::GiveEverything() const {
    // The top level is the number of rows in the design's table: with 10 hero levels each hero is
    // taken to level 10. The perks below use the number of slot prices in the same way.
    UpgradeAllHeroes(static_cast<int>(_staticData.HeroesStatic.HeroUpgradeSettings->HeroLevels.size()));
    UnlockAllPerks();
    // Comes after the unlocking, because UpgradeAllPerks reads the slots from the state and passes
    // over those at level 0.
    UpgradeAllPerks(static_cast<int>(_staticData.PerksStatic.PerkSettings->SlotUpgradePrices.size()));
    CosmeticsUnlockAll();
}

void MetaCheatLogic::CompleteCareerQuest(int heroId) const {
    // Current career quests are keyed by hero. A hero without one is no error, and no command is
    // sent.
    if (const auto* quest = _client.State().QuestsState->CurrentCareerQuests.Find(heroId))
        _commands.CompleteQuest(quest->Id, 0, heroId, false);
}

bool MetaCheatLogic::CanEmulate() const {
    if (_isSyncMeta) Log::Error("Emulated matches need the mode Client: a backend would reject them");
    return !_isSyncMeta;
}

// Takes the result by value: the player's id is written into the copy, and the settings keep
// theirs.
void MetaCheatLogic::Emulate(std::optional<ResultData> result) {
    if (!result || result->PlayerResults.empty())
        throw std::runtime_error("The cheat settings have no match result with a player in it");
    result->PlayerResults[0].PlayerId = _client.State().TechnicalState.Id;
    if (!_client.ApplyNetworkMatchResult(*result, true))
        throw std::runtime_error("The match result of the cheat settings can't be applied");
}

void MetaCheatLogic::EmulateMatch() {
    if (CanEmulate()) Emulate(_settings.WonMatchResult);
}

void MetaCheatLogic::WinUntilUsedUp(int limitId) {
    // A limit that the state has no entry for counts as unused. It is looked up anew each time,
    // since a match may have added the entry.
    auto used = [&] {
        const auto* limit = _client.State().CountersState->LimitCollection.Find(limitId);
        return limit ? limit->UsedValue.Get() : 0;
    };
    for (int before = used(); before < _staticData.CountersStatic.LimitCollection.at(limitId).MaxValue;
         before = used()) {
        Emulate(_settings.WonMatchResult);
        // A win that leaves the limit where it was would make this loop endless. With a maximum of
        // 200 and 60 used by each win, four wins are enough.
        if (used() <= before)
            throw std::runtime_error(fmt::format("A won match doesn't use the limit {0}", limitId));
    }
}

void MetaCheatLogic::EmulateRoutine(int daysCount, int losesPerDayCount) {
    // The days are tested first, so a call with none of them returns without logging CanEmulate's
    // error.
    if (daysCount <= 0 || !CanEmulate()) return;
    const Meta::QuestsState& quests = *_client.State().QuestsState;
    const int relics = _staticData.CheatStatic.Settings->SeasonRelicsLimit;
    // Read once, before the first day: every emulated day works on the quests of this same week.
    const int week = _client.Mechanics().CurrentWeek();
    // Completing one that needs the premium pass would throw without it.
    auto advance = [&](int id, int weekId) {
        if (_client.Mechanics().Check(_staticData.QuestStatic.Settings->AvailableComplete,
                                      ControllersContext::Of(EntityType::Quest, id, weekId)))
            _commands.EmulateDailyQuestProgress(id, weekId, 0);
    };
    for (int day = 0; day < daysCount; day++) {
        _commands.ResetRoad(HardCodeIds::DailyRoadId);
        for (int id : quests.DailyCollection.OrderedKeys())
            _commands.RefreshQuest(id, 0, 0);
        // Gives back a day's share of the limit. Without it the first day's wins would leave the
        // limit full, and WinUntilUsedUp would play no match on the days after.
        _commands.UseLimit(relics, -RelicsOfADay);
        for (int lost = 0; lost < losesPerDayCount; lost++)
            Emulate(_settings.LostMatchResult);
        WinUntilUsedUp(relics);
        for (const auto& [id, road] : _staticData.RoadsStatic.RoadCollection)
            _commands.ClaimAllRoadReward(id);
        // Daily quests go with week 0, here as in the refresh above; the weekly ones below carry
        // their week's number.
        for (int id : quests.DailyCollection.OrderedKeys())
            advance(id, 0);
        // The state may hold no quests for the current week, and then just the daily ones advance.
        if (const auto* weekly = quests.Weeks.Find(week))
            for (int id : weekly->QuestCollection.OrderedKeys())
                advance(id, week);
    }
}

void MetaCheatLogic::SkipTime(int days, int hours, int minutes) {
    // Summed in 64 bits, as an int ends at 2147483647 seconds: 24855 days still fit and 24856
    // don't. One day, 2 hours and 30 minutes make 86400 + 7200 + 1800 = 95400.
    std::int64_t seconds = days * 86400LL + hours * 3600LL + minutes * 60LL;
    if (!std::in_range<int>(seconds)) return Log::Error("Can't skip {0} seconds", seconds);
    // The client reloads just when the command reports success; otherwise it runs on undisturbed.
    if (_commands.MoveLeftTime(static_cast<int>(seconds))) _tasks.Start(ReloadSoon(_reloader));
}

} // namespace Quarvel
