/*
 * Registers a control with the tutorial's service and passes its clicks on to the callbacks added
 * to it.
 */
#include "client/view_components/tutorial/control_id.h"

#include "client/view_components/input/tap_component.h"
#include "engine/ui/rect.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ControlId);

void ControlId::InitWidget() {
    auto* service = TryUse<BindElementsService>();
    // Filled Disposables mean that it is registered already, so a second call does nothing.
    if (service == nullptr || !Disposables.IsEmpty()) return;
    Disposables += service->Register(*this);
    if (auto* tap = Object().Find<InternalInputTapComponent>())
        Disposables += tap->Clicked.Subscribe([this] { Click(); });
}

void ControlId::Click() {
    // Copied, since a callback may add or clear callbacks while the loop runs.
    for (const auto& callback : std::vector(_callbacks))
        callback();
}

SceneObject& ControlId::RTransform() const {
    return _bindTransform && !Object().Find<Ui::Rect>() ? *_bindTransform : Object();
}

bool ControlId::GetEnabled(std::optional<int> context) const {
    return !context || (_context && _context->ContextId().Peek() == context);
}

} // namespace Quarvel
