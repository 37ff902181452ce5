// Bots in a small arena with real bodies: they find their ways, fight and take care of themselves.
#include "simulation/basics/teams.h"
#include "simulation/bots/ability_usage_data.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/navigation/nav_grid_builder.h"
#include "simulation/navigation/path_data.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/player_data.h"
#include "tests/simulation/fixtures/hero_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// The players' input reaches their heroes, and their weapons cool down.
struct PassInput : System {
    void OnUpdate() override {
        for (auto [weapon, cooldown] : Entities().Each<AbilityCooldownData>()) {
            // Stops at zero, so IsActive turns false in the very step in which the time runs out.
            cooldown.RemainTime = std::max(cooldown.RemainTime - DeltaTime(), 0.0f);
            cooldown.IsActive = cooldown.RemainTime > 0;
        }
        for (auto [player, controls, input] :
             Entities().Each<const ControllableEntityData, const PlayerInputData>()) {
            // Inactive input leaves the hero's InputData as it was instead of clearing it; a
            // player whose entity has no ControlledHeroData is passed over.
            if (auto* hero = Entities().Find<ControlledHeroData>(controls.Entity); hero && input.Active)
                hero->InputData = {input.Movement, input.Rotation};
        }
    }
};

/// 30 metres a side, with walls where the test puts them.
struct Bots : testing::Test {
    // Used for both axes. With nodes one metre apart this makes 30 * 30 = 900 nodes.
    static constexpr int Columns = 30;
    HeroWorld World{{"TeleportationTagCleanupSystem", "AnimationRequestCleanupSystem"},
                    {"AIInitializationSystem", "GridModificationSystem"},
                    {"PathfindingSystem", "PathFollowSystem", "AIUpdateBaseKnownledgeSystem",
                     "AIManagmentAgentSystem", "AIUpdateExtendendKnowledgeSystem",
                     "AISelectionCurrentActionSystem", "AIActionPathfindingSystem",
                     "AIConsiderationInputCleanupSystem", "AILookDirectionSystem", "AIAbilityUsageSystem",
                     "AIInputResultSystem", "AimTargetSelectionSystem", "TargetSelectionSystem",
                     "WeaponModifierSystem", "WeaponAimSystem", "WeaponAbilitySystem", "HpSystem"}};
    // Members are set up in the order of their declaration: this refers into World, and Level is
    // created through it, so World has to stay first.
    EntityManager& All = World.Entities;
    Entity Level = All.Create(EnvironmentData{}, EliminationSettings{});
    Entity Floor = World.AddFloor();
    Buffer<AIActionImmutableData> Actions;
    Buffer<AIConsiderationImmutableData> Considerations;

    Bots() { World.AddSystem<PassInput>("MoreLogicGroup"); }

    /// The bots choose it where the facts speak for it: from 0 to 1, or the other way round.
    void AddAction(ActionType type, std::initializer_list<std::pair<AIConsiderationType, bool>> facts) {
        // The id is the position in Actions, which is what lets ActionOf look up a bot's current
        // action by its id.
        AIActionImmutableData action{
            .Id = static_cast<std::uint8_t>(Actions.size()), .Type = type, .ActionTimeout = 0.5f};
        for (auto [fact, isWanted] : facts) {
            // The facts of an action share a total of 1 equally: one fact counts fully, two count
            // 0.5 each.
            float weight = 1 / static_cast<float>(facts.size());
            // A wanted fact of 0.8 gives 0.8 on the rising curve, an unwanted one 0.2 on the
            // falling curve, both before the weight is applied.
            Curve curve{isWanted ? std::vector<CurveKey>{{0, 0, 1, 1}, {1, 1, 1, 1}}
                                 : std::vector<CurveKey>{{0, 1, -1, -1}, {1, 0, -1, -1}}};
            // Considerations of all actions lie in one list, so ids go on counting across actions.
            // They must fit into 8 bits.
            auto id = static_cast<std::uint8_t>(Considerations.size());
            Considerations.push_back({id, fact, SampledAnimationCurve(curve, weight), true});
            action.ConsiderationIds.Add(id);
        }
        Actions.push_back(action);
    }

