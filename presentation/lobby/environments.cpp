/*
 * Runs the lobby around the ship's rooms, and the keys that work in lobby and match. Where the
 * player is lies in the Whereabouts of TransitionService; UpdateState turns it, with the current
 * screen, into CurrentState, which the view plays. A visit to a room has two halves: GoToRoom sets
 * WayTo and starts the change, Arrive makes it Room and opens the screen. LeaveRoom ends the
 * visit. When the lobby is shown, the view waits for the camera, plays the match result and
 * reports back to the model. The match's model answers keys through the same helpers.
 */
#include "presentation/lobby/environments.h"

#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "client/gui/tutorial_service.h"
#include "client/services/input/input_service.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_service.h"
#include "presentation/lobby/account/settings_screen.h"
#include "presentation/lobby/account/social_dialog.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/lobby/dialogs/exit_dialog.h"
#include "presentation/lobby/room_screens.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/quests_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_WINDOW(LobbyEnvironmentModel, "Gui/Environments/LobbyScreen");
REGISTER_WINDOW(MatchEnvironmentModel, "Gui/Environments/MatchEnvironment");

namespace {

// Real time that GoToRoom lets pass between the command that opens a locked room and the way
// there.
constexpr double RoomOpeningTime = 1.75; // seconds

/// The key, but not while a window moves, an error is told or something loads.
Subscription ListenFor(KeyCode key, DependencyManager& services, std::function<void()> answer) {
    // The conditions are looked up at each press, so one subscription serves through all changes
    // of windows. `services` is held by reference and must outlive the subscription.
    return services.Resolve<InputService>().OnKey(key, [&services, answer = std::move(answer)] {
        const WindowLogic& windows = services.Resolve<GuiService>().Logic();
        if (!windows.Blocked() && windows.GetCountWindows({WindowType::Debug, WindowType::Loader}) == 0)
            answer();
    });
}

/// An advice goes as it does at a click, and doesn't take the key.
Subscription ListenForEscape(DependencyManager& services, std::function<void()> answer) {
    return ListenFor(KeyCode::Escape, services, [&services, answer = std::move(answer)] {
        services.Resolve<GuiService>().Get<AdviceDialogModel>().Model().Close();
        answer();
    });
}

/// Enter and Space press the key that leads on, where one does.
Subscription ListenForNext(DependencyManager& services, std::function<bool()> leadsOn) {
    auto answer = [leadsOn = std::move(leadsOn)] {
        if (leadsOn()) InternalInputTapComponent::ClickLeading();
    };
    // The lambda does nothing itself. It owns both key subscriptions, so they last as long as the
    // one returned here.
    return OnRelease([enter = ListenFor(KeyCode::Return, services, answer),
                      space = ListenFor(KeyCode::Space, services, answer)] {});
}

} // namespace

// ---- the lobby

void LobbyEnvironmentModel::SetMatchResult(const ResultContainer* resultContainer) {
    MatchResult = resultContainer ? resultContainer->MatchResult : nullptr;
}

// Each showing starts afresh. Both signals are replaced, since one completed in the last showing
// would let this one's waiters through at once. The whereabouts are reset before UpdateState
// listens, so it doesn't meet the room of the last visit.
void LobbyEnvironmentModel::Show() {
    Disposables.Dispose();
    _cameraArrived = {};
    _matchResultShown = {};
    Use<TransitionService>().ChangeWhere([](Whereabouts& where) {
        where.IsAboard = true;
        where.Room = where.WayTo = {};
    });

    WindowLogic& windows = Use<GuiService>().Logic();
    auto updateState = [this](const auto&) { UpdateState(); };
    Disposables += Where().Subscribe(updateState);
    Disposables += windows.CurrentScreen().Subscribe(updateState);
    // A room's screen also goes by its own back key, and by a tutorial's slide.
    Disposables += windows.WindowStartShow().SubscribeToChanges([this, &windows](const auto&) {
        // UpdateState keeps State::Room when the room's screen goes and no other follows, so this
        // is where such a visit ends.
        if (CurrentState.Peek() == State::Room && !windows.CurrentScreen().Peek()) LeaveRoom();
    });
    Disposables += ListenForEscape(Services(), [this] { OnEscape(); });
    // In the lobby these keys may press the leading button at any time; a match allows it only
    // while a window is open.
    Disposables += ListenForNext(Services(), [] { return true; });
    BaseSceneWindowModel::Show();
    Disposables += Use<MatchService>().State().Subscribe([this](MatchmakingState state) {
        if (state == MatchmakingState::Found && OnMatchFound) OnMatchFound();
    });
}

