/*
 * Opens the window and runs the game in it until somebody closes it, a signal comes or the client
 * fails. Options, fonts and settings are checked before the window opens; where none can be
 * opened, a match of bots takes over. Trouble with the data folder is held back until there is a
 * window to show it in. The quitting runs through one place: buttons, keys and the window raise
 * the same request, and a waiting task looks for it once a frame.
 */
#include <csignal>

#include <fmt/format.h>

#include "app/commands.h"
#include "app/program.h"
#include "app/startup/reloader_manager.h"
#include "client/gui/scene_service.h"
#include "client/view_components/input/tap_component.h"
#include "engine/audio/mixer.h"
#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/json/json.h"
#include "engine/rendering/drawing/scene_drawing.h"
#include "engine/scenes/scene.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface_renderer.h"
#include "engine/ui/label.h"
#include "engine/ui/look.h"
#include "engine/window/display.h"

namespace Quarvel {

using namespace Engine;

namespace {

// A signal handler may write little else than a volatile sig_atomic_t. Nothing sets the flag back,
// so after a signal each later wait ends at once, that of ShowRefusal too.
volatile std::sig_atomic_t isInterrupted = 0;

std::string Environment(const char* name) {
    // getenv gives null for an unset variable, and no std::string may be made from null. Unset and
    // empty look the same to the caller.
    const char* value = std::getenv(name);
    return value ? value : "";
}

glm::ivec2 ToSize(const std::string& text) {
    std::size_t times = text.find('x');
    if (times == text.npos) throw std::invalid_argument("a size is written as 1280x720");
    // "1280x720" is cut at the x into "1280" and "720". A size like "0x720" still passes ToNumber,
    // so the range is checked afterwards.
    glm::ivec2 size{ToNumber(text.substr(0, times)), ToNumber(text.substr(times + 1))};
    if (size.x < 1 || size.y < 1) throw std::invalid_argument(text + " is no size");
    return size;
}

/// Another font will do for letters. Without the icons, hardly a template could be read.
void CheckFonts() {
    try {
        Ui::Glyph::Named("star");
    } catch (const std::runtime_error&) {
        throw std::runtime_error(fmt::format("the font \"{0}\" is missing; ./play installs it",
                                             Ui::MainLook().DefaultFont().Icons));
    }
}

Task<> Prepare(Display& display, SceneDrawing& world) {
    // At once, or the task bar shows the system's own until the loading is done.
    display.SetIcon(*Ref(Assets::Load<Texture>("Heroes/Kestrel/Portrait")));
    // By then the start has done its work, and the loading screen only stays for its time.
    co_await MainLoop().AfterRealTime(0.6);
    world.WarmUp();
}

/// Drawn for the size of the screen, so that it is sharp on each.
void ShowPointer(Display& display, Ui::InterfaceRenderer& interface) {
    constexpr float Size = 34, Smallest = 24;
    // With a scale factor of 3 and a density of 2 the pointer gets 34 * 3 / 2 = 51; with 1 and 2
    // it would get 17 and is raised to 24.
    const float size = std::max(Size * Ui::Canvas::ScaleFactor() / MainScreen().Density, Smallest);
    const Ref sprite = Assets::Load<Ui::Sprite>("Gui/Icons/Pointer");
    if (sprite) display.SetPointer(interface.Draw(display.Gpu(), *sprite, glm::ivec2(glm::round(size))));
}

/// Until the window is closed, a signal comes, or that has happened.
Task<int> WaitForQuit(Signal<> failure = {}) {
    bool isClosed = false;
    // The handler writes to a local of this coroutine. The subscription is declared after it and
    // so ends before it.
    Subscription closing = MainInput().QuitRequested.Subscribe([&] { isClosed = true; });
    // The handler does no more than set the flag; the loop below sees it when it looks again in
    // the next frame.
    for (int signal : {SIGINT, SIGTERM})
        std::signal(signal, [](int) { isInterrupted = 1; });
    while (!isClosed && !isInterrupted && !failure.Done())
        co_await MainLoop().NextFrame();
    co_return 0;
}

Task<int> PlayUntilQuit(ReloaderManager& client) {
    Task<int> waiting = WaitForQuit(client.Failure);
    co_await waiting;
    // The client quits in order even after a failure. The wait gives 0 for a failure, too, so
    // without ThrowIfFailed behind it the game would seem to have ended well.
    co_await client.Quit();
    client.Failure.ThrowIfFailed();
    co_return 0;
}

/// They are no levels, and bring what services they need along.
constexpr std::string_view ScenesOfTheirOwn[] = {"DialogEditor", "Showcase"};

int ShowUntilQuit(Scene& scene) {
    int code = RunUntilEnd(WaitForQuit());
    Scenes::Unload(scene);
    MainLoop().Step(0);
    return code;
}

/// Whoever has started the game by its icon sees no terminal.
void ShowRefusal(std::string reason) {
    Scene& scene = Scenes::Load("Refusal");
    reason[0] = static_cast<char>(std::toupper(reason[0]));
    scene.Top.FindByPath("Refusal/Note/Reason")->Find<Ui::Label>()->SetText(reason + ".");
    scene.Top.FindByPath("Refusal/Note/Close")->Find<InputTapComponent>()->SetTapListener([] {
        MainInput().QuitRequested();
    });
    // Tap and keys raise the request that WaitForQuit listens for, so ShowUntilQuit needs no way
    // out of its own. The subscription is kept in a local because it has to last until then.
    Subscription keys = MainInput().Polled.Subscribe([] {
        if (MainInput().WentDown(KeyCode::Escape) || MainInput().WentDown(KeyCode::Return))
            MainInput().QuitRequested();
    });
    ShowUntilQuit(scene);
}

/// Among the player's preferences: how the window was left.
constexpr auto WindowKey = "window";

// Gives a default place where none has been kept yet.
WindowPlace LastPlace(const DataFolder& folder) {
    WindowPlace place;
    Log::Guard([&] {
        if (auto text = Preferences(folder.Preferences()).Get(WindowKey))
            place = Json::Read<WindowPlace>(*text);
    });
    return place;
}

void KeepPlace(const DataFolder& folder, const WindowPlace& place) {
    Preferences preferences(folder.Preferences());
    preferences.Set(WindowKey, Json::Write(place));
    preferences.Flush();
}

} // namespace

int ClientCommand(const std::vector<std::string>& words) {
    Arguments arguments(words,
                        {"--data FOLDER", "--settings NAME", "--scene NAME", "--size WxH", "-logFile FILE"});
    if (!arguments.Positional.empty())
        throw std::invalid_argument("there is no command " + arguments.Positional[0]);
    CheckFonts();
    SettingsContainer::Load(arguments.Text("--settings")); // a wrong name is told before a window opens
    DisplaySettings window{.Title = "Quarvel", .IsOffscreen = Environment("SDL_VIDEODRIVER") == "offscreen"};
    std::optional<DataFolder> folder;
    std::exception_ptr refusal;
    try {
        folder.emplace(arguments.Has("--data") ? std::filesystem::path(arguments.Text("--data"))
                                               : DataFolder::Usual());
        if (!window.IsOffscreen) window.Place = LastPlace(*folder);
    } catch (const std::exception&) {
        // There is no window yet that could show it. It is kept, and thrown again below, where the
        // handler can call ShowRefusal.
        refusal = std::current_exception();
    }
    // Comes after LastPlace, so that --size wins. It replaces the whole place, not just its size:
    // the other fields fall back to their defaults.
    if (arguments.Has("--size")) window.Place = {.Size = ToSize(arguments.Text("--size"))};
    std::optional<Display> display;
    try {
        display.emplace(window);
    } catch (const std::runtime_error& error) {
        Say(fmt::format("No window can be opened ({0}), so here is a match of bots, as text.\n",
                        error.what()));
        // Stands before StartLog because MatchCommand starts the log itself, from the option
        // handed on here.
        return MatchCommand({"-logFile", arguments.Text("-logFile")});
    }
    StartLog(arguments.Text("-logFile"));
    SceneDrawing world(*display);
    // The task keeps references to the display and the world over its wait. Declared after both,
    // it is destroyed before them.
    Task<> preparing = Prepare(*display, world);
    Ui::InterfaceRenderer interface(*display);
    ShowPointer(*display, interface);
    // The pointer's size follows from the canvas scale, so a new size of the screen needs a new
    // drawing.
    Subscription resizing = MainScreen().OnResize.Subscribe([&] { ShowPointer(*display, interface); });
    Subscription speakers = MainMixer().OpenSpeakers();
    const std::string scene = arguments.Text("--scene");
    // These scenes don't touch the data folder, so a refusal kept above doesn't stop them.
    if (std::ranges::count(ScenesOfTheirOwn, scene)) {
        LoadSettings();
        return ShowUntilQuit(Scenes::Load(scene));
    }

    try {
        // Behind this line the folder has a value: where emplace threw, there is a refusal.
        if (refusal) std::rethrow_exception(refusal);
        ReloaderManager client({.DataFolder = *folder,
                                .Settings = arguments.Text("--settings"),
                                .Scene = scene == SceneService::BootScene ? "" : scene,
                                .Display = &*display});
        const int code = RunUntilEnd(PlayUntilQuit(client));
        // Reached after an orderly end alone; a failure jumps over it, and the place kept before
        // stays.
        if (!window.IsOffscreen) KeepPlace(*folder, display->Place());
        return code;
    } catch (const std::exception& error) {
        if (!window.IsOffscreen) ShowRefusal(error.what());
        // Once the player has closed the note, main still gets the error, for the terminal and the
        // exit code.
        throw;
    }
}

} // namespace Quarvel
