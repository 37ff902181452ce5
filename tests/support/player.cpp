#include "tests/support/player.h"

#include <thread>

#include <mutex>

#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/input/simulated_input.h"
#include "engine/rendering/drawing/scene_drawing.h"
#include "engine/scenes/content_reader.h"
#include "engine/scenes/scene_loop.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "engine/ui/interface_renderer.h"
#include "engine/ui/label.h"

namespace Tests {

using namespace Engine;

namespace {

bool IsWithin(const SceneObject* object, const SceneObject& top) {
    while (object && object != &top)
        object = object->Parent();
    return object != nullptr;
}

/// The nearest ones below the top that have the name, where no other of that name lies between.
void Collect(const SceneObject& top, std::string_view name, std::vector<SceneObject*>& found) {
    for (const auto& child : top.Children()) {
        if (!child->IsActiveSelf()) continue;
        child->Name == name ? found.push_back(child.get()) : Collect(*child, name, found);
    }
}

std::vector<const Ui::Graphic*> Drawn() {
    Ui::MainInterface().Settle();
    std::vector<const Ui::Graphic*> drawn;
    for (const auto& [graphic, around] : Ui::MainInterface().Graphics()) {
        Ui::Box box = around.ToScreen.Bounds(graphic->GetRect().LocalBox().Grown(0.01f));
        bool isSeen = !box.Within(around.Clip).Within({{}, MainScreen().Size()}).IsEmpty();
        if (isSeen && around.Alpha * graphic->Color.A > 0.01f && !dynamic_cast<Ui::HitArea*>(graphic))
            drawn.push_back(graphic);
    }
    return drawn;
}

} // namespace

struct Player::State {
    Subscription Listening = MainInput().Listen();
    std::optional<Engine::Display> Display;
    std::optional<SceneDrawing> World;
    std::optional<Ui::InterfaceRenderer> Interface;

    std::chrono::steady_clock::time_point LastFrame = std::chrono::steady_clock::now();

