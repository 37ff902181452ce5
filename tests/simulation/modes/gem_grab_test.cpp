// The mode of gems on a small floor: from the spawner into the hands of heroes, and out of them again.
#include "simulation/basics/gameplay_tags.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/movement/blink.h"
#include "simulation/shared/battle_timer_data.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr int ModeLink = 7;

struct GemGrabTest : testing::Test {
    PhysicsMatch Match{{"GemGrabInitializeSystem", "CharacterCollectGemSystem",
                        "CharacterGemBarrierTriggerSystem", "GemInBarrierTriggerSystem", "GemGrabSpawnSystem",
                        "GemAttractionSystem", "CharacterThrowGemsSystem", "GemLifeTimeSystem",
                        "GemGrabScoreUpdateSystem", "GemGrabWinTimerSystem"}};
    EntityManager& All = Match.Entities;
    Entity Timer = All.Create(BattleTimerData{});
    Entity Spawner = All.Create(LocalTransform{{50, 2, 0}}, LocalToWorld{}, GemSpawnerStaticData{3, 1},
                                SceneObjectLinkedData{ModeLink});
    /// No time is a whole number of steps: sums of these are rounded.
    GemGrabModeStaticData Rules{.LinkObjectId = ModeLink,
                                .FirstGemSpawnTime = 1000,
                                .GemSpawnPeriod = 0.09f,
                                .MinGemsToTimer = 2,
                                .TimeToWinBurnout = TimeBasedFloatData({{{0, 0.2f}, {1, 0.1f}}}),
                                .ThrowFromCharacterData = {0.5f, 1, 3, 2},
                                .GemAttractionTime = 0.09f,
                                .DistanceToFullyCollect = 0.25f,
                                .GemInBarriersDestroyTime = 0.09f};

    void Begin() {
        All.Create(Rules, GemGrabModeDynamicData{});
        Match.Step();
    }
    GemGrabModeDynamicData& Mode() { return All.GetSingleton<GemGrabModeDynamicData>(); }

    /// Weightless; heroes pass through it and touch it.
    Entity AddGem() {
        PhysicsCollider sensor(SphereShape{.Radius = 0.5f}, {},
                               {.Response = CollisionResponse::RaiseTriggerEvents});
        return All.Create(LocalTransform{{0, 50, 0}}, LocalToWorld{}, SceneTag{Match.Scene},
                          PhysicsVelocity{}, PhysicsMass::Of(sensor, 1), PhysicsGravityFactor{0}, sensor,
                          EnabledStateTag{}, GemData{});
    }
    Entity AddHero(glm::vec3 position, Team team = Team::Team1) {
        Entity hero = Match.AddHero(position, team, HeroGemsData{}, Buffer<CharacterGem>{}, HeroInBarriers{},
                                    EnabledStateTag{});
        All.SetEnabled<HeroInBarriers>(hero, false);
        return hero;
    }
    Entity AddBarrier(glm::vec3 position) {
        PhysicsCollider box(BoxShape{.Size = {4, 4, 4}}, {},
                            {.Response = CollisionResponse::RaiseTriggerEvents});
        Entity barrier = Match.AddFixed(position, box);
        All.Add<GemBarrierTag>(barrier);
        return barrier;
    }
    /// At rest. The physics know of it from the next step on.
    void Put(Entity gem, glm::vec3 position) {
        CommandBuffer commands(All);
        GemUtils::Throw(All, commands, gem, position, {});
        commands.Play();
        Match.Step();
    }
    void Give(Entity hero, std::initializer_list<Entity> gems) {
        for (Entity gem : gems)
            All.Get<Buffer<CharacterGem>>(hero).push_back({gem});
    }
    std::vector<Entity> Carried(Entity hero) {
        std::vector<Entity> gems;
        for (const CharacterGem& gem : All.Get<Buffer<CharacterGem>>(hero))
            gems.push_back(gem.Gem);
        return gems;
    }
    bool IsInPlay(Entity gem) { return QuarvelSystemBase::IsEntityEnabled(All, gem); }
    /// How many steps pass until the condition holds.
    int StepsUntil(const std::function<bool()>& condition) {
        int steps = 0;
        while (!condition() && steps < 1000) {
            Match.Step();
            steps++;
        }
        return steps;
    }
};

} // namespace

