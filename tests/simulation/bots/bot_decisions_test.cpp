// One bot system at a time, with a bot made by hand.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/basics/controls.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/bots/ability_situation.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/pathfinding_request_helper.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/change_hero.h"
#include "simulation/navigation/path_data.h"
#include "simulation/setup/presets/ai_presets.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"
#include "simulation/shared/taunt_data.h"
#include "tests/simulation/fixtures/baked.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

// A player and the agent that steers him, but no hero: tests that need one add it. Agent refers to
// Player, so it has to be declared after him, and All before both. The MatchId of 5 is how the
// connection test addresses him.
struct BotWorld : TestWorld {
    using TestWorld::TestWorld;
    EntityManager& All = Entities;
    Entity Player = All.Create(PlayerData{.Active = true}, PlayerInputData{}, BotPlayer{},
                               PlayerImmutableData{.MatchId = 5});
    Entity Agent = All.Create(AIAgentData{}, OwnerPlayerEntityData{Player}, AIResultInputData{},
                              AIBaseKnowledgeData{.HealthPercent = 1}, AIExtendedKnowledgeData{},
                              AIImmutableData{}, EnabledStateTag{});

    template<class T>
    T& Of(Entity entity) {
        return All.Get<T>(entity);
    }
    template<class T>
    T& Own() {
        return All.Get<T>(Agent);
    }
    /// Each line of the table is an action: what its considerations give for a health of 1, and who may veto.
    void SetActions(std::vector<std::vector<std::pair<float, bool>>> table,
                    AIConsiderationType type = AIConsiderationType::HeroHealth) {
        // An id is the element's place in its buffer, which is why it is taken from the size
        // before the element is pushed. It is a byte, so neither buffer may grow beyond 256
        // entries.
        Buffer<AIActionImmutableData> actions;
        Buffer<AIConsiderationImmutableData> considerations;
        for (auto& row : table) {
            AIActionImmutableData action{.Id = static_cast<std::uint8_t>(actions.size())};
            for (auto [value, canVeto] : row) {
                auto id = static_cast<std::uint8_t>(considerations.size());
                // The curve has the same value at both ends, so the consideration gives that value
                // whatever its input is.
                considerations.push_back(
                    {id, type, SampledAnimationCurve(Curve{{{0, value}, {1, value}}}), canVeto});
                action.ConsiderationIds.Add(id);
            }
            actions.push_back(action);
        }
        All.Add(Agent, actions);
        All.Add(Agent, considerations);
        All.Add(Agent, Buffer<AIConsiderationInput>());
    }
};

} // namespace

TEST(BotChoice, TheBestMeanWins) {
    struct {
        std::vector<std::vector<std::pair<float, bool>>> Actions;
        // The index of the action. In the second row the sums would be 1 against 0.6, but the
        // means are 0.5 against 0.6, so the second action wins. In the third the first action has
        // the better mean, 0.5 against 0.1, but its 0 may veto and strikes it out; without that
        // right, in the fourth, it wins.
        int Chosen;
    } cases[] = {
        {{{{0, false}}, {{0, false}}}, 0},                             // all worth nothing: the first
        {{{{0.5f, false}, {0.5f, false}}, {{0.6f, false}}}, 1},        // few good reasons
        {{{{1, false}, {0, true}}, {{0.1f, false}}}, 1},               // a veto
        {{{{1, false}, {0, false}}, {{0.1f, false}}}, 0},              // none
        {{{{-1, false}}, {{0, false}}}, 1},                            // worse than nothing
        {{{{std::nanf(""), false}}, {{-5, false}}, {{-5, false}}}, 1}, // not a number
    };
    for (auto& [actions, chosen] : cases) {
        BotWorld world{"AISelectionCurrentActionSystem", "AIConsiderationInputCleanupSystem"};
        world.SetActions(actions);
        world.Step();
        EXPECT_EQ(world.Own<AIAgentData>().CurrentActionId, chosen) << &actions - &cases[0].Actions;
        EXPECT_TRUE(world.Own<Buffer<AIConsiderationInput>>().empty());
        // A timeout above 0 puts off the next choice. The first choice had none before it, so
        // PrevActionId stays NoAction only if this step chooses nothing.
        world.Own<AIAgentData>().NextActionUseTimeout = 1;
        world.Step();
        EXPECT_EQ(world.Own<AIAgentData>().PrevActionId, AIAgentData::NoAction) << "no decision was due";
    }
}

namespace {

// Loads a packaged behaviour once and lets a test question it again and again. _actions is kept
// here because the agent only tells the index of its choice, which Choose() has to turn into an
// ActionType.
struct PackagedBot : BotWorld {
    explicit PackagedBot(const char* behaviour)
        : BotWorld{"AISelectionCurrentActionSystem", "AIConsiderationInputCleanupSystem"} {
        Buffer<AIConsiderationImmutableData> considerations;
        Assets::Load<AIBehaviourPreset>(behaviour)->FillBuffers(_actions, considerations);
        All.Add(Agent, _actions);
        All.Add(Agent, considerations);
        All.Add(Agent, Buffer<AIConsiderationInput>());
    }
    float WeaponRange = 17;
    ActionType Choose(float health, const AIExtendedKnowledgeData& knowledge) {
        // Both components are replaced as a whole, so no knowledge from an earlier question is
        // left over. AIAgentData isn't touched and carries over from call to call.
        Own<AIBaseKnowledgeData>() = {.CurrentWeapon = {.WeaponRange = WeaponRange}, .HealthPercent = health};
        Own<AIExtendedKnowledgeData>() = knowledge;
        Step();
        return _actions[Own<AIAgentData>().CurrentActionId].Type;
    }

private:
    Buffer<AIActionImmutableData> _actions;
};

// Entity and Position keep their defaults, so the behaviours are asked about health, distance and
// sight only.
AICharacterData EnemyAt(float distance) {
    return {.HealthPercent = 1, .Distance = distance, .IsVisible = true};
}

} // namespace

