// The first step of a match links what its configs have made: here entities as they leave them.
#include <gmock/gmock.h>

#include "engine/ecs/transform.h"
#include "engine/physics/body.h"
#include "simulation/abilities/switch_ability.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/consumables/cluster_grenade.h"
#include "simulation/consumables/homing_missile.h"
#include "simulation/consumables/wall.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/hazards/explosions.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/items.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// The fixture holds a world with the initialization systems and, in it, a player of Team2 with a
// hero. A test adds entities that name each other by network id, as configs leave them, and calls
// World.Step. The systems then turn ids into entity links, hand data on and remove the requests.
// Nothing is linked before that step, so OwnerOf can be used just after it.
struct FirstStep : testing::Test {
    LogLines Log;
    TestWorld World{"DataInitializationSystem",
                    "CharacterOwnershipInitializationSystem",
                    "AbilityOwnershipInitializationSystem",
                    "ConsumableRelationsInitializationSystem",
                    "WallConsumableInitSystem",
                    "GameplayTagInitializationSystem",
                    "ExplosionInitializationSystem",
                    "AbilityConsumablesInitializationSystem",
                    "ClusterGrenadeAbilityInitializationSystem",
                    "ExplodableMineAbilityInitializationSystem",
                    "HomingMissilesAbilityInitializationSystem",
                    "MissileAbilityInitializationSystem",
                    "MineFieldAbilityInitializationSystem",
                    "SwitchAbilityInitializationSystem",
                    "ExplosionTimerInitializationSystem",
                    "DynamicOwnerInitializationSystem",
                    "TeamsInitializationSystem",
                    "NetworkEntitiesInitializationSystem",
                    "CollisionFilterInitializationSystem",
                    "BreakableObjectInitializationSystem",
                    "ExplosiveBarrelsInitSystem",
                    "DetectionTriggerInitializationSystem",
                    "EntityNamesInitializationSystem"};
    // This is a reference into World, and the members below create entities through it while the
    // fixture is being built. World therefore has to stay declared above it, and Player and Hero
    // below it.
    EntityManager& All = World.Entities;
    Entity Scene = All.Create();
    Entity Player = Named("Player_7", All.Create(NetworkData{1}, PlayerData{}, TeamData{Team::Team2}));
    // The hero names its player by network id 1 and not by entity; finding the entity is left to
    // the step. Its level of 3 matters for the hit points of walls.
    Entity Hero = Named("Kestrel", All.Create(NetworkData{2}, SceneTag{Scene}, CharacterTag{},
                                              HeroImmutableData{.PlayerNetworkId = 1, .Level = 3}, HpData{}));
    // The player has id 1 and the hero 2, so the first entity that a helper adds gets 3. Ids must
    // stay unique, since the links are found by them.
    int LastId = 2;

    // The name is added as a request, and it can still change in the step: the hero asks for
    // Kestrel and ends as Player_7_Kestrel.
    Entity Named(const char* name, Entity entity) {
        All.Add(entity, EntityNameInitializationData{name});
        return entity;
    }
    // The ability belongs to the hero through the id 2. A test that wants a stranger's ability has
    // to change CharacterNetworkId before the step.
    template<class... Ts>
    Entity AddAbility(int id, Ts... components) {
        return All.Create(NetworkData{++LastId}, SceneTag{Scene},
                          AbilityImmutableData{.CharacterNetworkId = 2, .AbilityId = id}, components...);
    }
    // The parent can be an ability or another consumable, which is how a fragment comes to hang on
    // a grenade. It must have NetworkData, as the link is made by its id.
    template<class... Ts>
    Entity AddConsumable(Entity parent, Ts... components) {
        return All.Create(NetworkData{++LastId}, SceneTag{Scene},
                          ConsumableImmutableData{All.Get<NetworkData>(parent).Id}, components...);
    }
    Entity AddExplosion(Entity source) {
        return All.Create(NetworkData{++LastId}, ExplosionImmutableData{}, ExplosionDynamicData{},
                          ExplosionSourceInitializationData{All.Get<NetworkData>(source).Id});
    }
    Entity OwnerOf(Entity entity) { return All.Get<OwnerCharacterImmutableData>(entity).Entity; }
    std::string NameOf(Entity entity) { return All.Name(entity).ToString(); }
};

} // namespace

