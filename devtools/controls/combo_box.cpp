/*
 * Shows one entry of a list of names and ids, and lets the user pick another from a popup.
 * SetItems stores the list and the callback, OpenList makes a row for each entry, and a picked row
 * updates the label, closes the popup and then calls back. The selection is an index into the
 * items, so SetItems renews both together.
 */
#include "devtools/controls/combo_box.h"

#include <fmt/format.h>

#include "devtools/controls/item_actions.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float RoomBesideName = 45, LongestList = 300;

} // namespace

REGISTER_CONTENT(ComboBox);

PickList PickListOf(const EnumTable& table) {
    PickList names;
    for (const EnumName& name : table.Names)
        names.emplace_back(name.Name, name.Value);
    // Stable, so names that share a value keep the table's order.
    std::ranges::stable_sort(names, {}, &PickList::value_type::second);
    return names;
}

void ComboBox::SetItems(PickList items, int selectedId, std::function<void(int)> onSelected) {
    _items = std::move(items);
    _onSelected = std::move(onSelected);
    auto selected = std::ranges::find(_items, selectedId, &PickList::value_type::second);
    Select(selected == _items.end() ? 0 : selected - _items.begin());
}

void ComboBox::Select(std::size_t index) {
    _selected = index;
    _label->SetText(_items.empty() ? "" : _items[index].first);
}

void ComboBox::FitWidth() {
    if (_items.empty()) return;
    // The label itself does the measuring, so it holds the longest name until Select puts the
    // shown one back.
    _label->SetText(std::ranges::max(_items, {}, [](const auto& item) { return item.first.size(); }).first);
    Ui::Rect::Of(Object()).SetSize(Ui::X, _label->Measure(Ui::X).value_or(0) + RoomBesideName);
    Select(_selected);
}

void ComboBox::OpenList() {
    _popup->SetActive(true);
    // Rows are numbered as they are bound: the third gets index 2.
    _options->SetData(_items, [this, next = 0](const PickList::value_type& item, ItemView& view) mutable {
        view.GetItemComponent<Ui::Label>("./Label").SetText(item.first);
        view.GetItemComponent<ItemActions>().Actions["Pick"] = [this, index = next++] {
            Select(index);
            CloseList();
            _onSelected(_items[index].second);
        };
    });

    // It opens towards the middle of the screen, where there is room.
    bool isLow = Ui::Rect::Of(Object()).ScreenBox().Center().y < Ui::Canvas::SafeArea().Center().y;
    // Without this the container's height, read below, could predate the new rows.
    Ui::Rect::UpdateLayouts();
    Ui::Rect::Of(*_scroll->Object().Parent())
        .Place(fmt::format("{0} 0 h {1}", isLow ? "bottom" : "top",
                           std::min(_options->Container().Size().y + 6, LongestList)));
    // Of five entries the first gives 1, the second 0.75 and the last 0. The outer max avoids
    // dividing by zero for a single entry.
    _scroll->SetNormalizedPosition(Ui::Y, 1 - _selected / std::max(_items.size() - 1.f, 1.f));
}

} // namespace Quarvel