TEST(BotChoice, PackagedBotsKnowWhatToDo) {
    using enum ActionType;
    PackagedBot bot("Presets/AI/Behaviour");
    auto choose = [&](float health, const AIExtendedKnowledgeData& knowledge) {
        return bot.Choose(health, knowledge);
    };
    auto enemyAt = EnemyAt;
    ObjectiveInfo farPoint{.IsValid = true, .Distance = 27};
    ObjectiveInfo ownPoint{.IsValid = true, .IsUnderControl = true, .Distance = 3};
    PoiInfo medKit{true, MatchModifierType::MedKits, 5};

    EXPECT_EQ(choose(1, {.Objective = farPoint}), MoveToObjectivePosition);
    // With a WeaponRange of 17, an enemy at 4 can be hit on the move. At 18 he is just out of
    // reach and the bot goes after him, but at 24 the point that it holds pulls harder.
    EXPECT_EQ(choose(1, {.SelectedTarget = enemyAt(4), .Objective = ownPoint}), AttackSelectedEnemyWithMove);
    EXPECT_EQ(choose(1, {.SelectedTarget = enemyAt(18), .Objective = ownPoint}), MoveToSelectedEnemy);
    EXPECT_EQ(choose(1, {.SelectedTarget = enemyAt(24), .Objective = ownPoint}), MoveToObjectivePosition)
        << "he holds it, but not in anybody's line of fire";
    EXPECT_EQ(choose(1, {.Objective = ownPoint}), StandIdle);
    for (auto [distance, action] :
         {std::pair(4.5f, MoveToObjectivePosition), {3, AttackSelectedEnemyWithMove}}) {
        // The comparison gives 0 or 1: at a distance of 3 there is one ally on the point, at 4.5
        // there is none.
        ObjectiveInfo openPoint{.IsValid = true, .Distance = distance, .AlliesCount = distance < 3.5f};
        EXPECT_EQ(choose(1, {.SelectedTarget = enemyAt(2), .Objective = openPoint}), action)
            << "he fights on the point, not beside it";
    }
    // The same health of 0.15 leads to flight or advance depending on the enemy in sight; at 0.02
    // nobody has to be there to make the bot turn back.
    EXPECT_EQ(choose(0.15f, {.SelectedTarget = enemyAt(4), .Objective = farPoint}), FallbackToSafety);
    EXPECT_EQ(choose(0.15f, {.Objective = farPoint}), MoveToObjectivePosition) << "he heals on the way";
    EXPECT_EQ(choose(0.02f, {.Objective = farPoint}), FallbackToSafety) << "he heals at home";
    EXPECT_EQ(choose(0.5f, {.Objective = farPoint, .PoiInfo = medKit}), MoveToPoi);
    // At 11 the choice falls now one way, now the other, so 20 tries gather both. The set sorts
    // them by enum value, and ElementsAre has to name them in that order.
    std::set<ActionType> atLongRange;
    for (int i = 0; i < 20; i++)
        atLongRange.insert(choose(1, {.SelectedTarget = enemyAt(11), .Objective = ownPoint}));
    EXPECT_THAT(atLongRange, ElementsAre(StopAndAttackEnemy, AttackSelectedEnemyWithMove));

    PackagedBot inFirstMatch("Presets/AI/FirstMatchBehaviour");
    EXPECT_EQ(inFirstMatch.Choose(0.15f, {.SelectedTarget = enemyAt(4), .Objective = farPoint}),
              MoveToObjectivePosition)
        << "nobody runs away from a newcomer";
}

TEST(BotChoice, AmongGemsNobodyStandsStillToHitWhomHeCannotReach) {
    PackagedBot bot("Presets/AI/GemBehaviour");
    // One such choice in 30 tries is enough for true, while false needs all 30 to go another way.
    // The enemy is at 12, beyond a range of 8 and within one of 17.
    auto standsStill = [&](float range) {
        bot.WeaponRange = range;
        for (int i = 0; i < 30; i++) {
            if (bot.Choose(1, {.SelectedTarget = EnemyAt(12)}) == ActionType::StopAndAttackEnemy) return true;
        }
        return false;
    };
    EXPECT_FALSE(standsStill(8));
    EXPECT_TRUE(standsStill(17));
}

TEST(BotChoice, AGemIsFetchedWhateverTheWeapon) {
    PackagedBot bot("Presets/AI/GemBehaviour");
    GemModeInfo gems{.IsGemMode = true, .HasGemsOnGround = true, .GemDistance = 10};
    for (float range : {8.0f, 23.0f}) {
        // The choice isn't the same every time, so the test asks for more than half of the 30
        // tries, not for all.
        int fetches = 0;
        bot.WeaponRange = range;
        for (int i = 0; i < 30; i++)
            fetches += bot.Choose(1, {.SelectedTarget = EnemyAt(12), .GemMode = gems}) ==
                       ActionType::MoveToGemPosition;
        EXPECT_GT(fetches, 15) << range;
    }
}

TEST(BotChoice, WhoGuardsTheGemsKeepsOutOfFights) {
    struct {
        GemModeInfo Gems;
        float Health, EnemyDistance;
        // It takes both to send him home: gems of his own and GuardsLead. His health and the
        // distance of the enemy don't change that, and neither gems nor overtime alone are enough.
        bool GoesHome;
    } cases[] = {
        {{.CharacterGemCount = 5, .IsAllyOvertime = true, .GuardsLead = true}, 1, 30, true}, // it counts down
        {{.CharacterGemCount = 5, .IsAllyOvertime = true, .GuardsLead = true}, 1, 5, true},
        {{.CharacterGemCount = 5, .GuardsLead = true}, 1, 3, true},
        {{.CharacterGemCount = 5, .GuardsLead = true}, 0.3f, 30, true},
        {{.CharacterGemCount = 5}, 1, 3, false}, // his team is behind
        {{.IsAllyOvertime = true}, 1, 5, false}, // a mate has them
    };
    PackagedBot bot("Presets/AI/GemBehaviour");
    for (auto& [gems, health, distance, goesHome] : cases) {
        // The rows leave IsGemMode out, so it is set for all of them here.
        gems.IsGemMode = true;
        ActionType action = bot.Choose(
            health, {.SelectedTarget = EnemyAt(distance), .ClosestAlly = {.Distance = 5}, .GemMode = gems});
        EXPECT_EQ(action == ActionType::FallbackToSafetyGemMode, goesHome) << &gems - &cases[0].Gems;
    }
    EXPECT_EQ(bot.Choose(1, {.GemMode = {.IsGemMode = true, .CharacterGemCount = 5}}),
              ActionType::MoveToObjectivePosition)
        << "no mate is alive to go to";
    // His team is winning, but a gem 2 away is still worth the detour; one that is 10 away isn't.
    GemModeInfo winning{
        .IsGemMode = true, .HasGemsOnGround = true, .CharacterGemCount = 1, .IsAllyOvertime = true};
    for (auto [distance, action] :
         {std::pair(2, ActionType::MoveToGemPosition), {10, ActionType::FallbackToSafetyGemMode}}) {
        winning.GemDistance = distance;
        EXPECT_EQ(bot.Choose(1, {.GemMode = winning}), action) << distance;
    }
}

