// What a hero's body says while he stands, shoots and is hit.
#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "presentation/match_views/characters/bearing.h"
#include "presentation/match_views/characters/blows.h"
#include "presentation/match_views/characters/body_motion.h"
#include "presentation/match_views/characters/flight.h"
#include "presentation/match_views/characters/inertia.h"
#include "presentation/match_views/characters/jolt.h"
#include "presentation/match_views/characters/limb.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

constexpr float FrameSeconds = 1 / 60.f;

// A hero with his own Bearing, half a second into his animation. The tests write his pose anew in
// each frame and lay one kind of motion over it, so nothing added to a bone adds up from frame to
// frame.
struct WaitingHero : Tests::ArmedHero {
    Bearing& Manner;

    explicit WaitingHero(const std::string& name)
        : ArmedHero(name), Manner(*Assets::Load<Bearing>("Heroes/" + name + "/Bearing")) {
        Pose(0.5f);
    }

    /// Where his chest tilts, to the right and forward.
    glm::vec2 Tilt() const {
        // These are sines in world axes, so 0.35 is about 20 degrees. They are his own right and
        // forward because these tests leave his object unturned.
        const glm::vec3 up = Bone(SkeletonSlot::Chest).Rotation() * Math::Up;
        return {up.x, up.z};
    }
};

TEST(BodyLanguage, EachHeroKeepsHisOwnArmsInEveryClipAndHisHandsAreDrawnAtTheirEnds) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        Tests::ArmedHero hero(name);
        const SceneObject& elbow = hero.Bone(SkeletonSlot::ElbowRight);
        // Taken before any pose is written, this is the arm as his skin has it. Clips may turn the
        // elbow's bone but not shift it by more than a millimetre, or his arm would change its
        // length.
        const glm::vec3 place = elbow.LocalPosition;
        EXPECT_GT(place.x, 0.1f) << name;
        hero.Pose(0.5f);
        EXPECT_LT(glm::distance(elbow.LocalPosition, place), 0.001f) << name;
        const auto* body = hero.Info.Object().FindInTree<MeshRenderer>();
        for (const Model::Bone& bone : body->Model->Bones()) {
            if (!bone.Name.starts_with("Hand")) continue;
            // The middle of what is drawn for a hand has to lie within 10 cm of its bone along x,
            // else it would float beyond the arm or sink into it.
            EXPECT_LT(std::abs(bone.Bounds.Center().x), 0.1f) << name;
        }
    }
}

TEST(BodyLanguage, WhoWaitsIsSeenToLiveWithinASecondAndHisFeetStay) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        // Astride widens the stance sideways only: a foot at x 0.1 with Astride 1.5 is expected at
        // 0.15, with height and depth as they were.
        const glm::vec3 astride(hero.Manner.Astride, 1, 1);
        const std::array<glm::vec3, 2> feet{astride * hero.Bone(SkeletonSlot::FootLeft).Position(),
                                            astride * hero.Bone(SkeletonSlot::FootRight).Position()};
        const float treading = hero.Manner.Treading; // the air
        // Three stretches of one second each, so that his waiting has no lull that a single start
        // would miss.
        for (float start : {0.f, 2.3f, 7.1f}) {
            float farthest = 0;
            // The box starts inside out, so the first place of the head sets both corners.
            glm::vec3 low(100), high(-100);
            for (float time = 0; time < 1; time += FrameSeconds) {
                hero.Pose(); // of one moment: all that moves is his waiting
                hero.Manner.Wait(hero.Body(), 1, start + time);
                const glm::vec3 head = hero.Bone(SkeletonSlot::Head).Position();
                low = glm::min(low, head);
                high = glm::max(high, head);
                for (int i = 0; i < 2; i++) {
                    const SkeletonSlot foot = i == 0 ? SkeletonSlot::FootLeft : SkeletonSlot::FootRight;
                    farthest = std::max(farthest, glm::distance(feet[i], hero.Bone(foot).Position()));
                }
            }
            // Feet may wander only as far as Treading lets them, and must use at least half of it:
            // with 0.1 the farthest lies between 0.05 and 0.14 m. With 0 they stay within a
            // centimetre and the lower bound asks nothing.
            EXPECT_LT(farthest, 0.01f + 1.3f * treading) << name;
            EXPECT_GE(farthest, 0.5f * treading) << name;
            EXPECT_GT(glm::distance(low, high), 0.02f) << name << ' ' << start;
        }
    }
}

TEST(BodyLanguage, WhoStandsAboutLooksOverBothShouldersAndAheadAsSoonAsHeIsBusy) {
    Tests::Player player;
    WaitingHero hero("Kestrel");
    const glm::vec3 ahead = hero.Bone(SkeletonSlot::Head).Rotation() * Math::Forward;
    Glance glance;
    float left = 0, right = 0;
    // Each pass starts its extremes at zero again but keeps the same Glance, whose sense of time
    // runs on from one pass to the next.
    auto pass = [&](float seconds, bool isIdle) {
        left = right = 0;
        for (float time = 0; time < seconds; time += FrameSeconds) {
            hero.Pose();
            glance.Apply(hero.Body(), isIdle, FrameSeconds);
            const float aside = (hero.Bone(SkeletonSlot::Head).Rotation() * Math::Forward - ahead).x;
            left = std::min(left, aside);
            right = std::max(right, aside);
        }
    };
    // For almost four seconds he must not stir at all, hence the exact zero.
    pass(3.9f, true);
    EXPECT_EQ(right - left, 0);
    pass(2.5f, true);
    // The x of a unit vector is a sine, so 0.5 is a turn of about 30 degrees to each side if he
    // looked straight ahead before.
    EXPECT_LT(left, -0.5f);
    EXPECT_GT(right, 0.5f);
    pass(5, true);
    // This half second gives the head time to come back and is not measured; the pass after it is.
    pass(0.5f, false);
    pass(3.5f, false);
    EXPECT_LT(right - left, 0.05f);
}

