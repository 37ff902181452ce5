// A tutorial on a level of a few objects, from its preset to the ordinary match that follows it.
#include <gmock/gmock.h>

#include "engine/json/json.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/tutorial_data.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/player_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/shown_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

namespace {

// Plays tutorials with one human player and one bot on a level that each test builds from linked
// objects. A preset written as JSON names those objects by their link ids; Begin reads it, lets it
// set up the level and steps once. From then on Start asks for a step as the client would, the
// test brings about its condition by changing components, and the shown output tells how it ended.
// Objects and heroes must therefore exist before Begin, since the preset looks them up there.
struct TutorialTest : testing::Test {
    ShownMatch Match{"TutorialInitializationSystem",
                     "TutorialInputSystem",
                     "GemLifeTimeSystem",
                     "SafeZoneSystem",
                     "TauntInputSystem",
                     "TutorialActiveSystem",
                     "TutorialLogicSystem",
                     "TutorialOutputSystem",
                     "EnabledStateActualizationSystem"};
    // The members below are made through All and Match, so these two have to be declared first.
    EntityManager& All = Match.All;
    Entity Hero = AddHero(Team::Team2, 11);
    Entity Player = Match.PlayerOf(Hero);
    // This is the player and not his hero. He becomes a bot in Begin, so a test that never calls
    // it has two ordinary players.
    Entity Bot = Match.PlayerOf(AddHero(Team::Team1, 12));

    // The hero is tied to his player by network id and gets the hero id by which a preset refers
    // to him.
    Entity AddHero(Team team, int heroId) {
        Entity hero = Match.AddPlayerWithHero(team);
        auto& data = All.Get<HeroImmutableData>(hero);
        data.PlayerNetworkId = Match.Id(Match.PlayerOf(hero));
        data.HeroId = heroId;
        return hero;
    }
    // The link id is what a preset calls the object. It also gives the network id, 500 + linkId,
    // and the x coordinate, so a position tells which object it came from: x = 7 is object 7.
    template<class... Components>
    Entity AddObject(int linkId, Components... components) {
        return All.Create(SceneObjectLinkedData{linkId}, NetworkData{500 + linkId}, EnabledStateTag{},
                          LocalTransform{{linkId, 0, 0}}, LocalToWorld{}, components...);
    }
    bool IsSeen(Entity object) { return QuarvelSystemBase::IsEntityEnabled(All, object); }
    bool IsOn(std::string_view system) { return Match.FindSystem(system)->Enabled; }

    void Begin(std::string_view preset) {
        All.Add<BotPlayer>(Bot);
        // The type is found by name and filled through its field table, the way content is loaded,
        // so the tests also cover the names of the preset's fields.
        const ContentType* type = ContentTypes::Find("TutorialLevelPreset");
        auto content = type->Make();
        Json::Read(preset, *type->Fields, type->FieldsIn(*content));
        // Initialize records its changes in the buffer, and they reach the entities with Play. The
        // step has to come after it, or the systems would run on a level without a tutorial.
        CommandBuffer commands(All);
        As<ILogicLevelPreset>(content.get())->Initialize({Match.Level, &commands, &All});
        commands.Play();
        Match.Step();
    }
    void Start(int step) {
        // The request is input of the player, so it takes effect in the step that follows and may
        // also be turned down.
        Match.Send(Player, ITutorialSlideInputComponent{{}, step});
        Match.Step();
    }
    /// Of the steps so far, whether each was done.
    std::vector<bool> Ends() {
        // The history of the shown value is returned, not the last value: an entry is added when a
        // step ends, true if it was done and false if it failed. An empty list means that nothing
        // has ended yet.
        return Match.Shown<ITutorialOutputComponent, "IsConditionFrameCompleted">(Player).All;
    }
    // The network id of the object to walk to, or 0 if there is none.
    int MovePoint() { return Match.Shown<ITutorialOutputComponent, "MovePoint">(Player).Value; }
    auto& Bots() { return Match.Shown<ITutorialOutputComponent, "Bots">(Player).Value; }
    // Holds while the player is in the tutorial; the component is gone once the ordinary match has
    // begun.
    TutorialPlayerData& Tutorial() { return All.Get<TutorialPlayerData>(Player); }
};

} // namespace

