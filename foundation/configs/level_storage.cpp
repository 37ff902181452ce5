#include "foundation/configs/level_storage.h"

#include "engine/core/ordered_map.h"

namespace Quarvel {

REGISTER_CONTENT(GlobalPresetConfig);
REGISTER_CONTENT(CoreConfigLogicStorage);
REGISTER_CONTENT(CoreConfigPresentationStorage);

namespace {

template<class T>
const T* FindById(const std::vector<T>& list, int id) {
    auto found = std::find_if(list.begin(), list.end(), [id](const T& item) { return item.Id == id; });
    return found != list.end() ? &*found : nullptr;
}

} // namespace

std::string CoreConfigLogicStorage::GetLevel(int levelId) const {
    const LevelData* level = FindById(SceneConfigs, levelId);
    return level ? level->LevelName : std::string();
}

int CoreConfigLogicStorage::FindLevel(std::string_view sceneName) const {
    for (const LevelData& level : SceneConfigs) {
        if (level.LevelName == sceneName) return level.Id;
    }
    return -1;
}

std::vector<int> CoreConfigLogicStorage::GetConfig(int levelId, int presetId) const {
    Engine::OrderedMap<GlobalPresetType, int> byType;
    auto enter = [&](const Engine::Ref<GlobalPresetConfig>& config) {
        if (!config) return;
        for (const auto& preset : config->Presets())
            byType[preset.Type] = preset.Id;
    };
    const LevelData* level = FindById(SceneConfigs, levelId);
    const Config* base = level ? FindById(Globals, level->PresetConfigId) : nullptr;
    const Config* custom = presetId != 0 ? FindById(GlobalCustoms, presetId) : nullptr;
    enter(base ? base->Data : _default);
    if (custom) enter(custom->Data);

    std::vector<int> ids;
    for (const auto& [type, id] : byType)
        ids.push_back(id);
    return ids;
}

Engine::Asset* CoreConfigLogicStorage::FindPreset(int presetId) const {
    const Preset* preset = FindById(Presets, presetId);
    return preset ? preset->PresetData.Get() : nullptr;
}

} // namespace Quarvel
