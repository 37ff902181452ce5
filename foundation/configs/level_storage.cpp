/*
 * Answers lookups by id for levels, presets and templates, and loads level scenes. A match's
 * presets are merged by type from a base config and an optional custom one. Templates come from
 * the authored list and, once the asset is loaded, from folders; the map over them is built at the
 * first lookup, so the list should be complete by then.
 */
#include "foundation/configs/level_storage.h"

#include "engine/core/ordered_map.h"
#include "engine/time/frame_loop.h"
#include "foundation/configs/shared_entity_components.h"

namespace Quarvel {

REGISTER_CONTENT(GlobalPresetConfig);
REGISTER_CONTENT(CoreConfigLogicStorage);
REGISTER_CONTENT(CoreConfigPresentationStorage);

namespace {

// The first match wins. The pointer leads into the list and holds only until the list changes.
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

// The name is taken by value so that the coroutine owns it across the wait for the next frame.
Engine::Task<Engine::Scene*> CoreConfigLogicStorage::LoadLevel(std::string sceneName) {
    co_await Engine::MainLoop().NextFrame();
    co_return &Engine::Scenes::Load(sceneName);
}

int CoreConfigLogicStorage::FindLevel(std::string_view sceneName) const {
    for (const LevelData& level : SceneConfigs) {
        if (level.LevelName == sceneName) return level.Id;
    }
    return -1;
}

std::vector<int> CoreConfigLogicStorage::GetConfig(int levelId, int presetId) const {
    Engine::OrderedMap<GlobalPresetType, int> byType;
    // A later entry replaces an earlier one of its type, so the base must go in before the custom
    // config. Base ids 5 and 6 for two types, then a custom 9 for the first and 7 for a third,
    // leave 9, 6 and 7.
    auto enter = [&](const Engine::Ref<GlobalPresetConfig>& config) {
        if (!config) return;
        for (const auto& preset : config->Presets())
            byType[preset.Type] = preset.Id;
    };
    const LevelData* level = FindById(SceneConfigs, levelId);
    const Config* base = level ? FindById(Globals, level->PresetConfigId) : nullptr;
    const Config* custom = presetId != 0 ? FindById(GlobalCustoms, presetId) : nullptr;
    // The default steps in when the level or its config isn't found, and the custom config still
    // goes on top.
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

void CoreConfigPresentationStorage::OnLoaded() {
    for (const std::string& folder : _folders) {
        for (const std::string& path : Engine::Assets::PathsIn(folder)) {
            auto* config = Engine::Assets::Load<Engine::SceneObject>(path);
            auto* shared = Engine::As<ISharedEntityComponent>(config);
            // Id 0 marks a template without an id, which is left out.
            if (shared && shared->Id() != 0) Configs.emplace_back(config);
        }
    }
}

Engine::SceneObject& CoreConfigPresentationStorage::GetConfig(int id) const {
    // Built once, so templates added to Configs afterwards aren't found. If two share an id, the
    // later one in the list wins.
    if (_dict.empty()) {
        for (const auto& config : Configs)
            if (auto* shared = Engine::As<ISharedEntityComponent>(config.Get())) _dict[shared->Id()] = config;
    }
    auto found = _dict.find(id);
    // All failed lookups return the same empty object, so a change made to it shows up in the next
    // one.
    return found != _dict.end() ? *found->second : _empty;
}

} // namespace Quarvel
