/*
 * Builds the tab of cheats for the meta game. A line that needs one command calls it on the
 * facade's CommandsCheat, one that needs several goes to a shared MetaCheatLogic, and rewards and
 * dialogs that are to be seen are handed to the TransitionService as scenarios. IdLists supplies
 * the choices for parameters that are ids. The services must outlive the tab, as its lines refer
 * to them.
 */
#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "devtools/cheats/cheat_ids.h"
#include "devtools/cheats/cheat_tabs.h"
#include "devtools/cheats/id_lists.h"
#include "devtools/cheats/meta_cheat_logic.h"
#include "engine/core/log.h"
#include "presentation/lobby/account/change_name_dialog.h"
#include "presentation/lobby/rewards/reward_scenarios.h"
#include "presentation/lobby/ship/dialog_scenarios.h"

namespace Quarvel {

namespace {

void ShowRewardSequence(DependencyManager& services, int generatorId, int count) {
    // The generator runs before anything is shown, so the rewards come from the command and the
    // scenario merely presents them. Without a result nothing is shown.
    auto result = services.Resolve<Meta::ClientMetaFacade>().CommandsCheat().RunRewardGenerator(generatorId,
                                                                                                count, true);
    if (!result) return;
    // The containers are copied into the getter, because `result` ends with this function while
    // the scenario may still ask for them.
    services.Resolve<TransitionService>().ExecuteAsync(ShowRewardSequenceScenario(
        services, generatorId, [containers = result->Containers] { return std::optional(containers); }));
}

void PlayDialogHere(DependencyManager& services, int dialogId) {
    // Looked up at each call, since the tab may be used where there is no lobby; the dialog needs
    // the lobby's current room.
    ILobbySceneModel* lobby = FindLobby(services);
    if (lobby == nullptr) throw std::runtime_error("a dialog needs the lobby");
    // Tested before the scenario starts, so that a second dialog doesn't come on top of one that
    // is still shown.
    if (services.Resolve<TransitionService>().IsDialogShown.Get())
        throw std::runtime_error("a dialog is being played already");
    services.Resolve<TransitionService>().ExecuteAsync(
        PrepareDialogEnvironmentScenario(services, dialogId, lobby->CurrentRoom.Get(),
                                         DialogOptions{.RemoveSpeakers = true, .AnimateCamera = true}));
}

} // namespace

OperationList MetaCheats(DependencyManager& services) {
    auto& client = services.Resolve<Meta::ClientMetaFacade>();
    // Both `client` and `commands` are references to objects of the services, so lines may capture
    // them with [&] and use them after this function has returned. A true local such as `logic` or
    // `ids` must not be captured that way.
    const Meta::CommandsCheat& commands = client.CommandsCheat();
    // Shared by the lines that capture it, and kept alive by them once this function is left.
    const auto logic = std::make_shared<MetaCheatLogic>(services);
    const IdLists ids(client);
    // Parameters that several lines have in common. Their getters hold a copy of `ids`, so they
    // stay usable after it is gone.
    const OperationParameter heroId{"heroId", ids.All(EntityType::Hero)},
        counterId{"id", ids.All(EntityType::Counter)},
        generatorId{"id", ids.All(EntityType::RewardGenerator)};

    OperationList tab;
    tab.Add("_PLAYTEST_", [&] {
        commands.Playtest();
        services.Resolve<GuiService>().Get<ChangeNameDialogModel>().Show();
    });

    // Possessions
    tab.Add("AddAllCurrencies", {{"value"}}, [logic](int value) { logic->AddAllCurrencies(value); });
    // A parameter with a getter offers a list to pick from; one with just a name, like the value
    // here, has no list.
    tab.Add("AddCurrency", {{"id", ids.All(EntityType::Currency)}, {"value"}},
            [&](int id, int value) { commands.AddCurrency(id, value); });
    tab.Add("AddCounter", {counterId, {"value"}}, [&](int id, int value) { commands.AddCounter(id, value); });
    tab.Add("SetCounter", {counterId, {"value"}}, [&](int id, int value) { commands.SetCounter(id, value); });
    tab.Add("UseLimit", {{"id", ids.All(EntityType::Limit)}, {"value"}},
            [&](int id, int value) { commands.UseLimit(id, value); });
    // The command takes no arguments, so it serves as the line's action without a lambda around
    // it.
    tab.Add("CosmeticsClearAll", commands.ClearAllCosmetics);
    tab.Add("CosmeticsUnlockAll", [logic] { logic->CosmeticsUnlockAll(); });

    // Heroes
    tab.Add("UnlockAllHeroes", [logic] { logic->UnlockAllHeroes(); });
    tab.Add("UpgradeAllHeroes", {{"level"}}, [logic](int level) { logic->UpgradeAllHeroes(level); });
    tab.Add("UpgradeHeroToLevel", {heroId, {"level"}},
            [&](int id, int level) { commands.UpgradeHeroToLevel(id, level); });
    // Offers all perks of the design, also those of heroes that the player lacks; UnlockPerk sends
    // nothing for these.
    tab.Add("UnlockPerk", {{"perkId", ids.All(EntityType::Perk)}},
            [logic](int id) { logic->UnlockPerk(id); });
    tab.Add("UnlockAllPerks", [logic] { logic->UnlockAllPerks(); });
    tab.Add("UpgradeAllPerks", {{"level"}}, [logic](int level) { logic->UpgradeAllPerks(level); });
    tab.Add("DeselectAllPerks", commands.DeselectAllPerks);

    // Quests and dialogs
    tab.Add("SetQuest", {{"id", ids.All(EntityType::Quest)}}, [&](int id) { commands.SetQuest(id); });
    tab.Add("GenerateAllQuests", commands.GenerateAllQuests);
    // The ids are the daily and weekly quests active when the getter runs, while the weeks are a
    // fixed list from 1 to 4.
    tab.Add("CompleteQuest", {{"id", ids.ActiveQuests()}, {"weekId", IdLists::Weeks}},
            [&](int id, int weekId) { commands.CompleteQuest(id, weekId, 0, false); });
    // The first list holds the quests' own ids, so the hero has to be picked separately.
    tab.Add("ActivateCareerQuest", {{"id", ids.AvailableCareerQuests()}, heroId},
            [&](int id, int hero) { commands.ActivateCareerQuest(id, hero); });
    // Lists every hero of the design; for one without a current career quest the logic does
    // nothing.
    tab.Add("CompleteCareerQuest", {heroId}, [logic](int hero) { logic->CompleteCareerQuest(hero); });
    tab.Add("CheckCareerQuestSpeakers", {{"id", ids.All(EntityType::CareerNode)}}, [&](int id) {
        Engine::Log::Error("Quest {0} hasSpeakers = {1}", IdLists::NameOf(id),
                           commands.CheckQuestSpeakers(id) ? "True" : "False");
    });
    tab.Add("ShowDialog", {{"id", ids.All(EntityType::Dialog)}},
            [&](int id) { PlayDialogHere(services, id); });
    // Takes the same way as ShowDialog, so it too throws outside the lobby or while a dialog is
    // shown.
    tab.Add("ShowTestDialog", [&] { PlayDialogHere(services, HardCodeIds::TestDialogId); });

    // Rewards
    tab.Add("ClaimAllRoadRewards", {{"roadId", ids.All(EntityType::Road)}},
            [&](int id) { commands.ClaimAllRoadReward(id); });
    // The same as RewardSequenceMulti with a count of 1.
    tab.Add("RewardSequence", {generatorId}, [&](int id) { ShowRewardSequence(services, id, 1); });
    tab.Add("RewardSequenceMulti", {generatorId, {"count"}},
            [&](int id, int count) { ShowRewardSequence(services, id, count); });
    // Runs the generator with false where ShowRewardSequence passes true, and starts no scenario
    // afterwards.
    tab.Add("RewardSilently", {generatorId, {"count"}},
            [&](int id, int count) { commands.RunRewardGenerator(id, count, false); });

    // Matches
    tab.Add("ConfigureNextMatch",
            {{"gameModeId", ids.All(EntityType::GameMode)},
             {"levelId", ids.All(EntityType::Level)},
             {"matchModifierId", ids.All(EntityType::MatchModifier)}},
            [&](int mode, int level, int modifier) { commands.ConfigureNextMatch(mode, level, modifier); });
    tab.Add("ToggleLoseStreakDefense", commands.ToggleLoseStreakDefense);
    tab.Add("EmulateMatch", [logic] { logic->EmulateMatch(); });
    // The logic returns without doing anything for a count of days that isn't above zero, or while
    // a backend replays the commands.
    tab.Add("EmulateRoutine", {{"daysCount"}, {"losesPerDayCount"}},
            [logic](int days, int losses) { logic->EmulateRoutine(days, losses); });

    // Time
    tab.Add("SkipPreSeason", commands.SkipPreSeason);
    // This line and the next two fill in one part of SkipTime and leave the others at 0: a count
    // of 3 here is 259200 seconds. All four share its range check and the reload.
    tab.Add("SkipDays", {{"count"}}, [logic](int count) { logic->SkipTime(count, 0, 0); });
    tab.Add("SkipHours", {{"count"}}, [logic](int count) { logic->SkipTime(0, count, 0); });
    tab.Add("SkipMinutes", {{"count"}}, [logic](int count) { logic->SkipTime(0, 0, count); });
    tab.Add("SkipTime", {{"days"}, {"hours"}, {"minutes"}},
            [logic](int days, int hours, int minutes) { logic->SkipTime(days, hours, minutes); });
    return tab;
}

} // namespace Quarvel
