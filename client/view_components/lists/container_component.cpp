#include "client/view_components/lists/container_component.h"

#include "engine/scenes/scene.h"
#include "engine/ui/interface.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(SceneContainerComponent);

Signal<> ContainerComponent::ShowItem(int) {
    return Signal<>::Completed();
}

void ContainerComponent::IgnoreSecondPress() const {
    Ui::MainInterface().Pointers.Row.IgnoreSecondPressIn(Container().Object());
}

void SceneContainerComponent::Bind(int count, Binder binder, std::optional<int>) {
    for (const Ref<SceneObject>& item : std::exchange(_current, {})) {
        if (!item) continue;
        item->SetActive(false); // it would take room in the layout until the frame ends
        Destroy(*item);
    }
    for (int index = 0; index < count; index++) {
        SceneObject& item = Instantiate(*_template, &Object());
        _current.push_back(&item);
        item.SetActive(true);
        Services().SetInjectSceneObject(item);
        BaseWidgetUtility::InitWidgets(item);
        binder(index, ItemView::Of(item));
    }
}

} // namespace Quarvel