TEST(BodyLanguage, WhatHeCarriesIsWithinReachAndNeitherUprightNorInTheFloorAndNoArmIsStraight) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        hero.Manner.Carry(hero.Body(), 1, 1, 1, 0);
        using enum SkeletonSlot;
        for (const Limb& arm : {Arm(hero.Body(), ShoulderRight, ElbowRight, HandRight),
                                Arm(hero.Body(), ShoulderLeft, ElbowLeft, HandLeft)}) {
            if (!hero.Manner.Left && arm.Upper.LocalPosition.x < 0) continue; // that one goes to the grip
            // The angle lies between the directions of upper and lower arm, so a straight arm has
            // 0 and a right angle at the elbow 90.
            EXPECT_GT(Math::Angle(arm.Lower.Position() - arm.Upper.Position(),
                                  arm.End.Position() - arm.Lower.Position()),
                      30)
                << name << ' ' << arm.Upper.Name;
        }
        // A height of 0.8 in a unit vector puts the muzzle within about 37 degrees of straight up.
        auto isUpright = [&] { return (hero.Weapon.BulletStartPoint->Rotation() * Math::Forward).y > 0.8f; };
        // Only a hero whose Bearing has a value for Leaning may, and must, hold his weapon upright
        // while he stands.
        EXPECT_EQ(isUpright(), hero.Manner.Leaning.has_value()) << name;
        EXPECT_GT(hero.Weapon.Renderer->WorldBounds().Min.y, -0.05f) << name << " has it in the floor";
        // Both ends of the swing and its middle are tried, each on a pose written anew, as Carry
        // changes the bones it finds.
        for (float step : {-1.f, 0.f, 1.f}) {
            hero.Pose();
            hero.Manner.Carry(hero.Body(), 1, 0, 0, step);
            EXPECT_GT(hero.Weapon.Renderer->WorldBounds().Min.y, 0.2f)
                << name << " runs with it in the floor";
            EXPECT_FALSE(isUpright()) << name << " runs";
        }
    }
}

TEST(BodyLanguage, NoJointFlipsOverHalfwayToAnotherPoseOrAsAFootSwingsThroughBelowTheHip) {
    Tests::Player player;
    using enum SkeletonSlot;
    constexpr float most = 0.08f; // metres from one step to the next
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        // Places are taken relative to the root of the bones, so where the hero stands has no part
        // in them.
        const SceneObject& root = *hero.Body().BonesRoot;
        const Limb arm = Arm(hero.Body(), ShoulderLeft, ElbowLeft, HandLeft), leg = Legs(hero.Body())[0];
        // The chest is taken once, before the loop, as only the arm below it is turned there.
        const BonePose chest = BonePose::Of(*arm.Upper.Parent(), root);
        const BonePose hips{0.9f * Math::Up};
        // Not a number compares as false with anything, so the first step, which has no step
        // before it, passes. This is why the checks deny "greater" and do not ask for "less".
        glm::vec3 hand(NAN), knee(NAN);
        for (float share = 0; share <= 1; share += 0.01f) {
            arm.Upper.LocalRotation = Math::FromEuler({-30, 0, -170 * share}); // from below to above
            arm.Lower.LocalRotation = Math::FromEuler({-20, 0, 0});
            // The target stays the same while the arm he starts from turns through 170 degrees.
            // Somewhere on the way the two point far apart, which is where an elbow could jump to
            // the other side.
            arm.ReachWithElbowOut(chest, chest.Place + glm::vec3(-0.2f, -0.3f, 0.35f), {}, 0.5f);
            const glm::vec3 before = std::exchange(hand, BonePose::Of(arm.End, root).Place);
            EXPECT_FALSE(glm::distance(before, hand) > most) << name << " arm " << share;

            // The ankle goes from 0.4 m behind to 0.4 m ahead and passes the hip joint at only
            // about 2 cm. Its direction from the hip swings round almost at once there, and the
            // knee must not follow so fast.
            const glm::vec3 ankle =
                hips.Place + leg.Upper.LocalPosition + glm::vec3(0.02f, -0.01f, glm::mix(-0.4f, 0.4f, share));
            leg.Reach(hips, {leg.BelowHip(hips, ankle), Math::Identity});
            // Upper and lower bone are joined to get the knee in the space of the hips, which do
            // not move here.
            const glm::vec3 was =
                std::exchange(knee, (BonePose::Of(leg.Upper) * BonePose::Of(leg.Lower)).Place);
            EXPECT_FALSE(glm::distance(was, knee) > most) << name << " leg " << share;
        }
    }
}

TEST(BodyLanguage, WhomAClipThrowsIntoAnotherPoseSwingsThereAndWhoRunsIsNotHeldBack) {
    Tests::Player player;
    WaitingHero hero("Lynx");
    SceneObject& arm = hero.Bone(SkeletonSlot::ShoulderLeft);
    const glm::quat down = arm.LocalRotation, up = Math::FromEuler({-120, 0, 0}) * down;
    // The same limits hold for slow and fast pictures, so the smoothing must go by time and not by
    // the number of frames.
    for (float pictures : {30.f, 60.f, 144.f}) { // a second
        Inertia inertia;
        glm::quat last = down;
        float fastest = 0;
        for (float time = 0; time < 0.5f; time += 1 / pictures) {
            // The arm is thrown by 120 degrees between two frames. Left alone that would be 3600
            // degrees a second at 30 pictures and 17280 at 144, both well beyond the limit below.
            const bool isThrown = time > 0.1f;
            arm.LocalRotation = isThrown ? up : down;
            inertia.Apply(hero.Body(), 1 / pictures);
            fastest = std::max(fastest, pictures * Math::Angle(last, arm.LocalRotation));
            last = arm.LocalRotation;
        }
        EXPECT_LT(fastest, 2400) << pictures;
        // Slowed down, it must still have arrived within the 0.4 seconds that are left.
        EXPECT_LT(Math::Angle(last, up), 1) << pictures;

        // A new Inertia, as the first one still remembers the throw.
        Inertia running;
        for (float time = 0; time < 1; time += 1 / pictures) {
            // This swing reaches 50 times 15, or 750 degrees a second: quick, but steady. It has
            // to come through within a degree, or a runner's arms would lag behind his clip.
            const glm::quat swings = Math::FromEuler({50 * std::cos(15 * time), 0, 0}) * down;
            arm.LocalRotation = swings;
            running.Apply(hero.Body(), 1 / pictures);
            EXPECT_LT(Math::Angle(arm.LocalRotation, swings), 1) << pictures << ' ' << time;
        }
    }
}

