/*
 * Makes sounds by arithmetic alone. A score's words are parsed into notes; each voice renders them
 * from oscillators through filters and an envelope, and adds them to one interleaved mix. Reverb
 * is then laid over the whole, a loop's tail is folded back to its start, and the result is
 * scaled. That order matters: the reverb's tail must wrap too, and folding can raise the peak.
 */
#include "engine/audio/recipe.h"

#include <numbers>
#include <random>
#include <sstream>

#include "engine/core/parse_number.h"
#include "engine/math/curve.h"
#include "engine/math/numbers.h"

namespace Engine {
namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float Rate = Samples::Rate;
constexpr float ReverbSeconds = 1.1f;

float Ratio(float semitones) {
    return std::exp2(semitones / 12);
}

size_t FramesIn(double seconds) {
    return size_t(std::lround(std::max(seconds, 0.0) * Rate));
}

// ---- scores

float NumberIn(std::string_view text) {
    if (auto number = ParseNumber<float>(text)) return *number;
    throw std::runtime_error(std::string(text) + " is no note");
}

// The place of a letter in the text is its semitone above C, counted from A4 at 440. So C5 gives 0
// - 9 + 12 = 3 semitones, about 523 hertz. A word such as 440 is read as plain hertz.
float FrequencyOf(std::string_view name) {
    if (name == "x") return Score::Note().Frequency;
    size_t letter = std::string_view("C-D-EF-G-A-B").find(name.substr(0, 1));
    if (letter == name.npos || name.size() < 2) return NumberIn(name);
    int accidental = name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
    float octave = NumberIn(name.substr(accidental ? 2 : 1));
    return 440 * Ratio(int(letter) + accidental - 9 + 12 * (octave - 4));
}

// ---- one note

class Oscillator {
public:
    /// `step` and `bend` are in cycles.
    float Next(Wave wave, float step, float bend) {
        _phase += step;
        _phase -= std::floor(_phase);
        // The bend shifts only where the wave is read, not the running phase, so modulation can't
        // make the pitch drift.
        float at = Wrapped(float(_phase) + bend);
        switch (wave) {
        case Wave::Sine:
            return std::sin(2 * Pi * at);
        case Wave::Triangle:
            return 1 - 4 * std::abs(Wrapped(at + 0.25f) - 0.5f);
        case Wave::Square:
            return Saw(at, step) - Saw(Wrapped(at + 0.5f), step);
        case Wave::Saw:
            return Saw(at, step);
        default:
            return _noise() * (2.f / _noise.max()) - 1;
        }
    }

private:
    static float Wrapped(float phase) { return phase - std::floor(phase); }
    /// Its jump is rounded off over two samples, or high notes would ring with false tones.
    static float Saw(float at, float step) {
        // Within one step of the jump a parabola pulls the wave towards 0, from both sides. With
        // step 0.01 and at 0.005, after is 0.5 and -0.99 becomes -0.74. The step must be above 0.
        float after = std::max(1 - at / step, 0.f), before = std::max(1 - (1 - at) / step, 0.f);
        return 2 * at - 1 + after * after - before * before;
    }

