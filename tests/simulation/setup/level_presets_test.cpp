// What the presets of a level make of its start record and of its entities.
#include <gmock/gmock.h>

#include "engine/json/json.h"
#include "simulation/bots/behaviour_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_modifier_data.h"
#include "simulation/shared/wind_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/items.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

// Holds one preset made by its registered name and filled from JSON. Fields the text leaves out
// keep the values the type gives them, which several tests rely on to check defaults.
struct Preset {
    std::unique_ptr<Referable> Content;

    Preset(std::string_view name, std::string_view fields) {
        const ContentType* type = ContentTypes::Find(name);
        Content = type->Make();
        Json::Read(fields, *type->Fields, type->FieldsIn(*Content));
    }
    // Works only for presets that implement ISharedLevelPreset; Level asks for that interface
    // itself before it calls this.
    void Change(StartData& data) { As<ISharedLevelPreset>(Content.get())->Initialize(data); }
};

// Applies a preset in the order a match does: first to the start record, then to the entities. The
// record is taken by value, so the caller's copy stays as it was.
struct Level {
    EntityManager All;
    // The root carries a scene tag that points to a separate entity, so tests can check that other
    // entities made by a preset belong to the same scene.
    Entity Root = All.Create(SceneTag{All.Create()});

    Level(std::string_view preset, std::string_view fields, StartData data = {}) {
        Preset content(preset, fields);
        // The call below receives no start record, so whatever the entity part needs from it has
        // to be kept in the content here. Both calls therefore use the same object.
        if (As<ISharedLevelPreset>(content.Content.get())) content.Change(data);
        CommandBuffer commands(All);
        As<ILogicLevelPreset>(content.Content.get())->Initialize({Root, &commands, &All});
        // Commands are only recorded until they are played; without this the tests would find none
        // of the recorded changes.
        commands.Play();
    }
    template<class T>
    T& The() {
        return All.GetSingleton<T>();
    }
};

// All players share one id and name, since the tests tell them apart by their place in the list.
// The single hero has id 1 and level 1.
StartPlayerData Player(Team team, bool isBot, int rating = 0) {
    return {
        .PlayerId = "id", .Team = team, .IsBot = isBot, .Name = "name", .Rating = rating, .Heroes = {{1, 1}}};
}

} // namespace

// When the first human stands on the other side, the two teams change places as a whole. In the
// first case that human is on Team1 and the side is Team2, so Team2, Team1, Unknown becomes Team1,
// Team2, Unknown. An Unknown side or a list without humans changes nothing.
TEST(LevelPresets, TheFirstHumanBeginsOnTheAuthoredSide) {
    using enum Team;
    struct {
        const char* Side;
        std::vector<StartPlayerData> Players;
        std::vector<Team> Expected;
    } cases[] = {
        {"Team2",
         {Player(Team2, true), Player(Team1, false), Player(Unknown, true)},
         {Team1, Team2, Unknown}},
        {"Team2", {Player(Team1, true), Player(Team2, false)}, {Team1, Team2}},
        {"Unknown", {Player(Team1, false)}, {Team1}},
        {"Team2", {Player(Team1, true)}, {Team1}},
    };
    for (auto& [side, players, expected] : cases) {
        StartData data{.Players = players};
        // The doubled braces are escapes for the formatter and come out as single ones.
        Preset preset("SpawnLevelPreset", fmt::format(R"({{"SpawnSide": "{}"}})", side));
        preset.Change(data);
        // The second call must leave the teams alone, as the human already stands on the right
        // side; a swap made without looking would undo the first.
        preset.Change(data);
        std::vector<Team> teams;
        for (auto& player : data.Players)
            teams.push_back(player.Team);
        EXPECT_EQ(teams, expected) << side;
    }
}

