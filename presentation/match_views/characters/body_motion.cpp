#include "presentation/match_views/characters/body_motion.h"

#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "presentation/match_views/characters/both_hands.h"
#include "simulation/animation/spring_bones.h"

namespace Quarvel {

using namespace Engine;

/// Of an angle in radians that has come beyond so much, ever less. He still trembles there.
static float Eased(float much, float angle) {
    return much * std::asinh(angle / much);
}

/// The way up for his back. Who runs leans into it: from behind and above, one sees more of him so.
static glm::vec3 Upright(const glm::vec2& run, const Gait& gait) {
    constexpr float usual = 0.27f, own = 0.005f; // shares of his height; the latter for each degree
    return glm::normalize(glm::vec3(0, 1, (usual + own * gait.Lean) * std::max(run.y, 0.f)));
}

static void Straighten(SceneObject& bone, const glm::vec3& along, const glm::vec3& up, float much,
                       float share) {
    const float tilt = std::acos(glm::clamp(glm::dot(glm::normalize(along), up), -1.f, 1.f));
    const float less = share * (tilt - Eased(much, tilt));
    if (less < 0.001f) return;
    bone.SetRotation(glm::angleAxis(less, glm::normalize(glm::cross(along, up))) * bone.Rotation());
}

/// Whatever bends and twists him: seen from behind and above, who folds up is a lump. So his head stands free
/// of his shoulders, and there is an arm on either side of him.
static void StraightenUp(const CharacterRuntimeInfo& body, const glm::vec3& upright, float share) {
    constexpr float back = 0.2f, aside = 0.2f, bow = 0.3f, face = 0.12f, neck = 0.05f; // radians and metres
    constexpr float bowed = 0.7f; // of his lean, his head
    using enum SkeletonSlot;
    const glm::quat stand = body.BonesRoot->Rotation();
    const glm::vec3 up = stand * Math::Up;
    SceneObject &spine = *body.TryGetTransform(Spine), &chest = *body.TryGetTransform(Chest),
                &throat = *body.TryGetTransform(Neck), &head = *body.TryGetTransform(Head);
    const glm::quat before = head.Rotation();
    const glm::vec3 ahead = glm::inverse(stand) * chest.Rotation() * Math::Forward;
    const float twist = std::atan2(ahead.x, ahead.z);
    spine.SetRotation(glm::angleAxis(share * (Eased(aside, twist) - twist), up) * spine.Rotation());
    const glm::vec3 wayUp = stand * upright;
    Straighten(spine, throat.Position() - body.TryGetTransform(Pelvis)->Position(), wayUp, back, share);
    Straighten(chest, chest.Rotation() * Math::Up, wayUp, bow, share);
    throat.LocalPosition.y += neck * share;
    head.SetRotation(before);
    Straighten(head, before * Math::Up, glm::normalize(glm::mix(up, wayUp, bowed)), face, share);
}

/// Run, turn, shots and hits each lean him a little. All of it together still has to look like weight, and
/// not like a slip.
static void KeepOverFeet(const CharacterRuntimeInfo& body, const glm::vec3& upright, float share) {
    constexpr float most = 0.27f, far = 0.14f; // radians, and metres
    SceneObject &hips = *body.TryGetTransform(SkeletonSlot::Pelvis),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    const glm::vec3 up = body.BonesRoot->Rotation() * upright,
                    back = body.TryGetTransform(SkeletonSlot::Neck)->Position() - hips.Position();
    const float tilt = Math::Angle(back, up) * std::numbers::pi_v<float> / 180,
                less = share * (tilt - most * std::tanh(tilt / most));
    if (less < 0.001f) return;
    const glm::quat face = head.Rotation();
    const StandingLegs legs(body);
    hips.SetRotation(glm::angleAxis(less, glm::normalize(glm::cross(back, up))) * hips.Rotation());
    const glm::vec2 aside(hips.LocalPosition.x, hips.LocalPosition.z);
    const float away = glm::length(aside);
    if (away > 0.01f) {
        const float kept = glm::mix(1.f, far * std::tanh(away / far) / away, share);
        hips.LocalPosition.x *= kept;
        hips.LocalPosition.z *= kept;
    }
    legs.Stand();
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.5f));
}

