/*
 * Shows a badge for a path whose steps may arrive at different times. InitWidget puts in the fixed
 * values, contexts and SetStep fill in the rest, and each change runs Build. Once no step is
 * missing, Build subscribes to the node, and Draw turns its data into state and counter.
 */
#include "client/view_components/alert_component.h"

#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(AlertComponent);
REGISTER_CONTENT(AlertContext);

void AlertComponent::InitWidget() {
    // Drops the subscriptions to contexts from an earlier start, which would otherwise call Build
    // twice.
    Disposables.Dispose();
    _steps.assign(_nodes.size(), std::nullopt);
    for (std::size_t i = 0; i < _nodes.size(); i++) {
        if (!_nodes[i].Init && !_nodes[i].Context) _steps[i] = _nodes[i].Value;
    }
    Build();
    for (std::size_t i = 0; i < _nodes.size(); i++) {
        if (!_nodes[i].Context) continue;
        Disposables += _nodes[i].Context->Id().Subscribe([this, i](const std::optional<std::string>& id) {
            // A context that loses its id leaves the step it gave before.
            if (!id) return;
            _steps[i] = id;
            Build();
        });
    }
}

void AlertComponent::SetStep(int index, std::string text) {
    // Before InitWidget there are no steps, so a text set then is passed over.
    for (std::size_t i = 0; i < _steps.size(); i++) {
        if (_nodes[i].Init != index) continue;
        _steps[i] = text;
        Build();
    }
}

void AlertComponent::Build() {
    // The subscription goes before the view object whose data it listens to.
    _disposable.reset();
    _notifyId.reset();
    std::vector<std::string> path;
    for (const std::optional<std::string>& step : _steps) {
        // A pooled badge mustn't go on showing the item before.
        if (!step) return Draw({});
        path.push_back(*step);
    }
    if (path.empty() || !IsInjected()) return;
    _notifyId = Use<AlertService>().CreateView(path);
    _disposable = _notifyId->Data().Subscribe([this](const AlertData& data) { Draw(data); });
}

void AlertComponent::Draw(const AlertData& data) {
    bool isShown = data.Value > _minValue;
    TrySet(_state, isShown ? EnumText(data.Priority) : "Disable");
    // These two priorities show their state without a number.
    bool counts = data.Priority != AlertPriority::New && data.Priority != AlertPriority::Free;
    if (isShown && counts && _counter) _counter->SetValue(data.Value);
}

std::optional<std::string> AlertComponent::Id() const {
    return _notifyId ? std::optional(_notifyId->StringId()) : std::nullopt;
}

void AlertComponent::Clear(bool save) {
    if (_notifyId) _notifyId->Clear(save);
}

} // namespace Quarvel
