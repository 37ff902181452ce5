/*
 * Adds effort to the pose that a hero already has: blows, casts, holding on, being pushed,
 * shooting. Begin, React and HoldOn only note what he does; Apply picks a posture for it through
 * Wanted, lets the present one spring towards it, and moves hips, spine, head and feet. Strike and
 * Reach then lay the arms over that, from the times and the reach that Apply advances. Holding,
 * pushing and shooting last for one Apply, and must be reported anew in each frame.
 */
#include "presentation/match_views/characters/exertion.h"

#include "engine/math/steering.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/weapon_aim.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(Casts);

namespace {

using Gesture = Exertion::Gesture;

/// The right hand strikes, and he steps into it.
constexpr Gesture Swing{0.13f,
                        0.4f,
                        {{-26, 46, -16}, {0.1f, 0.02f, -0.2f}, {0.1f, 0.2f}},
                        {{32, -46, 12}, {-0.08f, -0.16f, 0.45f}, {0.15f, 0.75f}}};
/// He crouches over it, and does with all his might what his own clip says. That may lean him back: any
/// further, and from behind he would be all hat.
constexpr Gesture Unleash{0.19f,
                          0.7f,
                          {{34, -16, 8}, {0, -0.34f, -0.08f}, {0.3f, 0.2f}},
                          {{-16, 8, -4}, {0, -0.03f, 0.12f}, {0.3f, 0.2f}}};
/// What he held flies: he is wound up already.
constexpr Gesture LetFly{0, 0.32f, {}, {{32, 38, -12}, {0.06f, -0.16f, 0.28f}, {0.1f, 0.3f}}};
// He gives way for 0.12 seconds, then straightens up until 0.48.
constexpr Gesture Catch{
    0.12f, 0.48f, {{26, 16, 0}, {0, -0.22f, 0}, {0.1f, 0}}, {{-12, -12, 0}, {0, 0.05f, 0}, {0.1f, 0}}};
// Its 0.45 upwards is more than Stretched, so his feet leave the floor: with full share and the
// spring at rest, by 0.39.
constexpr Gesture Triumph{
    0.14f, 0.4f, {{30, 18, 0}, {0, -0.3f, 0}, {0.2f, 0}}, {{-20, -20, 0}, {0, 0.45f, 0}, {0.3f, 0}}};

constexpr float Stretched = 0.06f; // so far he comes up with his feet on the floor

// Unlike the gestures these have no end of their own. Wanted starts from them for as long as the
// state lasts, and adds movement to all but Drawn.
constexpr Exertion::Posture Braced{{-20, 12, -16}, {0.16f, -0.2f, -0.16f}, {0.24f, 0.3f}},
    Drawn{{30, 20, 0}, {0, 0, 0.1f}, {0, 0}}, Pushed{{8, 14, -4}, {0.03f, -0.1f, -0.05f}, {0.24f, 0.3f}},
    Shooting{{6, 3, 0}, {0, -0.08f, 0.04f}, {0.16f, 0.12f}};

} // namespace

// A trigger without a gesture leaves the running one alone; any other starts from the beginning.
// For the two abilities the pointer leads into own, which must therefore outlive the gesture.
void Exertion::Begin(EAnimationParameter trigger, const Casts& own) {
    using enum EAnimationParameter;
    const Gesture* gesture = trigger == Ability1     ? &own.Ability1
                             : trigger == Ability2   ? &own.Ability2
                             : trigger == AbilityUlt ? &Unleash
                             : trigger == Melee      ? &Swing
                                                     : nullptr;
    if (!gesture) return;
    _gesture = gesture;
    _time = 0;
    // INFINITY is past the end of the blow, so a cast also breaks off a swing that is under way.
    _swung = trigger == Melee ? 0 : INFINITY;
}

void Exertion::HoldOn(glm::vec3 place, bool drawsHim) {
    _held = place;
    _drawsHim = drawsHim;
    _holds = true;
    _raisesHand = false;
}

void Exertion::React(Reaction reaction) {
    // A reaction is the least of things: it doesn't interrupt a gesture, nor a hand that is
    // holding on.
    if (_gesture || _holding > 0) return;
    _gesture = reaction == Reaction::Catch ? &Catch : &Triumph;
    _time = 0;
    _raisesHand = true;
}

