/*
 * Finds the lobby's model through the scene service, passing on null when the service or the
 * ship's scene is missing.
 */
#include "presentation/lobby/navigation/lobby_scene_model.h"

#include "client/gui/scene_service.h"

namespace Quarvel {

ILobbySceneModel* FindLobby(const DependencyManager& services) {
    auto* scenes = services.TryResolve<SceneService>();
    auto* ship = scenes ? scenes->GetSceneController<BaseSceneContainer<ILobbySceneModel>>() : nullptr;
    return ship ? ship->Model() : nullptr;
}

} // namespace Quarvel