TEST(BodyLanguage, HeavyWeaponsPushTheChestBackFurtherAndEachLetsItComeBack) {
    Tests::Player player;
    WaitingHero hero("Shrike");
    const float upright = hero.Tilt().y;
    // The first bound is thus 0.028. From then on each weapon, with twice the kick of the last,
    // has to push at least 1.4 times as far.
    float before = 0.02f;
    for (float kicks : {0.5f, 1.f, 2.f}) {
        Blows blows;
        blows.Shoot(kicks);
        float furthest = 0;
        for (float time = 0; time < 1.1f; time += FrameSeconds) {
            hero.Pose();
            blows.Apply(hero.Body(), FrameSeconds);
            // Forward is positive in Tilt, so the difference grows as the chest goes back.
            furthest = std::max(furthest, upright - hero.Tilt().y);
        }
        EXPECT_GT(furthest, 1.4f * before) << kicks;
        EXPECT_NEAR(hero.Tilt().y, upright, 0.01f) << kicks;
        before = furthest;
    }
}

TEST(BodyLanguage, AHitHurtsAndThrowsHimAwayFromItAndABarrageBreaksNoBack) {
    Tests::Player player;
    WaitingHero hero("Kestrel");
    const SceneObject& pain = *hero.Bone(SkeletonSlot::Head).FindChild("Hurt");
    const glm::vec2 upright = hero.Tilt();
    for (glm::vec2 way : {glm::vec2(0, 1), {0, -1}, {1, 0}, {-1, 0}}) {
        // Plays one series of hits with new Blows and returns how far he was thrown. What he must
        // do after any hit is checked here: go mostly along the blow, show pain, and be calm again
        // at the end.
        auto thrown = [&](float share, int hits) {
            Blows blows;
            float furthest = 0, aside = 0, worst = 0;
            // One hit falls in each of the first frames, and 90 more frames, a second and a half,
            // are left for him to recover.
            for (int frame = 0; frame < 90 + hits; frame++) {
                if (frame < hits) blows.Hit({way.x, 0, way.y}, share);
                hero.Pose();
                blows.Apply(hero.Body(), FrameSeconds);
                const glm::vec2 tilted = hero.Tilt() - upright;
                furthest = std::max(furthest, glm::dot(tilted, way));
                // The part of the tilt across the blow: for a way of (0, 1) it is the tilt to the
                // side, while the line above takes the tilt forward.
                aside = std::max(aside, std::abs(tilted.x * way.y - tilted.y * way.x));
                worst = std::max(worst, pain.LocalScale.x);
            }
            EXPECT_LT(aside, 0.4f * furthest) << way.x << ' ' << way.y;
            EXPECT_GT(worst, 0.5f);
            // The scale is that of the last frame, so the hurt face must have given way again by
            // then.
            EXPECT_LT(pain.LocalScale.x, 0.5f);
            EXPECT_LT(glm::distance(hero.Tilt(), upright), 0.02f);
            return furthest;
        };
        const float light = thrown(0.04f, 1), heavy = thrown(0.35f, 1);
        EXPECT_GT(light, 0.15f) << way.x << ' ' << way.y;
        EXPECT_GT(heavy, 0.35f) << way.x << ' ' << way.y;
        // Twenty heavy hits in a third of a second must not add up: 0.95 is about 72 degrees, so
        // he never lies flat.
        EXPECT_LT(thrown(0.35f, 20), 0.95f) << way.x << ' ' << way.y;
    }
}

TEST(BodyLanguage, ABarrageThrowsHimAgainAndAgainButNotToAndFro) {
    Tests::Player player;
    WaitingHero hero("Kestrel");
    const SceneObject& pain = *hero.Bone(SkeletonSlot::Head).FindChild("Hurt");
    Blows blows;
    constexpr float seen = 0.02f; // he trembles less
    int turns = 0;                // back and forth
    float way = 1, furthest = hero.Tilt().y;
    for (int frame = 0; frame < 120; frame++) {
        // A hit falls every twelfth of a second, 24 in all.
        if (frame % 5 == 0) blows.Hit({0, 0, -1}, 0.03f);
        hero.Pose();
        blows.Apply(hero.Body(), FrameSeconds);
        EXPECT_TRUE(frame < 40 || pain.LocalScale.x > 0.5f) << "he squints all the time";
        const float now = hero.Tilt().y;
        // The extreme is moved on while he keeps going the same way. A turn counts once he has
        // come back from it by the amount that is seen: with way 1, a furthest of 0.10 and now
        // 0.07, he has turned, and 0.07 is the first extreme the other way.
        if (way * (now - furthest) > 0) furthest = now;
        if (way * (furthest - now) < seen) continue;
        way = -way;
        furthest = now;
        turns++;
    }
    // Were he thrown to and fro by each of the 24 hits, there would be nearly 48 turns; too few
    // would mean that he only leans and stays there.
    EXPECT_GE(turns, 6);
    EXPECT_LE(turns, 14) << "in two seconds";
}

