// The narrow seam between the mixer and the library that makes the noise.
#pragma once

#include <future>

#include "engine/audio/sound_event.h"

namespace Engine {

enum class SoundOutput { Speakers, Memory };

class SoundDevice {
public:
    /// Throws when there is no such output.
    explicit SoundDevice(SoundOutput output);
    SoundDevice(const SoundDevice&) = delete;
    ~SoundDevice();

    /// Has the samples made on another thread, unless they are there.
    void Prepare(const SoundEvent& event);
    bool IsReady(const SoundEvent& event);
    /// Frees the samples, unless a source still plays them.
    void Forget(const SoundEvent& event);

    struct Tone {
        float Gain = 1, Pitch = 1;
        glm::vec3 Direction{0, 0, 1}; ///< from the listener, in his own frame
    };
    /// The event must be ready. Gives a source, or 0 when none is left.
    unsigned Play(const SoundEvent& event, const Tone& tone);
    void Tune(unsigned source, const Tone& tone);
    bool IsPlaying(unsigned source) const;
    void Remove(unsigned source);

    /// Of the output to memory: mixes the next so many seconds.
    void Render(double seconds);
    Samples Rendered{2};

private:
    struct Buffer {
        std::future<std::vector<std::int16_t>> Making;
        unsigned Name = 0;
    };

    struct Library;
    std::unique_ptr<Library> _library;
    SoundOutput _output;
    std::map<const SoundEvent*, Buffer> _buffers;
};

} // namespace Engine
