#include "design_data/storage/scriptable_storage.h"

namespace Quarvel {

REGISTER_CONTENT(ScriptableStorage);

namespace {

template<class T>
T& Require(const std::string& path) {
    if (T* asset = Engine::Assets::Load<T>(path)) return *asset;
    throw std::runtime_error(path + " is missing in " + Engine::Assets::Root().string());
}

} // namespace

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
