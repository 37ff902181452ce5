// Two teams of bots play on the packaged arena by themselves.
#include <gtest/gtest.h>

#include "benchmarks/match_witness.h"
#include "simulation/navigation/influence_map.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/player_data.h"
#include "simulation/shared/taunt_data.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

// Lets bots play whole matches and checks what they do over time: whether they reach the point,
// move on, hold back when nearly dead, collect gems, free themselves and taunt at a modest rate.
// Some tests rewrite a position or a health before each step, so that the bots decide under fixed
// conditions. Where a hero is to be placed by hand, the test may first step on until his player is
// active. There are 50 steps to a second, so a loop bound of 50 * n means n seconds.
TEST(ArenaBots, FightForThePoint) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Kestrel, Packaged::Bulwark, Packaged::Bulwark}, true);
    EntityManager& all = match.All;
    glm::vec3 point = match.Position(all.SingletonEntity<CapturePointData>());
    struct Story {
        bool HasBeenAtPoint = false;
        bool HasBeenHurt = false;
        glm::vec3 Place{0};
        int Since = 0; ///< the second in which it came there
        int LongestStand = 0;
    };
    std::map<int, Story> stories;
    for (int second = 1; second <= 25; second++) {
        match.StepSeconds(1);
        for (Entity hero : match.Heroes()) {
            Story& story = stories[all.Get<NetworkData>(hero).Id];
            glm::vec3 place = match.Position(hero);
            const auto& hp = all.Get<HpData>(hero);
            bool isInPlay = all.Get<PlayerData>(match.PlayerOf(hero)).Active;
            // Health below the maximum counts only while the hero is in play, so one who is dead
            // or waiting isn't taken for one hurt in a fight.
            if (isInPlay) story.HasBeenHurt |= hp.Hp < hp.MaxHp;
            story.HasBeenAtPoint |= glm::distance(place, point) < 8;
            // A hero out of play, or more than a metre from the noted place, begins a new stand.
            // One who came in second 5 and is still there in second 12 has stood for 7.
            if (!isInPlay || glm::distance(place, story.Place) > 1) {
                story.Place = place;
                story.Since = second;
            }
            story.LongestStand = std::max(story.LongestStand, second - story.Since);
        }
    }
    int hurt = 0;
    for (auto& [id, story] : stories) {
        EXPECT_TRUE(story.HasBeenAtPoint) << id;
        EXPECT_LT(story.LongestStand, 10) << id;
        hurt += story.HasBeenHurt;
    }
    // Two of the four are enough to show that there was a fight.
    EXPECT_GE(hurt, 2);
}

TEST(ArenaBots, StandOnTheirQuietPointUntilSomebodyComes) {
    Engine::Random::Seed(1);
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark}, true);
    Entity guard = match.Heroes()[0], enemy = match.Heroes()[1];
    // Makes one step with the enemy put back first, so it stands in for match.Step() as long as
    // the point has to stay quiet.
    auto enemyStaysHome = [&] {
        QuarTransformAspect(match.All, enemy).SetWorldPosition({27, 1, 0});
        match.Step();
    };
    const auto& point = match.All.GetSingleton<CapturePointData>();
    // Gives the guard up to a minute to take the point. `point` is a reference, so the condition
    // sees the change of owner.
    for (int i = 0; i < 50 * 60 && point.OwnerTeam != Team::Team1; i++)
        enemyStaysHome();
    ASSERT_EQ(point.OwnerTeam, Team::Team1);

    constexpr int Seconds = 40;
    float way = 0;
    std::set<std::pair<int, int>> places;
    for (int i = 0; i < 50 * Seconds; i++) {
        glm::vec3 before = match.Position(guard);
        enemyStaysHome();
        float step = glm::distance(before, match.Position(guard));
        way += step;
        // Only spots where he hardly moves count, rounded to whole metres, so those he merely
        // walks through are left out.
        if (step < 0.01f) places.emplace(Math::ToInt(before.x), Math::ToInt(before.z));
    }
    // An average: less than 48 m in the 40 s, so he may walk a little but not run about.
    EXPECT_LT(way / Seconds, 1.2f);
    EXPECT_GE(places.size(), 3u) << "he changes his place now and then";
    // The enemy's side lies towards positive x.
    EXPECT_GT(QuarTransformAspect(match.All, guard).Forward().x, 0.3f) << "he looks out for enemies";

    const auto& hp = match.All.Get<HpData>(enemy);
    // From here the enemy is no longer sent back, and the guard has 4 s to hurt him.
    QuarTransformAspect(match.All, enemy).SetWorldPosition({10, 1, 0});
    match.StepSeconds(4);
    EXPECT_LT(hp.Hp, hp.MaxHp);
}

TEST(ArenaBots, KeepAwayFromThePointWhileNearlyDead) {
    Engine::Random::Seed(1);
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark}, true);
    Entity hero = match.Heroes()[0], enemy = match.Heroes()[1];
    while (!match.All.Get<PlayerData>(match.PlayerOf(hero)).Active)
        match.Step();
    QuarTransformAspect(match.All, hero).SetWorldPosition({-21, 1, 8});
    auto& hp = match.All.Get<HpData>(hero);
    for (int step = 0; step < 50 * 15; step++) {
        // Written before each step, so healing can't lift him out of danger and change his mind.
        hp.Hp = hp.MaxHp / 50; // something goes on hurting him
        QuarTransformAspect(match.All, enemy).SetWorldPosition({27, 1, 0});
        match.Step();
        // Only 3 m from where he was put. Checked after each step, so even a short sally fails.
        ASSERT_LT(match.Position(hero).x, -18) << "after " << step / 50 << " s";
    }
}

