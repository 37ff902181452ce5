/*
 * Pins down results and edge cases of small gameplay helpers, from rounding and team rules to
 * possession, names, falls and buffs. Tests that need entities build their own EntityManager and
 * call the helpers directly. No systems run here, so a test sets by hand whatever a system would
 * change between two calls. Where failures are logged, LogLines collects the messages and Take is
 * compared with the expected ones, so the number and order of failing calls matter as much as the
 * return values.
 */
#include <gtest/gtest.h>

#include "simulation/basics/controls.h"
#include "simulation/basics/dynamic_buffer_utils.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/buffable_value.h"
#include "simulation/combat/invincibility.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/shared/hero_utils.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using EntityUtils::GetDebugName;
using Lines = std::vector<std::string>;

TEST(HeroUtils, LevelsAddWholeNumbers) {
    // The step is rounded before it is multiplied by the level: 90 * 0.05 = 4.5 becomes 4, and 90
    // + 3 * 4 = 102. Rounding only the sum of 103.5 would give 104.
    EXPECT_EQ(HeroUtils::GetFinalParameterValue(90, 0.05f, 3), 102); // 4.5 a level is 4
    EXPECT_EQ(HeroUtils::GetFinalParameterValue(100, 0.05f, 3), 115);
    // Halves go to the even neighbour, so 2.5 falls to 2 and -3.5 goes to -4.
    EXPECT_EQ(HeroUtils::GetRoundedValue(2.5f), 2);
    EXPECT_EQ(HeroUtils::GetRoundedValue(-3.5f), -4);
    // The input is 2^31, one more than an int can hold. The result stops at the limit, where a
    // plain cast would be undefined.
    EXPECT_EQ(HeroUtils::GetRoundedValue(2147483648.0f), INT_MAX);
    HeroImmutableData hero{.Level = 3, .BaseDamage = 90, .BaseDamagePerLevel = 0.05f};
    // At level 3 the base damage holds one rounded step, 90 + 4 = 94, while the total damage holds
    // three, 90 + 12 = 102.
    EXPECT_EQ(HeroUtils::GetBaseDamage(hero), 94);
    EXPECT_EQ(HeroUtils::GetTotalDamage(hero), 102);
}

TEST(Teams, RulesAcceptByRelation) {
    using enum EEntityRelations;
    struct Case {
        EEntityRelations Rules;
        Team Mine, Other;
        bool IsAccepted;
    };
    // An Unknown team counts as an enemy of Team1, yet two Unknown teams are not allies. Self and
    // Owner say nothing about teams, so a rule made of these two alone accepts nobody here, not
    // even a team mate.
    for (auto [rules, mine, other, accepted] : {Case{TeamEnemy, Team::Team1, Team::Team2, true},
                                                {TeamEnemy, Team::Team1, Team::Unknown, true},
                                                {TeamEnemy, Team::Team1, Team::Team1, false},
                                                {TeamAlly, Team::Team2, Team::Team2, true},
                                                {TeamAlly, Team::Unknown, Team::Unknown, false},
                                                {TeamUnknown, Team::Team1, Team::Unknown, true},
                                                {TeamUnknown | TeamAlly, Team::Team1, Team::Team2, false},
                                                {Self | Owner, Team::Team1, Team::Team1, false}}) {
        // The rules are printed as a number, since the cases share one line and a failure could
        // not be told apart otherwise.
        EXPECT_EQ(TeamTargetingUtils::ShouldTarget({rules}, mine, other), accepted) << int(rules);
    }
    // Owner and self have their own checks, which look for their own flag and are not misled by
    // the team flag beside it.
    EXPECT_TRUE(TeamTargetingUtils::ShouldTargetOwner({Owner | TeamAlly}));
    EXPECT_FALSE(TeamTargetingUtils::ShouldTargetSelf({Owner | TeamAlly}));
}