// Humans stay at 1, and so does a bot that faces no human. The rating picks the highest row it
// reaches: the humans of the first case, at 1100 and 1300, pass 1000 but not 1500, which gives
// 1.25.
TEST(LevelPresets, BotsHitHarderAgainstBetterPlayers) {
    using enum Team;
    std::string rows = R"({"_setCustom": true, "_botDamageMultipliers": [{"Rating": 1500, "Multiplayer": 1.5},
        {"Rating": 1000, "Multiplayer": 1.25}, {"Rating": 500, "Multiplayer": 1.125}]})";
    // In the second case both bots get 1.5, although the one on Team2 faces a human of just 1400:
    // the rating is not taken from the opponents alone. A rating of 499 reaches no row, and
    // without _setCustom the authored row of 2 is ignored.
    struct {
        std::string Fields;
        std::vector<StartPlayerData> Players;
        std::vector<float> Expected;
    } cases[] = {
        {rows,
         {Player(Team1, false, 1100), Player(Team1, false, 1300), Player(Team1, true), Player(Team2, true)},
         {1, 1, 1, 1.25f}},
        {rows,
         {Player(Team1, false, 1400), Player(Team2, false, 1600), Player(Team1, true), Player(Team2, true)},
         {1, 1, 1.5f, 1.5f}},
        {rows, {Player(Team1, false, 499), Player(Team2, true)}, {1, 1}},
        {rows, {Player(Team1, true), Player(Team2, true)}, {1, 1}},
        {R"({"_botDamageMultipliers": [{"Multiplayer": 2}]})",
         {Player(Team1, false), Player(Team2, true)},
         {1, 1}},
    };
    for (auto& [fields, players, expected] : cases) {
        StartData data{.Players = players};
        Preset("DamageMultiplayerPreset", fields).Change(data);
        std::vector<float> multipliers;
        for (auto& player : data.Players)
            multipliers.push_back(player.DamageMultiplier);
        EXPECT_EQ(multipliers, expected);
    }
}

TEST(LevelPresets, TeammatesBeginWithDifferentHeroes) {
    LogLines log;
    auto player = [](Team team, int first, std::vector<StartHeroData> heroes) {
        StartPlayerData data = Player(team, false);
        data.FirstPeekHeroId = first;
        data.Heroes = std::move(heroes);
        return data;
    };
    using enum Team;
    // Hero 9 has level 0 and so counts as not owned; it must never be handed out.
    std::vector<StartHeroData> both{{7, 1}, {8, 1}, {9, 0}};
    // Repeated so that a choice which varies from run to run would show itself.
    for (int attempt = 0; attempt < 20; attempt++) {
        // The second player finds 7 taken in Team1 and moves to 8, while Team2 is counted apart
        // and keeps 7. The fourth owns just hero 8 and the fifth finds both taken, so they double
        // up. A player without heroes stays at 0, and one without a team is left as authored.
        StartData data{.Players = {player(Team1, 7, both), player(Team1, 7, both), player(Team2, 7, both),
                                   player(Team1, 0, {{8, 1}}), player(Team1, 8, both), player(Team1, 0, {}),
                                   player(Unknown, 7, both)}};
        Preset("FirstPeekHeroPreset", "{}").Change(data);
        std::vector<int> heroes;
        for (auto& each : data.Players)
            heroes.push_back(each.FirstPeekHeroId);
        // Where nobody is free, two play the same.
        ASSERT_THAT(heroes, ElementsAre(7, 8, 7, 8, 8, 0, 7));
    }
    // Every attempt logs the same complaints again, so the first two stand for all.
    log.Texts.resize(2);
    EXPECT_THAT(log.Texts, ElementsAre("Player id = id name = name missing heroes",
                                       "Player id = id name = name team = Unknown"));
}

TEST(LevelPresets, TimesComeWithTheLevel) {
    Level level("TimeLevelPreset", R"({"_matchTime": 90.7, "_firstSpawnTime": 3, "_respawnTime": 5,
        "_aiFirstSpawnMinInputDelay": 0.25, "_overridePlayerRespawnTime": true, "_playerRespawnTime": 2})");
    EXPECT_EQ(level.The<BattleTimerData>().TimeRemain, 90.7f);
    // The whole-number match time is cut and not rounded: 90.7 gives 90, while the remaining time
    // keeps its fraction.
    EXPECT_EQ(level.The<BattleTimerData>().MatchTime, 90);
    EXPECT_TRUE(level.The<BattleTimerData>().Progress);
    EXPECT_EQ(level.The<RespawnData>().Time, 3);
    EXPECT_EQ(level.The<SpawnPointTimers>().RespawnTime, 5);
    EXPECT_EQ(level.The<PlayerRespawnTimeOverride>().Time, 2);
    EXPECT_EQ(level.The<AIBlockInputInitData>().Min, 0.25f);
    // Just the minimum was authored, so this 2 is the default and not the respawn time above.
    EXPECT_EQ(level.The<AIBlockInputInitData>().Max, 2);
    EXPECT_FALSE(level.The<FirstHeroesSpawnDelay>().IsDelayStarted);
    // Without the flag the override must not exist at all, since its mere presence is what tells
    // the two cases apart.
    EXPECT_FALSE(Level("TimeLevelPreset", "{}").All.SingletonEntity<PlayerRespawnTimeOverride>());
}

