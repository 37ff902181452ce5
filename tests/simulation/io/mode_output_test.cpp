/*
 * Feeds hand-made mode and level data to the output systems and checks what they show for each
 * entity. Every test builds its own ShownMatch with the names of the systems it runs, creates
 * entities, calls Step and reads the result through Shown. Value is compared with the expected
 * figure, while an empty All means that nothing has been shown for that field. Components change
 * between steps, so later checks build on the data that earlier ones left behind.
 */
#include <gmock/gmock.h>

#include "simulation/combat/explosion_data.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/wind_data.h"
#include "tests/simulation/fixtures/shown_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::IsEmpty;

TEST(ModeOutput, PointsShowTheirScoreAndMovingOnesHowOftenTheyWereTaken) {
    ShownMatch match{"CapturePointOutputSystem"};
    Entity point =
        match.All.Create(NetworkData{1}, CapturePointScoreData{.Team1Score = 10, .Team2Score = 20},
                         CapturePointOutputData{true, Team::Team1, Team::Team2, 0.5f, 1, 2, true, 0.25f});
    using Point = ICapturepointOutputComponent;
    match.Step();
    // The extra parentheses are needed: the comma between the template arguments would otherwise
    // split the macro's argument in two.
    EXPECT_TRUE((match.Shown<Point, "IsPointActive">(point).Value));
    EXPECT_EQ((match.Shown<Point, "OwnerTeam">(point).Value), Team::Team1);
    EXPECT_EQ((match.Shown<Point, "CapturingTeam">(point).Value), Team::Team2);
    EXPECT_EQ((match.Shown<Point, "Progress">(point).Value), 0.5f);
    EXPECT_EQ((match.Shown<Point, "Team1ContestersAmount">(point).Value), 1);
    EXPECT_EQ((match.Shown<Point, "Team2ContestersAmount">(point).Value), 2);
    EXPECT_EQ((match.Shown<Point, "Team1CaptureScore">(point).Value), 10);
    EXPECT_EQ((match.Shown<Point, "Team2CaptureScore">(point).Value), 20);
    EXPECT_TRUE((match.Shown<Point, "IsOvertimeActive">(point).Value));
    EXPECT_EQ((match.Shown<Point, "OvertimeProgress">(point).Value), 0.25f);
    // Without FlashPointScoreData the point counts as a single one, and Team1CapturedPoints stays
    // unwritten instead of showing 0.
    EXPECT_FALSE((match.Shown<Point, "IsMultiPoints">(point).Value));
    EXPECT_THAT((match.Shown<Point, "Team1CapturedPoints">(point).All), IsEmpty());

    match.All.Add(point, FlashPointScoreData{.Team1CapturedPoints = 2, .Team2CapturedPoints = 1});
    match.Step();
    EXPECT_TRUE((match.Shown<Point, "IsMultiPoints">(point).Value));
    EXPECT_EQ((match.Shown<Point, "Team1CapturedPoints">(point).Value), 2);
    EXPECT_EQ((match.Shown<Point, "Team2CapturedPoints">(point).Value), 1);
}

TEST(ModeOutput, TheSpawnerShowsWhenTheNextGemComes) {
    ShownMatch match{"GemGrabModeOutputSystem"};
    auto& all = match.All;
    Entity spawner = all.Create(NetworkData{1}, GemSpawnerStaticData{});
    using Mode = IGemGrabModeOutputComponent;
    match.Step();
    EXPECT_THAT((match.Shown<Mode, "Team1Score">(spawner).All), IsEmpty()) << "another mode";

    GemGrabModeStaticData rules{.FirstGemSpawnTime = 10, .GemSpawnPeriod = 4, .AllGems = {spawner, spawner}};
    Entity mode = all.Create(rules, GemGrabModeDynamicData{.Team1Score = 3,
                                                           .Team2Score = 4,
                                                           .LastDominatingTeam = Team::Team2,
                                                           .ElapsedTimeToWin = 12});
    Entity delay = all.Create(FirstHeroesSpawnDelay{});
    struct Case {
        int Spawned;
        float Progress;
    };
    // With TimeFromLastSpawn at 2, the wait for the first gem is measured against
    // FirstGemSpawnTime, 2 / 10 = 0.2, and the next against GemSpawnPeriod, 2 / 4 = 0.5. Once both
    // entries of AllGems are out, the progress is 0.
    for (const Case& c : {Case{0, 0.2f}, Case{1, 0.5f}, Case{2, 0}}) {
        all.Get<GemGrabModeDynamicData>(mode).SpawnedCount = c.Spawned;
        all.Get<GemGrabModeDynamicData>(mode).TimeFromLastSpawn = 2;
        match.Step();
        EXPECT_FLOAT_EQ((match.Shown<Mode, "NewGemProgress">(spawner).Value), c.Progress);
    }
    EXPECT_EQ((match.Shown<Mode, "Team1Score">(spawner).Value), 3);
    EXPECT_EQ((match.Shown<Mode, "Team2Score">(spawner).Value), 4);
    EXPECT_EQ((match.Shown<Mode, "DominatingTeam">(spawner).Value), Team::Team2);
    EXPECT_EQ((match.Shown<Mode, "TimeToWin">(spawner).Value), 12);
    // The mere presence of the FirstHeroesSpawnDelay entity holds the activation back; destroying
    // it below flips the flag.
    EXPECT_FALSE((match.Shown<Mode, "SpawnActivated">(spawner).Value));

    all.Destroy(delay);
    match.Step();
    EXPECT_TRUE((match.Shown<Mode, "SpawnActivated">(spawner).Value));
    // FinishBattleData on the level entity freezes the output: the score of 9 set next must not
    // replace the 3 already shown.
    all.Add(match.Level, FinishBattleData{});
    all.Get<GemGrabModeDynamicData>(mode).Team1Score = 9;
    match.Step();
    EXPECT_EQ((match.Shown<Mode, "Team1Score">(spawner).Value), 3) << "the match is decided";
}

