#include "devtools/controls/combo_box.h"

#include "devtools/controls/item_actions.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

REGISTER_CONTENT(ComboBox);

void ComboBox::SetItems(PickList items, int selectedId, std::function<void(int)> onSelected) {
    _items = std::move(items);
    _onSelected = std::move(onSelected);
    auto selected = std::ranges::find(_items, selectedId, &PickList::value_type::second);
    _label->SetText(selected != _items.end() ? selected->first : _items.empty() ? "" : _items[0].first);
}

void ComboBox::OpenList() {
    // It opens towards the middle of the screen, where there is room.
    bool isLow =
        Engine::Ui::Rect::Of(Object()).ScreenBox().Center().y < Engine::Ui::Canvas::SafeArea().Center().y;
    _options->Container().Place(isLow ? "bottom 0 h fit" : "top 0 h fit");
    _popup->SetActive(true);
    _options->SetData(_items, [this](const PickList::value_type& item, ItemView& view) {
        view.GetItemComponent<Engine::Ui::Label>("./Label").SetText(item.first);
        view.GetItemComponent<ItemActions>().Actions["Pick"] = [this, item] {
            _label->SetText(item.first);
            CloseList();
            _onSelected(item.second);
        };
    });
}

} // namespace Quarvel
