// What it costs to tell six players of a match what happens in it: write-step is the time for all datagrams
// of a step, bytes-per-second what one player receives.
#include "benchmarks/measure.h"
#include "engine/math/rotation.h"
#include "foundation/contracts/result_data.h"
#include "tests/support/test_match.h"

using namespace Quarvel;

namespace {

// A hero takes five ids, his own and four for his abilities. So the 18 heroes use 1 to 90, the
// bodies 91 to 120, and the capture point 121.
constexpr int Players = 6, HeroesPerPlayer = 3, AbilitiesPerHero = 4, Bodies = 30;

/// Everything that an output system sets in every step, for six heroes who run, aim and fight, and for what
/// stands around them. Network ids are counted as entities are made.
void Simulate(TestMatch& match, int step) {
    float t = step * 0.02f;
    // The ids follow from the order of the loops below. main counts them in the same way, so a
    // change here must be made there, too.
    int id = 0;
    for (int player = 0; player < Players; player++) {
        match.Output<IPlayerOutputComponent>(match.PlayerEntity(player)).Set<"State">(PlayerState::Live);
        // The player's first hero, whose id is taken only in the loop below.
        match.Output<ICurrentHeroOutputComponent>(match.PlayerEntity(player)).Set<"HeroNetworkId">(id + 1);
        for (int hero = 0; hero < HeroesPerPlayer; hero++) {
            int heroId = ++id;
            // Only the first of his heroes plays. The others get the same position, health and
            // animation in each step, so most of what is set for them doesn't change.
            bool plays = hero == 0;
            float way = plays ? t * 4 + player : 0;
            match.Output<ITransformOutputComponent>(heroId).Set<"Position">(
                {10 * std::sin(way), 0, 10 * std::cos(way)});
            match.Output<ITransformOutputComponent>(heroId).Set<"Rotation">(
                Engine::Math::FromEuler({0, way * 57, 0}));
            match.Output<IHpOutputComponent>(heroId).Set<"MaxHp">(1000);
            // One point less every five steps: 999 at step 5, 101 at step 4499, and 1000 again at
            // step 4500.
            match.Output<IHpOutputComponent>(heroId).Set<"Hp">(plays ? 1000 - step / 5 % 900 : 1000);
            match.Output<IEnabledStateOutputComponent>(heroId).Set<"IsEnabled">(plays);
            match.Output<ITeamOutputComponent>(heroId).Set<"CurrentTeam">(player % 2 ? Team::Team1
                                                                                     : Team::Team2);
            match.Output<IGroundedOutputComponent>(heroId).Set<"IsGrounded">(true);
            match.Output<IBodyStateOutputComponent>(heroId).Set<"CurrentBodyState">({EBodyState::Default, 0});
            match.Output<IAimDataChangedOutputComponent>(heroId).Set<"Height">(plays ? 10 + std::sin(t) : 10);
            match.Output<ICameraHeightOutputComponent>(heroId).Set<"HeightMultiplier">(1);
            // The target changes every 50 steps, that is each second, and goes round the numbers 1
            // to 18.
            match.Output<ICurrentTargetsOutputComponent>(heroId).Set<"TargetNetworkIds">(
                std::vector{1 + step / 50 % 18});
            match.Output<IActiveAbilitiesOutputComponent>(heroId).Set<"WeaponNetworkId">(heroId + 1);
            auto& parameters = match.Output<IAnimationParametersOutputComponent>(heroId);
            for (int i = 0; i < 8; i++) {
                // Three of the eight numbers change in each step for a hero who plays; the truth
                // values flip every 25 steps.
                parameters.Get<"FloatParameters">().SetValue(i, plays && i < 3 ? std::sin(way + i) : 0);
                parameters.Get<"BoolParameters">().SetValue(i, plays && step / 25 % 2);
                parameters.Get<"IntParameters">().SetValue(i, 1);
            }
            // Each player shoots once in ten steps, and each in another one: player 2 at steps 2,
            // 12 and 22. So the shots don't pile up in one step.
            if (plays && step % 10 == player)
                match.Output<IWeaponFireOutputComponent>(heroId).Set<"Shot">({{1, 2, 3}, true});
            for (int ability = 0; ability < AbilitiesPerHero; ability++) {
                int abilityId = ++id;
                match.Output<IAbilityOutputComponent>(abilityId).Set<"State">(AbilityState::Active);
                // The integer division comes first, which makes the value jump every 200 steps: 0
                // up to step 199, then 4000, then 8000 from step 400.
                match.Output<IAbilityOutputComponent>(abilityId).Set<"CooldownEndTime">(step / 200 * 4000);
                match.Output<IAbilityUsageStateOutputComponent>(abilityId).Set<"IsAbilityActive">(false);
                // This grows in each step for every hero, also for those who don't play.
                match.Output<IUltimateAbilityOutputComponent>(abilityId).Set<"UltimateChargeProgress">(t /
                                                                                                       100);
            }
        }
    }
    for (int body = 0; body < Bodies; body++) {
        // Five of the bodies move, the other 25 stay as they are.
        float way = body < 5 ? t * 3 : 0;
        match.Output<ITransformOutputComponent>(++id).Set<"Position">({20 + std::sin(way), 1, body});
        match.Output<ITransformOutputComponent>(id).Set<"Rotation">(
            Engine::Math::FromEuler({way * 57, 0, 0}));
    }
    match.Output<ICapturepointOutputComponent>(++id).Set<"Progress">(t / 100);
}

} // namespace

