// A clip is a motion that can be asked for any of its moments. The engine's own kind is made of curves over
// channels; a game may bring others, such as the sampled poses of a skeleton.
#pragma once

#include "engine/motion/channel.h"
#include "engine/motion/ease.h"
#include "engine/scenes/call.h"

namespace Engine {

/// A clip together with the objects that it moves.
class Playback {
public:
    virtual ~Playback() = default;
    /// With a weight below 1, the objects go only that share of the way from where they are.
    virtual void Show(float time, float weight) = 0;
    /// The clip has run over the times after `from`, up to `to`.
    virtual void Pass(float /*from*/, float /*to*/) {}

    float Start = 0; ///< the moment with which it begins
    float Length = 0;
    bool Loops = false;
};

class IClip {
public:
    virtual ~IClip() = default;
    /// For the objects at and below the player's. Throws when they aren't those that the clip needs.
    virtual std::unique_ptr<Playback> Bind(SceneComponent& player) const = 0;
};

/// {"./Lid Pitch": "0: 0, 0.3: -110 OutBack", "Events": {"0.3": "Refresh"}}: each key of a curve is a time, a
/// value, and the ease that leads there; without one it is a straight line.
struct CurveClip : IClip {
    bool Loops = false;
    float Start = 0; ///< as Playback::Start, so that things can follow each other on one way
    OrderedMap<std::string, std::string> Events; ///< calls, by their times
    OrderedMap<std::string, std::string> Curves;
    FIELDS(CurveClip, Loops, Start, Events, FIELD_AS(Curves, "*"));

    std::unique_ptr<Playback> Bind(SceneComponent& player) const override;
};

/// Where a playback has got to.
struct Playhead {
    std::shared_ptr<Playback> Clip;
    double Time = 0; ///< since its start, through all loops
    bool HasMoved = false;

    bool HasEnded() const { return !Clip || Time + 1e-6 >= Clip->Length; }
    /// Moves on, shows that moment, and makes the calls on the way. They may replace this playhead.
    void Advance(double seconds, float weight = 1);
    void Show(float weight = 1) const;
};

} // namespace Engine
