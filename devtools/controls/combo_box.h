// One of several named ids, picked from a list that opens over the key. Its template is "Gui/Dev/ComboBox".
#pragma once

#include "client/view_components/lists/container_component.h"
#include "engine/ui/label.h"
#include "foundation/editor/editor_data_storage.h"

namespace Quarvel {

class ComboBox final : public Engine::SceneComponent {
public:
    /// The first entry is shown when none has the id. The callback hears only what the user picks.
    void SetItems(PickList items, int selectedId, std::function<void(int id)> onSelected);
    void OpenList();
    void CloseList() { _popup->SetActive(false); }
    ACTIONS(ComboBox, OpenList, CloseList);

private:
    PickList _items;
    std::function<void(int)> _onSelected;

    Engine::Ref<Engine::Ui::Label> _label;
    Engine::Ref<Engine::SceneObject> _popup;
    Engine::Ref<ContainerComponent> _options;
    FIELDS(ComboBox, _label, _popup, _options);
};

} // namespace Quarvel
