/*
 * Gives the start-up typed access to configurations whose asset names are stored in the fields of
 * one packaged template. Each accessor passes its name to Require on every call and keeps no
 * result itself, so changing a field redirects later calls.
 */
#include "design_data/storage/scriptable_storage.h"

namespace Quarvel {

REGISTER_CONTENT(ScriptableStorage);

using Engine::Assets::Require;

const ScriptableStorage& ScriptableStorage::Load() {
    return Require<ScriptableStorage>("Data/GameDesignData");
}

const ScriptableAnalyticStorage& ScriptableStorage::Analytic() const {
    return Require<ScriptableAnalyticStorage>(_analytic);
}

const CoreConfigLogicStorage& ScriptableStorage::LogicConfigs() const {
    return Require<CoreConfigLogicStorage>(_logicConfigs);
}

const CoreConfigPresentationStorage& ScriptableStorage::PresentationConfigs() const {
    return Require<CoreConfigPresentationStorage>(_presentationConfigs);
}

Engine::SceneObject& ScriptableStorage::TooltipBase() const {
    return Require<Engine::SceneObject>(_tooltipBase);
}

} // namespace Quarvel