TEST(BodyLanguage, WhoShootsUnderFireStaysTallWithHisFeetApartAndHisHeadFree) {
    Tests::Player player;
    using enum SkeletonSlot;
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        const Gait& gait = *Assets::Load<Gait>("Heroes/" + name + "/Gait");
        BodyMotion motion(&hero.Weapon, 0);
        BodyMotion::State state;
        state.Target = glm::vec3(0, 1, 8);
        float lowest = 10, nearest = 10, furthest = 0;
        // Three seconds with four shots and six hits a second. Both fall together in every
        // thirtieth frame, which is the hardest case.
        for (int frame = 0; frame < 180; frame++) {
            if (frame % 15 == 0) motion.Shoot({0, 1, 8});
            if (frame % 10 == 0) motion.Hurt(0.03f);
            hero.Pose();
            // Follow takes in the state before Apply lays the motion over the pose just written;
            // the tests keep this order throughout.
            motion.Follow(state, *hero.Body().BonesRoot, FrameSeconds);
            motion.Apply(hero.Body(), gait, hero.Manner, FrameSeconds);
            // The first half second, in which he takes his stance, is left out.
            if (frame < 30) continue;
            const glm::vec3 hips = hero.Bone(Pelvis).Position(), head = hero.Bone(Head).Position();
            lowest = std::min(lowest, hips.y);
            // The difference keeps its sign, so crossed feet come out negative and fail as well.
            nearest = std::min(nearest, hero.Bone(FootRight).Position().x - hero.Bone(FootLeft).Position().x);
            // The slant of the line from hips to head, whichever way it goes; it also catches a
            // back that bends while the hips stay high.
            furthest = std::max(furthest, Math::Angle(head - hips, Math::Up));
        }
        EXPECT_GT(lowest, 0.77f) << name;
        EXPECT_GT(nearest, 0.3f) << name;
        EXPECT_LT(furthest, 36) << name;
    }
}

TEST(BodyLanguage, WhoRunsAsideAndShootsLeansAsWeightDoesAndNotAsIfHeSlipped) {
    Tests::Player player;
    using enum SkeletonSlot;
    for (const std::string& name : Tests::HeroNames) {
        const Gait& gait = *Assets::Load<Gait>("Heroes/" + name + "/Gait");
        for (glm::vec2 way : {glm::vec2(1, 0), {-1, 0}, {0.7f, 0.7f}, {-0.7f, 0.7f}}) {
            WaitingHero hero(name);
            BodyMotion motion(&hero.Weapon, 0);
            BodyMotion::State state;
            state.Way = way;
            float aside = 0, furthest = 0;
            for (int frame = 0; frame < 120; frame++) {
                if (frame % 15 == 0) motion.Shoot({0, 1, 8});
                hero.Pose();
                motion.Follow(state, *hero.Body().BonesRoot, FrameSeconds);
                motion.Apply(hero.Body(), gait, hero.Manner, FrameSeconds);
                const glm::vec3 back = hero.Bone(Neck).Position() - hero.Bone(Pelvis).Position();
                if (frame < 30) continue;
                // Dropping z leaves the lean as seen from the front. A neck 0.1 m aside and 0.5 m
                // above the hips leans by about 11 degrees.
                aside = std::max(aside, Math::Angle({back.x, back.y, 0}, Math::Up));
                furthest = std::max(furthest, Math::Angle(back, Math::Up));
            }
            EXPECT_LT(aside, 18) << name << ' ' << way.x << ' ' << way.y;
            // Who also runs ahead may lean forward by more, so only the two slanting ways get the
            // wider limit.
            EXPECT_LT(furthest, way.y > 0 ? 35 : 18) << name << ' ' << way.x << ' ' << way.y;
        }
    }
}

TEST(BodyLanguage, WhoRunsLeansIntoItWorksWithShouldersAndFreeHandAndGoesUpAndDownWithEachStep) {
    Tests::Player player;
    using enum SkeletonSlot;
    for (const std::string& name : Tests::HeroNames) {
        const Gait& gait = *Assets::Load<Gait>("Heroes/" + name + "/Gait");
        WaitingHero hero(name);
        // The clip has to run as well here: the rise and fall of the steps comes through it, and a
        // still pose would have none.
        hero.Animation->SetFloat(EAnimationParameter::ForwardSpeed, 1);
        BodyMotion motion(&hero.Weapon, 0);
        BodyMotion::State state;
        state.Way = {0, 1};
        // Starts inside out, so that the first value becomes both the least and the most.
        struct Range {
            float Least = 100, Most = -100;
            void Add(float value) {
                Least = std::min(Least, value);
                Most = std::max(Most, value);
            }
            float Width() const { return Most - Least; }
        } shoulders, hand, head, lean;
        for (int frame = 0; frame < 180; frame++) {
            // The clip goes faster or slower with the hero's own Pace: at 1.2 a frame moves it on
            // by 0.02 seconds. The motion itself is given the plain time.
            hero.Pose(FrameSeconds * gait.Pace(state.Way));
            motion.Follow(state, *hero.Body().BonesRoot, FrameSeconds);
            motion.Apply(hero.Body(), gait, hero.Manner, FrameSeconds);
            // The whole chain of a frame, each step working on the bones as the last one left
            // them. The measures below are taken after Deform and so include its stretching.
            motion.Settle(hero.Body(), FrameSeconds);
            BodyMotion::EnlargeFromAfar(hero.Body());
            motion.Deform(hero.Body());
            if (frame < 60) continue;
            const glm::vec3 left = hero.Bone(ShoulderLeft).Position(),
                            right = hero.Bone(ShoulderRight).Position();
            // The height between the shoulders over their distance is the sine of the roll: 0.1 m
            // over 0.4 m is about 14 degrees. The sign changes from step to step, so the width
            // covers both sides.
            shoulders.Add(glm::degrees(std::asin((right - left).y / glm::distance(left, right))));
            hand.Add(hero.Bone(HandLeft).Position().y);
            head.Add(hero.Bone(Head).Position().y);
            const glm::vec3 back = hero.Bone(Neck).Position() - hero.Bone(Pelvis).Position();
            // Positive is forward. The least value is checked too, so he may not straighten up
            // even for a moment of his stride.
            lean.Add(glm::degrees(std::atan2(back.z, back.y)));
        }
        EXPECT_GT(lean.Least, 12) << name; // degrees forward
        EXPECT_LT(lean.Most, 40) << name;
        EXPECT_GT(shoulders.Width(), 20) << name; // degrees
        EXPECT_GT(hand.Width(), 0.2f) << name;
        // The head has to rise and fall by more than 20 cm to be seen, and by less than 40 cm.
        EXPECT_GT(head.Width(), 0.2f) << name;
        EXPECT_LT(head.Width(), 0.4f) << name;
    }
}

