#include "foundation/contracts/output_components.h"
#include "replication/components/component_table.h"
#include "replication/core/presentation_reader.h"

namespace Quarvel {

std::unique_ptr<PresentationComponent> MakePresentationReader(int typeId) {
    return MakeComponent<PresentationComponent, PresentationReader>(typeId, OutputComponents());
}

} // namespace Quarvel
