/*
 * Checks how abilities are allowed, used, recharged, blocked and logged, by running the named
 * systems step by step on a small match. The fixture holds one hero and a clock that stands still;
 * tests put components on ability entities, let Use write a request and run one step, and read the
 * components back. A step is 0.02 s, and Use costs one, which the step counts in the tests allow
 * for. References to components are kept across steps and across adding and removing tags, so
 * components must stay where they are.
 */
#include <gmock/gmock.h>

#include "foundation/contracts/logic_handler.h"
#include "simulation/abilities/ability_execution.h"
#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/actions_block.h"
#include "simulation/shared/match_entities.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using enum EAbilityUsagePhase;

namespace {

// Time stands still at 10000 ms, so a synced end time shows what remains: 11000 means one second.
struct Clock : ILogicTeleport {
    void Teleportation(int) override {}
    int CurrentTime() const override { return 10000; }
};

class Abilities : public testing::Test {
protected:
    Abilities() {
        dynamic_cast<ITeleportHandlerSystem&>(*match.FindSystem("AbilityUpdateStateSystem")).Init(&clock);
    }

    // Declared before match and so destroyed after it, as a system of the match is given its
    // address.
    Clock clock;
    SmallMatch match{"ActiveTimerSystem",
                     "DelayedActivationSystem",
                     "AutomaticAbilityUseSystem",
                     "ActualizeCharacterAbilitiesSystem",
                     "ActionsBlockSystem",
                     "AbilityUpdateStateSystem",
                     "AbilityUsageCharacterMarkerSystem",
                     "LogAbilityExecuteSystem",
                     "AbilityUsageCleanupSystem"};
    EntityManager& entities = match.Entities;
    // Set up while _lastId, declared further down, has no value yet: AddHero must not use it.
    Entity hero = AddHero();

    Entity AddHero() {
        Entity hero = match.AddPlayerWithHero(Team::Team1);
        entities.Add(hero, ActionsBlockData{});
        entities.Add(hero, UltimateDamageAccumulationData{});
        return hero;
    }
    /// In play and ready.
    template<class... Ts>
    Entity AddAbility(AbilityImmutableData data = {}, Ts... components) {
        return entities.Create(NetworkData{++_lastId}, data, OwnerCharacterImmutableData{hero},
                               ActiveAbilityData{}, AbilityUsageRestrictionData{}, AbilityCooldownData{},
                               SyncAbilityData{}, std::move(components)...);
    }
    /// As the ability's own system does in the step of the request.
    void Use(Entity ability, EAbilityUsagePhase phase = Start, bool isManual = true) {
        // AbilityUsageCleanupSystem takes the request away in the same step, so tests look at its
        // effects.
        entities.Add(ability, AbilityUseRequest{isManual, phase});
        match.Step();
    }
    template<class T>
    T& Get(Entity entity) {
        return entities.Get<T>(entity);
    }
    AbilityState State(Entity ability) { return Get<SyncAbilityData>(ability).LastSyncedState; }

private:
    int _lastId = 100;
};

} // namespace

TEST_F(Abilities, SayWhyTheyCantBeUsed) {
    LogLines log;
    Entity ability = AddAbility({}, StackDynamicData{0}), other = AddAbility();
    entities.SetName(ability, "Jump");
    entities.SetName(other, "Wall");
    std::string jump = EntityUtils::GetDebugName(entities, ability);
    // Without the third argument the check must stay silent; with it the reason is logged, and
    // at(0) throws if nothing was written.
    auto reason = [&] {
        EXPECT_FALSE(AbilityUtils::CanAbilityBeUsed(entities, ability));
        EXPECT_THAT(log.Take(), IsEmpty());
        EXPECT_FALSE(AbilityUtils::CanAbilityBeUsed(entities, ability, true));
        return log.Take().at(0);
    };
    // From the last reason to the first: each hides those that were there before.
    Get<StackDynamicData>(ability).CurrentStackCount = 1;
    EXPECT_TRUE(AbilityUtils::CanAbilityBeUsed(entities, ability, true));
    // The check asks in the order in play, restriction, cooldown, stacks, death, body state,
    // block. The test goes through it backwards and leaves the older reasons in place.
    ActionUtils::BlockActionsUsage(Get<ActionsBlockData>(hero), other, {0, 1, 0});
    EXPECT_EQ(reason(), "Can't activate " + jump + " ability: blocked by other ability " +
                            EntityUtils::GetDebugName(entities, other));
    Get<BodyStateData>(hero).CurrentState = EBodyState::Ragdoll;
    EXPECT_EQ(reason(), "Can't activate " + jump + " ability: owner character state is Ragdoll");
    match.Hp(hero).Hp = 0;
    EXPECT_EQ(reason(), "Can't activate " + jump + " ability: owner character is dead");
    Get<StackDynamicData>(ability).CurrentStackCount = 0;
    EXPECT_EQ(reason(), "Can't activate " + jump + " ability: available stacks is 0");
    Get<AbilityCooldownData>(ability).IsActive = true;
    EXPECT_EQ(reason(), "Can't activate " + jump + " ability : cooldown is active");
    Get<AbilityUsageRestrictionData>(ability).NoValidTargets = true;
    EXPECT_EQ(reason(), "Can't activate " + jump + " ability: activation is restricted");
    entities.Remove<ActiveAbilityData>(ability);
    EXPECT_EQ(reason(),
              "Can't activate " + jump + " ability: no Quarvel.Gameplay.Core.Logic.ActiveAbilityData");
    // Without an owner the hero's state doesn't count: he is dead and in ragdoll by now.
    entities.Remove<OwnerCharacterImmutableData>(other);
    EXPECT_TRUE(AbilityUtils::CanAbilityBeUsed(entities, other));
}

