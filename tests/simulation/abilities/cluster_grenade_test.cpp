/*
 * Tests how a grenade that explodes throws its fragments: where they start, how fast they fly,
 * whose damage they carry and when they go off. The fixture loads one grenade and gives it a hero
 * as owner, AddFragments hands that grenade a pool of its own, and Explode plays a short explosion
 * whose source is the grenade. The tests then step on and read the fragments' components.
 * AddFragments has to come before Explode, or the grenade has nothing to throw.
 */
#include "simulation/consumables/cluster_grenade.h"
#include "simulation/hazards/explosions.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

class ClusterGrenades : public LaunchTest {
protected:
    Entity grenade;

    ClusterGrenades()
        : LaunchTest({"ExplosionSystem", "ClusterGrenadeAbilitySystem", "PhysicsThrowSystem",
                      "ExplosionTimerSystem"}) {
        grenade = Load({}, 1)[0];
        all.Add(grenade, OwnerCharacterImmutableData{hero});
        match.Get<OwnerCharacterDynamicData>(grenade).Entity = hero;
        // An offset of {2, 1} means 2 outwards and 1 up. LaunchDirection is added to the outward
        // direction and the sum is scaled without being normalised: a fragment leaving along +z
        // gets ((0, 0, 1) + (0, 1, 0)) * 5 = (0, 5, 5).
        all.Add(grenade, ClusterGrenadeFragmentationData{.StartOffsetFromExplosion = {2, 1},
                                                         .LaunchDirection = {0, 1, 0},
                                                         .LaunchVelocity = 5,
                                                         .ExplosionDelay = 0.1f});
        all.Add(grenade, ExplosionFromCharacterData{.BaseDamageMultiplier = 3, .Radius = 2});
        all.Add(grenade, PostExplosionImmutableData{PostExplosionBehaviour::Cluster});
        all.Add(grenade, PostExplosionClusterActiveData{});
        // No test switches this on by hand, so it takes the explosion to set off the scattering.
        all.SetEnabled<PostExplosionClusterActiveData>(grenade, false);
    }

    std::vector<Entity> AddFragments(int count) {
        std::vector<Entity> fragments = Load({}, count);
        for (Entity fragment : fragments) {
            all.Add(fragment, ExplosionEntityData{all.Create(ExplosionDynamicData{})});
            all.Add(fragment, ExplosionTimerDynamicData{});
            all.SetEnabled<ExplosionTimerDynamicData>(fragment, false);
        }
        // The grenade gets a copy of the ability's pool, so this has to follow Load, which fills
        // that pool with the fragments.
        all.Add(grenade, match.Get<ConsumableEntitiesData>(ability));
        return fragments;
    }
    void Explode(glm::vec3 place) {
        match.Position(grenade) = place;
        // The trigger is set from the start and the entity is destroyed after a single step, so
        // one call stands for one explosion.
        Entity explosion =
            all.Create(LocalTransform{}, LocalToWorld{}, ExplosionDynamicData{}, ExplosionImmutableData{},
                       ExplosionTargetSelectionImmutableData{}, ExplosionActivationData{true, place},
                       ExplosionSourceEntityData{grenade});
        match.Step();
        all.Destroy(explosion);
    }
};

} // namespace

TEST_F(ClusterGrenades, ThrowTheirFragmentsInARing) {
    std::vector<Entity> fragments = AddFragments(4);
    for (Entity fragment : fragments)
        match.Velocity(fragment) = {0, 0, 50}; // from their last flight
    Explode({40, 5, 0});
    match.Step();
    // Four fragments are a quarter turn apart, beginning at +z and going on towards +x.
    const glm::vec3 directions[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
    for (int i = 0; i < 4; i++) {
        Entity fragment = fragments[i];
        glm::vec3 start = glm::vec3(40, 6, 0) + directions[i] * 2.0f;
        EXPECT_NEAR(glm::distance(match.Position(fragment), start), 0, 0.01f) << i;
        glm::vec3 velocity = (directions[i] + Math::Up) * 5.0f;
        EXPECT_NEAR(glm::distance(match.Velocity(fragment), velocity), 0, 0.01f) << i;
        EXPECT_EQ(match.Get<ConsumableDynamicData>(fragment).CurrentState, EConsumableState::Active);
        EXPECT_EQ(match.Get<OwnerCharacterDynamicData>(fragment).Entity, hero);
        EXPECT_EQ(match.Get<TeamData>(fragment).Team, Team::Team1);
        auto& explosion = match.Get<ExplosionDynamicData>(match.Get<ExplosionEntityData>(fragment).Entity);
        EXPECT_EQ(explosion.Params.DamageValue.Value(), 30) << "three times his own";
        EXPECT_FALSE(all.Has<ExplodableTriggerRequest>(fragment));
    }
    // Five steps of 0.02 s make up the delay of 0.1 s, on top of the step already taken.
    match.Step(5);
    for (Entity fragment : fragments) {
        EXPECT_TRUE(all.Has<ExplodableTriggerRequest>(fragment)) << "its fuse has burnt down";
        EXPECT_GT(glm::length(match.Velocity(fragment)), 6) << "it is thrown once only";
    }
}

TEST_F(ClusterGrenades, OfNobodyKeepTheStrengthOfTheirFragments) {
    Entity fragment = AddFragments(1)[0];
    // With no owner there is no damage to multiply by 3, so the fragment keeps the value it was
    // created with.
    match.Get<OwnerCharacterImmutableData>(grenade).Entity = {};
    match.Get<ClusterGrenadeFragmentationData>(grenade).ExplosionDelay = 0;
    Explode({40, 5, 0});
    match.Step(10);
    EXPECT_GT(match.Position(fragment).y, 6);
    EXPECT_FALSE(all.IsEnabled<ExplosionTimerDynamicData>(fragment)) << "it has no fuse";
    EXPECT_EQ(match.Get<ExplosionDynamicData>(match.Get<ExplosionEntityData>(fragment).Entity)
                  .Params.DamageValue.Value(),
              0);
}

TEST_F(ClusterGrenades, WithoutFragmentsAreTold) {
    LogLines log;
    all.SetName(grenade, "Grenade");
    Explode({40, 5, 0});
    match.Step();
    // ElementsAre with one matcher also demands that the message comes once, although two steps
    // have passed.
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr(
                                "Failed to activate cluster parts at Grenade: no cluster parts found")));
}
