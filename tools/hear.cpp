// Writes sounds of the content to build/sounds/ as WAV files, and prints what can be measured of them:
//
//     tools_hear Sounds/Ui Sounds/Music/Lobby
#include <fstream>
#include <numbers>
#include <set>

#include <fmt/format.h>

#include "engine/audio/sound_event.h"

using namespace Engine;
namespace fs = std::filesystem;

namespace {

void WriteWave(const fs::path& file, const Samples& samples) {
    fs::create_directories(file.parent_path());
    std::ofstream out(file, std::ios::binary);
    // Writes the lowest byte first whatever the machine's own order: 0x1234 in two bytes goes out
    // as 34, 12.
    auto put = [&](std::uint32_t number, int bytes) {
        for (int i = 0; i < bytes; i++)
            out.put(char(number >> 8 * i));
    };
    // Two bytes for each value. Values holds all channels interleaved, so their number is already
    // counted in.
    std::uint32_t size = samples.Values.size() * 2;
    // The 36 are the header bytes after this field: 4 for "WAVE", 24 for the format block and 8
    // for the head of the data.
    out << "RIFF", put(36 + size, 4);
    out << "WAVEfmt ", put(16, 4), put(1, 2), put(samples.Channels, 2), put(Samples::Rate, 4);
    // Bytes per second, bytes per frame and bits per value. A stereo frame takes 4 bytes.
    put(Samples::Rate * samples.Channels * 2, 4), put(samples.Channels * 2, 2), put(16, 2);
    out << "data", put(size, 4);
    for (float value : samples.Values)
        put(std::int16_t(value * 32767), 2);
}

/// The frequency of the sine that changes as fast as these samples do.
double Brightness(const Samples& samples) {
    // Each value is compared with the one a frame earlier in the same channel, so the first frame
    // has no change.
    Samples changes;
    for (size_t i = samples.Channels; i < samples.Values.size(); i++)
        changes.Values.push_back(samples.Values[i] - samples.Values[i - samples.Channels]);
    // A sine of frequency f changes from sample to sample by about 2 * pi * f / Rate of its own
    // size, and this solves that for f. A ratio of 0.1 gives about Rate / 63.
    return changes.Loudness() / samples.Loudness() * Samples::Rate / (2 * std::numbers::pi);
}

} // namespace

int main(int count, char** arguments) {
    // A sound that is named both by itself and through its folder is written once.
    std::set<std::string> paths;
    for (int i = 1; i < count; i++) {
        if (!fs::is_directory(Assets::Root() / arguments[i])) {
            paths.insert(arguments[i]);
            continue;
        }
        for (const auto& file : fs::recursive_directory_iterator(Assets::Root() / arguments[i])) {
            if (file.path().extension() == ".json")
                paths.insert(fs::relative(file, Assets::Root()).replace_extension());
        }
    }
    for (const std::string& path : paths) {
        auto* event = Assets::Load<SoundEvent>(path);
        if (!event) {
            fmt::print(stderr, "There is no sound {}\n", path);
            return 1;
        }
        if (event->IsSnapshot()) continue;
        Samples samples = event->Synthesise(event->Is3D ? 1 : 2);
        // Applied before measuring, so the printed figures and the file both include the event's
        // volume.
        for (float& value : samples.Values)
            value *= event->Volume;
        WriteWave("build/sounds/" + path + ".wav", samples);
        // Decibels relative to full scale: a peak of 1 prints 0.0 and one of 0.5 prints -6.0.
        fmt::print("{:<36}{:6.2f} s   peak {:5.1f} dB   mean {:5.1f} dB   brightness {:5.0f} Hz\n", path,
                   samples.Seconds(), 20 * std::log10(samples.Peak()), 20 * std::log10(samples.Loudness()),
                   Brightness(samples));
    }
}
