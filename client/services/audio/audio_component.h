// One sound of the interface or of a match: "Audio": "Sounds/Ui/Click". In space it comes from where its
// object is.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/audio/audio_events.h"
#include "engine/audio/mixer.h"

namespace Quarvel {

struct AudioParamData {
    std::string Name;
    float Value = 0;
    FIELDS(AudioParamData, Name, Value);
};

/// What a sound of the object follows. Null for one of the interface: its place is on the screen, in pixels.
Engine::SceneObject* PlaceOfSound(Engine::SceneObject& object);

class AudioComponent final : public BaseElement {
public:
    /// That of the nearest view above it.
    AudioEntityType Type() const;
    /// Its occasion among those of that view; 0 without one.
    int EventType() const;
    /// Where it isn't meant for this relation, it doesn't start any more.
    void UpdateRelationToLocalPlayer(AudioActivationRelationType relation);
    /// Has the samples made, if it says so.
    void EnsureInitialized();

    /// A one-shot that still sounds goes on beside the new one; a loop starts again. A loop in space runs
    /// only while somebody is near enough.
    void Play();
    void Stop();
    ACTIONS(AudioComponent, Play, Stop);
    /// It ends by itself.
    bool IsOneShot() const { return _eventReference && _eventReference->IsOneShot(); }
    /// Also while it fades out.
    bool IsPlaying() const { return _instance.IsPlaying(); }
    /// Between Play and Stop.
    bool IsActive() const { return _isActive; }
    float MaxDistance() const;

    bool HasParameter(const std::string& name, bool printError = false) const;
    /// It holds for later plays too. One that the sound doesn't have is passed over.
    void SetParameter(const AudioParamData& musicParam);
    void SetParameters(const std::vector<AudioParamData>& musicParams);
    /// For later plays only.
    void ResetParameters() { _changedParams.clear(); }

    void Dispose() override;
    ~AudioComponent() override { Stop(); }

private:
    void OnIniting() override { EnsureInitialized(); }
    void UpdatePlayingStatus(bool force);
    void StartInstance();
    void StopInstance();

    Engine::Ref<Engine::SoundEvent> _eventReference;
    MatchEventType _matchEvent{};
    WindModifierType _windEvent{};
    LaserType _laserEvent{};
    HeroEventType _heroEvent{};
    GemEventType _gemEvent{};
    WeaponEventType _weaponEvent{};
    AbilityEventType _abilityEvent{};
    ConsumableEventType _consumableEvent{};
    ExplosionEventType _explosionEvent{};
    CapturePointEventType _capturePointEvent{};
    BreakableEventType _breakableEvent{};
    AudioActivationRelationType _activationTargets{7};
    bool _allowFadeout = true;
    bool _preload = false;
    std::vector<AudioParamData> _params;
    bool _overrideAttenuation = false;
    float _overrideMinDistance = -1, _overrideMaxDistance = -1;

    Engine::Sound _instance;
    std::map<int, float> _changedParams;
    bool _isActive = false;
    bool _canPlay = true;
    Engine::Subscription _preloaded, _emitting;

    FIELDS(AudioComponent, FIELD_WAS(_eventReference, "EventReference"), _matchEvent, _windEvent, _laserEvent,
           _heroEvent, _gemEvent, _weaponEvent, _abilityEvent, _consumableEvent, _explosionEvent,
           _capturePointEvent, FIELD_WAS(_breakableEvent, "_dynamicEvent"), _activationTargets,
           FIELD_WAS(_allowFadeout, "AllowFadeout"), FIELD_WAS(_preload, "Preload"),
           FIELD_WAS(_params, "Params"), _overrideAttenuation, _overrideMinDistance, _overrideMaxDistance);
};

// For elements that a template may leave out.

inline void TryPlay(const Engine::Ref<AudioComponent>& audio) {
    if (audio) audio->Play();
}
inline void TryStop(const Engine::Ref<AudioComponent>& audio) {
    if (audio) audio->Stop();
}

} // namespace Quarvel
