// The root of the lobby's scene: while it stands, the ship takes gestures and its music plays.
#include "client/gui/scene_container.h"
#include "client/services/audio/audio_service.h"
#include "client/services/input/input_service.h"
#include "presentation/lobby/ship/ship_room.h"

namespace Quarvel {

using namespace Engine;

// Sets up the lobby's input and sound on initialisation and takes both down on disposal;
// `_isInited` ties the two together.
class LobbyRootContainer final : public BaseRootContainer {
public:
    void Dispose() override {
        BaseRootContainer::Dispose();
        // The exchange keeps a second Dispose from clearing again, and one without a preceding
        // OnIniting from clearing at all.
        if (!std::exchange(_isInited, false) || !IsInjected()) return;
        Use<InputService>().ClearInputForScene();
        Use<AudioService>().Clear();
    }

private:
    void OnIniting() override {
        // Set before the work, so that Dispose also clears up after an initialisation that threw
        // halfway.
        _isInited = true;
        Use<InputService>().CreateInputForScene(*_camera);
        BaseWidgetUtility::InitWidgets(Object());
        Use<AudioService>().SetMusicInstance(_music.Get());
        Use<AudioService>().AddAmbienceInstance(_ambience.Get());
        _container->Init();
    }

    Ref<SharedSceneContainer> _container;
    Ref<Camera> _camera;
    Ref<AudioComponent> _music, _ambience;
    bool _isInited = false;
    FIELDS(LobbyRootContainer, _container, _camera, _music, _ambience);
};
REGISTER_CONTENT(LobbyRootContainer);

} // namespace Quarvel
