/*
 * Plays sound events through OpenAL, either to the speakers or into memory. An event's samples are
 * made by a task, which IsReady polls and then loads into a buffer; only after that may Play start
 * a source on it. The caller keeps the source's number to tune, query and remove it. In memory,
 * time passes only as Render is called.
 */
#include "engine/audio/sound_device.h"

#include <fcntl.h>
#include <unistd.h>

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

namespace Engine {
namespace {

/// Only a single channel can be placed in space.
int ChannelsOf(const SoundEvent& event) {
    return event.Is3D ? 1 : 2;
}

std::vector<std::int16_t> MakeSamples(const Recipe& recipe, int channels) {
    Samples samples = recipe.Synthesise(channels);
    std::vector<std::int16_t> whole(samples.Values.size());
    // Synthesised samples reach at most 1 either way, so the product fits into 16 bits.
    std::ranges::transform(samples.Values, whole.begin(),
                           [](float value) { return std::int16_t(value * 32767); });
    return whole;
}

/// While it is kept, nobody can write to the terminal's error stream. On a machine without a sound device the
/// system's libraries fill it with lines that help no player.
class Hush {
public:
    Hush() {
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        // The copy in _kept is made before this body runs. If that failed, the stream is left
        // alone, as nothing could bring it back.
        if (_kept >= 0 && nowhere >= 0) dup2(nowhere, STDERR_FILENO);
        if (nowhere >= 0) close(nowhere);
    }
    Hush(const Hush&) = delete;
    ~Hush() {
        if (_kept < 0) return;
        dup2(_kept, STDERR_FILENO);
        close(_kept);
    }

private:
    const int _kept = fcntl(STDERR_FILENO, F_DUPFD_CLOEXEC, 3);
};

} // namespace

struct SoundDevice::Library {
    ALCdevice* Device = nullptr;
    ALCcontext* Context = nullptr;

    // The context must be let go before it is destroyed, and the device closed last. This also
    // runs when the constructor of SoundDevice throws, as _library is complete by then.
    ~Library() {
        if (Context) {
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(Context);
        }
        if (Device) alcCloseDevice(Device);
    }
};

SoundDevice::SoundDevice(SoundOutput output) : _library(std::make_unique<Library>()), _output(output) {
    std::vector<ALCint> wishes{ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE}; // so that a crowded mix doesn't clip
    if (output == SoundOutput::Memory) {
        _library->Device = alcLoopbackOpenDeviceSOFT(nullptr);
        wishes.insert(wishes.end(), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                     ALC_FLOAT_SOFT, ALC_FREQUENCY, Samples::Rate});
    } else {
        Hush hush;
        _library->Device = alcOpenDevice(nullptr);
    }
    wishes.push_back(0);
    if (_library->Device) _library->Context = alcCreateContext(_library->Device, wishes.data());
    if (!_library->Context) throw std::runtime_error("there is no sound device");
    alcMakeContextCurrent(_library->Context);
    alDistanceModel(AL_NONE); // the mixer knows the distances
}

SoundDevice::~SoundDevice() {
    // The context is still there for this, as _library goes only after this body.
    for (auto& [event, buffer] : _buffers)
        alDeleteBuffers(1, &buffer.Name);
}

void SoundDevice::Prepare(const SoundEvent& event) {
    auto [buffer, isNew] = _buffers.try_emplace(&event);
    if (!isNew) return;
    // Who listens to the memory wants the same mix each time, so there it is made when it is asked for.
    auto when = _output == SoundOutput::Memory ? std::launch::deferred : std::launch::async;
    // The task gets its own copy of the recipe, so it doesn't read the event from another thread.
    buffer->second.Making = std::async(when, MakeSamples, Recipe(event), ChannelsOf(event));
}

bool SoundDevice::IsReady(const SoundEvent& event) {
    Prepare(event);
    Buffer& buffer = _buffers[&event];
    if (!buffer.Making.valid()) return true;
    // A deferred task reports no timeout, so get makes the samples right here. It also leaves
    // Making invalid, which from then on marks the buffer as loaded.
    if (buffer.Making.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) return false;
    std::vector<std::int16_t> samples = buffer.Making.get();
    alGenBuffers(1, &buffer.Name);
    alBufferData(buffer.Name, ChannelsOf(event) == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 ALsizei(samples.size() * sizeof samples[0]), Samples::Rate);
    return true;
}

void SoundDevice::Forget(const SoundEvent& event) {
    auto buffer = _buffers.find(&event);
    if (buffer == _buffers.end() || buffer->second.Making.valid()) return;
    // Clears an older error, so that the one read below is the deletion's. While a source holds
    // the buffer, deleting fails and the entry stays for a later try.
    alGetError();
    alDeleteBuffers(1, &buffer->second.Name);
    if (alGetError() == AL_NO_ERROR) _buffers.erase(buffer);
}

unsigned SoundDevice::Play(const SoundEvent& event, const Tone& tone) {
    ALuint source = 0;
    alGenSources(1, &source);
    if (source == 0) return 0;
    alSourcei(source, AL_BUFFER, ALint(_buffers.at(&event).Name));
    alSourcei(source, AL_LOOPING, event.Loop);
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcei(source, AL_DIRECT_CHANNELS_SOFT, !event.Is3D);
    // Must come before playing, or the first samples could sound with the default gain and pitch.
    Tune(source, tone);
    alSourcePlay(source);
    return source;
}

void SoundDevice::Tune(unsigned source, const Tone& tone) {
    alSourcef(source, AL_GAIN, tone.Gain);
    alSourcef(source, AL_PITCH, tone.Pitch);
    alSource3f(source, AL_POSITION, tone.Direction.x, tone.Direction.y,
               -tone.Direction.z); // its z points back
}

bool SoundDevice::IsPlaying(unsigned source) const {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

void SoundDevice::Remove(unsigned source) {
    alDeleteSources(1, &source);
}

void SoundDevice::Render(double seconds) {
    if (_output != SoundOutput::Memory) return;
    auto frames = ALCsizei(std::lround(seconds * Samples::Rate));
    if (frames <= 0) return;
    // A sixtieth of a second is 735 frames, or 1470 values. The address is taken after resizing,
    // which may move them.
    size_t end = Rendered.Values.size();
    Rendered.Values.resize(end + 2 * size_t(frames));
    alcRenderSamplesSOFT(_library->Device, &Rendered.Values[end], frames);
}

} // namespace Engine
