// Says where the health bar of something breakable hangs.
#pragma once

#include "engine/scenes/scene_object.h"

namespace Quarvel {

class BreakableViewOutputComponent final : public Engine::SceneComponent {
public:
    glm::vec3 TargetWorldPosition() const {
        return Object().WorldMatrix() * glm::vec4(_healthDisplayOffset, 1);
    }

private:
    glm::vec3 _healthDisplayOffset{0};
    FIELDS(BreakableViewOutputComponent, _healthDisplayOffset);
};

} // namespace Quarvel