// The first that applies wins: a gesture, then holding on, being pushed, shooting, and last the
// empty posture, which lets him spring back to his clip.
Exertion::Posture Exertion::Wanted(const CharacterRuntimeInfo& body) {
    if (_gesture && _time < _gesture->Over)
        return _time < _gesture->WoundUp ? _gesture->WindUp : _gesture->Strike;
    // Once it is over it must be forgotten, or React would be refused from then on and Apply would
    // think him busy.
    _gesture = nullptr;
    if (_holding == 0 && _withstanding > 0) {
        Posture posture = Pushed;
        // It drives him back a little, he leans in again, and all of him trembles.
        const float surge = std::sin(6.5f * _withstanding);
        // Each axis has its own frequency, so that the trembling doesn't look like one swing.
        posture.Turn += glm::vec3(2, 2, 3) * glm::sin(glm::vec3(37, 29, 33) * _withstanding);
        posture.Turn += glm::vec3(-5, 4, 3) * surge;
        posture.Shift += glm::vec3(-0.02f, -0.02f, -0.04f) * surge;
        return posture;
    }
    if (_holding == 0 && _shooting > 0) {
        // From one foot to the other, with a step: whoever stands like a post is no fighter.
        Posture posture = Shooting;
        // The tanh flattens the sine: at half its height it is already 0.76, at full height 0.96.
        // So he rests on each foot and changes quickly between them.
        const float aside = std::tanh(2 * std::sin(4.5f * _shooting));
        posture.Turn += aside * glm::vec3(3, 6, 6);
        posture.Shift += glm::vec3(-0.1f * aside, -0.05f * std::abs(aside), 0.06f * aside);
        posture.Feet.y += 0.2f * aside;
        return posture;
    }
    if (_holding == 0) return {};
    if (_drawsHim) return Drawn;
    Posture posture = Braced;
    const glm::vec3 way = glm::inverse(body.BonesRoot->Rotation()) * (_held - body.BonesRoot->Position());
    // Seen from his own root, 0 is straight ahead. Something at 45 degrees to the side turns him
    // by 40 more, the limit.
    posture.Turn.y += glm::clamp(glm::degrees(std::atan2(way.x, way.z)), -40.f, 40.f);
    posture.Turn.x += 3 * std::sin(9 * _holding); // it is heavy
    posture.Turn.z += 4 * std::sin(5 * _holding);
    return posture;
}

void Exertion::Apply(const CharacterRuntimeInfo& body, float standing, float deltaTime) {
    // Who lets go because he does something else does that.
    if (_holding > 0.1f && !_holds && !_drawsHim && !_gesture) {
        // _holding still has its time from the last frame while _holds hasn't been set again,
        // which is so only in the frame after he lets go. A grip of up to 0.1 seconds throws
        // nothing.
        _gesture = &LetFly;
        _time = 0;
    }
    // Reading a flag clears it, so a state that isn't reported again ends here and its time starts
    // over.
    _holding = std::exchange(_holds, false) ? _holding + deltaTime : 0;
    _withstanding = std::exchange(_isPushed, false) ? _withstanding + deltaTime : 0;
    _shooting = std::exchange(_isShooting, false) ? _shooting + deltaTime : 0;
    const Posture wanted = Wanted(body);
    _time += deltaTime;
    _swung += deltaTime;
    // Asked after Wanted, which may just have dropped a gesture that is over.
    const bool isBusy = _gesture || _holding > 0 || _withstanding > 0;
    SwingTo(wanted, isBusy ? 25 : 12, deltaTime);
    const bool reaches = _holding > 0 || _gesture == &LetFly || _gesture == &Catch ||
                         (_gesture == &Triumph && _time > _gesture->WoundUp);
    // The arm goes out twice as fast as it comes back.
    _reach = Math::Approach(_reach, reaches ? 1.f : 0.f, reaches ? 20 : 10, deltaTime);
    // Nearly at rest, he is left as his clip has him. The speed counts too, or he would stop
    // whenever the spring passes through the middle.
    if (!isBusy && _shooting == 0 && glm::length(_now.Turn) + glm::length(_speed.Turn) < 0.1f) return;

    SceneObject &hips = *body.TryGetTransform(SkeletonSlot::Pelvis),
                &spine = *body.TryGetTransform(SkeletonSlot::Spine),
                &head = *body.TryGetTransform(SkeletonSlot::Head);
    // Head and legs are noted before the hips move, so that his gaze and his feet can be brought
    // back afterwards.
    const glm::quat face = head.Rotation();
    StandingLegs legs(body);
    // Off his feet he still shows half of it.
    const float share = 0.5f + 0.5f * standing;
    const glm::vec3 turn = share * _now.Turn;
    const glm::quat lean = Math::FromEuler({turn.x, 0, turn.z}), twist = Math::FromEuler({0, turn.y, 0});
    hips.LocalPosition += share * _now.Shift;
    hips.LocalRotation = lean * twist * hips.LocalRotation;
    for (int i = 0; i < 2; i++) {
        const float side = i == 0 ? -0.5f : 0.5f;
        glm::vec3& foot = legs.Feet[i].Place;
        // One foot goes forward and the other back: Feet of {0.15, 0.75} moves the first by
        // {-0.075, 0, 0.375} and the second by the opposite.
        foot += standing * side * glm::vec3(_now.Feet.x, 0, -_now.Feet.y);
        foot.y += share * std::max(_now.Shift.y - Stretched, 0.f); // he hops
    }
    legs.Stand();
    spine.LocalRotation = Math::Slerp(Math::Identity, lean * twist, 0.4f) * spine.LocalRotation;
    // Last, since hips and spine have turned the head along. It gets back nine tenths of where it
    // looked.
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.9f));
}