TEST_F(GemGrabTest, GemsComeOneAfterTheOther) {
    Rules.FirstGemSpawnTime = 0.19f;
    std::vector<Entity> gems{AddGem(), AddGem(), AddGem()};
    All.Add<FirstHeroesSpawnDelay>(Match.Level);
    Begin();
    Match.Step(30);
    EXPECT_EQ(Mode().TimeFromLastSpawn, 0) << "nobody is there yet";
    for (Entity gem : gems)
        EXPECT_FALSE(IsInPlay(gem));

    All.Remove<FirstHeroesSpawnDelay>(Match.Level);
    std::vector<int> steps;
    for (Entity gem : gems) {
        steps.push_back(StepsUntil([&] { return IsInPlay(gem); }));
        glm::vec3 place = All.Get<GemData>(gem).SpawnPosition;
        EXPECT_EQ(place.y, 3);
        EXPECT_LE(glm::distance(place, {50, 3, 0}), 3);
        EXPECT_EQ(Match.Position(gem), place);
    }
    EXPECT_THAT(steps, ElementsAre(10, 5, 5));
    Match.Step(20);
    EXPECT_EQ(Mode().SpawnedCount, 3);
    EXPECT_EQ(Mode().TimeFromLastSpawn, 0);
    EXPECT_NEAR(All.Get<GemData>(gems[0]).LifeTime, 0.02f * 30, 0.03f);
}

TEST_F(GemGrabTest, WithoutItsObjectInTheLevelThereIsNoMode) {
    Rules.LinkObjectId = 99;
    Rules.FirstGemSpawnTime = 0;
    Entity gem = AddGem();
    Begin();
    Match.Step(5);
    EXPECT_FALSE(IsInPlay(gem));
    EXPECT_FALSE(All.SingletonEntity<GemGrabModeStaticData>());
}

TEST_F(GemGrabTest, HeroesDrawInOneGemAtATime) {
    Entity first = AddGem(), second = AddGem(), far = AddGem();
    Entity hero = AddHero({0, 1, 0}), rival = AddHero({0.8f, 1, 0}, Team::Team2);
    Begin();
    Put(far, {20, 1, 0});
    Put(second, {20, 1, 5});
    Put(first, {-0.6f, 1, 0});
    Match.Position(second) = {-0.6f, 1, 0.2f};
    Match.Step();
    EXPECT_EQ(All.Get<GemData>(first).AttractionHeroTarget, hero);
    EXPECT_FALSE(All.Get<GemData>(second).AttractionHeroTarget);
    EXPECT_FALSE(All.Has<PhysicsVelocity>(first));
    EXPECT_GT(Match.Position(first).x, -0.6f) << "it is on its way";
    EXPECT_EQ(Mode().Team1Score, 0);

    EXPECT_EQ(StepsUntil([&] { return !IsInPlay(first); }), 5);
    EXPECT_NEAR(glm::distance(Match.Position(first), Match.Position(hero)), 0.25f, 0.01f);
    EXPECT_THAT(Carried(hero), ElementsAre(first));
    EXPECT_EQ(Mode().Team1Score, 1);
    StepsUntil([&] { return !IsInPlay(second); });
    EXPECT_THAT(Carried(hero), ElementsAre(first, second));
    EXPECT_THAT(Carried(rival), IsEmpty());
    auto& log = All.Get<Buffer<MatchLogInfoData>>(Match.Level);
    EXPECT_EQ(log.size(), 2u);
    EXPECT_EQ(std::tuple(log[0].LogType, log[0].Owner), std::tuple(MatchLogType::GemCollect, hero));
}

TEST_F(GemGrabTest, NotEverybodyCollects) {
    Entity ragdoll = All.Create();
    struct Case {
        const char* Name;
        std::function<Entity(Entity hero)> MakeBody; ///< what touches the gem for the hero, who is far away
        bool Collects;
    };
    auto body = [&](auto... components) { return Match.AddBody({0, 1, 0}, components...); };
    const Case cases[] = {
        {"what acts for him",
         [&](Entity hero) { return body(HeroControllableEntityTag{}, OwnerCharacterImmutableData{hero}); },
         true},
        {"his ragdoll",
         [&](Entity hero) {
             All.Add(ragdoll, MasterEntityData{hero});
             return body(RagdollPartData{.Root = ragdoll});
         },
         true},
        {"his ragdoll when he is dead",
         [&](Entity hero) {
             All.Get<HpData>(hero).Hp = 0;
             All.Add(ragdoll, MasterEntityData{hero});
             return body(RagdollPartData{.Root = ragdoll});
         },
         false},
        {"his last body when he is back to life",
         [&](Entity hero) {
             All.Add(ragdoll, MasterEntityData{hero});
             All.Add(ragdoll, HpData{});
             return body(RagdollPartData{.Root = ragdoll});
         },
         false},
        {"his grenade", [&](Entity hero) { return body(OwnerCharacterImmutableData{hero}); }, false},
        {"himself",
         [&](Entity hero) {
             Match.Position(hero) = {0, 1, 0};
             return Entity();
         },
         true},
        {"himself, dead",
         [&](Entity hero) {
             Match.Position(hero) = {0, 1, 0};
             All.Get<HpData>(hero).Hp = 0;
             return Entity();
         },
         false},
        {"himself, invisible",
         [&](Entity hero) {
             Match.Position(hero) = {0, 1, 0};
             All.Add<InvisibleTag>(hero);
             return Entity();
         },
         false},
    };
    Entity gem = AddGem();
    Begin();
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        Entity hero = AddHero({-30, 1, 0});
        Put(gem, {0, 1, 0});
        Entity part = test.MakeBody(hero);
        Match.Step();
        EXPECT_EQ(All.Get<GemData>(gem).AttractionHeroTarget, test.Collects ? hero : Entity());
        All.Destroy(hero);
        All.Destroy(part);
    }
}