void LobbyEnvironmentModel::Hide() {
    // Tasks go first, as one of them may still be preparing the dialog that is cleared next. The
    // dialog and its career info go together, because IsCurrentDialogClickable compares the two.
    Tasks.Clear();
    CurrentDialog.Set({});
    _careerDialogInfo.reset();
    BaseSceneWindowModel::Hide();
}

const Observable<Whereabouts>& LobbyEnvironmentModel::Where() const {
    return Use<TransitionService>().Where();
}

// The view calls this also when there was no match to show, so whoever waits in WaitMatchResult is
// released either way.
void LobbyEnvironmentModel::FinishMatchResultAnimation() {
    _matchResultShown.Complete();
    Use<TransitionService>().ChangeWhere([](Whereabouts& where) { where.HasArrived = true; });
}

// The order of the checks is their rank: a talk counts before anything else, then the lack of a
// room. In a room without a screen the last state stays. So when Arrive sets Room before its
// screen is open, a player who comes from the ship is still in State::Ship until the screen
// appears.
void LobbyEnvironmentModel::UpdateState() {
    const auto& screen = Use<GuiService>().Logic().CurrentScreen().Peek();
    if (Where().Peek().IsTalking)
        CurrentState.Set(State::Dialog);
    else if (!Where().Peek().Room)
        CurrentState.Set(State::Ship);
    else if (screen)
        CurrentState.Set(screen->Context().SortWindowType == WindowType::Screen ? State::SubRoom
                                                                                : State::Room);
}

// One press does one thing, taken from the top down. With a room's screen open and a search
// running, the first press goes back from the screen, and once no screen is left the next one
// stops the search. Dialogs and talks can be left during a tutorial too, since they are checked
// before free play.
void LobbyEnvironmentModel::OnEscape() {
    using enum MatchmakingState;
    const MatchmakingState search = Use<MatchService>().State().Peek();
    // In these three states the search can't be stopped by Escape, and the exit dialog isn't
    // offered either.
    const bool isSearchChanging = search == Starting || search == Stopping || search == Found;
    auto& gui = Use<GuiService>();
    if (gui.Logic().GetCountWindows({WindowType::Dialog}) > 0)
        gui.Back();
    else if (CurrentState.Peek() == State::Dialog)
        LeaveDialog(Services());
    else if (!IsFreePlay().Peek())
        return; // a tutorial leads him
    else if (gui.Logic().CurrentScreen().Peek())
        Back();
    else if (search == Searching)
        Use<MatchService>().StopMatchmaking();
    else if (!Where().Peek().WayTo && !isSearchChanging)
        gui.Get<ExitDialogModel>().Show();
}

const Observable<bool>& LobbyEnvironmentModel::IsFreePlay() const {
    return Use<TutorialService>().FreePlay();
}

void LobbyEnvironmentModel::StartTraining(int levelId) const {
    Use<MatchService>().StartTrainingMatch(levelId);
}

void LobbyEnvironmentModel::SetPurposeShown(int purposeId) {
    Use<Meta::ClientMetaFacade>().Commands().SetPurposeShown(purposeId);
}