/// Seen from above, who leans towards the eye is a head on two shoes, whatever throws him that way. So his
/// head stays above his back, or above his belly, and further the steeper the eye looks down.
static void LeanFromEye(const CharacterRuntimeInfo& body, float share) {
    constexpr float usual = 0.33f, furthest = 0.5f, leaning = 1.1f, less = 0.75f; // radians, and shares
    const Camera* eye = Camera::Main();
    if (!eye) return;
    SceneObject &hips = *body.TryGetTransform(SkeletonSlot::Pelvis),
                &spine = *body.TryGetTransform(SkeletonSlot::Spine),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    const glm::vec3 toEye = eye->Object().Position() - hips.Position();
    const float far = std::hypot(toEye.x, toEye.z);
    if (far < 1) return;
    const glm::vec3 level = glm::vec3(toEye.x, 0, toEye.z) / far, back = head.Position() - hips.Position();
    const float most = -glm::clamp(leaning * (std::atan2(toEye.y, far) - usual), 0.f, furthest),
                tilt = less * share * (std::atan2(glm::dot(back, level), back.y) - most);
    if (tilt < 0.01f) return;
    const glm::quat face = head.Rotation();
    const StandingLegs legs(body);
    for (SceneObject* bone : {&hips, &spine}) {
        bone->SetRotation(glm::angleAxis(0.5f * tilt, glm::cross(level, Math::Up)) * bone->Rotation());
        if (bone == &hips) legs.Stand();
    }
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.5f));
}

/// Chest and head turn to whom he shoots at, as far as they can, and the rest of him by what is missing.
static void FaceTarget(const CharacterRuntimeInfo& body, float aside, float share) {
    constexpr float most = 1.2f, shown = 0.7f; // radians, and a share: his clips turn him, too
    if (share < 0.01f) return;
    const float chest = glm::clamp(aside, -most, most), hips = aside - chest;
    const glm::vec3 up = body.BonesRoot->Rotation() * Math::Up;
    auto turn = [&](SkeletonSlot slot, float angle) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.SetRotation(glm::angleAxis(share * angle, up) * bone.Rotation());
    };
    turn(SkeletonSlot::Pelvis, hips);
    turn(SkeletonSlot::Spine, 0.4f * shown * chest);
    turn(SkeletonSlot::Chest, 0.6f * shown * chest);
}

void BodyMotion::Follow(const State& state, const SceneObject& body, float deltaTime) {
    constexpr float away = 0.1f, back = 0.3f; // seconds
    _hands += glm::clamp(state.FreeHands - _hands, -deltaTime / away, deltaTime / back);
    if (state.IsGrounded && !_state.IsGrounded) { // he lands
        constexpr float hardest = 8;              // metres a second
        const float fall = glm::clamp(-_flight.Rise(), 0.f, hardest);
        _balance.Gather(2.5f + 0.1f * fall);
        _vigour.Squeeze(fall);
    }
    if (state.IsDashing != _state.IsDashing) { // he gathers for it, and brakes
        _vigour.Squeeze(state.IsDashing ? 3.f : 5.f);
        _vigour.Throw({0, state.IsDashing ? 3.f : -4.f});
    }
    _state = state;
    _state.FreeHands = glm::smoothstep(0.f, 1.f, _hands);
    _run = Math::Approach(_run, state.Way, 10, deltaTime);
    const bool isOnFeet = state.IsGrounded && !state.IsDashing;
    _onFeet = Math::Approach(_onFeet, isOnFeet ? 1.f : 0.f, 10, deltaTime);
    _tall = Math::Approach(_tall, isOnFeet && !state.IsRising ? 1.f : 0.f, 25, deltaTime);
    _floor = Math::Approach(_floor, glm::mix(Math::Up, _state.Floor, _onFeet), 15, deltaTime);
    // Who starts, turns about or stops bends his knees for it, and throws his weight that way.
    const glm::vec2 change = state.Way - _run;
    const bool wasChanging = std::exchange(_isChanging, glm::length(change) > 0.3f);
    _unsteady = Math::Approach(_unsteady, 0.f, 5, deltaTime);
    if (_isChanging && !wasChanging) {
        const float fresh = 1 - _unsteady; // who changes it again is still low
        _balance.Gather(1.6f * fresh);
        _vigour.Squeeze(9 * fresh);
        _vigour.Throw(4.f * glm::normalize(change));
        _unsteady = 1;
    }
    _dashing = Math::Approach(_dashing, state.IsDashing ? 1.f : 0.f, 10, deltaTime);
    constexpr float curling = 0.12f, unrolling = 0.22f;
    _curled = Math::Clamp01(_curled + (state.IsBall ? deltaTime / curling : -deltaTime / unrolling));
    _aim.Follow(body, state.Target, state.IsDashing, _state.FreeHands, deltaTime);
    const bool isActing = _state.FreeHands < 1;
    constexpr float gathered = 0.14f; // seconds: then all of him strikes
    if (isActing && _acting == 0) {
        _balance.Gather(2);
        _vigour.Squeeze(5);
    }
    const float before = std::exchange(_acting, isActing ? _acting + deltaTime : 0);
    if (before < gathered && _acting >= gathered) _vigour.Squeeze(-9);
    FeelShots(body, deltaTime);
    FeelHits(body);
}