TEST(ModeOutput, TheRichestOfTheWinningTeamStandsOut) {
    ShownMatch match{"CharacterGemsOutputSystem"};
    auto& all = match.All;
    auto addHero = [&](Team team, int gems) {
        Entity hero = match.AddPlayerWithHero(team);
        Buffer<CharacterGem> carried;
        carried.resize(gems);
        all.Add(hero, carried);
        return hero;
    };
    // The declarators are evaluated from left to right, so rich exists before alike. Both carry 3
    // gems, yet the check below expects the mark for rich alone.
    Entity poor = addHero(Team::Team1, 1), rich = addHero(Team::Team1, 3), alike = addHero(Team::Team1, 3);
    Entity enemy = addHero(Team::Team2, 5);
    // The ball has no gem buffer of its own; it is expected to show its owner's count of 3 and to
    // share his mark.
    Entity ball = all.Create(NetworkData{90}, OwnerCharacterImmutableData{rich}, HeroControllableEntityTag{});
    Entity mode = all.Create(GemGrabModeDynamicData{});
    auto richest = [&] {
        std::vector<Entity> entities;
        for (Entity entity : {poor, rich, alike, enemy, ball})
            if (match.Shown<ICharacterGemsOutputComponent, "IsMaxGemsOwnerInDominatingTeam">(entity).Value)
                entities.push_back(entity);
        return entities;
    };
    match.Step();
    EXPECT_THAT(richest(), IsEmpty());
    // Nobody is marked before a team dominates. With Team1 ahead the maximum is taken among its
    // heroes, so the enemy's 5 gems don't compete with rich's 3.
    all.Get<GemGrabModeDynamicData>(mode).LastDominatingTeam = Team::Team1;
    match.Step();
    EXPECT_THAT(richest(), testing::ElementsAre(rich, ball));
    EXPECT_EQ((match.Shown<ICharacterGemsOutputComponent, "Gems">(enemy).Value), 5);
    EXPECT_EQ((match.Shown<ICharacterGemsOutputComponent, "Gems">(ball).Value), 3);
    // With all of Team1 down to 0 gems nobody is marked, even though the team still dominates.
    for (Entity hero : {poor, rich, alike})
        all.Get<Buffer<CharacterGem>>(hero).clear();
    match.Step();
    EXPECT_THAT(richest(), IsEmpty());
}

TEST(ModeOutput, DangersOfTheLevelShowThemselves) {
    ShownMatch match{"ExplosiveBarrelOutputSystem", "LaserOutputSystem", "WindOutputSystem"};
    auto& all = match.All;
    Entity barrel =
        all.Create(NetworkData{31}, ExplosionBarrelDynamicData{.NeedToExplode = true, .CanExplode = true});
    Entity laser = all.Create(NetworkData{32}, LaserData{});
    Entity wind = all.Create(
        NetworkData{33}, WindModifierDynamicData{.IsInWave = true, .RemainingTime = 3, .Force = {1, 0, 2}});
    match.Step();
    // The reference is kept across the steps, so the check after the last one sees the new team
    // without another lookup. Until a ForceExplosionOwner is added, the team is Unknown.
    auto& team = match.Shown<ITeamOutputComponent, "CurrentTeam">(barrel);
    EXPECT_EQ(team.Value, Team::Unknown);
    EXPECT_TRUE((match.Shown<IExplosionBarrelOutputComponent, "IsExploding">(barrel).Value));
    EXPECT_TRUE((match.Shown<IExplosionBarrelOutputComponent, "CanExplode">(barrel).Value));
    EXPECT_EQ((match.Shown<IWindOutputComponent, "Force">(wind).Value), glm::vec3(1, 0, 2));
    // This force has length 500 and is shown with length 30 in the same direction: -300 * 30 / 500
    // = -18 and 400 * 30 / 500 = 24. The earlier (1, 0, 2) is short enough to pass unchanged.
    all.Get<WindModifierDynamicData>(wind).Force = {-300, 0, 400};
    match.Step();
    EXPECT_EQ((match.Shown<IWindOutputComponent, "Force">(wind).Value), glm::vec3(-18, 0, 24));
    EXPECT_EQ((match.Shown<IWindOutputComponent, "RemainingTime">(wind).Value), 3);
    EXPECT_TRUE((match.Shown<IWindOutputComponent, "IsInWave">(wind).Value));
    EXPECT_THAT((match.Shown<ILaserOutputComponent, "Progress">(laser).All), IsEmpty());

    all.Add(barrel, ForceExplosionOwner{match.AddPlayerWithHero(Team::Team2)});
    // The timing sits on an entity without NetworkData, and its values appear on the laser entity.
    // Progress is the part already over: 1 - 2 / 8 = 0.75.
    all.Create(LaserStaticData{.Duration = 8},
               LaserDynamicData{.RemainingTime = 2, .SurfaceNormal = {0, 1, 0}});
    match.Step();
    EXPECT_EQ(team.Value, Team::Team2);
    EXPECT_EQ((match.Shown<ILaserOutputComponent, "Progress">(laser).Value), 0.75f);
    EXPECT_EQ((match.Shown<ILaserOutputComponent, "SurfaceNormal">(laser).Value), glm::vec3(0, 1, 0));
    EXPECT_EQ((match.Shown<IDurationOutputComponent, "RemainingDuration">(laser).Value), 2);
}
