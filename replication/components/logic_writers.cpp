#include "foundation/contracts/output_components.h"
#include "replication/components/component_table.h"
#include "replication/core/logic_writer.h"

namespace Quarvel {

std::unique_ptr<LogicComponent> MakeLogicWriter(int typeId) {
    return MakeComponent<LogicComponent, LogicWriter>(typeId, OutputComponents());
}

} // namespace Quarvel
