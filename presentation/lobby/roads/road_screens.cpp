/*
 * Builds three screens around a RoadView, each from a view model made for its own road type, and
 * scrolls it to the item that the window's model asks for. The profile adds a count of owned
 * skins, the rating a list of leagues that follows the player's rating, and the season pass a
 * countdown to the road's end. The window models carry the tab and the scroll position into
 * OnIniting, so these have to be set before a screen is set up.
 */
#include "presentation/lobby/roads/road_screens.h"

#include "client/gui/gui_service.h"
#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "meta/mechanics/leagues.h"
#include "presentation/lobby/customization/profile_card_customization_screen.h"
#include "presentation/lobby/roads/road_view.h"
#include "presentation/lobby/roads/road_windows.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

// ---- the profile

namespace {
constexpr int ProfileContext = 0;
}

void ProfileScreenModel::ShowCustomizationScreen() const {
    Use<GuiService>().Get<ProfileCardCustomizationScreenModel>().Show(
        [](auto& screen) { screen.SetData(ProfileContext); });
}

class ProfileScreen final : public BaseWindow<ProfileScreenModel> {
public:
    void OnCustomizationClick() { Model().ShowCustomizationScreen(); }
    // The chosen tab is written to the model, where OnIniting finds it when the screen is set up
    // again.
    void SetContainerIndex(int index) { Model().ContainerIndex = index; }
    ACTIONS_OF(ProfileScreen, BaseView, OnCustomizationClick, SetContainerIndex);

private:
    void OnIniting() override {
        _navigationPanel->SetForceIndex(Model().ContainerIndex);
        _expRoadView->Init(MakeRoadViewModel(Services(), RoadViewType::Profile), Model().ScrollItemIndex);
        ShowSkins();
    }

    /// Of all heroes, those aside that everybody has.
    void ShowSkins() {
        // Sums over the heroes: with 4 and 6 skins, of which 1 and 3 are unlocked, the bar stands
        // at 4 of 10.
        int all = 0, owned = 0;
        for (int heroId : Use<HeroesModel>().AllHeroIds()) {
            const CosmeticsCategoryModel* skins =
                Use<CosmeticsModel>().GetCategory(CosmeticsType::HeroSkin, heroId);
            // A hero may have no category of skins; he then adds to neither sum.
            if (skins == nullptr) continue;
            all += skins->ItemsCount;
            // Peek reads the count once, so a skin unlocked later shows only after the next
            // set-up.
            owned += skins->UnlockedItemsCount.Peek();
        }
        _cosmeticsProgressBar->SetMax(float(all)).SetCurrent(float(owned));
    }

    Ref<TabContainerComponent> _navigationPanel;
    Ref<RoadView> _expRoadView;
    Ref<ProgressBarComponent> _cosmeticsProgressBar;
    FIELDS_OF(ProfileScreen, BaseView, _navigationPanel, _expRoadView, _cosmeticsProgressBar);
};
REGISTER_CONTENT(ProfileScreen);
REGISTER_WINDOW(ProfileScreenModel, "Gui/Screens/ProfileScreen");

// ---- the rating

/// Where a league begins, and what a match there wins or costs. It is "Passed", "Current" or "Ahead".
class LeagueView final : public BaseElement {
public:
    // If the player's own league needs 500, one that needs 300 is "Passed" and one that needs 800
    // is "Ahead". Without an own league all are "Ahead".
    void SetData(const Design::League& league, const Design::League* own) {
        _content->SetValue(league.Id);
        _rating->SetValue(league.RequiredRating);
        _win->SetValue(league.WinRatingChange);
        _loss->SetValue(league.LoseRatingChange);
        bool isPassed = own && league.RequiredRating < own->RequiredRating;
        // The own league is known by its address, not its id. Both arguments must therefore point
        // into the same collection; a copy of the league would not be "Current".
        _state->SetValue(&league == own ? "Current" : isPassed ? "Passed" : "Ahead");
    }

private:
    Ref<ContentComponent> _content;
    Ref<LocaleComponent> _rating, _win, _loss;
    Ref<StateComponent> _state;
    FIELDS(LeagueView, _content, _rating, _win, _loss, _state);
};
REGISTER_CONTENT(LeagueView);

class RatingScreen final : public BaseWindow<RatingScreenModel> {
    void OnIniting() override {
        _tabContainer->SetForceIndex(Model().ContainerIndex);
        _trophyRoadView->Init(MakeRoadViewModel(Services(), RoadViewType::Trophies), Model().ScrollItemIndex);
        // The whole list is laid out anew with each rating, since a change can move the player
        // into another league and alter the state of several rows.
        Disposables += Use<PlayerModel>()
                           .GetCounterValue(CounterLabelType::Rating)
                           .Subscribe([this](std::int64_t rating) { ShowLeagues(static_cast<int>(rating)); });
    }

    void ShowLeagues(int rating) {
        const Design::LeaguesStatic& design = Use<Meta::ClientMetaFacade>().Static().LeaguesStatic;
        std::vector<const Design::League*> leagues;
        // Has to be a reference: the addresses of the collection's own entries are kept, and a
        // copy would be gone after each turn of the loop.
        for (const auto& [id, league] : design.LeagueCollection)
            leagues.push_back(&league);
        // The own league is looked up once for all rows, in the same design data that the rows
        // point into, which LeagueView's comparison relies on. It may be null.
        _leagues->SetData(leagues, [own = Meta::LeagueMechanic::TryFindLeagueByRating(design, rating)](
                                       const Design::League* league, ItemView& view) {
            view.GetItemComponent<LeagueView>().SetData(*league, own);
        });
    }

    Ref<TabContainerComponent> _tabContainer;
    Ref<RoadView> _trophyRoadView;
    Ref<ContainerComponent> _leagues;
    FIELDS_OF(RatingScreen, BaseView, _tabContainer, _trophyRoadView, _leagues);
};
REGISTER_CONTENT(RatingScreen);
REGISTER_WINDOW(RatingScreenModel, "Gui/Screens/RatingScreen");

// ---- the season pass

class SeasonPassScreen final : public BaseWindow<SeasonPassScreenModel> {
    void OnIniting() override {
        RoadViewModel season = MakeRoadViewModel(Services(), RoadViewType::SeasonPass);
        _seasonRoadView->Init(season, Model().ScrollItemIndex);
        // When there is no road, the content keeps the last one's id.
        Disposables += season.RoadModel.Subscribe([this](const RoadEntityModel* road) {
            if (road) _content->SetValue(road->Road.Id);
        });
        Disposables += CountDownToEnd(season, *_seasonEndTime);
    }

    Ref<RoadView> _seasonRoadView;
    Ref<TimeComponent> _seasonEndTime;
    Ref<ContentComponent> _content;
    FIELDS_OF(SeasonPassScreen, BaseView, _seasonRoadView, _seasonEndTime, _content);
};
REGISTER_CONTENT(SeasonPassScreen);
REGISTER_WINDOW(SeasonPassScreenModel, "Gui/Screens/SeasonPassScreen");

} // namespace Quarvel
