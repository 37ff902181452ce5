// The packaged tutorial, played by a hero who walks from task to task.
#include <gmock/gmock.h>

#include "simulation/abilities/ability_utils.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/aim_target.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/modes/match_result_data.h"
#include "simulation/modes/tutorial_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/match_entities.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::IsEmpty;

// The test plays the part of whoever leads the lesson: it writes each step's number and sets
// Prepare, then steers until the simulation reports None.
TEST(TutorialArena, CanBeCompleted) {
    ArenaMatch match({std::vector{Packaged::Kestrel, Packaged::Lynx, Packaged::Wisp}, Packaged::Bulwark},
                     false, MatchModifierType::None, ArenaMatch::TutorialArena);
    match.StepSeconds(1);
    Entity hero = match.Heroes()[0], player = match.PlayerOf(hero);
    ASSERT_EQ(match.All.Get<ControllableEntityData>(player).Entity, hero) << "the tutorial chooses for him";
    EXPECT_EQ(match.All.GetSingleton<MatchResultData>().GameModeType, GameModeType::CapturePoint);
    ASSERT_TRUE(match.All.Get<PlayerData>(player).Active);
    EXPECT_EQ(match.All.Get<PlayerInputData>(player).Rotation, 270) << "no bot turns him before he is there";
    // The first player's three heroes come first in the list, 0 to 2, so index 3 is the bot's
    // Bulwark.
    auto& bot = match.All.Get<PlayerData>(match.PlayerOf(match.Heroes()[3]));
    const auto& ultimate = match.All.Get<UltimateAbilityDynamicData>(match.AbilityOf(hero, Packaged::Talons));
    match.Log.Take();
    // Kept to show later that the clock stands still during the lesson and runs after it.
    float timeLeft = match.All.GetSingleton<BattleTimerData>().TimeRemain;
    auto& tutorial = match.All.Get<TutorialPlayerData>(player);

    // He strays over the point before it is his task.
    glm::vec3 start = match.Position(hero);
    // Two seconds in the middle of the arena would leave some progress if the point were already
    // open to him. He is put back afterwards so that the first task starts from his usual place.
    QuarTransformAspect(match.All, hero).SetWorldPosition({0, 2.2f, 0});
    match.StepSeconds(2);
    EXPECT_EQ(match.All.GetSingleton<CapturePointOutputData>().Progress, 0);
    QuarTransformAspect(match.All, hero).SetWorldPosition(start);

    // The index of an entry is the tutorial step it solves, 0 to 4. The hero passes the points of
    // Way in order and faces LookAt all the while, so he may walk sideways or backwards.
    struct {
        std::vector<glm::vec3> Way;
        glm::vec3 LookAt;
    } tasks[] = {{{{24, 0, 7}, {19, 0, 6}}, {19, 0, 6}},
                 {{{15.4f, 0, 7.3f}, {13.2f, 0, 7.8f}, {9.8f, 0, 11.8f}, {13.5f, 0, 3}}, {13.5f, 0, 3}},
                 {{{13.5f, 0, 9}}, {7.6f, 0, 10}}, // weapons fire at what is before them
                 {{{13.5f, 0, 9}}, {7.6f, 0, 10}}, // but leave this one to the mortar
                 {{{6, 0, 1}, {0, 0, 0}}, {0, 0, 0}}};
    for (int step = 0; const auto& [way, lookAt] : tasks) {
        SCOPED_TRACE(step);
        // The step is raised right after its use, so below this line it is one ahead of
        // CurrentStep. In the fourth round CurrentStep is 3 and step is 4.
        tutorial.CurrentStep = step++;
        tutorial.Condition = TutorialFrameState::Prepare;
        // The gems need some time to appear.
        match.All.Get<PlayerInputData>(player).Movement = {};
        // Read before the new step has run at all, so it shows the charge left by the earlier
        // ones. With step already raised, "step > 3" first holds when CurrentStep is 3, the target
        // meant for the mortar.
        bool isReady = ultimate.ChargeProgress == 1;
        EXPECT_EQ(isReady, step > 3) << "it is kept for the target";
        match.StepSeconds(3);
        auto at = way.begin();
        // 1500 steps are 30 seconds at 50 steps a second. A task that never ends leaves the loop
        // this way and fails at the assertion below.
        for (int i = 0; i < 1500 && tutorial.Condition != TutorialFrameState::None; i++) {
            glm::vec3 left = *at - match.Position(hero);
            // The distance is measured flat, because the points lie at height 0 and the hero
            // doesn't. The last point is never passed, so the iterator stays valid and he keeps
            // heading there.
            if (glm::length(glm::vec2(left.x, left.z)) < 0.5f && at + 1 != way.end()) ++at;
            match.Steer(hero, *at, lookAt);
            // For 400 steps, 8 seconds, he has just his weapon, and the step must still be
            // waiting. Then the mortar is requested once, which leaves 1100 steps for the shell to
            // do its work.
            if (tutorial.CurrentStep == 3 && i == 400) {
                EXPECT_EQ(tutorial.Condition, TutorialFrameState::Wait) << "his weapon doesn't fell it";
                AbilityUtils::AddUseRequest(match.All, match.AbilityOf(hero, Packaged::Mortar), true);
            }
            match.Step();
        }
        // Stops the test here, since the next task sets out from where this one ends.
        ASSERT_EQ(tutorial.Condition, TutorialFrameState::None);
    }
    EXPECT_EQ(match.All.GetSingleton<CapturePointOutputData>().OwnerTeam, Team::Team2);
    // Exact equality is meant: not one step of all the tasks may have taken time from the match.
    EXPECT_EQ(match.All.GetSingleton<BattleTimerData>().TimeRemain, timeLeft);
    EXPECT_FALSE(bot.Active);

    // This flag turns the lesson into an ordinary match: the bot wakes, the clock runs and the
    // agents get an objective.
    tutorial.Completed = true;
    match.StepSeconds(2);
    EXPECT_TRUE(bot.Active);
    EXPECT_LT(match.All.GetSingleton<BattleTimerData>().TimeRemain, timeLeft) << "now it is a match";
    for (auto [agent, knowledge] : match.All.Each<const AIExtendedKnowledgeData, AnyEnabledState>())
        EXPECT_TRUE(knowledge.Objective.IsValid) << "for the point";
    EXPECT_THAT(match.Log.Take(), IsEmpty());
}

