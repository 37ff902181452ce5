/*
 * Sends input components on behalf of players, steps the match and checks what the input systems
 * make of them: wishes stored on the player, commands of his hero, requests for abilities and
 * heroes, taunts and cheats. The fixture starts each test with one Team1 player and his hero, and
 * tests add further entities where they need them. Inputs are handled in the Step after they are
 * sent, and several of one kind may wait for the same step, so some tests settle which of them
 * counts.
 */
#include <gmock/gmock.h>

#include "simulation/combat/aim_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/modes/tutorial_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/shown_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

// Member order matters: Match is constructed first, then the hero, and Player is looked up from
// that hero. Moving one ahead of what it depends on would use a member before it is initialised.
struct PlayerInputTest : testing::Test {
    ShownMatch Match{
        "MoveInputSystem",  "RotationInputSystem",   "AbilityInputSystem", "RespawnInputSystem",
        "TauntInputSystem", "ChangeHeroInputSystem", "CheatSystem",        "PlayerControllableInputSystem",
        "TauntOutputSystem"};
    EntityManager& All = Match.All;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);
    Entity Player = Match.PlayerOf(Hero);

    // Wanted holds what the player's inputs ask for, Command what has reached his hero. The two
    // differ while a player hasn't spawned yet.
    PlayerInputData& Wanted() { return All.Get<PlayerInputData>(Player); }
    InputCommandData& Command() { return All.Get<ControlledHeroData>(Hero).InputData; }

    Entity AddAbility(Entity player) {
        return All.Create(NetworkData{++_lastId}, AbilityImmutableData{}, ActiveAbilityData{Match.Id(player)},
                          AbilityUsageRestrictionData{}, AbilityCooldownData{});
    }
    void Use(int abilityNetworkId) { Match.Send(Player, IChangeAbilityInputComponent{{}, abilityNetworkId}); }

    /// One of the player's heroes, whom nobody controls.
    Entity AddReserve(Entity player, int heroId) {
        return All.Create(NetworkData{++_lastId}, TeamData{Team::Team1},
                          HeroImmutableData{.PlayerNetworkId = Match.Id(player), .HeroId = heroId});
    }
    // Returns 0 when no request is pending. The component stays on the player and is switched on
    // and off, so its enabled state decides, not an id that may be left in it.
    int WantedHero(Entity player) {
        auto& request = All.Get<ChangePlayerHeroRequestData>(player);
        return All.IsEnabled<ChangePlayerHeroRequestData>(player) ? request.HeroNetworkId : 0;
    }

private:
    int _lastId = 100;
};

} // namespace

TEST_F(PlayerInputTest, TheStickPointsTheWay) {
    struct Case {
        MoveData Stick;
        glm::vec2 Movement;
    };
    // The axes are swapped and the result has length 1: stick (0.3, 0.4) gives (0.4, 0.3) / 0.5 =
    // (0.8, 0.6). Values as small as 0.005 and 0.009 count as 0 on each axis separately, so
    // (0.005, 0.5) becomes (1, 0) without a tilt.
    for (const Case& c : {Case{{0.005f, 0.5f}, {1, 0}}, Case{{0.3f, 0.4f}, {0.8f, 0.6f}},
                          Case{{0.009f, -0.009f}, {0, 0}}, Case{{-1, 0}, {0, -1}}}) {
        // This earlier input of the same step must lose to the one after it.
        Match.Send(Player, IMoveInputComponent{{}, {1, 1}});
        Match.Send(Player, IMoveInputComponent{{}, c.Stick});
        Match.Step();
        EXPECT_LT(glm::distance(Wanted().Movement, c.Movement), 1e-6) << c.Stick.ToString();
    }
}

TEST_F(PlayerInputTest, HeroesObeyOnceTheirPlayersAreThere) {
    // While RespawnData is enabled the spawn input has no effect, and it isn't remembered: after
    // the wait ends he must send it again.
    All.Add(Player, RespawnData{});
    Match.Send(Player, ISpawnInputComponent{});
    Match.Send(Player, IRotateInputComponent{{}, {90}});
    Match.Step();
    EXPECT_FALSE(Wanted().Active) << "he still waits";
    EXPECT_EQ(Command().Rotation, 0);

    All.SetEnabled<RespawnData>(Player, false);
    Match.Step();
    EXPECT_EQ(Command().Rotation, 0);
    Match.Send(Player, ISpawnInputComponent{});
    Match.Step();
    // The 90 was sent once, in the first step, and was kept on the player until his hero began to
    // obey.
    EXPECT_EQ(Command().Rotation, 90);

    All.Add(Player, BotPlayer{});
    Match.Send(Player, IRotateInputComponent{{}, {180}});
    Match.Send(Player, IMoveInputComponent{{}, {1, 1}});
    Match.Step();
    EXPECT_EQ(Command().Rotation, 90) << "a bot plays for him";
    EXPECT_EQ(Command().Movement, glm::vec2(0));
}

