#include "simulation/animation/spring_bones.h"

#include "engine/math/steering.h"
#include "simulation/animation/spring_system.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

REGISTER_CONTENT(SpringManager);

namespace {

constexpr float FarthestStep = 1.5f; // metres in a frame; who goes further was put there
constexpr float AcrossBack = 0.35f;  // of a swing to the sides
constexpr float Flapping = 0.5f;     // of the wind that somebody makes as he runs
constexpr float Longest = 0.3f;      // a share, by which something soft is drawn long
constexpr float GivesWay = 0.9f;     // of the way to where it hangs, for as much as it is pressed flat
constexpr float Draped = 32; // degrees for each piece, over him and onto the floor when he lies on his side

/// A damped spring whose place moves evenly during the frame has an exact solution. So it swings alike at any
/// frame rate, and can't blow up.
void Swing(glm::vec3& offset, glm::vec3& speed, const glm::vec3& pace, float stiffness, float damping,
           float seconds) {
    const float frequency = std::sqrt(std::max(stiffness - damping * damping, 0.01f));
    const glm::vec3 trail = pace * (-2 * damping / (damping * damping + frequency * frequency));
    const glm::vec3 cosine = offset - trail;
    const glm::vec3 sine = (speed - pace + damping * cosine) / frequency;
    const float c = std::cos(frequency * seconds), s = std::sin(frequency * seconds);
    const float left = std::exp(-damping * seconds);
    const glm::vec3 swing = left * (c * cosine + s * sine);
    offset = trail + swing;
    speed = pace - damping * swing + left * frequency * (c * sine - s * cosine);
}

/// The turn that moves the end of an arm so far, but never beyond `most` degrees.
glm::quat TurnOf(const glm::vec3& arm, const glm::vec3& offset, float most) {
    const glm::vec3 turn = glm::cross(arm, offset);
    const float reach = glm::radians(most), angle = glm::length(turn) / glm::dot(arm, arm);
    return angle > 0 ? glm::angleAxis(reach * std::tanh(angle / reach), glm::normalize(turn))
                     : Math::Identity;
}

} // namespace

void SpringBone::UpdateSpring(float deltaTime, std::span<const SpringCollider> colliders, glm::vec3 wind,
                              float gust) {
    if (!Transform || deltaTime <= 0) return;
    SceneObject& bone = *Transform;
    if (!_rest) _rest = {bone.LocalPosition, bone.LocalRotation, bone.LocalScale};
    bone.LocalPosition = _rest->Position;
    bone.LocalRotation = _rest->Rotation;
    bone.LocalScale = _rest->Scale;
    const glm::vec3 root = bone.LocalScale * Root;
    if (IsOnBack) {
        const float side = glm::normalize(glm::vec3(bone.WorldMatrix()[0])).y;
        const glm::quat draped = Math::FromEuler({0, -Draped * side, 0});
        bone.LocalPosition += _rest->Rotation * (root - draped * root);
        bone.LocalRotation = _rest->Rotation * draped;
    }
    const glm::quat turned = bone.LocalRotation;
    const glm::mat4 toWorld = bone.WorldMatrix();
    const glm::vec3 restTip = toWorld * glm::vec4(Tip, 1);
    if (!_motion || glm::distance(restTip, _motion->RestTip) > FarthestStep) _motion = {restTip};

    const glm::vec3 pace = (restTip - std::exchange(_motion->RestTip, restTip)) / deltaTime;
    if (IsOnBack) wind -= Flapping * gust * pace;
    _motion->Speed -= wind; // as the air sees it
    Swing(_motion->Offset, _motion->Speed, pace - wind, Stiffness / Weight, Drag / Weight / 2, deltaTime);
    _motion->Speed += wind;

    const glm::vec3 front = glm::normalize(glm::vec3(toWorld[2]));
    if (IsOnBack) _motion->Offset -= std::max(glm::dot(_motion->Offset, front), 0.f) * front;
    for (const SpringCollider& collider : colliders) {
        if (!collider.Transform || IsSkirt) continue;
        const float radius = collider.Radius * collider.Transform->LocalScale.z;
        const glm::vec3 out = restTip + _motion->Offset - collider.Transform->Position();
        const float distance = glm::length(out);
        if (distance > 0 && distance < radius) _motion->Offset += out * (radius / distance - 1);
    }
    // It comes to rest on the back of who lies on his front.
    if (IsOnBack)
        _motion->Offset -= glm::smoothstep(0.4f, 0.9f, -front.y) * glm::dot(_motion->Offset, front) * front;

    glm::vec3 offset = glm::inverse(glm::mat3(toWorld)) * _motion->Offset;
    if (IsOnBack) offset.x *= AcrossBack;
    const glm::vec3 arm = Tip - Root;
    const float longer = DrawnLong(glm::mat3(toWorld) * arm);
    glm::quat swung = TurnOf(arm, offset, Reach);
    if (SadFace) {
        _sadness = Math::Approach(_sadness, SadFace->LocalScale.x > 0.5f ? 1.f : 0.f, 9, deltaTime);
        const glm::quat hanging = Math::FromEuler(Hanging);
        const float pressed = GivesWay * -std::min(longer, 0.3f * longer);
        swung = swung * Math::FromEuler(glm::mix(pressed, 1.f, _sadness) * Hanging);
        const float most = std::max(glm::radians(Reach), glm::angle(hanging)), angle = glm::angle(swung);
        if (angle > most) swung = Math::Slerp(Math::Identity, swung, most / angle);
    }
    bone.LocalScale *= 1.f + longer * (1.5f * arm * arm / glm::dot(arm, arm) - 0.5f);
    bone.LocalPosition += turned * (root - swung * (bone.LocalScale * Root));
    bone.LocalRotation = turned * swung;
}

/// By its bounces alone: the wind of a run would press an ear flat all the time.
float SpringBone::DrawnLong(const glm::vec3& arm) const {
    return Longest * std::tanh(Soft * _motion->Offset.y * arm.y / glm::dot(arm, arm) / Longest);
}

void SpringManager::OnEnable() {
    if (SpringSystem* system = SpringSystem::Instance()) system->AddListener(*this);
}

void SpringManager::OnDisable() {
    if (SpringSystem* system = SpringSystem::Instance()) system->RemoveListener(*this);
    for (SpringBone& bone : Bones)
        bone.Stop();
}

SpringManager* SpringManager::Of(const CharacterRuntimeInfo& body) {
    return body.MainRenderers().at(0)->Object().Find<SpringManager>();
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
    const glm::vec3 wind = std::exchange(_wind, {});
    _time += deltaTime;
    float place = 0; // each flutters by itself
    for (SpringBone& bone : Bones) {
        const float gust = std::sin(21 * _time - 2 * place++);
        if (bone.Threshold < States[*_state].DynamicRatio)
            bone.UpdateSpring(deltaTime, Colliders, (0.6f + gust) * wind, gust);
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