TEST_F(Abilities, StacksRechargeOneAfterTheOther) {
    Entity ability = AddAbility({}, StackImmutableData{3, 1}, StackDynamicData{3});
    auto& stacks = Get<StackDynamicData>(ability);
    auto& sync = Get<SyncAbilityData>(ability);
    Use(ability);
    EXPECT_EQ(stacks.CurrentStackCount, 2);
    EXPECT_EQ(sync.LastSyncedStackAmount, 2);
    EXPECT_EQ(sync.StackCooldownEndTime, 11000);
    // With the step in Use this makes 25 steps, or 0.5 s. The second use takes a stack but doesn't
    // restart the recharge, so 10500 is synced and not 11000.
    match.Step(24);
    Use(ability); // 0.5 s of the recharge are over, and stay so
    EXPECT_EQ(stacks.CurrentStackCount, 1);
    EXPECT_NEAR(sync.StackCooldownEndTime, 10500, 1);
    // These steps end at 0.98 s of the recharge, so the stack comes back only in the two after
    // them.
    match.Step(24);
    EXPECT_EQ(stacks.CurrentStackCount, 1);
    match.Step(2);
    EXPECT_EQ(stacks.CurrentStackCount, 2);
    Use(ability);
    Use(ability);
    EXPECT_EQ(State(ability), AbilityState::Inactive);
    // A use with no stacks left must not take the count below 0.
    Use(ability);
    EXPECT_EQ(stacks.CurrentStackCount, 0);
    // 160 steps are 3.2 s, enough for three recharges of one second in a row.
    match.Step(160);
    EXPECT_EQ(stacks.CurrentStackCount, 3);
    EXPECT_EQ(State(ability), AbilityState::Active);
}

TEST_F(Abilities, CooldownsEndInTheStepInWhichTheirTimeIsOver) {
    Entity ability = AddAbility();
    // After two steps 0.0455 - 0.04 = 0.0055 s are left, synced as 10005 with the fraction
    // dropped; the third step ends at -0.0145.
    Get<AbilityCooldownData>(ability) = {0.0455f, true};
    match.Step(2);
    EXPECT_EQ(State(ability), AbilityState::Cooldown);
    EXPECT_EQ(Get<SyncAbilityData>(ability).CooldownEndTime, 10005);
    EXPECT_EQ(Get<SyncAbilityData>(ability).LastSyncedStackAmount, -1);
    // The respawn state is read from the hero's player, and disabling the component is enough to
    // end it.
    entities.Add(match.PlayerOf(hero), SyncRespawnData{});
    match.Step();
    EXPECT_FALSE(Get<AbilityCooldownData>(ability).IsActive);
    EXPECT_NEAR(Get<AbilityCooldownData>(ability).RemainTime, -0.0145f, 1e-6); // the next shot takes it off
    EXPECT_EQ(State(ability), AbilityState::Respawn);
    entities.SetEnabled<SyncRespawnData>(match.PlayerOf(hero), false);
    match.Step();
    EXPECT_EQ(State(ability), AbilityState::Active);

    // The cooldown of an ability out of play doesn't run.
    entities.Remove<ActiveAbilityData>(ability);
    Get<AbilityCooldownData>(ability) = {1, true};
    match.Step();
    EXPECT_EQ(Get<AbilityCooldownData>(ability).RemainTime, 1);
}

