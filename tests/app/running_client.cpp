/*
 * Runs a whole client inside a test. Launch builds one on the fixture's folder, WaitForStart gets
 * past the first dialog, EnterMatch presses Play, and Quit waits for the client's own closing task
 * before destroying it. The folder stays until the fixture ends, so a second Launch in one test
 * finds the account of the first.
 */
#include "tests/app/running_client.h"

#include <unistd.h>

#include "client/gui/gui_service.h"
#include "engine/time/calendar.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_dependency_storage.h"

using namespace Quarvel;

// Seconds since the Unix epoch: 20816.5 days, a Tuesday at noon in UTC.
constexpr std::int64_t TuesdayNoon = 1'798'545'600;

RunningClient::RunningClient()
    : Folder(std::filesystem::temp_directory_path() / fmt::format("quarvel-client-{0}", getpid())) {
    std::filesystem::remove_all(Folder);
    const auto& clock = Engine::MainLoop().Clock;
    // SkippedSeconds is read at every call, so a test can jump ahead while the client runs.
    _calendar = Engine::Calendar::Follow([this, &clock, start = clock.RealTime] {
        return TuesdayNoon + SkippedSeconds + static_cast<std::int64_t>(clock.RealTime - start);
    });
}

RunningClient::~RunningClient() {
    Quit();
    std::filesystem::remove_all(Folder);
}

void RunningClient::Launch() {
    // The old client must let go of the folder before the next one opens it.
    Quit();
    Client.emplace(ClientOptions{.DataFolder = Folder, .AdjustSettings = [this](SettingsContainer& settings) {
                                     settings.Cheats->LastTutorialBlockToSkip = 0;
                                     settings.MatchShared->LocalPort = 20000 + getpid() % 10000;
                                     // Comes last, so that a test can override the two values
                                     // above.
                                     if (Adjust) Adjust(settings);
                                 }});
}

void RunningClient::Quit() {
    if (!Client) return;
    Engine::Task<> quitting = Client->Quit();
    WaitUntil([&] { return quitting.Done(); }, "the end of the client");
    Client.reset();
}

void RunningClient::WaitForStart() {
    WaitUntil([&] { return Client->IsStarted() || TryFind("StartDialog"); }, "the start");
    if (!Client->IsStarted()) {
        WaitFor("StartDialog/Agree");
        Click("StartDialog/Agree");
    }
    WaitUntil([&] { return Client->IsStarted(); }, "the first scene");
}

void RunningClient::EnterMatch() {
    WaitFor("PlayButton/Play");
    Click("PlayButton/Play");
    WaitUntil(
        [&] {
            return Get<MatchDependencyStorage>().MatchProcessor().Peek() &&
                   Get<GuiService>().Logic().GetCountWindows({WindowType::Loader}) == 0;
        },
        "the match");
}
