/*
 * Shows one hero and leads from him to his abilities, his story and his customization. HeroId ties
 * it together: SetData, Browse and the customization screen set it, and the view answers in
 * ShowHero, which drops the last hero's subscriptions and makes new ones. The view's actions pass
 * through to the model, which sends the commands. An upgrade is wrapped in the visual controller's
 * PreInit and Play, so that the old figures stay up until the show lets them go.
 */
#include "presentation/lobby/heroes/hero_info_screen.h"

#include "client/gui/gui_service.h"
#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/lists/container_component.h"
#include "engine/core/log.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/common/wrap_around.h"
#include "presentation/lobby/customization/hero_customization_screen.h"
#include "presentation/lobby/heroes/ability_info_dialog.h"
#include "presentation/lobby/heroes/ability_item_view.h"
#include "presentation/lobby/heroes/hero_item_view.h"
#include "presentation/lobby/heroes/hero_story_dialog.h"
#include "presentation/lobby/heroes/upgrade_visuals.h"

namespace Quarvel {

using namespace Engine;

// The list must be filled before Browse is used, as that steps through it from the current HeroId.
void HeroInfoScreenModel::SetData(int heroId) {
    _all = Use<HeroesModel>().AllOrderedHeroIds();
    HeroId.Set(heroId);
}

void HeroInfoScreenModel::Browse(int steps) {
    // While the overlay is set the steps belong to the dialog, and HeroId stays as it is.
    if (AbilityInfoDialogModel* dialog = AbilityInfoOverlay.Peek()) return dialog->MakeOffset(steps);
    HeroId.Set(Neighbour(_all, HeroId.Peek(), steps));
}

void HeroInfoScreenModel::UpgradeHero() const {
    Use<Meta::ClientMetaFacade>().Commands().BuyHeroUpgrade(HeroId.Peek());
}

// The state is read before the command goes out, so the caller learns why something was or was not
// done, not what came of it. Two states send the command, Unavailable passes in silence, and the
// others are logged.
EctoniumState HeroInfoScreenModel::AddEctonium() const {
    EctoniumState state = Use<HeroesModel>().Get(HeroId.Peek())->EctoniumInfo.Peek().CurrentState;
    if (state == EctoniumState::NotEnoughForUpgrade || state == EctoniumState::EnoughForUpgrade)
        Use<Meta::ClientMetaFacade>().Commands().ConvertEctoniumToHeroCards(HeroId.Peek());
    else if (state != EctoniumState::Unavailable)
        Log::Plain("ADD ECTONIUM NOT AVAILABLE. CAUSE: {0}", EnumText(state));
    return state;
}

// Runs as long as the dialog does. The overlay is set after Init, so that whoever follows it finds
// a dialog that has its hero and index. It is cleared once closing starts, before the rest of the
// closing is awaited: from then on Next and Last step through the heroes again.
Task<> HeroInfoScreenModel::KeepAbilityInfo(int index) {
    auto& gui = Use<GuiService>();
    auto dialog = gui.Get<AbilityInfoDialogModel>();
    if (!dialog) co_return;
    dialog.Model().Init(HeroId, index);
    AbilityInfoOverlay.Set(&dialog.Model());
    Task<> shown = gui.WaitWindowCloseStart(dialog);
    co_await shown.Result().End();
    AbilityInfoOverlay.Set(nullptr);
    co_await shown;
}

void HeroInfoScreenModel::ShowHeroStoryDialog() const {
    Use<GuiService>().Get<HeroStoryDialogModel>().Show(
        [&](HeroStoryDialogModel& story) { story.HeroId = HeroId.Peek(); });
}

void HeroInfoScreenModel::ShowCustomizationScreen() {
    auto screen = Use<GuiService>().Get<HeroCustomizationScreenModel>();
    if (!screen) return;
    screen.Model().SetData(HeroId.Peek());
    // Keeps HeroId in step with the hero chosen over there. A further call replaces the earlier
    // subscription.
    _followingCustomization = std::make_shared<Subscription>(
        screen.Model().CurrentContext().Subscribe([this](int heroId) { HeroId.Set(heroId); }));
    // The weak pointer lets the callback outlive this model: if the subscription is already gone,
    // closing does nothing. A strong one would keep it alive, together with the this that its
    // handler has captured.
    screen.SetCloseCallback([following = std::weak_ptr(_followingCustomization)] {
        if (auto subscription = following.lock()) subscription->reset();
    });
    screen.Show();
}

void HeroInfoScreenModel::Dispose() {
    BaseSceneWindowModel::Dispose();
    // KeepAbilityInfo may not have reached its own clearing, and the pointer must not outlast the
    // dialog.
    AbilityInfoOverlay.Set(nullptr);
}

class HeroInfoScreen final : public BaseWindow<HeroInfoScreenModel> {
public:
    void Next() { Model().Next(); }
    void Last() { Model().Last(); }
    void ShowAbilityInfoDialog(int index) { Model().ShowAbilityInfoDialog(index); }
    void ShowHeroStoryDialog() { Model().ShowHeroStoryDialog(); }
    void AddEctonium() { Model().AddEctonium(); }
    void OnCustomizationClick() { Model().ShowCustomizationScreen(); }

private:
    void OnIniting() override {
        Use<AlertService>()
            .CreateView(RoomType::Heroes, Model().HeroId.Peek(), AlertType::NewContainer, "entity")
            .Clear(true);
        Disposables += Model().HeroId.Subscribe([this](int heroId) { ShowHero(heroId); });
        Disposables += Model().AbilityInfoOverlay.Subscribe([this](const AbilityInfoDialogModel* dialog) {
            _state->SetValue(dialog ? "Overlay" : "NotOverlay");
        });
    }
    void OnDisposing() override { _disposable.Dispose(); }

