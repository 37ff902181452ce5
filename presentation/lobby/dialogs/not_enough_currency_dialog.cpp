/*
 * Tells how much of a currency is missing and offers a way to get it. Init takes the currency and
 * the gap from a price, and the view picks its state from what can help: a hero's ectonium, the
 * shop or playing on. One key converts ectonium and closes the dialog; the other starts a scenario
 * that leads to the right room.
 */
#include "presentation/lobby/dialogs/not_enough_currency_dialog.h"

#include "client/gui/transition_service.h"
#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/lobby/navigation/lobby_scenarios.h"
#include "presentation/models/player_model.h"
#include "presentation/models/shop_model.h"

namespace Quarvel {

using namespace Engine;

class NotEnoughCurrencyDialog final : public BaseDialog<NotEnoughCurrencyDialogModel> {
public:
    void OnToStoreClick() { Model().GoToSource(); }
    void OnEctoniumClick() {
        Model().UseEctonium();
        Close();
    }

private:
    void OnIniting() override {
        _content->SetValue(Model().CurrencyId);
        _missing->SetValue(Model().Missing);
        // The order is a preference: a conversion that is possible now comes before the shop, and
        // "Earned" is left when neither helps.
        State().SetValue(Model().FilledHero() ? "Owned" : Model().IsSold() ? "Sold" : "Earned");
    }

    Ref<ContentComponent> _content;
    Ref<LocaleComponent> _missing;
    FIELDS_OF(NotEnoughCurrencyDialog, BaseView, _content, _missing);
    ACTIONS_OF(NotEnoughCurrencyDialog, BaseView, OnToStoreClick, OnEctoniumClick);
};
REGISTER_CONTENT(NotEnoughCurrencyDialog);
REGISTER_WINDOW(NotEnoughCurrencyDialogModel, "Gui/Dialogs/NotEnoughCurrencyDialog");

void NotEnoughCurrencyDialogModel::Init(const Design::Price& virtualPrice) {
    CurrencyId = virtualPrice.CurrencyId;
    // A price of 100 with a balance of 30 gives 70. The balance is read once, so the number
    // doesn't follow later changes.
    Missing = virtualPrice.Amount - Use<PlayerModel>().GetCurrencyById(CurrencyId).Peek();
}

bool NotEnoughCurrencyDialogModel::IsSold() const {
    return Use<ShopModel>().Sells(CurrencyId);
}

// Gives the first hero whose upgrade is paid in this currency and who has ectonium enough for it,
// or null. A hero without a card price is passed over.
const HeroModel* NotEnoughCurrencyDialogModel::FilledHero() const {
    for (const HeroModel* hero : Use<HeroesModel>().AllHeroes()) {
        const OptionalPrice& cards = hero->UpgradeCardsPrice.Peek();
        if (cards && cards->CurrencyId == CurrencyId &&
            hero->EctoniumInfo.Peek().CurrentState == EctoniumState::EnoughForUpgrade)
            return hero;
    }
    return nullptr;
}

void NotEnoughCurrencyDialogModel::UseEctonium() const {
    // Looked up again at the click, since the hero's state may have changed while the dialog was
    // open; with no hero left, nothing is sent.
    if (const HeroModel* hero = FilledHero())
        Use<Meta::ClientMetaFacade>().Commands().ConvertEctoniumToHeroCards(hero->Id);
}

void NotEnoughCurrencyDialogModel::GoToSource() const {
    // The currency id goes along by value, so the scenario doesn't depend on this model while it
    // runs.
    Use<TransitionService>().ExecuteAsync(ShowSourceOfCurrencyScenario(Services(), CurrencyId));
}

Task<> ShowSourceOfCurrencyScenario(DependencyManager& services, int currencyId) {
    const bool isSold = services.Resolve<ShopModel>().Sells(currencyId);
    const ILobbySceneModel* lobby = FindLobby(services);
    const bool isInSeason =
        lobby && lobby->CurrentRoom.Peek() == services.Resolve<ShipModel>().IdOf(RoomType::SeasonPass);
    // A currency that isn't sold leads to the season pass, or to the rating if the player is in
    // the season pass already, so that the key always leads somewhere else. Without a lobby it is
    // the season pass.
    const RoomType room = isSold ? RoomType::Shop : isInSeason ? RoomType::Rating : RoomType::SeasonPass;
    co_await ShowRoomIgnoreStackScenario(services, room, {.ContainerIndex = isSold ? currencyId : 0});
    // Waits for the room to be shown, so that the message appears over it.
    if (!isSold) ShowAdvice(services.Resolve<GuiService>(), AdviceDialogModel::MessageType::NotForSale);
}

} // namespace Quarvel
