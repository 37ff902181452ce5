/*
 * Puts each showing and hiding of a window through two queues. A flow moves the window in or out
 * of its layer through WindowLogic, and queues a motion that drives the model and the view.
 * Windows that get covered or uncovered have their motions queued directly. A view is taken for a
 * showing and goes back to ViewsStorage in Unbind, also after a failure, and the model is hidden
 * and disposed with its last window.
 */
#include "client/gui/window.h"

#include "client/gui/gui_service.h"
#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

namespace {

template<class... Args>
void TraceWindow(fmt::format_string<Args...> text, Args&&... args) {
    ClientHandlerUtility::Trace(fmt::format(text, std::forward<Args>(args)...), ClientLogType::GuiService);
}

/// A click or a key that comes sooner was meant for what was there before.
constexpr double TimeToSee = 0.3;

/// Its first frame may have taken long, and what was pressed meanwhile comes with the next one. Fields, and
/// whoever takes Escape before the windows hear of it, don't ask whether these are blocked.
Task<> UntilSeen(bool isQuestion) {
    Subscription deafness = MainInput().Polled.Subscribe([] { MainInput().TakeKeysAway(); });
    co_await MainLoop().NextFrame();
    if (isQuestion) co_await MainLoop().AfterRealTime(TimeToSee);
}

Task<> ReleaseAfter(Task<> end, Subscription lock) {
    co_await end;
    lock.reset();
}

} // namespace

Window::Window(GuiService& gui, const WindowKind& kind)
    : _gui(&gui), _kind(kind), _model(gui.Views().GetViewModel(kind)) {
    TakeView();
}

// The view that the constructor took goes back if no showing has used it. After a hiding, Unbind
// has returned it already.
Window::~Window() {
    if (_gui && !_gui->IsDisposed() && _view && _state == ViewState::FinishHide)
        _gui->Views().UnloadView(_kind, *_view);
}

void Window::TakeView() {
    if (!_view) _view = &_gui->Views().LoadView(_kind);
    _context = _view->Context();
}

std::function<void()> Window::CloseRequest() {
    // Weak, so that the model and the view, which are given this function, don't keep the window
    // alive.
    return [weak = weak_from_this()] {
        if (auto self = weak.lock()) self->HideAsync();
    };
}

// ---- one after the other

Signal<> Window::Enqueue(Queue& queue, Work work) {
    if (!_gui || _gui->IsDisposed()) return Signal<>::Completed();
    // Only the last request is compared: with a show running and a hide queued, another show
    // becomes the third in line.
    if (queue.Last == work && !queue.End.Done()) return queue.End;
    Queue own{work};
    // The queue names the new work before it starts, so a request made from inside it finds it
    // there. Flows and motions need separate queues: a flow waits for its motion, and in a shared
    // one it would wait for itself.
    _gui->RunFlow(Run(shared_from_this(), std::exchange(queue, own), own));
    return own.End;
}

// `self` holds the window until the work is over, even when its layer has let go of it. A failure
// of the work before doesn't stop this one.
Task<> Window::Run(std::shared_ptr<Window> self, Queue before, Queue own) {
    if (before.Last) co_await before.End.End();
    std::exception_ptr failure;
    try {
        co_await (*self.*own.Last)();
    } catch (...) {
        failure = std::current_exception();
    }
    failure ? own.End.Fail(failure) : own.End.Complete();
}

Signal<> Window::ShowAsync() {
    return Enqueue(_flows, &Window::ShowFlow);
}

Signal<> Window::HideAsync() {
    return Enqueue(_flows, &Window::HideFlow);
}

Signal<> Window::ShowFromHide() {
    TraceWindow("Show from hide window = {0}", Name());
    return Enqueue(_motions, &Window::ShowView);
}

Signal<> Window::HideFromShow() {
    TraceWindow("Hide from show window = {0}", Name());
    return Enqueue(_motions, &Window::HideView);
}

// ---- the flows

Task<> Window::ShowFlow() {
    WindowLogic& logic = _gui->Logic();
    std::shared_ptr<Window> self = shared_from_this();
    if (logic.IsOpen(*this)) co_return;

    TraceWindow("Show from interface window = {0} start", Name());
    Subscription lock = logic.BlockWhileKept(WindowLogic::FlowLock);
    Task<> untilSeen = UntilSeen(_context.IsQuestion());
    std::shared_ptr<Window> replaced = logic.StartShow(self);
    Signal<> shown = Enqueue(_motions, &Window::ShowView);
    co_await shown.End();
    // The window didn't stay, so its place is given back before the failure is passed on.
    if (_state == ViewState::FinishHide) logic.Withdraw(self, replaced);
    shown.ThrowIfFailed();
    ClientHandlerUtility::Info(
        fmt::format("Show window = {0} type = {1} ", Name(), EnumText(_context.SortWindowType)),
        ClientLogType::GuiService);

    // Its failure is its own, and is logged.
    if (replaced && !logic.IsOpen(*replaced)) co_await replaced->HideFromShow().End();
    logic.FinishShow(self);
    if (!_context.IsQuestion()) lock.reset(); // a late release would end that of a window which moves by then
    // For anything but a question the lock is empty by now, and this only keeps untilSeen going to
    // its end.
    _gui->RunFlow(ReleaseAfter(std::move(untilSeen), std::move(lock)));
    TraceWindow("Show from interface window = {0} finish \n {1}", Name(), logic.ToString());
}

