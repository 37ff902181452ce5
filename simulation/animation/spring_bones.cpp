#include "simulation/animation/spring_bones.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/math/rotation.h"
#include "simulation/animation/spring_system.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

REGISTER_CONTENT(SpringManager);

void SpringBone::UpdateSpring(float deltaTime, std::span<const SpringCollider> colliders) {
    if (!Transform || deltaTime <= 0) return;
    SceneObject& bone = *Transform;
    if (!_motion) {
        glm::vec3 tip = bone.WorldMatrix() * glm::vec4(Tip, 1);
        _motion = {bone.LocalRotation, tip, tip};
    }
    bone.LocalRotation = _motion->RestRotation;
    const glm::vec3 root = bone.Position();
    const glm::vec3 restTip = bone.WorldMatrix() * glm::vec4(Tip, 1);
    const float length = glm::distance(restTip, root);
    auto atLength = [&](const glm::vec3& tip) {
        float distance = glm::distance(tip, root);
        return distance > 0 ? root + (tip - root) * (length / distance) : restTip;
    };

    // Capped, so that a long frame can't make the tip overshoot its place.
    float pull = std::min(Stiffness * deltaTime * deltaTime, 1.0f);
    float kept = std::max(1 - Drag * deltaTime, 0.0f);
    glm::vec3 tip = _motion->Tip;
    tip = atLength(tip + (tip - _motion->PreviousTip) * kept + (restTip - tip) * pull);
    for (const SpringCollider& collider : colliders) {
        if (!collider.Transform) continue;
        glm::vec3 center = collider.Transform->Position();
        float distance = glm::distance(tip, center);
        if (distance > 0 && distance < collider.Radius)
            tip = atLength(center + (tip - center) * (collider.Radius / distance));
    }
    _motion->PreviousTip = std::exchange(_motion->Tip, tip);
    if (length > 0)
        bone.SetRotation(glm::rotation((restTip - root) / length, (tip - root) / length) * bone.Rotation());
}

void SpringManager::OnEnable() {
    if (SpringSystem* system = SpringSystem::Instance()) system->AddListener(*this);
}

void SpringManager::OnDisable() {
    if (SpringSystem* system = SpringSystem::Instance()) system->RemoveListener(*this);
}

void SpringManager::SetState(CharacterStateType type) {
    for (std::size_t i = 0; i < States.size(); i++) {
        if (States[i].StateType != type) continue;
        _state = i;
        return UpdateParameters();
    }
}

void SpringManager::UpdateParameters() {
    if (!_state) return;
    for (SpringBone& bone : Bones) {
        bone.Stiffness = States[*_state].Stiffness;
        bone.Drag = States[*_state].Drag;
    }
}

void SpringManager::UpdateDynamics(float deltaTime) {
    if (!_state || States[*_state].DynamicRatio == 0) return;
    for (SpringBone& bone : Bones)
        if (bone.Threshold < States[*_state].DynamicRatio) bone.UpdateSpring(deltaTime, Colliders);
}

} // namespace Quarvel::Gameplay::Core::Logic
