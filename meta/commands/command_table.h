// Every command, once: its module, its result, its name and its parameters. The client's typed calls, the
// server's replay and the cheat panel all follow from these lines. The name and the order of the parameters
// are what is queued and sent.
#pragma once

#include "design_data/records/lobby.h"
#include "design_data/runtime/results.h"
#include "foundation/contracts/match_types.h"

// clang-format off
#define META_PLAYER_COMMANDS(COMMAND)                                                                        \
    COMMAND(MatchModule, MatchResult, ApplyLocalMatchResult, bool isWon, int levelPresetId,                  \
            MatchModifierType modifierType, const std::string& mvpId, const std::vector<int>& pickHeroes)    \
    COMMAND(MatchModule, MatchResult, ApplyNetworkMatchResult, bool receivedInLobby)                         \
    COMMAND(MatchModule, void, SetLastPlayedHero, int heroId)                                                \
    COMMAND(CosmeticsModule, void, BuyCosmeticsItem, int itemId)                                             \
    COMMAND(CosmeticsModule, void, EquipCosmeticsItem, int itemId)                                           \
    COMMAND(HeroesModule, void, BuyHeroUpgrade, int heroId)                                                  \
    COMMAND(HeroesModule, void, ConvertEctoniumToHeroCards, int heroId)                                      \
    COMMAND(PerksModule, void, BuyPerkSlotUpgrade, int heroId, int perkSlotId)                               \
    COMMAND(PerksModule, void, SelectPerk, int perkId)                                                       \
    COMMAND(PlayerModule, RewardCommandResult, BuyPremiumProduct, int productIndex)                          \
    COMMAND(PlayerModule, void, ChangeName, const std::string& newName)                                      \
    COMMAND(SocialNetworksModule, void, ClaimJoinReward, int socialNetworkId)                                \
    COMMAND(ShopModule, RewardCommandResult, BuyProduct, int categoryId, int productId)                      \
    COMMAND(ShipModule, void, MoveElement, int roomId, int itemId, VectorData newPosition)                   \
    COMMAND(ShipModule, void, OpenRoom, int roomId)                                                          \
    COMMAND(ShipModule, void, RemoveElement, int itemId)                                                     \
    COMMAND(RoadsModule, std::optional<RewardCommandResult>, ClaimNextReward, int roadId, bool isPremium)    \
    COMMAND(RoadsModule, void, UnlockCurrentLevel, int roadId)                                               \
    COMMAND(QuestModule, RewardCommandResult, CompleteTasks, int id, int additionalId)                       \
    COMMAND(QuestModule, void, GenerateCareerQuest, int heroId)                                              \
    COMMAND(QuestModule, void, SetCareerQuestActive, int heroId, int questId)                                \
    COMMAND(DeltaPurposesModule, void, SetPurposeShown, int purposeId)                                       \
    COMMAND(TutorialModule, void, CompleteTutorial, int tutorialId)                                          \
    COMMAND(TutorialModule, void, ExecuteImpactTutorial, int tutorialSlideId)                                \
    COMMAND(TutorialModule, void, StartTutorial, int tutorialId)                                             \
    COMMAND(FriendsModule, bool, SendInviteRequest, const std::string& playerId)                             \
    COMMAND(FriendsModule, void, SendInviteResponse, const std::string& playerId, bool success)              \
    COMMAND(FriendsModule, void, SendRemoveFriend, const std::string& playerId)                              \
    COMMAND(StartSessionModule, void, StartSession)                                                          \
    COMMAND(TimeModule, void, ExecuteTimeRefresh, int refreshableId)

// What other players cause.
#define META_REMOTE_COMMANDS(COMMAND)                                                                        \
    COMMAND(FriendsModule, void, ReceiveInviteRequest, int serverCommandId, const std::string& playerId)     \
    COMMAND(FriendsModule, void, ReceiveInviteResponse, int serverCommandId, const std::string& playerId,    \
            bool success)                                                                                    \
    COMMAND(FriendsModule, void, ReceiveRemoveFriend, int serverCommandId, const std::string& playerId)