int main() {
    TestMatch match({.MinDelay = 1, .MaxDelay = 2});
    int id = 0;
    // Gives the heroes' ids, 1, 6, 11 and so on to 86, as Simulate does. The lists get their eight
    // places here, before Simulate sets values 0 to 7 in them.
    for (int hero = 0; hero < Players * HeroesPerPlayer; hero++, id += AbilitiesPerHero) {
        auto& parameters = match.Output<IAnimationParametersOutputComponent>(++id);
        parameters.Get<"FloatParameters">().SetCount(8);
        parameters.Get<"BoolParameters">().SetCount(8);
        parameters.Get<"IntParameters">().SetCount(8);
    }
    for (int player = 0; player < Players; player++) {
        TestMatch::Client& client = match.AddClient(player);
        for (int hero = 0; hero < Players * HeroesPerPlayer; hero++) {
            // The same ids worked out directly: hero 2 has 1 + 2 * 5 = 11. Each client needs the
            // lists of all 18 heroes in the server's length, and gets them before it connects.
            int heroId = 1 + hero * (1 + AbilitiesPerHero);
            client.Output().SetCount<IAnimationParametersOutputComponent, "FloatParameters">(heroId, 8);
            client.Output().SetCount<IAnimationParametersOutputComponent, "BoolParameters">(heroId, 8);
            client.Output().SetCount<IAnimationParametersOutputComponent, "IntParameters">(heroId, 8);
        }
        match.Connect(client);
    }

    constexpr int runs = 10, steps = 500;
    double best = 1e300, bytes = 0;
    // The step counts on through all runs, so each run goes on with the match instead of repeating
    // the first 500 steps.
    for (int step = 0, run = 0; run < runs; run++) {
        double time = 0;
        for (int i = 0; i < steps; i++, step++) {
            match.BeginStep();
            Simulate(match, step);
            // Only EndCycle is timed. Setting the values before it and the Frame after it stay out
            // of the figure.
            time += Measure(1, steps, [&] { match.Server->Process().EndCycle(); });
            for (auto& datagram : match.Sent)
                bytes += static_cast<double>(datagram.size());
            match.Frame();
        }
        // The fastest run counts, since other work on the machine can only add time. The bytes, in
        // contrast, are summed over all runs.
        best = std::min(best, time);
    }
    Report("write-step", best / 1e6, "ms");
    // Ten runs of 500 steps at 0.02 s are 100 seconds of play, shared among six players.
    Report("bytes-per-second", bytes / Players / (runs * steps * 0.02), "bytes");
}
