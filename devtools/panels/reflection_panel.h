// A list of operations as lines to click: each with its name, an editor for each parameter, and a key. Its
// template is "Debug/Parts/Panel".
#pragma once

#include "client/view_components/lists/container_component.h"
#include "devtools/panels/operation.h"

namespace Quarvel {

class UniversalReflectionPanel final : public Engine::SceneComponent {
public:
    /// Only the first call counts. The callback runs after each call that has succeeded.
    void Init(const OperationList& operations, std::function<void()> callback);
    /// Leaves the lines that have the text in them, in any case.
    void OnSearchInputChanged(const std::string& text);
    ACTIONS(UniversalReflectionPanel, OnSearchInputChanged);

private:
    bool _isInitialized = false;
    Engine::Ref<ContainerComponent> _container;
    FIELDS(UniversalReflectionPanel, _container);
};

} // namespace Quarvel
