/*
 * Keeps lists of the living controls and tutorial elements under their numbers, and lets slides
 * look them up and change their states. A part enters through Register and leaves when the
 * subscription it got is released. The lists lie in a registry shared by the service and those
 * subscriptions, so a release still finds it after the service has gone.
 */
#include "client/elements/bind_elements_service.h"

#include <fmt/format.h>

#include "engine/ui/rect.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

namespace {

void TraceBinding(const std::string& text) {
    ClientHandlerUtility::Trace(text, ClientLogType::BindElementsService);
}

template<class T>
bool RemoveFirst(std::vector<T*>& list, T* item) {
    // Takes out one entry at most, so a part registered twice stays until its second release.
    // False means that it was no longer listed.
    auto found = std::ranges::find(list, item);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

} // namespace

struct BindElementsService::Registry {
    std::map<int, std::vector<IControlId*>> Controls;
    std::map<int, std::vector<ITutorialStateElement*>> States;
};

/// An empty spot for a highlight to land on.
class BindElementsService::Error final : public IControlId {
public:
    explicit Error(int id) : _id(id), _object(fmt::format("error_control_id_{0}", id)) {
        // Whoever asks the placeholder for its object also finds a rectangle on it, as on a real
        // control.
        _object.Add<Ui::Rect>();
    }

    int Id() const override { return _id; }
    SceneObject& RTransform() const override { return _object; }
    bool IsCircle() const override { return false; }
    bool UseSafeArea() const override { return false; }
    bool GetEnabled(std::optional<int>) const override { return false; }
    void AddCallback(std::function<void()>) override {}
    void ClearCallbacks() override {}

private:
    int _id;
    // Mutable because RTransform is const and yet hands the object out for changes.
    mutable SceneObject _object;
};

BindElementsService::BindElementsService() : _registry(std::make_shared<Registry>()) {}
BindElementsService::~BindElementsService() = default;

Subscription BindElementsService::Register(IControlId& control) {
    // The number is read once and kept for the release, so the part is taken from the list it was
    // put into even if Id() has changed by then.
    int id = control.Id();
    TraceBinding(fmt::format("Register control for id = {0}", id));
    _registry->Controls[id].push_back(&control);
    return OnRelease([registry = _registry, &control, id] {
        TraceBinding(fmt::format("Unregister control for id = {0}", id));
        RemoveFirst(registry->Controls[id], &control);
    });
}

Subscription BindElementsService::Register(ITutorialStateElement& element) {
    int id = element.Id();
    _registry->States[id].push_back(&element);
    return OnRelease([registry = _registry, &element, id] {
        // The state is only reset while the element is still listed. After Dispose has emptied the
        // lists, a late release leaves the element as it is.
        if (RemoveFirst(registry->States[id], &element)) element.SetState("Default");
    });
}

IControlId* BindElementsService::TryGet(int controlId, std::optional<int> context) const {
    // Looking up an unknown number adds an empty list for it. That works in a const method because
    // only the pointer to the registry is const here, not the registry.
    for (IControlId* control : _registry->Controls[controlId]) {
        if (control->GetEnabled(context)) return control;
    }
    return nullptr;
}

IControlId& BindElementsService::Get(int controlId, std::optional<int> context) {
    if (IControlId* control = TryGet(controlId, context)) return *control;
    // The log shows context 0 both for a context of 0 and for none.
    ClientHandlerUtility::Error(
        fmt::format("No control for id = {0} context = {1}", controlId, context.value_or(0)),
        ClientLogType::BindElementsService);
    // Made at the first miss and kept as long as the service, so the reference stays good and
    // further misses of the same number get the same object.
    std::unique_ptr<Error>& placeholder = _placeholders[controlId];
    if (!placeholder) placeholder = std::make_unique<Error>(controlId);
    return *placeholder;
}

std::vector<ITutorialStateElement*> BindElementsService::Elements(int id) const {
    return _registry->States[id]; // a copy: a state may bring elements to life
}

void BindElementsService::Enabled(const std::vector<ElementState>& states) const {
    for (const auto& [id, state] : states) {
        for (ITutorialStateElement* element : Elements(id)) {
            TraceBinding(fmt::format("Set state for id = {0} state = {1}", id, state));
            element->SetState(state);
        }
    }
}

void BindElementsService::Disabled(const std::vector<ElementState>& states,
                                   const ElementState& trigger) const {
    for (ITutorialStateElement* element : Elements(trigger.StateElementId))
        element->UnlockTrigger();
    // Only the numbers of the states are used here; their own StateId is passed over in favour of
    // "Idle".
    for (const ElementState& state : states)
        Enabled({{state.StateElementId, "Idle"}});
}

Property<TutorialTriggerState>* BindElementsService::TryLockTrigger(const ElementState& trigger) const {
    Property<TutorialTriggerState>* last = nullptr;
    // Each element is locked, but the caller can only watch the last one's property. Disabled
    // unlocks them all by the same number.
    for (ITutorialStateElement* element : Elements(trigger.StateElementId))
        last = &element->LockTrigger(trigger.StateId);
    return last;
}

// Empties the registry but doesn't replace it, so the open subscriptions still share it and find
// nothing to remove. The placeholders stay.
void BindElementsService::Dispose() {
    *_registry = {};
}

} // namespace Quarvel