// A chain is followed over several links: the blast comes from a fragment, that from the first
// grenade, that from the ability and that from the hero. Owner and team must reach the far end in
// a single step, whatever the depth.
TEST_F(FirstStep, EverythingKnowsWhomItBelongsTo) {
    Entity gun = Named("Gun", AddAbility(10));
    Entity grenades = Named("Grenades", AddAbility(11, DependentConsumableDebugNameData{"Grenade"}));
    Entity first = AddConsumable(grenades);
    Entity fragment = AddConsumable(first);
    Entity second = AddConsumable(grenades);
    Entity blast = AddExplosion(fragment);
    // No entity has the id 999. Such a consumable gets the team Unknown and, as the last check
    // shows, causes no message.
    Entity orphan = All.Create(ConsumableImmutableData{999});
    // It has no owner and no id, just a Parent, so its team can come through the blast alone.
    Entity barrierChild = All.Create(Parent{blast});
    // A disabled ability must be linked like the others, so the gun still has to appear in the
    // hero's collection.
    All.SetDisabled(gun, true);
    World.Step();

    EXPECT_EQ(All.Get<OwnerPlayerEntityData>(Hero).Entity, Player);
    EXPECT_THAT(Items(All.Get<CharacterAbilitiesCollectionData>(Hero).Abilities), ElementsAre(gun, grenades));
    // A collection holds direct children: the fragment is listed under the first grenade and not
    // under the ability. An ability without consumables, like the gun, gets no collection at all.
    EXPECT_THAT(Items(All.Get<ConsumableEntitiesData>(grenades).Entities), ElementsAre(first, second));
    EXPECT_THAT(Items(All.Get<ConsumableEntitiesData>(first).Entities), ElementsAre(fragment));
    EXPECT_FALSE(All.Has<ConsumableEntitiesData>(gun));
    for (Entity entity : {gun, grenades, first, second, fragment, blast})
        EXPECT_EQ(OwnerOf(entity), Hero);
    EXPECT_EQ(All.Get<OwnerCharacterDynamicData>(fragment).Entity, Hero);
    EXPECT_EQ(All.Get<MasterEntityData>(fragment).Entity, first);
    EXPECT_EQ(All.Get<ExplosionEntityData>(fragment).Entity, blast);
    EXPECT_EQ(All.Get<ExplosionSourceEntityData>(blast).Entity, fragment);
    for (Entity entity : {Hero, gun, fragment, blast, barrierChild})
        EXPECT_EQ(All.Get<TeamData>(entity).Team, Team::Team2);
    EXPECT_EQ(All.Get<TeamData>(orphan).Team, Team::Unknown);
    EXPECT_EQ(NetworkDataUtils::TryGetNetworkEntity(All, 2), Hero);

    EXPECT_EQ(NameOf(Hero), "Player_7_Kestrel");
    EXPECT_EQ(NameOf(grenades), "Player_7_Grenades");
    // The name comes from the debug name stored on the ability and the place in its collection,
    // counted from zero, so the second grenade gets 1.
    EXPECT_EQ(NameOf(second), "Grenade_1");
    EXPECT_EQ(NameOf(All.Get<DynamicBufferLink>(Hero).LinkedEntity), "Player_7_Kestrel_dynamicBuffer");
    EXPECT_EQ(EntityUtils::GetDebugName(All, Hero), fmt::format("Player_7_Kestrel ({}:1)", Hero.Index));
    EXPECT_TRUE(HpDataUtils::GetDamageBuffer(All, All.Get<HpData>(Hero)).empty());
    EXPECT_FALSE(All.IsEnabled<TeleportationTag>(orphan));
    EXPECT_THAT(Log.Texts, IsEmpty());
}

