// The player's sound settings, and the music and ambience of the scene.
#pragma once

#include "client/services/audio/audio_component.h"
#include "client/services/stored.h"

namespace Quarvel {

class AudioService {
public:
    /// `volumeFactor` turns the setting into the master's gain.
    AudioService(ILocalStorageProvider& storage, float volumeFactor);
    void Dispose() { Clear(); }

    /// In place of the present music, which may be the same. Null is passed over.
    void SetMusicInstance(AudioComponent* music);
    void AddAmbienceInstance(AudioComponent* ambience);
    void SetMusicParams(const std::vector<AudioParamData>& parameters);
    /// Stops music and ambience.
    void Clear();

    /// From 0 to 100.
    int Volume() const { return _data->Volume; }
    bool IsMusic() const { return _data->IsMusic; }
    bool IsSoundEffects() const { return _data->IsSoundEffects; }
    void SetVolume(int volume);
    void SetIsMusic(bool isOn);
    void SetIsSoundEffects(bool isOn);

private:
    struct Data {
        int Volume = 0;
        bool IsSoundEffects = false;
        bool IsMusic = false;
        FIELDS(Data, Volume, IsSoundEffects, IsMusic);
    };

    void Apply() const;

    Stored<Data> _data;
    float _factor;
    Engine::Ref<AudioComponent> _currentMusic;
    std::vector<Engine::Ref<AudioComponent>> _currentAmbience;
};

} // namespace Quarvel
