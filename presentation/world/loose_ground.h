// What lies on the floors of a level, and flies up from below feet: dust in the colour of the floor there,
// blades where that is a lawn.
#pragma once

#include "engine/rendering/effects/particle_system.h"

namespace Quarvel {

class LevelDressing;

/// Below the level's dressing.
class LooseGround final : public Engine::SceneComponent {
public:
    /// So much of it, from there and that way.
    void Raise(const glm::vec3& place, const glm::vec3& speed, int count = 1);
    /// To all sides. A power of 1 is that of somebody who comes down hard.
    void Burst(const glm::vec3& place, float power);

private:
    Engine::Ref<Engine::ParticleSystem> _dust, _blades;
    FIELDS(LooseGround, _dust, _blades);

    Engine::Ref<LevelDressing> _level;
    int _raised = 0;
};

} // namespace Quarvel
