// What a hero's whole body does while his hands use an ability.
#include "presentation/match_views/characters/exertion.h"

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "presentation/match_views/characters/limb.h"
#include "tests/presentation/match_views/armed_hero.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Quarvel;

namespace {

// A hero whose animation stands still, so that Effort alone moves him. A test notes his rest
// values right after construction, starts an ability or a hold, runs for a span and compares.
// Effort keeps its progress between calls of Run, so the spans add up.
struct BusyHero : Tests::ArmedHero {
    static constexpr float Frame = 1 / 60.f;
    Exertion Effort;
    const Casts& Own;

    explicit BusyHero(const std::string& name)
        : ArmedHero(name), Own(*Assets::Load<Casts>("Animation/" + name + "/Casts")) {
        // Half a second settles the pose that the tests then take as his rest.
        Pose(0.5f);
    }

    // Steps until the summed frames reach the span, so 0.13 seconds become 8 frames, or 0.133. The
    // hold is renewed in every frame; a later Run without a point is how he lets go.
    void Run(float seconds, std::optional<glm::vec3> held = {}) {
        for (float time = 0; time < seconds; time += Frame) {
            Pose(); // of one moment: all that moves is his effort
            if (held) Effort.HoldOn(*held, false);
            Effort.Apply(Body(), 0, Frame); // as he runs, when he gives half of it
            Effort.Reach(Body(), 1);
        }
    }
    glm::vec3 Chest() const { return Bone(SkeletonSlot::Chest).Position(); }
    /// Forward, in degrees.
    float Tilt() const {
        // Where the chest's own up axis points, seen from the side: (0, 1, 0) gives 0, (0, 0.87,
        // 0.5) about 30, and leaning back gives a negative angle.
        const glm::vec3 up = Bone(SkeletonSlot::Chest).Rotation() * Math::Up;
        return glm::degrees(std::atan2(up.z, up.y));
    }
    glm::vec3 Foot(SkeletonSlot slot) const { return Bone(slot).Position(); }
};

TEST(Exertion, EachAbilityWindsTheWholeBodyUpStrikesWithItAndLetsItComeBackOnFeetThatStay) {
    Tests::Player player;
    using enum EAnimationParameter;
    for (const std::string& name : Tests::HeroNames) {
        for (EAnimationParameter deed : {Ability1, Ability2, AbilityUlt, Melee}) {
            // A new hero for every deed, so that no earlier effort is left in the rest values.
            BusyHero hero(name);
            const glm::vec3 chest = hero.Chest();
            const float upright = hero.Tilt();
            const std::array<glm::vec3, 2> feet{hero.Foot(SkeletonSlot::FootLeft),
                                                hero.Foot(SkeletonSlot::FootRight)};
            hero.Effort.Begin(deed, hero.Own);
            hero.Run(0.13f);
            const float woundUp = hero.Tilt() - upright;
            EXPECT_GT(std::abs(woundUp), 5) << name << ' ' << int(deed);
            hero.Run(0.25f);
            const float struck = hero.Tilt() - upright;
            EXPECT_GT(std::abs(struck), 10) << name << ' ' << int(deed);
            // The wind-up may go either way, hence the absolute values above. Only opposite signs
            // make the product negative, as -6 and 12 give -72.
            EXPECT_LT(woundUp * struck, 0) << name << ' ' << int(deed) << " goes the other way";
            EXPECT_LT(glm::distance(hero.Foot(SkeletonSlot::FootLeft), feet[0]), 0.02f)
                << name << ' ' << int(deed);
            EXPECT_LT(glm::distance(hero.Foot(SkeletonSlot::FootRight), feet[1]), 0.02f)
                << name << ' ' << int(deed);
            hero.Run(1.2f);
            EXPECT_LT(glm::distance(hero.Chest(), chest), 0.01f) << name << ' ' << int(deed);
        }
    }
}

TEST(Exertion, AHammerSweepsFromFarRightToFarLeftThroughWhoStandsBeforeHimAsItsBlowLands) {
    Tests::Player player;
    BusyHero hero("Bulwark");
    hero.Effort.Begin(EAnimationParameter::Melee, hero.Own);
    float right = 0, left = 0, before = 0;
    for (int frame = 0; frame < 30; frame++) {
        hero.Pose();
        hero.Effort.Apply(hero.Body(), 1, BusyHero::Frame);
        // Strike follows Apply here, where Run would call Reach, so the frames are stepped by
        // hand.
        hero.Effort.Strike(hero.Body());
        const glm::vec3 head = hero.Weapon.BulletStartPoint->Position();
        right = std::max(right, head.x);
        left = std::min(left, head.x);
        // These frames end 0.167 to 0.233 seconds after Begin, and only in them does the hammer
        // have to be out in front.
        if (frame >= 9 && frame <= 13) before = std::max(before, head.z);
    }
    EXPECT_GT(right, 1);
    EXPECT_LT(left, -1);
    EXPECT_GT(before, 1);
}

TEST(Exertion, WhoHoldsSomethingFromAfarReachesForItAndLeansAgainstItUntilHeThrowsIt) {
    Tests::Player player;
    BusyHero hero("Magpie");
    const glm::vec3 upright = hero.Chest();
    for (float side : {-1.f, 0.f, 1.f}) {
        const glm::vec3 held{2 * side, 1.7f, 2};
        // The hold goes on from side to side without a reset, so the arm has to follow a point
        // that jumps by 2 metres.
        hero.Run(0.5f, held);
        const Limb arm =
            Arm(hero.Body(), SkeletonSlot::ShoulderLeft, SkeletonSlot::ElbowLeft, SkeletonSlot::HandLeft);
        EXPECT_LT(Math::Angle(arm.End.Position() - arm.Upper.Position(), held - arm.Upper.Position()), 10)
            << side;
        EXPECT_LT(hero.Chest().z, upright.z - 0.1f) << side;
    }
    // Without a point he lets go, and the chest swings from 0.1 behind its rest to 0.1 before it.
    hero.Run(0.2f);
    EXPECT_GT(hero.Chest().z, upright.z + 0.1f) << "the throw";
    hero.Run(1.2f);
    EXPECT_LT(glm::distance(hero.Chest(), upright), 0.01f);
}

TEST(Exertion, WhoLetsGoForAnotherAbilityWindsUpForThat) {
    Tests::Player player;
    BusyHero hero("Magpie");
    const float upright = hero.Tilt();
    hero.Run(0.5f, glm::vec3(0, 1.7f, 2));
    hero.Effort.Begin(EAnimationParameter::Ability2, hero.Own);
    hero.Run(0.13f);
    // A throw would carry the chest forward, so a tilt of more than 5 degrees back shows that
    // Begin has put the new wind-up in its place.
    EXPECT_LT(hero.Tilt(), upright - 5) << "he throws nothing";
}

TEST(Exertion, BetweenWindUpAndStrikeNoPictureShowsHimUpright) {
    Tests::Player player;
    BusyHero hero("Magpie");
    const float upright = hero.Chest().y;
    // About a hundred lengths of the last frame, ending 0.17 to 0.18 seconds after Begin, so that
    // a brief upright moment cannot slip between two pictures.
    for (float moment = 0.02f; moment < 0.03f; moment += 0.0001f) {
        hero.Effort = {};
        hero.Effort.Begin(EAnimationParameter::Ability2, hero.Own);
        for (float time : {0.15f, moment}) {
            hero.Pose();
            hero.Effort.Apply(hero.Body(), 0, time);
        }
        EXPECT_LT(hero.Chest().y, upright - 0.03f) << moment;
    }
}

} // namespace
