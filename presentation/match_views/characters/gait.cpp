#include "presentation/match_views/characters/gait.h"

#include <glm/gtx/quaternion.hpp>

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(Gait);

namespace {

// The usual run, in metres
constexpr float HipsHeight = 0.84f, AnkleHeight = 0.06f, HipsSway = 0.055f;
constexpr float ChestSway = 7; // degrees with it

/// In the frame in which the hips stand.
class Leg {
public:
    Leg(const CharacterRuntimeInfo& body, const SceneObject& hips, SkeletonSlot thigh, SkeletonSlot shin,
        SkeletonSlot foot)
        : _thigh(*body.TryGetTransform(thigh)), _shin(*body.TryGetTransform(shin)),
          _foot(*body.TryGetTransform(foot)), _hips(hips.LocalRotation), _upper(_hips * _thigh.LocalRotation),
          _lower(_upper * _shin.LocalRotation), _sole(_lower * _foot.LocalRotation),
          _hip(hips.LocalPosition + _hips * _thigh.LocalPosition), _knee(_hip + _upper * _shin.LocalPosition),
          _ankle(_knee + _lower * _foot.LocalPosition) {}

    const glm::vec3& Ankle() const { return _ankle; }

    /// Bends the knee until the ankle is where it belongs, now that the hips have moved. The foot keeps its
    /// direction.
    void Reach(const glm::vec3& ankle, const glm::vec3& hipsMoved) {
        const glm::vec3 hip = _hip + hipsMoved, thigh = _knee - _hip, shin = _ankle - _knee;
        const float upper = glm::length(thigh), lower = glm::length(shin);
        const float length = glm::clamp(glm::distance(ankle, hip), 0.1f, 0.999f * (upper + lower));
        const glm::vec3 way = glm::normalize(ankle - hip);
        const float along = (upper * upper + length * length - lower * lower) / (2 * length);
        const float aside = std::sqrt(std::max(upper * upper - along * along, 0.f));
        // The knee stays on its side; a straight leg has none.
        const glm::vec3 side = thigh - way * glm::dot(thigh, way);
        const glm::vec3 newThigh = way * along + side * (aside / std::max(glm::length(side), 1e-4f));
        const glm::vec3 newShin = way * length - newThigh;

        const glm::quat newUpper = glm::rotation(thigh / upper, glm::normalize(newThigh)) * _upper;
        const glm::quat newLower = glm::rotation(shin / lower, glm::normalize(newShin)) * _lower;
        _thigh.LocalRotation = glm::inverse(_hips) * newUpper;
        _shin.LocalRotation = glm::inverse(newUpper) * newLower;
        _foot.LocalRotation = glm::inverse(newLower) * _sole;
    }

private:
    SceneObject &_thigh, &_shin, &_foot;
    glm::quat _hips, _upper, _lower, _sole;
    glm::vec3 _hip, _knee, _ankle;
};

} // namespace

float Gait::Pace(glm::vec2 way) const {
    return 1 + std::min(glm::length(way), 1.f) * (1 / Step - 1);
}

void Gait::Apply(const CharacterRuntimeInfo& body, glm::vec2 way) const {
    const float share = std::min(glm::length(way), 1.f);
    if (share < 0.01f) return;
    const glm::vec3 ahead = glm::normalize(glm::vec3(way.x, 0, way.y));
    auto part = [&](float factor) { return 1 + share * (factor - 1); };

    SceneObject& hips = *body.TryGetTransform(SkeletonSlot::Pelvis);
    const glm::vec3 place = hips.LocalPosition;
    const float bounce = glm::clamp(place.y - HipsHeight, -0.1f, 0.1f); // who lies or falls doesn't bounce
    const glm::vec3 moved(place.x * (part(Sway) - 1), bounce * (part(Bounce) - 1) - share * Crouch, 0);
    Leg legs[] = {{body, hips, SkeletonSlot::ThighLeft, SkeletonSlot::ShinLeft, SkeletonSlot::FootLeft},
                  {body, hips, SkeletonSlot::ThighRight, SkeletonSlot::ShinRight, SkeletonSlot::FootRight}};
    for (Leg& leg : legs) {
        const glm::vec3 along = ahead * glm::dot(leg.Ankle(), ahead), up(0, leg.Ankle().y, 0);
        const glm::vec3 lifted(0, std::max(up.y - AnkleHeight, 0.f) * (part(Lift) - 1), 0);
        leg.Reach(along * part(Step) + (leg.Ankle() - along - up) * part(Width) + up + lifted, moved);
    }
    hips.LocalPosition += moved;

    SceneObject &chest = *body.TryGetTransform(SkeletonSlot::Chest),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    SceneObject& arm = *body.TryGetTransform(SkeletonSlot::ShoulderRight);
    const glm::quat headBefore = head.Rotation(), armBefore = arm.Rotation();
    const float roll = -ChestSway * place.x / HipsSway * (part(Sway) - 1);
    chest.LocalRotation = glm::quat(glm::radians(glm::vec3(share * Lean, 0, roll))) * chest.LocalRotation;
    head.SetRotation(headBefore);
    arm.SetRotation(armBefore);
}

} // namespace Quarvel