TEST_F(GemGrabTest, TheTeamWithEnoughGemsWinsAfterItsCountdown) {
    Entity one = AddHero({0, 1, 0}), two = AddHero({10, 1, 0}, Team::Team2);
    Begin();
    auto hold = [&](int gems1, int gems2) {
        All.Get<Buffer<CharacterGem>>(one).assign(gems1, {});
        All.Get<Buffer<CharacterGem>>(two).assign(gems2, {});
        Match.Step();
        return std::tuple(Mode().LastDominatingTeam, std::round(Mode().ElapsedTimeToWin * 100));
    };
    constexpr Team None = Team::Unknown, One = Team::Team1, Two = Team::Team2;
    EXPECT_EQ(hold(1, 0), std::tuple(None, 20)) << "too few";
    EXPECT_EQ(hold(2, 2), std::tuple(None, 20));
    EXPECT_FALSE(Mode().WasFirstTimer);
    EXPECT_EQ(hold(3, 2), std::tuple(One, 20));
    EXPECT_EQ(hold(3, 2), std::tuple(One, 18));
    EXPECT_EQ(hold(2, 3), std::tuple(Two, 20)) << "the other team begins anew";
    EXPECT_EQ(hold(2, 3), std::tuple(Two, 18));
    EXPECT_EQ(hold(3, 3), std::tuple(None, 20));
    Match.Step(50);
    EXPECT_FALSE(All.Has<FinishBattleData>(Timer));
    EXPECT_EQ(hold(0, 2), std::tuple(Two, 10)) << "late in the match it is over sooner";
    EXPECT_EQ(StepsUntil([&] { return All.Has<FinishBattleData>(Timer); }), 5);
    EXPECT_EQ(All.Get<FinishBattleData>(Timer).WinnerTeam, Two);
    hold(3, 0);
    EXPECT_EQ(std::pair(Mode().Team1Score, Mode().Team2Score), std::pair(0, 2)) << "it is decided";
}

TEST_F(GemGrabTest, TheDeadScatterTheirGems) {
    std::vector<Entity> gems{AddGem(), AddGem(), AddGem(), AddGem()};
    Entity drawnIn = AddGem();
    Entity hero = AddHero({5, 1, 0});
    Begin();
    Give(hero, {gems[0], gems[1], gems[2], gems[3]});
    Put(drawnIn, {5.8f, 1, 0});
    Match.Step();
    ASSERT_EQ(All.Get<HeroGemsData>(hero).AttractionGemEntity, drawnIn);

    // He is gone before anybody looks after his gems.
    All.Get<HpData>(hero).Hp = 0;
    All.SetDisabled(hero, true);
    Match.Position(hero) = {0, 90, 0};
    Match.Step();
    EXPECT_THAT(Carried(hero), IsEmpty());
    EXPECT_EQ(Mode().Team1Score, 0);
    for (int i = 0; i < 4; i++) {
        EXPECT_TRUE(IsInPlay(gems[i]));
        glm::vec3 way = Match.Position(gems[i]) - glm::vec3(5, 1.5f, 0);
        EXPECT_NEAR(glm::length(way), 1, 1e-4);
        EXPECT_NEAR(way.y, 0, 1e-5);
        glm::vec3 next = Match.Position(gems[(i + 1) % 4]) - glm::vec3(5, 1.5f, 0);
        EXPECT_NEAR(glm::dot(way, next), 0, 1e-4) << "a quarter of the circle";
        EXPECT_NEAR(glm::distance(Match.Velocity(gems[i]), 2.0f * way + 3.0f * Math::Up), 0, 1e-4);
    }
    EXPECT_TRUE(IsInPlay(drawnIn));
    EXPECT_EQ(Match.Velocity(drawnIn), glm::vec3(0));
    EXPECT_FALSE(All.Get<GemData>(drawnIn).AttractionHeroTarget);
    EXPECT_FALSE(All.Get<HeroGemsData>(hero).AttractionGemEntity);
}

