/*
 * Keeps the sounds and moves the playing ones on once a frame, with or without a device to hear
 * them on. A Sound is a weak handle on a SoundInstance that the mixer's list owns, and does
 * nothing once that is gone. At the end of the frame Update works out how far the buses are
 * ducked, advances each playing sound and drops the released ones that are over. Without a device,
 * time and fades still run, so a one-shot ends all the same.
 */
#include "engine/audio/mixer.h"

#include <glm/gtx/norm.hpp>

#include "engine/audio/sound_device.h"
#include "engine/core/log.h"
#include "engine/math/curve.h"
#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(AudioListener);

// Holds a reference to its event, which therefore has to outlive it. Event also stands first
// because fields below are initialized from it.
struct SoundInstance {
    const SoundEvent& Event;
    double Length = Event.Seconds();
    float MinDistance = Event.MinDistance, MaxDistance = Event.MaxDistance;
    // Parameters are what the caller asked for, HeardParameters what has been reached on the way
    // there. Both follow the order of Event.Parameters, and a position in it is the id.
    std::vector<float> Parameters, HeardParameters;
    Ref<SceneObject> Object;
    std::optional<glm::vec3> Position; ///< of an object that it was ever attached to

    bool IsPlaying = false, IsFading = false, IsReleased = false;
    std::uint64_t Order = 0; ///< of its start
    double Time = 0;
    float Level = 1; ///< of its fades
    float Pitch = 1;
    // Zero while the device has no voice for it, and set back to zero before a device goes away;
    // Silence relies on that to use _device unchecked.
    unsigned Source = 0;
};

namespace {

constexpr float ShortestFade = 0.02f;

/// From -1 to 1, and never alike for neighbouring numbers.
float Scatter(std::uint64_t number) {
    return float(2 * std::fmod(number * 0.6180339887, 1.0) - 1);
}

void ApplyParameters(SoundInstance& sound, float seconds, SoundDevice::Tone& tone) {
    // A sound that just started begins at the wanted values instead of gliding there from an
    // earlier run; this also gives HeardParameters its size.
    if (sound.Time == 0) sound.HeardParameters = sound.Parameters;
    size_t id = 0;
    for (const auto& [name, parameter] : sound.Event.Parameters) {
        float range = parameter.Range.y - parameter.Range.x;
        float &heard = sound.HeardParameters[id], wanted = sound.Parameters[id];
        id++;
        // Seconds is the time for the whole range: over 0 to 10 in 2 seconds, a frame of 0.1 moves
        // by 0.5 at most.
        heard = parameter.Seconds > 0 ? Math::MoveTowards(heard, wanted, range * seconds / parameter.Seconds)
                                      : wanted;
        float share = (heard - parameter.Range.x) / range;
        tone.Gain *= EvaluateSteps(parameter.Volume, share);
        tone.Pitch *= EvaluateSteps(parameter.Pitch, share);
    }
}

void ApplyPlace(const SoundInstance& sound, const SceneObject* listener, SoundDevice::Tone& tone) {
    glm::vec3 way = *sound.Position;
    if (listener) way = glm::inverse(listener->Rotation()) * (way - listener->Position());
    float distance = glm::length(way), near = std::max(sound.MinDistance, 0.01f);
    // 1 up to the near distance, 0 from the far one on: with 2 and 10, a distance of 5 gives
    // 0.625, and squared about 0.39.
    float closeness = 1 - Math::Clamp01((distance - near) / std::max(sound.MaxDistance - near, 0.01f));
    tone.Gain *= closeness * closeness;
    // What is very near doesn't jump from ear to ear.
    tone.Direction = way + glm::vec3(0, 0, std::max(near - distance, 0.f));
}

} // namespace

// ---- a sound

bool Sound::IsPlaying() const {
    auto sound = _instance.lock();
    return sound && sound->IsPlaying;
}

void Sound::Start() const {
    if (auto sound = _instance.lock()) MainMixer().Start(*sound);
}

void Sound::Stop(Fade fade) const {
    auto sound = _instance.lock();
    if (!sound) return;
    sound->IsFading = true;
    // Without a fade-out Advance would divide by zero, so the sound ends here.
    if (fade == Fade::None || sound->Event.FadeOut <= 0) MainMixer().Silence(*sound);
}

void Sound::Release() const {
    auto sound = _instance.lock();
    if (!sound) return;
    sound->IsReleased = true;
    // One that still plays is left to Update, which drops it when it is over.
    if (!sound->IsPlaying) std::erase(MainMixer()._sounds, sound);
}

void Sound::SetParameter(int id, float value) const {
    if (Parameter(id)) _instance.lock()->Parameters[id] = value;
}

