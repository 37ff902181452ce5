/*
 * Stores the player's sound settings and controls the scene's music and ambience. Each setter
 * stores its value and then has Apply write all settings to the mixer's buses.
 */
#include "client/services/audio/audio_service.h"

namespace Quarvel {

AudioService::AudioService(ILocalStorageProvider& storage, float volumeFactor)
    : _data(storage, "", {.Volume = 50, .IsSoundEffects = true, .IsMusic = true}), _factor(volumeFactor) {
    Apply();
}

void AudioService::Apply() const {
    Engine::Mixer& mixer = Engine::MainMixer();
    // The setting is multiplied by the factor: with a factor of 0.01, a volume of 50 gives a gain
    // of 0.5.
    mixer.BusAt(Engine::Mixer::Master).Volume = _factor * float(Volume());
    mixer.BusAt("bus:/Music").IsMuted = !IsMusic();
    mixer.BusAt("bus:/SFX").IsMuted = !IsSoundEffects();
}

void AudioService::SetVolume(int volume) {
    _data.Set(&Data::Volume, volume);
    Apply();
}

void AudioService::SetIsMusic(bool isOn) {
    _data.Set(&Data::IsMusic, isOn);
    Apply();
}

void AudioService::SetIsSoundEffects(bool isOn) {
    _data.Set(&Data::IsSoundEffects, isOn);
    Apply();
}

void AudioService::SetMusicInstance(AudioComponent* music) {
    if (!music) return;
    // The old music is stopped before the new one plays. If both are the same, it therefore starts
    // again instead of being silenced.
    TryStop(std::exchange(_currentMusic, music));
    music->Play();
}

void AudioService::AddAmbienceInstance(AudioComponent* ambience) {
    if (ambience) _currentAmbience.emplace_back(ambience)->Play();
}

void AudioService::SetMusicParams(const std::vector<AudioParamData>& parameters) {
    if (_currentMusic) _currentMusic->SetParameters(parameters);
}

void AudioService::Clear() {
    // Emptying the fields while stopping makes a second Clear, such as the one from Dispose, find
    // nothing to do.
    TryStop(std::exchange(_currentMusic, {}));
    for (const auto& ambience : std::exchange(_currentAmbience, {}))
        TryStop(ambience);
}

} // namespace Quarvel
