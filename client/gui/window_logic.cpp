/*
 * Records which window lies in which layer and gives each its sorting order. Dialogs form a list
 * with the front one last, the open screen has a stack of screens to come back to, and the other
 * layers hold one window each. A flow calls StartShow before the view moves and FinishShow after
 * it, likewise StartHide and FinishHide, and Withdraw when a showing came to nothing. CloseAll
 * bypasses these steps and hides the windows directly.
 */
#include "client/gui/window_logic.h"

#include <fmt/ranges.h>

#include "client/view_components/states/state_component.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/contracts/hard_code_ids.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr int OrderStep = HardCodeIds::MaxOrderLayer;

// The array follows the sequence of WindowType, so a change there needs one here. Both kinds of
// screen lie at 100, the environment at 200, and dialogs start at 300.
int BaseOrder(WindowType type) {
    constexpr int orders[] = {600, 100, 500, 400, 300, 200, 100, 300};
    return orders[static_cast<int>(type)];
}

bool IsScreen(WindowType type) {
    return type == WindowType::Screen || type == WindowType::RoomScreen;
}

/// These come in above their place and sink below it as they go.
bool Slides(WindowType type) {
    return IsScreen(type) || type == WindowType::Environment;
}

std::string NameOf(const WindowLogic::WindowPtr& window) {
    return window ? window->Name() : "";
}

} // namespace

WindowLogic::WindowLogic(GuiLogicContainer& container) : _container(&container) {
    SwitchFadeOff();
}

// ---- who is where

WindowLogic::WindowPtr* WindowLogic::SingleLayer(WindowType type) {
    switch (type) {
    case WindowType::Cheat:
        return &_cheats;
    case WindowType::Debug:
        return &_debug;
    case WindowType::Loader:
        return &_loading;
    case WindowType::Environment:
        return &_environment;
    default:
        // Dialogs and screens have no such slot, so callers handle those types before they use the
        // result.
        return nullptr;
    }
}

WindowLogic::WindowPtr WindowLogic::CurrentWindow() const {
    return _dialogs.empty() ? _screen.Peek() : _dialogs.back();
}

WindowLogic::WindowPtr WindowLogic::CurrentOrEnvironment() const {
    WindowPtr current = CurrentWindow();
    return current ? current : _environment;
}

// Screens that wait in the stack don't count as open, so showing one again goes through the whole
// flow.
bool WindowLogic::IsOpen(const Window& window) const {
    auto isIt = [&](const WindowPtr& other) { return other.get() == &window; };
    return std::ranges::any_of(_dialogs, isIt) || isIt(_screen.Peek()) || isIt(_environment) ||
           isIt(_loading) || isIt(_debug) || isIt(_cheats);
}

int WindowLogic::GetCountWindows(const std::vector<WindowType>& types) const {
    int count = 0;
    // With two dialogs and a loader open, {Dialog, Loader} gives 2 + 1 = 3.
    for (WindowType type : types) {
        if (IsDialogWindow(type))
            count += static_cast<int>(_dialogs.size());
        else
            count += (IsScreen(type) ? _screen.Peek() : *const_cast<WindowLogic*>(this)->SingleLayer(type)) !=
                     nullptr;
    }
    return count;
}

// ---- the steps of the flows

WindowLogic::WindowPtr WindowLogic::StartShow(const WindowPtr& window) {
    const WindowContext& context = window->Context();
    Ui::PressRow& presses = Ui::MainInterface().Pointers.Row;
    context.IsQuestion() ? presses.AskInFront() : presses.GoOnInFront();
    WindowType type = context.SortWindowType;
    int order = BaseOrder(type);
    // It comes in one step above its base, in front of what it replaces; FinishShow lets it down.
    if (Slides(type)) order += OrderStep;
    // Worked out before the window joins the dialogs, or NextDialogOrder would read its own order.
    if (IsDialogWindow(type)) order = NextDialogOrder() + context.SortingOrderIncrement;
    window->WindowModel()->Order.Set(order);

    WindowPtr replaced;
    if (IsDialogWindow(type)) {
        if (context.ShowFade) ShowFade(order - 1);
        _dialogs.push_back(window);
    } else if (IsScreen(type)) {
        replaced = _screen.Peek();
        std::erase(_stack, window);
        // Only a Screen leaves something to come back to. When Screen B covers A, the stack is
        // [A]; RoomScreen C over B adds nothing, so closing C brings back A.
        if (replaced && replaced->Name() != window->Name() && type == WindowType::Screen)
            _stack.push_back(replaced);
        _screen.Set(window);
    } else {
        replaced = std::exchange(*SingleLayer(type), window);
        if (type == WindowType::Environment) replaced = nullptr; // whoever has shown it hides it
    }
    // A copy, because SendNavigation overwrites _last before it reads `from`.
    SendNavigation(std::string(_last), window);
    _windowStartShow.Set(window);
    return replaced;
}

