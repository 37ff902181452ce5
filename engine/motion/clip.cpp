/*
 * Turns curves written as text into tracks that set channels, and moves playheads over them. Bind
 * parses the text and throws on its mistakes, so that playing only has to find the keys around a
 * time and blend them. A playhead counts time through all loops; Show reduces it to a moment
 * within the clip, while Advance goes through it loop by loop to make the calls on the way.
 */
#include "engine/motion/clip.h"

#include <sstream>

#include "engine/core/log.h"

namespace Engine {
namespace {

struct Track {
    struct Key {
        float Time;
        Amount Value;
        Engine::Ease Ease;
    };
    Engine::Channel Channel;
    bool IsStepped = false;
    // Rising in time and never empty once ReadKeys is through, which Show relies on.
    std::vector<Key> Keys;

    void ReadKeys(const std::string& text) {
        std::istringstream keys(text);
        for (std::string key; std::getline(keys, key, ',');) {
            size_t colon = key.find(':');
            if (colon == key.npos) throw std::runtime_error("a key is a time, a colon and a value");
            Words value(key.substr(colon + 1));
            // Braces run from left to right, so the ease is read after the numbers.
            Key read{Words(key.substr(0, colon)).Number(), Amount::Read(value),
                     value.TryName<Ease>().value_or(Ease::Linear)};
            value.ExpectEnd();
            Channel.Check(read.Value);
            if (!Keys.empty() && read.Time <= Keys.back().Time)
                throw std::runtime_error("its times must rise");
            Keys.push_back(read);
        }
        if (Keys.empty()) throw std::runtime_error("it has no keys");
    }

    void Show(float time, float weight) const {
        if (!Channel.Target) return;
        glm::vec4 current = Channel.Get();
        // For the keys "0: 0, 0.3: -110", a time of 0.15 lies halfway and gives -55 with a linear
        // ease. Before the first key and after the last, that key's value stands.
        auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
        const Key& last = next == Keys.begin() ? *next : next[-1];
        glm::vec4 value = last.Value.Over(current);
        if (next != Keys.begin() && next != Keys.end() && !IsStepped) {
            float share = Evaluate(next->Ease, (time - last.Time) / (next->Time - last.Time));
            value = glm::mix(value, next->Value.Over(current), share);
        }
        Channel.Set(glm::mix(current, value, weight));
    }
};

class CurvePlayback final : public Playback {
public:
    std::vector<Track> Tracks;
    std::multimap<float, Call> Events;

    void Show(float time, float weight) override {
        for (const Track& track : Tracks)
            track.Show(time, weight);
    }
    void Pass(float from, float to) override {
        for (const auto& [time, call] : Events) {
            // The open start and closed end let ranges that meet make each call once.
            if (time > from && time <= to) Log::Guard(call);
        }
    }
};

} // namespace

std::unique_ptr<Playback> CurveClip::Bind(SceneComponent& player) const {
    auto playback = std::make_unique<CurvePlayback>();
    playback->Loops = Loops;
    playback->Start = Start;
    auto read = [](const std::string& what, auto body) {
        try {
            body();
        } catch (const std::exception& reason) {
            throw std::runtime_error(fmt::format("\"{}\": {}", what, reason.what()));
        }
    };
    for (const auto& curve : Curves) {
        read(curve.first, [&] {
            Words words(curve.first);
            SceneObject* object = words.Object(player.Object());
            if (!object) return;
            std::string name = words.Next();
            words.ExpectEnd();
            // Blended values would switch the object halfway between keys, so "Active" holds each
            // value until the next key.
            Track track{.Channel = Channel::Of(*object, name), .IsStepped = name == "Active"};
            track.ReadKeys(curve.second);
            playback->Length = std::max(playback->Length, track.Keys.back().Time);
            playback->Tracks.push_back(std::move(track));
        });
    }
    for (const auto& event : Events) {
        read(event.second, [&] {
            float time = Words(event.first).Number();
            playback->Events.emplace(time, Call::Parse(event.second, player))->second.Check();
            playback->Length = std::max(playback->Length, time);
        });
    }
    return playback;
}

void Playhead::Advance(double seconds, float weight) {
    // Pass leaves out its start, so the first step begins a little earlier to catch an event at
    // the very beginning.
    double from = std::exchange(HasMoved, true) ? Time : Time - 1e-3;
    double to = Time += seconds;
    // Calls may replace this playhead; the copy keeps the clip alive until the loop is done.
    Playhead moment = *this;
    if (!Clip) return;
    moment.Show(weight);

    Playback& clip = *moment.Clip;
    bool loops = clip.Loops && clip.Length > 0;
    double start = loops ? std::floor(std::max(from, 0.0) / clip.Length) * clip.Length : 0;
    // With Length 2, going from 1.5 to 4.5 passes (1.5, 4.5], (-0.5, 2.5] and (-2.5, 0.5], so an
    // event at 1 is called once, for the total time of 3.
    do {
        clip.Pass(float(from - start), float(to - start));
        start += clip.Length;
    } while (loops && start <= to);
}

void Playhead::Show(float weight) const {
    if (!Clip) return;
    auto clip = Clip; // switching an object may stop its player
    bool loops = clip->Loops && clip->Length > 0;
    clip->Show(loops        ? float(std::fmod(Time, clip->Length))
               : HasEnded() ? clip->Length
                            : float(Time),
               weight);
}

} // namespace Engine
