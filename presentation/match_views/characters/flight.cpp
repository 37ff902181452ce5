/*
 * Lays flight poses over a skeleton that has already been posed for this frame. Flight measures
 * how the body really moved, turns its speed upwards into a phase from 1 to -1, blends two
 * neighbouring poses by it, and lays the jet pose over that. Both layers have a share that grows
 * in the air and fades on the floor, so Flight has to be applied on the floor too. Duck, Dive and
 * CurlUp keep nothing between frames and work only on the pose they are given.
 */
#include "presentation/match_views/characters/flight.h"

#include <algorithm>

#include "engine/math/steering.h"
#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// In degrees.
struct Pose {
    // Falls from row to row in Flown, since the search for the next pose relies on that order.
    float Phase;    // his speed upwards, as a share of the highest in this flight
    glm::vec4 Legs; // how far the left thigh and shin are bent to the back, and the right ones
    float Apart;
    float Foot;     // its toes below its heel: beyond 25 the eye sees the sole
    glm::vec3 Tilt; // forward, to the right, and onto his left side
    float Arm;      // how high the free one is
};

/// From behind, one sees what is beside and below him, and nothing of what he does before his belly.
constexpr Pose Flown[]{{1, {26, 14, -84, 96}, 10, 46, {14, 10, -12}, 96},
                       {0.45f, {34, 62, -104, 104}, 20, 40, {16, 16, -16}, 132},
                       {-0.05f, {-84, 104, -70, 112}, 42, 16, {20, -12, 14}, 104},
                       {-0.5f, {-50, 44, 16, 20}, 26, 6, {4, 8, 10}, 96},
                       {-1, {-44, 26, -12, 14}, 17, -6, {8, 0, -4}, 120}};

constexpr float FootOnWind = 32; // as Foot above

/// Turns bones to angles in degrees, or a share of the way there.
auto TurnerOf(const CharacterRuntimeInfo& body, float share) {
    return [&body, share](SkeletonSlot slot, glm::vec3 degrees) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.LocalRotation = Math::Slerp(bone.LocalRotation, Math::FromEuler(degrees), share);
    };
}

} // namespace

void Flight::Follow(const SceneObject& body, bool isFlying, float deltaTime) {
    const glm::vec3 place = body.Position(), moved = place - std::exchange(_place, place);
    const float heading = Math::ToEuler(body.Rotation()).y,
                turned = Math::DeltaAngle(std::exchange(_heading, heading), heading);
    // In the first frame _place is NAN, so this comparison fails and no speed is made up. A step
    // too long for a run or flight, as when he is put elsewhere, leaves the old speed as well.
    if (deltaTime > 0 && glm::length(moved) < FarthestStep) {
        _speed = Math::Approach(_speed, moved / deltaTime, 25, deltaTime);
        _turning = Math::Approach(_turning, turned / deltaTime, 6, deltaTime);
    }
    // Grows with the flight and falls back to Slow on the floor. It is never below 4, so Apply can
    // divide by it, and a hop at 2 m/s only reaches phase 0.5.
    _fastest = isFlying ? std::max(_fastest, std::abs(_speed.y)) : Slow;
}