TEST(BodyLanguage, WhoStopsIsPressedDownAndSpringsBack) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        BodyMotion motion(&hero.Weapon, 0);
        BodyMotion::State state;
        // Runs the motion on with the state as it is now. The calls follow upon each other, so
        // each begins where the last one left him.
        auto heights = [&](int frames) { // the least and the greatest
            float least = 10, most = 0;
            for (int frame = 0; frame < frames; frame++) {
                hero.Pose();
                motion.Follow(state, *hero.Body().BonesRoot, FrameSeconds);
                motion.Apply(hero.Body(), Gait(), hero.Manner, FrameSeconds);
                // Deform scales the root of the bones. The head is measured with that scale on, as
                // the squeeze is part of what is tested, and then the scale goes back to 1 for the
                // next frame.
                glm::vec3& size = hero.Body().BonesRoot->LocalScale;
                motion.Deform(hero.Body());
                const float height = hero.Bone(SkeletonSlot::Head).Position().y;
                size = glm::vec3(1);
                least = std::min(least, height);
                most = std::max(most, height);
            }
            return glm::vec2(least, most);
        };
        // This second is thrown away: he is still settling.
        heights(60);
        const glm::vec2 calm = heights(120);
        state.Way = {0, 1};
        heights(60);
        state.Way = {0, 0};
        // Half a second has to hold both, the dip of 12 cm below his calm least and the spring
        // back to 2 cm above his calm middle.
        const glm::vec2 stops = heights(30);
        EXPECT_LT(stops.x, calm.x - 0.12f) << name;
        EXPECT_GT(stops.y, 0.5f * (calm.x + calm.y) + 0.02f) << name;
    }
}

TEST(BodyLanguage, AHardHitThrowsHimOpenWithoutMakingHimSmallAndSteadyFireDoesNot) {
    Tests::Player player;
    using enum SkeletonSlot;
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        BodyMotion motion(&hero.Weapon, 0);
        struct Seen {
            float Arms = 0, Foot = 0, Head = 10; // how wide and high, and the lowest
            float Squeezed = 1;                  // the least share of his height
        };
        auto watch = [&](int frames, int hitEvery, float share) {
            Seen seen;
            for (int frame = 0; frame < frames; frame++) {
                // Zero stands for no hits, and is tested first because a remainder by zero is
                // undefined.
                if (hitEvery > 0 && frame % hitEvery == 0) motion.Hurt(share);
                hero.Pose();
                motion.Follow({}, *hero.Body().BonesRoot, FrameSeconds);
                motion.Apply(hero.Body(), Gait(), hero.Manner, FrameSeconds);
                const glm::vec3 left = hero.Bone(FootLeft).Position(),
                                right = hero.Bone(FootRight).Position();
                // Arms, feet and head are measured before Deform, so the squeeze shows in Squeezed
                // alone and can't pass for a crouch.
                seen.Arms =
                    std::max(seen.Arms, hero.Bone(HandRight).Position().x - hero.Bone(HandLeft).Position().x);
                seen.Foot = std::max({seen.Foot, left.y, right.y});
                seen.Head = std::min(seen.Head, hero.Bone(Head).Position().y);
                glm::vec3& size = hero.Body().BonesRoot->LocalScale;
                motion.Deform(hero.Body());
                // Reads the height's share and puts the scale back to 1 in one step.
                seen.Squeezed = std::min(seen.Squeezed, std::exchange(size, glm::vec3(1)).y);
            }
            return seen;
        };
        // The three run in this order on one motion. The hit falls in the first of 15 frames and
        // is the only one, as the next would come at frame 15. The comma drops the first second
        // after it and keeps the next, by which time his foot must be down again.
        const Seen calm = watch(90, 0, 0), hit = watch(15, 15, 0.2f),
                   after = (watch(60, 0, 0), watch(60, 0, 0));
        EXPECT_GT(hit.Arms, 0.9f) << name;
        EXPECT_GT(hit.Foot, calm.Foot + 0.2f) << name;
        EXPECT_GT(hit.Head, calm.Head - 0.15f) << name;
        EXPECT_LT(hit.Squeezed, 0.95f) << name;
        EXPECT_NEAR(after.Foot, calm.Foot, 0.1f) << name;
        // Ten light hits a second. The first second is thrown away, so the check sees him under
        // steady fire and not at its start.
        watch(60, 6, 0.02f);
        EXPECT_LT(watch(60, 6, 0.02f).Foot, calm.Foot + 0.15f) << name;
    }
}

