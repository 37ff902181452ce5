#include "tests/support/monkey.h"

#include <fmt/ranges.h>

#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "devtools/cheats/meta_cheat_logic.h"
#include "devtools/emulation/emulated_backend.h"
#include "engine/core/log.h"
#include "engine/input/desktop.h"
#include "engine/input/simulated_input.h"
#include "engine/ui/interface.h"

namespace Tests {

using namespace Engine;
using namespace Quarvel;

namespace {

constexpr int MovesADay = 400;
constexpr const char* Cut = "the monkey has cut the line";
constexpr const char* Words[] = {"test_2", "Zoë", "<b>", "{0}", "  ", "Привет", "WWWWWWWWWWWWWWWWWWWWWWWW"};
constexpr glm::ivec2 Shapes[] = {Screen::UsualSize, {1680, 720}, {1024, 768}, {640, 360}, {1920, 1080}};

bool StartsMatch(const std::string& control) {
    return control.find("PlayButton") != std::string::npos || control.ends_with("Training");
}

SceneObject* PressedThrough(SceneObject* object) {
    while (object && !object->Find<Ui::IPressHandler>())
        object = object->Parent();
    return object;
}

} // namespace

Monkey::Monkey(const std::filesystem::path& folder, unsigned seed, Wealth wealth)
    : ClientPlayer(folder), _dice(seed), _browser(Desktop::CatchUrls([](auto&) {})) {
    _logListener = Log::AddListener([this](const Log::Line& line) {
        constexpr std::string_view shown = "[GuiService]: Show window = ";
        if (line.Text.starts_with(shown))
            WindowsReached.insert(line.Text.substr(shown.size(), line.Text.find(" type") - shown.size()));
    });
    OwnCalendar();
    ShortenMatches(8);
    Launch();
    WaitForStart();
    MetaCheatLogic cheats(Client->Services());
    if (wealth == Wealth::Rich) cheats.AddAllCurrencies(5000);
    if (wealth == Wealth::Everything) cheats.GiveEverything();
}

Monkey::~Monkey() {
    Quit();
    Log::RemoveListener(_logListener);
}

void Monkey::Play(int moves) {
    for (int move = 1; move <= moves; move++) {
        Move();
        if (move % MovesADay != 0 && move != moves) continue;
        ReturnToShip();
        for (int more = Roll(8); more > 0; more--)
            Move();
        SkippedSeconds += 24 * 60 * 60; // under whatever is open
    }
}

void Monkey::Move() {
    if (Roll(60) == 0) Happen();
    int kind = Roll(100);
    if (kind < 4) {
        ClickTwoAtOnce();
    } else if (kind < 64) {
        ClickSomething();
    } else if (kind < 68) {
        StartMatch();
    } else if (kind < 78) {
        ClickAt(Anywhere());
        Note("a click");
    } else if (kind < 86) {
        DragSomewhere();
        Note("a drag");
    } else if (kind < 90) {
        Simulate::TurnWheel({0, Roll(11) - 5});
        Note("the wheel");
    } else if (kind < 95) {
        Type(Words[Roll(std::size(Words))]);
        if (Roll(3) == 0) Hit(KeyCode::Return);
        Note("typing");
    } else {
        Hit(KeyCode::Escape);
        Note("Escape");
    }
    Frames(Roll(4) == 0 ? Roll(3) : Roll(24));
}

// What doesn't wait for him, just before he does something.
void Monkey::Happen() {
    if (!Client->IsStarted()) return;
    switch (Roll(8)) {
    case 0:
        SkippedSeconds += 24 * 60 * 60;
        Note("a new day");
        break;
    case 1:
        Client->Reload();
        Note("a reload");
        break;
    case 2:
        Get<EmulatedBackend>().Squad().SendInvite("theirs", {"test_1"});
        Note("an invitation");
        break;
    case 3:
        StartMatch();
        Frames(Roll(200)); // about when it is found
        break;
    case 4:
        Get<EmulateConnectionSystem>().Disconnect(NetworkError(Cut));
        Note("a lost line");
        break;
    case 5:
        Display().Resize(Shapes[Roll(std::size(Shapes))]);
        Note("a window of another shape");
        break;
    case 6:
        Simulate::Focus(false);
        Frames(Roll(200));
        Simulate::Focus(true);
        Note("a look elsewhere");
        break;
    case 7:
        Launch();
        WaitForStart();
        Note("a restart");
        break;
    }
    Frames(Roll(12));
}

// With two fingers, or with one and Escape.
void Monkey::ClickTwoAtOnce() {
    const std::vector<Control> controls = Controls();
    if (controls.empty()) return;
    const Control &one = controls[Roll(controls.size())], &other = controls[Roll(controls.size())];
    Simulate::FingerDown(0, one.Place);
    const bool isEscape = Roll(3) == 0;
    isEscape ? Simulate::Press(KeyCode::Escape) : Simulate::FingerDown(1, other.Place);
    Frames(1 + Roll(6));
    Simulate::FingerUp(0, one.Place);
    isEscape ? Simulate::Release(KeyCode::Escape) : Simulate::FingerUp(1, other.Place);
    Frames();
    Note(fmt::format("{0} and at once {1}", one.Path, isEscape ? "Escape" : other.Path));
}

void Monkey::ClickSomething() {
    std::vector<Control> controls = Controls();
    std::erase_if(controls, [](auto& control) { return StartsMatch(control.Path); });
    if (controls.empty()) return ClickAt(Anywhere());
    const Control* chosen = &controls[Roll(controls.size())];
    for (int rival = 0; rival < 2; rival++) {
        const Control& other = controls[Roll(controls.size())];
        if (_tries[other.Path] < _tries[chosen->Path]) chosen = &other;
    }
    ClickOnceOrTwice(*chosen);
}

void Monkey::StartMatch() {
    std::vector<Control> controls = Controls();
    std::erase_if(controls, [](auto& control) { return !StartsMatch(control.Path); });
    if (!controls.empty()) ClickOnceOrTwice(controls[Roll(controls.size())]);
}

void Monkey::ClickOnceOrTwice(const Control& control) {
    _tries[control.Path]++;
    ClickAt(control.Place);
    Note(control.Path);
    if (Roll(3) != 0) return;
    Frames(2 + Roll(18));
    ClickAt(control.Place);
    Note("again");
}

void Monkey::DragSomewhere() {
    glm::vec2 from = Anywhere(), to = Anywhere();
    MoveTo(from);
    Simulate::Press(KeyCode::MouseLeft);
    for (float share : {0.f, 0.2f, 0.5f, 1.f})
        MoveTo(glm::mix(from, to, share));
    Simulate::Release(KeyCode::MouseLeft);
    Frames();
}

void Monkey::ReturnToShip() {
    for (int attempt = 0; attempt < 300; attempt++) {
        if (IsOnBareShip()) return;
        if (attempt % 3 == 2) {
            ClickSomething();
        } else {
            Hit(KeyCode::Escape);
            Note("Escape");
        }
        Wait(0.7);
    }
    Stuck.push_back(fmt::format("{0}\n  after {1}", Text({}), fmt::join(_lastMoves, ", ")));
    fmt::print(stderr, "stuck: {0}\n", Stuck.back());
    Picture("monkey_stuck");
    Launch();
    WaitForStart();
}

bool Monkey::IsOnBareShip() const {
    if (!Client->IsStarted() || Get<SceneService>().LoadedScene().Peek() != "Lobby") return false;
    const WindowLogic& windows = Get<GuiService>().Logic();
    return !windows.CurrentWindow() && std::ranges::any_of(Controls(), [](auto& control) {
        return control.Path.find("PlayButton") != std::string::npos;
    });
}

std::vector<Monkey::Control> Monkey::Controls() const {
    std::vector<std::pair<SceneObject*, glm::vec2>> candidates;
    Ui::MainInterface().Settle();
    for (const auto& [graphic, around] : Ui::MainInterface().Graphics()) {
        SceneObject* control =
            graphic->Hit && around.TakesPointers ? PressedThrough(&graphic->Object()) : nullptr;
        if (!control || (!candidates.empty() && candidates.back().first == control)) continue;
        Ui::Box box = graphic->GetRect().ScreenBox().Within(around.Clip).Within({{}, MainScreen().Size()});
        if (!box.IsEmpty()) candidates.emplace_back(control, glm::floor(box.Center()));
    }
    std::vector<Control> controls;
    for (auto [control, place] : candidates)
        if (PressedThrough(Ui::MainInterface().ObjectAt(place)) == control)
            controls.push_back({control->Path(), place});
    return controls;
}

void Monkey::Note(std::string move) {
    _lastMoves.push_back(std::move(move));
    if (_lastMoves.size() > 6) _lastMoves.pop_front();
    for (const std::string& error : TakeErrors())
        if (error.find(Cut) == error.npos)
            Errors.push_back(fmt::format("{0}\n  after {1}", error, fmt::join(_lastMoves, ", ")));
}

glm::vec2 Monkey::Anywhere() {
    return {Roll(MainScreen().Size().x), Roll(MainScreen().Size().y)};
}

} // namespace Tests
