/*
 * Tests how the settings of launched abilities, written as JSON, become components. Most tests put
 * an authoring component into a ContentObject or hand it to a baking helper and then look at the
 * resulting entity; the wall is loaded from a template, and the sticky consumable is set up
 * through a command buffer. Besides plain copying they cover values that are derived, defaults for
 * what is left out, and settings so incomplete that a message is logged and the component isn't
 * made. The last test asks for the numbers shown to the player instead.
 */
#include <gmock/gmock.h>

#include "engine/ecs/transform.h"
#include "engine/physics/collider.h"
#include "engine/scenes/assets.h"
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/match_params.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/consumables/black_hole.h"
#include "simulation/consumables/cluster_grenade.h"
#include "simulation/consumables/healing_grenade.h"
#include "simulation/consumables/homing_missile.h"
#include "simulation/consumables/wall.h"
#include "simulation/framework/logic_config.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/physics/sticky.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/baked.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Nothing is baked here: the authoring component itself answers through
// IMatchAbilityParamProvider, from the hero's numbers and the ability's level.
std::pair<float, float> Shown(std::string_view name, const std::string& fields, int level) {
    ContentObject object{{name, fields}};
    return object.Object.Find<IMatchAbilityParamProvider>()->GetValue(HeroNumbers(0.5f), level);
}

} // namespace

TEST(LaunchedAbilityAuthoring, ClusterGrenades) {
    ContentObject grenade{{"ClusterGrenadeAbilityAuthoring", R"({
        "_clusterFragmentationSettings": {"PartsCount": 5, "StartOffsetFromExplosion": [3, 1], "LaunchDistance": 4},
        "_clusterFragmentExplosionParams": {"BaseDamageMultiplier": 0.25, "Radius": 2}})"}};
    EXPECT_EQ(grenade.Object.Find<ISubConsumablesDataProvider>()->ChildrenAmount(), 5);
    EntityManager entities;
    Entity ability = grenade.Bake(entities);
    // The launch speed is worked out from LaunchDistance as the square root of 2 * 9.81 * 4, about
    // 8.86.
    EXPECT_NEAR(entities.Get<ClusterGrenadeFragmentationData>(ability).LaunchVelocity, 8.86f, 0.01f);
    // The fragments' explosion is wrapped in a container, which keeps it apart from an
    // ExplosionFromCharacterData on the ability itself.
    auto& fragments = entities.Get<ComponentDataContainer<ExplosionFromCharacterData>>(ability).Data;
    EXPECT_EQ(fragments.Radius, 2);
    EXPECT_EQ(static_cast<int>(fragments.PerkModifier), 218);
    EXPECT_FALSE(entities.Has<ExplosionFromCharacterData>(ability)) << "that would be the grenades' own";
}

TEST(LaunchedAbilityAuthoring, HomingMissilesLookForTargetsOnlyWhenTheyMay) {
    using Container = ComponentDataContainer<HomingMissileImmutableData>;
    auto bake = [](bool canRetarget) {
        // The doubled braces come out of fmt::format as single ones, and a bool is written as true
        // or false, which is valid JSON.
        return BakedData<Container>("HomingMissileContainerAuthoring", fmt::format(R"({{
            "_movementSettings": {{"MaxMovementSpeed": 9, "AccelerationDegradationTime": 2}},
            "_retargetingSettings": {{"CanRetarget": {}, "NewTargetSeekRadius": 7}}}})",
                                                                                   canRetarget))
            .Data;
    };
    EXPECT_EQ(bake(true).NewTargetSeekRadius, 7);
    // The radius of 7 is dropped when retargeting is off, so a radius of 0 is how the missile's
    // data tell that it may not search.
    EXPECT_EQ(bake(false).NewTargetSeekRadius, 0);
    EXPECT_EQ(bake(true).TargetsCollisionFilter, (CollisionFilter{0, 0}));
    EXPECT_EQ(bake(true).MovementSpeed, 9);
    EXPECT_EQ(bake(true).AccelerationDegradationParams.Time, 2);
}

TEST(LaunchedAbilityAuthoring, ValuesAreMadeUsable) {
    auto grenade = BakedData<HealingGrenadeImmutableData>("HealingGrenadeImmutableDataAuthoring",
                                                          R"({"Direction": [0, 3, 4], "Force": 10})");
    // Only the direction's line counts, not its length: (0, 3, 4) has length 5, so it becomes (0,
    // 0.6, 0.8) and then, times the force of 10, (0, 6, 8).
    EXPECT_NEAR(glm::distance(grenade.LinearVelocity, glm::vec3(0, 6, 8)), 0, 0.001f);
    EXPECT_EQ(grenade.SelfTargetExplodeTime, 0.05f);
    // A missing direction has no length to divide by; the result has to be zero and not NaN.
    EXPECT_EQ(
        BakedData<HealingGrenadeImmutableData>("HealingGrenadeImmutableDataAuthoring", R"({"Force": 10})")
            .LinearVelocity,
        glm::vec3(0));
    auto mine = BakedData<ExplodableMineAbilityInitializationData>(
        "MineFieldAbilityAuthoring", R"({"_detectionRadius": 3, "_mineFlightTime": 2})");
    EXPECT_EQ(mine.DetectionRadius, 3);
    // The JSON doesn't give this time, so the mine is ready as soon as it sticks.
    EXPECT_EQ(mine.PostStickActivationTime, 0);
}