// Two entities are each other's master, so following the links upwards would never end. The search
// has to notice this, report it and settle for the team Unknown. There are two messages for the
// two entities.
TEST_F(FirstStep, ACircleOfMastersHasNoTeam) {
    Entity a = All.Create();
    Entity b = All.Create(MasterEntityData{a});
    // The first entity gets its master afterwards, because the second did not exist when it was
    // created.
    All.Add(a, MasterEntityData{b});
    World.Step();
    EXPECT_EQ(All.Get<TeamData>(a).Team, Team::Unknown);
    ASSERT_THAT(Log.Texts, SizeIs(2));
    EXPECT_THAT(Log.Texts[0], testing::StartsWith("Cycle in parent/owner relationship. The "));
}

// An ability stores in containers what its consumables are to carry. The step copies the content
// to each consumable and removes the containers, so that the ability itself is never treated as a
// mine with a delay.
TEST_F(FirstStep, AbilitiesHandOnWhatTheirConsumablesNeed) {
    Entity ability = AddAbility(10, ComponentDataContainer<AutomaticExplodableActivationImmutableData>{{4}},
                                ComponentDataContainer<ExplosionDelayImmutableData>{{0.5f}},
                                ComponentDataContainer<TargetingRulesData>{{EEntityRelations::TeamEnemy}},
                                AbilityExplosionKnockdownData{2}, IgnoreOtherAbilityExplosives{},
                                ExplodableMineAbilityInitializationData{3, 1});
    Entity detector = All.Create(TargetingRulesData{}, Buffer<DetectionTriggerStimulus>());
    // The second mine has no detector, which must not keep it from receiving the rest.
    Entity mines[] = {AddConsumable(ability, DetectorEntityData{detector}), AddConsumable(ability)};
    Entity blast = AddExplosion(mines[0]);
    // This explosion comes straight from the ability and not from a mine. It gets the knockdown as
    // well, but has no mines to ignore.
    Entity ownBlast = AddExplosion(ability);
    // An ability without consumables has nobody to hand its container to, and the container must
    // be removed all the same.
    Entity bare = AddAbility(12, ComponentDataContainer<ExplosionDelayImmutableData>{{1}});
    World.Step();

    for (Entity mine : mines) {
        EXPECT_EQ(All.Get<AutomaticExplodableActivationImmutableData>(mine).Time, 4);
        EXPECT_EQ(All.Get<ExplosionDelayImmutableData>(mine).Time, 0.5f);
        EXPECT_EQ(All.Get<ExplodableMineImmutableData>(mine).DetectionRadius, 3);
        // The delay is known by now, but the timer stays off until something sets the mine off.
        EXPECT_FALSE(All.IsEnabled<ExplosionTimerDynamicData>(mine));
    }
    // The rules go on to the detector entity, which replaces the empty ones it was created with.
    // The detector is what has to tell enemies from allies.
    EXPECT_EQ(All.Get<TargetingRulesData>(detector).ValidTargets, EEntityRelations::TeamEnemy);
    EXPECT_FALSE(All.IsEnabled<DetectionTriggerActivationRequest>(detector));
    EXPECT_EQ(All.Get<KnockdownSourceData>(blast).Duration, 2);
    EXPECT_EQ(All.Get<KnockdownSourceData>(ownBlast).Duration, 2);
    // The blast of one mine spares both mines of the ability, its own source included, so one
    // explosion does not set off the others.
    EXPECT_THAT(Items(All.Get<ExplosionDynamicData>(blast).IgnoredEntities), ElementsAre(mines[0], mines[1]));
    EXPECT_THAT(Items(All.Get<ExplosionDynamicData>(ownBlast).IgnoredEntities), IsEmpty());
    EXPECT_FALSE(All.Has<ComponentDataContainer<ExplosionDelayImmutableData>>(ability));
    EXPECT_FALSE(All.Has<ComponentDataContainer<ExplosionDelayImmutableData>>(bare));
    EXPECT_FALSE(All.Has<AbilityExplosionKnockdownData>(ability));
}

