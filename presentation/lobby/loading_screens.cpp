/*
 * Prepares and shows two loading screens: a general one, and one for a match with both teams lined
 * up. For a match, Init turns the start data into the model's teams, level, mode and modifier, and
 * the view reads them once when it is set up, so Init must come first. The general screen uses its
 * time on show to switch on pictures elsewhere, one in a frame, and does not hide until that is
 * finished.
 */
#include "presentation/lobby/loading_screens.h"

#include "client/gui/gui_service.h"
#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_meta_provider.h"
#include "presentation/lobby/player_card/player_card_view.h"

namespace Quarvel {

using namespace Engine;

REGISTER_WINDOW(LoadingViewModel, "Gui/Loaders/LoadingScreen");
REGISTER_WINDOW(LoadingMatchViewModel, "Gui/Loaders/LoadingMatchScreen");

// Only this overload sets IsPractice, because the start data alone does not tell the kind of
// matchmaking.
void LoadingMatchViewModel::Init(const IMatchMetaProvider& match) {
    Init(match.StartData());
    IsPractice = match.MatchmakingType() == MatchmakingType::Training;
}

void LoadingMatchViewModel::Init(const StartData& match) {
    const auto& meta = Use<Meta::ClientMetaFacade>();
    const Design::MatchStatic& design = meta.Static().MatchStatic;
    LevelId = match.LevelId;
    GameModeId = design.LevelConfigCollection.at(match.LevelPresetId).GameMode;
    ModifierType = match.ModifierType();
    const Design::MatchModifier* modifier = design.FindModifier(ModifierType);
    // A modifier that the design lacks stops the setup here, before the id is read through a null
    // pointer.
    if (!modifier) throw std::out_of_range("the design has no modifier " + EnumText(ModifierType));
    MatchModifierId = modifier->Id;

    auto me = std::ranges::find(match.Players, meta.State().TechnicalState.Id, &StartPlayerData::PlayerId);
    // If the player is not in the list, MyPlayer becomes 0 and isFirstTeam false, so the players
    // of Team1 go to Enemies and the others to Allies.
    bool isFirstTeam = me != match.Players.end() && me->Team == Team::Team1;
    MyPlayer = me == match.Players.end() ? 0 : me->PlayerMatchId;
    // Emptied first, so that a second Init on the same model does not add to the old teams.
    Allies = Enemies = {};
    for (const StartPlayerData& player : match.Players)
        ((player.Team == Team::Team1) == isFirstTeam ? Allies : Enemies).push_back(player);
}

/// The hero that he begins with, and beside him the avatar that he has chosen. A backend may leave the heroes
/// to the match: then there is only the avatar.
class LineUpFace final : public BaseElement {
public:
    void Show(const StartPlayerData& player) {
        auto hero = std::ranges::find(player.Heroes, player.FirstPeekHeroId, &StartHeroData::Id);
        // A hero without a skin id counts as unknown, just as one who is not in the list. The
        // hero's picture is then left untouched and only the state changes.
        const bool isKnown = hero != player.Heroes.end() && hero->SkinId != 0;
        _state->SetValue(isKnown ? "BothFaces" : "OwnFace");
        if (isKnown) _hero->SetValue(hero->SkinId);
    }

private:
    Ref<ContentComponent> _hero;
    Ref<StateComponent> _state;
    FIELDS(LineUpFace, _hero, _state);
};
REGISTER_CONTENT(LineUpFace);

/// Its state is "Busy", or "Waits" while a dialog over it asks the player something.
class LoadingScreen final : public BaseWindow<LoadingViewModel> {
    void OnIniting() override {
        WindowLogic& windows = Use<GuiService>().Logic();
        // The dialogs are counted anew whenever a window starts to show.
        Disposables += windows.WindowStartShow().Subscribe([this, &windows](const auto&) {
            _state->SetValue(windows.GetCountWindows({WindowType::Dialog}) > 0 ? "Waits" : "Busy");
        });
    }