TEST(BodyLanguage, AHitJerksHimAsideOnHisFeetAndHeSwingsBackBeyondWhereHeStoodAndSalvosAddUp) {
    Tests::Player player;
    using enum SkeletonSlot;
    for (const std::string& name : Tests::HeroNames) {
        // The furthest places of his head, left and right of its own.
        auto watch = [&](float share, int hits) {
            WaitingHero hero(name);
            const float rest = hero.Bone(Head).Position().x;
            const glm::vec3 foot = hero.Bone(FootLeft).Position();
            Jolt jolt;
            glm::vec2 range(0);
            for (int frame = 0; frame < 60; frame++) {
                // For five hits this gives frames 0, 6, 12, 18 and 24, which leaves more than half
                // of the second to come to rest.
                if (frame % 6 == 0 && frame < 6 * hits) jolt.Hit(Math::Forward, share);
                hero.Pose();
                jolt.Apply(hero.Body(), 1, FrameSeconds);
                const float aside = hero.Bone(Head).Position().x - rest;
                // Both ends start at zero, so neither side can come out negative below.
                range = {std::min(range.x, aside), std::max(range.y, aside)};
                EXPECT_LT(glm::distance(hero.Bone(FootLeft).Position(), foot), 0.08f) << name;
            }
            EXPECT_NEAR(hero.Bone(Head).Position().x, rest, 0.04f) << name;
            // Which side he goes to first is left open: the smaller reach comes first and the
            // larger second. From -0.05 to 0.3 gives (0.05, 0.3).
            return glm::vec2(std::min(-range.x, range.y), std::max(-range.x, range.y));
        };
        const glm::vec2 light = watch(0.04f, 1), heavy = watch(0.25f, 1), salvo = watch(0.04f, 5);
        EXPECT_GT(light.y, 0.2f) << name;
        // The smaller reach is the swing beyond where he stood; without it he would merely creep
        // back.
        EXPECT_GT(light.x, 0.15f * light.y) << name;
        EXPECT_GT(heavy.y, 1.5f * light.y) << name;
        // Five light hits must reach further than one, yet far less than five times as far, and
        // stay within 1.1 m.
        EXPECT_GT(salvo.y, 1.15f * light.y) << name;
        EXPECT_LT(salvo.y, 1.1f) << name;
    }
}

TEST(BodyLanguage, ALightHitIsSeenInHeadAndFreeArmWithinATenthOfASecondAndSoonOver) {
    Tests::Player player;
    using enum SkeletonSlot;
    // The hit comes after a second of calm. It is looked for 6 frames, a tenth of a second, later,
    // and must be gone after 90, a second and a half.
    constexpr int hit = 60, seen = hit + 6, over = hit + 90; // frames
    for (const std::string& name : Tests::HeroNames) {
        auto watch = [&](float share) { // head and hand in each frame
            WaitingHero hero(name);
            BodyMotion motion(&hero.Weapon, 0);
            std::vector<std::array<glm::vec3, 2>> places;
            for (int frame = 0; frame <= over; frame++) {
                if (frame == hit) motion.Hurt(share);
                hero.Pose();
                motion.Follow({}, *hero.Body().BonesRoot, FrameSeconds);
                motion.Apply(hero.Body(), Gait(), hero.Manner, FrameSeconds);
                motion.Settle(hero.Body(), FrameSeconds);
                places.push_back({hero.Bone(Head).Position(), hero.Bone(HandLeft).Position()});
            }
            return places;
        };
        // Two heroes go through the same frames and differ only in the hit. Compared frame by
        // frame, what both do anyway drops out, and the distance is the hit alone.
        const auto calm = watch(0), hurt = watch(0.03f);
        auto moved = [&](int frame, int part) { return glm::distance(calm[frame][part], hurt[frame][part]); };
        // The hit is a light one, yet the head must go 15 cm and the free hand 22 cm, or it would
        // be missed.
        EXPECT_GT(moved(seen, 0), 0.15f) << name;
        EXPECT_GT(moved(seen, 1), 0.22f) << name;
        EXPECT_LT(moved(over, 0) + moved(over, 1), 0.1f) << name;
    }
}

TEST(BodyLanguage, WeaponsPointAtWhomTheyShootOnEitherSideAndAreAsideAfterTheLastShot) {
    Tests::Player player;
    for (const std::string& name : Tests::HeroNames) {
        if (name == "Bulwark") continue; // strikes
        // Ahead, to the left, to the right and upwards, and behind him, where he has to turn
        // furthest.
        for (const glm::vec3& target : {glm::vec3(0, 1, 8), {-6, 1, 5}, {6, 2, 4}, {-4, 1, -4}}) {
            WaitingHero hero(name);
            BodyMotion motion(&hero.Weapon, 0);
            BodyMotion::State state;
            const SceneObject& muzzle = *hero.Weapon.BulletStartPoint;
            // Lets so many frames pass and returns where the muzzle points at the end. The state
            // is taken by reference, so a target set or dropped between calls counts from the next
            // frame on.
            auto pass = [&](int frames) {
                for (int i = 0; i < frames; i++) {
                    hero.Pose();
                    motion.Follow(state, *hero.Body().BonesRoot, FrameSeconds);
                    motion.Apply(hero.Body(), Gait(), hero.Manner, FrameSeconds);
                    motion.Settle(hero.Body(), FrameSeconds);
                }
                return muzzle.Rotation() * Math::Forward;
            };
            pass(60);
            state.Target = target;
            pass(20);
            for (int shot = 0; shot < 3; shot++) {
                motion.Shoot(target);
                // The frames add up: in the first after the shot the aim is within 3 degrees, in
                // the third the kick may put it off by up to 40, and by the thirteenth it is back
                // within 5. The next shot thus starts from a steady aim.
                for (auto [frames, most] : {std::pair(1, 3.f), {2, 40.f}, {10, 5.f}}) { // it lifts the muzzle
                    const glm::vec3 way = pass(frames);
                    EXPECT_LT(Math::Angle(way, target - muzzle.Position()), most)
                        << name << " at " << target.x << " after " << frames;
                }
            }
            state.Target.reset();
            // For a second after the last target is gone he keeps the weapon roughly ahead. Only
            // 90 frames later, two and a half seconds in all, must it be carried aside.
            EXPECT_LT(Math::Angle(pass(60), Math::Forward), 35) << name << " isn't ready for another";
            const glm::vec3 way = pass(90);
            if (hero.Manner.Leaning) continue; // on it, by now
            // The angle on the floor plan, positive to the right, so a weapon held to the left
            // fails too.
            EXPECT_GT(glm::degrees(std::atan2(way.x, way.z)), 30) << name;
            EXPECT_LT(way.y, 0.8f) << name << " has it upright";
        }
    }
}