TEST(BotGoals, ArePlacesWhereItCanGo) {
    // A barrier fills the east of the level.
    BotWorld world{"AILookDirectionSystem"};
    // The level ends at 20 on each side. The barrier, with its centre at 15 and a width of 10,
    // reaches from x = 10 to that bound, over the whole depth.
    Entity grid = world.All.Create(GridData{.WorldBoundsStartXZ = {-20, -20}, .WorldBoundsEndXZ = {20, 20}});
    Entity barrier = world.All.Create(LocalTransform{{15, 0, 0}}, LocalToWorld{},
                                      PhysicsCollider(BoxShape{.Size = {10, 2, 40}}));
    world.All.Add<GemBarrierTag>(barrier);
    Entity hero = world.All.Create(LocalTransform{}, LocalToWorld{});
    Random::Xorshift random(1);
    // other plays three roles at once, target, ally and enemy with gems, so each action finds him
    // in the field that it reads. The objective at x = -5 is what remains when there is nobody.
    auto goal = [&](ActionType action, int gems, const AICharacterData& other) {
        AIBaseKnowledgeData own{.CharacterEntity = hero};
        AIExtendedKnowledgeData knowledge{.SelectedTarget = other,
                                          .ClosestAlly = other,
                                          .ClosestEnemyWithRequiredGems = other,
                                          .Objective = {.Position = {-5, 0, 0}},
                                          .GemMode = {.CharacterGemCount = gems}};
        return PathfindingRequestHelper::GetRequest(world.All, random, action, Team::Team1, own, knowledge)
            .Goal;
    };
    using enum ActionType;
    // One stands within the barrier at x = 14, the other at 25, beyond the bounds. The hero serves
    // as Entity for both, since it only has to be set.
    AICharacterData behindBarrier{.Entity = hero, .Position = {14, 0, 3}}, outside{hero, 1, {25, 0, 3}};
    EXPECT_EQ(goal(MoveToSelectedEnemy, 0, behindBarrier), behindBarrier.Position);
    // Without gems the barrier is no obstacle, and a goal outside the level is pulled back to its
    // bound at 20.
    EXPECT_EQ(goal(MoveToSelectedEnemy, 0, outside).x, 20);
    // With a gem the goal stays more than 1 short of the barrier's edge at x = 10, wherever the
    // other one stands.
    for (ActionType action : {MoveToSelectedEnemy, MoveToClosestAllyGemMode})
        for (const AICharacterData& other : {behindBarrier, outside})
            EXPECT_LT(goal(action, 1, other).x, 9) << "there the gems would be lost";
    for (ActionType action : {MoveToClosestEnemyWithRequiredGems, MoveToClosestAllyGemMode})
        EXPECT_EQ(goal(action, 1, {}), glm::vec3(-5, 0, 0)) << "nobody is there to go to";

    // Who guards gems waits some way before the barrier, unless somebody comes.
    AICharacterData nobody, near{.Entity = hero, .Distance = 10}, far{.Entity = hero, .Distance = 40};
    // From x = 0 the barrier is 10 away, a good place to wait. From -10 it is 20, still too far,
    // and from 7 only 3, too close. An enemy at 10 ends the waiting, one at 40 doesn't, and
    // without gems there is nothing to wait for.
    for (auto [x, gems, enemy, waits] : {std::tuple(0, 1, nobody, true),
                                         {0, 1, far, true},
                                         {0, 1, near, false},
                                         {0, 0, nobody, false},
                                         {-10, 1, nobody, false},
                                         {7, 1, nobody, false}}) {
        EXPECT_EQ(PathfindingRequestHelper::HasReachedRefuge(
                      world.All, Team::Team1, {.Position = {x, 0, 0}},
                      {.SelectedTarget = enemy, .GemMode = {.CharacterGemCount = gems}}),
                  waits)
            << x << " " << gems << " " << enemy.Distance;
    }
    AICharacterData coming{.Entity = hero, .Position = {-20, 0, 0}, .Distance = 20};
    // Goals are drawn at random, so all of 50 draws must lie 2 or more from the origin, where the
    // hero stands.
    for (int i = 0; i < 50; i++)
        EXPECT_GE(glm::length(goal(FallbackToSafetyGemMode, 1, coming)), 2) << "he stands here already";
    // One only leads away from the first place, which is the nearest to all others.
    world.All.Add(grid, Buffer<Pathfinding::Node>{{{0, 0, 0}, {{1, 1}}},
                                                  {{-6, 0, 9}, {{1, 2}}},
                                                  {{-6, 0, 8}, {{1, 1}}},
                                                  {{-12, 0, 9}, {{1, 4}}},
                                                  {{-12, 0, 8}, {{1, 3}}}});
    // Places 1 and 2 lead to each other, and so do 3 and 4, but no way leads back to place 0. It
    // is passed over for that, and the pair at x = -6 comes before the one at -12.
    EXPECT_EQ(goal(FallbackToSafetyGemMode, 1, nobody).x, -6);
    // Place 2 is next to place 1, so its high cost for carriers spoils both places at x = -6.
    const NodeModData springboard{.Type = NodeModData::ModType::Cost, .Cost = 1, .CostWithGems = 8};
    world.All.Add(grid, GridModifiersData{{{2, springboard}}});
    EXPECT_EQ(goal(FallbackToSafetyGemMode, 1, nobody).x, -12) << "not beside what would throw him";
}