void Exertion::SwingTo(const Posture& wanted, float frequency, float deltaTime) {
    constexpr float damping = 0.6f, longest = 1 / 60.f;
    // A long frame is cut into steps of at most 1/60 second, which keeps the spring steady: 0.04
    // becomes two full steps and a rest of about 0.007.
    for (float step; deltaTime > 0; deltaTime -= step) {
        step = std::min(deltaTime, longest);
        auto swing = [&](auto part) {
            Math::Swing(_now.*part, _speed.*part, wanted.*part, frequency, damping, step);
        };
        swing(&Posture::Turn);
        swing(&Posture::Shift);
        swing(&Posture::Feet);
    }
}

// Full from 0.1 to 0.35 seconds after the blow began, gone at 0.6, and 0 when there was none, as
// _swung is then INFINITY.
float Exertion::Striking() const {
    return glm::smoothstep(0.f, 0.1f, _swung) * (1 - glm::smoothstep(0.35f, 0.6f, _swung));
}

void Exertion::Strike(const CharacterRuntimeInfo& body) const {
    struct Key {
        float Time, Right, Up; // degrees to the right, and how steep
    };
    // The match lands its blow after 0.2 seconds. Until then he holds it out to his right as long as he can,
    // and it stops at whom it hits. It goes round him rather than over him, for the eye is behind and above.
    static constexpr Key bow[] = {{0, 60, 0.4f},        {0.06f, 100, 0.6f},  {0.13f, 118, 0.5f},
                                  {0.18f, 18, 0.3f},    {0.23f, 6, 0.15f},   {0.3f, -80, -0.1f},
                                  {0.37f, -125, -0.2f}, {0.47f, -98, 0.15f}, {0.58f, -106, 0.05f},
                                  {1, -60, 0}};
    constexpr float over = 0.55f, back = 0.2f, late = 0.015f, growth = 0.35f;
    if (_swung > over + back) return;
    auto at = [](float time) {
        const Key* next =
            std::ranges::find_if(bow + 1, std::end(bow) - 1, [=](const Key& key) { return key.Time > time; });
        // The search begins at the second key, so there is one before it, and ends at the last,
        // which holds for later times. At 0.155 seconds he is halfway from 118 to 18 degrees, at
        // 68.
        const float share = glm::smoothstep(next[-1].Time, next->Time, time);
        const float right = glm::radians(glm::mix(next[-1].Right, next->Right, share));
        return glm::normalize(
            glm::vec3(std::sin(right), glm::mix(next[-1].Up, next->Up, share), std::cos(right)));
    };
    // The arm is taken over within 0.05 seconds and given back between 0.55 and 0.75. It is
    // longest from 0.18 to 0.25, around the moment the blow lands.
    const float share = std::min(_swung / 0.05f, 1.f) * (1 - glm::smoothstep(over, over + back, _swung)),
                far = glm::smoothstep(0.1f, 0.18f, _swung) * (1 - glm::smoothstep(0.25f, 0.45f, _swung));
    using enum SkeletonSlot;
    const SceneObject& root = *body.BonesRoot;
    const Limb arm = Arm(body, ShoulderRight, ElbowRight, HandRight);
    for (SceneObject* bone : {&arm.Lower, &arm.End}) // to whom it hits
        bone->LocalPosition *= 1 + growth * far;
    // These multiply what is there, so the arm must have its own length and size again before each
    // call, or it would keep growing.
    arm.End.LocalScale *= 1 + growth * far;
    const glm::vec3 chest = BonePose::Of(*body.TryGetTransform(Chest), root).Place;
    arm.ReachWithElbowOut(BonePose::Of(*arm.Upper.Parent(), root), chest + (0.7f + 0.3f * far) * at(_swung),
                          {}, share);
    // The path is in the root's space, hence its rotation. The weapon is 0.015 seconds behind the
    // hand, but not before the start.
    TurnWeapon(body, root.Rotation() * at(std::max(_swung - late, 0.f)), share); // its head is heavy
}

void Exertion::Reach(const CharacterRuntimeInfo& body, float balancing) const {
    if (_reach < 0.01f) return;
    using enum SkeletonSlot;
    const SceneObject& root = *body.BonesRoot;
    const Limb left = Arm(body, ShoulderLeft, ElbowLeft, HandLeft),
               right = Arm(body, ShoulderRight, ElbowRight, HandRight);
    // After letting go, _held keeps the last place, so the hand still points there while LetFly
    // runs and the reach fades.
    const glm::vec3 goal = _raisesHand ? Raised : glm::inverse(root.Rotation()) * (_held - root.Position());
    left.ReachWithElbowOut(BonePose::Of(*left.Upper.Parent(), root), goal, {}, _reach);
    if (_raisesHand) return;
    const BonePose chest = BonePose::Of(*body.TryGetTransform(Chest), root);
    // The other arm goes out to the side and back as a counterweight, by as much as balancing
    // allows.
    right.ReachWithElbowOut(BonePose::Of(*right.Upper.Parent(), root),
                            chest.Place + glm::vec3(0.7f, 0.05f, -0.25f), {}, _reach * balancing);
}

} // namespace Quarvel