// The last dialog's increment is taken off, so increments don't add up. A first dialog with
// increment 5 gets 305, and the next starts from 305 - 5 + OrderStep.
int WindowLogic::NextDialogOrder() const {
    if (_dialogs.empty()) return BaseOrder(WindowType::Dialog);
    // Not by their number: one further down may have closed.
    const Window& last = *_dialogs.back();
    return last.WindowModel()->Order.Peek() - last.Context().SortingOrderIncrement + OrderStep;
}

void WindowLogic::FinishShow(const WindowPtr& window) {
    WindowType type = window->Context().SortWindowType;
    if (Slides(type)) window->WindowModel()->Order.Set(BaseOrder(type));
    _windowShowed.Set(window);
}

// If the window still has its place, the replaced one gets it back: a screen through the stack,
// from which StartHide pops it, any other by being put into the slot that StartHide has emptied.
// If the place is already lost, the replaced window is hidden here, unless it is open again.
void WindowLogic::Withdraw(const WindowPtr& window, const WindowPtr& replaced) {
    bool comesBack = replaced && IsOpen(*window);
    bool isScreen = IsScreen(window->Context().SortWindowType);
    if (comesBack && isScreen && (_stack.empty() || _stack.back() != replaced)) _stack.push_back(replaced);
    StartHide(*window);
    if (comesBack && !isScreen) *SingleLayer(window->Context().SortWindowType) = replaced;
    if (replaced && !comesBack && !IsOpen(*replaced)) replaced->HideFromShow();
}

WindowLogic::WindowPtr WindowLogic::PopScreen() {
    WindowPtr below;
    if (!_stack.empty()) {
        below = _stack.back();
        _stack.pop_back();
    }
    _screen.Set(below);
    return below;
}

// The caller must own the window, since its layer lets go of it here. A screen that closes while
// covered just leaves the stack and uncovers nothing.
WindowLogic::WindowPtr WindowLogic::StartHide(Window& window) {
    Ui::MainInterface().Pointers.Row.IgnoreSecondPressBelow();
    WindowType type = window.Context().SortWindowType;
    auto isIt = [&](const WindowPtr& other) { return other.get() == &window; };
    // It sinks below the base, so that the uncovered screen, placed at the base, comes in over it.
    if (Slides(type)) window.WindowModel()->Order.Set(BaseOrder(type) - OrderStep);

    WindowPtr uncovered;
    if (IsDialogWindow(type)) {
        bool hadFade = std::erase_if(_dialogs, isIt) > 0 && window.Context().ShowFade;
        if (hadFade) LowerFade();
    } else if (IsScreen(type)) {
        std::erase_if(_stack, isIt);
        if (isIt(_screen.Peek())) uncovered = PopScreen();
        if (uncovered) uncovered->WindowModel()->Order.Set(BaseOrder(type));
    } else if (isIt(*SingleLayer(type))) {
        *SingleLayer(type) = nullptr;
    }
    SendNavigation(window.Name(), CurrentOrEnvironment());
    _windowStartShow.Set(CurrentOrEnvironment());
    return uncovered;
}

// A window that is still coming in doesn't count; its own FinishShow reports it.
void WindowLogic::FinishHide() {
    auto isShown = [](const WindowPtr& window) { return window && window->State() == ViewState::FinishShow; };
    _windowShowed.Set(isShown(CurrentWindow()) ? CurrentWindow()
                      : isShown(_environment)  ? _environment
                                               : nullptr);
}

void WindowLogic::SendNavigation(const std::string& from, const WindowPtr& to) {
    _last = NameOf(to);
    AnalyticEvent event(AnalyticEventType::Navigation);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::To, _last)
                              .AddParam(AnalyticDynamicParamObject::From, from));
}

// ---- the fade and the locks

void WindowLogic::ShowFade(int order) {
    // A fade-out still under way would switch the fade off again when its animation ends.
    _fading.Drop();
    SceneObject& fade = *_container->_fade;
    fade.SetActive(true);
    fade.Find<StateComponent>()->SetValue("Show");
    fade.Find<Ui::Canvas>()->SortingOrder = order;
}

