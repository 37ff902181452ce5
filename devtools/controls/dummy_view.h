// The questions that emulated plug-ins put to the developer. Plug-ins know no container, so each view has its
// own. The one with yes and no is known to them as IDummyView.
#pragma once

#include "client/view_components/lists/container_component.h"
#include "engine/ui/label.h"

namespace Quarvel {

/// One with a key for each answer. Its template is "Debug/DummyChoice".
class DummyCustomView final : public Engine::SceneComponent {
public:
    using Answer = std::pair<std::string, std::function<void()>>;
    void Init(const std::string& text, const std::vector<Answer>& callbacks);

private:
    DependencyManager _services;
    Engine::Ref<Engine::Ui::Label> _text;
    Engine::Ref<ContainerComponent> _container;
    FIELDS(DummyCustomView, _text, _container);
};

} // namespace Quarvel