    Entity AddBot(Team team, glm::vec3 place, bool isBot = true) {
        // Ids start at 1. The hero's network id is the player's plus 10, so the two ranges stay
        // apart for up to ten bots in a test.
        int id = ++_lastId;
        Entity player =
            All.Create(NetworkData{id}, TeamData{team}, PlayerData{.Active = true}, PlayerInputData{},
                       BotPlayer{}, PlayerImmutableData{.MatchId = id, .LogEntity = All.Create()});
        // The component is there either way; for a player who is no bot it is merely switched off.
        All.SetEnabled<BotPlayer>(player, isBot);
        // The place is given on the floor, and the body is lifted above it by its height.
        Entity hero = World.AddHero(place + glm::vec3(0, HeroWorld::Height, 0));
        All.Add(hero, NetworkData{id + 10});
        All.Add(hero, TeamData{team});
        All.Add(hero, OwnerPlayerEntityData{player});
        All.Add(hero, ControlledHeroData{id, {}});
        All.Add(hero, HeroImmutableData{});
        All.Add(hero, HeroDynamicDamageData{Damage(10)});
        All.Add(hero, AimTargetData{});
        All.Add(hero, ActionsBlockData{});
        All.Add(hero, Buffer<VelocityChangeData>{});
        All.Add<WeaponTargetTag>(hero);
        All.Add<CharacterTag>(hero);
        All.Add<EnabledStateTag>(hero);
        All.Add(hero, HealthRegenerationData{.StartDelay = 100, .Timer = 100});
        // Weapon and hero refer to each other: the weapon names its owner, and this collection
        // names the weapon. The hero must therefore exist first.
        All.Add(hero, CharacterAbilitiesCollectionData{{AddWeapon(hero, id)}});
        // Closes the link between player and hero. PassInput follows it to find the hero that the
        // player's input is meant for.
        All.Add(player, ControllableEntityData{.Entity = hero});
        // Each bot brings a spawn point for its team at the place where it starts, which gives a
        // hurt bot somewhere to fall back to.
        All.Create(TeamData{team}, SpawnPointData{}, LocalTransform{place}, LocalToWorld{});
        return hero;
    }

    /// After everything else is there.
    void Start() {
        // The grid is built from the entities present now, so walls have to be placed before. The
        // actions must be complete too, as they are handed over in the next line.
        AddGrid();
        All.Create(AIAgentInitData{.AimCollisionFilter = {}}, Actions, Considerations);
        World.Step();
    }

    glm::vec3 Place(Entity entity) { return All.Get<LocalTransform>(entity).Position; }
    float DistanceTo(Entity entity, glm::vec3 place) {
        // Height is left out: a hero stands above the floor while a point lies on it, so a full
        // distance would never get down to zero.
        glm::vec3 way = Place(entity) - place;
        return glm::length(glm::vec2(way.x, way.z));
    }
    // Returned by reference, so that tests can set the health as well as read it.
    int& Hp(Entity hero) { return All.Get<HpData>(hero).Hp; }
    ActionType ActionOf(Entity hero) {
        // The agent is an entity of its own, tied to the hero only through its base knowledge,
        // hence the search.
        for (auto [agent, own, data] : All.Each<const AIBaseKnowledgeData, const AIAgentData>()) {
            if (own.CharacterEntity == hero) return Actions.at(data.CurrentActionId).Type;
        }
        // A hero without an agent looks the same here as one that chose to stand idle.
        return ActionType::StandIdle;
    }
    template<class Condition>
    bool Until(float seconds, Condition condition) {
        // Counts 0.02 seconds for a step, so one second is about 50 steps. The condition is tested
        // after each step, never before the first.
        for (int i = 0; i < seconds / 0.02f; i++) {
            World.Step();
            if (condition()) return true;
        }
        return false;
    }

private:
    Entity AddWeapon(Entity hero, int player) {
        Entity weapon =
            All.Create(WeaponImmutableData{.FireRate = 5, .FireRoundCount = 1, .DamageMultiplier = 1},
                       OwnerCharacterImmutableData{hero}, AbilityImmutableData{.IsWeapon = true},
                       AbilityUsageRestrictionData{}, AbilityCooldownData{}, ActiveAbilityData{player},
                       EnabledStateTag{}, WeaponModifiersData{}, AimLogicData{}, Buffer<TargetWithDistance>(),
                       AimConeData{.AimParameters = {.Height = 8, .HorizontalAngle = 20, .VerticalAngle = 30},
                                   .TargetingRules = {EEntityRelations::TeamEnemy},
                                   .TargetsSortingMethod = SortingMethod::SortByDistance});
        All.Add(weapon, WeaponDynamicData{.RemainBulletsInFireRound = 1});
        All.Add(weapon, Buffer<BulletsBufferOutput>());
        All.Add(weapon, AIAbilityUsageData{.UseChance = 1, .AttackAngle = 60, .MinAttackRadius = 5});
        return weapon;
    }

