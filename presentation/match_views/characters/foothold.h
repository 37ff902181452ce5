// Whoever runs, turns, aims and is hit at once still has a foot on the floor: it stays where it came down
// until it leaves. It changes what is drawn, and nothing else.
#pragma once

#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

class Foothold {
public:
    /// After all else that poses him. The normal is the floor's.
    void Apply(const CharacterRuntimeInfo& body, const glm::vec3& floor, bool runs, float deltaTime);

private:
    struct Foot {
        glm::vec3 Wanted{0}, Place{0}; // in the world: where his run has it, and where it stands
        glm::vec3 Off{0};              // from the one to the other
        bool Stands = false;
    };
    std::optional<glm::vec3> _place; // of the hero in the last frame
    std::array<Foot, 2> _feet;
};

} // namespace Quarvel