TEST(BotGoals, WhoFightsOnThePointStaysThere) {
    BotWorld world{"AILookDirectionSystem"};
    Entity hero = world.All.Create(LocalTransform{{2, 0, 0}}, LocalToWorld{});
    Random::Xorshift random(1);
    AICharacterData enemy{.Entity = hero, .Position = {20, 0, 0}};
    // Draws 50 goals and keeps the greatest distance from the point. With the point at 0, the hero
    // at x = 2 is within its radius of 3.5; with the point at -10 he is 12 away and outside.
    auto farthestGoal = [&](float pointX) {
        AIBaseKnowledgeData own{.CharacterEntity = hero,
                                .CurrentWeapon = {.WeaponRange = 15, .AttackWithMoveAngle = 90},
                                .Position = {2, 0, 0}};
        ObjectiveInfo point{.IsValid = true, .Position = {pointX, 0, 0}, .Radius = 3.5f};
        float farthest = 0;
        for (int i = 0; i < 50; i++) {
            auto request = PathfindingRequestHelper::GetRequest(
                world.All, random, ActionType::AttackSelectedEnemyWithMove, Team::Team1, own,
                {.SelectedTarget = enemy, .Objective = point});
            farthest = std::max(farthest, glm::distance(request.Goal, point.Position));
        }
        return farthest;
    };
    // Not one draw may leave the radius, although the enemy is 18 away and the weapon reaches only
    // 15.
    EXPECT_LT(farthestGoal(0), 3.5f);
    EXPECT_GT(farthestGoal(-10), 15) << "he isn't there yet";
}

TEST(BotChoice, WhatNoBotCanKnowEndsTheChoiceNotTheStep) {
    BotWorld world{"AISelectionCurrentActionSystem", "AIConsiderationInputCleanupSystem"};
    // The choice has no answer for HasObjective. The only action would be worth 1, yet none is
    // taken, and Step() has to return as usual.
    world.SetActions({{{1, false}}}, AIConsiderationType::HasObjective);
    world.Step();
    EXPECT_EQ(world.Own<AIAgentData>().CurrentActionId, AIAgentData::NoAction);
}

TEST(BotUpkeep, DecisionsAreDueInTime) {
    BotWorld world{"AIManagmentAgentSystem"};
    // The system reports a due decision by switching on AIExtendedKnowledgeData, so its enabled
    // bit is the answer.
    auto isDue = [&] { return world.All.IsEnabled<AIExtendedKnowledgeData>(world.Agent); };
    auto& data = world.Own<AIAgentData>();
    // Has to be true here, or each step would be due and the timeout wouldn't show.
    world.Own<AIBaseKnowledgeData>().HasPath = true;
    // With steps of 0.02 s, 0.03 and then 0.01 are left, and the third step uses it up. The
    // decision stays due afterwards, as no system in this world makes it and sets a new timeout.
    data.NextActionUseTimeout = 0.05f;
    data.NextAbilityUseTimeout = 2;
    std::vector<bool> due;
    for (int i = 0; i < 4; i++) {
        world.Step();
        due.push_back(isDue());
    }
    EXPECT_THAT(due, ElementsAre(false, false, true, true));

    world.Own<AIBaseKnowledgeData>().HasPath = false;
    // A long timeout, to show that a missing path overrides it and sets it to 0.
    data.NextActionUseTimeout = 5;
    world.Step();
    EXPECT_TRUE(isDue() && data.NextActionUseTimeout == 0) << "who has no path chooses in every step";

    // Waiting to come back, he remembers his health but is dead.
    world.All.Add(world.Player, RespawnData{});
    // While he waits to respawn, nothing is sent for him and the time until his next ability
    // stands still.
    float timeout = data.NextAbilityUseTimeout;
    world.Step();
    EXPECT_FALSE(world.All.IsEnabled<AIResultInputData>(world.Agent));
    EXPECT_EQ(data.NextAbilityUseTimeout, timeout);
}

TEST(BotUpkeep, ABotPlaysForWhoHasLostHisConnection) {
    BotWorld world{"AIManagmentAgentSystem"};
    auto& connections = dynamic_cast<IConnectHandlerSystem&>(*world.FindSystem("AIManagmentAgentSystem"));
    // Player and agent must switch together, so each call also compares BotPlayer on the one with
    // EnabledStateTag on the other.
    auto isBot = [&] {
        bool isBot = world.All.IsEnabled<BotPlayer>(world.Player);
        EXPECT_EQ(world.All.IsEnabled<EnabledStateTag>(world.Agent), isBot);
        return isBot;
    };
    connections.SetStatus(5, true);
    EXPECT_FALSE(isBot());
    // From here on the agent's entity is disabled, and the loss of the connection has to reach it
    // all the same.
    world.All.SetDisabled(world.Agent, true);
    connections.SetStatus(4, false);
    EXPECT_FALSE(isBot()) << "that was somebody else";
    connections.SetStatus(5, false);
    EXPECT_TRUE(isBot());
    EXPECT_TRUE(world.Of<PlayerInputData>(world.Player).Active);

    // This is what the bot steered last. It would stay in the input after the human is back, so
    // his return has to clear it.
    world.Of<PlayerInputData>(world.Player).Movement = {0, 1};
    connections.SetStatus(5, true);
    EXPECT_EQ(world.Of<PlayerInputData>(world.Player).Movement, glm::vec2(0)) << "he runs on by himself";
}

TEST(BotInput, TurnsTheShortWayAtItsOwnPace) {
    BotWorld world{"AIInputResultSystem"};
    // From 350 to 10 it is 20 by way of 360, or 340 the other way. At 4 a step he comes to 370 in
    // five steps, with no wrapping in between; the sixth sets the heading to 10 itself.
    world.Of<PlayerInputData>(world.Player).Rotation = 350;
    world.Own<AIResultInputData>() = {.RotationSpeed = 4, .LookRotation = 10};
    std::vector<float> headings;
    for (int i = 0; i < 6; i++) {
        world.Step();
        headings.push_back(world.Of<PlayerInputData>(world.Player).Rotation);
    }
    EXPECT_THAT(headings, ElementsAre(354, 358, 362, 366, 370, 10));
}

