/*
 * Plays the whole client from outside: starts and quits it, clicks through dialogs, rooms and
 * matches, and waits for a visible state before going on. The running program sits in the optional
 * Client, so Launch comes before anything that clicks or reads its state, and WaitForStart before
 * the lobby is used. The calendar and the length of matches are overridden apart from that,
 * through subscriptions that the player holds.
 */
#include "tests/support/client_player.h"

#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "engine/time/calendar.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_dependency_storage.h"
#include "tests/support/authoring.h"
#include "tests/support/meta_account.h"
#include "tests/udp_socket.h"

namespace Tests {

void ClientPlayer::Launch() {
    Quit();
    Client.emplace(ClientOptions{.DataFolder = Folder,
                                 .Settings = SettingsName,
                                 .AdjustSettings = [this](SettingsContainer& settings) {
                                     // These defaults go in first and Adjust comes last, so a test
                                     // can override either of them.
                                     settings.Cheats->LastTutorialBlockToSkip = 0;
                                     // The temporary socket supplies a port number and is
                                     // destroyed at the end of the statement, which leaves the
                                     // port to the client.
                                     settings.MatchShared->LocalPort = UdpSocket().Port;
                                     if (Adjust) Adjust(settings);
                                 }});
}

void ClientPlayer::Quit() {
    // Without a client there is nothing to do, so Launch and the destructor can call this at any
    // time.
    if (!Client) return;
    Engine::Task<> quitting = Client->Quit();
    WaitUntil([&] { return quitting.Done(); }, "the end of the client");
    // Destroyed only after the quitting task is done, as the task belongs to this client.
    Client.reset();
}

void ClientPlayer::WaitForStart() {
    MoveTo({1, 1}); // nobody waits with the mouse where he clicked last
    WaitUntil([&] { return Client->IsStarted() || TryFind("StartDialog"); }, "the start");
    if (!Client->IsStarted()) {
        WaitFor("StartDialog/Agree");
        Wait(1); // a press that comes sooner may be meant for the page that has gone
        Click("StartDialog/Agree");
    }
    WaitUntil([&] { return Client->IsStarted(); }, "the first scene");
}

void ClientPlayer::Reload() {
    Client->Reload();
    // Waits for the old start to be over first; otherwise WaitForStart could take it for the new
    // one and return at once.
    WaitUntil([&] { return !Client->IsStarted(); }, "the reload");
    WaitForStart();
}

void ClientPlayer::EnterRoom(RoomType room) {
    std::string title =
        fmt::format("Titles/{0}/Sign", room == RoomType::Quest ? "Quests" : Engine::EnumText(room));
    const WindowLogic& windows = Get<GuiService>().Logic();
    const auto& isTalking = Get<TransitionService>().IsDialogShown;
    auto isOpen = [&] {
        const auto& screen = windows.CurrentScreen().Peek();
        // A screen that is still being shown doesn't count as open.
        return screen && screen->State() == ViewState::FinishShow;
    };
    // The click may bring up a dialog in place of the screen. Once the dialog is over, the loop
    // checks again and clicks the title anew if the room still isn't open.
    while (!isOpen()) {
        WaitFor(title);
        Wait(0.5); // the camera may still be on its way out
        Click(title);
        WaitUntil([&] { return isOpen() || isTalking.Peek(); }, title + " to open", 10);
        // The limit of 100 rounds with 0.2 seconds each ends the tapping after about 20 seconds,
        // even if the dialog never closes.
        for (int taps = 0; isTalking.Peek() && taps < 100; taps++) {
            if (TryFind("Dialogs/Dialog/Next")) Click("Dialogs/Dialog/Next");
            Wait(0.2);
        }
    }
    Wait(0.3);
}

void ClientPlayer::EnterMatch() {
    WaitFor("PlayButton/Play");
    Click("PlayButton/Play");
    WaitUntil([&] { return IsInMatch() && !TryFind("LoadingMatchScreen"); }, "the match");
}

void ClientPlayer::QuitMatch() {
    Hit(Engine::KeyCode::Escape);
    WaitFor("SettingsScreen/Leave");
    Click("SettingsScreen/Leave");
    Wait(0.6); // two quick clicks are one
    Click("SettingsScreen/Really");
}

void ClientPlayer::LeaveResult() {
    constexpr double LongestMatch = 600;
    WaitUntil([&] { return TryFind("ResultScreen"); }, "the result", LongestMatch);
    if (TryFind("ResultScreen/Continue")) { // a first-timer has no line-up
        WaitFor("ResultScreen/Continue");
        Click("ResultScreen/Continue");
    }
    WaitFor("ResultScreen/Leave");
    Click("ResultScreen/Leave");
    WaitUntilGone("ResultScreen");
}

bool ClientPlayer::IsInMatch() const {
    return Get<MatchDependencyStorage>().MatchProcessor().Peek() &&
           Get<GuiService>().Logic().GetCountWindows({WindowType::Loader}) == 0;
}

int ClientPlayer::Amount(std::string_view currencyOrCounter) const {
    const Meta::StateData& state = Get<Meta::ClientMetaFacade>().State();
    int id = Id(currencyOrCounter);
    // Currencies are searched before counters, and an id found in neither gives 0.
    if (const auto* currency = state.CurrenciesState->CurrencyCollection.Find(id))
        return currency->Amount.Get();
    const auto* counter = state.CountersState->CounterCollection.Find(id);
    return counter ? counter->Value.Get() : 0;
}

void ClientPlayer::OwnCalendar() {
    constexpr std::int64_t TuesdayNoon = 1'798'545'600;
    const auto& clock = Engine::MainLoop().Clock;
    // SkippedSeconds is read at every call, so a test can jump ahead at any time: 90 seconds after
    // the start, with 3600 skipped, the calendar stands 3690 seconds past noon.
    _calendar = Engine::Calendar::Follow([this, &clock, start = clock.RealTime] {
        return TuesdayNoon + SkippedSeconds + static_cast<std::int64_t>(clock.RealTime - start);
    });
}

void ClientPlayer::ShortenMatches(int seconds) {
    // The old override has to go before the new one is made. Otherwise the new one would save the
    // shortened values as the original, and dropping the old one would then overwrite the new
    // time.
    _matchTime.reset();
    _matchTime =
        Author("Presets/Levels/Time", "TimeLevelPreset",
               fmt::format(R"({{"_matchTime":{0},"_firstSpawnTime":3,"_battleFinishTimeout":1}})", seconds));
}

} // namespace Tests
