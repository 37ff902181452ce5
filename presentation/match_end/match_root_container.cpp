// The root that a level gets on the client: its music and ambience are heard while it stands.
#include "client/elements/base_element.h"
#include "client/gui/scene_container.h"
#include "client/services/audio/audio_service.h"

namespace Quarvel {

class MatchRootContainer final : public BaseRootContainer {
public:
    void Dispose() override {
        BaseRootContainer::Dispose();
        if (auto* audio = TryUse<AudioService>()) audio->Clear();
    }

private:
    void OnIniting() override {
        BaseWidgetUtility::InitWidgets(Object());
        Use<AudioService>().SetMusicInstance(_music.Get());
        for (const auto& sound : _ambience)
            Use<AudioService>().AddAmbienceInstance(sound.Get());
    }

    Engine::Ref<AudioComponent> _music;
    std::vector<Engine::Ref<AudioComponent>> _ambience;
    FIELDS(MatchRootContainer, _music, _ambience);
};
REGISTER_CONTENT(MatchRootContainer);

} // namespace Quarvel
