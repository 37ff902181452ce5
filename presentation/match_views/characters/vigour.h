// What keeps a body from gliding along as one piece: he leans into his way and swings beyond it as he stops,
// his shoulders work against his hips, and shots, blows and steps squeeze him like rubber. It changes what is
// drawn, and nothing else.
#pragma once

#include "presentation/match_views/characters/gait.h"

namespace Quarvel {

class Vigour {
public:
    struct Effort {
        glm::vec2 Run{0}; ///< to the right and forward, by shares of the usual run
        float Step = 0;   ///< how far his left foot is ahead, of a usual step
        float OnFeet = 1; ///< a share
        float Rise = 0;   ///< metres a second upwards
        float Ready = 0;  ///< how far he stands there
        float Fights = 0; ///< and has somebody to shoot at: he does it on his toes
        float Aims = 0;   ///< how far his weapon is up, on his right
        float Weight = 1; ///< the heavier, the slower
        const Gait& Manner;
    };

    /// After so many seconds of swaying.
    explicit Vigour(float time = 0) : _time(time) {}

    /// He grows shorter, by a share of his height a second, and springs back beyond it.
    void Squeeze(float speed) { _squeezing += speed; }
    /// It throws him to the right and forward, by so many radians a second, and he swings back.
    void Throw(glm::vec2 way) { _leaning += way; }
    /// The next frame begins as if nothing had happened to him. He still sways on.
    void Rest() { *this = Vigour(_time); }
    /// Changes the pose of this frame. His feet stay.
    void Apply(const CharacterRuntimeInfo& body, const Effort& effort, float deltaTime);
    /// What he carries sways with him while he stands there, as it does with a step: from -1 to 1.
    float Swing() const { return _swing; }
    /// By which he is to be drawn larger.
    glm::vec3 Shape() const;

private:
    void Follow(const Engine::SceneObject& stand, const Effort& effort, float deltaTime);

    std::optional<float> _heading;      // in the last frame, in degrees
    float _turning = 0;                 // degrees a second
    glm::vec2 _lean{0}, _leaning{0};    // to the right and forward, in radians, and a second
    float _squeeze = 0, _squeezing = 0; // a share of his height, and a second
    float _step = 0, _rising = 0;       // as last seen; how far a step throws him up, from -1 to 1
    float _nodding = 0;                 // how far his head still has to come down from there
    float _passing = 0;                 // how fast his left foot comes ahead, from -1 to 1
    float _time, _swing = 0;            // seconds
    float _long = 0;                    // drawn by a quick flight, a share of his height
    float _hop = 0;                     // how much taller he is on his toes, a share of his height
};

} // namespace Quarvel
