#include "presentation/match_views/characters/blows.h"

#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float Slight = 0.002f;  // nobody sees less
constexpr float Painful = 0.06f;  // his face says so
constexpr float Heavy = 0.12f;    // of his health: that much holds him for a moment
constexpr float Spared = 0.3f;    // seconds
constexpr float Lit = 0.12f;      // seconds from one flash to the next
constexpr float Reeling = 0.5f;   // seconds after one that threw him open
constexpr float Shove = 6;        // metres for all of his health
constexpr float Farthest = 0.45f; // metres
constexpr float Flinch = 0.2f;    // seconds: he opens his eyes between single blows
constexpr float Squinting = 0.4f; // of his cringe: from there on he doesn't

/// No blow breaks his back.
glm::quat Turn(glm::vec3 axis, float most) {
    const float angle = glm::length(axis);
    return angle < 1e-4f ? Math::Identity : glm::angleAxis(most * std::tanh(angle / most), axis / angle);
}

// He turns about himself before he bends. About an axis between the two he would tip aside.
glm::quat Bend(const glm::vec3& axis, float most) {
    return Turn({axis.x, 0, axis.z}, most);
}
glm::quat Twist(const glm::vec3& axis, float most) {
    return Turn({0, axis.y, 0}, most);
}

/// Where his right arm is seen beside him, in the frame in which he stands; the left one is opposite. Who
/// turns his side to the eye has them ahead and behind.
glm::vec3 Aside(const glm::quat& stand) {
    const Camera* eye = Camera::Main();
    if (!eye) return Math::Right;
    const glm::vec3 right = glm::inverse(stand) * (eye->Object().Rotation() * Math::Right);
    const float side = right.x + 0.35f * right.z < 0 ? -1.f : 1.f;
    return glm::normalize(side * right + 0.4f * Math::Right);
}

/// How far that way, seen from him, leads to the eye: a share.
float TowardsEye(const SceneObject& stand, const glm::vec3& way) {
    const Camera* eye = Camera::Main();
    if (!eye) return 0;
    glm::vec3 there = glm::inverse(stand.Rotation()) * (eye->Object().Position() - stand.Position());
    there.y = 0;
    const float far = glm::length(there);
    return far < 0.1f ? 0 : glm::smoothstep(0.f, 0.7f, glm::dot(there, way) / far);
}

} // namespace

float FlashOfHit(float share) {
    // Steady fire only lights his edges, or he would be white all the time.
    return std::min(0.25f + 3.4f * std::sqrt(share), 1.f);
}

float ShareOfFlash(float since) {
    constexpr float white = 0.045f, edges = 0.5f, fading = 25; // seconds, a share, and a rate
    return since < white ? 1 : edges * std::exp(-fading * (since - white));
}

void Blows::Shoot(float kicks) {
    _side = -_side;
    _heft = std::max(kicks, 1.f);
    _kick.Push += kicks;
    _shake.Push += _side * kicks;
    _burst.Push += kicks;
    _head.Push += kicks * glm::vec3(0.06f, 0.05f, 0); // it dips after it
}

void Blows::LightUp(float share) {
    if (_lit <= Lit && share < Heavy) return;
    _flash = FlashOfHit(share);
    _lit = 0;
}

float Blows::Hit(glm::vec3 way, float share) {
    if (share >= Heavy) LightUp(share);
    _driven.Push += Shove * share * way;
    _driven.Push *= 2 * Farthest / std::max(glm::length(_driven.Push), 2 * Farthest); // or it would never end
    const bool isSpared = _since < Spared; // what comes meanwhile counts for the next time
    _lost = _since < 2 * Spared ? _lost + share : share;
    const float power = std::sqrt(isSpared ? share : _lost); // a light one is seen, too
    // Under steady fire his arms stay half open, or they would flap.
    _flung.Push = std::max(_flung.Push, (isSpared ? 0.55f : 0.9f) * glm::smoothstep(0.03f, 0.17f, power));
    if (isSpared && power < 1.4f * _power) return 0;
    _lost = 0;
    _side = -_side;
    _way = way;
    _power = power;
    // Under steady fire he is prepared for it, unless it is as hard by itself.
    const float surprise =
        std::max(glm::smoothstep(0.18f, 0.42f, power) * glm::smoothstep(0.35f, 0.7f, _since),
                 glm::smoothstep(0.5f * Heavy, Heavy, share));
    if (surprise > 0.1f && _open > Reeling) {
        _thrown = surprise * way;
        _open = 0;
    }
    _since = 0;
    // Who attacks him looks along it, and so hardly sees him bend, but sees him turn.
    // The lightest still shows in a small picture.
    const float turn = std::max(2.4f * power, 1.5f * std::sqrt(power));
    _torso.Push = _head.Push = turn * (glm::cross(Math::Up, way) + _side * (Math::Up + 0.15f * way));
    _held = share >= Heavy ? 0.12f : 0.06f;
    return power;
}

