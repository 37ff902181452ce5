// The server's side of every output component: takes the values that the simulation sets, and writes to each
// player what he doesn't have yet.
#pragma once

#include "engine/core/type_name.h"
#include "replication/core/field_states.h"
#include "replication/core/logic_fields.h"

namespace Quarvel {

template<class Interface>
struct LogicWriterBase : LogicComponent, Interface {
    ISyncOutputComponent& Output() final { return *this; }
    const std::string& Name() const final { return Engine::TypeName<Interface>(); }
};

template<class F>
using LogicState = std::conditional_t<F::IsMap, LogicMapState<typename F::Nature, F::FixedCount>,
                                      PlainLogicState<typename F::Nature>>;

template<class Interface>
class LogicWriter final : public FieldStates<LogicWriterBase<Interface>, LogicState> {
public:
    /// The type stands before the first field that is needed; one 0 stands for each field that isn't.
    bool Write(DatagramWriter& writer, const Recipient& player) override {
        bool begun = false;
        int skipped = 0;
        this->Each([&](auto& field, auto) {
            if (!field.IsNeeded(player)) {
                if (begun)
                    writer.Write(Frame::Check, 0);
                else
                    skipped++;
                return;
            }
            if (!begun) {
                writer.Write(Frame::Type, Interface::TypeId);
                for (; skipped > 0; skipped--)
                    writer.Write(Frame::Check, 0);
                begun = true;
            }
            field.Write(writer, player);
        });
        return begun;
    }
    void AddPlayer(int playerId) override {
        this->Each([&](auto& field, auto) { field.AddPlayer(playerId); });
    }
};

/// The writer for a type id of the declared components.
std::unique_ptr<LogicComponent> MakeLogicWriter(int typeId);

} // namespace Quarvel
