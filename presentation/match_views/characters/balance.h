// How a hero keeps his balance: he leans against whatever changes his speed, and his feet stay where they
// stand until they are left behind, and then step after him. It changes what is drawn, and nothing else.
#pragma once

#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

class Balance {
public:
    /// From now on his feet follow a floor with this normal.
    void StandOn(const glm::vec3& floor) { _floor = floor; }
    /// Changes the pose of this frame. Feet that run or hang in the air are left as they are.
    void Apply(const CharacterRuntimeInfo& body, bool isGrounded, float deltaTime);
    /// A blow that goes this way costs him a share of his health, the length of the vector.
    void Push(glm::vec3 blow);
    /// From now on he hardly sinks into his knees, and has his feet apart, by a share.
    void StandTall(float share) { _tall = share; }
    /// Until further notice he stands so far from his place, seen from him, in metres.
    void StandAside(const glm::vec3& way) { _aside = way; }
    /// Until further notice his hips stand and turn so much otherwise, over feet that stay.
    void Brace(const BonePose& hips) { _braced = hips; }
    /// He bends his knees, and straightens again. What throws him some way bends one more: the one further
    /// there.
    void Gather(float speed, const glm::vec3& way = {}) {
        _rise = -speed;
        const float further = glm::dot(_feet[1].Place - _feet[0].Place, way);
        _giving = further > 0 ? 1.f : further < 0 ? -1.f : 0.f;
    }
    /// The next frame begins at rest. Who had a speed until then gives in as he stops.
    void Reset(const glm::vec3& speed = {}) {
        *this = {};
        _momentum = speed;
        _height = -0.03f * glm::length(speed);
    }

private:
    struct Foot {
        glm::vec3 Place{0}, Off{0}; // in the world, and from where the clip has it
        float Heading = 0,
              Twist = 0; // of the body when the foot was put down, and how far it has turned since
        glm::vec3 From{0};
        float FromHeading = 0;
        float Done = 1; // of its step
    };

    void Follow(const BonePose& stand, float deltaTime);
    void Spread(std::span<BonePose, 2> feet) const;
    void Lean(const CharacterRuntimeInfo& body) const;
    void Step(const BonePose& stand, std::span<const BonePose, 2> ankles, bool isGrounded, float deltaTime);

    bool _isKnown = false;
    glm::vec3 _place{0}, _velocity{0}; // of the body, in the world
    glm::vec3 _momentum{0}, _pull{0};  // follows the velocity like a weight on a spring
    float _height = 0, _rise = 0;      // of the hips, in metres above the clip's, and a second
    float _giving = 0;                 // on which side a knee gives
    float _heading = 0, _turning = 0;  // degrees, and degrees a second
    float _calm = 0;                   // seconds in which he has stood still
    std::array<Foot, 2> _feet;
    glm::vec3 _floor{0, 1, 0}, _aside{0};
    BonePose _braced;
    float _tall = 0;
};

} // namespace Quarvel