// Missiles of one ability share a negative collision group made from the id of that ability, and
// the masks 4 and 9 stay as they were. The first ability is added after the player and the hero,
// so its id is 3 and its missiles get the group -3.
TEST_F(FirstStep, MissilesOfOneAbilityFlyThroughEachOther) {
    GameplayTagInitializationData homing{{EGameplayTag::HomingMissilesAbility}};
    Entity abilities[] = {
        AddAbility(10, homing, ComponentDataContainer<HomingMissileImmutableData>{{.MovementSpeed = 9}}),
        AddAbility(11, homing, MissileLaunchImmutableData{})};
    CollisionFilter filter{4, 9, 0};
    std::vector<Entity> missiles;
    // The first ability has two missiles and the second has one, so indices 0 and 1 share a group
    // and index 2 has another.
    for (Entity ability : {abilities[0], abilities[0], abilities[1]})
        missiles.push_back(AddConsumable(ability, PhysicsCollider(SphereShape{}, filter)));
    World.Step();
    auto filterOf = [&](int i) { return All.Get<PhysicsCollider>(missiles[i]).Filter; };
    EXPECT_FALSE(filterOf(0).Accepts(filterOf(1)));
    EXPECT_EQ(filterOf(0), (CollisionFilter{4, 9, -All.Get<NetworkData>(abilities[0]).Id}));
    EXPECT_NE(filterOf(0).GroupIndex, filterOf(2).GroupIndex);
    EXPECT_EQ(All.Get<HomingMissileImmutableData>(missiles[1]).MovementSpeed, 9);
    // Both abilities have the homing tag, but aim target data goes to the one that has launch
    // data.
    EXPECT_FALSE(All.Has<MissileAimTargetData>(abilities[0]));
    EXPECT_TRUE(All.Has<MissileAimTargetData>(abilities[1]));
}

// Fragmentation data moves from the ability to the grenade. An ability without grenades loses it
// too, but that is reported, because nobody would be left to use it.
TEST_F(FirstStep, GrenadesKnowTheirFragments) {
    Entity ability = AddAbility(10, ClusterGrenadeFragmentationData{.LaunchVelocity = 8},
                                ComponentDataContainer<ExplosionFromCharacterData>{{.Radius = 3}});
    Entity grenade = AddConsumable(ability);
    Entity empty = AddAbility(11, ClusterGrenadeFragmentationData{});
    World.Step();
    EXPECT_EQ(All.Get<ClusterGrenadeFragmentationData>(grenade).LaunchVelocity, 8);
    EXPECT_EQ(All.Get<ExplosionFromCharacterData>(grenade).Radius, 3);
    EXPECT_FALSE(All.Has<ClusterGrenadeFragmentationData>(ability));
    EXPECT_FALSE(All.Has<ClusterGrenadeFragmentationData>(empty));
    // The two spaces enclose an empty name, as the ability was never named.
    EXPECT_THAT(Log.Texts, ElementsAre("Entity  has cluster grenades data, but no consumables!"));
}

// The launch data is copied into the mine field data. Where that component exists already, its
// other fields must survive: the activation delay stays 1 for the first ability, while the second
// gets a new component with 0.
TEST_F(FirstStep, AMineFieldRemembersItsLaunch) {
    GameplayTagInitializationData field{{EGameplayTag::MineFieldAbility}};
    MissileLaunchImmutableData launch{{{.Delay = 2}}};
    Entity ability = AddAbility(10, field, launch, MineFieldAbilityData{.MissileActivationDelay = 1});
    Entity other = AddAbility(11, field, launch);
    World.Step();
    EXPECT_EQ(All.Get<MineFieldAbilityData>(ability).OriginlLaunchData.LaunchParams[0].Delay, 2);
    EXPECT_EQ(All.Get<MineFieldAbilityData>(ability).MissileActivationDelay, 1);
    EXPECT_EQ(All.Get<MineFieldAbilityData>(other).MissileActivationDelay, 0);
}