TEST(Ownership, MastersLeadToTheHero) {
    EntityManager entities;
    Entity hero = entities.Create(HeroImmutableData{}, TeamData{Team::Team2});
    Entity ability = entities.Create(MasterEntityData{hero});
    // The grenade leads to the hero in two steps, through the ability. It starts in Team1 while
    // the hero is in Team2, so that the later change of owner can be seen in its team.
    Entity grenade =
        entities.Create(MasterEntityData{ability}, TeamData{Team::Team1}, OwnerCharacterDynamicData{});
    auto heroOf = [&](Entity entity) {
        return DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(entities,
                                                                                                    entity);
    };
    EXPECT_EQ(heroOf(grenade), hero);
    // The search begins with the entity itself, so a hero is its own answer.
    EXPECT_EQ(heroOf(hero), hero);
    // An entity without masters ends the search with a null entity, not with an error.
    EXPECT_FALSE(heroOf(entities.Create()));
    // A change of dynamic owner does two things to the grenade: it takes over the new owner's team
    // and it records the owner in OwnerCharacterDynamicData.
    DynamicOwnershipUtils::ChangeDynamicOwner(entities, grenade, hero);
    EXPECT_EQ(TeamUtils::GetTeam(entities, grenade), Team::Team2);
    EXPECT_EQ(entities.Get<OwnerCharacterDynamicData>(grenade).Entity, hero);
    // The ability still names the hero as its master after this. The search must notice that the
    // hero is gone and give null instead of a dead handle.
    entities.Destroy(hero);
    EXPECT_FALSE(heroOf(grenade));
}

TEST(Controls, InputTurnsWithThePlayer) {
    // Negative angles and several full turns come back into a single turn: -90 + 360 = 270, and
    // 720 - 2 * 360 = 0.
    EXPECT_EQ(InputCommandUtils::NormalizeRotation(-90), 270);
    EXPECT_EQ(InputCommandUtils::NormalizeRotation(720), 0);
    // The input's second axis is the way forward, world Z. With the player turned by 90 degrees,
    // forward input (0, 1) becomes world X.
    glm::vec3 right = InputCommandUtils::GetInputDirection({{0, 1}, 90});
    EXPECT_NEAR(glm::distance(right, glm::vec3(1, 0, 0)), 0, 1e-6);
}

TEST(Controls, PlayerTakesOneFreeCharacter) {
    EntityManager entities;
    LogLines log;
    Entity player = entities.Create(NetworkData{5}, ControllableEntityData{});
    // Having no ControlledHeroData is what makes this character free; the next one already belongs
    // to the player with network id 7.
    Entity hero = entities.Create();
    Entity taken = entities.Create(ControlledHeroData{7, {}});
    EXPECT_FALSE(ControllableUtils::Posess(entities, player, {}));
    EXPECT_FALSE(ControllableUtils::Posess(entities, player, taken));
    EXPECT_TRUE(ControllableUtils::Posess(entities, player, hero));
    // Two reasons speak against this call: the player has a hero and the target has another
    // player. The log below names the player's own hero, so that check comes first.
    EXPECT_FALSE(ControllableUtils::Posess(entities, player, taken));
    std::string who = GetDebugName(entities, player) + " failed to posess ";
    std::string other = GetDebugName(entities, taken);
    // One line is expected for each refused call, in the order of the calls. The successful one in
    // between logs nothing.
    EXPECT_EQ(log.Take(),
              (Lines{who + GetDebugName(entities, {}) + ": something is NULL",
                     who + other + ": posessing entity already posessed by player with 7 network id",
                     who + other + ": payer already controls something else (" +
                         GetDebugName(entities, hero) + ")"}));
    // The hero got this component from the possession, with the network id of the player entity.
    EXPECT_EQ(entities.Get<ControlledHeroData>(hero).PlayerNetworkId, 5);

    entities.Get<ControlledHeroData>(hero).InputData = {{1, 1}, 30};
    // A reset clears the input but must keep the player's id, or the character would count as free
    // while the player still holds it.
    InputCommandUtils::ResetInput(entities, hero);
    EXPECT_EQ(entities.Get<ControlledHeroData>(hero).InputData.Movement, glm::vec2(0));
    EXPECT_EQ(entities.Get<ControlledHeroData>(hero).PlayerNetworkId, 5);

    // Release has to undo both sides of the link, the component on the hero and the reference held
    // by the player.
    ControllableUtils::ReleaseControls(entities, player);
    EXPECT_FALSE(entities.Has<ControlledHeroData>(hero));
    EXPECT_FALSE(entities.Get<ControllableEntityData>(player).Entity);
}

