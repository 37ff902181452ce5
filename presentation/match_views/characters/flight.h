// How a hero flies: he pushes off, draws up his knees, and reaches for the floor. It changes what is drawn,
// and nothing else.
#pragma once

#include "foundation/characters/character.h"

namespace Quarvel {

class Flight {
public:
    /// Changes the pose of this frame.
    void Apply(const CharacterRuntimeInfo& body, bool isFlying, float deltaTime);

private:
    static constexpr float Slow = 4; // metres a second: on a kerb nobody tucks and reaches

    /// From 1 as he leaves the floor to -1 as he comes back, however high he flies.
    float Phase(float height, bool isFlying, float deltaTime);

    float _share = 0;                // of his pose
    float _height = NAN, _speed = 0; // upwards
    float _fastest = Slow;           // in this flight
    float _time = 0;
};

// Of who is too fast for more than a pose: he ducks before his way, and dives along it.
void Duck(const CharacterRuntimeInfo& body);
void Dive(const CharacterRuntimeInfo& body, const glm::vec3& way);

} // namespace Quarvel