void WindowLogic::LowerFade() {
    if (_dialogs.empty()) {
        _fading = FadeOut();
        return;
    }
    // The frontmost dialog that dims gets the fade. With two such at 300 and 300 + OrderStep,
    // closing the front one moves the fade to 299.
    auto below = std::find_if(_dialogs.rbegin(), _dialogs.rend(),
                              [](const WindowPtr& dialog) { return dialog->Context().ShowFade; });
    if (below == _dialogs.rend()) return SwitchFadeOff();
    _container->_fade->Find<Ui::Canvas>()->SortingOrder = (*below)->WindowModel()->Order.Peek() - 1;
}

Task<> WindowLogic::FadeOut() {
    SceneObject& fade = *_container->_fade;
    co_await fade.Find<StateComponent>()->SetValueAsync("Hide");
    fade.SetActive(false);
}

void WindowLogic::SwitchFadeOff() {
    _fading.Drop();
    _container->_fade->SetActive(false);
}

void WindowLogic::Block(bool isBlock, int lock) {
    // A plain flag, not a count: one release clears it, whichever lock it was for.
    _isProgress = isBlock;
    if (!_container) return;
    LockGuiObject& object = *_container->_locks.at(lock);
    isBlock ? object.SetTimer(_container->_maxTime) : object.ResetTimer();
}

Subscription WindowLogic::BlockWhileKept(int lock) {
    Block(true, lock);
    // Weak, because the subscription may outlive this object; its release then does nothing.
    return OnRelease([weak = std::weak_ptr(_self), lock] {
        if (auto self = weak.lock()) (*self)->Block(false, lock);
    });
}

// ---- closing

bool WindowLogic::CloseCurrent() {
    WindowPtr current = CurrentWindow();
    if (!current || !current->Context().CanBeDismissed) return false;
    // The view has used the key itself, so the window stays. The result tells whether a window
    // closes, not whether the key was used.
    if (current->View() && current->View()->OnBack()) return false;
    Ui::MainInterface().Pointers.Row.OnBackKey();
    current->HideAsync();
    return true;
}

Task<> WindowLogic::CloseAllDialogs(bool waitAnimation) {
    // A copy, since the list shrinks below. A dialog opened during a wait isn't in it and stays,
    // and so the fade isn't switched off.
    std::vector<WindowPtr> dialogs = _dialogs;
    for (const WindowPtr& dialog : dialogs) {
        Signal<> hidden = dialog->HideFromShow();
        // HideFromShow doesn't touch the layers, so the dialog is taken out here.
        std::erase(_dialogs, dialog);
        if (waitAnimation) co_await hidden.End();
    }
    if (_dialogs.empty()) SwitchFadeOff();
}

Task<> WindowLogic::CloseAll(bool exceptEnvironment, bool waitAnimation) {
    co_await CloseAllDialogs(waitAnimation);
    // Looked up anew each round, so a screen opened during a wait is closed as well. One that lay
    // covered and is already hidden takes no time.
    while (WindowPtr screen = _screen.Peek()) {
        PopScreen();
        Signal<> hidden = screen->HideFromShow();
        if (waitAnimation) co_await hidden.End();
    }
    while (!exceptEnvironment && _environment) {
        Signal<> hidden = std::exchange(_environment, nullptr)->HideFromShow();
        if (waitAnimation) co_await hidden.End();
    }
}

void WindowLogic::Dispose() {
    // The fade-out goes first, as it would still touch the fade. The windows are let go without
    // being hidden.
    _fading.Drop();
    _cheats = _debug = _loading = _environment = nullptr;
    _dialogs.clear();
    _stack.clear();
}

// ---- the rest

void WindowLogic::SetTutorial(SceneObject& tutorial) {
    _container->_tutorial = &tutorial;
    tutorial.MoveTo(_container->Object(), Keep::Local);
    tutorial.SetActive(false);
}

IAnalyticTracker::Values WindowLogic::TrackValues() {
    // Read whenever the value is asked for, so this object must outlive whoever keeps the
    // function.
    return {{AnalyticStaticParam::CurrentWindow, [this] {
                 WindowPtr current = CurrentOrEnvironment();
                 return current ? AnalyticObject(current->Name()) : AnalyticObject();
             }}};
}

std::string WindowLogic::ToString() const {
    std::vector<std::string> dialogs;
    // The list runs from the rearmost dialog to the front one.
    std::ranges::transform(_dialogs, std::back_inserter(dialogs), NameOf);
    return fmt::format("Current Persistent = {0}\nCurrent Loading    = {1}\nCurrent Debug      = {2}\n"
                       "Current Cheats     = {3}\nList Screen        = {4}",
                       NameOf(_environment), NameOf(_loading), NameOf(_debug), NameOf(_cheats),
                       fmt::join(dialogs, ", "));
}

} // namespace Quarvel
