/*
 * Gives each Referable a table slot for its lifetime and recycles the slot afterwards under a
 * higher version.
 */
#include "engine/core/ref.h"

namespace Engine {

namespace {

/// Never destroyed: static objects may be referable too.
struct Table {
    std::vector<Detail::RefSlot> Slots;
    std::vector<std::uint32_t> Free;
};
Table& GetTable() {
    static Table& table = *new Table;
    return table;
}

} // namespace

const Detail::RefSlot* Referable::_slots = nullptr;

Referable::Referable() {
    Table& table = GetTable();
    if (table.Free.empty()) {
        table.Free.push_back(static_cast<std::uint32_t>(table.Slots.size()));
        table.Slots.emplace_back();
        // Growth may move the slots, so the pointer that Find reads is renewed.
        _slots = table.Slots.data();
    }
    std::uint32_t index = table.Free.back();
    table.Free.pop_back();
    Detail::RefSlot& slot = table.Slots[index];
    slot.Target = this;
    // The increment makes handles to the slot's earlier occupant stale; a new slot starts at 1.
    _self = {index, ++slot.Version};
}

Referable::~Referable() {
    Table& table = GetTable();
    table.Slots[_self.Index].Target = nullptr;
    table.Free.push_back(_self.Index);
}

} // namespace Engine