void BodyMotion::FeelShots(const SceneObject& body, float deltaTime) {
    constexpr float beat = 0.1f; // seconds between the kicks of a beam
    const std::optional<glm::vec3> shot = std::exchange(_shot, {});
    _sinceShot += deltaTime;
    if (shot) _aim.Shoot(body, *shot);
    const bool isShooting = shot || _sinceShot < WeaponAim::Shooting;
    _up = Math::Approach(_up, IsUp() || shot ? 1.f : 0.f, isShooting ? 60 : 11, deltaTime);
    if (!_weapon) return;
    _burning = IsBurning() ? _burning + deltaTime : 0;
    if (IsBurning()) Exertion.Withstand();
    if (!shot && _burning <= beat) return;
    _burning = std::fmod(_burning, beat);
    // A volley's first shot throws him, and the others shake him.
    constexpr float apart = 0.4f, least = 0.4f; // seconds, and a share
    const float kick = glm::clamp(std::exchange(_sinceShot, 0.f) / apart, least, 1.f) * _weapon->Kick;
    _blows.Shoot(kick);
    _recoil.Shoot(std::max(kick, 0.7f * _weapon->Kick));
    _vigour.Squeeze(-3 * kick);
    _vigour.Throw(kick * glm::vec2(-1.6f, -2.6f)); // away from his weapon, or the two would be a lump
    _balance.Push(-0.18f * _weapon->Kick * (body.Rotation() * Math::Forward));
}

/// He has his weapon in line before the first shot, and is ready for another for a while.
bool BodyMotion::IsUp() const {
    return _weapon && _weapon->Kick > 0 && (_state.Target || _sinceShot < WeaponAim::Ready);
}

void BodyMotion::FeelHits(const SceneObject& body) {
    const float lost = std::exchange(_lost, 0.f);
    const auto attacker = std::exchange(_attacker, {});
    if (lost <= 0) return;
    const glm::vec3 back = body.Rotation() * -Math::Forward;
    glm::vec3 way = attacker ? body.Position() - *attacker : back;
    way.y = 0;
    way = glm::length(way) > 0.1f ? glm::normalize(way) : back;
    if (const float power = _jolt.Hit(way, lost)) _vigour.Squeeze(3 + 18 * power);
    const float power = _blows.Hit(glm::inverse(body.Rotation()) * way, lost);
    if (power == 0) return;
    const glm::vec3 thrown = 8 * power * power * (glm::inverse(body.Rotation()) * way);
    _vigour.Throw({thrown.x, thrown.z});
    _balance.Push(0.12f * power * way); // most of it is in his back
    _balance.Gather(2 * power, way);
}

