/*
 * Leads parts through their initialisation, switching, updates and disposal. Initialize runs
 * OnIniting, sets _isInit and then calls the hook that fits the switch; until then OnEnable,
 * OnDisable and OnUpdate pass nothing on.
 */
#include "client/elements/base_element.h"

#include "engine/core/log.h"
#include "foundation/logging/error_handler.h"

namespace Quarvel {

using namespace Engine;

bool BasePart::Initialize() {
    return Log::Guard([this] {
        OnIniting();
        // Set before the hook is called, so that the hook already finds the part initialised.
        _isInit = true;
        IsEnabled() ? OnEnabled() : OnDisabled();
    });
}

void BasePart::Dispose() {
    Tasks.Clear();
    Disposables.Dispose();
}

void BasePart::OnEnable() {
    if (_isInit) OnEnabled();
}

void BasePart::OnDisable() {
    if (_isInit) OnDisabled();
}

void BasePart::OnUpdate() {
    if (_isInit && !_isError) _isError = !Log::Guard([this] { OnUpdating(); });
}

std::vector<IBaseWidget*> BaseWidgetUtility::InitWidgets(SceneObject& root) {
    std::vector<IBaseWidget*> widgets = root.FindAllInTree<IBaseWidget>(Inactive::Include);
    std::ranges::stable_sort(widgets, {}, &IBaseWidget::Order);
    for (IBaseWidget* widget : widgets)
        widget->InitWidget();
    return widgets;
}

void DisposeTree(SceneObject& root, const IDisposable* except) {
    for (IDisposable* component : root.FindAllInTree<IDisposable>(Inactive::Include)) {
        // Each component has its own try, so that one failure doesn't keep the rest from being
        // disposed.
        try {
            if (component != except) component->Dispose();
        } catch (const std::exception& exception) {
            ErrorHandler::HandleError(ErrorHandler::Create(exception.what()), "None");
        }
    }
}

} // namespace Quarvel
