// Says where the health bar of something breakable hangs.
#pragma once

#include "engine/scenes/scene_object.h"

namespace Quarvel {

class BreakableViewOutputComponent final : public Engine::SceneComponent {
public:
    /// Above its middle, also when it has fallen over.
    glm::vec3 TargetWorldPosition() const {
        const float middle = _healthDisplayHeight / 3;
        return glm::vec3(Object().WorldMatrix() * glm::vec4(0, middle, 0, 1)) +
               glm::vec3(0, _healthDisplayHeight - middle, 0);
    }

private:
    float _healthDisplayHeight = 0; ///< while it stands
    FIELDS(BreakableViewOutputComponent, _healthDisplayHeight);
};

} // namespace Quarvel
