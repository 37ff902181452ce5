/*
 * Tests whom a healing grenade picks and how it gets there. The fixture turns the launch ability
 * into a healing one with an aim cone that accepts its owner and his allies, and loads a pool of a
 * single grenade that can steer. A use first settles the target, and the target then decides the
 * flight: an ally is steered to, the hero himself gets a short fuse and a throw of its own, and
 * with nobody to heal the grenade flies straight ahead.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/consumables/healing_grenade.h"
#include "simulation/consumables/homing_missile.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/throw_data.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

class HealingGrenades : public LaunchTest {
protected:
    Entity grenade;

    HealingGrenades()
        : LaunchTest({"HealingGrenadeTargetSelectionSystem", "TargetSelectionSystem", "HealingGrenadeSystem",
                      "MissileLaunchSystem", "HomingMissileSystem", "PhysicsThrowSystem",
                      "AbilityUsageCleanupSystem"}) {
        all.Add<HealingGrenadeAbilityTag>(ability);
        // These two values are for a grenade meant for the hero himself; one for an ally leaves
        // with the velocity of its launch slot.
        all.Add(ability,
                HealingGrenadeImmutableData{.SelfTargetExplodeTime = 0.05f, .LinearVelocity = {0, 1, 2}});
        all.Add(ability,
                AimConeData{.AimParameters = {.Height = 20, .HorizontalAngle = 90, .VerticalAngle = 90},
                            .RaycastCollisionFilter = {0, 0},
                            .TargetingRules = {EEntityRelations::Owner | EEntityRelations::TeamAlly}});
        // The hero stands at (10, 1, 0) and faces +x, so this slot starts at (11, 1, 0) and flies
        // at (10, 0, 0).
        grenade = Load({{.Offset = {0, 0, 1}, .LinearVelocity = {0, 0, 10}}}, 1)[0];
        all.Add(grenade, ExplosionTimerDynamicData{});
        all.Add(grenade,
                HomingMissileImmutableData{.AccelerationXZ = 60,
                                           .AccelerationY = 60,
                                           .MovementSpeed = 10,
                                           .HeightAddParams = {.Curve = SampledAnimationCurve::One}});
        match.Step();
    }

    Entity AddAlly(glm::vec3 position, int hp, int maxHp = 100) {
        Entity ally = match.AddHero(position, Team::Team1, AimTargetData{}, AbilityTargetTag{});
        match.Get<HpData>(ally).Hp = hp;
        match.Get<HpData>(ally).MaxHp = maxHp;
        return ally;
    }
    // The target is chosen within the use itself, so it can be read without another step.
    Entity UseForTarget() {
        Use();
        return match.Get<MissileAimTargetData>(ability).Target;
    }
};

} // namespace

TEST_F(HealingGrenades, AreForWhoeverIsWorstOff) {
    // Health is compared as a share of the maximum: the hero's 100 points lose to an ally's 4000
    // of 10000. Shares that hardly differ count as equal and leave the choice to distance: 0.5 and
    // 0.5004 do, 0.5 and 0.501 don't.
    struct {
        const char* What;
        int OwnHp;
        std::vector<std::pair<int, float>> Allies; ///< of 10000 health each, and their distances
        int Expected;                              ///< -1: himself
    } cases[] = {
        {"however far", 100, {{6000, 3}, {4000, 15}}, 1},
        {"the nearer of equals", 100, {{5000, 9}, {5000, 6}, {5000, 12}}, 1},
        {"nearly equals, too", 100, {{5000, 9}, {5004, 6}}, 1},
        {"but not these", 100, {{5000, 9}, {5010, 6}}, 0},
        {"the dead can't be healed", 100, {{0, 3}, {9000, 6}}, 1},
        {"himself", 30, {{5000, 3}}, -1},
        {"alone", 100, {}, -1},
    };
    for (const auto& [what, ownHp, allies, expected] : cases) {
        match.Get<HpData>(hero).Hp = ownHp;
        std::vector<Entity> heroes;
        for (const auto& [hp, distance] : allies)
            heroes.push_back(AddAlly({10 + distance, 1, 0}, hp, 10000));
        EXPECT_EQ(UseForTarget(), expected < 0 ? hero : heroes[expected]) << what;
        // Allies left over from one case would be candidates in the next.
        for (Entity ally : heroes)
            all.Destroy(ally);
    }

    // Without Owner in the rules the hero can't fall back on himself, so the choice can really
    // come out empty.
    match.Get<AimConeData>(ability).TargetingRules = {EEntityRelations::TeamAlly};
    AddTarget({15, 1, 0});
    all.Add<HealingIgnoreTag>(AddAlly({15, 1, 2}, 10));
    EXPECT_EQ(UseForTarget(), Entity()) << "neither an enemy nor who can't be healed, nor himself";
    match.Step(2);
    EXPECT_EQ(match.Velocity(grenade), glm::vec3(10, 0, 0)) << "it is thrown ahead";
    EXPECT_FALSE(all.IsEnabled<ExplosionTimerDynamicData>(grenade));
}

TEST_F(HealingGrenades, FlyToTheirTarget) {
    Entity ally = AddAlly({14, 1, 6}, 50);
    Use();
    EXPECT_FALSE(all.IsEnabled<ExplosionTimerDynamicData>(grenade));
    float nearest = 100;
    for (int i = 0; i < 60; i++) {
        match.Step();
        // The smallest distance is kept, since the grenade may fly past between two looks at it.
        nearest = std::min(nearest, glm::distance(match.Position(grenade), match.Position(ally)));
        // The ally walks 0.05 a step, or 2.5 a second, against the grenade's 10, so it has to keep
        // correcting its course.
        match.Position(ally).z -= 0.05f;
    }
    EXPECT_LT(nearest, 1.1f) << "they touch";

    // When he throws one for himself, those that fly burn down, too.
    match.Get<HpData>(hero).Hp = 10;
    // The pool holds one grenade, so the one thrown at the ally is thrown again here, and its fuse
    // has to be switched on anew.
    Use();
    EXPECT_TRUE(all.IsEnabled<ExplosionTimerDynamicData>(grenade));
    EXPECT_EQ(match.Get<ExplosionTimerDynamicData>(grenade).Value, 0.05f);
    match.Step();
    EXPECT_NEAR(glm::distance(match.Position(grenade), {11, 1, 0}), 0, 0.01f);
    // The configured {0, 1, 2} is turned with the hero, who faces +x: 1 stays upwards and the 2
    // ahead becomes x.
    EXPECT_EQ(match.Get<PhysicsThrowData>(grenade).LinearVelocity.y, 1);
    EXPECT_NEAR(match.Get<PhysicsThrowData>(grenade).LinearVelocity.x, 2, 0.01f) << "as he is turned";
}