std::optional<float> Sound::Parameter(int id) const {
    auto sound = _instance.lock();
    if (!sound || size_t(id) >= sound->Parameters.size()) return {};
    return sound->Parameters[id];
}

void Sound::SetDistances(float min, float max) const {
    if (auto sound = _instance.lock()) std::tie(sound->MinDistance, sound->MaxDistance) = std::pair(min, max);
}

void Sound::AttachTo(SceneObject* object) const {
    auto sound = _instance.lock();
    if (!sound) return;
    sound->Object = object;
    // Detaching keeps the last position, so the sound goes on from there.
    if (object) sound->Position = object->Position();
}

void AudioListener::OnEnable() {
    auto& listeners = MainMixer()._listeners;
    std::erase_if(listeners, [this](const auto& other) { return !other || other.Get() == this; });
    listeners.push_back(this);
}

// ---- the mixer

Mixer::Mixer() : _eachFrame(MainLoop().On(Phase::EndOfFrame, [this] { Update(); })) {}

Subscription Mixer::OpenSpeakers() {
    return Open(false);
}

Subscription Mixer::OpenRecording() {
    return Open(true);
}

Subscription Mixer::Open(bool isRecording) {
    if (_device) return {}; // a test records what the game would play aloud
    std::shared_ptr<SoundDevice> device;
    try {
        device = std::make_shared<SoundDevice>(isRecording ? SoundOutput::Memory : SoundOutput::Speakers);
    } catch (const std::runtime_error& reason) {
        Log::Warning("Nothing will be heard: {}", reason.what());
        return {};
    }
    _device = device.get();
    for (auto [event, count] : _preloads)
        _device->Prepare(*event);
    // The closure owns the device, which lives as long as this subscription is held.
    return OnRelease([this, device] {
        for (auto& sound : _sounds) {
            if (sound->Source) device->Remove(std::exchange(sound->Source, 0));
        }
        _device = nullptr;
    });
}

Samples Mixer::TakeRecording() {
    return _device ? std::exchange(_device->Rendered, {2}) : Samples{2};
}

Sound Mixer::Create(const SoundEvent& event) {
    auto instance = std::make_shared<SoundInstance>(event);
    for (const auto& [name, parameter] : event.Parameters)
        instance->Parameters.push_back(parameter.Default);
    Sound sound;
    sound._instance = _sounds.emplace_back(std::move(instance));
    return sound;
}

Sound Mixer::Play(const SoundEvent& event, SceneObject* at) {
    Sound sound = Create(event);
    sound.AttachTo(at);
    sound.Start();
    // Has to follow Start: a released sound that isn't playing is dropped at once.
    sound.Release();
    return sound;
}

Subscription Mixer::Preload(const SoundEvent& event) {
    _preloads[&event]++;
    if (_device) _device->Prepare(event);
    return OnRelease([this, &event] {
        if (--_preloads[&event] > 0) return;
        _preloads.erase(&event);
        if (_device) _device->Forget(event);
    });
}

void Mixer::Start(SoundInstance& sound) {
    const SoundEvent& event = sound.Event;
    // A loop caught while it fades out turns round and rises from the level it had, say 0.6,
    // instead of starting over.
    if (sound.IsPlaying && sound.IsFading && sound.Level < 1 && event.Loop) {
        sound.IsFading = false;
        return;
    }
    // Silenced first, so that a restart doesn't count itself against the limits.
    Silence(sound);
    MakeRoomFor(sound);
    if (_device) _device->Prepare(event);
    sound.IsPlaying = true;
    sound.IsFading = false;
    sound.Order = ++_starts;
    sound.Time = 0;
    sound.Level = event.FadeIn > 0 ? 0 : 1;
    // PitchSpread is in semitones: 2 with a scatter of 0.236 plays about 1.028 times as high.
    sound.Pitch = std::exp2(event.PitchSpread * Scatter(sound.Order) / 12);
    Started(event);
}

void Mixer::MakeRoomFor(const SoundInstance& sound) {
    auto limit = [&](int most, auto counts) {
        SoundInstance* oldest = nullptr;
        for (auto& other : _sounds) {
            if (!other->IsPlaying || !counts(*other)) continue;
            most--;
            if (other->Event.IsOneShot() && (!oldest || other->Order < oldest->Order)) oldest = other.get();
        }
        // The new sound isn't counted yet, so a limit of 3 is reached with 3 others: most is 0 and
        // the oldest one-shot goes. Loops count but are never chosen, so among loops alone nothing
        // is stopped.
        if (most <= 0 && oldest) Silence(*oldest);
    };
    limit(sound.Event.MaxVoices, [&](const SoundInstance& other) { return &other.Event == &sound.Event; });
    limit(VoiceLimit, [](const SoundInstance&) { return true; });
}