TEST(BotInput, SteersByWhereTheHeroFaces) {
    BotWorld world{"AIInputResultSystem"};
    auto& result = world.Own<AIResultInputData>();
    // The turn to 90 is done in the first step, so the waypoint lies straight ahead and shows in
    // the y of Movement. Its height of 3 plays no part.
    result = {.RotationSpeed = 360, .LookRotation = 90, .PathWaypoint = {7, 3, 0}};
    auto movement = [&] {
        world.Step();
        return world.Of<PlayerInputData>(world.Player).Movement;
    };
    // Each step covers half of what is missing: from 0 to 0.5, then to 0.75 on the way to 1.
    EXPECT_NEAR(movement().y, 0.5f, 1e-5f);
    EXPECT_NEAR(movement().y, 0.75f, 1e-5f);
    // So near a waypoint the wanted movement is 0, and it is approached by halves too, from 0.75
    // to 0.375. Stop, below, doesn't wait for that and cuts it to 0 at once.
    result.PathWaypoint = {0.05f, 0, 0};
    EXPECT_NEAR(movement().y, 0.375f, 1e-5f);
    result.Stop = true;
    EXPECT_EQ(movement(), glm::vec2(0));
}

TEST(BotInput, WaitsForItsTimeAndItsHero) {
    BotWorld world{"AIInputResultSystem"};
    Entity ability = world.All.Create(AbilityImmutableData{});
    auto& result = world.Own<AIResultInputData>();
    result = {.RotationSpeed = 1, .LookRotation = 5, .Ability = ability};
    // Two things hold the input back: this block and a player who isn't active. Five steps outlast
    // the block, which is then removed, but the inactive player still keeps rotation and ability
    // as they are.
    world.All.Add(world.Agent, AIBlockInputData{0.05f});
    world.Of<PlayerData>(world.Player).Active = false;
    world.Step(5);
    EXPECT_EQ(world.Of<PlayerInputData>(world.Player).Rotation, 0);
    EXPECT_EQ(result.Ability, ability);
    EXPECT_FALSE(world.All.Has<AIBlockInputData>(world.Agent));
    world.Of<PlayerData>(world.Player).Active = true;
    // The waiting ability isn't lost: it is requested in the first free step and then cleared from
    // the result, so that it isn't requested again.
    world.Step();
    EXPECT_TRUE(world.All.Has<AbilityUseRequest>(ability));
    EXPECT_FALSE(result.Ability);
}

TEST(BotLook, GoesByTheActionAndTheTarget) {
    // The way leads to +x, the target was towards +z.
    struct {
        ActionType Action;
        float TargetDistance;
        // In degrees, with 0 for +z and 90 for +x. On the way somewhere, with a weapon range of 8,
        // a target at 9 draws the look and one at 12 doesn't; the attacks look at him even at 30.
        float Heading;
    } cases[] = {{ActionType::MoveToObjectivePosition, 12, 90},
                 {ActionType::MoveToObjectivePosition, 9, 0},
                 {ActionType::StopAndAttackEnemy, 30, 0},
                 {ActionType::AttackSelectedEnemyWithMove, 30, 0},
                 {ActionType::StandIdle, 5, 180}}; // where enemies come from
    for (auto& [action, distance, heading] : cases) {
        BotWorld world{"AILookDirectionSystem"};
        // One row without considerations makes a single action. Its type and the choice of it are
        // written by hand, since no selecting system runs in this world.
        world.SetActions({{}});
        world.Own<Buffer<AIActionImmutableData>>()[0].Type = action;
        world.Own<AIAgentData>().CurrentActionId = 0;
        auto& own = world.Own<AIBaseKnowledgeData>();
        own.TargetEntity = world.Player;
        own.CurrentWeapon.WeaponRange = 8;
        own.PathWaypoint = {3, 0, 0};
        // The first entry is the oldest, and it is the one that counts. Going by the newer {-5, 0}
        // would turn the bot towards -x.
        own.AimPositions = {{0, distance}, {-5, 0}};
        world.Own<AIExtendedKnowledgeData>().EnemyBase = {0, 0, -20};
        world.Step();
        // Who stands idle may look up to 51 degrees to either side of the enemy base, which lies
        // at -z; the other headings have to be exact.
        EXPECT_NEAR(world.Own<AIResultInputData>().LookRotation, heading,
                    action == ActionType::StandIdle ? 51 : 1e-3f)
            << EnumText(action) << " at " << distance;
    }
}

TEST(BotWay, ThatTurnsRoundAWallIsWalkedFromItsBeginning) {
    BotWorld world{"PathFollowSystem"};
    // A wall lies along z = 0, and ends at x = 3.
    PathFollowData follow{.PathIsValid = true};
    // The path begins at z = -1.5, goes round the end of the wall and comes back on the other side
    // at z = 1.
    for (const glm::vec3& point :
         {glm::vec3(1, 0, -1.5f), {3, 0, -1.5f}, {4, 0, 0}, {3, 0, 1}, {0, 0, 1}, {-2, 0, 1}})
        follow.Path.Add(point);
    world.All.Add(world.Agent, follow);
    auto steersFrom = [&](glm::vec3 place) {
        world.Own<AIBaseKnowledgeData>().Position = place;
        world.Step();
        return world.Own<PathFollowData>().Waypoint;
    };
    // The way back passes 1.4 from here, while the first point is 1.86 away. Going by the nearest
    // part of the path would steer him into the wall.
    EXPECT_LT(steersFrom({-0.5f, 0, -0.4f}).z, 0) << "the other side of the wall is nearer";
    EXPECT_GT(steersFrom({3, 0, -1.4f}).x, 3);
    EXPECT_GT(steersFrom({4, 0, 0}).z, 0);
    EXPECT_LT(steersFrom({2, 0, 0.9f}).x, 2);
}

TEST(BotWay, OfASinglePointIsWalkedToItsEnd) {
    BotWorld world{"PathFollowSystem"};
    PathFollowData follow{.PathIsValid = true};
    follow.Path.Add({4, 0, 0});
    world.All.Add(world.Agent, follow);
    // At 0 and 2 he is still on his way to x = 4, at 3.9 he has arrived. The path stays valid
    // throughout, although a single point has no stretch to follow.
    for (float x : {0.0f, 2.0f, 3.9f}) {
        world.Own<AIBaseKnowledgeData>().Position = {x, 0, 0};
        world.Step();
        EXPECT_TRUE(world.Own<PathFollowData>().PathIsValid) << x;
        EXPECT_EQ(world.Own<PathFollowData>().PathIsComplete, x > 3) << x;
    }
}

