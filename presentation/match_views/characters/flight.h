// How a hero flies: he leaps off one leg, draws up his knees, and reaches for the floor. Whom a jet carries
// lies on the wind. It changes what is drawn, and nothing else.
#pragma once

#include "foundation/characters/character.h"

namespace Quarvel {

class Flight {
public:
    /// Changes the pose of this frame.
    void Apply(const CharacterRuntimeInfo& body, bool isFlying, bool isOnJet, float deltaTime);
    /// His speed upwards, in metres a second.
    float Rise() const { return _speed.y; }

private:
    static constexpr float Slow = 4; // metres a second: on a kerb nobody tucks and reaches

    void Follow(const Engine::SceneObject& body, bool isFlying, float deltaTime);
    /// He leans into his way and his turns, and his legs trail.
    void Soar(const CharacterRuntimeInfo& body) const;

    float _share = 0, _soaring = 0;   // of his poses
    glm::vec3 _place{NAN}, _speed{0}; // in the world
    float _heading = 0, _turning = 0; // degrees, and degrees a second to the right
    float _fastest = Slow;            // upwards or downwards, in this flight
    float _time = 0;
};

// Of who is too fast for more than a pose: he ducks before his way, and dives along it.
void Duck(const CharacterRuntimeInfo& body);
void Dive(const CharacterRuntimeInfo& body, const glm::vec3& way);
/// He tucks in head and knees, by a share, until he fits into a ball around the middle of his usual height.
void CurlUp(const CharacterRuntimeInfo& body, float share);

} // namespace Quarvel