void Flight::Apply(const CharacterRuntimeInfo& body, bool isFlying, bool isOnJet, float deltaTime) {
    Follow(*body.BonesRoot, isFlying, deltaTime);
    // The pose goes faster than it comes, so that his legs are soon free for the floor.
    _share = Math::Approach(_share, isFlying ? 1.f : 0.f, isFlying ? 16 : 22, deltaTime);
    _soaring = Math::Approach(_soaring, isFlying && isOnJet ? 1.f : 0.f, isFlying ? 9 : 22, deltaTime);
    _time += deltaTime;
    if (_share < 0.01f) return;

    // From 1 as he leaves the floor to -1 as he comes back, however high he flies.
    const float phase = glm::clamp(_speed.y / _fastest, -1.f, 1.f);
    using enum SkeletonSlot;
    // The search leaves out the first and last pose: next[-1] exists even at phase 1, and below
    // -0.5 the end of the search is itself the last pose. Phase 0.2 finds the pose at -0.05, and
    // into is 0.5 between it and the one at 0.45.
    const Pose* next = std::ranges::find_if(Flown + 1, std::end(Flown) - 1,
                                            [=](const Pose& pose) { return pose.Phase <= phase; });
    const float into = glm::smoothstep(next[-1].Phase, next->Phase, phase);
    auto now = [&](auto Pose::*part) { return glm::mix(next[-1].*part, next->*part, into); };
    const glm::vec4 legs = now(&Pose::Legs);
    const glm::vec3 tilt = now(&Pose::Tilt);
    const auto turn = TurnerOf(body, _share);
    const float paddle = 9 * std::sin(13 * _time);
    turn(Pelvis, tilt);
    constexpr SkeletonSlot bones[2][3] = {{ThighLeft, ShinLeft, FootLeft},
                                          {ThighRight, ShinRight, FootRight}};
    for (int i = 0; i < 2; i++) {
        const float side = i == 0 ? -1 : 1;
        // Thigh and shin paddle against each other, so their sum, and with it the angle of the
        // foot, stays as it is.
        const float thigh = legs[2 * i] + side * paddle, shin = legs[2 * i + 1] - side * paddle;
        turn(bones[i][0], {thigh, 0, side * now(&Pose::Apart)});
        turn(bones[i][1], {shin, 0, 0});
        // Takes back what hips, thigh and shin have bent, so that Foot is an angle to the floor
        // and not to the shin. In the last pose the left foot gets -6 - 8 + 44 - 26 = 4 degrees.
        turn(bones[i][2], {now(&Pose::Foot) - tilt.x - thigh - shin, 0, 0});
    }
    turn(ShoulderLeft, {2 * paddle, 0, -now(&Pose::Arm) - paddle});
    if (_soaring > 0.01f) Soar(body);
}

void Flight::Soar(const CharacterRuntimeInfo& body) const {
    using enum SkeletonSlot;
    // In his own directions: x to his right, z ahead.
    const glm::vec3 way = glm::inverse(body.BonesRoot->Rotation()) * _speed;
    const float drift = 5 * std::sin(2.3f * _time); // nobody hangs still on a jet
    // At 5 m/s ahead he leans 35 degrees, and from about 7.4 m/s on he stays at 52. Drift is added
    // after the clamp of the bank, so he still sways in the sharpest turn.
    const float lean = glm::clamp(7 * way.z, -25.f, 52.f),
                bank = glm::clamp(2 * way.x + 0.7f * _turning, -38.f, 38.f) + drift;
    const auto turn = TurnerOf(body, _soaring);
    SceneObject& head = *body.TryGetTransform(Head);
    // Taken before hips and back turn, because they carry the head along; the last line gives most
    // of it back, so he keeps looking where he looked.
    const glm::quat face = head.Rotation();
    const float flutter = 5 * std::sin(17 * _time);
    turn(Pelvis, {lean, 0, -bank});
    turn(Spine, {-4, 0, 0});
    turn(Chest, {-4, -22, 0});           // his hands on the weapon turn it back
    turn(Jetpack, {0, 0, -0.5f * bank}); // with his wings
    auto trail = [&](SkeletonSlot thigh, SkeletonSlot shin, SkeletonSlot foot, glm::vec2 bent, float apart) {
        turn(thigh, {bent.x, 0, apart});
        turn(shin, {bent.y, 0, 0});
        turn(foot, {FootOnWind - lean - bent.x - bent.y, 0, 0});
    };
    trail(ThighLeft, ShinLeft, FootLeft, {8 + flutter, 14 - flutter}, -8);
    trail(ThighRight, ShinRight, FootRight, {-38 - flutter, 92 + flutter}, 14);
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.8f * _soaring));
}