    // Init comes first, to end a show still running for the last hero before the contents change.
    // An unknown id leaves the old contents in place, but without subscriptions.
    void ShowHero(int heroId) {
        _heroUpgradeVisualController->Init();
        _disposable.Dispose();
        const HeroModel* hero = Use<HeroesModel>().Get(heroId);
        if (hero == nullptr) return;
        _heroItem->SetData(heroId);
        _heroStatsView->SetData(heroId);
        _state->PlayState("ClearRotate");

        // The argument is ignored: both prices are shown together, so a change of either reads the
        // two of them.
        auto showPrice = [this, hero](const OptionalPrice&) {
            _price->SetData(hero->UpgradePrice.Peek(), hero->UpgradeCardsPrice.Peek(), [this] { Upgrade(); });
        };
        _disposable += hero->UpgradePrice.Subscribe(showPrice);
        // Only changes matter here, because the subscription above has already shown both prices.
        _disposable += hero->UpgradeCardsPrice.SubscribeToChanges(showPrice);
        _disposable +=
            hero->UnlockState.Subscribe([this](HeroUnlockState state) { _state->SetValue(state); });
        _disposable += hero->UpgradeState.Subscribe([this, hero](HeroUpgradeState state) {
            _state->SetValue(state);
            AbilityItemView::FillList(*_abilityButtonsContainer, *hero);
            _heroUpgradeVisualController->SetUpgradeState(state);
        });
        ShowWardrobe(heroId);
    }

    // Default items count neither as owned nor towards the maximum. With 5 items, one of them
    // default and 2 of the others unlocked, the bar stands at 2 of 4. The figures are read once
    // for each ShowHero.
    void ShowWardrobe(int heroId) {
        std::vector<const CosmeticsItemModel*> items = Use<CosmeticsModel>().GetItems(heroId);
        std::erase_if(items, [](const CosmeticsItemModel* item) { return item->IsDefault; });
        auto owned = std::ranges::count_if(items, [](const auto* item) { return item->IsUnlocked->Peek(); });
        _cosmeticsProgressBar->SetMax(float(items.size())).SetCurrent(float(owned));
    }

    // PreInit must come before the command: it holds back the old figures and notes which
    // abilities are about to grow, and neither can be told once the upgrade has taken effect.
    void Upgrade() {
        _heroUpgradeVisualController->PreInit();
        Model().UpgradeHero();
        _heroUpgradeVisualController->Play();
    }

    Ref<HeroItemView> _heroItem;
    Ref<HeroStatsView> _heroStatsView;
    Ref<PriceComponent> _price;
    Ref<ContainerComponent> _abilityButtonsContainer;
    Ref<StateComponent> _state;
    Ref<HeroUpgradeVisualController> _heroUpgradeVisualController;
    Ref<ProgressBarComponent> _cosmeticsProgressBar;
    FIELDS_OF(HeroInfoScreen, BaseView, _heroItem, _heroStatsView, _price, _abilityButtonsContainer, _state,
              _heroUpgradeVisualController, _cosmeticsProgressBar);
    ACTIONS_OF(HeroInfoScreen, BaseView, Next, Last, ShowAbilityInfoDialog, ShowHeroStoryDialog, AddEctonium,
               OnCustomizationClick);

    DisposableList _disposable; ///< for the hero who is shown
};
REGISTER_CONTENT(HeroInfoScreen);
REGISTER_WINDOW(HeroInfoScreenModel, "Gui/Screens/HeroInfoScreen");

} // namespace Quarvel