// The block also silences Escape, Return and Space, because ListenFor asks for it at each press.
void LobbyEnvironmentModel::SetInputActive(bool isActive) {
    Use<GuiService>().Logic().Block(!isActive);
}

// ---- its rooms

Task<> LobbyEnvironmentModel::GoToRoom(int roomId, RoomRequest request) {
    auto& gui = Use<GuiService>();
    // One step back from the screen that lies over the room's, so that the checks below can find
    // the room's own screen.
    if (CurrentState.Peek() == State::SubRoom) gui.Back();
    ClearNewHeroAlerts();
    if (Use<ShipModel>().GetRoom(roomId).RoomState.Peek() == ShipRoomState::Locked) {
        Use<Meta::ClientMetaFacade>().Commands().OpenRoom(roomId);
        co_await MainLoop().AfterRealTime(RoomOpeningTime);
    }

    // Read only now, because the wait above leaves time for both to change. They are copies, so
    // the dialog can still be handed on after the career info is reset.
    std::optional<ShowDialogInfo> dialog = CurrentDialog.Peek();
    auto& transitions = Use<TransitionService>();
    const Whereabouts where = Where().Peek();
    if (where.IsTalking && where.Room != roomId) co_return; // only its own way back into the room counts
    bool hasDialog = dialog && dialog->RoomId == roomId;
    // The waiting dialog is played only if it belongs to this room, nothing forces the screen, and
    // the player is neither in a room nor on his way to one. Say a dialog waits in room 3: a
    // request from the ship without ShowForce starts the talk, while the same request from room 5
    // leads to the screen of room 3.
    if (request.ShowForce || !hasDialog || where.Room || where.WayTo) {
        const auto& screen = gui.Logic().CurrentScreen().Peek();
        // He is in the room already, so its open screen turns to the wanted container and no new
        // way begins.
        if (where.Room == roomId && screen && !hasDialog)
            co_return TurnRoomScreen(*screen, request.ContainerIndex);
        if (where.WayTo == roomId) co_return;
        // WayTo must be set before the change starts, because Arrive drops an arrival at any other
        // room. If he is on his way to room 2 and asks for room 4, WayTo becomes 4: the arrival at
        // 2 does nothing and the one at 4 opens its screen.
        transitions.ChangeWhere([&](Whereabouts& now) { now.WayTo = roomId; });
        // The callback copies the room and the request, since this coroutine may have ended by the
        // time it runs.
        OnChangeRoom(roomId, request.IsAnimation, [=, this] { Arrive(roomId, request); });
    } else if (IsCurrentDialogClickable()) {
        // IsCurrentDialogClickable has just made sure that the career info is set, so its step can
        // be read here.
        DialogOptions options{
            .Career = _careerDialogInfo->Step, .RemoveSpeakers = true, .AnimateCamera = true};
        _careerDialogInfo.reset(); // by its end the next one is prepared
        transitions.ExecuteAsync(ShowDialogScenario(Services(), *dialog, options));
    }
}

void LobbyEnvironmentModel::Arrive(int roomId, const RoomRequest& request) {
    if (Where().Peek().WayTo != roomId) return; // he has changed his mind
    // Both fields change in one call, so the player isn't reported as being in the room and still
    // on his way to it.
    Use<TransitionService>().ChangeWhere([&](Whereabouts& where) {
        where.Room = roomId;
        where.WayTo.reset();
    });
    // If no room screen comes of the request, one step back is taken, and with no screen left the
    // visit ends. Otherwise he would stay in a room with nothing open.
    if (ShowRoomScreen(Use<GuiService>(), Use<ShipModel>().GetRoom(roomId).Static.Type, request)) return;
    Use<GuiService>().Back();
    if (!Use<GuiService>().Logic().CurrentScreen().Peek()) LeaveRoom();
}