TEST(ArenaBots, PlayForGems) {
    using Heroes = std::vector<int>; // half of the dead come back as another one
    ArenaMatch match({Heroes{Packaged::Wisp, Packaged::Corona}, Heroes{Packaged::Bulwark, Packaged::Corona},
                      Heroes{Packaged::Kestrel, Packaged::Willow}, Heroes{Packaged::Magpie, Packaged::Willow},
                      Heroes{Packaged::Lynx, Packaged::Pangolin},
                      Heroes{Packaged::Shrike, Packaged::Pangolin}},
                     true, MatchModifierType::None, ArenaMatch::GemArena);
    MatchWitness witness(match.World);
    const auto& mode = match.All.GetSingleton<GemGrabModeDynamicData>();
    // A gem on the ground is an entity of its own, a carried one an entry in a hero's buffer.
    // Disabled heroes are included, so that what they hold isn't missed.
    auto countGems = [&] { // that lie somewhere, or are carried
        std::size_t gems = match.All.Each<With<GemData>>().Count();
        for (auto [hero, carried] : match.All.Each<const Buffer<CharacterGem>, IncludeDisabled>())
            gems += carried.size();
        return gems;
    };
    int mostGems = 0;
    for (int step = 0; step < 50 * 75; step++) {
        match.Step();
        witness.Look();
        mostGems = std::max({mostGems, mode.Team1Score, mode.Team2Score});
        // Must hold after each step, so picking up and dropping may neither lose nor double a gem,
        // not even for a moment.
        ASSERT_EQ(countGems(), static_cast<std::size_t>(mode.SpawnedCount)) << "after " << step << " steps";
    }
    EXPECT_GT(mostGems, 3);
    EXPECT_GT(witness.Deaths, 0);
    EXPECT_EQ(witness.Conduct.GoalsOutside, 0);
    EXPECT_EQ(witness.Conduct.GemsVanished, 0);
    EXPECT_EQ(witness.Conduct.GemsInBarriers, 0);
}

TEST(ArenaBots, GetAwayFromWhereNoWayLeads) {
    const std::pair<int, glm::vec3> places[] = {
        {ArenaMatch::GemArena, {-3.5f, 2.2f, 6.3f}},      // between the bow and the dance floor
        {ArenaMatch::FlashPointArena, {-12.7f, 2.2f, 5}}, // on the wall of the canal
        {ArenaMatch::FlashPointArena, {12.7f, 2.2f, -3.8f}},
        {ArenaMatch::FlashPointArena, {-0.9f, 2.2f, 14.65f}}, // a lantern stands too near to the terrace
        {ArenaMatch::MovingPointArena, {-7.5f, 1, -16.9f}},   // behind the bench in the alley
    };
    for (const auto& [level, place] : places) {
        ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark}, true, MatchModifierType::None, level);
        Entity hero = match.Heroes()[0];
        // He is moved only once he is in play, so that his arrival doesn't undo the placing.
        while (!match.All.Get<PlayerData>(match.PlayerOf(hero)).Active)
            match.Step();
        QuarTransformAspect(match.All, hero).SetWorldPosition(place);
        float farthest = 0;
        for (int step = 0; step < 50 * 5; step++) {
            match.Step();
            // The farthest point counts, so a bot that gets out and later comes back passes as
            // well.
            farthest = std::max(farthest, glm::distance(match.Position(hero), place));
        }
        EXPECT_GT(farthest, 4) << level << " at " << place.x;
    }
}

TEST(ArenaBots, TauntNowAndThen) {
    Engine::Random::Seed(1);
    ArenaMatch match({Packaged::Kestrel, Packaged::Bulwark}, true);
    // A player who doesn't taunt gets no entry, so a size of 2 means that both did.
    std::map<int, int> taunts;
    for (int step = 0; step < 50 * 150; step++) {
        match.Step();
        for (auto [player, taunt] : match.All.Each<const TauntRequestData>())
            taunts[match.All.Get<PlayerImmutableData>(player).MatchId]++;
    }
    EXPECT_EQ(taunts.size(), 2u);
    for (auto [player, count] : taunts)
        EXPECT_LE(count, 6) << player;
}

TEST(ArenaBots, EveryHeroIsOnTheInfluenceMap) {
    ArenaMatch match(
        {Packaged::Kestrel, Packaged::Bulwark, Packaged::Lynx, Packaged::Shrike, Packaged::Willow}, true);
    // The test makes no step of its own, so the heroes must be on the map as soon as the match is
    // built.
    const auto& map = match.All.GetSingleton<InfluenceMap>();
    for (Entity hero : match.Heroes()) {
        for (InfluenceType type : {InfluenceType::Influence, InfluenceType::Radius10}) {
            InfluencePatternDescription pattern;
            ASSERT_TRUE(map.TryGetPatternDescription(hero, type, pattern));
            EXPECT_EQ(pattern.Team, TeamUtils::GetTeam(match.All, match.PlayerOf(hero)));
        }
    }
}