TEST(TutorialArena, WhoRunsOnPastTheFlagHasAGemLeftToBeTold) {
    ArenaMatch match({std::vector{Packaged::Kestrel, Packaged::Lynx, Packaged::Wisp}, Packaged::Bulwark},
                     false, MatchModifierType::None, ArenaMatch::TutorialArena);
    match.StepSeconds(1);
    Entity hero = match.Heroes()[0];
    auto& tutorial = match.All.Get<TutorialPlayerData>(match.PlayerOf(hero));
    // The target lies far to the west at his own z, so he runs in a straight line and never turns
    // aside for a gem.
    const glm::vec3 ahead(-20, 0, match.Position(hero).z); // he only holds the key
    for (int step : {0, 1}) {
        tutorial.CurrentStep = step;
        tutorial.Condition = TutorialFrameState::Prepare;
        // At most 250 steps, 5 seconds, for each task. Unlike the full playthrough there is no
        // pause after Prepare: he is already running when the task begins.
        for (int i = 0; i < 250 && (i == 0 || tutorial.Condition != TutorialFrameState::None); i++) {
            match.Steer(hero, ahead, ahead);
            match.Step();
        }
        // The first task ends by itself on this line. The second must stay in Wait, because ending
        // it would leave nothing to tell him about the gem he missed.
        EXPECT_EQ(tutorial.Condition, step == 0 ? TutorialFrameState::None : TutorialFrameState::Wait);
    }
    EXPECT_EQ(match.All.Get<Buffer<CharacterGem>>(hero).size(), 2);
}

TEST(TutorialArena, WhoLeavesThePointTooEarlyBeginsAgainThere) {
    ArenaMatch match({std::vector{Packaged::Kestrel, Packaged::Lynx, Packaged::Wisp}, Packaged::Bulwark},
                     false, MatchModifierType::None, ArenaMatch::TutorialArena);
    match.StepSeconds(15); // until the point opens
    Entity hero = match.Heroes()[0], player = match.PlayerOf(hero);
    auto& tutorial = match.All.Get<TutorialPlayerData>(player);
    const auto& point = match.All.GetSingleton<CapturePointOutputData>();
    // Sets him down once and lets time pass; he isn't held there. He stays on the middle line, so
    // x alone decides whether he is on the point.
    auto put = [&](float x, float seconds) {
        QuarTransformAspect(match.All, hero).SetWorldPosition({x, 2.2f, 0});
        match.StepSeconds(seconds);
    };
    // Starts a step and tells whether it is waiting for him half a second, 25 steps, later. False
    // means that it didn't settle in Wait, for instance because it ended at once.
    auto begin = [&](int step) {
        tutorial.CurrentStep = step;
        tutorial.Condition = TutorialFrameState::Prepare;
        match.StepSeconds(0.5f);
        return tutorial.Condition == TutorialFrameState::Wait;
    };
    // Here he hasn't been put on the point yet, and the step still waits for him, as nothing has
    // been captured so far.
    EXPECT_TRUE(begin(4));
    put(0, 2);
    // Two seconds start the capture but don't finish it, and half a second away is enough to end
    // the step.
    put(15, 0.5f);
    EXPECT_EQ(tutorial.Condition, TutorialFrameState::None) << "he has failed";
    // The progress outlives the failure, so the next attempt starts from a different state than
    // the first did.
    EXPECT_GT(point.Progress, 0);
    EXPECT_FALSE(begin(4)) << "he isn't there";

    // Step 5 calls him back: it waits while he is away and ends once he stands on the point. After
    // that step 4 can be begun again.
    EXPECT_TRUE(begin(5));
    put(0, 0.5f);
    EXPECT_EQ(tutorial.Condition, TutorialFrameState::None);
    EXPECT_TRUE(begin(4));
    // He is still where the last put left him, so 6 seconds are enough to finish the capture.
    match.StepSeconds(6);
    EXPECT_EQ(tutorial.Condition, TutorialFrameState::None);
    EXPECT_EQ(point.OwnerTeam, Team::Team2);
}

