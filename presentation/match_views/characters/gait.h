// How a hero runs: the steps that all heroes share, made his own. It changes what is drawn, and nothing else.
#pragma once

#include <glm/vec2.hpp>

#include "engine/scenes/assets.h"
#include "foundation/characters/character.h"

namespace Quarvel {

/// All but the last two are shares of the usual run.
struct Gait : Engine::Asset {
    float Step = 1;   // how long a step is, in length and time
    float Width = 1;  // how far apart his feet are
    float Lift = 1;   // how high he lifts them
    float Bounce = 1; // how far his body goes up and down
    float Sway = 1;   // and from foot to foot
    float Crouch = 0; // how much lower he runs, in metres
    float Lean = 0;   // how much further forward, in degrees
    FIELDS(Gait, Step, Width, Lift, Bounce, Sway, Crouch, Lean);

    /// Changes the pose of a body that runs to the right and forward by these shares of the full speed. Its
    /// feet stay on the floor, its head and weapon keep their direction.
    void Apply(const CharacterRuntimeInfo& body, glm::vec2 way) const;
    /// How fast its animation has to go, so that the feet don't slide.
    float Pace(glm::vec2 way) const;

private:
    float StepAt(float share) const;
};

} // namespace Quarvel
