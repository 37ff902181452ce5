// Somebody who lives in the meta game without a screen: sensibly, to see how the design treats him, or at
// random, to see whether anything breaks.
#pragma once

#include "engine/random/random.h"
#include "tests/support/meta_account.h"

namespace Tests {

/// By what the next level of each still lacks; and the cards that lie with them meanwhile.
struct HeroesInWait {
    int ForCards = 0, ForCoins = 0, IdleCards = 0;
};

class SimulatedPlayer {
public:
    SimulatedPlayer(MetaAccount& account, int seed) : _account(account), _random(seed) {}

    /// Starts the program, plays, and after each match takes what is his and spends what he can. The clock
    /// ends a day later.
    void LiveOneDay(int matches = 5);
    /// Made up: he wins half of them, and does about what a bot does.
    ResultData PlayMatch();
    void Collect();
    void Spend();

    /// Any command of the table that the server can agree with, with ids that are right, wrong or repeated;
    /// or a match, a jump of the clock, a restart, a sending.
    void DoAnything();

    std::vector<int> OwnedHeroes() const;
    bool HasNegativeBalance() const;
    HeroesInWait CountHeroesInWait() const;

    int Days = 0, Matches = 0, Upgrades = 0;
    int DayOfFirstUpgrade = 0;
    std::vector<int> DayOfHero, MatchesBeforeHero; // by how many he had before
    int DayOfSeasonFinished = 0;                   // the first time; all days count from 1
    int DaysWithoutReward = 0;                     // from a road or a quest
    std::optional<int> MatchesBeforePerk, MatchesBeforeWardrobe;
    int MostIdleChips = 0;     // while he had no perk that they could raise
    int MostMatchesInVain = 0; // in a row without a reward from a road or a quest, from the fourth day on
    std::map<int, int> DaysOfQuest, DaysWithQuestDone; // the daily ones
    int Disagreements = 0;
    std::string FirstDisagreement;

private:
    void ClaimRoads();
    void ClaimQuests();
    void Shop();
    void RaiseHeroes();
    void ChoosePerks();
    bool CanPay(const Design::Price& price) const;
    void LookAtPerks();
    bool IsWantedByQuest(int heroId) const;
    void Check();
    int Pick(const std::vector<int>& ids) { return ids.at(_random.Next(static_cast<int>(ids.size()))); }
    Engine::JsonText RandomArgument(std::string_view command, std::string_view parameter);

    MetaAccount& _account;
    const Design::StaticData& _design = _account.Static.Data();
    Engine::Random::Generator _random;
    int _rewards = 0, _matchesInVain = 0;
};

} // namespace Tests