TEST_F(PlayerInputTest, HeroesWalkSlowerWhileTheyAim) {
    All.Add(Hero, CharacterMovementImmutableData{});
    All.Add(Hero, CharacterMovementDynamicData{});
    All.Add(Hero, BuffableHeroSpeedData{{BuffableValue(6), BuffableValue(4)},
                                        {BuffableValue(3), BuffableValue(2)}});
    Wanted().Active = true;
    int id = Match.Id(Player);
    // Three abilities carry this player's id, but only the second has both this hero as its owner
    // and aim data, so its targets should decide the speed.
    All.Create(OwnerCharacterImmutableData{Hero}, ActiveAbilityData{id}, WeaponModifiersData{});
    Entity weapon = All.Create(OwnerCharacterImmutableData{Hero}, ActiveAbilityData{id},
                               WeaponModifiersData{}, AimLogicData{});
    // That of the hero whom he played before stays his.
    All.Create(OwnerCharacterImmutableData{Match.AddHero(Player)}, ActiveAbilityData{id},
               WeaponModifiersData{}, AimLogicData{}, Disabled{});

    struct Case {
        bool IsGrounded, HasTarget;
        float Speed, Backward;
    };
    // The aiming speeds 3 and 2 need both ground under the hero and a target; a target in mid-air
    // leaves him at the normal 6 and 4.
    for (const Case& c : {Case{true, false, 6, 4}, Case{true, true, 3, 2}, Case{false, true, 6, 4}}) {
        auto& movement = All.Get<CharacterMovementDynamicData>(Hero);
        movement.IsGrounded = c.IsGrounded;
        auto& targets = All.Get<AimLogicData>(weapon).Targets;
        targets.clear();
        if (c.HasTarget) targets.Add(Hero);
        Match.Step();
        EXPECT_EQ(movement.CurrentMovementSpeed, c.Speed);
        EXPECT_EQ(movement.CurrentBackwardMovementSpeed, c.Backward);
    }
}

TEST_F(PlayerInputTest, ARefusedAbilityKeepsNobodyElseFromUsingHis) {
    Entity other = Match.AddPlayer(Team::Team2);
    Entity tired = AddAbility(Player), foreign = AddAbility(other), ready = AddAbility(Player);
    All.Get<AbilityCooldownData>(tired).IsActive = true;
    LogLines log;
    // All of these requests arrive in one step. Only the first of each logged kind of mistake gets
    // a line, so 998 and the repeated player id add none, and the cooling and foreign abilities
    // are refused silently. The valid request comes last, which shows that refusals don't stop the
    // rest.
    for (int id :
         {999, 998, Match.Id(other), Match.Id(other), Match.Id(tired), Match.Id(foreign), Match.Id(ready)})
        Use(id);
    Match.Step();
    EXPECT_FALSE(All.Has<AbilityUseRequest>(tired) || All.Has<AbilityUseRequest>(foreign));
    ASSERT_TRUE(All.Has<AbilityUseRequest>(ready));
    EXPECT_TRUE(All.Get<AbilityUseRequest>(ready).IsManual);
    EXPECT_THAT(log.Take(), ElementsAre("Can't activate ability with 999 networkId: no entity found",
                                        testing::MatchesRegex(
                                            "Can't activate ability with [0-9]+ networkId: entity .* is not "
                                            "ability")));
    EXPECT_THAT(Match.Log(MatchLogType::UseAbility), ElementsAre(testing::Contains(Match.Id(Hero))));
}