    // The drawing is started and kept but not awaited, so that the screen counts as shown at once.
    // Hide waits for it instead.
    Task<> OnShowing() override {
        _drawing = DrawPictures();
        co_return;
    }

    /// Their first drawing takes a moment, which nobody notices here, behind the sky.
    Task<> DrawPictures() {
        for (const auto& picture : _picturesOfPages->Children()) {
            if (picture->IsActiveSelf()) continue; // since an earlier time
            picture->SetActive(true);
            // One picture in a frame spreads the cost: 6 that are still off take 6 frames. They
            // stay on, so a later showing skips them.
            co_await MainLoop().NextFrame();
        }
    }

    /// What lies beneath gets a frame to settle.
    Task<> Hide() override {
        // There is no task if the screen was never shown. Otherwise the drawing has to end first,
        // or the player would see the rest of it.
        if (_drawing) co_await _drawing;
        co_await MainLoop().EndOfFrame();
        co_await BaseView::Hide();
    }

    Task<> _drawing;
    Ref<SceneObject> _picturesOfPages;
    Ref<StateComponent> _state;
    FIELDS_OF(LoadingScreen, BaseView, _picturesOfPages, _state);
};
REGISTER_CONTENT(LoadingScreen);

// Takes everything from the model while it is set up and follows nothing afterwards. The wait in
// OnShowing keeps the line-up on view for at least _showTime.
class LoadingMatchScreen final : public BaseWindow<LoadingMatchViewModel> {
    void OnIniting() override {
        ShowTeam(*_allies, Model().Allies);
        ShowTeam(*_enemies, Model().Enemies);
        _levelContent->SetValue(Model().LevelId);
        _gameModeContent->SetValue(Model().GameModeId);
        _matchModifierContent->SetValue(Model().MatchModifierId);
        _state->SetValue(Model().ModifierType == MatchModifierType::None ? "NoneModifier" : "AnyModifier");
        _state->SetValue(Model().IsPractice ? "Practice" : "Match");
    }

    /// A level loads in less time than the line-up takes to come in.
    Task<> OnShowing() override { co_await MainLoop().After(_showTime); }

    // Fills one side and links its squads. SetLinks gets two lists that must match by position, so
    // the cards are collected in the order of the team, before the loop at the end turns them
    // round.
    void ShowTeam(ContainerComponent& list, const std::vector<StartPlayerData>& team) {
        list.SetData(team, [me = Model().MyPlayer](const StartPlayerData& player, ItemView& view) {
            view.GetItemComponent<PlayerCardView>().SetData(player, player.PlayerMatchId == me);
            view.GetItemComponent<LineUpFace>().Show(player);
        });
        std::vector<std::string> squadIds;
        std::vector<Ref<StateComponent>> links;
        for (const StartPlayerData& player : team)
            squadIds.push_back(player.SquadId);
        // Inactive objects are skipped, so that cards not in use do not upset the pairing with the
        // squad ids.
        for (PlayerCardView* card : list.Object().FindAllInTree<PlayerCardView>(Inactive::SkipBelow))
            links.push_back(card->Object().Find<StateComponent>());
        SetLinks(squadIds, links);
        // Each card in turn goes to the front, which reverses them: A, B, C end as C, B, A.
        for (const auto& card : links) // the first comes next to the middle
            card->Object().SetAsFirstSibling();
    }

    Ref<StateComponent> _state;
    Ref<ContainerComponent> _allies, _enemies;
    Ref<ContentComponent> _levelContent, _gameModeContent, _matchModifierContent;
    float _showTime = 0; ///< seconds before the loading begins
    FIELDS_OF(LoadingMatchScreen, BaseView, _state, _allies, _enemies, _levelContent, _gameModeContent,
              _matchModifierContent, _showTime);
};
REGISTER_CONTENT(LoadingMatchScreen);

} // namespace Quarvel
