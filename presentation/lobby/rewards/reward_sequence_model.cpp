/*
 * Drives the opening of a box as a chain of states, on which HandleTap moves one step at a time.
 * SetData stores the rewards, sorts them into the two summary lists and goes back to
 * PrepareToOpen. ShownRewardsCount is the cursor that the rest shares: it is the index of the next
 * reward, and what remains or is unseen is counted from it. The screen follows through the
 * properties and asks for counts and lists in its answers, so these are changed before a property
 * notifies.
 */
#include "presentation/lobby/rewards/reward_sequence_model.h"

#include "client/gui/transition_service.h"
#include "engine/core/log.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/ship/dialog_scenarios.h"
#include "presentation/models/cosmetics_model.h"

namespace Quarvel {

using namespace Engine;

void RewardSequenceScreenModel::SetData(int rewardGeneratorId, std::vector<RewardSequenceData> rewards) {
    _forceShowRewardsCount = false;
    ShownRewardsCount = 0;
    _allRewards = std::move(rewards);
    RewardsToShow.clear();
    CurrenciesToShow.clear();
    // Needs _allRewards in full, as its size decides whether some kinds are listed at all.
    for (const RewardSequenceData& reward : _allRewards)
        TryAddRewardToShowList(reward);

    RewardId.Set(rewardGeneratorId);
    // Before RewardData, because the screen holds a reward back only while the state is
    // PrepareToOpen; in the other order a reused screen could reveal the first one. The lists are
    // filled by now, since the screen asks ShowRewardsCount in answer.
    State.SetAndNotify(RewardSequenceState::PrepareToOpen);
    RewardData.SetAndNotify(RewardAt(0));
    NextRewardData.Set(RewardAt(1));
    ContainsSpecialReward.Set(std::ranges::any_of(_allRewards, &RewardSequenceData::IsSpecial));
}

RewardSequenceData RewardSequenceScreenModel::RewardAt(std::size_t index) const {
    return index < _allRewards.size() ? _allRewards[index] : RewardSequenceData();
}

std::vector<RewardItemView::Data> RewardSequenceScreenModel::NewHeroes() const {
    std::vector<RewardItemView::Data> heroes;
    for (const RewardSequenceData& reward : _allRewards) {
        if (reward.OriginalReward.State == RewardItemView::State::Hero && !reward.IsDuplicate())
            heroes.push_back(reward.OriginalReward);
    }
    return heroes;
}

std::vector<RewardSequenceData> RewardSequenceScreenModel::UnseenRewards() const {
    return {_allRewards.begin() + ShownRewardsCount, _allRewards.end()};
}

void RewardSequenceScreenModel::TryAddRewardToShowList(const RewardSequenceData& reward) {
    bool isOneOfSeveral = _allRewards.size() >= 2;
    // A duplicate that became currency is listed by that currency and not by the item. If it is
    // the only reward, neither is listed and no summary follows.
    if (reward.ReplacementReward.As<CurrencyRewardResult>()) {
        if (isOneOfSeveral) AddCompensation(reward.ReplacementReward);
        return;
    }
    using enum RewardItemView::State;
    const RewardItemView::Data& original = reward.OriginalReward;
    switch (original.State) {
    case HeroCards:
        return RewardsToShow.push_back(original);
    case Currency:
    case SpecialCurrency:
        return CurrenciesToShow.push_back(original);
    // Heroes are left to NewHeroes and don't count for HasResultsToShow, so a box of new heroes
    // alone has no summary.
    case Hero:
    case Empty:
        return;
    case Perk:
    case Avatar:
    case Background:
    case HeroSkin:
    case VictoryPose:
    case HeroWeaponSkin:
        if (isOneOfSeveral) RewardsToShow.push_back(original);
        return;
    default:
        Log::Error("{0} reward type is unsupported.", EnumText(original.State));
    }
}

void RewardSequenceScreenModel::AddCompensation(const RewardItemView::Data& replacement) {
    auto [currencyId, amount] = *replacement.As<CurrencyRewardResult>();
    // Compensation joins a card of the same currency: 100 listed and 50 more become one card of
    // 150, not marked special.
    for (RewardItemView::Data& listed : CurrenciesToShow) {
        const auto* earlier = listed.As<CurrencyRewardResult>();
        if (!earlier || earlier->CurrencyId != currencyId) continue;
        listed = {listed.State, CurrencyRewardResult{currencyId, earlier->Amount + amount}, false};
        return;
    }
    CurrenciesToShow.push_back(replacement);
}

void RewardSequenceScreenModel::HandleTap() {
    using enum RewardSequenceState;
    if (State.Peek() == Closed) return; // the screen still fades out
    if (State.Peek() == Result) {
        // Not left to the view, which hears of it later when this call comes out of its own answer to Result:
        // the dialog must find the room's screen on top.
        State.Set(Closed);
        Close();
        TryShowNewHeroDialog();
    } else if (State.Peek() == PrepareToOpen) {
        State.Set(Opening);
    } else if (RemainingRewardsCount() > 0) {
        // The count goes up before the properties notify, so the screen reads what is left after
        // this reward. The third of three leaves 0, and the next tap leads to Result.
        RewardSequenceData reward = RewardAt(ShownRewardsCount++);
        RewardData.SetAndNotify(reward);
        NextRewardData.SetAndNotify(RewardAt(ShownRewardsCount));
        // Two originals in a row leave the value as it is, and the screen must still react to the
        // second.
        State.SetAndNotify(reward.IsDuplicate() ? RewardDuplicate : RewardOriginal);
    } else {
        State.Set(Result);
    }
}

void RewardSequenceScreenModel::SkipToEnd() {
    if (RemainingRewardsCount() > 0) {
        // With five rewards and one seen, the count jumps to 4, HandleTap shows the last and makes
        // it 5, and the next HandleTap opens the summary. The state must be past PrepareToOpen,
        // where a tap only starts the opening.
        ShownRewardsCount = static_cast<int>(_allRewards.size()) - 1;
        HandleTap();
        if (!HasResultsToShow()) return;
    }
    HandleTap();
}

// Only a new hero who came out last gets a dialog, that of the first node in his career list. If
// the list is missing or empty, this is logged and none starts.
void RewardSequenceScreenModel::TryShowNewHeroDialog() {
    const RewardSequenceData& last = RewardData.Peek();
    if (last.OriginalReward.State != RewardItemView::State::Hero || last.IsDuplicate()) return;
    const auto* hero = last.OriginalReward.As<HeroRewardResult>();
    if (hero == nullptr)
        return Log::Error("Invalid reward. Set reward type={0}, Real reward type = {1}", "Hero",
                          last.OriginalReward.Reward ? ToString(*last.OriginalReward.Reward) : "null");

    const Design::StaticData& design = Use<Meta::ClientMetaFacade>().Static();
    const auto& lists = design.CountersStatic.ConstantEntityListCollection;
    int careerId = design.HeroesStatic.HeroCollection.at(hero->HeroId).CareerQuests;
    if (!lists.contains(careerId))
        return Log::Error("Hero with id={0} career quests list is null.", hero->HeroId);
    const std::vector<int>& nodes = lists.at(careerId).Value->Entities;
    if (nodes.empty()) return Log::Error("Hero with id={0} has empty career quests list.", hero->HeroId);

    const Design::CareerNode& node = design.QuestStatic.CareerCollection.at(nodes.front());
    const ILobbySceneModel* lobby = FindLobby(Services());
    if (lobby == nullptr) return;
    DialogOptions play{.Career = CareerStep{hero->HeroId, node.QuestId}, .RemoveSpeakers = true};
    Use<TransitionService>().ExecuteAsync(
        PrepareDialogEnvironmentScenario(Services(), node.DialogId, lobby->CurrentRoom.Peek(), play));
}

void RewardSequenceScreenModel::EquipCosmeticsItem() {
    const auto* reward = RewardData.Peek().OriginalReward.As<CosmeticsRewardResult>();
    if (reward == nullptr) throw std::invalid_argument("Non cosmetics rewards can not be equipped here.");
    if (RewardData.Peek().IsDuplicate())
        throw std::invalid_argument("Cosmetic reward can not be equipped when replacement exists.");

    Use<Meta::ClientMetaFacade>().Commands().EquipCosmeticsItem(reward->CosmeticsItemId);
    // The alert is cleared only after the command, and only for an item that the model knows.
    if (const CosmeticsItemModel* item = Use<CosmeticsModel>().Get(reward->CosmeticsItemId))
        Use<AlertService>().CreateView(item->AlertPath()).Clear(true);
}

} // namespace Quarvel
