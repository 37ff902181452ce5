// One of several named ids, picked from a list that opens over the key. Its template is "Gui/Dev/ComboBox".
#pragma once

#include "client/view_components/lists/container_component.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "foundation/editor/editor_data_storage.h"

namespace Quarvel {

/// The names of an enum, by ascending value.
PickList PickListOf(const Engine::EnumTable& table);

class ComboBox final : public Engine::SceneComponent {
public:
    /// The first entry is shown when none has the id. The callback hears only what the user picks.
    void SetItems(PickList items, int selectedId, std::function<void(int id)> onSelected);
    /// Makes it as wide as its longest name needs.
    void FitWidth();
    /// A long one is scrolled to the entry that is shown.
    void OpenList();
    void CloseList() { _popup->SetActive(false); }
    ACTIONS(ComboBox, OpenList, CloseList);

private:
    void Select(std::size_t index);

    PickList _items;
    std::size_t _selected = 0;
    std::function<void(int)> _onSelected;

    Engine::Ref<Engine::Ui::Label> _label;
    Engine::Ref<Engine::SceneObject> _popup;
    Engine::Ref<ContainerComponent> _options;
    Engine::Ref<Engine::Ui::ScrollView> _scroll;
    FIELDS(ComboBox, _label, _popup, _options, _scroll);
};

} // namespace Quarvel