TEST(BodyLanguage, WhoAimsWhileHeStandsIsNeverTheSameAFifthOfASecondLater) {
    Tests::Player player;
    using enum SkeletonSlot;
    constexpr int later = 12; // frames
    for (const std::string& name : Tests::HeroNames) {
        WaitingHero hero(name);
        BodyMotion motion(&hero.Weapon, 0);
        BodyMotion::State state;
        state.Target = glm::vec3(0, 1, 8);
        std::vector<std::array<glm::vec3, 3>> places;
        float least = 1;
        for (int frame = 0; frame < 180; frame++) {
            hero.Pose();
            motion.Follow(state, *hero.Body().BonesRoot, FrameSeconds);
            motion.Apply(hero.Body(), Gait(), hero.Manner, FrameSeconds);
            BodyMotion::EnlargeFromAfar(hero.Body());
            motion.Deform(hero.Body());
            places.push_back({hero.Bone(Head).Position(), hero.Bone(HandLeft).Position(),
                              hero.Bone(HandRight).Position()});
            // Frame 72 is the first compared, with frame 60, so the second in which he raises his
            // weapon is never looked at.
            if (frame < 60 + later) continue;
            // It is enough that one of the three, head or either hand, has moved. The least of
            // these over all frames then finds the stillest moment, and even there it must be 3
            // cm.
            float most = 0;
            for (int i = 0; i < 3; i++)
                most = std::max(most, glm::distance(places[frame][i], places[frame - later][i]));
            least = std::min(least, most);
        }
        EXPECT_GT(least, 0.03f) << name;
    }
}

TEST(BodyLanguage, WhoDiesWhiteFromABlowComesBackInHisOwnColours) {
    Tests::Player player;
    WaitingHero hero("Magpie");
    // The flash is an override on his renderer, not on a bone, so writing his pose anew does not
    // clear it.
    auto white = [&] { return hero.Body().MainRenderers().at(0)->Overrides.GetFloat("_Flash"); };
    Blows life;
    life.Hit(Math::Forward, 0.3f);
    life.Apply(hero.Body(), FrameSeconds);
    EXPECT_GT(white(), 0.5f);
    // New Blows stand for his next life. They have no hit to show, but must still write the flash
    // down to nothing, or he would keep the white of his last life.
    Blows().Apply(hero.Body(), FrameSeconds);
    EXPECT_LT(white(), 0.02f);
}

TEST(BodyLanguage, SlowPicturesShowTheSameBlow) {
    Tests::Player player;
    WaitingHero hero("Shrike");
    const float upright = hero.Tilt().y;
    auto furthest = [&](int pictures, float kicks, float hit) { // a second
        // New Blows for each rate, and the frames always make up one second, however many there
        // are.
        Blows blows;
        blows.Shoot(kicks);
        blows.Hit({0, 0, -1}, hit);
        float thrown = 0;
        for (int i = 0; i < pictures; i++) {
            hero.Pose();
            blows.Apply(hero.Body(), 1 / static_cast<float>(pictures));
            thrown = std::max(thrown, upright - hero.Tilt().y);
        }
        return thrown;
    };
    // Kick and hit are tried apart, so an error in one can't be hidden by the other. The peak at
    // 25 pictures a second may differ by 5 percent from that at 200.
    for (auto [kicks, hit] : {std::pair(1.f, 0.f), {0.f, 0.1f}})
        EXPECT_NEAR(furthest(25, kicks, hit) / furthest(200, kicks, hit), 1, 0.05f) << kicks << ' ' << hit;
}

/// Shows him ahead and up, and down again within a second. Who turns does so to the right.
template<class Look>
void Fly(Tests::ArmedHero& hero, bool isOnJet, float turning, Look look) {
    Flight flight;
    glm::vec3 place(0);
    float heading = 0;
    for (float time = 0; time < 1; time += FrameSeconds) {
        heading += turning * FrameSeconds;
        const glm::quat turn = Math::FromEuler({0, heading, 0});
        // He climbs at 8 m a second at first and falls at 8 at the end: 2 m high after half a
        // second, and about on the floor again after one. The speed is turned with him, so his
        // path bends as he turns.
        place += FrameSeconds * (turn * glm::vec3(0, 8 - 16 * time, 7));
        // The place is set before Apply, which is handed no speed.
        hero.Info.Object().SetPosition(place);
        hero.Info.Object().SetRotation(turn);
        hero.Pose();
        flight.Apply(hero.Body(), true, isOnJet, FrameSeconds);
        look(time, turn);
    }
}

