/*
 * Binds a hero's card to the models: portrait, equipped skin, states and level, and the optional
 * parts for cards and ectonium. SetData ends the subscriptions of the previous hero before it
 * makes the new ones, so the same card can be given another hero. After that, changes in the
 * models reach the card without another call.
 */
#include "presentation/lobby/heroes/hero_item_view.h"

#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

class HeroCardsProgressBarView final : public BaseElement {
public:
    void SetData(const HeroModel& hero) {
        Disposables.Dispose();
        const Observable<int>& cards = Use<PlayerModel>().GetCurrencyById(hero.Static.HeroCardsCurrency);
        // Either source redraws the whole bar, so both values are read afresh. Without a cards
        // price the maximum is 0.
        auto update = [this, &hero, &cards](const auto&) {
            const OptionalPrice& price = hero.UpgradeCardsPrice.Peek();
            _progressBar->SetMax(float(price ? price->Amount : 0)).SetCurrent(float(cards.Peek()));
        };
        Disposables += cards.Subscribe(update);
        Disposables += hero.UpgradeCardsPrice.SubscribeToChanges(update);
    }

private:
    Ref<ProgressBarComponent> _progressBar;
    FIELDS(HeroCardsProgressBarView, _progressBar);
};
REGISTER_CONTENT(HeroCardsProgressBarView);

class AddEctoniumButtonView final : public SceneComponent {
public:
    void SetData(const EctoniumUsageInfo& info) {
        _state->PlayState(info.CurrentState);
        // The useful amount is shown if there is one, otherwise all that the player has: 25 useful
        // of 40 gives 25, and 0 useful of 40 gives 40.
        for (const auto& label : _amountLabels)
            label->SetValue(info.UsefulAmount < 1 ? info.OverallAmount : info.UsefulAmount);
    }

private:
    std::vector<Ref<LocaleComponent>> _amountLabels;
    Ref<StateComponent> _state;
    FIELDS(AddEctoniumButtonView, _amountLabels, _state);
};
REGISTER_CONTENT(AddEctoniumButtonView);
REGISTER_CONTENT(HeroItemView);

void HeroItemView::SetData(int heroId) {
    Disposables.Dispose();
    SetId(heroId);
    // The id and the portrait are set even when HeroesModel does not know the hero; the parts
    // below then keep what they showed.
    TrySet(_content, heroId);
    const HeroModel* hero = Use<HeroesModel>().Get(heroId);
    if (hero == nullptr) return;
    Disposables += FollowEquipped(Use<CosmeticsModel>().GetCategory(CosmeticsType::HeroSkin, heroId), _skin);

    auto showState = [this](auto state) { TrySet(_state, state); };
    Disposables += hero->UnlockState.Subscribe(showState);
    Disposables += hero->UpgradeState.Subscribe(showState);
    Disposables += hero->Level.Subscribe([this](int level) { TrySet(_level, level); });
    if (_progressBar) _progressBar->SetData(*hero);
    if (_addEctoniumButtonView) {
        Disposables += hero->EctoniumInfo.Subscribe(
            [this](const EctoniumUsageInfo& info) { _addEctoniumButtonView->SetData(info); });
    }
}

} // namespace Quarvel
