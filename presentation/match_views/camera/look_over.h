// How far the camera rises: to look over the player's hero, who would hide an enemy close before him, and
// over floors and low cover that would hide his own legs.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class LevelDressing;
class MatchFacade;

class LookOver {
public:
    float SmoothTime = 0.15f;

    /// Each frame. There is no hero while he is out; after a cut the camera is there at once.
    void Follow(const MatchFacade& match, const std::optional<glm::vec3>& hero, float yaw, bool isCut,
                Engine::FunctionRef<glm::vec3(float height)> eyeAt);
    /// From 0 to 1: the closer the enemy, or the more of the level is in the way, the higher.
    float Height() const { return _height; }
    /// From the hero; 0 without one.
    const glm::vec3& ToEnemy() const { return _wanted.ToEnemy; }

private:
    struct Rise {
        float Height = 0;
        glm::vec3 ToEnemy{0};
    };
    Rise RiseOver(const MatchFacade& match, const glm::vec3& hero, float yaw) const;
    float RiseOverLevel(const MatchFacade& match, const glm::vec3& hero, bool isCut,
                        Engine::FunctionRef<glm::vec3(float height)> eyeAt);

    Rise _wanted;
    float _height = 0, _velocity = 0, _goal = 0;
    float _untilLowered = 0; ///< seconds
    float _hidden = 0;       ///< seconds for which something of the level has been before his legs
    Engine::Ref<LevelDressing> _level;
};

/// Whether a hero has been knocked out and nothing of him is left to be seen.
bool HasBurst(const BaseEntityView* body);

} // namespace Quarvel
