// A hero who turns into a ball: his model goes, and a ball rolls in its place.
#pragma once

#include <glm/gtc/quaternion.hpp>

namespace Quarvel {

/// A ball's rotation after it has rolled this way. Its own x axis turns towards the axle, by at most
/// `maxAlignment` degrees.
glm::quat RollBall(const glm::quat& rotation, const glm::vec3& way, float radius, float maxAlignment);

/// On what hangs on the hero and shows the ball. The match has it as an entity of its own.
class IBallBody {
public:
    virtual ~IBallBody() = default;
    /// It has lost a share of its health.
    virtual void Hit(float share) = 0;
};

} // namespace Quarvel
