// The widgets that show the player himself: his card, his name, his rating and all that he owns.
#include <fmt/ranges.h>

#include "client/gui/gui_service.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/texts/locale_component.h"
#include "presentation/lobby/account/change_name_dialog.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/lobby/player_card/player_card_view.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

// The card view follows the local player by itself, while avatar and background come from the
// equipped cosmetics. Both go through FollowEquipped, which differs only in the category and the
// setter.
class PlayerCardWidget final : public BaseWidget {
public:
    void OnClick() {
        // Where no lobby is found the tap does nothing.
        if (auto* lobby = FindLobby(Services()))
            lobby->ShowRoom(_roomLink->EntityId(), {.ContainerIndex = 1, .ShowForce = true});
    }

private:
    void OnIniting() override {
        Disposables += _cardView->FollowLocalPlayer();
        FollowEquipped(CosmeticsType::ProfileAvatar, &PlayerCardView::SetAvatar);
        FollowEquipped(CosmeticsType::ProfileCardBackground, &PlayerCardView::SetBackground);
    }

    // The setter comes as a pointer to a member of PlayerCardView, so another cosmetic part needs
    // only one more call with its own category and setter.
    void FollowEquipped(CosmeticsType kind, void (PlayerCardView::*show)(int)) {
        const CosmeticsCategoryModel* category = Use<CosmeticsModel>().GetCategory(kind, 0);
        // Without such a category nothing is subscribed, and that part of the card is left as it
        // is.
        if (category == nullptr) return;
        Disposables += category->EquippedItem.Subscribe([this, show](const CosmeticsItemModel* item) {
            // With nothing equipped the card keeps what it showed last.
            if (item) (*_cardView.*show)(item->Id);
        });
    }

    Ref<PlayerCardView> _cardView;
    Ref<LinkIdComponent> _roomLink;
    FIELDS(PlayerCardWidget, _cardView, _roomLink);
    ACTIONS(PlayerCardWidget, OnClick);
};
REGISTER_CONTENT(PlayerCardWidget);

/// Shows the hero whom the player played last.
class UsualHeroWidget final : public BaseWidget {
    // The hero is read once per init and not followed, so a later change shows only when the
    // widget is set up again.
    void OnIniting() override { _figure->SetValue(UsualHero(Services())); }

    Ref<ContentComponent> _figure;
    FIELDS(UsualHeroWidget, _figure);
};
REGISTER_CONTENT(UsualHeroWidget);

class PlayerNameWidget final : public BaseWidget {
public:
    // The tap only opens the dialog. The label changes through the subscription to the player's
    // name, wherever the new name comes from.
    void OnClick() { Use<GuiService>().Get<ChangeNameDialogModel>().Show(); }

private:
    void OnIniting() override {
        Disposables +=
            Use<PlayerModel>().Name.Subscribe([this](const std::string& name) { _locale->SetValue(name); });
    }

    Ref<LocaleComponent> _locale; ///< of a label without tags
    FIELDS(PlayerNameWidget, _locale);
    ACTIONS(PlayerNameWidget, OnClick);
};
REGISTER_CONTENT(PlayerNameWidget);

class RatingWidget final : public BaseWidget {
    void OnIniting() override {
        const auto& models = Use<SharedModelsHelper>();
        // Which counter holds the rating is static data, so its id is read once; only the
        // counter's value is followed.
        int counterId = models.Static.MatchmakingStatic.RatingSettings->RatingCounterId;
        Disposables += Following([&models, counterId] { return models.CounterValue(counterId); },
                                 [this](std::int64_t rating) { _ratingLabel->SetValue(rating); });
    }

    Ref<LocaleComponent> _ratingLabel;
    FIELDS(RatingWidget, _ratingLabel);
};
REGISTER_CONTENT(RatingWidget);

/// All amounts in one line. It is written when a currency's record comes or is replaced, and only then.
class ResourcesWidget final : public BaseWidget {
    void OnIniting() override {
        const auto& currencies = Use<SharedModelsHelper>().State.CurrenciesState->CurrencyCollection.Shown();
        // It takes any arguments and ignores them, so that one handler fits both events. The whole
        // line is built anew each time, in the order of the collection: amounts of 100, 5 and 20
        // become "100, 5, 20".
        auto show = [this, &currencies](const auto&...) {
            std::vector<int> amounts;
            for (const auto& [id, currency] : currencies)
                amounts.push_back(currency->Amount.Get());
            _resourcesLabel->SetValue(fmt::format("{0}", fmt::join(amounts, ", ")));
        };
        Disposables += currencies.OnAdd.Subscribe(show);
        Disposables += currencies.OnReplace.Subscribe(show);
    }

    Ref<LocaleComponent> _resourcesLabel;
    FIELDS(ResourcesWidget, _resourcesLabel);
};
REGISTER_CONTENT(ResourcesWidget);

} // namespace Quarvel
