// How far the camera rises and goes aside: to look past the player's hero, who would hide the enemy before
// him, and over floors and low cover that would hide his own legs.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class LevelDressing;
class MatchFacade;

/// Goes where it is wanted, and doesn't set off with a jerk.
class Glide {
public:
    void Follow(float wanted, float speed, float smoothTime, bool isCut);
    float Value() const { return _value; }

private:
    float _value = 0, _velocity = 0, _goal = 0;
};

class LookOver {
public:
    using Eye = Engine::FunctionRef<glm::vec3(float height, float aside)>;

    float SmoothTime = 0.15f;

    /// Each frame. There is no hero while he is out; after a cut the camera is there at once.
    void Follow(const MatchFacade& match, const std::optional<glm::vec3>& hero, float yaw, bool isCut,
                Eye eyeAt);
    /// From 0 to 1: the closer the enemy, or the more of the level is in the way, the higher.
    float Height() const { return _height.Value(); }
    /// On which side of the hero his enemies are shown, from -1, the left, to 1.
    float Aside() const { return _aside.Value(); }
    /// From the hero; 0 without a close one.
    const glm::vec3& ToEnemy() const { return _wanted.ToEnemy; }

private:
    struct Rise {
        float Height = 0;
        glm::vec3 ToEnemy{0};
    };
    Rise RiseOver(const MatchFacade& match, const glm::vec3& hero, float yaw) const;
    float RiseOverLevel(const MatchFacade& match, const glm::vec3& hero, bool isCut, Eye eyeAt);
    void ChooseSide(const MatchFacade& match, bool isFighting, Eye eyeAt);

    Rise _wanted;
    float _side = 0; ///< as Aside
    Glide _height, _aside;
    float _untilLowered = 0, _untilOtherSide = 0, _untilMiddle = 0; ///< seconds
    float _hidden = 0; ///< seconds for which something of the level has been before his legs
    Engine::Ref<LevelDressing> _level;
};

/// Whether a hero has been knocked out and nothing of him is left to be seen.
bool HasBurst(const BaseEntityView* body);

} // namespace Quarvel