TEST(BotKnowledge, AimIsLateByTheSkill) {
    BotWorld world{"AIUpdateBaseKnownledgeSystem"};
    Entity hero = world.All.Create(LocalTransform{}, LocalToWorld{}, HpData{.Hp = 5, .MaxHp = 10});
    Entity enemy = world.All.Create(LocalTransform{}, LocalToWorld{}, HpData{.Hp = 5, .MaxHp = 10});
    // The agent finds its hero through the player: OwnerPlayerEntityData leads to him, and this
    // leads on to the hero.
    world.All.Add(world.Player, ControllableEntityData{.Entity = hero});
    world.All.Add(world.Agent, PathFollowData{});
    world.Own<AIExtendedKnowledgeData>().SelectedTarget.Entity = enemy;
    auto& own = world.Own<AIBaseKnowledgeData>();
    auto aims = [&] {
        std::vector<float> aims;
        for (glm::vec2 aim : own.AimPositions)
            aims.push_back(aim.x);
        return aims;
    };
    // The enemy moves by 1 before each step, so every recorded x tells in which step he was seen.
    auto step = [&](int lag) {
        world.Own<AIImmutableData>().AimLagCount = lag;
        world.Of<LocalTransform>(enemy).Position.x += 1;
        world.Step();
    };
    for (int i = 0; i < 5; i++)
        step(3);
    // Of five positions the newest three are kept, the oldest first. Since a bot looks at the
    // oldest, a longer list means a later aim.
    EXPECT_THAT(aims(), ElementsAre(3, 4, 5));
    EXPECT_EQ(own.HealthPercent, 0.5f);
    step(1);
    EXPECT_THAT(aims(), ElementsAre(6)) << "a better bot forgets the past";
    step(0);
    EXPECT_TRUE(own.AimPositions.empty());

    // While the player waits to respawn, the hero's 0 isn't taken over, and 5 of 10 remains the
    // last known health.
    world.All.Add(world.Player, RespawnData{});
    world.Of<HpData>(hero).Hp = 0;
    step(1);
    EXPECT_EQ(own.HealthPercent, 0.5f);
}

TEST(BotKnowledge, WhoComesByGemsNeedsAnotherWay) {
    BotWorld world{"AIUpdateBaseKnownledgeSystem"};
    Entity hero = world.All.Create(LocalTransform{}, LocalToWorld{}, HpData{.Hp = 5, .MaxHp = 10},
                                   Buffer<CharacterGem>());
    world.All.Add(world.Player, ControllableEntityData{.Entity = hero});
    world.All.Add(world.Agent, PathFollowData{.PathIsValid = true});
    world.All.Add(world.Agent, PathfindingRequest{});
    auto hasPath = [&] {
        world.Step();
        return world.Own<AIBaseKnowledgeData>().HasPath;
    };
    EXPECT_TRUE(hasPath());
    world.Of<Buffer<CharacterGem>>(hero).push_back({});
    EXPECT_FALSE(hasPath()) << "this one may lead through a barrier";
    // A cost in the request marks the path as one that was searched for a carrier of gems, so it
    // counts again.
    world.Own<PathfindingRequest>().ShunnedCost = 5;
    EXPECT_TRUE(hasPath());
}

TEST(BotAbilities, AreUsedWhereTheyMakeSense) {
    EntityManager all;
    // The lift wants an enemy who is neither too near nor beyond the AbilityRange of 12: 8 is
    // right, 4 and 13 aren't.
    Entity lift = BakeComponent(all, "GravityLiftAbilityAuthoring", "{}");
    Entity cloak = BakeComponent(all, "InvisibleAbilityAuthoring", "{}");
    Entity activeCloak = BakeComponent(all, "InvisibleAbilityAuthoring", "{}");
    // For a cloak that is on, the answer turns round: yes with an enemy at 7, within the weapon
    // range of 8, and no at 9.
    all.Add<AbilityActivatedTag>(activeCloak);
    Entity other = all.Create(AbilityImmutableData{});
    struct {
        Entity Ability;
        float Distance; ///< of the enemy; 0: nobody is seen
        bool IsUsed;
        int Gems = 0;
    } cases[] = {{lift, 4, false},        {lift, 8, true},     {lift, 13, false},
                 {lift, 0, false},        {cloak, 6, false},   {cloak, 17, true},
                 {cloak, 0, true},        {other, 0, true},    {activeCloak, 7, true},
                 {activeCloak, 9, false}, {other, 0, true, 1}, {cloak, 17, false, 1}}; // they would fall
    for (auto& [ability, distance, isUsed, gems] : cases) {
        AIBaseKnowledgeData own{
            .CurrentWeapon = {.WeaponRange = 8}, .Forward = Math::Forward, .HealthPercent = 1};
        AIExtendedKnowledgeData knowledge{.GemMode = {.CharacterGemCount = gems}};
        // At 0 SelectedTarget keeps its defaults, which means that there is no enemy.
        if (distance > 0) {
            knowledge.SelectedTarget = {
                .Entity = other, .Position = {0, 0, distance}, .Distance = distance, .IsVisible = true};
        }
        AbilitySituation situation(all, Team::Team1, own, knowledge);
        EXPECT_EQ(situation.CanUseAbility(ability, {.AbilityRange = 12}), isUsed)
            << &isUsed - &cases[0].IsUsed;
    }
}

namespace {

// A hero's network id is its place in Network plus 1, and Requested() turns the id back into that
// place. So heroes may be appended or cleared all together, but not taken out singly.
struct ChoosingTeam {
    TestWorld World{"AIChangeHeroSystem", "AIFirstSpawnAutoChangeHeroSystem"};
    EntityManager& All = World.Entities;
    std::vector<Entity> Network;