TEST_F(Abilities, UltimateOnesMustBeCharged) {
    Entity ability =
        AddAbility({}, UltimateAbilityImmutableData{0.5f, 0.01f, false}, UltimateAbilityDynamicData{});
    float& charge = Get<UltimateAbilityDynamicData>(ability).ChargeProgress;
    int& damage = Get<UltimateDamageAccumulationData>(hero).AccumulatedDamage;
    damage = 20;
    // 20 damage at 0.01 each gives 0.2, and one step at 0.5 per second adds 0.01.
    match.Step();
    EXPECT_NEAR(charge, 0.21f, 1e-6);
    EXPECT_EQ(damage, 0);
    EXPECT_TRUE(Get<AbilityCooldownData>(ability).IsActive);
    // 0.21 + 78 * 0.01 = 0.99 isn't enough yet; two more steps would pass 1, but the charge stops
    // exactly there.
    match.Step(78);
    EXPECT_EQ(State(ability), AbilityState::Inactive);
    match.Step(2);
    EXPECT_EQ(charge, 1);
    EXPECT_FALSE(Get<AbilityCooldownData>(ability).IsActive);
    EXPECT_EQ(State(ability), AbilityState::Active);

    // A hair below full is ready for the cooldown, but not for the players.
    charge = 1 - 0x1p-23f;
    // The tag holds the charge back; otherwise this step would fill it to 1.
    entities.Add(ability, TutorialBlockAbilityChargeTag{});
    match.Step();
    EXPECT_FALSE(Get<AbilityCooldownData>(ability).IsActive);
    EXPECT_EQ(State(ability), AbilityState::Inactive);
    entities.Remove<TutorialBlockAbilityChargeTag>(ability);

    Get<AbilityCooldownData>(ability) = {1, true};
    Use(ability);
    damage = 50; // lost: the cooldown runs
    // Neither the damage nor the ten steps add any charge, yet the damage is still emptied.
    match.Step(10);
    EXPECT_EQ(charge, 0);
    EXPECT_EQ(damage, 0);
}

TEST_F(Abilities, BlockTheirHeroForAWhile) {
    // The first three times apply when the use starts, the second three when it ends. In each
    // group they are, in seconds, for the ability itself, the other abilities and actions.
    AbilityImmutableData blocking{.AbilityActionsBlockSettings = {true, {0.05f, 0.1f, 0}, {0, 0, 0.03f}}};
    Entity ability = AddAbility(blocking), other = AddAbility();
    auto& block = Get<ActionsBlockData>(hero);
    auto blocked = [&] {
        return std::array{ActionUtils::IsAbilityUsageBlocked(block, ability),
                          ActionUtils::IsAbilityUsageBlocked(block, other),
                          ActionUtils::IsActionsUsageBlocked(block)};
    };
    Use(ability, None);
    EXPECT_FALSE(block.BlockerAbility);
    Use(ability);
    // The full 0.1 is still there: the step that sets the timers doesn't count them down.
    EXPECT_EQ(block.OtherAbilitiesBlockTimer, 0.1f);
    EXPECT_THAT(blocked(), ElementsAre(true, true, false));
    // 0.06 s are over: the ability's own 0.05 has run out, while the others have 0.04 left.
    match.Step(3);
    EXPECT_THAT(blocked(), ElementsAre(false, true, false));
    Use(ability, End); // takes the place of what is left
    EXPECT_THAT(blocked(), ElementsAre(false, false, true));
    match.Step(2);
    EXPECT_FALSE(block.BlockerAbility);
    // Standing up blocks by itself, with no blocker and no timer.
    Get<BodyStateData>(hero).CurrentState = EBodyState::StandingUp;
    match.Step();
    EXPECT_THAT(blocked(), ElementsAre(true, true, true));
}

TEST_F(Abilities, RequestsLiveForOneStepAndMarkTheirHeroForTheNext) {
    Entity ability = AddAbility();
    Use(ability, None);
    EXPECT_FALSE(entities.Has<AbilityUseRequest>(ability));
    EXPECT_FALSE(entities.Has<CharacterAbilityUsageMarker>(hero));
    Use(ability, End);
    EXPECT_FALSE(entities.Has<AbilityUseRequest>(ability));
    auto& marker = Get<CharacterAbilityUsageMarker>(hero);
    EXPECT_EQ(marker.AbilityEntity, ability);
    EXPECT_EQ(marker.UseRequestData.Phase, End);
    Use(ability, Start); // whoever uses abilities in each step has a gap in its marks
    EXPECT_FALSE(entities.Has<CharacterAbilityUsageMarker>(hero));
}

TEST_F(Abilities, TimersGoWhenTheyAreOver) {
    // The timer of 0.05 s lasts into the third step, as 0.01 is left after two. The delay of 0 is
    // gone after the first.
    Entity lift = entities.Create(ActiveTimerData{0.05f}, DelayedActivationData{0});
    match.Step();
    EXPECT_FALSE(entities.Has<DelayedActivationData>(lift));
    match.Step();
    EXPECT_TRUE(entities.Has<ActiveTimerData>(lift));
    match.Step();
    EXPECT_FALSE(entities.Has<ActiveTimerData>(lift));
}