TEST(LevelPresets, ExplosionsFadeAsAuthored) {
    using Force = ForceScaleWithDistanceData;
    // The first key gives no Time and so stands at 0 with the value 1; the second lowers the curve
    // to 0.5 at 1. The last pair of single braces takes true or false from the two calls below.
    const char* fields = R"({{"_forceScale": {{"IsEnabled": true, "AnimationCurve":
        {{"Keys": [{{"Value": 1}}, {{"Time": 1, "Value": 0.5}}]}}}}, "_useAsDataContainer": {}}})";
    Level wrapped("ExplosionScaleLevelPreset", fmt::format(fmt::runtime(fields), true));
    EXPECT_EQ(wrapped.The<ComponentDataContainer<Force>>().Data.ScaleCurve.Evaluate(1), 0.5f);
    // As a data container the curve is wrapped, and the bare component must be absent from the
    // root.
    EXPECT_FALSE(wrapped.All.Has<Force>(wrapped.Root));
    // The damage curve was not authored, so it gets no container either.
    EXPECT_FALSE(wrapped.All.Has<ComponentDataContainer<DamageScaleWithDistanceData>>(wrapped.Root));
    Level plain("ExplosionScaleLevelPreset", fmt::format(fmt::runtime(fields), false));
    EXPECT_EQ(plain.The<Force>().ScaleCurve.Evaluate(0), 1);
}

// Both presets run through the same checks and differ only in the game mode they write into the
// start record.
TEST(LevelPresets, CaptureAndFlashPointsFollowTheSameRules) {
    for (auto [name, mode] : {std::pair("CapturePointLevelPreset", GameModeType::CapturePoint),
                              std::pair("FlashPointLevelPreset", GameModeType::FlashPoint)}) {
        std::string fields = R"({"_scoreTime": 60, "_linkId": 4, "_firstCaptureBoost": {"Values":
            [{"Time": 0, "Value": 3}, {"Time": 5, "Value": 4}]}})";
        StartData data;
        Preset(name, fields).Change(data);
        EXPECT_EQ(data.GameModeType, mode);

        Level level(name, fields);
        auto& point = level.The<CapturePointData>();
        // Not authored above, so this is the default.
        EXPECT_EQ(point.UncaptureTime, 0.01f);
        EXPECT_EQ(point.ControlTimeForWin, 60);
        EXPECT_EQ(point.LinkObjectId, 4);
        // The authored pairs are split into two lists that run side by side: index 1 holds time 5
        // and value 4.
        EXPECT_THAT(Items(point.FirstCaptureBoost.Times), ElementsAre(0, 5));
        EXPECT_THAT(Items(point.FirstCaptureBoost.Values), ElementsAre(3, 4));
        EXPECT_EQ(point.CaptureProgress, -1);
        // The score time is divided into a hundred ticks: 60 / 100 = 0.6.
        EXPECT_FLOAT_EQ(level.The<CapturePointScoreData>().TickDuration, 0.6f);
        Entity entity = level.All.SingletonEntity<CapturePointData>();
        // The point lives on an entity of its own and therefore needs its own scene tag, equal to
        // that of the root.
        EXPECT_NE(entity, level.Root);
        EXPECT_EQ(level.All.Get<SceneTag>(entity).Scene, level.All.Get<SceneTag>(level.Root).Scene)
            << "it goes with the level";
    }
}

TEST(LevelPresets, GemsAreReadUnderOldNamesToo) {
    // The keys come with and without a leading underscore, and both forms must reach their fields.
    std::string fields = R"({"_id": 50, "_gemsCount": 9, "GemInBarriersDestroyTime": 2})";
    StartData data;
    Preset("GemGrabLevelPreset", fields).Change(data);
    EXPECT_EQ(data.GameModeType, GameModeType::GemGrab);
    EXPECT_EQ(data.GemData.Id, 50);
    EXPECT_EQ(data.GemData.GemsCount, 9);
    Level level("GemGrabLevelPreset", fields);
    EXPECT_EQ(level.The<GemGrabModeStaticData>().GemInBarriersDestroyTime, 2);
    // Absent from the text, so the default of 8 shows, as does the default filter below.
    EXPECT_EQ(level.The<GemGrabModeStaticData>().FirstGemSpawnTime, 8);
    EXPECT_EQ(level.The<GemGrabModeStaticData>().GemBarrierFilter, CollisionFilter());
    EXPECT_EQ(level.The<GemGrabModeDynamicData>().SpawnedCount, 0);
}

