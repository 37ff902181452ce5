// Something that can be heard, as content describes it: its recipe, and how it takes part in the mix.
#pragma once

#include "engine/audio/recipe.h"
#include "engine/scenes/assets.h"

namespace Engine {

/// A number that the game sets, and what it does to the sound.
struct SoundParameter {
    float Default = 0;
    glm::vec2 Range{0, 1};
    /// Factors at even steps through the range.
    std::vector<float> Volume, Pitch;
    float Seconds = 0; ///< that the sound takes to follow through the whole range
    FIELDS(SoundParameter, Default, Range, Volume, Pitch, Seconds);
};

class SoundEvent : public Asset, public Recipe {
public:
    std::string Bus = "bus:/SFX";
    float Volume = 0.5f;   ///< of its loudest sample
    float PitchSpread = 0; ///< semitones up or down, drawn anew at each start
    float FadeIn = 0;
    float FadeOut = 0.08f;
    int MaxVoices = 6; ///< one more of it takes the place of the oldest

    bool Is3D = false;
    float MinDistance = 3;  ///< as loud as it gets within this,
    float MaxDistance = 38; ///< and silent from here on

    /// Gains of buses that hold while it plays. A snapshot needs no voices, and plays until it is stopped.
    std::map<std::string, float> Snapshot;
    /// A parameter's id is its place here.
    OrderedMap<std::string, SoundParameter> Parameters;

    FIELDS_OF(SoundEvent, Recipe, Bus, Volume, PitchSpread, FadeIn, FadeOut, MaxVoices, Is3D, MinDistance,
              MaxDistance, Snapshot, Parameters);

    bool IsSnapshot() const { return Voices.empty() && !Snapshot.empty(); }
    bool IsOneShot() const { return !Loop && !IsSnapshot(); }
    std::optional<int> ParameterId(std::string_view name) const;
};

} // namespace Engine