TEST_F(Abilities, SomeAreUsedByThemselvesOnceTheyCanBe) {
    Entity ability = AddAbility();
    // The automatic use names its ability by network id, so the entity is first made findable by
    // that id.
    NetworkDataUtils::CacheNetworkEntities(entities, {ability});
    AutomaticAbilityUseActiveData use{Get<NetworkData>(ability).Id, 0.03f};
    entities.Add(ability, use);
    Get<AbilityCooldownData>(ability) = {0.09f, true};
    // The cooldown of 0.09 s is over in the fifth step, but the request comes only in the sixth.
    match.Step(5);
    EXPECT_FALSE(entities.Has<AbilityUseRequest>(ability));
    match.Step();
    EXPECT_FALSE(entities.Has<AutomaticAbilityUseActiveData>(ability));
    // The cleanup of the same step has taken the request back? No: it was written down later.
    ASSERT_TRUE(entities.Has<AbilityUseRequest>(ability));
    EXPECT_FALSE(Get<AbilityUseRequest>(ability).IsManual);

    match.Step();
    entities.Add(ability, use);
    // The hero's death drops the waiting use without making a request.
    match.Hp(hero).Hp = 0;
    match.Step();
    EXPECT_FALSE(entities.Has<AutomaticAbilityUseActiveData>(ability));
    EXPECT_FALSE(entities.Has<AbilityUseRequest>(ability));
}

TEST_F(Abilities, PlayersLearnWhichAreInPlay) {
    Entity jump = AddAbility(), gun = AddAbility({.IsWeapon = true}), unused = AddAbility();
    entities.Remove<ActiveAbilityData>(unused);
    entities.Add(hero, ActualizeCharacterAbilitiesRequest{});
    entities.SetDisabled(hero, true);
    match.Step();
    // The weapon is reported apart from the list, and the ability out of play not at all. That the
    // hero is disabled doesn't hold up the answer.
    auto& output = Get<ActualizeCharacterAbilitiesOutputData>(hero);
    EXPECT_EQ(output.WeaponAbilityNetworkId, Get<NetworkData>(gun).Id);
    ASSERT_EQ(output.ActiveAbilityNetworkIds.size(), 1u);
    EXPECT_EQ(output.ActiveAbilityNetworkIds[0], Get<NetworkData>(jump).Id);
    EXPECT_FALSE(entities.Has<ActualizeCharacterAbilitiesRequest>(hero));
}

TEST_F(Abilities, ExecutionsAreLoggedOnceAStreak) {
    int owner = Get<NetworkData>(hero).Id;
    Entity victim = AddHero(), crate = match.AddObject();
    int target = Get<NetworkData>(victim).Id;
    Entity jump = AddAbility({.AbilityExecutionParams = {.AbilityExecutionPhase = End}});
    Entity mine =
        AddAbility({.AbilityExecutionParams = {.ExecuteOnExplosion = true, .AbilityExecutionPhase = Start}});
    using Line = std::array<int, 4>;
    // Empties the log after reading, so each check sees only the lines written since the one
    // before.
    auto logged = [&] {
        auto lines = match.Log(MatchLogType::ExecuteAbility);
        entities.Get<Buffer<MatchLogInfoData>>(match.Level).clear();
        return lines;
    };
    // None of these is logged: the jump executes at its end and only by hand, the mine on an
    // explosion and not on use.
    Use(jump, Start);
    Use(jump, End, false);
    Use(mine, Start);
    EXPECT_THAT(logged(), IsEmpty());
    Use(jump, End);
    EXPECT_THAT(logged(), ElementsAre(Line{owner, 0, 1, 0}));

    auto act = [&](int steps) {
        for (int i = 0; i < steps; i++) {
            CommandBuffer commands(entities);
            // Two explosions of one ability in one step are one execution.
            for (Entity entity : {victim, victim, crate})
                AbilityExecutionDataUtils::CheckExecution(entities, commands, entity, mine);
            // The jump was logged when it was used.
            AbilityExecutionDataUtils::CheckExecution(entities, commands, victim, jump);
            commands.Play();
            match.Step();
        }
    };
    // Twenty steps of hits in a row make one line, with the victim as target; the crate makes
    // none.
    act(20);
    EXPECT_THAT(logged(), ElementsAre(Line{owner, target, 1, 0}));
    // Six steps without a hit, 0.12 s, end the streak: the buffers go, and the next hit is logged
    // anew.
    match.Step(6);
    EXPECT_FALSE(entities.Has<Buffer<AbilityExecutionData>>(victim));
    EXPECT_FALSE(entities.Has<Buffer<AbilityExecutionData>>(crate));
    act(1);
    EXPECT_THAT(logged(), ElementsAre(Line{owner, target, 1, 0}));
}
