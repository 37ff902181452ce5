// What gives a hero another pose at once, such as a clip that breaks off the one before, doesn't let him jump
// into it: each bone has a swing, and comes over in a moment. It changes what is drawn, and nothing else.
#pragma once

#include <array>

#include "foundation/characters/character.h"

namespace Quarvel {

class Inertia {
public:
    /// Changes the pose of this frame.
    void Apply(const CharacterRuntimeInfo& body, float deltaTime);

private:
    /// Of a turn, or of a place.
    struct Way {
        glm::vec3 Speed{0};        // which it has gained by now
        glm::vec3 Off{0}, Back{0}; // how far it is shown from its pose, and how fast it comes back

        /// Its pose has moved so far, and it may gain so much speed in a second.
        void Follow(const glm::vec3& moved, float power, float deltaTime);
    };
    struct Bone {
        glm::quat Turn{1, 0, 0, 0}; // in the last frame, as its pose had it
        Way Turning;
    };
    static constexpr int First = static_cast<int>(SkeletonSlot::Pelvis),
                         Count = static_cast<int>(SkeletonSlot::FootRight) - First + 1;

    bool _isKnown = false;
    std::array<Bone, Count> _bones;
    glm::vec3 _hips{0};
    Way _moving; // of the hips
};

} // namespace Quarvel