    double _phase = 0;
    std::minstd_rand _noise;
};

/// A state-variable filter of two poles, which stays stable while it is swept.
class Filter {
public:
    // The tangent grows without bound towards half the rate, so the cut-off stops short of that.
    // The filter's memory is left alone, so retuning within a note makes no break.
    void Tune(float cutOff, float resonance) {
        _slope = std::tan(Pi * std::clamp(cutOff, 10.f, 0.45f * Rate) / Rate);
        _damping = 1 / std::max(resonance, 0.1f);
        _scale = 1 / (1 + _slope * (_slope + _damping));
    }
    // Solves for the high part first, from the input and what both integrators hold, so the
    // feedback has no sample of delay. Each integrator then advances in two halves, one before and
    // one after its output is taken.
    float Pass(float input, bool lows) {
        float high = (input - (_slope + _damping) * _band - _low) * _scale;
        float band = _slope * high + _band, low = _slope * band + _low;
        _band = _slope * high + band;
        _low = _slope * band + low;
        return lows ? low : high;
    }

private:
    float _slope = 0, _damping = 1, _scale = 1, _band = 0, _low = 0;
};

float NoteSeconds(const Voice& voice, float held) {
    return voice.Sustain > 0 ? held + voice.Release : voice.Attack + voice.Decay;
}

float Envelope(const Voice& voice, float time, float held) {
    float rise = time < voice.Attack ? time / voice.Attack : 1;
    float left = 1 - Math::Clamp01((time - voice.Attack) / voice.Decay);
    float release = voice.Sustain > 0 && time > held ? 1 - Math::Clamp01((time - held) / voice.Release) : 1;
    return rise * std::lerp(voice.Sustain, 1.f, left * left * left) * release;
}

std::vector<float> Play(const Voice& voice, float frequency, float held) {
    constexpr size_t retuneEach = 16;
    std::vector<float> wave(FramesIn(NoteSeconds(voice, held)));
    Oscillator main, twin, modulator;
    Filter lowPass, highPass;
    // Half the detune each way keeps the pair centred on the note: 10 cents become 0.05 semitones
    // up and down.
    const float apart = Ratio(voice.Detune / 200);
    float step = 0, tremolo = 1;
    for (size_t i = 0; i < wave.size(); i++) {
        float time = i / Rate;
        // Slow changes are worked out every 16 frames only. The first frame is among them, so step
        // and filters are set before use.
        if (i % retuneEach == 0) {
            float share = float(i) / wave.size();
            float vibrato = voice.Vibrato.y * std::sin(2 * Pi * voice.Vibrato.x * time);
            // The glide is fastest at first: half way through the note, a Slide of 12 has gone 9
            // semitones. The floor of 1 hertz keeps the step above 0, as the saw divides by it.
            step = std::max(frequency, 1.f) * Ratio(voice.Slide * share * (2 - share) + vibrato) / Rate;
            tremolo = 1 - voice.Tremolo.y * (1 - std::cos(2 * Pi * voice.Tremolo.x * time)) / 2;
            if (!voice.LowPass.empty()) lowPass.Tune(EvaluateSteps(voice.LowPass, share), voice.Resonance);
            if (!voice.HighPass.empty()) highPass.Tune(EvaluateSteps(voice.HighPass, share), voice.Resonance);
        }
        float level = Envelope(voice, time, held), bend = 0;
        // Dividing by 2 pi turns radians into cycles. The squared level lets the overtones die
        // sooner than the note itself.
        if (voice.Fm.y != 0)
            bend = modulator.Next(Wave::Sine, step * voice.Fm.x, 0) * voice.Fm.y * level * level / (2 * Pi);
        float value = main.Next(voice.Wave, step * apart, bend);
        if (voice.Detune != 0) value = (value + twin.Next(voice.Wave, step / apart, bend)) / 2;
        if (!voice.LowPass.empty()) value = lowPass.Pass(value, true);
        if (!voice.HighPass.empty()) value = highPass.Pass(value, false);
        wave[i] = value * level * tremolo;
    }
    return wave;
}

// ---- the whole

float StepOf(const Recipe& recipe, const Voice& voice) {
    return voice.Step > 0 ? voice.Step : recipe.Step;
}

/// Until the last of it has died away.
double RingingSeconds(const Recipe& recipe) {
    double end = 0;
    for (const Voice& voice : recipe.Voices) {
        double step = StepOf(recipe, voice),
               lastRound = voice.Start + (voice.Repeat - 1) * voice.Notes.Steps * step;
        for (const Score::Note& note : voice.Notes.Notes)
            end = std::max(end, lastRound + note.Step * step + NoteSeconds(voice, note.Steps * step));
    }
    return end + (recipe.Reverb > 0 ? ReverbSeconds : 0);
}

void AddVoice(const Voice& voice, double step, Samples& mix) {
    // Within one voice, pitch and length alone decide a wave; volume and pan are applied while
    // mixing.
    std::map<std::pair<float, int>, std::vector<float>> played; // music comes back to the same notes
    for (int round = 0; round < voice.Repeat; round++) {
        for (const Score::Note& note : voice.Notes.Notes) {
            std::vector<float>& wave = played[{note.Frequency, note.Steps}];
            if (wave.empty()) wave = Play(voice, note.Frequency, note.Steps * step);
            // Counted from the voice's start each time, so rounding doesn't add up. With Start 0
            // and a step of 0.1, step 2 in the second round of a 4-step score begins at frame
            // 26460.
            size_t first = FramesIn(voice.Start + (round * voice.Notes.Steps + note.Step) * step);
            // Rounding may put the end past the mix; the inner minimum keeps the unsigned
            // difference from wrapping.
            size_t count = std::min(wave.size(), mix.Frames() - std::min(first, mix.Frames()));
            for (int channel = 0; channel < mix.Channels; channel++) {
                // The squares of both sides add up to 1, which keeps the power even: in the middle
                // each side gets about 0.71.
                float side =
                    mix.Channels == 1 ? 1 : std::sqrt(Math::Clamp01((1 + (2 * channel - 1) * voice.Pan) / 2));
                float gain = voice.Volume * note.Volume * side;
                for (size_t i = 0; i < count; i++)
                    mix.Values[(first + i) * mix.Channels + channel] += wave[i] * gain;
            }
        }
    }
}

/// Four echoes that grow duller as they die, smeared by two all-pass stages; a little different on each side.
void AddReverb(float amount, Samples& mix, int channel) {
    // Gathered apart from the mix, since all four echo lines must hear the dry sound.
    std::vector<float> wet(mix.Frames());
    for (size_t length : {1117, 1277, 1423, 1559}) {
        std::vector<float> line(length + 31 * channel);
        // Whatever its length, a line sinks to a thousandth in ReverbSeconds: 1117 frames give a
        // feedback of about 0.85.
        float feedback = std::pow(0.001f, line.size() / (Rate * ReverbSeconds)), dull = 0;
        for (size_t i = 0, at = 0; i < wet.size(); i++, at = at + 1 == line.size() ? 0 : at + 1) {
            wet[i] += line[at];
            dull += 0.55f * (line[at] - dull);
            line[at] = mix.Values[i * mix.Channels + channel] + dull * feedback;
        }
    }
    for (size_t length : {557, 223}) {
        std::vector<float> line(length + 13 * channel);
        for (size_t i = 0, at = 0; i < wet.size(); i++, at = at + 1 == line.size() ? 0 : at + 1) {
            float entering = wet[i] + 0.5f * line[at];
            wet[i] = std::exchange(line[at], entering) - 0.5f * entering;
        }
    }
    for (size_t i = 0; i < wet.size(); i++)
        mix.Values[i * mix.Channels + channel] += wet[i] * amount / 4;
}

} // namespace