// Of three pairs one survives. {20, 22} fails because 22 is not an ability of this hero, and {20,
// 20} fails because it would switch to itself. Both are reported, which makes two messages.
TEST_F(FirstStep, ASwitchFindsAbilitiesOfItsOwnHero) {
    Entity rifle = AddAbility(21), laser = AddAbility(20);
    Entity foreign = AddAbility(22);
    // Ids begin at 1 here, so 0 stands for no hero.
    All.Get<AbilityImmutableData>(foreign).CharacterNetworkId = 0;
    Entity change = AddAbility(30, SwitchAbilityInitializationData{
                                       .SwitchDuration = 2, .AbilityIds = {{20, 21}, {20, 22}, {20, 20}}});
    World.Step();
    auto& data = All.Get<SwitchAbilityImmutableData>(change);
    ASSERT_THAT(Items(data.AbilityEntities), SizeIs(1));
    // The pair is written as {20, 21}, yet the rifle with the id 21 comes first. The rifle was
    // also added before the laser, so changing the order of creation above may change this result.
    EXPECT_EQ(data.AbilityEntities[0].FirstAbility, rifle);
    EXPECT_EQ(data.AbilityEntities[0].SecondAbility, laser);
    EXPECT_FALSE(All.Has<SwitchAbilityInitializationData>(change));
    EXPECT_THAT(Log.Texts, SizeIs(2));
}

// The hit points grow with the level of the hero: 100.25 + 0.75 * 3 = 102.5. A half is rounded to
// the even neighbour, so the wall gets 102, where the usual rounding up would give 103.
TEST_F(FirstStep, WallsHaveBodiesThatBelongToTheirHero) {
    Entity ability = AddAbility(10, WallAbilityImmutableData{100.25f, 0.75f});
    // This body is a template. The step makes a collider and a pusher from it and destroys it, so
    // a link to it must not be kept beyond the step.
    Entity body = All.Create(SceneTag{Scene}, PhysicsCollider(BoxShape{}));
    Entity wall = AddConsumable(ability, WallConsumableInitData{body}, WallConsumableImmutableData{});
    All.SetName(wall, "Wall");
    World.Step();
    auto& data = All.Get<WallConsumableImmutableData>(wall);
    EXPECT_EQ(All.Get<HpData>(wall).Hp, 102) << "half way it goes to the even one";
    EXPECT_EQ(All.Get<AffectionData>(data.PushColliderEntity).Affector, Hero);
    EXPECT_EQ(NameOf(data.PushColliderEntity), "Wall_WallCollider_Pusher");
    EXPECT_FALSE(All.IsEnabled<EnabledStateTag>(data.ColliderEntity));
    // The pusher has no hit points of its own, so it cannot be destroyed apart from the wall.
    EXPECT_FALSE(All.Has<HpData>(data.PushColliderEntity));
    EXPECT_FALSE(All.Exists(body)) << "only copies of it are needed";

    // A hit lands on the collider, but the hit points are on the wall. The damage must therefore
    // end up in the wall's buffer.
    HpDataUtils::AddDamage(All, data.ColliderEntity, {}, {}, Damage(5), ImpactSource::None);
    EXPECT_THAT(HpDataUtils::GetDamageBuffer(All, All.Get<HpData>(wall)), SizeIs(1)) << "the wall is hurt";
}

// The list mixes known tags with some that cannot be authored. A refused tag is reported and the
// ones after it are still handled, so three messages come in the order of the list. The entity is
// disabled to show that it is reached anyway.
TEST_F(FirstStep, TagsBecomeMarkers) {
    using enum EGameplayTag;
    Entity entity =
        All.Create(GameplayTagInitializationData{{SyncEnabledState, WeaponTarget, EGameplayTag::Team,
                                                  SyncTeam, EGameplayTag::None, EGameplayTag(77)}});
    All.SetDisabled(entity, true);
    World.Step();
    EXPECT_TRUE(All.Has<SyncEnabledStateTag>(entity));
    EXPECT_TRUE(All.IsEnabled<EnabledStateTag>(entity));
    EXPECT_TRUE(All.Has<WeaponTargetTag>(entity));
    // The marker is there although SyncTeam itself is among the refused tags.
    EXPECT_TRUE(All.IsEnabled<SyncTeamTag>(entity));
    EXPECT_FALSE(All.Has<GameplayTagInitializationData>(entity));
    // The value 77 has no name in the enumeration, so the message shows its number.
    EXPECT_THAT(Log.Texts,
                ElementsAre("Failed to add authoring for SyncTeam tag",
                            "Failed to add authoring for None tag", "Failed to add authoring for 77 tag"));
}