TEST(TutorialArena, ThePointIsWonAt100EvenWhileAnEnemyIsOnIt) {
    ArenaMatch match({std::vector{Packaged::Kestrel, Packaged::Lynx, Packaged::Wisp}, Packaged::Bulwark},
                     false, MatchModifierType::None, ArenaMatch::TutorialArena);
    match.StepSeconds(1);
    // Ends the lesson, so that the bot is active and the point gives score as in a match.
    match.All.Get<TutorialPlayerData>(match.PlayerOf(match.Heroes()[0])).Completed = true;
    match.StepSeconds(15); // until everybody is there
    auto& point = match.All.GetSingleton<CapturePointData>();
    // The point is handed over directly instead of being captured, so that the test starts just
    // before the end.
    point.OwnerTeam = Team::Team2;
    point.IsFirstCapture = false;
    // Two short of the 100 that wins.
    match.All.GetSingleton<CapturePointScoreData>().Team2Score = 98;
    // 125 steps are 2.5 seconds, in which the missing two points must come in.
    for (int i = 0; i < 125; i++) {
        // Heroes 0 and 3 belong to different players and stand at x -1.5 and 1.5. They are put
        // back before each step, so that neither walking nor a push can take one off the point.
        for (int hero : {0, 3})
            QuarTransformAspect(match.All, match.Heroes()[hero]).SetWorldPosition({hero - 1.5f, 2.2f, 0});
        match.Step();
    }
    EXPECT_EQ(match.All.GetSingleton<BattleTimerData>().WinnerTeam, Team::Team2);
}

namespace {

/// Kestrel stands here and there, and looks at the lesson's target.
struct TargetLesson {
    ArenaMatch Match{{std::vector{Packaged::Kestrel, Packaged::Lynx, Packaged::Wisp}, Packaged::Bulwark},
                     false,
                     MatchModifierType::None,
                     ArenaMatch::TutorialArena};
    // Target stays empty if no body matches, so a test that relies on it should assert it first.
    Entity Hero, Target;

    // The first second lets the match get going before the step is set, the next lets the step put
    // up its target. Step 2 is the target for weapons, step 3 the one for the mortar.
    explicit TargetLesson(int step = 2) {
        Match.StepSeconds(1);
        Hero = Match.Heroes()[0];
        auto& tutorial = Match.All.Get<TutorialPlayerData>(Match.PlayerOf(Hero));
        tutorial.CurrentStep = step;
        tutorial.Condition = TutorialFrameState::Prepare;
        Match.StepSeconds(1);
        // The target is recognised by its full health of 1000, as other breakable things may carry
        // the same tags. Changing that number in the level means changing it here and in
        // DamageIn60Steps.
        for (auto [body, hp] : Match.All.Each<const HpData, With<BreakableObjectTag, WeaponTargetTag>>())
            if (hp.MaxHp == 1000) Target = body;
    }

    // Fills up the target first, so that calls in a row don't add up, then counts what 60 steps,
    // 1.2 seconds, take from it. The hero is put back before every step, so nothing can push him
    // from the place under test.
    int DamageIn60Steps(const glm::vec3& place, const glm::vec3& lookAt) {
        HpData& hp = Match.All.Get<HpData>(Target);
        hp.Hp = hp.MaxHp;
        for (int i = 0; i < 60; i++) {
            QuarTransformAspect(Match.All, Hero).SetWorldPosition(place);
            Match.Steer(Hero, place, lookAt);
            Match.Step();
        }
        return 1000 - Match.All.Get<HpData>(Target).Hp;
    }
};

} // namespace

