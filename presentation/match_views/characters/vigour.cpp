#include "presentation/match_views/characters/vigour.h"

#include "engine/math/steering.h"
#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

using namespace Engine;

/// Nobody is thrown over.
static glm::vec2 Eased(glm::vec2 lean) {
    constexpr float most = 0.45f, back = 0.3f; // radians; who leans back is a lump from behind
    if (lean.y < 0) lean.y = back * std::tanh(lean.y / back);
    const float far = glm::length(lean);
    return far < 1e-4f ? lean : most * std::tanh(far / most) / far * lean;
}

/// How far hips and feet turn towards his way, in degrees. Who runs back turns them the other way.
static float Sideways(glm::vec2 run) {
    constexpr float most = 42, back = 0.35f; // from that share of a run on
    return most * run.x * std::tanh(4 * (run.y + back));
}

void Vigour::Follow(const SceneObject& stand, const Effort& effort, float deltaTime) {
    constexpr float aside = 0.36f, ahead = 0.018f, bend = 0.0014f, fastest = 150; // radians, degrees a second
    const float heading = Math::ToEuler(stand.Rotation()).y;
    const float turned = Math::DeltaAngle(_heading.value_or(heading), heading);
    _heading = heading;
    _turning = Math::Approach(_turning, glm::clamp(turned / deltaTime, -fastest, fastest), 12, deltaTime);
    // Not towards what he aims with, or his head would hide it.
    const float leans = aside * effort.Run.x + bend * _turning * effort.Run.y;
    const glm::vec2 wanted =
        effort.OnFeet * glm::vec2(leans - effort.Aims * (0.8f * std::max(leans, 0.f) + 0.08f),
                                  ahead * effort.Manner.Lean * effort.Run.y);
    const float seconds = std::min(deltaTime, 0.03f);
    Math::Swing(_lean, _leaning, wanted, 11, 0.3f, seconds);
    Math::Swing(_squeeze, _squeezing, 0.f, 24, 0.28f, seconds);
    constexpr float longest = 0.16f, fast = 7; // a share of his height, and metres a second
    const float wantedLong = longest * (1 - effort.OnFeet) * std::tanh(std::abs(effort.Rise) / fast);
    _long = Math::Approach(_long, wantedLong, 25, deltaTime);

    constexpr float stepping = 12; // radians a second
    const float parting = (effort.Step - std::exchange(_step, effort.Step)) / (deltaTime * stepping);
    _passing = Math::Approach(_passing, effort.OnFeet * glm::clamp(parting, -1.f, 1.f), 30, deltaTime);
    // He is highest with his legs apart, and lowest on one of them. His head comes after.
    const float apart = std::atanh(glm::clamp(effort.Step, -0.95f, 0.95f)),
                working = std::min(2.5f * glm::length(effort.Run), 1.f) * effort.OnFeet;
    // Sideways he gallops.
    _rising = effort.Manner.Bounce * (1 + 0.6f * std::abs(effort.Run.x)) * working *
              std::min(apart * apart - 1, 1.f);
    _nodding = Math::Approach(_nodding, -_rising, 25, deltaTime);
}

void Vigour::Apply(const CharacterRuntimeInfo& body, const Effort& effort, float deltaTime) {
    constexpr float twist = 28, roll = 24, bow = 7, nod = 10,
                    bounce = 0.03f;                                      // degrees and metres with a step
    constexpr float beat = 0.5f, hop = 0.06f, sway = 0.15f, late = 0.9f; // seconds, metres, radians
    if (deltaTime <= 0) return;
    Follow(*body.BonesRoot, effort, deltaTime);

    // Who stands there goes from foot to foot, and up on each. Unless he fights he takes his time for it.
    const float eager = glm::mix(0.25f, 1.f, effort.Fights);
    _time += deltaTime * eager / std::sqrt(effort.Weight);
    const float phase = std::numbers::pi_v<float> * _time / beat;
    const float lively = std::min(effort.Manner.Sway, 1.f);
    const float side = lively * effort.Ready * std::sin(phase), up = eager * std::abs(side);
    _hop = 0.15f * effort.Manner.Bounce * (up - 0.6f * lively * eager * effort.Ready);
    _swing = eager * effort.Ready * std::sin(phase - late);

    SceneObject &hips = *body.TryGetTransform(SkeletonSlot::Pelvis),
                &spine = *body.TryGetTransform(SkeletonSlot::Spine),
                &chest = *body.TryGetTransform(SkeletonSlot::Chest),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    const glm::quat face = head.Rotation();
    StandingLegs legs(body);
    const glm::vec2 lean = Eased(_lean) + glm::vec2(0.16f * side, 0);
    const glm::quat tilt = glm::angleAxis(lean.y, Math::Right) * glm::angleAxis(-lean.x, Math::Forward);
    const glm::vec3 moved = 0.7f * (tilt * hips.LocalPosition - hips.LocalPosition);
    hips.LocalPosition +=
        glm::vec3(moved.x + sway * side, hop * effort.Manner.Bounce * up + bounce * _rising, moved.z);
    const glm::quat upper = tilt * hips.LocalRotation * spine.LocalRotation;
    const glm::quat turn = Math::FromEuler({0, Sideways(effort.OnFeet * effort.Run), 0});
    hips.LocalRotation = turn * tilt * hips.LocalRotation;
    spine.LocalRotation = glm::inverse(hips.LocalRotation) * upper;
    for (BonePose& foot : legs.Feet)
        foot.Turn = turn * foot.Turn;
    legs.Stand();
    const float loose = 1 - 0.65f * effort.Aims; // or what he has on his back would flap to and fro
    chest.LocalRotation =
        Math::FromEuler({-bow * _rising, -twist * loose * lively * effort.Step + 15 * _swing,
                         -roll * lively * _passing + 7 * _swing}) *
        chest.LocalRotation;
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.3f));
    head.LocalRotation = Math::FromEuler({nod * _nodding, 0, 0}) * head.LocalRotation;
    head.LocalPosition.y -= 0.02f * _nodding;
}

glm::vec3 Vigour::Shape() const {
    constexpr float most = 0.26f;
    const float shorter = most * std::tanh((_squeeze - 0.03f * _rising - _hop - _long) / most);
    return {1 + 0.6f * shorter, 1 - shorter, 1 + 0.6f * shorter};
}

} // namespace Quarvel