// A filter can be set where there is a collider. The ghost has none, which is reported, and its
// request is removed so that the message does not return at the next step.
TEST_F(FirstStep, BodiesGetTheirFilters) {
    CollisionFilter filter{1, 2, 3};
    Entity body = All.Create(PhysicsCollider(SphereShape{}), CollisionFilterInitializationData{filter});
    Entity ghost = All.Create(CollisionFilterInitializationData{filter});
    World.Step();
    EXPECT_EQ(All.Get<PhysicsCollider>(body).Filter, filter);
    EXPECT_FALSE(All.Has<CollisionFilterInitializationData>(ghost));
    EXPECT_THAT(Log.Texts, SizeIs(1));
}

TEST_F(FirstStep, BreakableObjectsBeginWhole) {
    // A piece starts with a velocity other than zero, so the test can tell a velocity that was
    // cleared from one that was never touched.
    auto piece = [&] {
        return All.Create(PhysicsVelocity{{1, 2, 3}}, PhysicsMass{}, AimTargetData{}, EnabledStateTag{});
    };
    Entity fixed = piece(), loose = piece();
    // The flag beside a piece says whether it is static. A static piece loses its velocity and its
    // aim target for good. A loose one keeps its mass, so that it can fall later, but begins at
    // rest and switched off.
    Entity whole = All.Create(BreakableObjectTag{}, Parent{Scene}, EnabledStateTag{},
                              Buffer<BreakableObjectBrokenPart>{{fixed, true}, {loose, false}});
    World.Step(2);
    EXPECT_FALSE(All.Has<PhysicsVelocity>(fixed));
    EXPECT_FALSE(All.Has<AimTargetData>(fixed));
    EXPECT_EQ(All.Get<PhysicsVelocity>(loose).Linear, glm::vec3(0));
    EXPECT_TRUE(All.Has<PhysicsMass>(loose));
    EXPECT_FALSE(All.IsEnabled<EnabledStateTag>(loose));
    EXPECT_TRUE(All.IsEnabled<EnabledStateTag>(whole));
    // The whole is taken off its parent, so from then on it stands on its own.
    EXPECT_FALSE(All.Has<Parent>(whole));
}

TEST_F(FirstStep, BarrelsStandTheSameWayInEveryMatch) {
    auto barrel = [&] {
        return All.Create(ExplosionBarrelImmutableData{.InitialResetTime = 3},
                          ExplosionBarrelDynamicData{.CanExplode = true}, LocalTransform{}, LocalToWorld{});
    };
    Entity barrels[] = {barrel(), barrel()};
    World.Step();
    // By the generator's rule, from its authored beginning.
    auto turn = [](std::uint32_t state) { return (std::bit_cast<float>(0x3F800000 | state >> 9) - 1) * 360; };
    // The top 23 bits of the state become the fraction of a float between 1 and 2; less 1 and
    // times 360 that is an angle from 0 up to, but not including, 360. The state is advanced after
    // use, so the first barrel takes its angle from the starting value itself.
    std::uint32_t state = 0xB11DDC17;
    // The barrels draw one number each, in the order of their creation. An additional draw or
    // another order in the system would turn the second barrel differently and fail here, which is
    // what keeps matches alike.
    for (Entity entity : barrels) {
        EXPECT_NEAR(Math::ToEuler(All.Get<LocalTransform>(entity).Rotation).y, turn(state), 0.01);
        // The barrel was created with CanExplode set, so the step has to clear it and start the
        // reset time of 3.
        EXPECT_FALSE(All.Get<ExplosionBarrelDynamicData>(entity).CanExplode);
        EXPECT_NEAR(All.Get<ExplosionBarrelDynamicData>(entity).ResetTime, 3, 0.05);
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
    }
}