Score Score::Parse(const std::string& text) {
    Score score{text, {}, 0};
    size_t sounding = 0; // the notes from here on are held by a dash
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        if (word == "|") continue;
        // Anything but a dash ends what sounded, so a dash after a rest holds nothing. "C5 - .
        // G4+B4" gives C5 for two steps, a silent one, and two notes at step 3, four steps in all.
        if (word != "-") sounding = score.Notes.size();
        for (size_t i = sounding; i < score.Notes.size(); i++)
            score.Notes[i].Steps++;
        if (word != "-" && word != ".") {
            size_t star = word.find('*');
            float volume = star == word.npos ? 1 : NumberIn(word.substr(star + 1));
            std::istringstream chord(word.substr(0, star));
            for (std::string name; std::getline(chord, name, '+');)
                score.Notes.push_back({score.Steps, 1, FrequencyOf(name), volume});
        }
        score.Steps++;
    }
    return score;
}

float Samples::Peak() const {
    float peak = 0;
    for (float value : Values)
        peak = std::max(peak, std::abs(value));
    return peak;
}

float Samples::Loudness(std::optional<int> channel) const {
    double sum = 0;
    size_t count = 0;
    for (size_t i = channel.value_or(0); i < Values.size(); i += channel ? Channels : 1, count++)
        sum += Values[i] * Values[i];
    return count == 0 ? 0 : float(std::sqrt(sum / count));
}

double Recipe::Seconds() const {
    if (!Loop) return RingingSeconds(*this);
    double longest = 0;
    // Start and ringing don't count here: 2 rounds of 8 steps at 0.1 last 1.6 seconds.
    for (const Voice& voice : Voices)
        longest = std::max(longest, double(voice.Repeat) * voice.Notes.Steps * StepOf(*this, voice));
    return longest;
}

Samples Recipe::Synthesise(int channels) const {
    // At least one frame, or the remainder taken below would divide by 0.
    size_t frames = std::max<size_t>(FramesIn(Seconds()), 1), size = frames * channels;
    Samples mix{channels, std::vector<float>(std::max(FramesIn(RingingSeconds(*this)), frames) * channels)};
    for (const Voice& voice : Voices)
        AddVoice(voice, StepOf(*this, voice), mix);
    for (int channel = 0; Reverb > 0 && channel < channels; channel++)
        AddReverb(Reverb, mix, channel);

    // A long tail may go round more than once. As size is a multiple of the channels, left stays
    // left. Without Loop nothing lies beyond size.
    for (size_t i = size; i < mix.Values.size(); i++)
        mix.Values[i % size] += mix.Values[i];
    mix.Values.resize(size);
    if (float peak = mix.Peak(); peak > 0) {
        for (float& value : mix.Values)
            value /= peak;
    }
    return mix;
}

} // namespace Engine