TEST_F(GemGrabTest, NoGemFallsIntoAWall) {
    Rules.GroundCastRadius = 0.3f;
    Match.AddFixed({2, 1, 0}, PhysicsCollider(BoxShape{.Size = {2, 4, 20}}));
    std::vector<Entity> gems{AddGem(), AddGem(), AddGem(), AddGem(), AddGem(), AddGem()};
    Entity drawnIn = AddGem();
    Entity hero = AddHero({0.4f, 1, 0});
    Begin();
    Buffer<CharacterGem> carried;
    for (Entity gem : gems)
        carried.push_back({gem});
    All.Get<Buffer<CharacterGem>>(hero) = carried;
    Put(drawnIn, {1.2f, 1, 0}); // on its way through the wall
    All.Get<HeroGemsData>(hero).AttractionGemEntity = drawnIn;
    All.Get<HpData>(hero).Hp = 0;
    Match.Step();
    EXPECT_THAT(Carried(hero), IsEmpty());
    gems.push_back(drawnIn);
    for (Entity gem : gems)
        EXPECT_LT(Match.Position(gem).x, 0.75f);
}

TEST_F(GemGrabTest, NoGemStaysInABarrier) {
    Entity carried = AddGem(), loose = AddGem();
    Entity hero = AddHero({0, 1, 0});
    AddBarrier({10, 1, 0});
    Begin();
    Give(hero, {carried});
    Match.Step();
    EXPECT_THAT(Carried(hero), ElementsAre(carried));
    Match.Position(hero) = {10, 1, 0};
    Match.Step();
    EXPECT_TRUE(All.IsEnabled<HeroInBarriers>(hero));
    EXPECT_THAT(Carried(hero), IsEmpty());
    Match.Step(3);
    EXPECT_FALSE(All.Get<GemData>(carried).AttractionHeroTarget) << "he can't take it back in there";
    Match.Position(hero) = {0, 1, 0};
    Match.Step();
    EXPECT_FALSE(All.IsEnabled<HeroInBarriers>(hero));

    All.Get<GemData>(loose).SpawnPosition = {-20, 1, 0};
    Put(loose, {10, 1, 0});
    Match.Step(4);
    Match.Position(loose) = {20, 1, 0};
    Match.Step();
    Match.Position(loose) = {10, 1, 0};
    Match.Velocity(loose) = {0.1f, 0, 0};
    EXPECT_EQ(StepsUntil([&] { return Match.Position(loose).x < 0; }), 5) << "the time begins anew";
    EXPECT_EQ(Match.Position(loose), glm::vec3(-20, 1, 0));
    EXPECT_EQ(Match.Velocity(loose), glm::vec3(0));
}

TEST_F(GemGrabTest, WhoBlinksIntoABarrierLosesHisGemsBeforeIt) {
    Match.AddFixed({0, 4, 0}, PhysicsCollider(BoxShape{.Size = {4, 4, 4}}));
    Entity gem = AddGem();
    Entity hero = AddHero({0, 4, 0});
    Entity ability =
        All.Create(OwnerCharacterImmutableData{hero},
                   BlinkAbilityDynamicData{.Progress = 0.3f, .IsActive = true, .ThrowGemsProgress = 0.5f});
    Begin();
    Give(hero, {gem});
    All.Add<InvisibleTag>(hero);
    All.Add<NoPhysicalHeroTag>(hero);
    All.Add<ImmortalHeroTag>(hero);
    PhysicsCollider none(SphereShape{.Radius = 0.5f}, CollisionFilter::Zero());
    All.Add(hero, none);
    Match.Step();
    EXPECT_THAT(Carried(hero), ElementsAre(gem));

    All.Get<BlinkAbilityDynamicData>(ability).Progress = 0.4f;
    Match.Step();
    EXPECT_THAT(Carried(hero), IsEmpty());
    EXPECT_NEAR(Match.Position(gem).y, 6 + 0.35f + 0.5f, 0.01f) << "on the hill that he blinks through";
    Match.Step();
    EXPECT_TRUE(All.IsEnabled<HeroInBarriers>(hero)) << "as long as he blinks";
    All.Get<BlinkAbilityDynamicData>(ability).IsActive = false;
    All.Remove<ImmortalHeroTag>(hero);
    Match.Step();
    EXPECT_FALSE(All.IsEnabled<HeroInBarriers>(hero));
}