void Duck(const CharacterRuntimeInfo& body) {
    SceneObject &hips = *body.TryGetTransform(SkeletonSlot::Pelvis),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    // The legs are taken before the hips sink and set again afterwards, so the feet stay while the
    // knees bend. The hips move from where they are, so a second call on the same pose would lower
    // him twice.
    const StandingLegs legs(body);
    const glm::quat face = head.Rotation();
    hips.LocalPosition.y -= 0.35f;
    hips.LocalRotation = Math::FromEuler({32, 0, 0}) * hips.LocalRotation;
    legs.Stand();
    head.SetRotation(face);
}

void Dive(const CharacterRuntimeInfo& body, const glm::vec3& way) {
    using enum SkeletonSlot;
    const glm::vec3 ahead = glm::inverse(body.BonesRoot->Rotation()) * way;
    // 0 is straight ahead and 90 to his right. Height in the way plays no part, and the dive is
    // equally steep whatever it is.
    const float yaw = glm::degrees(std::atan2(ahead.x, ahead.z));
    auto turn = [&](SkeletonSlot slot, glm::vec3 degrees) {
        body.TryGetTransform(slot)->LocalRotation = Math::FromEuler(degrees);
    };
    turn(Pelvis, {62, yaw, 0});
    turn(Spine, {4, 0, 0});
    // Bends back most of the 66 degrees of hips and spine, so he looks ahead and not at the floor.
    turn(Neck, {-50, 0, 0});
    turn(ThighLeft, {-50, 0, -6});
    turn(ShinLeft, {70, 0, 0});
    turn(FootLeft, {20, 0, 0});
    turn(ThighRight, {22, 0, 6});
    turn(ShinRight, {8, 0, 0});
    turn(FootRight, {30, 0, 0});
    turn(ShoulderLeft, {60, 0, -30});
    turn(ElbowLeft, {-10, 0, 0});
}

void CurlUp(const CharacterRuntimeInfo& body, float share) {
    using enum SkeletonSlot;
    constexpr glm::vec3 middle{0, 1, 0}, hipsFromThere{0, -0.16f, -0.18f};
    constexpr float size = 0.62f;
    const auto turn = TurnerOf(body, share);
    turn(Pelvis, {20, 0, 0});
    turn(Spine, {38, 0, 0});
    turn(Chest, {34, 0, 0});
    turn(Neck, {30, 0, 0});
    turn(Head, {20, 0, 0});
    for (const auto& [thigh, shin, foot, side] :
         {std::tuple(ThighLeft, ShinLeft, FootLeft, -1), std::tuple(ThighRight, ShinRight, FootRight, 1)}) {
        turn(thigh, {-125, 0, 8 * side});
        turn(shin, {140, 0, 0});
        turn(foot, {25, 0, 0});
    }
    for (const auto& [shoulder, elbow, hand] :
         {std::tuple(ShoulderLeft, ElbowLeft, HandLeft), std::tuple(ShoulderRight, ElbowRight, HandRight)}) {
        turn(shoulder, {-50, 0, 0});
        turn(elbow, {-95, 0, 0});
        // Set outright and not blended from the present scale, as is that of the hips below: a
        // call with share 0 gives both their full size back.
        body.TryGetTransform(hand)->LocalScale = glm::vec3(1 - 0.6f * share); // with what it holds
    }
    SceneObject& hips = *body.TryGetTransform(Pelvis);
    // The offset of the hips shrinks with the body, so the ball stays around the middle. At full
    // share the hips are at a height of 1 - 0.62 * 0.16, about 0.9 m.
    hips.LocalPosition = glm::mix(hips.LocalPosition, middle + size * hipsFromThere, share);
    hips.LocalScale = glm::vec3(glm::mix(1.f, size, share));
}

} // namespace Quarvel