glm::vec3 Blows::Driven() const {
    const float far = glm::length(_driven.Now);
    return far < Slight ? glm::vec3(0) : Farthest * std::tanh(far / Farthest) / far * _driven.Now;
}

glm::vec3 Blows::Cringe() const {
    return Driven() / Farthest;
}

float Blows::Bent() const {
    // Under steady fire he stays tall, and who bends towards the eye is a lump.
    const float tall = std::max(_nears, std::min(1.5f * glm::length(Cringe()), 1.f));
    return glm::mix(0.5f, 0.25f, tall) * _flung.Now;
}

BonePose Blows::Braced() const {
    const float burst = std::tanh(0.5f * _burst.Now), kick = std::tanh(_kick.Now);
    const glm::vec3 cringe = Cringe();
    return {burst * glm::vec3(0.05f, -0.08f, -0.05f) + kick * glm::vec3(0.03f, -0.03f, -0.1f) +
                glm::length(cringe) * glm::vec3(0, -0.04f, 0),
            Turn(0.1f * glm::cross(Math::Up, cringe), 0.3f) *
                Math::FromEuler({0, 10 * burst + 12 * kick, -5 * kick})};
}

void Blows::Apply(const CharacterRuntimeInfo& body, float deltaTime) {
    _kick.Follow(50, 12 / _heft / (1 + _kick.Push), deltaTime);
    _shake.Follow(50, 25, deltaTime);
    _burst.Follow(14, 5, deltaTime);
    Flash(body);
    _since += deltaTime;
    _lit += deltaTime;
    _open += deltaTime;
    const bool isHeld = _held > 0;
    _held = std::max(_held - deltaTime, 0.f);
    _torso.Follow(60, isHeld ? 0 : 11, deltaTime);
    _flung.Follow(40, isHeld ? 0 : 7, deltaTime);
    // His chest goes first, or he would fall like a board: then his hips, with a step, and his head.
    _driven.Follow(9, 3, deltaTime);
    _head.Follow(25, isHeld ? 0 : 11, deltaTime);
    _nears = TowardsEye(*body.BonesRoot, _way);
    const glm::vec3 cringe = Cringe();
    const float cringing = glm::length(cringe);
    const bool isHurt = cringing > Squinting || (_since < Flinch && glm::length(_torso.Now) > Painful);
    body.SetMood(isHurt ? Mood::Hurt : Mood::Calm);
    _trembling = cringing > Slight ? _trembling + deltaTime : 0;
    if (_kick.Now + _burst.Now + std::abs(_shake.Now) + glm::length(_torso.Now) + glm::length(_head.Now) +
            cringing <
        Slight)
        return;

    const glm::quat stand = body.BonesRoot->Rotation();
    auto turn = [&](SkeletonSlot slot, const glm::quat& by) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.SetRotation(stand * by * glm::inverse(stand) * bone.Rotation());
    };
    SceneObject& head = *body.TryGetTransform(SkeletonSlot::Head);
    const glm::quat face = head.Rotation();
    const glm::vec3 kick = _kick.Now * glm::vec3(-0.4f, 0.35f, 0.25f) +
                           _shake.Now * glm::vec3(0, 0.2f, 0.1f) +
                           std::tanh(0.5f * _burst.Now) * glm::vec3(0.1f, 0.15f, 0);
    // Under fire he ducks away from it behind his left shoulder, trembles, and turns his face aside.
    const glm::vec3 tremor = cringing * glm::sin(glm::vec3(0, 71, 63) * _trembling);
    const glm::vec3 away =
        0.3f * glm::cross(Math::Up, cringe) + cringing * glm::vec3(0, 0.4f, -0.2f) + 0.05f * tremor;
    const glm::vec3 back = _torso.Now + away;
    turn(SkeletonSlot::Spine, Bend(0.4f * back + 0.3f * kick, 0.4f) * Twist(back + kick, 0.8f));
    turn(SkeletonSlot::Chest, Bend(0.6f * back + 0.7f * kick, 0.55f));
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.8f));
    const glm::vec3 tucked = _head.Now + cringing * glm::vec3(0.05f, 0.4f, -0.2f) + 0.06f * tremor;
    turn(SkeletonSlot::Head, Bend(tucked, 0.7f) * Twist(0.4f * tucked, 0.4f));
}