void BodyMotion::Apply(const CharacterRuntimeInfo& body, const Gait& gait, const Bearing& bearing,
                       float deltaTime) {
    const SceneObject *muzzle = _weapon ? _weapon->BulletStartPoint.Get() : nullptr,
                      *secondGrip = _weapon ? _weapon->SecondGrip.Get() : nullptr;
    const float moving = std::min(2 * glm::length(_run), 1.f), standing = (1 - moving) * _onFeet,
                up = _aim.Share() * _up, free = 1 - up;
    auto* loose = IsBurning() ? Gameplay::Core::Logic::SpringManager::Of(body) : nullptr;
    if (loose) loose->Blow(body.BonesRoot->Rotation() * glm::vec3(1, 2, -9));
    gait.Apply(body, _run);
    _flight.Apply(body, !_state.IsGrounded && !_state.IsDashing, _state.IsOnJet, deltaTime);
    bearing.Wait(body, standing, _seen += deltaTime);
    _glance.Apply(body, std::min({standing, free, _state.FreeHands}) > 0.9f, deltaTime);
    if (standing * up > 0.5f && !IsBurning()) Exertion.StandToShoot();
    Exertion.Apply(body, standing, deltaTime);
    _balance.StandOn(_floor);
    _balance.StandTall(_tall);
    _balance.StandAside(_blows.Driven() / bearing.Weight);
    _balance.Brace(_blows.Braced());
    _balance.Apply(body, _state.IsGrounded, deltaTime);
    // A free left hand swings as he runs, and keeps his balance in the air.
    const float carrying = _state.FreeHands * free;
    // Who gets up leans on it first. Who runs may bend as low, and holds on.
    const float chest = BonePose::Of(*body.TryGetTransform(SkeletonSlot::Chest), *body.BonesRoot).Place.y,
                upright = std::max(moving, _upright);
    _upright = Math::Approach(_upright, glm::smoothstep(0.75f, 1.05f, chest), 14, deltaTime);
    const float step = Step(body);
    _blows.Apply(body, deltaTime);
    const float acting = 1 - _state.FreeHands; // with all of his body
    const glm::vec3 wayUp = Upright(_run, gait);
    StraightenUp(body, wayUp, _tall * (1 - _blows.Bent()) * (1 - 0.4f * acting));
    const float slow = 1 - glm::smoothstep(0.2f, 0.9f, glm::length(_run)),
                ready = bearing.Leaning ? _aim.Share() : 1; // or his cane would slide
    _vigour.Apply(body,
                  {_run, step, _onFeet, _flight.Rise(), slow * _onFeet * ready * _state.FreeHands,
                   _aim.Share(), up * FreeHand(), bearing.Weight, gait},
                  deltaTime);
    KeepOverFeet(body, wayUp,
                 _tall * Math::Clamp01(1 - 1.5f * _blows.Flung() - 0.7f * _unsteady - Exertion.Striking() -
                                       0.8f * acting));
    LeanFromEye(body, _tall);
    const float aiming = up * FreeHand();
    FaceTarget(body, _aim.Aside(), aiming * _tall);
    const float resting = standing * (1 - _aim.Share()); // in a fight he carries it as he does on the run
    bearing.Carry(body, carrying, upright * _state.FreeHands * (1 - 0.2f * moving) * _onFeet, resting,
                  1.7f * (step + _vigour.Swing()));
    bearing.Aim(body, _aim.Aside(), aiming, step);
    Exertion.Reach(body, free);
    if (bearing.Left) _blows.FlingFreeArm(body);
    if (muzzle) {
        PointWeapon(body, *muzzle, _aim.PlaceFrom(*body.BonesRoot), aiming);
        Exertion.Strike(body);
        HoldWeaponOffWall(body, *muzzle, deltaTime);
    }
    // Who falls needs one for his balance, unless he aims.
    float steady = _aim.Share();
    if (!bearing.Left) steady = _state.IsOnJet ? 1 : std::max(_onFeet, steady);
    if (secondGrip)
        HoldWithBothHands(body, *secondGrip,
                          upright * steady * _state.FreeHands * (1 - _dashing) * (1 - Exertion.Reaching()));
    if (!_state.IsRising)
        _blows.ThrowOpen(body, _jolt.Side(body), (1 - _dashing) * (1 - _curled), IsBurning() ? 0.4f : 1);
    if (_curled > 0) CurlUp(body, glm::smoothstep(0.f, 1.f, _curled));
    _inLine = _state.IsRising ? 0 : aiming * (1 - _curled) * (1 - _offWall);
}

