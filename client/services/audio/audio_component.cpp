/*
 * Plays one sound event for a scene object with its authored parameters and distances. Play starts
 * most sounds at once, but a loop in space gets a check in each LateUpdate that starts and stops
 * it with the listener's distance. Being active means that Play has been called without a Stop
 * since, even if the loop is silent because nobody is near. Parameters set at run time are
 * remembered by id and applied again at each start.
 */
#include "client/services/audio/audio_component.h"

#include "engine/core/log.h"
#include "engine/scenes/authoring.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT_AS(AudioComponent, "Audio");

SceneObject* PlaceOfSound(SceneObject& object) {
    return object.FindInParents<Ui::Rect>() ? nullptr : &object;
}

AudioEntityType AudioComponent::Type() const {
    auto* root = Object().FindInParents<IRootAudioComponent>();
    return root ? root->Type() : AudioEntityType::Common;
}

int AudioComponent::EventType() const {
    // In the order of AudioEntityType.
    const int events[] = {0,
                          int(_matchEvent),
                          int(_heroEvent),
                          int(_abilityEvent),
                          int(_weaponEvent),
                          int(_consumableEvent),
                          int(_explosionEvent),
                          int(_capturePointEvent),
                          int(_breakableEvent),
                          int(_windEvent),
                          int(_gemEvent),
                          int(_laserEvent)};
    // The enum's value is the index, so the table needs one entry for each AudioEntityType in the
    // same order. Under a Hero view, value 2, the result is the hero event; without a view the
    // type is Common and the result 0.
    return events[int(Type())];
}

void AudioComponent::UpdateRelationToLocalPlayer(AudioActivationRelationType relation) {
    // The targets are a set of bits. The default 7 is LocalPlayer 1, Ally 2 and Enemy 4 together;
    // with 3 an enemy's sound is refused. A sound that already plays is left alone.
    _canPlay = HasAny(_activationTargets, relation);
}

void AudioComponent::EnsureInitialized() {
    // The subscription doubles as the mark that preloading was done, so repeated calls ask the
    // mixer once until Dispose releases it.
    if (_preload && _eventReference && !_preloaded) _preloaded = MainMixer().Preload(*_eventReference);
}

void AudioComponent::Play() {
    if (!_canPlay || !_eventReference) return;
    EnsureInitialized();
    _isActive = true;
    // The distance check needs a loop, a place in space and a mixer that stops distant sounds. If
    // one of them is lacking, the sound simply starts.
    bool isInSpace = _eventReference->Is3D && PlaceOfSound(Object());
    if (!isInSpace || _eventReference->IsOneShot() || !MainMixer().StopsOutsideDistance)
        return StartInstance();
    // Assigning replaces an earlier subscription, so a second Play doesn't add a second check.
    _emitting = MainLoop().On(Phase::LateUpdate, [this] { UpdatePlayingStatus(false); });
    // The forced call decides at once instead of at the next LateUpdate, and restarts a loop that
    // already sounds within range.
    UpdatePlayingStatus(true);
}

void AudioComponent::Stop() {
    // The check must end first; otherwise the next LateUpdate could start the loop again.
    _emitting = {};
    _isActive = false;
    StopInstance();
}

float AudioComponent::MaxDistance() const {
    return _overrideAttenuation ? _overrideMaxDistance : _eventReference ? _eventReference->MaxDistance : 0;
}

void AudioComponent::UpdatePlayingStatus(bool force) {
    bool isInRange =
        MainMixer().SquaredDistanceToListener(Object().Position()) <= MaxDistance() * MaxDistance();
    // A sound that fades out still counts as playing, so a listener who returns during the fade
    // hears the loop start again only after it has ended.
    if (force || isInRange != IsPlaying()) isInRange ? StartInstance() : StopInstance();
}

void AudioComponent::StartInstance() {
    // Letting go of the handle forces a new instance, and the earlier one-shot sounds on by
    // itself. A loop keeps its valid instance and is started again on it.
    if (_eventReference->IsOneShot()) _instance = {};
    if (!_instance.IsValid()) _instance = MainMixer().Create(*_eventReference);
    _instance.AttachTo(PlaceOfSound(Object()));
    for (const AudioParamData& parameter : _params) {
        if (auto id = _eventReference->ParameterId(parameter.Name))
            _instance.SetParameter(*id, parameter.Value);
    }
    // These come after the authored values and so win over them: authored 0.5 and set to 0.8 at
    // run time, the parameter starts at 0.8.
    for (auto [id, value] : _changedParams)
        _instance.SetParameter(id, value);
    if (_overrideAttenuation) _instance.SetDistances(_overrideMinDistance, _overrideMaxDistance);
    _instance.Start();
    _instance.Release(); // it stays valid as long as it sounds
}

void AudioComponent::StopInstance() {
    _instance.Stop(_allowFadeout ? Sound::Fade::Out : Sound::Fade::None);
}

bool AudioComponent::HasParameter(const std::string& name, bool printError) const {
    if (_eventReference && _eventReference->ParameterId(name)) return true;
    if (!printError) return false;
    std::vector<std::string> available;
    // The list shows position and name, such as "[0: Speed], [1: Surface]". It stays empty when
    // there is no event at all.
    if (_eventReference) {
        for (const auto& parameter : _eventReference->Parameters)
            available.push_back(fmt::format("[{0}: {1}]", available.size(), parameter.first));
    }
    Log::Error("Audio parameter {0} was not found. Result = {1}. Available params = {2}", name,
               _eventReference ? "NoSuchParameter" : "NoSound",
               fmt::format("{}", fmt::join(available, ", ")));
    return false;
}

void AudioComponent::SetParameter(const AudioParamData& musicParam) {
    // This also rules out a missing event, so the two dereferences below it hold.
    if (!HasParameter(musicParam.Name)) return;
    int id = *_eventReference->ParameterId(musicParam.Name);
    // One assignment both remembers the value for later starts and passes it to the present
    // instance.
    _instance.SetParameter(id, _changedParams[id] = musicParam.Value);
}

void AudioComponent::SetParameters(const std::vector<AudioParamData>& musicParams) {
    for (const AudioParamData& parameter : musicParams)
        SetParameter(parameter);
}

void AudioComponent::Dispose() {
    BaseElement::Dispose();
    Stop();
    // After Stop the sound may still be fading, so it is detached and no longer follows the
    // object.
    _instance.AttachTo(nullptr);
    _preloaded = {};
}

} // namespace Quarvel
