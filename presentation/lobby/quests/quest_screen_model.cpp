/*
 * Works out what each hero's career card shows and pays out finished quests. A card holds either a
 * quest or the reason why there is none, found by testing the hero, his quests and the speakers of
 * the next dialog in turn. Claiming goes through one command, wrapped in whichever reward window
 * suits the reward.
 */
#include "presentation/lobby/quests/quest_screen_model.h"

#include "client/gui/gui_service.h"
#include "engine/core/log.h"
#include "foundation/logging/error_handler.h"
#include "presentation/lobby/dialogs/screen_info_dialog.h"
#include "presentation/models/dialogs_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/quests_model.h"
#include "presentation/models/road_view_model.h"

namespace Quarvel {

std::vector<CareerSlot> QuestScreenModel::GetCareerSlots() const {
    std::vector<CareerSlot> slots;
    for (const HeroModel* hero : Use<HeroesModel>().OrderedHeroes())
        slots.push_back(GetCareerSlotOrQuest(*hero));
    std::ranges::stable_sort(slots, {}, [](const CareerSlot& slot) {
        // False sorts before true, so a slot with a quest gives (false, state) and comes before
        // (true, state). Within each group the numeric order of the enum decides, so reordering
        // TaskClientState or HeroState reorders the cards. Equal slots keep the order of the
        // heroes.
        return std::pair(!slot.Quest, slot.Quest ? static_cast<int>(slot.Quest->State().Peek())
                                                 : static_cast<int>(slot.State));
    });
    return slots;
}

CareerSlot QuestScreenModel::GetCareerSlotOrQuest(const HeroModel& hero) const {
    using enum CareerSlot::HeroState;
    const auto& quests = Use<QuestsModel>();
    if (hero.Level.Peek() < 1) return {.HeroId = hero.Id, .State = HeroLocked};
    if (quests.AreAllCareerQuestsCompleted(hero.Id)) return {.HeroId = hero.Id, .State = AllCompleted};
    QuestPtr quest = quests.GetCurrentOrNextCareerQuest(hero.Id);
    // A quest that is merely Available isn't shown yet; the steps below find what it waits for.
    if (quest && quest->Data->State.Get() != QuestState::Available)
        return {.HeroId = hero.Id, .Quest = quest};

    int careerId = hero.CurrentCareerId.Peek();
    const auto* node = Use<Meta::ClientMetaFacade>().Static().QuestStatic.CareerCollection.Find(careerId);
    if (!node) {
        ErrorHandler::HandleError(
            ErrorHandler::Create(fmt::format("There is no careerQuestId={0} for heroId={1} in static data.",
                                             careerId, hero.Id)),
            "Default");
        // The error is reported, yet the hero keeps a card, so the rest of the list still appears.
        return {.HeroId = hero.Id, .State = AllCompleted};
    }
    // The first speaker still locked is the one named on the card, even if others are locked too.
    for (int speakerId : Use<DialogsModel>().GetDialog(node->DialogId).Speakers) {
        const HeroModel* speaker = Use<HeroesModel>().Get(speakerId); // not all who speak are heroes
        if (speaker && speaker->Level.Peek() < 1)
            return {.HeroId = hero.Id, .State = CompanionLocked, .LockedCompanionId = speakerId};
    }
    return {.HeroId = hero.Id, .State = WaitForDialog};
}

void QuestScreenModel::ClaimReward(int id, QuestType type, int additionalId) const {
    QuestPtr quest = Use<QuestsModel>().Get(id, type, additionalId);
    if (!quest || quest->State().Peek() != TaskClientState::ReadyToClaim) return;

    // Holds copies of the ids and nothing of the quest, since a reward window may call it after
    // this method has returned.
    auto complete = [&commands = Use<Meta::ClientMetaFacade>().Commands(), id, additionalId] {
        return commands.CompleteTasks(id, additionalId);
    };
    const Design::RewardDescription& reward = quest->Reward();
    if (reward.Type == RewardDescriptionType::RewardGeneratorLink) {
        Use<IRoadWindows>().ShowRewardSequence(reward.RewardGenerator, [complete] {
            auto result = complete();
            // A missing or empty result becomes nullopt, so the sequence never receives an empty
            // set of containers.
            return result && !result->IsEmpty() ? std::optional(result->Containers) : std::nullopt;
        });
    } else if (reward.Type == RewardDescriptionType::CosmeticsRewardDescription) {
        Use<IRoadWindows>().ShowRewardDialog(complete);
    } else {
        // Other rewards open no window from here; the command is sent at once.
        complete();
    }
}

void QuestScreenModel::Reload(int id) const {
    Engine::Log::Plain("Reload Quest {0}", id);
}

void QuestScreenModel::ShowInfoDialog() const {
    Use<GuiService>().Get<ScreenInfoDialogModel>().Show([](ScreenInfoDialogModel& dialog) {
        dialog.SetScreenType(ScreenInfoDialogModel::ScreenType::Quests);
    });
}

} // namespace Quarvel
