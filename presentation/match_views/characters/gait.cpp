/*
 * Reshapes the shared run into a hero's own. Apply moves the hips first, then sets each foot anew
 * from where it was under the old hips, and at last turns the chest and restores head and weapon
 * arm. Apply and Pace both take the step from StepAt: longer steps need a slower animation, or the
 * feet would slide.
 */
#include "presentation/match_views/characters/gait.h"

#include "engine/math/rotation.h"
#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(Gait);

namespace {

// The usual run, in metres
constexpr float HipsHeight = 0.84f, AnkleHeight = 0.06f, HipsSway = 0.055f;
constexpr float ChestSway = 7; // degrees with it

} // namespace

/// Who goes slowly takes his time for it, or he would patter.
float Gait::StepAt(float share) const {
    constexpr float slow = 0.3f, standing = 0.25f;
    // Is 1 at rest and Step at full speed. With Step 1.2 and a share of 0.25 it is 1 + 0.05 +
    // 0.225 = 1.275, and Pace about 0.78.
    return 1 + share * (Step - 1) + slow * (1 - share) * glm::smoothstep(0.f, standing, share);
}

float Gait::Pace(glm::vec2 way) const {
    return 1 / StepAt(std::min(glm::length(way), 1.f));
}

void Gait::Apply(const CharacterRuntimeInfo& body, glm::vec2 way) const {
    const float share = std::min(glm::length(way), 1.f);
    if (share < 0.01f) return;
    const glm::vec3 ahead = glm::normalize(glm::vec3(way.x, 0, way.y));
    // Fades a factor in with his speed: 1.5 at half speed counts as 1.25.
    auto part = [&](float factor) { return 1 + share * (factor - 1); };

    SceneObject& hips = *body.TryGetTransform(SkeletonSlot::Pelvis);
    const BonePose before = BonePose::Of(hips);
    // Who lies or falls doesn't bounce.
    const float bounce = glm::clamp(before.Place.y - HipsHeight, -0.1f, 0.1f);
    hips.LocalPosition +=
        glm::vec3(before.Place.x * (part(Sway) - 1), bounce * (part(Bounce) - 1) - share * Crouch, 0);
    SceneObject &chest = *body.TryGetTransform(SkeletonSlot::Chest),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    SceneObject& arm = *body.TryGetTransform(SkeletonSlot::ShoulderRight);
    const glm::quat headBefore = head.Rotation(), armBefore = arm.Rotation();
    const glm::quat lean = Math::FromEuler({0.5f * share * Lean, 0, 0}); // half of it each, by hips and chest
    hips.LocalRotation = lean * hips.LocalRotation;
    for (const Limb& leg : Legs(body)) {
        const BonePose foot = leg.EndOf(before);
        // Only the part along his way is stretched, and the part across it widened. Height is kept
        // apart, so a foot on the floor stays there.
        const glm::vec3 along = ahead * glm::dot(foot.Place, ahead), up(0, foot.Place.y, 0);
        // Only what is above the ankle's resting height grows: with Lift 1.5 at full speed, 0.16 m
        // becomes 0.21 m.
        const glm::vec3 lifted(0, std::max(up.y - AnkleHeight, 0.f) * (part(Lift) - 1), 0);
        const glm::vec3 ankle = along * StepAt(share) + (foot.Place - along - up) * part(Width) + up + lifted;
        leg.Reach(BonePose::Of(hips), {leg.BelowHip(BonePose::Of(hips), ankle), foot.Turn});
    }

    // Hips 0.055 m to one side with Sway 1.5 at full speed roll the chest by 3.5 degrees.
    const float roll = -ChestSway * before.Place.x / HipsSway * (part(Sway) - 1);
    chest.LocalRotation =
        glm::quat(glm::radians(glm::vec3(0.5f * share * Lean, 0, roll))) * chest.LocalRotation;
    head.SetRotation(headBefore);
    arm.SetRotation(armBefore);
}

} // namespace Quarvel