TEST(BodyLanguage, WhoFliesLeapsOffOneLegDrawsUpHisKneesAndReachesForTheFloor) {
    Tests::Player player;
    WaitingHero hero("Kestrel");
    auto feet = [&] { // how far below his hips, and how far apart
        const glm::vec3 left = hero.Bone(SkeletonSlot::FootLeft).Position(),
                        right = hero.Bone(SkeletonSlot::FootRight).Position();
        return glm::vec2(hero.Bone(SkeletonSlot::Pelvis).Position().y - 0.5f * (left.y + right.y),
                         glm::distance(left, right));
    };
    std::vector<glm::vec2> seen;
    Fly(hero, false, 0, [&](float, const glm::quat&) { seen.push_back(feet()); });
    // Turns a share of the flight into one of its frames: of 60, a share of 0.5 is frame 30 and
    // 0.98 is frame 58. The share must stay below 1.
    auto at = [&](float share) { return seen[static_cast<size_t>(share * static_cast<float>(seen.size()))]; };
    const glm::vec2 pushingOff = at(0.08f), leaping = at(0.32f), tucked = at(0.5f), reaching = at(0.98f);
    // In the leap the feet are spread by 30 cm more than at the push and at the top, where they
    // come together.
    EXPECT_GT(leaping.y, pushingOff.y + 0.3f);
    EXPECT_GT(leaping.y, tucked.y + 0.3f);
    // A shorter way from hips to feet means drawn-up knees: at the top he is shorter by 12 cm than
    // at the push and shortly before he lands.
    EXPECT_LT(tucked.x, pushingOff.x - 0.12f);
    EXPECT_LT(tucked.x, reaching.x - 0.12f);
}

TEST(BodyLanguage, WhoCurlsUpFitsIntoHisShellAndComesOutAsHeWas) {
    Tests::Player player;
    Tests::ArmedHero hero("Pangolin");
    // The shell is a ball around a point one metre above the floor, and a bone fits if it is
    // closer to that point than the radius.
    constexpr glm::vec3 middle{0, 1, 0};
    constexpr float shell = 0.72f;
    auto farthest = [&] {
        float far = 0;
        for (SkeletonSlot slot : {SkeletonSlot::Pelvis, SkeletonSlot::Chest, SkeletonSlot::Head,
                                  SkeletonSlot::HandLeft, SkeletonSlot::HandRight, SkeletonSlot::ShinLeft,
                                  SkeletonSlot::FootLeft, SkeletonSlot::FootRight})
            far = std::max(far, glm::distance(hero.Bone(slot).Position(), middle));
        return far;
    };
    hero.Pose(FrameSeconds);
    const float upright = farthest();
    EXPECT_GT(upright, shell);
    CurlUp(hero.Body(), 1);
    // Bones are only the cores of his limbs, so they must stay within 0.58 m of the 0.72 to leave
    // room for the body around them.
    EXPECT_LT(farthest(), 0.8f * shell);
    // Nothing uncurls him but the pose written anew, so it must put back all that CurlUp has
    // changed.
    hero.Pose();
    EXPECT_NEAR(farthest(), upright, 0.01f);
    // Distances would not tell if a hand had kept another size, so its scale is checked by itself.
    EXPECT_EQ(hero.Bone(SkeletonSlot::HandRight).Scale(), glm::vec3(1));
}

TEST(BodyLanguage, WhomAJetCarriesLiesOnTheWindAndBanksInTurns) {
    Tests::Player player;
    for (float turning : {-90.f, 0.f, 90.f}) {
        WaitingHero hero("Shrike");
        Fly(hero, true, turning, [&](float time, const glm::quat& turn) {
            // The first half second, in which he lies down on the wind, is left out.
            if (time < 0.5f) return;
            // Takes a world direction into the hero's own axes, so the same bounds hold wherever
            // he has turned to.
            auto seen = [&](const glm::vec3& way) { return glm::inverse(turn) * way; };
            const SceneObject& hips = hero.Bone(SkeletonSlot::Pelvis);
            const glm::vec3 up = seen(hips.Rotation() * Math::Up);
            // Over 0.5 means that his hips are tipped forward by more than 30 degrees.
            EXPECT_GT(up.z, 0.5f);
            // A right turn of 90 degrees a second asks for about 0.5, or 30 degrees to the right;
            // a left turn for the same to the left, and straight flight for none.
            EXPECT_NEAR(up.x, 0.5f * turning / 90, 0.2f) << time;
            for (SkeletonSlot foot : {SkeletonSlot::FootLeft, SkeletonSlot::FootRight})
                EXPECT_LT(seen(hero.Bone(foot).Position() - hips.Position()).z, -0.3f);
        });
    }
}

TEST(BodyLanguage, WhoHasHisEyesOpenBlinksWhileHeIsCalm) {
    Tests::Player player;
    // Here the player's frames run the hero and no pose is written by hand, so the blinking has to
    // come from his own updates.
    auto closed = [&](const std::string& name, Mood mood) { // frames within ten seconds
        Tests::ArmedHero hero(name);
        hero.Body().SetMood(mood);
        const SceneObject& face = *hero.Bone(SkeletonSlot::Head).FindChild("Calm");
        // Read before the first frame, while the eyes are open. A frame counts as closed when the
        // face is less than half as high.
        const float open = face.LocalScale.y;
        int frames = 0;
        for (int i = 0; i < 600; i++) {
            player.Frames();
            frames += face.LocalScale.y < 0.5f * open;
        }
        // Its width must still equal the height it had when open: a blink flattens the face and
        // does not shrink it.
        EXPECT_FLOAT_EQ(face.LocalScale.x, open) << name;
        return frames;
    };
    const int blinks = closed("Kestrel", Mood::Calm);
    // At 60 frames a second this is under a tenth of the time: more than one quick twitch, and far
    // from sleep.
    EXPECT_GT(blinks, 5);
    EXPECT_LT(blinks, 60);
    EXPECT_EQ(closed("Kestrel", Mood::Hurt), 0);
    EXPECT_EQ(closed("Willow", Mood::Calm), 0) << "she smiles with closed eyes";
}

} // namespace