    Entity AddPlayer(std::initializer_list<int> heroes, float respawnTime, bool isBot = true) {
        // The last hero of the list is the one that he was announced with, so the list can't be
        // empty.
        Entity player = All.Create(PlayerData{}, TeamData{Team::Team1}, BotPlayer{}, RespawnData{respawnTime},
                                   ControllableEntityData{}, FirstSpawnHeroData{*(heroes.end() - 1)});
        All.SetEnabled<BotPlayer>(player, isBot);
        for (int id : heroes) {
            Network.push_back(All.Create(HeroImmutableData{.HeroId = id}, TeamData{Team::Team1},
                                         OwnerPlayerEntityData{player},
                                         NetworkData{static_cast<int>(Network.size()) + 1}));
        }
        NetworkDataUtils::CacheNetworkEntities(All, Network);
        return player;
    }
    /// 0 without a request.
    int Requested(Entity player) {
        // Covers a player who has no such component yet as well as one whose request was switched
        // off.
        if (!All.IsEnabled<ChangePlayerHeroRequestData>(player)) return 0;
        int id = All.Get<ChangePlayerHeroRequestData>(player).HeroNetworkId;
        return All.Get<HeroImmutableData>(Network.at(id - 1)).HeroId;
    }
};
// Gives each test one world; the test that needs a new one for every seed uses ChoosingTeam alone.
struct HeroChoice : ChoosingTeam, testing::Test {};

} // namespace

TEST_F(HeroChoice, TeammatesNeverChooseTheSameHero) {
    for (int i = 0; i < 20; i++) {
        Entity first = AddPlayer({7, 8}, 0);
        Entity second = AddPlayer({7, 8}, 0);
        World.Step();
        // Only 7 and 8 together make 15: two equal choices would give 14 or 16, and a missing
        // request 7 or 8.
        EXPECT_EQ(Requested(first) + Requested(second), 15);
        // Nothing may stay for the next round, in which two new players share the same heroes and
        // the ids begin at 1 again.
        for (Entity entity : Network)
            All.Destroy(entity);
        Network.clear();
        All.Destroy(first);
        All.Destroy(second);
    }
}

TEST_F(HeroChoice, EverybodyBeginsWithTheHeroThatTheMatchWasAnnouncedWith) {
    for (int i = 0; i < 5; i++) {
        // No other player has these ids, so nobody competes for a hero and the announced one, the
        // last, has to win.
        const int hero = 10 * i;
        Entity player = AddPlayer({hero + 1, hero + 2, hero + 3, hero + 4}, 0);
        World.Step();
        EXPECT_EQ(Requested(player), hero + 4);
    }
}

TEST_F(HeroChoice, NobodyIsLeftWithoutAHero) {
    Entity first = AddPlayer({7}, 0);
    Entity second = AddPlayer({7, 9}, 0.05f, false);
    Entity third = AddPlayer({9, 7}, 0.05f, false);
    World.Step();
    EXPECT_EQ(Requested(first), 7);
    EXPECT_EQ(Requested(second), 0) << "a human has time until his spawn";
    // With their time up both must get a hero: 9 is the last free one, so the third can only
    // double one that is already played.
    for (Entity player : {second, third})
        All.Get<RespawnData>(player).Time = 0;
    World.Step();
    EXPECT_EQ(Requested(second), 9);
    EXPECT_EQ(Requested(third), 7) << "teammates play all that he has: he gets the one he began with";
}

TEST_F(HeroChoice, BotsLeaveAHumanOneToChangeTo) {
    Entity human =
        AddPlayer({7, 8}, 0, false); // whose other hero is the only one that the bot could change to
    Entity bot = AddPlayer({7, 9}, 0);
    World.Step();
    EXPECT_EQ(Requested(human), 8);
    EXPECT_EQ(Requested(bot), 9);
    for (Entity player : {human, bot})
        All.SetEnabled<ChangePlayerHeroRequestData>(player, false);
    // Places 1 and 3 are the human's 8 and the bot's 9, so now each plays the hero that he asked
    // for. The bot could still change to 7, which is also all that the human has left.
    All.Add(Network[1], ControlledHeroData{});
    All.Add(Network[3], ControlledHeroData{});
    for (int i = 0; i < 20; i++) {
        // The delay between two changes is taken away, so each of the 20 steps is a new chance to
        // ask for 7.
        All.Remove<BotChangeHeroDelayTimer>(bot);
        World.Step();
        EXPECT_EQ(Requested(bot), 0);
    }
}

TEST_F(HeroChoice, BotsHeedTheLevelsList) {
    // The list wins over the announced hero: this player was announced with 9 and gets 8. The
    // block switches the changing system off, as the last line checks.
    AiGlobalMatchSettings settings{.BlockHeroRepick = true};
    settings.EnemyAllowedHeroes = {8};
    All.Create(settings);
    Entity player = AddPlayer({7, 8, 9}, 0);
    World.Step();
    EXPECT_EQ(Requested(player), 8);
    EXPECT_FALSE(World.FindSystem("AIChangeHeroSystem")->Enabled);
}

TEST(FirstHeroChoice, TheFirstBotOfAMatchMayChooseEarlyOrLate) {
    int early = 0;
    for (int seed = 1; seed <= 40; seed++) {
        Engine::Random::Seed(seed);
        ChoosingTeam team;
        Entity bot = team.AddPlayer({7}, 10);
        team.World.Step();
        // Half of his 10 seconds are gone, and a bot that chooses early has asked for 7 by now. At
        // an even chance about 20 of the 40 would, well within the bounds of 9 and 31.
        team.All.Get<RespawnData>(bot).Time = 5;
        team.World.Step();
        early += team.Requested(bot) == 7;
    }
    EXPECT_GT(early, 8);
    EXPECT_LT(early, 32);
}