void Blows::Flash(const CharacterRuntimeInfo& body) const {
    // Also once it is over: whoever was knocked down meanwhile was shown by another body.
    for (const Ref<Renderer>& renderer : body.MainRenderers())
        renderer->Overrides.SetFloat("_Flash", _flash * ShareOfFlash(_lit));
}

void Blows::FlingFreeArm(const CharacterRuntimeInfo& body) const {
    const float kick = std::tanh(2.2f * _kick.Now);
    if (kick < Slight) return;
    using enum SkeletonSlot;
    const SceneObject& root = *body.BonesRoot;
    const Limb arm = Arm(body, ShoulderLeft, ElbowLeft, HandLeft);
    for (SceneObject* bone : {&arm.Lower, &arm.End}) // to be seen beside what he has on his back
        bone->LocalPosition *= 1 + 0.2f * kick;
    const glm::vec3 chest = BonePose::Of(*body.TryGetTransform(Chest), root).Place;
    arm.ReachWithElbowOut(BonePose::Of(*arm.Upper.Parent(), root), chest + glm::vec3(-1, 0.2f, -0.1f), {},
                          kick);
}

void Blows::ThrowOpen(const CharacterRuntimeInfo& body, float side, float share, float weapon) const {
    constexpr float out = 0.06f, held = 0.13f, back = 0.4f; // seconds
    const float thrown = share * glm::length(_thrown) * glm::smoothstep(0.f, out, _open) *
                         (1 - glm::smoothstep(held, back, _open));
    if (thrown > Slight) StandOpen(body, side, thrown);
    const float flung = std::max(thrown, share * _flung.Now);
    if (flung < Slight) return;
    using enum SkeletonSlot;
    const SceneObject& root = *body.BonesRoot;
    const glm::vec3 chest = BonePose::Of(*body.TryGetTransform(Chest), root).Place,
                    aside = Aside(root.Rotation());
    auto fling = [&](const Limb& arm, float side, float by) {
        arm.ReachWithElbowOut(BonePose::Of(*arm.Upper.Parent(), root),
                              chest + 0.8f * side * aside + 0.5f * Math::Up, {}, by);
    };
    fling(Arm(body, ShoulderLeft, ElbowLeft, HandLeft), -1, flung);
    fling(Arm(body, ShoulderRight, ElbowRight, HandRight), 1, weapon * std::max(thrown, 0.5f * flung));
}

void Blows::StandOpen(const CharacterRuntimeInfo& body, float side, float share) const {
    using enum SkeletonSlot;
    const glm::vec3 away = glm::normalize(_thrown), aside = side * Math::Right;
    StandingLegs legs(body);
    // He staggers; but who comes towards the eye would be all head, and hops.
    const glm::vec3 hop = glm::mix(0.05f, 0.14f, _nears) * Math::Up;
    body.TryGetTransform(Pelvis)->LocalPosition +=
        share * (glm::mix(0.2f, 0.12f, _nears) * away + 0.06f * aside + 2.f * hop);
    for (BonePose& foot : legs.Feet)
        foot.Place += share * hop;
    legs.Feet[side > 0 ? 0 : 1].Place += share * (0.5f * Math::Up - 0.45f * aside - 0.15f * away);
    legs.Stand();
}

} // namespace Quarvel
