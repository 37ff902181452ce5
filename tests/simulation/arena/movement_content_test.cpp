// The packaged abilities that move heroes, on the packaged arena.
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/bots/objective_knowledge.h"
#include "simulation/combat/soaring.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/navigation/path_search.h"
#include "tests/simulation/fixtures/meeting.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// Kestrel runs at his enemy, 13 metres away.
struct Runner : Duel {
    Entity Tried;

    // The base class is built first, so the match exists when Ability is asked. The 0.4 seconds
    // bring him up to speed before the ability is used.
    explicit Runner(int ability) : Duel(Packaged::Kestrel), Tried(Ability(ability)) { StepOn(0.4f); }
    /// Gives the highest place on the way.
    float StepOn(float seconds) {
        float height = 0;
        // Counts 0.02 seconds for a step, so 0.4 seconds are about 20 steps. He is steered anew
        // each time, because the enemy may have been moved.
        for (float time = 0; time < seconds; time += 0.02f) {
            Steer(Attacker, Position(Victim), Position(Victim));
            Step();
            height = std::max(height, Position(Attacker).y);
        }
        return height;
    }
    void ExpectToStand() {
        // Both are needed: nothing may still be holding him off the ground, and he has to have
        // touched it again.
        EXPECT_EQ(All.Get<SoaringDynamicData>(Attacker).ForceUngroundedCounter, 0);
        EXPECT_TRUE(All.Get<CharacterMovementDynamicData>(Attacker).IsGrounded);
    }
};

} // namespace

TEST(MovementContent, HeroesGetThereFaster) {
    struct {
        int Id;
        float Seconds;
        // The lower limit is beyond what walking alone gives: 1.3 m for Flicker, 8.6 m for Leap
        // and 2.6 m for Dash in their seconds.
        float From, To; ///< how far, in metres; walking takes him 6.6 in a second
        float Height;
    } cases[] = {{Packaged::Flicker, 0.2f, 6, 7.5f, 1},
                 {Packaged::Leap, 1.3f, 10, 16, 4},
                 {Packaged::Dash, 0.4f, 6, 9, 1}};
    for (const auto& [id, seconds, from, to, height] : cases) {
        LentAbility lent(id);
        Runner run(id);
        float start = run.Position(run.Attacker).x;
        run.Use(run.Tried);
        // A standing hero is at height 1, so 1 means that he stayed on the ground, while Leap has
        // to carry him up to about 4.
        EXPECT_NEAR(run.StepOn(seconds), height, 0.3f) << id;
        float way = run.Position(run.Attacker).x - start;
        EXPECT_TRUE(from < way && way < to) << id << ": " << way;
        // Time to land and run on before it is checked that he stands.
        run.StepOn(0.5f);
        run.ExpectToStand();
        EXPECT_EQ(run.Hp(run.Attacker), run.All.Get<HpData>(run.Attacker).MaxHp) << "unhurt";
    }
}

TEST(MovementContent, ASpringboardThrowsWhoeverRunsOverIt) {
    LentAbility lent(Packaged::Springboard);
    Runner run(Packaged::Springboard);
    run.Use(run.Tried);
    EXPECT_GT(run.StepOn(1.5f), 3);
    run.StepOn(1);
    run.ExpectToStand();
}

TEST(MovementContent, WaysWithGemsLeadRoundASpringboard) {
    LentAbility lent(Packaged::Springboard);
    Duel duel(Packaged::Kestrel);
    // The pad has to be there before it is looked up as a singleton below, hence the wait after
    // the use.
    duel.Use(duel.Ability(Packaged::Springboard));
    duel.StepSeconds(0.2f);
    Entity grid = duel.All.SingletonEntity<GridData>(),
           pad = duel.All.SingletonEntity<JumpPadConsumableTag>();
    // Gives how near the way comes to the pad, heights left out. Only the waypoints are measured,
    // not the stretches between them.
    auto distance = [&](float shunnedCost) {
        auto path = Pathfinding::GetPath(duel.All.Get<GridData>(grid), duel.All.Get<GridModifiersData>(grid),
                                         duel.All.Get<Buffer<Pathfinding::Node>>(grid),
                                         {.Start = duel.Position(duel.Attacker),
                                          .Goal = duel.Position(duel.Victim),
                                          .MaxWaypointsCount = PathFollowData::MaxWaypoints,
                                          .ShunnedCost = shunnedCost});
        float least = INFINITY;
        for (const glm::vec3& point : *path)
            least = std::min(
                least, glm::distance(MathUtils::OnGround(point), MathUtils::OnGround(duel.Position(pad))));
        return least;
    };
    constexpr float Reach = 1.3f; // its radius and a hero's
    // The first shows that the straight way does lead over the pad; otherwise keeping clear of it
    // in the second would prove nothing.
    EXPECT_LT(distance(INFINITY), Reach);
    EXPECT_GT(distance(ObjectiveKnowledge::MaxGemNodeCost), Reach);
}

