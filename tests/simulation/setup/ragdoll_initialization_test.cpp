/*
 * Checks how RagdollInitializationSystem joins a spawned ragdoll to the hero whose network id it
 * carries. The fixture builds a disabled root with a linked group and a list of parts; each test
 * marks main parts or targets first and then makes one step. With a main part, that part takes
 * over the role of the root, and the spawned root goes away. The tests then look at the links
 * between hero, root and parts, and at which parts can be aimed at.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/basics/ownership.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health_data.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// A hero with the network id 5 and its ragdoll of three parts, as it is spawned.
struct RagdollInitialization : testing::Test {
    TestWorld world{"RagdollInitializationSystem"};
    EntityManager& entities = world.Entities;
    Entity hero = entities.Create(NetworkData{5});
    std::array<Entity, 3> parts{entities.Create(), entities.Create(), entities.Create()};
    Entity prop = entities.Create(); ///< belongs to the template without being a part
    // Has to stay the last member, since Spawn uses the hero's world, the parts and the prop, and
    // members are initialized in the order they are declared.
    Entity root = Spawn(5);

    // Makes another root for the same three parts. The linked group holds the root, the prop and
    // the parts, while the child list holds only the parts, which is how the system can tell the
    // prop from them.
    Entity Spawn(int heroId) {
        Entity spawned = entities.Create(NetworkData{9}, LinkToTargetData{heroId}, SyncEnabledStateTag{},
                                         RagdollInitializationData{heroId, 0.5f});
        Buffer<LinkedEntity> group{{spawned}, {prop}};
        RagdollChildEntityData list;
        for (Entity part : parts) {
            group.push_back({part});
            list.push_back({.Entity = part, .AttachedTo = parts[0]});
        }
        entities.Add(spawned, group);
        entities.Add(spawned, list);
        entities.SetDisabled(spawned, true);
        return spawned;
    }
    BodyPartData& Part(int index) { return entities.Get<RagdollChildEntityData>(root)[index]; }
    // Tells for each part whether it can be aimed at. On the way it checks that a part has either
    // AimIgnoreTag or WeaponTargetTag, never both or neither, and that AbilityTargetTag goes with
    // the latter.
    std::vector<bool> Targets() {
        std::vector<bool> targets;
        for (Entity part : parts) {
            EXPECT_NE(entities.Has<AimIgnoreTag>(part), entities.Has<WeaponTargetTag>(part));
            EXPECT_EQ(entities.Has<AbilityTargetTag>(part), entities.Has<WeaponTargetTag>(part));
            targets.push_back(entities.Has<WeaponTargetTag>(part));
        }
        return targets;
    }
};

} // namespace

TEST_F(RagdollInitialization, LastMainPartBecomesTheRoot) {
    // Two parts are marked, and the later one in the list wins.
    Part(0).IsMainPart = Part(1).IsMainPart = true;
    entities.Add(hero, Buffer<VelocityDependentEntity>{{prop}});
    world.Step();
    Entity main = parts[1];
    EXPECT_EQ(entities.Get<RagdollEntityData>(hero).Entity, main);
    EXPECT_EQ(entities.Get<RagdollImmutableData>(main).MainPart, main);
    EXPECT_EQ(entities.Get<RagdollImmutableData>(main).ExplosionIncrementalMultiplier, 0.5f);
    EXPECT_EQ(entities.Get<MasterEntityData>(main).Entity, hero);
    // The link to hero 5 and the child list move from the old root to the main part.
    EXPECT_EQ(entities.Get<LinkToTargetData>(main).NetworkId, 5);
    EXPECT_EQ(entities.Get<RagdollChildEntityData>(main).size(), 3u);
    EXPECT_TRUE(entities.Has<SyncEnabledStateTag>(main) && entities.Has<SyncPositionTag>(main) &&
                entities.Has<SyncRotationTag>(main));
    EXPECT_TRUE(entities.Has<Buffer<VelocityChangeData>>(hero));
    // The prop entered above and three new entries, so an existing buffer is extended and not
    // replaced.
    EXPECT_EQ(entities.Get<Buffer<VelocityDependentEntity>>(hero).size(), 4u);
    // The root and the prop are destroyed, but the parts survive although they were in the same
    // linked group.
    EXPECT_FALSE(entities.Exists(root));
    EXPECT_FALSE(entities.Exists(prop));
    for (Entity part : parts) {
        ASSERT_TRUE(entities.Exists(part));
        // Each part gets the network id 9 of the spawned root, not the hero's 5.
        EXPECT_EQ(entities.Get<NetworkData>(part).Id, 9);
        EXPECT_EQ(entities.Get<RagdollPartData>(part).Root, main);
        EXPECT_EQ(entities.Get<RagdollPartData>(part).AttachedTo, parts[0]);
        EXPECT_EQ(entities.Get<HpData>(part).DependentEntity.Entity, hero);
        EXPECT_EQ(entities.Get<MasterHpData>(part).MasterHpEntity, hero);
        EXPECT_FALSE(entities.IsEnabled<EnabledStateTag>(part));
    }
    // Without an authored target only the main part can be aimed at.
    EXPECT_THAT(Targets(), ElementsAre(false, true, false));
}

TEST_F(RagdollInitialization, AuthoredTargetIsAimedAtInsteadOfTheMainPart) {
    Part(0).IsMainPart = true;
    // One part with AimTargetData is enough to take the main part out of aiming.
    entities.Add(parts[2], AimTargetData{});
    world.Step();
    EXPECT_THAT(Targets(), ElementsAre(false, false, true));
}

TEST_F(RagdollInitialization, WithoutAMainPartTheSpawnedRootStays) {
    LogLines log;
    world.Step();
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("has no main part assigned!")));
    // The step still finishes the ragdoll: the spawned root is kept, and with no main part to
    // prefer, all parts become targets.
    EXPECT_EQ(entities.Get<RagdollEntityData>(hero).Entity, root);
    EXPECT_EQ(entities.Get<RagdollPartData>(parts[0]).Root, root);
    EXPECT_THAT(Targets(), ElementsAre(true, true, true));
}

TEST_F(RagdollInitialization, RagdollOfNobodyIsReportedAndTheOthersWork) {
    Part(0).IsMainPart = true;
    // Shares the parts with the first ragdoll, but no entity has the network id 77.
    Entity lost = Spawn(77);
    LogLines log;
    world.Step();
    EXPECT_THAT(log.Take(),
                ElementsAre("Failed to initialize ragdoll: no owner entity with 77 network id found"));
    // The request is removed even though it failed, and nothing else was set up on that root.
    EXPECT_FALSE(entities.Has<RagdollInitializationData>(lost));
    EXPECT_FALSE(entities.Has<RagdollImmutableData>(lost));
    EXPECT_EQ(entities.Get<RagdollEntityData>(hero).Entity, parts[0]);
}
