#include "foundation/settings/load_scene_settings.h"

#include "engine/scenes/scene.h"

namespace Quarvel {

bool LoadSceneSettings::IsTutorialScene() const {
    return Engine::Scenes::Active().Name == NameTutorialScene;
}

PickList LoadSceneSettings::GetCustomConfigDropdown() const {
    PickList configs;
    for (const auto& [name, id] : EditorDataHelper::Storage().Levels().GetConfigNameIds(true))
        if (id != TutorialConfigId) configs.emplace_back(name, id);
    return configs;
}

PickList LoadSceneSettings::GetLevelIdsDropdown() {
    const NameIds levels = EditorDataHelper::Storage().GetEntities(EntityType::Level);
    return {levels.begin(), levels.end()};
}

} // namespace Quarvel