TEST(MovementContent, AnUpdraftLiftsFriendAndFoe) {
    LentAbility lent(Packaged::Updraft);
    Duel duel(Packaged::Kestrel);
    // Moved close to the other hero, so that one updraft catches both.
    QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-17, 1, 10.5f});
    duel.Use(duel.Ability(Packaged::Updraft));
    duel.StepSeconds(3);
    for (Entity hero : {duel.Attacker, duel.Victim})
        EXPECT_GT(duel.Position(hero).y, 4);
    duel.StepSeconds(5);
    for (Entity hero : {duel.Attacker, duel.Victim})
        EXPECT_NEAR(duel.Position(hero).y, 1, 0.1f) << "it is over";
}

TEST(MovementContent, WavesThrowEnemiesBack) {
    // The cost is what the user himself loses, so a negative one is a gain. With -100 and a
    // tolerance of 60 he has to gain between 40 and 160; with 80 he has to lose between 20 and
    // 140.
    for (auto [id, cost] : {std::pair(Packaged::Shockwave, -100), std::pair(Packaged::Outburst, 80)}) {
        LentAbility lent(id);
        Duel duel(Packaged::Kestrel);
        QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-16, 1, 10.5f});
        duel.Step();
        // Takes 300 from him so that there is room to heal; ownHp is what remains after that.
        int ownHp = duel.Hp(duel.Attacker) -= 300, hp = duel.Hp(duel.Victim);
        duel.Use(duel.Ability(id));
        duel.StepSeconds(1);
        EXPECT_LT(duel.Hp(duel.Victim), hp - 80) << id;
        // He stood at -16, so he has to be thrown more than 1.5 metres.
        EXPECT_GT(duel.Position(duel.Victim).x, -14.5f) << id;
        EXPECT_NEAR(ownHp - duel.Hp(duel.Attacker), cost, 60) << "one heals, one hurts";
    }
}

TEST(MovementContent, NobodyShootsAtAVeiledHero) {
    LentAbility lent(Packaged::Veil);
    Duel duel(Packaged::Kestrel);
    Entity veil = duel.Ability(Packaged::Veil);
    AbilityUtils::AddUseRequest(duel.All, veil, true);
    duel.Step(2);
    duel.DrawWeapon(duel.Victim);
    int hp = duel.Hp(duel.Attacker);
    duel.StepSeconds(3);
    EXPECT_EQ(duel.Hp(duel.Attacker), hp);
    // Used a second time, the veil ends. The same weapon then has to hit, which shows that it was
    // the veil and not the distance that protected him before.
    duel.Use(veil);
    duel.StepSeconds(3);
    EXPECT_LT(duel.Hp(duel.Attacker), hp) << "he has shown himself";
}

TEST(MovementContent, WhoRollsAsABallGathersGemsAndLosesThemAtHisBase) {
    ArenaMatch match({Packaged::Pangolin, Packaged::Kestrel}, false, MatchModifierType::None,
                     ArenaMatch::GemArena);
    match.StepSeconds(4);
    Entity hero = match.Heroes()[0], ability = match.AbilityOf(hero, Packaged::Tumble);
    QuarTransformAspect(match.All, hero).SetWorldPosition({-11, 1, -2.5f});
    match.Step(5);
    AbilityUtils::AddUseRequest(match.All, ability, true);
    match.StepSeconds(0.6f);
    Entity ball = match.All.Get<TurnToBallAbilityDynamicData>(ability).BallEntity;
    // Everything below needs the ball, so the test ends here without one.
    ASSERT_TRUE(ball);

    CommandBuffer commands(match.All);
    Entity gem = match.All.GetSingleton<GemGrabModeStaticData>().AllGems[0];
    GemUtils::Throw(match.All, commands, gem, match.Position(ball) + glm::vec3(1.2f, 0.5f, 0), {});
    // The throw is only recorded until this plays it, so it has to come before the next steps.
    commands.Play();
    match.StepSeconds(1);
    // The gems are counted on the hero, though it is the ball that touches them. The reference is
    // read again after the ball has been moved.
    auto& gems = match.All.Get<Buffer<CharacterGem>>(hero);
    EXPECT_EQ(gems.size(), 1u);

    // The ball is moved, not the hero, since he is travelling as the ball.
    QuarTransformAspect(match.All, ball).SetWorldPosition({-25, 1, 6});
    match.Step(5);
    EXPECT_TRUE(gems.empty());

    auto isSafe = [&] { return InvincibilityDataUtils::IsDamageInvincible(match.All, ball); };
    EXPECT_TRUE(isSafe());
    // This use ends the rolling. He is then set down outside of his base, and the next use makes
    // him a ball again.
    AbilityUtils::AddUseRequest(match.All, ability, true);
    match.Step(3);
    QuarTransformAspect(match.All, hero).SetWorldPosition({-11, 1, -2.5f});
    AbilityUtils::AddUseRequest(match.All, ability, true);
    match.Step(3);
    // It has to be the same entity as before. Only then does the next check show that the
    // protection from the base didn't stick to it.
    ASSERT_EQ(match.All.Get<TurnToBallAbilityDynamicData>(ability).BallEntity, ball);
    EXPECT_FALSE(isSafe()) << "he has left it";
}

