// What the blocks of the result screen play: the way of the rating, the season tokens with their doublers,
// and how far the quests have come. They are made once, when the match's result is in the player's state
// already.
#pragma once

#include "design_data/runtime/results.h"
#include "presentation/models/quest_model.h"

namespace Quarvel {

class QuestsModel;

using MatchRewards = std::vector<MatchResult::Reward>;

int SumOf(const MatchRewards& rewards, int MatchResult::Reward::*part);

struct RatingViewModel {
    /// A stretch of the way that lies within one league.
    struct RatingChange {
        int From = 0, To = 0;
        const Design::League* CurrentLeague = nullptr;
        const Design::League* NextLeague = nullptr; ///< null in the highest
    };

    RatingViewModel() = default;
    /// Throws when the rating is, or was, below all leagues.
    RatingViewModel(const Design::LeaguesStatic& leagues, int ratingNow, MatchRewards rewards);

    MatchRewards Rewards;
    std::vector<RatingChange> RatingChanges; ///< one, or two when the league has changed
};

struct SeasonTokensViewModel {
    int Earned() const; ///< without the doublers
    int UsedDoublers() const;
    int InitialDoublers() const { return UsedDoublers() + RemainingDoublers; }

    MatchRewards Rewards;
    int RemainingDoublers = 0;
};

struct QuestProgressChange {
    QuestPtr Quest;
    std::int64_t From = 0, To = 0;

    /// For the log. Entities without a name there go by their ids.
    std::string ToString(const std::map<int, std::string>& techNames = {}) const;
};

struct QuestsProgressViewModel {
    QuestsProgressViewModel() = default;
    /// Keeps the active quests that the player may do, and that weren't full before the match.
    QuestsProgressViewModel(const SharedModelsHelper& helper, const QuestsModel& quests,
                            const std::vector<CounterValueChange>& changes);

    /// What can be claimed first, a squad's last, and then the largest share gained first; or the opposite.
    std::vector<QuestProgressChange> GetSortedChanges(bool isReversed) const;

    std::vector<QuestProgressChange> QuestProgressChanges;
    bool IsPractice = false; ///< its battle log isn't counted
};

} // namespace Quarvel