void LobbyEnvironmentModel::Back() {
    // Read before the step back, which can itself end the visit through the listener in Show and
    // so change the state.
    const bool isOnRoomScreen = CurrentState.Peek() == State::Room;
    if (Use<GuiService>().Back() && isOnRoomScreen) LeaveRoom(); // the screen may only take a step of its own
}

void LobbyEnvironmentModel::LeaveRoom() {
    // Several ways out lead here, and two of them may meet at one closing screen. The second call
    // finds no room and does nothing.
    if (!CurrentRoom.Peek()) return;
    // Must come before Room is reset: it looks at the current room to see whether it is the
    // heroes'.
    ClearNewHeroAlerts();
    Use<TransitionService>().ChangeWhere([](Whereabouts& where) { where.Room.reset(); });
    OnChangeRoom(std::nullopt, true, {});
}

// GoToRoom and LeaveRoom call this while the old room is still the current one, so the marks of
// new heroes last through the visit and go at its end.
void LobbyEnvironmentModel::ClearNewHeroAlerts() const {
    std::optional<int> room = CurrentRoom.Peek();
    if (!room || Use<ShipModel>().GetRoom(*room).Static.Type != RoomType::Heroes) return;
    for (const auto& hero : Use<Meta::ClientMetaFacade>().State().HeroesState->HeroCollection.Shown().Items())
        Use<AlertService>().CreateView(RoomType::Heroes, hero.first, AlertType::NewContainer).Clear(true);
}

// ---- its career dialogs

bool LobbyEnvironmentModel::IsCurrentDialogClickable() const {
    const auto& dialog = CurrentDialog.Peek();
    // A dialog with another id than the one noted for the career can't be started from its room.
    return _careerDialogInfo && dialog && _careerDialogInfo->DialogId == dialog->Id;
}

void LobbyEnvironmentModel::TryPrepareNextCareerDialog() {
    // Only one dialog waits at a time. The first shown hero with an available career quest and a
    // node for his current career gets it; heroes without either are passed over, and the loop
    // ends with the first match.
    if (CurrentDialog.Peek()) return;
    auto& meta = Use<Meta::ClientMetaFacade>();
    for (const auto& hero : meta.State().HeroesState->HeroCollection.Shown().Items()) {
        int heroId = hero.first;
        if (Use<QuestsModel>().AreAllCareerQuestsCompleted(heroId)) continue;
        QuestPtr quest = Use<QuestsModel>().GetCurrentOrNextCareerQuest(heroId);
        if (!quest || quest->Data->State.Get() != QuestState::Available) continue;
        const Design::CareerNode* node = meta.Static().QuestStatic.CareerCollection.Find(
            Use<HeroesModel>().Get(heroId)->CurrentCareerId.Peek());
        if (node == nullptr) continue;
        // Noted before the task starts, so the career step is known as soon as the dialog with
        // this id becomes the current one.
        _careerDialogInfo = {node->DialogId, {heroId, node->QuestId}};
        return Tasks.Start(PrepareDialogEnvironmentScenario(Services(), node->DialogId));
    }
}

