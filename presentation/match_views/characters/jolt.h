// Each hit jerks all of him to a side of the picture, since a bend away from the eye is hardly seen, and he
// swings back beyond where he stood. Those of a salvo add up. It changes what is drawn, and nothing else.
#pragma once

#include "foundation/characters/character.h"

namespace Quarvel {

class Jolt {
public:
    /// It goes that way in the world, and costs a share of his health. Returns how hard it jerks him, which a
    /// beam doesn't all the time.
    float Hit(const glm::vec3& way, float share);
    /// To which the last one threw him, as he sees it: 1 is his right.
    float Side(const CharacterRuntimeInfo& body) const;
    /// Once all else has posed him, by a share. His feet stay.
    void Apply(const CharacterRuntimeInfo& body, float share, float deltaTime);

private:
    /// Who stands in a beam crouches away from it behind his left arm, and shakes.
    void Shield(const CharacterRuntimeInfo& body, float share) const;

    float _tilt = 0, _tilting = 0; // to that side, in radians, and a second
    float _thrown = 0, _held = 0;  // to where, and for how many seconds he stays there
    float _head = 0, _nodding = 0; // which comes after the rest of him
    float _side = 1, _since = 10;  // and seconds since the last one
    glm::vec3 _way{0};             // of that, in the world
    float _steady = 0;             // seconds for which a beam or a salvo has hit him
    float _shielding = 0;          // how far he shields his face from it
};

} // namespace Quarvel