TEST(BotTaunts, TheSignFitsTheMoment) {
    // Nothing here calls for a sign. Each case starts from this state and changes only what its
    // sign depends on.
    AIExtendedKnowledgeData quiet{.DistanceToAllyBase = 20, .AllyTeamCount = 3, .EnemyTeamCount = 3};
    auto with = [&](auto change) {
        AIExtendedKnowledgeData knowledge = quiet;
        change(knowledge);
        return knowledge;
    };
    auto holding = with([](auto& now) { now.Objective.IsUnderControl = true; });
    // The values are compared with the Id in TauntRequestData, from 0 for WellPlayed to 4 for
    // ThankYou; -1 stands for no request at all.
    enum { None = -1, WellPlayed, TooEasy, Oops, ComeOn, ThankYou };
    Entity somebody{1, 1};
    struct {
        float Health;
        AIExtendedKnowledgeData Knowledge;
        int Sign;
    } cases[] = {
        {1, quiet, None},
        {1, with([](auto& now) { now.EnemyTeamCount = 2; }), WellPlayed},
        {0.4f, quiet, Oops},
        {1, with([](auto& now) { now.DistanceToAllyBase = 3; }), Oops},
        {1, holding, ComeOn},
        {1, with([](auto& now) { now.ClosestAlly.Distance = 3; }), ThankYou},
        {1, with([](auto& now) {
             now.GemMode.IsAllyOvertime = true;
             now.EnemyTeamCount = 1;
         }),
         TooEasy},
        // Not while somebody could shoot at him
        {1, with([&](auto& now) {
             // Only one enemy is left, which would be worth a sign, but a visible target keeps him
             // quiet even at 22.
             now.SelectedTarget = {somebody, 1, {}, 22, true}, now.EnemyTeamCount = 1;
         }),
         None},
        {1, with([&](auto& now) {
             // A merely potential target does the same at 9, although he is out of sight.
             now.PotentialTarget = {somebody, 1, {}, 9, false}, now.EnemyTeamCount = 1;
         }),
         None},
    };
    for (auto& [health, knowledge, sign] : cases) {
        BotWorld world{"AITauntUsageSystem"};
        world.All.Add(world.Agent, AITauntUsageData{1, 1});
        world.Own<AIBaseKnowledgeData>().HealthPercent = health;
        world.Own<AIExtendedKnowledgeData>() = knowledge;
        world.Step();
        auto* taunt = world.All.Find<TauntRequestData>(world.Player);
        EXPECT_EQ(taunt ? taunt->Id : None, sign) << sign;
    }
}

TEST(BotSetUp, ASingleHumanMeetsBotsMadeForHim) {
    TestWorld world{"AIInitializationSystem", "AIDifficultySystem"};
    EntityManager& all = world.Entities;
    std::vector<Entity> heroes;
    for (Team team : {Team::Team1, Team::Team1, Team::Team2}) {
        Entity player = all.Create(PlayerData{}, TeamData{team}, BotPlayer{});
        // heroes is still empty for the first player, so he is the human; the two after him are
        // bots, one in each team.
        all.SetEnabled<BotPlayer>(player, !heroes.empty());
        heroes.push_back(
            all.Create(HeroImmutableData{}, OwnerPlayerEntityData{player}, HpData{.MaxHp = 100}));
        // The factors for health have to reach the heroes even while their entities are disabled.
        all.SetDisabled(heroes.back(), true);
    }
    // A score of 9 is one short of the second difficulty entry, which begins at 10 and triples the
    // damage.
    Entity settings =
        all.Create(AiGlobalMatchSettings{.AllyHealthMult = 0.5f, .EnemyHealthMult = 1.255f},
                   Buffer<AIDynamicDifficultyData>{{0, {}, {}}, {10, {.DamageMultiplier = 3}, {}}},
                   CapturePointScoreData{.Team1Score = 9});
    all.Create(AIAgentInitData{}, Buffer<AIActionImmutableData>(), Buffer<AIConsiderationImmutableData>());
    world.Step();

    std::vector<int> hp;
    for (Entity hero : heroes)
        hp.push_back(all.Get<HpData>(hero).MaxHp);
    // The human's hero keeps 100, his ally gets 100 * 0.5 = 50, and the enemy 100 * 1.255 = 125.5,
    // cut to 125.
    EXPECT_THAT(hp, ElementsAre(100, 50, 125));
    EXPECT_EQ(all.Get<AiGlobalMatchSettings>(settings).LocalPlayerTeam, Team::Team1);
    EXPECT_TRUE(all.Each<With<AIAgentInitData>>().IsEmpty());
    EXPECT_EQ(all.Each<With<AIAgentData>>().Count(), 3);

    // The better the human's team stands, the better the bots play; the agent of the human stays as it is.
    auto skills = [&] {
        std::vector<float> skills;
        for (auto [agent, data, own] : all.Each<const AIImmutableData, AIBaseKnowledgeData>()) {
            // No system in this world gives the agents a hero, so the lambda does it while it
            // reads their skills.
            own.CharacterEntity = heroes[1];
            skills.push_back(data.Skill.DamageMultiplier);
        }
        return skills;
    };
    // Called only for that side effect: the agents need their hero before the next step.
    skills();
    world.Step();
    EXPECT_THAT(skills(), ElementsAre(1, 1, 1));
    all.Get<CapturePointScoreData>(settings).Team1Score = 10;
    world.Step();
    // At 10 the second entry applies, but to the two bots only; the first agent belongs to the
    // human.
    EXPECT_THAT(skills(), ElementsAre(1, 3, 3));
}

TEST(BotSetUp, OnePointBehindNobodyPlaysWorse) {
    for (const char* preset : {"Presets/Levels/AI", "Presets/Levels/GemAI"}) {
        TestWorld world{"AIDifficultySystem"};
        EntityManager& all = world.Entities;
        CommandBuffer commands(all);
        // The preset writes through the command buffer, so the singleton can only be fetched after
        // Play().
        Assets::Load<AILevelPreset>(preset)->Initialize({all.Create(), &commands, &all});
        commands.Play();
        auto& settings = all.GetSingleton<AiGlobalMatchSettings>();
        // Written by hand, as this world has no AIInitializationSystem.
        settings.IsSinglePlayerMatch = true;
        settings.LocalPlayerTeam = Team::Team1;
        auto& score = all.Get<CapturePointScoreData>(all.Create(CapturePointScoreData{}));
        Entity agent = all.Create(AIImmutableData{.Team = Team::Team1},
                                  AIBaseKnowledgeData{.CharacterEntity = all.Create(HeroImmutableData{})});
        world.Step();
        // A copy, so the next step can't change what it is compared with. The step before has
        // already fitted the skill to an even score.
        AISkillData before = all.Get<AIImmutableData>(agent).Skill;
        score.Team2Score = 1;
        world.Step();
        EXPECT_EQ(all.Get<AIImmutableData>(agent).Skill, before) << preset;
    }
}
