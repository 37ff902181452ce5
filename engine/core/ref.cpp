#include "engine/core/ref.h"

namespace Engine {

namespace {

struct Slot {
    Referable* Target = nullptr;
    std::uint32_t Version = 0;
};

/// Never destroyed: static objects may be referable too.
struct Table {
    std::vector<Slot> Slots;
    std::vector<std::uint32_t> Free;
};
Table& GetTable() {
    static Table& table = *new Table;
    return table;
}

} // namespace

Referable::Referable() {
    Table& table = GetTable();
    if (table.Free.empty()) {
        table.Free.push_back(static_cast<std::uint32_t>(table.Slots.size()));
        table.Slots.emplace_back();
    }
    std::uint32_t index = table.Free.back();
    table.Free.pop_back();
    Slot& slot = table.Slots[index];
    slot.Target = this;
    _self = {index, ++slot.Version};
}

Referable::~Referable() {
    Table& table = GetTable();
    table.Slots[_self.Index].Target = nullptr;
    table.Free.push_back(_self.Index);
}

Referable* Referable::Find(Handle handle) {
    const std::vector<Slot>& slots = GetTable().Slots;
    if (handle.Index >= slots.size() || slots[handle.Index].Version != handle.Version) return nullptr;
    return slots[handle.Index].Target;
}

} // namespace Engine
