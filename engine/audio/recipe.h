// How a sound is made from nothing: a few voices, each a wave with an envelope and filters, playing notes.
// README.md tells how to write one.
#pragma once

#include "engine/core/fields.h"

namespace Engine {

enum class Wave { Sine, Triangle, Square, Saw, Noise };
ENUM_NAMES(Wave, Sine, Triangle, Square, Saw, Noise);

/// Written as one text, a word a step: "C5 E5*0.5 - . G4+B4 440 x".
struct Score {
    struct Note {
        int Step = 0;
        int Steps = 1;
        float Frequency = 440;
        float Volume = 1;
    };
    std::string Text = "x";
    std::vector<Note> Notes{{}};
    int Steps = 1;

    /// Throws for a word that is no note.
    static Score Parse(const std::string& text);
};

template<>
struct WrittenAs<Score> {
    using Form = std::string;
    static std::string Save(const Score& score) { return score.Text; }
    static void Load(const std::string& text, Score& score) { score = Score::Parse(text); }
};

/// Times are seconds, and frequencies hertz.
struct Voice {
    Engine::Wave Wave = Wave::Sine;
    Score Notes;
    float Step = 0; ///< 0: that of the recipe
    float Start = 0;
    int Repeat = 1;
    float Volume = 1;
    float Pan = 0; ///< -1 is left

    float Attack = 0.004f;
    float Decay = 0.2f;    ///< until it has sunk to the sustained level
    float Sustain = 0;     ///< with 0 a note rings out, however long its step is
    float Release = 0.05f; ///< after the steps of a sustained note

    float Slide = 0;      ///< semitones that a note glides while it sounds
    float Detune = 0;     ///< cents between two waves that beat against each other
    glm::vec2 Fm{0};      ///< ratio and depth of a modulating sine, which fades with the note: bells, mallets
    glm::vec2 Vibrato{0}; ///< rate and semitones
    glm::vec2 Tremolo{0}; ///< rate and depth

    /// Cut-offs at even steps through each note.
    std::vector<float> LowPass, HighPass;
    float Resonance = 0.7f;

    FIELDS(Voice, Wave, Notes, Step, Start, Repeat, Volume, Pan, Attack, Decay, Sustain, Release, Slide,
           Detune, Fm, Vibrato, Tremolo, LowPass, HighPass, Resonance);
};

/// Sound as numbers from -1 to 1; with two channels left and right take turns.
struct Samples {
    static constexpr int Rate = 44100;
    int Channels = 1;
    std::vector<float> Values;

    size_t Frames() const { return Values.size() / Channels; }
    double Seconds() const { return double(Frames()) / Rate; }
    float Peak() const;
    /// The root of the mean square, of one channel or of all.
    float Loudness(std::optional<int> channel = {}) const;
};

struct Recipe {
    std::vector<Voice> Voices;
    float Step = 0.1f;
    float Reverb = 0; ///< how much of a room is heard, up to 1
    /// It is as long as its scores, and what rings on beyond them is heard at its beginning.
    bool Loop = false;
    FIELDS(Recipe, Voices, Step, Reverb, Loop);

    double Seconds() const;
    /// Its loudest sample is 1. The same each time, on any thread.
    Samples Synthesise(int channels) const;
};

} // namespace Engine