TEST(TutorialArena, TheTargetFallsToWhoeverStandsAgainstIt) {
    TargetLesson lesson;
    ASSERT_TRUE(lesson.Target);
    // Beside the target on its +x side, close enough to touch, and one unit higher.
    glm::vec3 place = lesson.Match.Position(lesson.Target) + glm::vec3(0.86f, 1, 0);
    for (float angle : {0.0f, 30.0f, -30.0f}) {
        // A yaw of 270 looks along -x, straight at the target from here. The other two angles turn
        // him 30 degrees to either side, and he must still hit.
        glm::vec3 lookAt = place + Math::FromEuler({0, 270 + angle, 0}) * Math::Forward;
        EXPECT_GT(lesson.DamageIn60Steps(place, lookAt), 100) << angle;
    }
}

// Shells are thicker than bullets, and cubes stand between the gems.
TEST(TutorialArena, BothTargetsFallToWhoeverStaysWhereTheLastGemLay) {
    // Three gems and two sides make six runs, each with a match of its own, since a felled target
    // doesn't serve twice.
    for (int link : {13, 14, 15}) {
        for (float side : {-0.7f, 0.7f}) { // he takes it in passing
            SCOPED_TRACE(fmt::format("{0} {1}", link, side));
            TargetLesson lesson;
            ArenaMatch& match = lesson.Match;
            const Entity gem = SceneObjectUtils::GetLinkEntity(match.All, link);
            ASSERT_TRUE(gem);
            const glm::vec3 place = match.Position(gem) + glm::vec3(side, 0.5f, 0);
            auto& tutorial = match.All.Get<TutorialPlayerData>(match.PlayerOf(lesson.Hero));
            // One step on the spot: place, aim, advance. Placing comes first because Steer works
            // out the yaw from where he stands.
            auto stand = [&](const glm::vec3& lookAt) {
                QuarTransformAspect(match.All, lesson.Hero).SetWorldPosition(place);
                match.Steer(lesson.Hero, place, lookAt);
                match.Step();
            };
            const glm::vec3 first = match.Position(lesson.Target);
            // Up to 12 seconds for the weapon alone; nothing else is requested.
            for (int i = 0; i < 600 && tutorial.Condition != TutorialFrameState::None; i++)
                stand(first);
            ASSERT_EQ(tutorial.Condition, TutorialFrameState::None);

            // The lesson goes on in the same match with the same place, as for a player who
            // doesn't move between the two targets.
            tutorial.CurrentStep = 3;
            tutorial.Condition = TutorialFrameState::Prepare;
            match.StepSeconds(1);
            // The second target is known by its 200 health. It is looked up after the pause,
            // because the step has to start first.
            glm::vec3 second(0);
            for (auto [body, hp] : match.All.Each<const HpData, With<BreakableObjectTag>>())
                if (hp.MaxHp == 200) second = match.Position(body);
            // 200 steps in all: he aims for 50, one second, then fires the mortar, which leaves 3
            // seconds for the shell to land.
            for (int i = 0; i < 200 && tutorial.Condition != TutorialFrameState::None; i++) {
                if (i == 50)
                    AbilityUtils::AddUseRequest(match.All, match.AbilityOf(lesson.Hero, Packaged::Mortar),
                                                true);
                stand(second);
            }
            EXPECT_EQ(tutorial.Condition, TutorialFrameState::None);
        }
    }
}

// Wasps reach less far than the mortar, whose place they take.
TEST(TutorialArena, WhoeverWalksUpToTheSecondTargetFellsItWithEitherOfHisArms) {
    for (int arm : {Packaged::Mortar, Packaged::Wasps}) {
        SCOPED_TRACE(arm);
        // Starts at step 3 directly, so the first target needn't be felled.
        TargetLesson lesson(3);
        ArenaMatch& match = lesson.Match;
        auto& tutorial = match.All.Get<TutorialPlayerData>(match.PlayerOf(lesson.Hero));
        // The wasps have to be swapped in before they can be used. The second that follows gives
        // the change time, and the mortar's run waits just as long.
        if (arm == Packaged::Wasps)
            AbilityUtils::AddUseRequest(match.All, match.AbilityOf(lesson.Hero, Packaged::Rearm), true);
        match.StepSeconds(1);
        glm::vec3 target(0);
        for (auto [body, hp] : match.All.Each<const HpData, With<BreakableObjectTag>>())
            if (hp.MaxHp == 200) target = match.Position(body);
        // Three units from the target along z and one above it, near enough for the arm with the
        // shorter reach.
        const glm::vec3 place = target + glm::vec3(0, 1, 3);
        for (int i = 0; i < 300 && tutorial.Condition != TutorialFrameState::None; i++) {
            // A single request after one second of aiming; 250 steps, 5 seconds, remain for it to
            // take effect.
            if (i == 50) AbilityUtils::AddUseRequest(match.All, match.AbilityOf(lesson.Hero, arm), true);
            QuarTransformAspect(match.All, lesson.Hero).SetWorldPosition(place);
            match.Steer(lesson.Hero, place, target);
            match.Step();
        }
        EXPECT_EQ(tutorial.Condition, TutorialFrameState::None);
    }
}
