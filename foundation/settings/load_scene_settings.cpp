/*
 * Compares the active scene's name anew on each call, so the answer can change.
 */
#include "foundation/settings/load_scene_settings.h"

#include "engine/scenes/scene.h"

namespace Quarvel {

bool LoadSceneSettings::IsTutorialScene() const {
    return Engine::Scenes::Active().Name == NameTutorialScene;
}

} // namespace Quarvel