TEST_F(PlayerInputTest, ATeamHasEachKindOfHeroOnce) {
    Entity mate = Match.AddPlayer(Team::Team1);
    int taken = All.Get<HeroImmutableData>(Hero).HeroId;
    Entity same = AddReserve(mate, taken), free = AddReserve(mate, 77), mine = AddReserve(Player, 77);
    auto ask = [&](Entity player, Entity hero) {
        All.SetEnabled<ChangePlayerHeroRequestData>(player, false);
        Match.Send(player, IChangeHeroInputComponent{{}, Match.Id(hero)});
    };
    ask(mate, free);
    Match.Step();
    EXPECT_EQ(WantedHero(mate), 0) << "his hero is in play";

    // A hero in play blocks the change, so both players are made inactive for the remaining cases.
    All.Get<PlayerData>(Player).Active = All.Get<PlayerData>(mate).Active = false;
    ask(mate, same);
    Match.Step();
    EXPECT_EQ(WantedHero(mate), 0) << "somebody has it";
    ask(mate, mine);
    Match.Step();
    EXPECT_EQ(WantedHero(mate), 0) << "it isn't his";
    Match.Send(mate, IChangeHeroInputComponent{{}, 12345});
    ask(mate, free);
    // Both reserves have HeroId 77, and Player wins although mate asked first: the order of the
    // players decides, not that of the inputs.
    ask(Player, mine);
    Match.Step();
    EXPECT_EQ(WantedHero(Player), Match.Id(mine)) << "the first player comes first";
    EXPECT_EQ(WantedHero(mate), 0);

    All.Add(Match.Level, NoUseUniqueTeamHeroesTag{});
    ask(mate, same);
    Match.Step();
    EXPECT_EQ(WantedHero(mate), Match.Id(same));
}

TEST_F(PlayerInputTest, TheLastTauntOfAStepIsShown) {
    for (int id : {1, 3})
        Match.Send(Player, ITauntInputComponent{{}, id});
    Match.Step();
    // Repeating the same id counts as a new taunt, hence the second 3. The extra step without
    // input adds no entry, and the 1 sent in the first step never appears.
    Match.Send(Player, ITauntInputComponent{{}, 3});
    Match.Step(2);
    EXPECT_THAT((Match.Shown<ITauntOutputComponent, "TauntId">(Player).All), ElementsAre(3, 3));
}

// ---- cheats

TEST_F(PlayerInputTest, CheatsActOnThePlayerWhomTheyName) {
    Entity cheater = Match.AddPlayer(Team::Team2);
    All.Add(cheater, TutorialPlayerData{});
    All.Get<HeroImmutableData>(Hero).HeroParameters.Health = {.RegenerationStartDelay = 5,
                                                              .RegenerationSpeed = 10};
    int id = Match.Id(Player);
    auto& regeneration = All.Get<HealthRegenerationData>(Hero);

    Match.Send(cheater, ISetGodModeInputComponent{{}, id, true});
    Match.Send(cheater, IKillPlayerInputComponent{{}, id});
    // Skipping carries no player id and acts on the tutorial of its sender, unlike the two cheats
    // above.
    Match.Send(cheater, ISkipFrameInputComponent{});
    Match.Step();
    EXPECT_EQ(regeneration.StartDelay, 0);
    EXPECT_EQ(regeneration.BuffableHealthPercentRegen.Value(), 1);
    EXPECT_EQ(HpDataUtils::GetLastRecordedDamageData(All, Match.Hp(Hero)).Damage.Value(), 100);
    EXPECT_EQ(All.Get<TutorialPlayerData>(cheater).Condition, TutorialFrameState::Complete);

    Match.Send(cheater, ISetGodModeInputComponent{{}, id, false});
    Match.Step();
    // Switching god mode off restores the hero's own parameters; the speed of 10 is a percentage
    // and becomes 10 / 100 = 0.1.
    EXPECT_EQ(regeneration.StartDelay, 5);
    EXPECT_FLOAT_EQ(regeneration.BuffableHealthPercentRegen.Value(), 0.1f);
}

TEST_F(PlayerInputTest, CheatsEndTheMatchOnce) {
    All.Add(Match.Level, BattleTimerData{.Progress = true, .TimeRemain = 10});
    All.Add(Player, TutorialPlayerData{});
    // Only the last input of the step counts: 10 + 5 = 15, not 115.
    for (int seconds : {100, 5})
        Match.Send(Player, IAddBattleTimeInputComponent{{}, seconds});
    Match.Step();
    EXPECT_EQ(All.Get<BattleTimerData>(Match.Level).TimeRemain, 15);

    Match.Send(Player, ICheatEndGameInputComponent{{}, Team::Team2});
    Match.Step();
    EXPECT_EQ(All.Get<FinishBattleData>(Match.Level).WinnerTeam, Team::Team2);

    // Once FinishBattleData exists the winner stands, and skipping is ignored too, so the tutorial
    // condition stays None.
    Match.Send(Player, ICheatEndGameInputComponent{{}, Team::Team1});
    Match.Send(Player, ISkipFrameInputComponent{});
    Match.Step();
    EXPECT_EQ(All.Get<FinishBattleData>(Match.Level).WinnerTeam, Team::Team2);
    EXPECT_EQ(All.Get<TutorialPlayerData>(Player).Condition, TutorialFrameState::None);
}
