// The views that stand for a whole entity: what others aim at, follow and hang their markers on.
#pragma once

#include "engine/math/rotation.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

class CharacterRuntimeInfo;

/// How the camera frames what it follows.
struct ZoomParams {
    float _height = 0; ///< the length of the boom
    float offset = 0;  ///< how far ahead the boom begins
    float slope = 0;   ///< degrees
    FIELDS(ZoomParams, _height, offset, slope);

    /// The camera's place on the boom.
    float Height() const { return -_height; }
    /// The boom itself may be turned, too.
    glm::vec3 EyeFrom(const glm::vec3& foot, float yaw, float turn = 0) const {
        const glm::vec3 boom = Engine::Math::FromEuler({slope, turn, 0}) * (Height() * Engine::Math::Forward);
        return foot + Engine::Math::FromEuler({0, yaw, 0}) * (offset * Engine::Math::Forward + boom);
    }
    ZoomParams Towards(const ZoomParams& other, float share) const {
        return {glm::mix(_height, other._height, share), glm::mix(offset, other.offset, share),
                glm::mix(slope, other.slope, share)};
    }
};

struct CameraTarget {
    Engine::Ref<Engine::SceneObject> Transform;
    Quarvel::ZoomParams ZoomParams;

    glm::vec3 CameraFollowPosition() const { return Transform->Position(); }
    glm::quat CameraFollowRotation() const { return Transform->Rotation(); }
};

class BaseEntityView : public MatchView {
public:
    using MatchView::MatchView;

    /// Where others aim.
    virtual glm::vec3 TargetPosition() const { return FollowTransform().Position(); }
    virtual Engine::SceneObject& FollowTransform() const { return Object(); }
    /// Null for all but heroes and their ragdolls.
    virtual CharacterRuntimeInfo* RuntimeInfo() const { return nullptr; }
};

/// The view of an object that can be broken.
class IBreakableView {
public:
    virtual ~IBreakableView() = default;
    /// Names the entity storage's pool of health bars.
    virtual void SetBreakable(std::string breakableId) = 0;
};

} // namespace Quarvel
