/*
 * Bakes a marker that tells which kind of sub-scene it came from, and requests an entity for each
 * listed template object.
 */
#include "simulation/framework/entry_point.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(EntryPointAuthoring);
REGISTER_CONTENT(ConfigTemplatesAuthoring);

void EntryPointAuthoring::Bake(Baker& baker) {
    baker.Add(EntryPointData{_type});
    Log::Plain("EntryCreator Init");
}

void ConfigTemplatesAuthoring::Bake(Baker& baker) {
    for (const auto& object : _templates->Configs)
        baker.GetEntity(object);
}

} // namespace Quarvel::Gameplay::Core::Logic
