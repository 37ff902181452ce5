// The views of windows. One stands on the root of its template, binds its model to the controls, and has
// ACTIONS for the template's buttons. README.md shows a whole one.
//
// Views are pooled: members survive closing, while Disposables and Tasks end with it.
#pragma once

#include "client/elements/base_element.h"
#include "client/gui/canvas_container.h"
#include "client/gui/window_context.h"
#include "client/gui/window_model.h"

namespace Quarvel {

class StateComponent;

class BaseView : public Engine::SceneComponent, public Injectable {
public:
    const WindowContext& Context() const { return _context; }
    /// Asks for the window to be hidden.
    virtual void Close();
    /// The back key. True when the view has answered it; otherwise the window is hidden.
    virtual bool OnBack() { return false; }

    // For its window

    void Bind(std::shared_ptr<BaseWindowModel> model, std::function<void()> closeCallback);
    void Unbind();
    /// These play the states "Show" and "Hide" where the view has them; it stays until the second is over.
    /// Showing also waits for the opening motion of its animator, if it has one.
    virtual Engine::Task<> Show();
    virtual Engine::Task<> Hide();

protected:
    /// Active and bound. The window counts as shown when the task ends.
    virtual Engine::Task<> OnShowing() { co_return; }
    /// Inactive already, and still bound.
    virtual Engine::Task<> OnHiding() { co_return; }
    /// Before the parts below it are disposed.
    virtual void OnDisposing() {}

    BaseWindowModel& BoundModel() const { return *_model; }
    void OnDestroy() override { Unbind(); }

    Engine::DisposableList Disposables;
    Engine::TaskScope Tasks;
    WindowContext _context;

private:
    /// At each binding, after the widgets below. What it throws is logged, and the window still opens.
    virtual void OnIniting() {}

    void Gather();
    void SetBaseOrder(int order);

    std::shared_ptr<BaseWindowModel> _model;
    std::function<void()> _closeCallback;
    bool _isBound = false;
    bool _isGathered = false;
    // Those of the template: what is made below it later is looked after by whoever makes it.
    std::vector<Engine::Ref<IBaseWidget>> _widgets;
    std::vector<Engine::Ref<IDisposable>> _disposables;
    std::vector<SortedPart> _sortedParts;

    FIELDS(BaseView, _context);
    ACTIONS(BaseView, Close);
};

class BaseDialogView : public BaseView {
public:
    BaseDialogView() { _context.SortWindowType = WindowType::Dialog; }
    /// Plays the state "Error".
    void Error();

protected:
    /// The state component on the view's own object.
    StateComponent& State() const;
};

/// The view of a window whose model is an M. Its own fields follow with FIELDS_OF(ShopScreen, BaseView, ...).
template<class M, class Base = BaseView>
class BaseWindow : public Base {
protected:
    /// From the first binding on.
    M& Model() const { return static_cast<M&>(this->BoundModel()); }
};

template<class M>
using BaseDialog = BaseWindow<M, BaseDialogView>;

} // namespace Quarvel
