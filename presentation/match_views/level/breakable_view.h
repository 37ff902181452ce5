// Says where the health bar of something breakable hangs.
#pragma once

#include "engine/scenes/scene_object.h"

namespace Quarvel {

class BreakableViewOutputComponent final : public Engine::SceneComponent {
public:
    /// Above its middle, also when it has fallen over.
    glm::vec3 TargetWorldPosition() const {
        const float half = _healthDisplayHeight / 2;
        return glm::vec3(Object().WorldMatrix() * glm::vec4(0, half, 0, 1)) + glm::vec3(0, half, 0);
    }

private:
    float _healthDisplayHeight = 0; ///< while it stands
    FIELDS(BreakableViewOutputComponent, _healthDisplayHeight);
};

} // namespace Quarvel