TEST(EntityNames, LogLinesSayWhoIsMeant) {
    EntityManager entities;
    Entity entity = entities.Create();
    entities.SetName(entity, "box");
    // Without name data the debug name is the entity's own name with its handle. The first entity
    // is 0:1, and the null entity further down is 0:0, so the second number tells them apart.
    EXPECT_EQ(GetDebugName(entities, entity), "box (0:1)");
    EXPECT_EQ(NameUtils::GetNameForEntity(entities, entity), "box");
    entities.Add(entity, EntityNameInitializationData{"crate"});
    // Name data goes before the plain entity name: the initialization name replaces "box", and
    // EntityNameData then replaces that as well. With EntityNameData the debug name no longer
    // shows the handle.
    EXPECT_EQ(NameUtils::GetNameForEntity(entities, entity), "crate");
    entities.Add(entity, EntityNameData{"crate 7"});
    EXPECT_EQ(GetDebugName(entities, entity), "crate 7");
    // Both functions accept a null entity and answer with a placeholder, so log messages can be
    // built without checking first.
    EXPECT_EQ(GetDebugName(entities, {}), "ENTITY_NOT_FOUND (0:0)");
    EXPECT_EQ(NameUtils::GetNameForEntity(entities, {}), "noname0");
}

TEST(EntityNames, LongTextsAreCutBetweenCharacters) {
    auto length64 = [](std::string_view text) {
        return std::string_view(EntityUtils::ConvertToString64Bytes(text)).size();
    };
    auto length128 = [](std::string_view text) {
        return std::string_view(EntityUtils::ConvertToString128Bytes(text)).size();
    };
    std::string ascii(63, 'x'), euros, smileys;
    for (int i = 0; i < 30; i++) {
        euros += "€";
        smileys += "😀"; // counts double
    }
    // Two limits are at work, one on UTF-16 units and one on bytes. 30 units still fit, but a text
    // of 31 is cut to 29, shorter than the longest that fits. The 128 byte version does the same
    // with 62 and 61.
    EXPECT_EQ(length64(ascii.substr(0, 30)), 30u);
    EXPECT_EQ(length64(ascii.substr(0, 31)), 29u);
    EXPECT_EQ(length128(ascii.substr(0, 62)), 62u);
    EXPECT_EQ(length128(ascii), 61u);
    // 30 euro signs pass the limit on units but need 90 bytes. 20 whole characters of 3 bytes
    // stay, since a 21st would end at byte 63.
    EXPECT_EQ(length64(euros), 60u);
    // 30 smileys are 60 units and are cut to 29. The last unit is half of a character and is
    // dropped, which leaves 14 whole ones of 4 bytes each.
    EXPECT_EQ(length64(smileys), 14 * 4u);
}

TEST(DynamicBuffers, OwnerHasOneEntityForThem) {
    EntityManager entities;
    Entity scene = entities.Create();
    Entity owner = entities.Create(SceneTag{scene});
    entities.SetName(owner, "Box");
    DynamicBufferLink link = DynamicBufferUtils::GetOrCreateDynamicBufferLink(entities, owner);
    EXPECT_EQ(std::string_view(entities.Name(link.LinkedEntity)), "Box_dynamicBuffer");
    // The linked entity takes over the owner's scene, so it belongs to the same scene as the
    // owner.
    EXPECT_EQ(entities.Get<SceneTag>(link.LinkedEntity).Scene, scene);
    // Counted after the first call, so that the check below proves two things: the second call
    // made no new entity, and the throwing call left none behind.
    std::size_t count = entities.All().size();
    EXPECT_EQ(DynamicBufferUtils::GetOrCreateDynamicBufferLink(entities, owner).LinkedEntity,
              link.LinkedEntity);
    // The scene entity has no SceneTag that could be handed on, and the call throws instead of
    // making an entity without one.
    EXPECT_THROW(DynamicBufferUtils::GetOrCreateDynamicBufferLink(entities, scene), std::out_of_range);
    EXPECT_EQ(entities.All().size(), count);
    entities.SetName(owner, "Crate");
    // The linked entity's name is built from the owner's name, so after a renaming it is built
    // again by this call.
    DynamicBufferUtils::ActualizeDynamicBufferName(entities, owner);
    EXPECT_EQ(std::string_view(entities.Name(link.LinkedEntity)), "Crate_dynamicBuffer");
    EXPECT_FALSE(DynamicBufferLink().IsLinked());
}