// Leaves the instance in the list, because callers may be going through it.
void Mixer::Silence(SoundInstance& sound) {
    sound.IsPlaying = false;
    if (sound.Source) _device->Remove(std::exchange(sound.Source, 0));
}

void Mixer::Update() {
    double seconds = MainLoop().Clock.RealDeltaTime;
    _snapshotGains.clear();
    for (auto& sound : _sounds) {
        if (!sound->IsPlaying) continue;
        // A one-shot gives the buses back through its last second.
        float weight =
            sound->Level * (sound->Event.IsOneShot() ? Math::Clamp01(sound->Length - sound->Time) : 1);
        // With 0.4 seconds left a one-shot at full level weighs 0.4, and a gain of 0.5 becomes
        // 0.8. Several sounds on one bus multiply.
        for (const auto& [bus, gain] : sound->Event.Snapshot)
            _snapshotGains.try_emplace(bus, 1).first->second *= std::lerp(1.f, gain, weight);
    }
    // A second pass, because GainOf needs the ducking by all sounds, not just by those earlier in
    // the list.
    for (auto& sound : _sounds) {
        if (sound->IsPlaying) Advance(*sound, float(seconds));
    }
    std::erase_if(_sounds, [](auto& sound) { return sound->IsReleased && !sound->IsPlaying; });
    if (_device) _device->Render(seconds);
}

void Mixer::Advance(SoundInstance& sound, float seconds) {
    const SoundEvent& event = sound.Event;
    if (sound.Object) sound.Position = sound.Object->Position();
    bool isAudible = _device && !event.Voices.empty();
    // Time stands still until the device is ready for the event, so that a one-shot doesn't run
    // out unheard. A fading one goes on, or its stop would have to wait.
    if (isAudible && !sound.Source && !sound.IsFading && !_device->IsReady(event)) return;

    if (sound.IsFading)
        sound.Level -= seconds / event.FadeOut;
    else if (sound.Level < 1)
        sound.Level = std::min(sound.Level + seconds / std::max(event.FadeIn, ShortestFade), 1.f);
    // With a voice the device decides about the end; without one a one-shot goes by its length,
    // and a loop lasts until it is stopped.
    bool isOver =
        sound.Source ? !_device->IsPlaying(sound.Source) : event.IsOneShot() && sound.Time >= sound.Length;
    if (isOver || (sound.IsFading && sound.Level <= 0)) return Silence(sound);

    SoundDevice::Tone tone{event.Volume * sound.Level, sound.Pitch};
    ApplyParameters(sound, seconds, tone);
    sound.Time += seconds * tone.Pitch;
    if (!isAudible) return;
    tone.Gain *= GainOf(event.Bus);
    if (event.Is3D && sound.Position) ApplyPlace(sound, ListenerOf(*sound.Position), tone);
    if (sound.Source)
        _device->Tune(sound.Source, tone);
    else if (_device->IsReady(event))
        sound.Source = _device->Play(event, tone);
}

float Mixer::GainOf(std::string bus) const {
    auto own = [&](const std::string& path) {
        auto set = _buses.find(path);
        auto ducked = _snapshotGains.find(path);
        float volume = set == _buses.end() ? 1 : set->second.IsMuted ? 0 : std::max(set->second.Volume, 0.f);
        return ducked == _snapshotGains.end() ? volume : volume * ducked->second;
    };
    float gain = own(Master);
    // For a/b/c this takes a/b/c and then a/b; the piece before the first slash isn't looked up.
    for (size_t slash; (slash = bus.rfind('/')) != bus.npos; bus.resize(slash))
        gain *= own(bus);
    return gain;
}

const SceneObject* Mixer::ListenerOf(const glm::vec3& position) const {
    const SceneObject* nearest = nullptr;
    for (const auto& listener : _listeners) {
        if (!listener || !listener->IsRunning()) continue;
        const SceneObject& ears = listener->Object();
        if (!nearest ||
            glm::distance2(ears.Position(), position) < glm::distance2(nearest->Position(), position))
            nearest = &ears;
    }
    return nearest;
}

float Mixer::SquaredDistanceToListener(const glm::vec3& position) const {
    const SceneObject* listener = ListenerOf(position);
    // Without a listener the distance is taken from the origin, as in ApplyPlace.
    return glm::distance2(position, listener ? listener->Position() : glm::vec3(0));
}

Mixer& MainMixer() {
    // Never destroyed, so handles and subscriptions released while the program ends still find it.
    static Mixer& mixer = *new Mixer;
    return mixer;
}

} // namespace Engine