void BodyMotion::Settle(const CharacterRuntimeInfo& body, float deltaTime) {
    _inertia.Apply(body, deltaTime);
    _foothold.Apply(body, _floor, _state.IsGrounded && !_state.IsDashing && !_state.IsRising, deltaTime);
    _jolt.Apply(body, _state.IsRising ? 0 : (1 - _dashing) * (1 - _curled), deltaTime);
    if (!_weapon || !_weapon->BulletStartPoint || _weapon->Kick == 0) return;
    _recoil.Apply(body, *_weapon, _aim.PlaceFrom(*body.BonesRoot), _inLine, IsBurning(), deltaTime);
}

/// He takes it to his side, low; or if the wall is there, too, up.
void BodyMotion::HoldWeaponOffWall(const CharacterRuntimeInfo& body, const SceneObject& muzzle,
                                   float deltaTime) {
    using enum SkeletonSlot;
    constexpr glm::vec3 close{0.5f, -0.3f, 0.05f}, aside{0.85f, -0.5f, 0.1f}, up{0.4f, 0.9f, -0.1f};
    const SceneObject &root = *body.BonesRoot, &chest = *body.TryGetTransform(Chest);
    const BonePose stand{root.Position(), root.Rotation()};
    const glm::vec3 hand = BonePose::Of(chest, root).Place + close;
    const bool isAtWall =
        _sinceShot > WeaponAim::Ready && IsSolid && IsSolid(chest.Position(), muzzle.Position());
    _offWall = Math::Approach(_offWall, isAtWall ? 1.f : 0.f, isAtWall ? 25 : 8, deltaTime);
    if (_offWall < 0.01f) {
        _isWallAside = false;
        return;
    }
    const float length = glm::distance(muzzle.Position(), body.TryGetTransform(HandRight)->Position());
    _isWallAside = _isWallAside ||
                   (isAtWall && IsSolid(chest.Position(), (stand * BonePose{hand + length * aside}).Place));
    const Limb arm = Arm(body, ShoulderRight, ElbowRight, HandRight);
    arm.ReachWithElbowOut(BonePose::Of(*arm.Upper.Parent(), root), hand, {}, _offWall);
    const glm::vec3 sways = 0.3f * _vigour.Swing() * Math::Up;
    TurnWeapon(body, stand.Turn * ((_isWallAside ? up : aside) + sways), _offWall);
}

/// An ability has it until what he throws is gone.
float BodyMotion::FreeHand() const {
    constexpr float throwing = 0.22f, back = 0.1f; // seconds
    return std::max(_state.FreeHands, Math::Clamp01((_acting - throwing) / back));
}

/// How far his left foot is ahead of the right one, of the usual step.
float BodyMotion::Step(const CharacterRuntimeInfo& body) const {
    constexpr float usual = 0.8f, slowest = 0.4f; // metres, and a share: who shuffles works as hard
    const float speed = glm::length(_run);
    if (speed < 0.05f) return 0;
    const BonePose hips = BonePose::Of(*body.TryGetTransform(SkeletonSlot::Pelvis));
    const auto [left, right] = Legs(body);
    const glm::vec3 apart = left.EndOf(hips).Place - right.EndOf(hips).Place;
    const float ahead =
        (apart.x * _run.x + apart.z * _run.y) / (speed * usual * glm::clamp(speed, slowest, 1.f));
    return std::min(speed / slowest, 1.f) * _onFeet * std::tanh(_run.y < -0.1f ? -ahead : ahead);
}

void BodyMotion::Rest() {
    _state = {}; // who falls and is knocked down doesn't land as he gets up
    _balance.Reset();
    _blows = {};
    _flight = {};
    _foothold = {};
    _inertia = {};
    _jolt = {};
    _recoil = {};
    _vigour.Rest();
    _offWall = _inLine = 0;
    Exertion = {};
}

void BodyMotion::EnlargeFromAfar(const CharacterRuntimeInfo& body) {
    constexpr float near = 13, far = 21, most = 1.15f, head = 1.35f;
    const Camera* eye = Camera::Main();
    if (!eye) return;
    const float away = glm::distance(eye->Object().Position(), body.BonesRoot->Position()),
                share = glm::smoothstep(near, far, away);
    body.BonesRoot->LocalScale = glm::vec3(glm::mix(1.f, most, share));
    if (SceneObject* top = body.TryGetTransform(SkeletonSlot::Head))
        top->LocalScale = glm::vec3(glm::mix(1.f, head, share));
}

} // namespace Quarvel
