/*
 * Bakes single components from JSON and checks the data that comes out: buffs and the knockdown of
 * explosions, the rules by which bots use an ability, and the influence that an entity spreads
 * around it. Each test has its own EntityManager, and every entity comes from BakeComponent() or a
 * ContentObject, so only the baking runs, without any system or step.
 */
#include <gtest/gtest.h>

#include "engine/ecs/transform.h"
#include "simulation/bots/ability_usage_data.h"
#include "simulation/combat/buff_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/navigation/influence_data.h"
#include "tests/simulation/fixtures/baked.h"

using namespace Quarvel::Gameplay::Core::Logic;

TEST(AbilityHints, BuffsAreBakedAsAuthored) {
    EntityManager entities;
    // The first parameter only picks T, so that a plain call can name the type to look for.
    auto expect = [&]<class T>(T, const char* authoring, const char* fields) {
        Entity entity = BakeComponent(entities, authoring, fields);
        ASSERT_TRUE(entities.Has<T>(entity)) << authoring;
        EXPECT_EQ(entities.Get<T>(entity).Value, 0.25f) << authoring;
        EXPECT_EQ(entities.Get<T>(entity).Duration, 3) << authoring;
        EXPECT_FALSE(entities.Has<LocalTransform>(entity)) << authoring;
        ContentObject off{{authoring, fields}};
        // Switched off between adding and baking, the component must not produce a T.
        off.Object.Components()[0]->SetEnabled(false);
        EXPECT_FALSE(entities.Has<T>(off.Bake(entities))) << authoring;
    };
    const char* fields = R"({"Value": 0.25, "Duration": 3})";
    expect(HeroSpeedBuffImmutableData{}, "HeroSpeedBuffAuthoring", fields);
    expect(HeroAimSpeedBuffImmutableData{}, "HeroAimSpeedBuffAuthoring", fields);
    expect(AttackRangeBuffImmutableData{}, "AttackRangeBuffAuthoring", fields);
    expect(RegenSpeedBuffImmutableData{}, "RegenSpeedBuffAuthoring",
           R"({"_data": {"Value": 0.25, "Duration": 3}})");
    Entity entity = BakeComponent(entities, "AbilityExplosionKnockdownAuthoring", R"({"Duration": 2})");
    EXPECT_EQ(entities.Get<AbilityExplosionKnockdownData>(entity).Duration, 2);
}

TEST(AbilityHints, BotsUseAbilitiesByTheirOwnRules) {
    EntityManager entities;
    auto usage = [&](const char* fields) {
        return entities.Get<AIAbilityUsageData>(BakeComponent(entities, "AIAbilityUsageAuthoring", fields));
    };
    AIAbilityUsageData usual = usage("{}");
    EXPECT_EQ(usual.UseChance, 1);
    EXPECT_EQ(usual.AttackAngle, 60);
    EXPECT_EQ(usual.MinAttackRadius, 5);
    EXPECT_FALSE(usual.UseAttackValuesForAbility);
    AIAbilityUsageData forced =
        usage(R"({"_minAttackRadius": -2, "_abilityRange": 7, "_forceAiUsage": true})");
    // A negative radius comes through as it is, with no clamping.
    EXPECT_EQ(forced.MinAttackRadius, -2);
    EXPECT_EQ(forced.AbilityRange, 7);
    // The JSON sets _forceAiUsage, but the baked ForceUse is expected to stay false.
    EXPECT_FALSE(forced.ForceUse);
}

TEST(AbilityHints, InfluenceFallsOff) {
    EntityManager entities;
    Entity entity = BakeComponent(entities, "AIInfluenceAgentAuthoring", R"({"_influenceSettings": [
        {"Type": 22, "Radius": 10, "Value": 4,
         "Curve": {"Keys": [{"Time": 0, "Value": 1}, {"Time": 1, "Value": 0.5}]}},
        {"Type": 1, "Radius": 3, "Value": 4}]})");
    auto& patterns = entities.Get<Buffer<InfluencePatternInitData>>(entity);
    ASSERT_EQ(patterns.size(), 2);
    EXPECT_EQ(patterns[0].Type, InfluenceType::Radius10);
    EXPECT_EQ(patterns[0].Dinstance, 10);
    EXPECT_FLOAT_EQ(patterns[0].FalloffCurve.Evaluate(0), 4);
    // Value scales the curve: 4 times the key of 0.5 makes 2.
    EXPECT_FLOAT_EQ(patterns[0].FalloffCurve.Evaluate(1), 2);
    // The Value of 4 doesn't show here: with no curve the falloff is a flat 1.
    EXPECT_EQ(patterns[1].FalloffCurve.Evaluate(0.5f), 1); // without a curve it is the same everywhere
    EXPECT_TRUE(entities.Has<LocalTransform>(entity));
}