TEST(MatchEntities, AreFoundByTheirIds) {
    EntityManager entities;
    LogLines log;
    // With no cache yet, the lookup logs an error and gives null. This is the first of the
    // expected lines.
    EXPECT_FALSE(NetworkDataUtils::TryGetNetworkEntity(entities, 3));
    Entity a = entities.Create(NetworkData{3});
    // Both entities have id 3 on purpose. The one that stands later in the list wins, without a
    // message.
    Entity b = entities.Create(NetworkData{3});
    Entity nobody = entities.Create();
    // Caching again over an existing cache is allowed. The entity without NetworkData is reported
    // in each round and does not keep the others out.
    for (int match = 0; match < 2; match++)
        NetworkDataUtils::CacheNetworkEntities(entities, {a, b, nobody});
    EXPECT_EQ(NetworkDataUtils::TryGetNetworkEntity(entities, 3), b);
    // An unknown id in an existing cache gives null in silence; just the missing cache is worth a
    // log line.
    EXPECT_FALSE(NetworkDataUtils::TryGetNetworkEntity(entities, 4));
    NetworkDataUtils::WipeCache(entities);
    // Wiping a cache that is already gone does nothing and logs nothing.
    NetworkDataUtils::WipeCache(entities);
    EXPECT_FALSE(NetworkDataUtils::TryGetNetworkEntity(entities, 3));
    std::string missing = "Failed to get cached network entity: cache doesn't exist";
    std::string idless = "Network entities caching error: entity " + GetDebugName(entities, nobody) +
                         " has no Quarvel.Gameplay.Core.Logic.NetworkData";
    EXPECT_EQ(log.Take(), (Lines{missing, idless, idless, missing}));
    EXPECT_EQ(NetworkDataUtils::TryGetNetworkId(entities, a), 3);
    EXPECT_EQ(NetworkDataUtils::TryGetNetworkId(entities, {}), 0);

    EXPECT_FALSE(EnvironmentUtils::GetEnvironmentEntity(entities));
    Entity level = entities.Create(EnvironmentData{}, SceneObjectLinkedData{8});
    // The level has to be found even while it is disabled, both as the environment and by its link
    // id.
    entities.SetDisabled(level, true);
    EXPECT_EQ(EnvironmentUtils::GetEnvironmentEntity(entities), level);
    EXPECT_EQ(SceneObjectUtils::GetLinkEntity(entities, 8), level);
    EXPECT_FALSE(SceneObjectUtils::GetLinkEntity(entities, 9));
}

TEST(BodyState, TimedFallsDontProlongEachOther) {
    EntityManager entities;
    Entity hero = entities.Create(BodyStateData{});
    // These references look straight into the hero's component, so they show what each call below
    // changed.
    auto& state = entities.Get<BodyStateData>(hero);
    auto& next = state.AutomaticSwitchSettings;
    // A hero who is not lying down has nothing to stand up from.
    EXPECT_FALSE(BodyStateUtils::TryStandUp(entities, hero, true));
    EXPECT_TRUE(BodyStateUtils::TryFall(entities, hero, 3));
    EXPECT_EQ(state.TargetState, EBodyState::Ragdoll);
    // A timed fall sets two things at once: the ragdoll as target, and the return to Default once
    // 3 seconds have passed.
    EXPECT_EQ(next.NewState, EBodyState::Default);
    EXPECT_EQ(next.Timer, 3);
    // This stands in for the system that carries out the switch. From here on the hero really
    // lies.
    state.CurrentState = EBodyState::Ragdoll;
    // A second timed fall is refused while the first one runs, so its 5 seconds neither replace
    // nor extend the 3.
    EXPECT_FALSE(BodyStateUtils::TryFall(entities, hero, 5));
    EXPECT_EQ(next.Timer, 3);
    // Zero, negative, greatest and infinite durations all mean a fall without end. Such a fall is
    // accepted even on a lying hero, and it clears the automatic switch, so that nothing makes him
    // get up by himself.
    for (float endless : {0.0f, -1.0f, FLT_MAX, INFINITY}) {
        EXPECT_TRUE(BodyStateUtils::TryFall(entities, hero, endless));
        EXPECT_EQ(next.NewState, EBodyState::None);
    }
    EXPECT_TRUE(BodyStateUtils::TryStandUp(entities, hero, false));
    EXPECT_EQ(state.TargetState, EBodyState::Default);
    EXPECT_FALSE(state.SwitchSeamlessly);

    // NoFall refuses ordinary falls, and the last argument of TryFall overrides it. Even then an
    // entity without BodyStateData cannot fall.
    entities.Add(hero, InvincibilityData{.NoFall = true});
    EXPECT_FALSE(BodyStateUtils::TryFall(entities, hero, 0));
    EXPECT_TRUE(BodyStateUtils::TryFall(entities, hero, 0, true));
    EXPECT_FALSE(BodyStateUtils::TryFall(entities, entities.Create(), 0, true));
}

