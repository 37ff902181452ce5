#include "design_data/storage/scriptable_storage.h"

namespace Quarvel {

REGISTER_CONTENT(ScriptableStorage);

const ScriptableStorage& ScriptableStorage::Load() {
    const auto* storage = Engine::Assets::Load<ScriptableStorage>("Data/GameDesignData");
    if (!storage) throw std::runtime_error("Data/GameDesignData is missing in " + Engine::Assets::Root().string());
    return *storage;
}

} // namespace Quarvel
