/*
 * Works out what the reward blocks show. The rating's way is reckoned back from the present rating
 * and split where the league changes. The quests' changes are picked from the match's counter
 * changes, merged into one for each quest and rid of those that were full before. GetSortedChanges
 * orders a copy, so the model itself keeps the order in which the quests came.
 */
#include "presentation/match_end/result/reward_block_models.h"

#include "meta/mechanics/leagues.h"
#include "presentation/models/quests_model.h"

namespace Quarvel {

int SumOf(const MatchRewards& rewards, int MatchResult::Reward::*part) {
    int sum = 0;
    for (const MatchResult::Reward& reward : rewards)
        sum += reward.*part;
    return sum;
}

RatingViewModel::RatingViewModel(const Design::LeaguesStatic& leagues, int ratingNow, MatchRewards rewards)
    : Rewards(std::move(rewards)) {
    using namespace Meta::LeagueMechanic;
    // Used doublers count on top of the value: with 20 and 5 of them, a rating of 110 now was 85
    // before.
    int delta =
        SumOf(Rewards, &MatchResult::Reward::Value) + SumOf(Rewards, &MatchResult::Reward::UsedDoublers);
    int from = ratingNow - delta;
    const Design::League& before = FindLeagueByRating(leagues, from);
    const Design::League& after = FindLeagueByRating(leagues, ratingNow);
    if (&before != &after) {
        // The border belongs to the higher of the two leagues. If that one requires 100, a rise
        // from 85 to 110 gives 85 to 100 and 100 to 110, and a fall from 110 to 85 gives 110 to
        // 100 and 100 to 85. A leap over a whole league still makes two stretches.
        int threshold = (delta > 0 ? after : before).RequiredRating;
        RatingChanges.push_back({from, threshold, &before, FindNextLeagueByRating(leagues, from)});
        from = threshold;
    }
    RatingChanges.push_back({from, ratingNow, &after, FindNextLeagueByRating(leagues, ratingNow)});
}

int SeasonTokensViewModel::Earned() const {
    return SumOf(Rewards, &MatchResult::Reward::Value);
}

int SeasonTokensViewModel::UsedDoublers() const {
    return SumOf(Rewards, &MatchResult::Reward::UsedDoublers);
}

std::string QuestProgressChange::ToString(const std::map<int, std::string>& techNames) const {
    auto nameOf = [&](int id) { return techNames.contains(id) ? techNames.at(id) : std::to_string(id); };
    QuestType type = Quest->QuestStatic.Type;
    std::string text =
        fmt::format("Quest = {0}\nType = {1}\n", nameOf(Quest->QuestStatic.Id), Engine::EnumText(type));
    if (type == QuestType::Weekly) text += fmt::format("Week #{0}\n", Quest->AdditionalId);
    if (type == QuestType::Career) text += fmt::format("Hero = {0}\n", nameOf(Quest->AdditionalId));
    return text + fmt::format("From = {0}\nTo = {1}", From, To);
}

QuestsProgressViewModel::QuestsProgressViewModel(const SharedModelsHelper& helper, const QuestsModel& quests,
                                                 const std::vector<CounterValueChange>& changes) {
    int progressId = helper.Controllers.GetCounterId(CounterLabelType::QuestVisualProgress);
    for (const CounterValueChange& change : changes) {
        if (change.CounterId != progressId || change.Entity.Kind != EntityType::Quest) continue;
        QuestType type = helper.Static.QuestStatic.QuestCollection.at(change.Entity.Id).Type;
        QuestPtr quest = quests.Get(change.Entity.Id, type, change.AdditionalId);
        if (!quest || quest->IsWithheld() || quest->Data->State.Get() != QuestState::Active) continue;

        // A quest may have several changes, which become one that spans them all: 2 to 5 and 5 to
        // 9 give 2 to 9, in whatever order they come.
        auto known = std::ranges::find(QuestProgressChanges, quest, &QuestProgressChange::Quest);
        if (known == QuestProgressChanges.end())
            QuestProgressChanges.push_back({quest, change.From, change.To});
        else
            *known = {quest, std::min(known->From, change.From), std::max(known->To, change.To)};
    }
    // After the merge, since a later change can begin at the maximum. For a quest of 10, 4 to 10
    // and 10 to 12 have become 4 to 12, which stays.
    std::erase_if(QuestProgressChanges, [](const QuestProgressChange& change) {
        return change.Quest->MaxProgress <= double(change.From);
    });
}

std::vector<QuestProgressChange> QuestsProgressViewModel::GetSortedChanges(bool isReversed) const {
    // False sorts before true, hence the != for what should come first. The share is negative so
    // that the largest leads: 2 to 7 of 10 is -0.5 and comes before 0 to 2 of 10 with -0.2.
    auto rank = [](const QuestProgressChange& change) {
        const QuestModel& quest = *change.Quest;
        return std::tuple(quest.State().Peek() != TaskClientState::ReadyToClaim, quest.IsSquad(),
                          double(change.From - change.To) / quest.MaxProgress);
    };
    std::vector<QuestProgressChange> sorted = QuestProgressChanges;
    // Equal ranks keep their order both ways, so the reversed list need not be an exact mirror of
    // the other.
    std::ranges::stable_sort(
        sorted, [&](auto& a, auto& b) { return isReversed ? rank(b) < rank(a) : rank(a) < rank(b); });
    return sorted;
}

} // namespace Quarvel