TEST(BuffableValue, BuffsAddUpAndEnd) {
    EntityManager entities;
    LogLines log;
    Entity a = entities.Create(), b = entities.Create(), player = entities.Create();
    BuffableValue value(5);
    value.SetBuffedPlayer(player);
    value.AddBuff(0.2f, 1, a);
    value.AddBuff(-0.5f, 10, b);
    // Buffs are added up before they are applied: 5 * (1 + 0.2 - 0.5) = 3.5.
    EXPECT_FLOAT_EQ(value.Value(), 3.5f);
    // A second buff from the same source keeps the old strength of 0.2 but takes the new duration
    // of 2. That is why it is still there after 1.5 seconds and gone after 0.5 more.
    value.AddBuff(0.9f, 2, a);
    EXPECT_FLOAT_EQ(value.Value(), 3.5f);
    // Running buffs apply to the new base at once: 10 * 0.7 = 7.
    value.SetBaseValue(10);
    EXPECT_FLOAT_EQ(value.Value(), 7);
    value.Tick(1.5f, {});
    EXPECT_FLOAT_EQ(value.Value(), 7);
    value.Tick(0.5f, {});
    // Only the buff of -0.5 is left now, so the value is 10 * 0.5 = 5.
    EXPECT_FLOAT_EQ(value.Value(), 5);
    // The list holds the buffed player, not the giver of a buff. His death ends all buffs,
    // although the one from b had 8 seconds left.
    std::array dead{player};
    value.Tick(0, dead);
    EXPECT_FLOAT_EQ(value.Value(), 10);

    for (int i = 0; i < 32; i++)
        value.AddBuff(0.1f, 1, entities.Create());
    // There is room for 31 buffs: 10 * (1 + 31 * 0.1) = 41. The 32nd is dropped and leaves the
    // single log line.
    EXPECT_NEAR(value.Value(), 41, 1e-4);
    EXPECT_EQ(log.Take().size(), 1u);

    // One call changes both directions: 4 and 2 become 6 and 3, together 9. Removing by source
    // brings back 4 and 2.
    BuffableSpeedData speed{BuffableValue(4), BuffableValue(2)};
    speed.AddBuff(0.5f, 1, a);
    EXPECT_EQ(speed.ForwardValue.Value() + speed.BackwardValue.Value(), 9);
    speed.RemoveBuff(a);
    EXPECT_EQ(speed.ForwardValue.Value() + speed.BackwardValue.Value(), 6);
}

TEST(CharacterMovement, BlocksAreNeverShortened) {
    EntityManager entities;
    Entity hero = entities.Create(CharacterMovementImmutableData{}, CharacterMovementDynamicData{});
    CharacterMovementAspect free(entities, hero);
    // This hero has no MovementBlockData, so the call has nothing to write to and must pass
    // without effect.
    free.BlockMovement(1);
    EXPECT_FALSE(free.IsMovementBlocked());
    free.UngroundByForce(1);
    free.UngroundByForce(0.5f);
    // The longer time wins: 0.5 after 1 leaves 1, just as a block of 1 after 2 leaves 2 below.
    EXPECT_EQ(free.State.UngroundedByForceTimer, 1);
    entities.Add(hero, MovementBlockData{});
    CharacterMovementAspect character(entities, hero);
    character.BlockMovement(2);
    character.BlockMovement(1);
    EXPECT_EQ(entities.Get<MovementBlockData>(hero).Timer, 2);
    EXPECT_TRUE(character.IsMovementBlocked());
}
