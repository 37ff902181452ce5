/*
 * Checks how bot presets become the data that the simulation reads. The fixture fills a preset in
 * memory, and its Initialize plays the preset's commands into an entity manager, where the tests
 * then look up the resulting buffers. Anything a test changes in the preset must be set before
 * that call. The tests cover the share each consideration has in its action, the order and
 * defaults of the difficulty steps, and the texts written to the log.
 */
#include <gmock/gmock.h>

#include "simulation/setup/presets/ai_presets.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/items.h"

using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

struct BotPresets : testing::Test {
    AIBehaviourPreset behaviour;
    AISkillPreset weak, strong;
    AILevelPreset preset;
    EntityManager entities;

    BotPresets() {
        // A straight line from 0 to 1, so a scaled copy of it evaluated at 1 gives the scale
        // itself.
        Curve rising{{{0, 0, 1, 1}, {1, 1, 1, 1}}};
        using enum AIConsiderationType;
        behaviour.Actions = {
            {ActionType::StandIdle,
             {{HeroHealth, rising, 2, false}, {Random, rising, 6, true}, {HasPath, {}, 0}},
             3},
            {ActionType::MoveToPoi, {{HasPath, rising, 5, false}, {HasObjective, rising, 5, false}}, 0}};
        weak.DamageMult = -1;
        strong.DamageMult = 2;
        // The preset only points to the behaviour, as the difficulties do to the skills, so all of
        // them are members of the fixture and live as long as it.
        preset.AiBehaviour = &behaviour;
    }

    void Initialize() {
        // Commands recorded here take effect only with Play, so lookups must wait until after it.
        CommandBuffer commands(entities);
        preset.Initialize({entities.Create(), &commands, &entities});
        commands.Play();
    }
};

} // namespace

TEST_F(BotPresets, WeightsOfAnActionAddUpToOne) {
    Initialize();
    Entity agent = entities.SingletonEntity<AIAgentInitData>();
    EXPECT_EQ(entities.Get<AIAgentInitData>(agent).Skill, AISkillData());
    EXPECT_EQ(entities.Get<AIAgentInitData>(agent).AimCollisionFilter, CollisionFilter());
    auto& actions = entities.Get<Buffer<AIActionImmutableData>>(agent);
    auto& considerations = entities.Get<Buffer<AIConsiderationImmutableData>>(agent);
    ASSERT_EQ(actions.size(), 2u);
    ASSERT_EQ(considerations.size(), 5u);
    // Ids run on from one action to the next: the first takes 0 to 2, the second 3 and 4.
    EXPECT_THAT(Items(actions[0].ConsiderationIds), ElementsAre(0, 1, 2));
    EXPECT_THAT(Items(actions[1].ConsiderationIds), ElementsAre(3, 4));
    EXPECT_EQ(actions[0].ActionTimeout, 3);
    // Weights are divided by their sum within the action: 2 / (2 + 6 + 0) = 0.25, and 6 / 8 = 0.75
    // for the next. In the second action each has 5 / 10, so its curve gives 0.5 * 0.5 = 0.25
    // halfway.
    EXPECT_FLOAT_EQ(considerations[0].Curve.Evaluate(1), 0.25f);
    EXPECT_FLOAT_EQ(considerations[1].Curve.Evaluate(1), 0.75f);
    EXPECT_TRUE(considerations[1].CanVeto);
    EXPECT_FLOAT_EQ(considerations[4].Curve.Evaluate(0.5f), 0.25f);
}

TEST_F(BotPresets, DifficultiesAreSortedByTheirPoints) {
    preset.Difficulties = {{200, &strong, &weak}, {0, &weak, &strong}, {100, {}, {}}};
    preset.HeroSkills = {{5, AILevelPreset::TeamRelation::Enemy, &strong}};
    preset.AbilityUsageOverrides = {{6, AILevelPreset::TeamRelation::Ally, 0.75f}};
    Initialize();
    auto& steps = entities.GetSingleton<Buffer<AIDynamicDifficultyData>>();
    ASSERT_EQ(steps.size(), 3u);
    EXPECT_EQ(steps[0].Points, 0);
    EXPECT_EQ(steps[0].AllySkill.DamageMultiplier, 1) << "nothing or less counts as 1";
    EXPECT_EQ(steps[2].Points, 200);
    EXPECT_EQ(steps[2].AllySkill.DamageMultiplier, 2);
    // The step with 100 points names no skills and gets the default ones.
    EXPECT_EQ(steps[1].EnemySkill, AISkillData());
    EXPECT_EQ(preset.Difficulties[1].Points, 100) << "they stay sorted";
    EXPECT_FALSE(entities.GetSingleton<Buffer<AIHeroSkillOverrideData>>()[0].IsAlly);
    EXPECT_EQ(entities.GetSingleton<Buffer<AIAbilityUsageOverrideData>>()[0].Chance, 0.75f);
}

TEST_F(BotPresets, WithoutDifficultiesThereIsOne) {
    LogLines log;
    Initialize();
    EXPECT_EQ(entities.GetSingleton<Buffer<AIDynamicDifficultyData>>().size(), 1u);
    EXPECT_THAT(log.Texts, ElementsAre("Difficulties are empty. Create default"));
}

TEST(BotDifficulty, TellsInTheLogWhatItIs) {
    AIDynamicDifficultyData step{.Points = 100, .EnemySkill = {.DamageMultiplier = 2}};
    EXPECT_EQ(step.ToString(),
              "Points[100] Ally[dmg: 1, react: 0.5, rot: 270, abil: vec2(0.500000, 2.000000)] "
              "Enemy[dmg: 2, react: 0.5, rot: 270, abil: vec2(0.500000, 2.000000)]");
}