// One state component carries several independent choices: where the player is, whether he can
// train, what kind of screen is open. Each subscription sets only names of its own set, so they
// don't undo one another.
class LobbyEnvironment final : public BaseWindow<LobbyEnvironmentModel> {
public:
    void Training(int levelId) { Model().StartTraining(levelId); }
    void Back() { Model().Back(); }
    void ShowSocial() { Use<GuiService>().Get<SocialDialogModel>().Show(); }
    void ShowSettings() { Use<GuiService>().Get<SettingsScreenModel>().Show(); }
    ACTIONS_OF(LobbyEnvironment, BaseView, Training, Back, ShowSocial, ShowSettings);

private:
    void OnIniting() override {
        _state->PlayState("Init");
        const auto& networks = Use<const Design::StaticData>().SocialNetworkStatic.SocialNetworkCollection;
        _state->SetValue(
            std::ranges::any_of(networks, [](const auto& entry) { return !entry.second.Url.empty(); })
                ? "SomeCommunity"
                : "NoCommunity");
        Disposables += Model().CurrentState.Subscribe([this](auto state) { _state->PlayState(state); });
        Disposables += Model().Where().Subscribe([this](const Whereabouts& where) {
            // A mere WayTo is enough for "Off", so the change comes when he sets out and not when
            // he arrives.
            _state->SetValue(where.Room || where.WayTo ? "Off" : "Home");
        });
        Disposables += Use<MatchService>().State().Subscribe([this](MatchmakingState state) {
            _state->SetValue(state == MatchmakingState::Idle ? "CanTrain" : "CannotTrain");
        });
        // The lobby's controls lie above all screens, also one that belongs to no room.
        Disposables += Use<GuiService>().Logic().CurrentScreen().Subscribe([this](const auto& screen) {
            bool isOfRoom = screen && screen->Context().SortWindowType == WindowType::RoomScreen;
            _state->SetValue(isOfRoom ? "RoomScreen" : screen ? "Screen" : "NoScreen");
        });
        for (const Ref<LinkIdComponent>& hotspot : _rooms) {
            int id = hotspot->EntityId();
            Ref(hotspot->Object().Find<SelectionComponent>())->SetData(id, Model().CurrentRoom);
            Ref(hotspot->Object().Find<InputTapComponent>())->SetTapListener([this, id] {
                // ShowForce makes a tap open the room's screen even where a career dialog waits.
                Model().ShowRoom(id, {.IsAnimation = false, .ShowForce = true});
            });
        }
    }

    Task<> Show() override {
        Object().SetActive(true);
        co_await Model().WaitAnimationCamera();
        // In free play the showing waits until the result has played. Under a tutorial ShowResult
        // would wait for free play and hold up the whole showing, so it runs as a task beside it,
        // and without the match.
        if (Model().IsFreePlay().Peek()) {
            co_await ShowResult(Model().MatchResult != nullptr);
        } else {
            Tasks.Start(ShowResult(false));
        }
        co_await BaseView::Show();
    }

    Task<> ShowResult(bool hasMatch) {
        while (!Model().IsFreePlay().Peek())
            co_await MainLoop().NextFrame();
        Task<> playing = _state->SetValueAsync(hasMatch ? "ShowMatch" : "NoMatch", true);
        co_await playing;
        Model().FinishMatchResultAnimation();
    }

    Ref<StateComponent> _state;
    std::vector<Ref<LinkIdComponent>> _rooms;
    FIELDS_OF(LobbyEnvironment, BaseView, _state, _rooms);
};
REGISTER_CONTENT(LobbyEnvironment);

// ---- a match

void MatchEnvironmentModel::Init(ConnectType type, std::function<void()> showSettings) {
    Type = type;
    _showSettings = std::move(showSettings);
}

void MatchEnvironmentModel::Show() {
    // Drops the keys of an earlier showing, or one press would be answered twice.
    Disposables.Dispose();
    Disposables += ListenForEscape(Services(), [this] {
        auto& gui = Use<GuiService>();
        if (gui.Logic().CurrentWindow())
            gui.Back();
        else if (_showSettings)
            _showSettings();
    });
    // Without a window they are keys of the match.
    Disposables +=
        ListenForNext(Services(), [this] { return Use<GuiService>().Logic().CurrentWindow() != nullptr; });
}

void MatchEnvironmentModel::Dispose() {
    BaseWindowModel::Dispose();
    _showSettings = {}; // it holds the match
}

class MatchEnvironment final : public BaseWindow<MatchEnvironmentModel> {
    // The connect type is read once, so the model's Init has to come before the view initialises.
    void OnIniting() override { _state->SetValue(Model().Type); }

    Ref<StateComponent> _state;
    FIELDS_OF(MatchEnvironment, BaseView, _state);
};
REGISTER_CONTENT(MatchEnvironment);

} // namespace Quarvel
