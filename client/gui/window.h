// One window: a model, the view that shows it, and the flows that show and hide them.
//
// Flows of different windows overlap. Of one window, a repeated showing or hiding joins the one under way,
// and the opposite waits for it. A flow with nothing to wait for ends inside the call.
#pragma once

#include "client/gui/window_view.h"

namespace Quarvel {

class GuiService;

enum class ViewState { FinishHide, StartShow, FinishShow, StartHide };
ENUM_NAMES(ViewState, FinishHide, StartShow, FinishShow, StartHide);

/// Around the view's own showing and hiding, while it is bound.
enum class WindowPhase { ShowStart, ShowFinish, HideStart, HideFinish };

/// Its layer and its running flows own it, so whoever has opened one needn't keep it.
class Window : public std::enable_shared_from_this<Window> {
public:
    /// Takes its model and its view at once. Throws when there are none.
    Window(GuiService& gui, const WindowKind& kind);
    ~Window();

    const std::string& Name() const { return _kind.Name; }
    const WindowContext& Context() const { return _context; }
    const std::shared_ptr<BaseWindowModel>& WindowModel() const { return _model; }
    /// Null from the end of a hiding to the next showing.
    BaseView* View() const { return _view.Get(); }
    ViewState State() const { return _state; }
    /// Of showings only.
    Engine::Event<ViewState> ChangeState;

    /// Takes its place in its layer, shows, and then hides the windows that it replaces.
    Engine::Signal<> ShowAsync();
    /// Leaves its layer, brings back the screen that it had covered, and then hides.
    Engine::Signal<> HideAsync();
    /// Runs at the end of HideAsync; not when the window is covered, or closed with all the others.
    void SetCloseCallback(std::function<void()> callback) { _closeCallback = std::move(callback); }

    /// The same without a word to the layers, which do this to the windows that are covered and uncovered.
    Engine::Signal<> ShowFromHide();
    Engine::Signal<> HideFromShow();

    /// Called each time the window gets there, after the progress actions of that phase.
    void AddAction(WindowPhase phase, std::function<void()> action);
    /// The window waits there until the action has completed the signal.
    void AddProgressAction(WindowPhase phase, std::function<void(Engine::Signal<>)> action);

private:
    using Work = Engine::Task<> (Window::*)();
    /// The last piece of work that was asked for.
    struct Queue {
        Work Last = nullptr;
        Engine::Signal<> End;
    };
    struct Actions {
        std::vector<std::function<void(Engine::Signal<>)>> Progress;
        std::vector<std::function<void()>> Immediate;
    };

    Engine::Signal<> Enqueue(Queue& queue, Work work);
    static Engine::Task<> Run(std::shared_ptr<Window> self, Queue before, Queue own);

    Engine::Task<> ShowFlow();
    Engine::Task<> HideFlow();
    Engine::Task<> ShowView();
    Engine::Task<> HideView();
    Engine::Task<> RunActions(WindowPhase phase);
    void TakeView();
    /// Back to FinishHide, from wherever a flow has got to.
    void Unbind();
    std::function<void()> CloseRequest();

    Engine::Ref<GuiService> _gui;
    const WindowKind& _kind;
    std::shared_ptr<BaseWindowModel> _model;
    Engine::Ref<BaseView> _view;
    WindowContext _context;
    ViewState _state = ViewState::FinishHide;
    Queue _flows, _motions;
    std::array<Actions, 4> _actions;
    std::function<void()> _closeCallback;
};

/// What GuiService::Get gives: a window with the type of its model. When the window couldn't be made, it
/// holds a fresh model and does nothing.
class AnyWindowHandle {
public:
    AnyWindowHandle() = default;
    AnyWindowHandle(std::shared_ptr<Window> window, std::shared_ptr<BaseWindowModel> model)
        : _window(std::move(window)), _model(std::move(model)) {}

    explicit operator bool() const { return _window != nullptr; }
    /// Null for one that couldn't be made.
    const std::shared_ptr<Window>& Get() const { return _window; }

    Engine::Signal<> HideAsync() const;
    void Hide() const { HideAsync(); }
    void SetCloseCallback(std::function<void()> callback) const;

protected:
    Engine::Signal<> ShowAfter(Engine::FunctionRef<void()> init) const;

    std::shared_ptr<Window> _window;
    std::shared_ptr<BaseWindowModel> _model;
};

template<class M>
class WindowHandle : public AnyWindowHandle {
public:
    using AnyWindowHandle::AnyWindowHandle;

    M& Model() const { return static_cast<M&>(*_model); }

    Engine::Signal<> ShowAsync() const {
        return ShowAfter([] {});
    }
    /// `init` gets the model first. When it throws, that is reported and nothing is shown.
    template<class Init>
    Engine::Signal<> ShowAsync(Init&& init) const {
        return ShowAfter([&] { init(Model()); });
    }
    template<class... Init>
    void Show(Init&&... init) const {
        ShowAsync(init...);
    }
};

} // namespace Quarvel