TEST_F(TutorialTest, IsPlayedThrough) {
    // The link ids 1 to 8 are those that the preset below refers to.
    Entity flag = AddObject(1), barrier = AddObject(2);
    Entity first = AddObject(3, HpData{.Hp = 5, .MaxHp = 5}),
           second = AddObject(4, HpData{.Hp = 5, .MaxHp = 5});
    Entity firstLink = AddObject(5), secondLink = AddObject(6);
    // The two places for gems. Their x of 7 and 8 later shows which gem came to which.
    AddObject(7);
    AddObject(8);
    std::vector<Entity> gems;
    for (int i = 0; i < 2; i++)
        gems.push_back(All.Create(GemData{}, LocalTransform{}, LocalToWorld{}, EnabledStateTag{}));
    All.Create(GemGrabModeStaticData{.AllGems = {gems[0], gems[1]}}, GemGrabModeDynamicData{});
    All.Add<Buffer<CharacterGem>>(Hero);
    // The cooldown of 9 is there to be replaced by the preset's start progress.
    Entity ability = All.Create(AbilityImmutableData{.AbilityId = 90}, OwnerCharacterImmutableData{Hero},
                                UltimateAbilityDynamicData{}, ActiveAbilityData{}, AbilityCooldownData{9});

    // The steps are listed in no order.
    Begin(R"({"StartHeroId": 11, "Barrier": 2, "GemSpawns": [7, 8], "FirstGemDelay": 0.1,
        "FirstGemsSpawnPeriod": 0.2, "PlayerFactorDamage": 3,
        "_systemsStepsDisable": ["GemLifeTimeSystem", "SafeZoneSystem"], "_systemsMatchDisable": ["TauntInputSystem"],
        "PlayerAbilityProgresses": [{"AbilityId": 90, "StartProgress": 0.5, "DisableOnStart": true}],
        "Steps": [
            {"Index": 2, "Condition": "Death", "DeathObjects": [
                {"DeathObject": 3, "LinkObject": 5, "IsBot": true}, {"DeathObject": 4, "LinkObject": 6},
                {"DeathObject": 99}], "SelectedObjects": [3]},
            {"Index": 0, "Condition": "Move", "MoveObject": 1, "SelectedObjects": [1],
                "_systemsEnable": ["SafeZoneSystem"]},
            {"Index": 1, "Condition": "Collect", "SpawnGems": true, "EnableBarrier": true,
                "EnableAbilities": [90]}]})");
    Match.Step();
    // What a step selects, and the barrier, stays hidden until its step begins.
    for (Entity hidden : {flag, barrier, first})
        EXPECT_TRUE(All.IsDisabled(hidden));
    // Two systems are off for the steps and one for the whole match. The difference shows as soon
    // as step 0 turns SafeZoneSystem on, and again after the tutorial.
    EXPECT_FALSE(IsOn("GemLifeTimeSystem") || IsOn("SafeZoneSystem") || IsOn("TauntInputSystem"));
    EXPECT_TRUE(All.Has<BlockRespawnTag>(Bot));
    EXPECT_EQ(All.Get<UltimateAbilityDynamicData>(ability).ChargeProgress, 0.5f);
    EXPECT_EQ(All.Get<AbilityCooldownData>(ability).RemainTime, 0.5f);
    EXPECT_EQ(All.Get<PlayerData>(Player).LastSpawnedEntity, Hero);

    // Steps go by their Index: 0 is the second in the list.
    Start(0);
    EXPECT_TRUE(IsSeen(flag) && IsOn("SafeZoneSystem"));
    EXPECT_EQ(MovePoint(), Match.Id(flag));
    // No detection system runs here, so the test writes itself who stands at the flag.
    auto& stimuli = All.Get<Buffer<DetectionTriggerStimulus>>(flag);
    stimuli = {{Match.AddHero(Bot)}};
    Match.Step(3);
    EXPECT_THAT(Ends(), IsEmpty()) << "only a bot is there";
    stimuli = {{Hero}};
    Match.Step(2);
    EXPECT_THAT(Ends(), ElementsAre(true));
    EXPECT_THAT(Match.Handler.Jumps, ElementsAre(Match.Id(Player)));
    EXPECT_EQ(MovePoint(), 0);
    EXPECT_FALSE(IsSeen(flag));

    // A gem comes into play when it gets the position of its spawn object: gem 0 that of object 7,
    // gem 1 that of object 8.
    auto isInPlay = [&](int gem) { return All.Get<GemData>(gems[gem]).SpawnPosition.x == 7 + gem; };
    // DisableOnStart keeps the ability from charging until a step names it in EnableAbilities, as
    // step 1 does.
    EXPECT_TRUE(All.Has<TutorialBlockAbilityChargeTag>(ability));
    Start(1);
    EXPECT_FALSE(All.Has<TutorialBlockAbilityChargeTag>(ability));
    EXPECT_TRUE(IsSeen(barrier));
    // With the step inside Start these are five, too few for the delay of 0.1. Three more are
    // enough for the first gem, while the second has to wait another 0.2.
    Match.Step(4);
    EXPECT_FALSE(isInPlay(0));
    Match.Step(3);
    EXPECT_TRUE(isInPlay(0) && !isInPlay(1));
    Match.Step(10);
    EXPECT_TRUE(isInPlay(1));
    // Gems are handed to the hero directly. One of two must not end the step, so the list of ends
    // keeps its single entry.
    All.Get<Buffer<CharacterGem>>(Hero) = {{gems[0]}};
    Match.Step(2);
    EXPECT_THAT(Ends(), ElementsAre(true));
    All.Get<Buffer<CharacterGem>>(Hero).push_back({gems[1]});
    Match.Step(2);
    EXPECT_THAT(Ends(), ElementsAre(true, true));

    Start(2);
    // Of the objects to be killed just number 3 is marked IsBot, so it alone is shown as one.
    EXPECT_THAT(Bots(), Optional(ElementsAre(Match.Id(first))));
    // The second in the list dies first, and its link object 6 goes with it. Number 99 stands for
    // no object and must not keep the step from ending.
    All.Get<HpData>(second).Hp = 0;
    Match.Step();
    EXPECT_FALSE(All.Exists(secondLink));
    EXPECT_TRUE(IsSeen(first));
    All.Get<HpData>(first).Hp = 0;
    Match.Step();
    EXPECT_TRUE(All.Exists(firstLink)) << "only the first dead takes his along";
    EXPECT_THAT(Ends(), ElementsAre(true, true, true));
    EXPECT_EQ(Bots(), std::nullopt);

    // The lost health shows whether the end of the tutorial restores it.
    Match.Hp(Hero).Hp = 1;
    Match.Send(Player, ITutorialInputComponent{{}, true});
    Match.Step();
    EXPECT_FALSE(All.Has<TutorialPlayerData>(Player) || All.Has<BlockRespawnTag>(Bot));
    EXPECT_THAT(All.Get<Buffer<CharacterGem>>(Hero), IsEmpty()) << "the match that follows has no gems";
    // GemLifeTimeSystem was off for the steps and returns; TauntInputSystem was off for the match
    // and does not.
    EXPECT_TRUE(IsOn("GemLifeTimeSystem") && !IsOn("TauntInputSystem") && !IsOn("TutorialActiveSystem"));
    EXPECT_EQ(Match.Hp(Hero).Hp, 5);
    // Hurt a second time, to tell lasting protection from a single healing at the end.
    Match.Hp(Hero).Hp = 1;
    Match.Step();
    EXPECT_EQ(Match.Hp(Hero).Hp, 5) << "he stays safe";
}