Task<> Window::HideFlow() {
    WindowLogic& logic = _gui->Logic();
    if (_state == ViewState::FinishHide && !logic.IsOpen(*this)) co_return;

    TraceWindow("Hide from interface window = {0} start", Name());
    Subscription lock = logic.BlockWhileKept(WindowLogic::FlowLock);
    std::shared_ptr<Window> uncovered = logic.StartHide(*this);
    // The screen below appears first, so no gap shows while this one goes. If it can't be shown,
    // it is closed too, which brings up the next one below it.
    if (uncovered && logic.IsOpen(*uncovered)) {
        co_await uncovered->ShowFromHide().End();
        if (uncovered->State() == ViewState::FinishHide && logic.IsOpen(*uncovered)) uncovered->HideAsync();
    }
    Signal<> hidden = Enqueue(_motions, &Window::HideView);
    co_await hidden.End();
    logic.FinishHide();
    lock.reset();
    // Thrown after the layers and the lock are settled. The close callback doesn't run then.
    hidden.ThrowIfFailed();
    if (auto callback = _closeCallback) callback();
    TraceWindow("Hide from interface window = {0} finish \n {1}", Name(), logic.ToString());
}

// ---- the view's part in them

Task<> Window::ShowView() {
    if (_state == ViewState::FinishShow) co_return;
    _state = ViewState::StartShow;
    _model->AddWindow(CloseRequest());
    try {
        ChangeState(_state);
        _model->Show();
        TakeView();
        _view->Bind(_model, CloseRequest());
        co_await RunActions(WindowPhase::ShowStart);
        co_await _view->Show();
        co_await RunActions(WindowPhase::ShowFinish);
    } catch (...) {
        _model->RemoveWindow();
        if (!_model->HasWindows()) Log::Guard([this] { _model->Hide(); });
        Unbind();
        throw;
    }
    _state = ViewState::FinishShow;
    ChangeState(_state);
}

Task<> Window::HideView() {
    if (_state == ViewState::FinishHide) co_return;
    _state = ViewState::StartHide;
    if (_context.IsQuestion()) Ui::MainInterface().Pointers.Row.EndQuestion();
    std::exception_ptr failure;
    try {
        _model->RemoveWindow();
        if (!_model->HasWindows()) _model->Hide();
        co_await RunActions(WindowPhase::HideStart);
        co_await _view->Hide();
    } catch (...) {
        failure = std::current_exception();
    }
    // These actions run even after a failure, and their own failure is held back until the view is
    // unbound. Of two failures the earlier one is thrown.
    Task<> finish = RunActions(WindowPhase::HideFinish);
    co_await finish.Result().End();
    Unbind();
    if (failure) std::rethrow_exception(failure);
    co_await finish;
}

void Window::Unbind() {
    // The exchange empties the member, so the same view can't be returned twice, and the next
    // showing loads one.
    if (BaseView* view = std::exchange(_view, {}).Get()) {
        view->Object().SetActive(false);
        view->Unbind();
        _gui->Views().UnloadView(_kind, *view);
    }
    _state = ViewState::FinishHide;
    if (!_model->HasWindows()) Log::Guard([this] { _model->Dispose(); });
}

void Window::AddAction(WindowPhase phase, std::function<void()> action) {
    _actions[static_cast<int>(phase)].Immediate.push_back(std::move(action));
}

void Window::AddProgressAction(WindowPhase phase, std::function<void(Signal<>)> action) {
    _actions[static_cast<int>(phase)].Progress.push_back(std::move(action));
}

Task<> Window::RunActions(WindowPhase phase) {
    // A copy, since an action may add others. Those run from the next time on.
    Actions actions = _actions[static_cast<int>(phase)];
    for (const auto& action : actions.Progress) {
        // One at a time: the second progress action isn't called until the first has completed its
        // signal.
        Signal<> progress;
        action(progress);
        co_await progress;
    }
    for (const auto& action : actions.Immediate)
        action();
}

// ---- the handle

Signal<> AnyWindowHandle::ShowAfter(FunctionRef<void()> init) const {
    if (!_window) return Signal<>::Completed();
    try {
        init();
    } catch (const std::exception& exception) {
        ClientHandlerUtility::Error(exception, ClientLogType::GuiService);
        // Whoever waits for the window goes on as if it had been shown.
        return Signal<>::Completed();
    }
    return _window->ShowAsync();
}

Signal<> AnyWindowHandle::HideAsync() const {
    return _window ? _window->HideAsync() : Signal<>::Completed();
}

void AnyWindowHandle::SetCloseCallback(std::function<void()> callback) const {
    if (_window) _window->SetCloseCallback(std::move(callback));
}

} // namespace Quarvel
