/*
 * Three kinds of box for the reward screen, each reached through ILootBoxComponent, as their
 * SetData overrides are private. Two follow the model's current reward and show one trait of it,
 * rarity or type. The third follows the state of the sequence and holds back input while the box
 * opens.
 */
#include "presentation/lobby/rewards/loot_boxes.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"
#include "presentation/lobby/rewards/reward_sequence_model.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/perks_model.h"

namespace Quarvel {

using namespace Engine;

/// Shows the rarity of each cosmetics item.
class CosmeticsLootBoxComponent final : public BaseElement, public ILootBoxComponent {
    void SetData(RewardSequenceScreenModel& model, StateComponent&) override {
        // Drops the subscription of an earlier call, so that a box given a new model doesn't go on
        // listening to the old one.
        Disposables.Dispose();
        Disposables += model.RewardData.Subscribe([this](const RewardSequenceData& data) {
            const auto* reward = data.OriginalReward.As<CosmeticsRewardResult>();
            // A reward of another kind, or an item the model doesn't know, leaves the rarity as it
            // was.
            if (const auto* item = reward ? Use<CosmeticsModel>().Get(reward->CosmeticsItemId) : nullptr)
                _rarityContent->SetValue(item->Rarity.Id);
        });
    }

    Ref<ContentComponent> _rarityContent;
    FIELDS(CosmeticsLootBoxComponent, _rarityContent);
};
REGISTER_CONTENT(CosmeticsLootBoxComponent);

/// Shows the type of each perk.
class PerkLootBoxComponent final : public BaseElement, public ILootBoxComponent {
    void SetData(RewardSequenceScreenModel& model, StateComponent&) override {
        Disposables.Dispose();
        Disposables += model.RewardData.Subscribe([this](const RewardSequenceData& data) {
            // Rewards that aren't perks are passed over, and the state stays as it is.
            if (const auto* reward = data.OriginalReward.As<PerkRewardResult>())
                _state->SetValue(Use<PerksModel>().AllPerks().at(reward->PerkId)->Static.Type);
        });
    }

    Ref<StateComponent> _state;
    FIELDS(PerkLootBoxComponent, _state);
};
REGISTER_CONTENT(PerkLootBoxComponent);

/// Where no summary follows, the opening can't be hurried: a quick second tap would throw the one reward away
/// unseen.
class SimpleLootBoxComponent final : public BaseElement, public ILootBoxComponent {
    void SetData(RewardSequenceScreenModel& model, StateComponent& screenState) override {
        model.ForceShowRewardsCount();
        // The model is captured by reference and must outlive this subscription. The screen's
        // state is held as a Ref, which can be tested later.
        Disposables +=
            model.State.Subscribe([this, &model, screen = Ref(&screenState)](RewardSequenceState state) {
                // The pause is started on the model, not on the box.
                if (state == RewardSequenceState::Opening && !model.HasResultsToShow())
                    model.Start(PauseInput(screen, _enableInputDelay));
            });
    }

    // Static, with all it needs passed in, so that nothing of the box is read after the wait.
    static Task<> PauseInput(Ref<StateComponent> screen, float seconds) {
        screen->PlayState("DisableInput");
        co_await MainLoop().After(seconds);
        // The screen may have been destroyed during the wait, and then there is no input to give
        // back.
        if (!screen) co_return;
        screen->PlayState("EnableInput");
        screen->PlayState("ShowTapToContinue");
    }

    // In seconds.
    float _enableInputDelay = 0;
    FIELDS(SimpleLootBoxComponent, _enableInputDelay);
};
REGISTER_CONTENT(SimpleLootBoxComponent);

} // namespace Quarvel