    void AddGrid() {
        // The grid is centred on the origin and reaches from -15 to 15 on both axes, so everything
        // a test places should lie within that.
        float half = Columns / 2.0f;
        GridData grid{.NodeDistance = 1,
                      .GridSize = {Columns, Columns},
                      .WorldToGridRatio = {Columns, Columns},
                      .WorldBoundsStartXZ = {-half, -half},
                      .WorldBoundsEndXZ = {half, half},
                      .MaxIndex = Columns * Columns};
        All.Create(grid, NavGridBuilder::Build(All, grid));
    }

    int _lastId = 0;
};

using enum AIConsiderationType;

TEST_F(Bots, FindTheirWayRoundAWallToThePoint) {
    // The wall is 14 metres long and centred, so it ends at x = -7 and x = 7, right across the
    // straight way from z = -8 to z = 8.
    World.AddGround({0, 1, 0}, {14, 2, 1});
    Entity point = All.Create(LocalTransform{{0, 0, 8}}, LocalToWorld{}, CapturePointData{},
                              CapturePointContestersData{});
    AddAction(ActionType::MoveToObjectivePosition, {{DistanceToObjective, true}});
    Entity hero = AddBot(Team::Team1, {0, 0, -8});
    Start();

    float widest = 0;
    EXPECT_TRUE(Until(15,
                      [&] {
                          // Noted at every step, because the hero is back near x = 0 by the time
                          // he arrives.
                          widest = std::max(widest, std::abs(Place(hero).x));
                          return DistanceTo(hero, Place(point)) < 1;
                      }))
        << Place(hero).x << ", " << Place(hero).z;
    // Going past 7, half the wall's length, shows that he went round an end and not through it.
    EXPECT_GT(widest, 7);
}

TEST_F(Bots, GetAwayFromBehindTheEndOfAWall) {
    // From the nearest node, in the middle, the way is free; the bot beside it walks square against the wall.
    All.Create(LocalTransform{{-1.9f, 1, 0.75f}, 1, Math::FromEuler({0, 30, 0})}, LocalToWorld{},
               PhysicsCollider(BoxShape{.Size = {3, 2, 0.1f}}));
    glm::vec3 point(-8, 0, -8);
    All.Create(LocalTransform{point}, LocalToWorld{}, CapturePointData{}, CapturePointContestersData{});
    AddAction(ActionType::MoveToObjectivePosition, {{DistanceToObjective, true}});
    // The nearer end of the turned wall is at about x = -1.9 + 1.5 * cos 30 = -0.6 and z = 0.75 -
    // 1.5 * sin 30 = 0, so the straight line from here to the point runs into it just before that
    // end.
    Entity hero = AddBot(Team::Team1, {-0.45f, 0, 0.45f});
    Start();
    EXPECT_TRUE(Until(8, [&] { return DistanceTo(hero, point) < 1; }))
        << Place(hero).x << ", " << Place(hero).z;
}

TEST_F(Bots, FightAnEnemyWhomTheySeeAndFallBackWhenHurt) {
    // Health counts in both actions in opposite directions: as it drops, the attack loses up to
    // its half share while falling back gains up to 1.
    AddAction(ActionType::AttackSelectedEnemyWithMove, {{HeroHealth, true}, {SelectedEnemyIsVisible, true}});
    AddAction(ActionType::FallbackToSafety, {{HeroHealth, false}});
    Entity hero = AddBot(Team::Team1, {-12, 0, -12});
    Entity enemy = AddBot(Team::Team2, {8, 0, 0});
    // The maximum is raised along with the health, so the enemy still counts as unhurt. He is a
    // bot with the same actions, and would otherwise be drawn to fall back.
    Hp(enemy) = All.Get<HpData>(enemy).MaxHp = 10000;
    All.Get<HeroDynamicDamageData>(enemy) = {}; // he doesn't hurt anybody
    Start();

    // More than 100 must be lost, which takes eleven hits at 10 each, so a single lucky shot is
    // not enough.
    EXPECT_TRUE(Until(10, [&] { return Hp(enemy) < 9900; }));
    EXPECT_EQ(ActionOf(hero), ActionType::AttackSelectedEnemyWithMove);
    // They start about 23.3 metres apart, so the hero must have come closer. The limit is the 8 of
    // the weapon's aim cone and half a metre to spare.
    EXPECT_LT(DistanceTo(hero, Place(enemy)), 8.5f);

    Hp(hero) = 15;
    // One second is twice the ActionTimeout of 0.5 that AddAction sets, which leaves time to
    // change from the attack.
    EXPECT_TRUE(Until(1, [&] { return ActionOf(hero) == ActionType::FallbackToSafety; }));
    // This is the hero's own starting place, where AddBot put the spawn point of his team.
    EXPECT_TRUE(Until(10, [&] { return DistanceTo(hero, {-12, 0, -12}) < 4; }));
}

} // namespace
