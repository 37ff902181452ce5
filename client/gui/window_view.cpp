/*
 * Carries a pooled view through its cycle of Bind, Show, Hide and Unbind. The first Bind gathers
 * the widgets, disposables and sorted parts of the template, and later ones reuse those lists.
 * While bound, the view follows the model's Order and passes it to the sorted parts. Unbind ends
 * what belongs to one binding but keeps the gathered lists and the model pointer.
 */
#include "client/gui/window_view.h"

#include "client/view_components/states/state_component.h"
#include "engine/core/log.h"
#include "engine/motion/animator.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

StateComponent* StateWith(SceneObject& object, const StateId& name) {
    auto* state = object.Find<StateComponent>();
    return state && state->Has(name) ? state : nullptr;
}

} // namespace

void BaseView::Gather() {
    // Set before the search, so a second Bind adds no duplicates to the lists.
    if (std::exchange(_isGathered, true)) return;
    for (IBaseWidget* widget : Object().FindAllInTree<IBaseWidget>(Inactive::Include))
        _widgets.emplace_back(widget);
    for (IDisposable* disposable : Object().FindAllInTree<IDisposable>(Inactive::Include))
        _disposables.emplace_back(disposable);
    for (Ui::Canvas* canvas : Object().FindAllInTree<Ui::Canvas>(Inactive::Include))
        _sortedParts.push_back(CanvasContainer(canvas, _context.MaxOrderLayer));
    for (ICanvasContainer* part : Object().FindAllInTree<ICanvasContainer>(Inactive::Include)) {
        part->SetSortOrder(0); // it may note the orders of its parts, which are still the authored ones
        _sortedParts.push_back(InnerContainer(part));
    }
}

void BaseView::SetBaseOrder(int order) {
    for (const auto& sort : _sortedParts)
        sort(order);
}

void BaseView::Bind(std::shared_ptr<BaseWindowModel> model, std::function<void()> closeCallback) {
    _model = std::move(model);
    _closeCallback = std::move(closeCallback);
    // Set before the widgets are initialised, so that Unbind still cleans up if one of them
    // throws.
    _isBound = true;
    Gather();
    // It isn't active yet, and lists that scroll to an item measure the room that they have.
    if (auto* canvas = Object().Find<Ui::Canvas>()) canvas->FitScreen();
    for (const Ref<IBaseWidget>& widget : _widgets)
        if (widget) widget->InitWidget();
    // Comes after Gather, because SetBaseOrder works through the parts collected there.
    Disposables += _model->Order.Subscribe([this](int order) { SetBaseOrder(order); });
    Log::Guard([this] { OnIniting(); });
}

void BaseView::Unbind() {
    // OnDestroy calls this too, so a view that was already unbound must pass through without
    // effect.
    if (!std::exchange(_isBound, false)) return;
    // Dropped first: a Close from the clean-up below then asks for nothing.
    _closeCallback = nullptr;
    Tasks.Clear();
    Log::Guard([this] { OnDisposing(); });
    // The guard around each part lets the rest be disposed when one throws. The references are
    // tested because a part may have been destroyed since it was gathered.
    for (const Ref<IDisposable>& disposable : _disposables)
        if (disposable) Log::Guard([&] { disposable->Dispose(); });
    Disposables.Dispose();
}

void BaseView::Close() {
    if (auto close = _closeCallback) close();
}

Task<> BaseView::Show() {
    Object().SetActive(true);
    if (StateComponent* state = StateWith(Object(), "Show")) state->PlayState("Show");
    if (auto* animator = Object().Find<Animator>(); animator && animator->IsEnabled()) {
        animator->SetTrigger("Enable");
        // The animator needs a state of this name, as the showing goes on only once it is reached.
        while (animator->CurrentState() != "FinishState")
            co_await MainLoop().NextFrame();
    }
    co_await OnShowing();
}

Task<> BaseView::Hide() {
    if (StateComponent* state = StateWith(Object(), "Hide")) co_await state->SetValueAsync("Hide");
    Object().SetActive(false);
    co_await OnHiding();
}

StateComponent& BaseDialogView::State() const {
    auto* state = Object().Find<StateComponent>();
    if (state == nullptr) throw std::logic_error("the dialog " + Object().Name + " has no states");
    return *state;
}

void BaseDialogView::Error() {
    State().PlayState("Error");
}

} // namespace Quarvel