TEST(MovementContent, NobodyIsSafeWithGems) {
    ArenaMatch match({Packaged::Kestrel, Packaged::Kestrel}, false, MatchModifierType::None,
                     ArenaMatch::GemArena);
    match.StepSeconds(4);
    Entity hero = match.Heroes()[0];
    QuarTransformAspect(match.All, hero).SetWorldPosition({-11, 1, -2.5f});
    match.StepSeconds(1.5f);
    CommandBuffer commands(match.All);
    Entity gem = match.All.GetSingleton<GemGrabModeStaticData>().AllGems[0];
    GemUtils::Throw(match.All, commands, gem, match.Position(hero) + glm::vec3(1.2f, 0.5f, 0), {});
    commands.Play();
    match.StepSeconds(1);
    auto& gems = match.All.Get<Buffer<CharacterGem>>(hero);
    // With no gem the loop below would not run once and the last check would pass without having
    // tested anything.
    ASSERT_EQ(gems.size(), 1u);
    // Goes in by 0.1 metres at a time, so that a narrow strip where he is protected and still has
    // his gem can't be jumped over.
    for (float x = -19.5f; !gems.empty() && x > -26; x -= 0.1f) { // into his base
        QuarTransformAspect(match.All, hero).SetWorldPosition({x, 1, 6});
        match.Step(5);
        EXPECT_TRUE(gems.empty() || !InvincibilityDataUtils::IsDamageInvincible(match.All, hero)) << x;
    }
    EXPECT_TRUE(gems.empty());
}

TEST(MovementContent, NobodyStaysOnTopOfAPillar) {
    for (glm::vec3 top : {glm::vec3(-8.5f, 4.2f, 8), {12.5f, 4.2f, 6}}) {
        Duel duel(Packaged::Shrike);
        QuarTransformAspect(duel.All, duel.Attacker).SetWorldPosition(top);
        duel.StepSeconds(0.3f);
        EXPECT_GT(duel.Position(duel.Attacker).y, 3) << "he comes to rest first";
        duel.StepSeconds(2);
        EXPECT_LT(duel.Position(duel.Attacker).y, 1.5f);
        // A height below 1.5 alone could also be met while he is still falling.
        EXPECT_TRUE(duel.All.Get<CharacterMovementDynamicData>(duel.Attacker).IsGrounded);
    }
}

TEST(MovementContent, WhoeverRunsIntoAWallStaysOnTheGround) {
    Duel duel(Packaged::Kestrel);
    Entity hero = duel.Attacker;
    // How deep he gets into the wall in front of his base hangs on where his last step begins.
    for (int way = 0; way < 10; way++) {
        QuarTransformAspect(duel.All, hero).SetWorldPosition({-24 - way * 0.013f, 1, 0});
        // The same hero runs again, and the speed left from the last run would shift where his
        // steps fall.
        duel.All.Get<PhysicsVelocity>(hero).Linear = {};
        for (int i = 0; i < 50; i++) {
            duel.Steer(hero, {0, 1, 0}, {0, 1, 0});
            duel.Step();
            ASSERT_NEAR(duel.Position(hero).y, 1, 0.1f) << way << ", " << i;
        }
        EXPECT_NEAR(duel.Position(hero).x, -22.85f, 0.01f) << "and outside of it";
    }
}

TEST(MovementContent, AFlickerLeadsOutOfTheAirToTheGround) {
    LentAbility lent[] = {LentAbility(Packaged::Updraft), LentAbility(Packaged::Rampart)};
    for (bool isLifted : {true, false}) {
        Meeting match(Packaged::Lynx);
        if (isLifted)
            match.OpenUpdraft(match.Ally);
        else
            match.BuildRampart(match.Ally);
        // For the updraft he starts at standing height and is carried up; for the rampart he is
        // set down above it.
        match.Put(match.Attacker, match.Position(match.Thing) + glm::vec3(0, isLifted ? 1 : 3.3f, 0));
        match.StepSeconds(isLifted ? 2 : 0.5f);
        glm::vec3 start = match.Position(match.Attacker);
        // Makes sure that he is up before the flicker; from the ground, the height checked below
        // would prove nothing.
        EXPECT_GT(start.y, 2.8f);
        match.UseAgain(match.Attacker, Packaged::Flicker);
        match.StepSeconds(0.3f);
        EXPECT_GT(match.Position(match.Attacker).x, start.x + 5) << isLifted;
        EXPECT_NEAR(match.Position(match.Attacker).y, 1, 0.3f) << isLifted;
    }
}