TEST(LevelPresets, AModifierBringsItsRules) {
    using enum MatchModifierType;
    // The authored type is Fog, yet the loop expects the rules of the type in the start record:
    // the record decides and the preset supplies the numbers.
    std::string fields = R"({"_matchModifierType": "Fog", "_explosiveBarrelMechanicObjectId": 33,
        "WindModifierStaticData": {"AnglesCount": 4}, "_laserPreset": {"BanRadiusAroundPlayers": 3},
        "ExplosionOnDeathStaticData": {"Damage": 7}})";
    for (MatchModifierType type : {None, Winds, ExplosionOnDeath, Laser, ExplosiveBarrels}) {
        StartData data{.ModifierData = {type, 0}};
        Level level("MatchModifiersPreset", fields, data);
        // The common data comes with any modifier in the loop but None, whereas the three below
        // appear just for their own type.
        EXPECT_EQ(level.All.FindSingleton<CommonMatchModifiersData>() != nullptr, type != None);
        EXPECT_EQ(level.All.FindSingleton<WindModifierStaticData>() != nullptr, type == Winds);
        EXPECT_EQ(level.All.FindSingleton<ExplosionOnDeathStaticData>() != nullptr, type == ExplosionOnDeath);
        EXPECT_EQ(level.All.FindSingleton<LaserStaticData>() != nullptr, type == Laser);
        if (type == Winds) {
            auto& angles = level.The<WindModifierDynamicData>().Angles;
            ASSERT_THAT(Items(angles), testing::SizeIs(4));
            // Four directions divide the full circle evenly, so the last lies at 3 * 2 * pi / 4 =
            // 4.712389.
            EXPECT_FLOAT_EQ(angles[3], 4.712389f);
        }
        if (type == Laser) {
            EXPECT_EQ(level.The<LaserStaticData>().BanRadiusAroundPlayers, 3);
        }
        // Level worked on a copy, so data still holds the object id 0 here. The preset writes 33
        // for barrels and leaves 0 for the other types.
        Preset("MatchModifiersPreset", fields).Change(data);
        EXPECT_EQ(data.ModifierData.MechanicsObjectId, type == ExplosiveBarrels ? 33 : 0);
    }
}

// Asking for 20 directions gives 15 and one line in the log instead of a failure.
TEST(LevelPresets, TheWindHasNoMoreThanFifteenDirections) {
    LogLines log;
    Level level("MatchModifiersPreset", R"({"WindModifierStaticData": {"AnglesCount": 20}})",
                {.ModifierData = {MatchModifierType::Winds, 0}});
    EXPECT_THAT(Items(level.The<WindModifierDynamicData>().Angles), testing::SizeIs(15));
    EXPECT_THAT(log.Take(), testing::SizeIs(1));
}

TEST(LevelPresets, BotsAreNothingWithoutABehaviour) {
    // Stands before the level so that it is listening when the preset complains.
    LogLines log;
    Level level("AILevelPreset", R"({"AllyTargetHeroes": [3, 4], "UseTaunts": false, "Condition": 2})");
    EXPECT_THAT(Items(level.The<AiGlobalMatchSettings>().AllyAllowedHeroes), ElementsAre(3, 4));
    // The condition is authored as the number 2, which reads as ScoreDelta.
    EXPECT_EQ(level.The<AiGlobalMatchSettings>().DifficultyCondition, AIDifficultyCondition::ScoreDelta);
    EXPECT_FALSE(level.All.FindSingleton<AITauntUsageData>());
    // A missing behaviour leaves out just the agents' data; the match settings checked above are
    // still written.
    EXPECT_FALSE(level.All.FindSingleton<AIAgentInitData>());
    EXPECT_THAT(log.Texts, ElementsAre(" - AiBehaviour is null. Bots will be disabled."));
}