    int LogListener = 0;
    std::mutex LogLock;
    std::vector<std::string> Errors, ExpectedErrors;
};

Player::Player(glm::ivec2 screenSize) : _state(std::make_unique<State>()) {
    MainScreen().SetSize(screenSize);
    _state->LogListener = Log::AddListener([state = _state.get()](const Log::Line& line) {
        std::lock_guard lock(state->LogLock);
        if (line.Type != Log::Kind::Plain && line.Type != Log::Kind::Warning)
            state->Errors.push_back(line.Text);
    });
}

Player::~Player() {
    Ui::MainInterface().ClearInput();
    for (Scene* scene : Scenes::Loaded())
        Scenes::Unload(*scene);
    for (int i = 0; i < 10; i++)
        MainLoop().Step(0.1); // or the next player's first click could make a double click of the last
    Log::RemoveListener(_state->LogListener);
    for (const std::string& part : _state->ExpectedErrors) {
        auto fits = [&](const std::string& line) { return line.find(part) != line.npos; };
        if (std::erase_if(_state->Errors, fits) == 0) ADD_FAILURE() << "No error said: " << part;
    }
    for (const std::string& line : _state->Errors)
        ADD_FAILURE() << "An error was logged: " << line;
    _state.reset();
    MainScreen().SetSize(Screen::UsualSize);
}

void Player::ExpectError(std::string part) {
    _state->ExpectedErrors.push_back(std::move(part));
}

std::vector<std::string> Player::TakeErrors() {
    std::lock_guard lock(_state->LogLock);
    return std::exchange(_state->Errors, {});
}

SceneObject& Player::Make(std::string_view json, SceneObject* parent) {
    ContentReader reader = ContentReader::OfText("the test's content", json);
    std::unique_ptr<Referable> original = reader.Make();
    reader.Fill();
    return Instantiate(dynamic_cast<SceneObject&>(*original), parent);
}

// ---- time

void Player::Frames(int count) {
    using Seconds = std::chrono::duration<double>;
    while (count-- > 0) {
        if (IsInRealTime) std::this_thread::sleep_until(_state->LastFrame + Seconds(FrameLength));
        auto last = std::exchange(_state->LastFrame, std::chrono::steady_clock::now());
        MainLoop().Step(IsInRealTime ? Seconds(_state->LastFrame - last).count() : FrameLength);
        if (AfterFrame) AfterFrame();
    }
}

void Player::Wait(double seconds) {
    Frames(static_cast<int>(std::ceil(seconds / FrameLength - 1e-6)));
}

void Player::WaitUntil(const std::function<bool()>& condition, std::string_view what, double seconds) {
    for (double waited = 0; !condition(); waited += FrameLength) {
        if (waited > seconds)
            throw std::runtime_error(
                fmt::format("waited {0} s for {1}; the screen says: {2}", seconds, what, Text({})));
        Frames();
    }
}

void Player::WaitFor(std::string_view path) {
    WaitUntil([&] { return std::holds_alternative<glm::vec2>(TryAim(path)); }, path);
}

void Player::WaitUntilGone(std::string_view path) {
    WaitUntil([&] { return !TryFind(path); }, fmt::format("the end of {0}", path));
}

void Player::WaitForText(std::string_view text) {
    WaitUntil([&] { return SeesText(text); }, fmt::format("\"{0}\"", text));
}

// ---- eyes

SceneObject* Player::TryFind(std::string_view path) const {
    std::vector<SceneObject*> found{&SceneLoop::Get().Kept.Top};
    for (Scene* scene : Scenes::Loaded())
        found.push_back(&scene->Top);
    while (!path.empty()) {
        std::string_view step = path.substr(0, path.find('/')), name = step.substr(0, step.find('['));
        path.remove_prefix(std::min(step.size() + 1, path.size()));
        for (const SceneObject* top : std::exchange(found, {}))
            Collect(*top, name, found);
        if (name == step) continue;
        std::size_t index = std::stoul(std::string(step.substr(name.size() + 1)));
        if (index >= found.size()) return nullptr;
        found = {found[index]};
    }
    return found.empty() ? nullptr : found.front();
}

SceneObject& Player::Find(std::string_view path) const {
    if (SceneObject* object = TryFind(path)) return *object;
    throw std::runtime_error(fmt::format("there is no active {0}", path));
}

Ui::Box Player::BoxOf(std::string_view path) const {
    Ui::MainInterface().Settle();
    return Find<Ui::Rect>(path).ScreenBox();
}

bool Player::Sees(std::string_view path) const {
    const SceneObject* top = TryFind(path);
    return top &&
           std::ranges::any_of(Drawn(), [&](auto* graphic) { return IsWithin(&graphic->Object(), *top); });
}

std::vector<std::string> Player::Texts(std::string_view path) const {
    const SceneObject* top = path.empty() ? nullptr : &Find(path);
    std::vector<std::string> texts;
    for (const Ui::Graphic* graphic : Drawn()) {
        auto* label = dynamic_cast<const Ui::Label*>(graphic);
        if (!label || label->VisibleLetters == 0 || (top && !IsWithin(&label->Object(), *top))) continue;
        if (std::string text = label->PlainText(); !text.empty()) texts.push_back(text);
    }
    return texts;
}

std::string Player::Text(std::string_view path) const {
    return fmt::format("{0}", fmt::join(Texts(path), " "));
}

bool Player::SeesText(std::string_view text) const {
    return std::ranges::any_of(Texts(),
                               [&](const std::string& seen) { return seen.find(text) != seen.npos; });
}

Display& Player::Display() {
    if (!_state->Display) {
        _state->Display.emplace(DisplaySettings{
            .Place = {.Size = MainScreen().Size()}, .IsOffscreen = true, .DrawsEachFrame = false});
        _state->World.emplace(*_state->Display);
        _state->Interface.emplace(*_state->Display);
    }
    return *_state->Display;
}

void Player::WarmUp() {
    Display();
    _state->World->WarmUp();
}

Picture Player::Picture(std::string_view name) {
    Engine::Picture picture = Display().Capture();
    if (!name.empty()) picture.SavePng(fmt::format("build/pictures/{0}.png", name));
    return picture;
}

// ---- hands

std::variant<glm::vec2, std::string> Player::TryAim(std::string_view path) const {
    const SceneObject* object = TryFind(path);
    if (object == nullptr) return fmt::format("there is no active {0}", path);
    Ui::Box box = BoxOf(path).Within({{}, MainScreen().Size()});
    if (box.IsEmpty()) return fmt::format("{0} is off the screen", path);
    // Its middle, or else a corner that peeps out.
    const SceneObject* cover = Ui::MainInterface().ObjectAt(box.Center());
    for (glm::vec2 share : {glm::vec2(0.5f), {0.1f, 0.1f}, {0.9f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.9f}}) {
        glm::vec2 point = glm::floor(box.Min + box.Size() * share);
        auto [hit, isInteractable] = Ui::MainInterface().TargetAt(point);
        if (IsWithin(hit, *object) && !isInteractable) return fmt::format("{0} takes no input", path);
        if (IsWithin(hit, *object)) return point;
    }
    return fmt::format("a pointer at {0} hits {1}", path, cover ? cover->Path() : "nothing");
}

glm::vec2 Player::Aim(std::string_view path) {
    auto aim = TryAim(path);
    if (auto* reason = std::get_if<std::string>(&aim)) throw std::runtime_error(*reason);
    return std::get<glm::vec2>(aim);
}

void Player::Hover(std::string_view path) {
    MoveTo(Aim(path));
}

void Player::Press(std::string_view path) {
    Hover(path);
    SceneObject* hit = Ui::MainInterface().ObjectAt(MainInput().MousePosition());
    auto listens = [](const auto& component) {
        return component->IsRunning() && (dynamic_cast<Ui::IPressHandler*>(component.get()) ||
                                          dynamic_cast<Ui::IDragHandler*>(component.get()));
    };
    while (hit && std::ranges::none_of(hit->Components(), listens))
        hit = hit->Parent();
    if (hit == nullptr) throw std::runtime_error(fmt::format("nothing listens to a press on {0}", path));
    Simulate::Press(KeyCode::MouseLeft);
    Frames();
}

void Player::Release() {
    Simulate::Release(KeyCode::MouseLeft);
    Frames();
}

void Player::Click(std::string_view path) {
    Press(path);
    Release();
}

void Player::Drag(std::string_view path, glm::vec2 pixels) {
    constexpr int steps = 15;
    Press(path);
    glm::vec2 start = MainInput().MousePosition();
    for (int step = 1; step <= steps; step++)
        MoveTo(start + pixels * (static_cast<float>(step) / steps));
    Wait(1);
    Release();
}

void Player::Scroll(std::string_view path, float notches) {
    Hover(path);
    Simulate::TurnWheel({0, notches});
    Wait(0.6);
}

void Player::Tap(std::string_view path) {
    glm::vec2 point = Aim(path);
    Simulate::FingerDown(0, point);
    Frames();
    Simulate::FingerUp(0, point);
    Frames();
}

void Player::MoveTo(glm::vec2 pixel) {
    Simulate::MoveMouse(pixel);
    Frames();
}

void Player::ClickAt(glm::vec2 pixel) {
    MoveTo(pixel);
    Hit(KeyCode::MouseLeft);
}

void Player::Hit(KeyCode key) {
    Hold(key, FrameLength);
}

void Player::Hold(KeyCode key, double seconds) {
    Simulate::Press(key);
    Wait(seconds);
    Simulate::Release(key);
    Frames();
}

void Player::Type(std::string_view text) {
    Simulate::Type(text);
    Frames();
}

} // namespace Tests
