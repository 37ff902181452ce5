// Everything that sounds, and how loud:
//
//     MainMixer().Play(*Assets::Load<SoundEvent>("Sounds/Ui/Click"));
//
// It is heard while somebody keeps an output open. Without one, sounds begin, fade and end all the same, and
// no samples are made. Its time is real time.
#pragma once

#include "engine/audio/sound_event.h"
#include "engine/core/event.h"

namespace Engine {

class SoundDevice;
struct SoundInstance;

/// One sounding of an event. Copies mean the same one, and nothing happens to one that is no longer valid.
class Sound {
public:
    enum class Fade { Out, None };

    bool IsValid() const { return !_instance.expired(); }
    /// Also while it fades out.
    bool IsPlaying() const;

    /// From its beginning, also when it plays; but a loop that has begun to fade out comes back, or
    /// one that is stopped and started again and again would stutter.
    void Start() const;
    void Stop(Fade fade = Fade::Out) const;
    /// It plays on, and is invalid once it has stopped. Every sound must be released.
    void Release() const;

    void SetParameter(int id, float value) const;
    std::optional<float> Parameter(int id) const;
    void SetDistances(float min, float max) const;
    /// It follows the object, and stays where that was last when it is gone or null. Until it has had one, it
    /// is as near as can be.
    void AttachTo(SceneObject* object) const;

private:
    friend class Mixer;
    std::weak_ptr<SoundInstance> _instance;
};

/// The ears. Of several the nearest hears a sound; without any it is heard from the origin.
class AudioListener : public SceneComponent {
    void OnEnable() override;
};

class Mixer {
public:
    struct Bus {
        float Volume = 1;
        bool IsMuted = false; ///< its sounds go on unheard
    };
    static constexpr const char* Master = "vca:/Master";

    Mixer();

    /// Where there is no device, it warns and all stays silent.
    [[nodiscard]] Subscription OpenSpeakers();
    /// Each frame's mix is kept until TakeRecording.
    [[nodiscard]] Subscription OpenRecording();
    Samples TakeRecording();

    /// Stopped at first.
    Sound Create(const SoundEvent& event);
    /// Started and released.
    Sound Play(const SoundEvent& event, SceneObject* at = nullptr);
    /// Has the samples ready while it is kept. Otherwise they are made when they are first played.
    [[nodiscard]] Subscription Preload(const SoundEvent& event);
    /// At each start of a sound.
    Event<const SoundEvent&> Started;

    /// A bus counts for those below it too: "bus:/SFX" for "bus:/SFX/Ui". The master counts for all.
    Bus& BusAt(const std::string& path) { return _buses[path]; }
    float SquaredDistanceToListener(const glm::vec3& position) const;

    /// For whoever plays loops in space: they should run only within their maximum distance.
    bool StopsOutsideDistance = true;
    /// One more takes the place of the oldest one-shot.
    int VoiceLimit = 48;

private:
    friend class Sound;
    friend class AudioListener;

    Subscription Open(bool isRecording);
    void Start(SoundInstance& sound);
    void MakeRoomFor(const SoundInstance& sound);
    void Silence(SoundInstance& sound);
    void Update();
    void Advance(SoundInstance& sound, float seconds);
    float GainOf(std::string bus) const;
    const SceneObject* ListenerOf(const glm::vec3& position) const;

    std::vector<std::shared_ptr<SoundInstance>> _sounds;
    std::map<std::string, Bus> _buses;
    std::map<std::string, float> _snapshotGains;
    std::map<const SoundEvent*, int> _preloads;
    std::vector<Ref<AudioListener>> _listeners;
    SoundDevice* _device = nullptr;
    std::uint64_t _starts = 0;
    Subscription _eachFrame;
};

/// The process has one pair of speakers, and so one mixer.
Mixer& MainMixer();

} // namespace Engine