TEST_F(TutorialTest, AStepThatDoesntExistIsNotStarted) {
    Begin(R"({"Steps": [{"Index": 0, "Condition": "Death"}, {"Index": 1, "Condition": "Collect",
        "SpawnGems": true}]})");
    // Starts from 1, since a fall back to step 0 would otherwise go unnoticed.
    Start(1);
    // 2 is the first index past the end of two steps. The limits of int would show arithmetic on
    // the index that overflows before it is checked.
    for (int step : {-1, 2, 511, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()}) {
        Start(step);
        EXPECT_EQ(Tutorial().CurrentStep, 1) << step;
    }
}

TEST_F(TutorialTest, WithoutStepsNoneRuns) {
    // Has to exist before Begin, to catch what is logged while the preset is set up.
    LogLines log;
    Begin("{}");
    Start(0);
    EXPECT_EQ(Tutorial().Condition, TutorialFrameState::None);
    EXPECT_EQ(MovePoint(), 0);
    // The extra parentheses keep the comma of the template arguments from splitting the macro's
    // argument.
    EXPECT_TRUE((Match.Shown<ITutorialOutputComponent, "IsControlsTutorialActive">(Player).Value));
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(TutorialTest, APointMustNotBeLeftOnceItIsBeingCaptured) {
    struct Case {
        Team Owner;
        float Progress;
        int Contesters;
        std::vector<bool> Ends;
    };
    Entity point = AddObject(1, CapturePointOutputData{});
    // The step gives no Index and is still found as number 0.
    Begin(R"({"Steps": [{"Condition": "Point", "CaptureObject": 1}]})");
    // The hero is of Team2. An untouched point decides nothing, nor does one at half progress with
    // him on it. Once he leaves, the step fails, and it fails even if the point is his by then. It
    // is done when his team owns it and he still stands there.
    for (const Case& c : {Case{Team::Unknown, 0, 0, {}}, Case{Team::Unknown, 0.5f, 1, {}},
                          Case{Team::Unknown, 0.5f, 0, {false}}, Case{Team::Team2, 0, 1, {true}},
                          Case{Team::Team2, 0, 0, {false}}}) {
        // The cases share one player, so the ends of the case before have to be forgotten.
        Match.Shown<ITutorialOutputComponent, "IsConditionFrameCompleted">(Player).All.clear();
        All.Get<CapturePointOutputData>(point) = {
            .OwnerTeam = c.Owner, .Progress = c.Progress, .Team2ContestersAmount = c.Contesters};
        Start(0);
        Match.Step(2);
        EXPECT_EQ(Ends(), c.Ends);
    }
}

TEST_F(TutorialTest, EverybodyBeginsAtHisPlaceWithHisHero) {
    Entity bot2 = Match.PlayerOf(AddHero(Team::Team1, 14));
    All.Add<BotPlayer>(bot2);
    // A second hero of the same bot. The preset asks for this one, 15, and not for the 14 he came
    // with.
    Entity reserve = Match.AddHero(bot2);
    All.Get<HeroImmutableData>(reserve) = {.PlayerNetworkId = Match.Id(bot2), .HeroId = 15};
    // The preset gives enemies the places 1, 3 and 4, so number 2 is what remains for the player.
    Entity places[] = {AddObject(1, SpawnPointData{}), AddObject(2, SpawnPointData{}),
                       AddObject(3, SpawnPointData{}), AddObject(4, SpawnPointData{})};
    Begin(R"({"StartHeroId": 11, "EnemySpawnPointCollection": [{"SpawnPointId": 1, "HeroId": 12},
        {"SpawnPointId": 3, "HeroId": 15}, {"SpawnPointId": 4, "HeroId": 12}]})");
    struct {
        Entity Player, Place, Hero;
    } roles[] = {{Bot, places[0], All.Get<ControllableEntityData>(Bot).Entity},
                 {Player, places[1], Hero},
                 {bot2, places[2], reserve}};
    for (auto& role : roles) {
        EXPECT_EQ(All.Get<RespawnData>(role.Player).SpawnPointEntity, role.Place);
        EXPECT_TRUE(All.IsEnabled<RespawnData>(role.Player));
        // A place that was given away stops being a spawn point, so that nobody else can come to
        // it.
        EXPECT_FALSE(All.Has<SpawnPointData>(role.Place));
        // The request is made even for a player whose hero is already the right one.
        EXPECT_EQ(All.Get<ChangePlayerHeroRequestData>(role.Player).HeroNetworkId, Match.Id(role.Hero));
    }
    // The entry asks for hero 12 once more, but his bot already has place 1.
    EXPECT_TRUE(All.Has<SpawnPointData>(places[3])) << "nobody was left for it";
}

TEST_F(TutorialTest, OtherMatchesRunWithoutIt) {
    // Begin was never called, so there is no tutorial and its systems have to turn themselves off.
    Match.Step();
    for (const char* system :
         {"TutorialActiveSystem", "TutorialLogicSystem", "TutorialInputSystem", "TutorialOutputSystem"})
        EXPECT_FALSE(IsOn(system));
    EXPECT_TRUE(IsOn("GemLifeTimeSystem"));
}