TEST(LaunchedAbilityAuthoring, WhatIsMissingIsToldAndNothingIsBaked) {
    LogLines log;
    EntityManager entities;
    EXPECT_FALSE(
        entities.Has<BlackholeImmutableData>(BakeComponent(entities, "BlackholeAbilityAuthoring", "{}")));
    EXPECT_FALSE(entities.Has<ConsumablePlacementAbilityData>(
        BakeComponent(entities, "PlaceConsumableAbilityAuthoring", "{}")));
    EXPECT_FALSE(entities.Has<HomingMissilesAbilityData>(
        BakeComponent(entities, "HomingMissilesAbilityAuthoring", "{}")));
    // The messages are compared in order, one for each of the three bakes above, so those have to
    // keep their sequence.
    EXPECT_THAT(log.Take(),
                ElementsAre(HasSubstr("CollisionFilterPreset"), HasSubstr("CollisionFilterPreset"),
                            HasSubstr("HomingMissileContainerAuthoring")));
}

TEST(LaunchedAbilityAuthoring, ExplosionsAreDelayedOnlyByATime) {
    // Zero and negative delays leave the container out altogether, so its presence alone means
    // that there is a delay to wait for.
    for (float delay : {0.0f, -1.0f, 0.5f}) {
        EntityManager entities;
        Entity ability =
            ContentObject{
                {"AbilityExplosionSettingsAuthoring",
                 R"({"_explosionSetings": {"Force": 3}, "IgnoreOtherAbilityConsumables": true})"},
                {"ExplosionDelayContainerAuthoring", fmt::format(R"({{"_explosionDelay": {}}})", delay)}}
                .Bake(entities);
        EXPECT_EQ(entities.Has<ComponentDataContainer<ExplosionDelayImmutableData>>(ability), delay > 0);
        // The JSON sets nothing but the force, so this is the default multiplier.
        EXPECT_EQ(entities.Get<ExplosionFromCharacterData>(ability).BaseDamageMultiplier, 1);
        EXPECT_EQ(static_cast<int>(entities.Get<ExplosionFromCharacterData>(ability).PerkModifier), 216);
        EXPECT_FALSE(entities.Has<LocalTransform>(ability)) << "an ability is nowhere";
    }
}

TEST(LaunchedAbilityAuthoring, AWallKnowsItsColliderEntity) {
    // The content root is shared by the whole program. It points to the test content just for this
    // load and is put back before anything is checked, so that later tests find their own.
    auto contentRoot = std::exchange(Assets::Root(), "tests/simulation/content");
    SceneObject& wall = *Assets::Load<SceneObject>("Templates/Wall");
    Assets::Root() = contentRoot;
    EntityManager entities;
    Baker baker(entities, entities.Create());
    baker.Bake(wall);
    // The collider is an entity of its own, and the wall's data have to refer to the one made in
    // the same bake.
    Entity collider = entities.Get<WallConsumableInitData>(baker.GetEntity(&wall)).ColliderEntity;
    EXPECT_EQ(entities.Name(collider), "Collider");
    EXPECT_TRUE(entities.Has<PhysicsCollider>(collider));
    EXPECT_EQ(entities.Get<WallConsumableImmutableData>(baker.GetEntity(&wall)).WallData.Size,
              glm::vec3(4, 3, 0.5f));
}

TEST(LaunchedAbilityAuthoring, StickyConsumablesWaitToStick) {
    EntityManager entities;
    CommandBuffer commands(entities);
    ContentObject mine{{"StickyConsumableAuthoring", "{}"}};
    Entity entity = entities.Create();
    mine.Object.Find<BaseLogicAuthoring>()->Init({entity, &commands, &entities, nullptr});
    // Init only records its changes in the command buffer; the components exist once it has been
    // played.
    commands.Play();
    EXPECT_EQ(entities.Get<StickOnImpact>(entity).CollisionFilter, CollisionFilter());
    EXPECT_TRUE(entities.Has<StickyData>(entity) && entities.Has<JointCreationRequestData>(entity));
    // Both components are there from the start but switched off, so sticking later means enabling
    // them rather than adding them.
    EXPECT_FALSE(entities.IsEnabled<StickyData>(entity) ||
                 entities.IsEnabled<JointCreationRequestData>(entity));
}

TEST(LaunchedAbilityAuthoring, TheLobbySeesWhatAbilitiesDo) {
    // A half goes to the even neighbour, as 2.5 goes to 2 where rounding up would give 3.
    EXPECT_EQ(Shown("AbilityExplosionSettingsAuthoring",
                    R"({"_explosionSetings": {"BaseDamageMultiplier": 0.25}})", 1),
              (std::pair(2.0f, 2.0f)))
        << "halves go to the even number";
    // The level counts in full, without taking off a first one: 300 + 2 * 20 = 340.
    EXPECT_EQ(Shown("WallAbilityAuthoring", R"({"_wallBaseHp": 300, "_wallHpPerLevel": 20})", 2),
              (std::pair(340.0f, 340.0f)));
}