// A backend may refuse these, and the technical ones.
#define META_CHEAT_COMMANDS(COMMAND)                                                                         \
    COMMAND(CheatModule, void, ActivateCareerQuest, int id, int heroId)                                      \
    COMMAND(CheatModule, void, AddCounter, int counterId, int amount)                                        \
    COMMAND(CheatModule, void, AddCurrency, int currencyId, int amount)                                      \
    COMMAND(CheatModule, bool, CheckQuestSpeakers, int careerNode)                                           \
    COMMAND(CheatModule, void, ClaimAllRoadReward, int roadId)                                               \
    COMMAND(CheatModule, std::optional<RewardCommandResult>, ClaimNextRoadReward, int roadId,                \
            bool isPremium)                                                                                  \
    COMMAND(CheatModule, void, ClearAllCosmetics)                                                            \
    COMMAND(CheatModule, void, CompleteQuest, int id, int weekId, int heroId, bool autocomplete)             \
    COMMAND(CheatModule, void, ConfigureNextMatch, int gameModeId, int levelId, int matchModifierId)         \
    COMMAND(CheatModule, void, DeselectAllPerks)                                                             \
    COMMAND(CheatModule, void, EmulateDailyQuestProgress, int id, int weekId, int heroId)                    \
    COMMAND(CheatModule, void, EquipCosmeticsItemCheat, int cosmeticsId)                                     \
    COMMAND(CheatModule, void, GenerateAllQuests)                                                            \
    COMMAND(CheatModule, void, IgnoreLoseStreakDefense)                                                      \
    COMMAND(CheatModule, void, MoveLeftTime, int time)                                                       \
    COMMAND(CheatModule, void, Playtest)                                                                     \
    COMMAND(CheatModule, void, RefreshQuest, int id, int weekId, int heroId)                                 \
    COMMAND(CheatModule, void, RegenerateDailyDeals)                                                         \
    COMMAND(CheatModule, void, ResetRoad, int roadId)                                                        \
    COMMAND(CheatModule, RewardCommandResult, RunRewardGenerator, int rewardGeneratorId, int count,          \
            bool merge)                                                                                      \
    COMMAND(CheatModule, void, RunStartCheat)                                                                \
    COMMAND(CheatModule, void, SetCounter, int counterId, int amount)                                        \
    COMMAND(CheatModule, void, SetQuest, int id)                                                             \
    COMMAND(CheatModule, void, SkipCheatTutorial, int skipBlockIndex)                                        \
    COMMAND(CheatModule, void, SkipPreSeason)                                                                \
    COMMAND(CheatModule, void, TestSendEvent)                                                                \
    COMMAND(CheatModule, void, ToggleLoseStreakDefense)                                                      \
    COMMAND(CheatModule, void, UnlockCosmeticsItemCheat, int cosmeticsId)                                    \
    COMMAND(CheatModule, void, UnlockHero, int heroId)                                                       \
    COMMAND(CheatModule, void, UnlockPerk, int perkId)                                                       \
    COMMAND(CheatModule, void, UpgradeHeroToLevel, int heroId, int level)                                    \
    COMMAND(CheatModule, void, UpgradePerkSlotToLevel, int heroId, int perkSlotId, int level)                \
    COMMAND(CheatModule, void, UseLimit, int limitId, int value)                                             \
    COMMAND(CheatModule, void, WithdrawCurrency, int currencyId, int amount)

// A row gives the module, the result, the name and then the parameters, which may be absent, as in
// ClearAccount. The macro passed as COMMAND decides what becomes of it: LogicError turns into a
// function declaration below, and into a table row with the text "bool onlyServer" in the
// dispatcher. The result has to be a single macro argument, so a type with a bare comma, such as a
// map of two types, would be split and shift the name. Commas among the parameters do no harm,
// since they are gathered again as variable arguments.
#define META_TECH_COMMANDS(COMMAND)                                                                          \
    COMMAND(TechModule, void, ChangeError)                                                                   \
    COMMAND(TechModule, void, ClearAccount)                                                                  \
    COMMAND(TechModule, void, ExecuteCheatImpact)                                                            \
    COMMAND(TechModule, void, LogicError, bool onlyServer)
// clang-format on

namespace Quarvel::Meta {

// The declaration is enough here, because the commands take Mechanics by reference. Code that only
// declares or lists commands therefore needn't include the mechanics, while a source file that
// defines a command and uses its members must.
struct Mechanics;

// What a command does is a function of its module, which fails by throwing.
#define META_DECLARE(Module, Result, Name, ...)                                                              \
    namespace Module {                                                                                       \
    Result Name(Mechanics& meta __VA_OPT__(, ) __VA_ARGS__);                                                 \
    }
// Each row reopens its module's namespace and declares one function there. StartSession becomes a
// function of meta alone, and SetLastPlayedHero one of meta and int heroId; the comma after meta
// appears only if parameters follow. A definition has to match its row exactly: with other
// parameter types it would be a separate overload, and the declared function would be missing at
// link time. Within a module a name may stand only once, since the dispatcher passes the function
// by its bare name and couldn't choose between overloads.
META_PLAYER_COMMANDS(META_DECLARE)
META_REMOTE_COMMANDS(META_DECLARE)
META_CHEAT_COMMANDS(META_DECLARE)
META_TECH_COMMANDS(META_DECLARE)
// No command, since nothing here checks that the store was paid.
META_DECLARE(ShopModule, RewardCommandResult, BuyRealProduct, int categoryId, int productId)
#undef META_DECLARE

} // namespace Quarvel::Meta
