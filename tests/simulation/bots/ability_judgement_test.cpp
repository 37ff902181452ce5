/*
 * Builds abilities from one or two kinds of components and asks AbilitySituation whether a bot
 * would use them. Answers() turns eight enemy distances into a string of y and n, and the tests
 * compare such strings: a kind alone against a pair in either order, and with gems, little health
 * or a barrier close by. The last test asks CanUsePriorityAbility() about a ball that is already
 * in use. Pairs are judged by the order of Kinds, so a new row must stand where its rank belongs.
 */
#include <gtest/gtest.h>

#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/bots/ability_situation.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/gem_data.h"
#include "tests/simulation/fixtures/baked.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

using Kind = std::pair<std::string_view, const char*>;

/// The first that an ability has decides when bots use it.
const Kind Kinds[] = {{"KineticPullAbilityAuthoring", "{}"},
                      {"TurnToBallAbilityAuthoring", "{}"},
                      {"MineFieldAbilityAuthoring", "{}"},
                      {"WallAbilityAuthoring", "{}"},
                      {"ForceWaveAbilityAuthoring", "{}"},
                      {"TelekinesisAbilityAuthoring", "{}"},
                      {"BlinkAbilityAuthoring", R"({"_blinkDistance": 5})"},
                      {"InvisibleAbilityAuthoring", "{}"},
                      {"SwitchAbilityAuthoring", "{}"},
                      {"GravityLiftAbilityAuthoring", "{}"},
                      {"InvincibilityAbilityAuthoring", "{}"}};
// Both names hold a fixed place in Kinds, so a row inserted above them needs new indices.
const Kind& Pull = Kinds[0];
const Kind& Blink = Kinds[6];

/// A new one, which says nothing of its rank.
class SneezeAbilityAuthoring : public AbilityAuthoring {
    void AddComponents(Baker& baker) override {
        // Of the distances in Answers() only 1 and 5 lie below 6, hence "yynnnnnn".
        AddJudgement(baker, {[](const AbilityOccasion& now) { return now.Enemy.Distance < 6; }});
    }
};
REGISTER_CONTENT(SneezeAbilityAuthoring);

/// Whether a bot uses an ability of these kinds, with an enemy at each of some distances.
std::string Answers(const Kind& kind, const Kind* other, int gems, float toBarrier = 3, float health = 1) {
    EntityManager entities;
    ContentObject object{{"AbilityExplosionSettingsAuthoring", R"({"_explosionSetings": {"Radius": 6}})"},
                         {kind.first, kind.second}};
    if (other) object.Add(other->first, other->second);
    Entity ability = object.Bake(entities);
    // With one charge of two left, an empty stack can't be the reason for a refusal.
    entities.Add(ability, StackImmutableData{.StackCount = 2});
    entities.Add(ability, StackDynamicData{.CurrentStackCount = 1});
    // Only some kinds bring this component. Its target just has to be an entity that exists, and
    // the ability itself will do.
    if (auto* grab = entities.Find<TelekinesisDynamicData>(ability)) grab->TargetEntity = ability;

    AIBaseKnowledgeData own{.CurrentWeapon = {.WeaponRange = 8, .WeaponAngle = 20},
                            .Forward = Math::Forward,
                            .HealthPercent = health};
    std::string answers;
    // The distances fall on both sides of the limits set here: 5 and 7 around the explosion radius
    // of 6, 7 and 9 around the weapon range of 8, 12 and 14 around the AbilityRange of 13.
    for (float distance : {1, 5, 7, 9, 12, 14, 17, 25}) {
        AIExtendedKnowledgeData knowledge{
            .SelectedTarget = {
                .Entity = ability, .Position = {0, 0, distance}, .Distance = distance, .IsVisible = true}};
        // DistanceToClosestBarrier holds a square, so a distance of 3 goes in as 9.
        knowledge.GemMode = {.CharacterGemCount = gems, .DistanceToClosestBarrier = toBarrier * toBarrier};
        AbilitySituation situation(entities, Team::Team1, own, knowledge);
        answers += situation.CanUseAbility(ability, {.AbilityRange = 13}) ? 'y' : 'n';
    }
    return answers;
}

} // namespace

TEST(AbilityJudgement, TheFirstKindDecides) {
    std::set<std::string> different;
    for (const Kind& first : Kinds) {
        const std::string alone = Answers(first, nullptr, 0);
        different.insert(alone);
        // first is a reference into the array, so the pointer after it runs over the later rows
        // only; every pair is met once and tried in both orders.
        for (const Kind* second = &first + 1; second != std::end(Kinds); ++second) {
            EXPECT_EQ(Answers(first, second, 0), alone) << first.first << ", " << second->first;
            EXPECT_EQ(Answers(*second, &first, 0), alone) << second->first << ", " << first.first;
        }
    }
    // If all kinds answered alike, the comparisons above would hold for any ranking and prove
    // nothing.
    EXPECT_GE(different.size(), 7);
}

TEST(AbilityJudgement, AKindWithoutARankComesBeforeNone) {
    const Kind sneeze("SneezeAbilityAuthoring", "{}"), price("DamageSelfAbilityAuthoring", "{}");
    for (const Kind* other : std::initializer_list<const Kind*>{nullptr, &price})
        EXPECT_EQ(Answers(sneeze, other, 0), "yynnnnnn");
    EXPECT_EQ(Answers(price, &sneeze, 0), "yynnnnnn");
}

TEST(AbilityJudgement, NobodyDiesOfWhatAnAbilityCosts) {
    const Kind price("DamageSelfAbilityAuthoring", "{}");
    for (const Kind& kind : Kinds) {
        // The limit lies between these two values: at 0.11 the price changes no answer, at 0.1 it
        // forbids the use at every distance.
        EXPECT_EQ(Answers(kind, &price, 0, 3, 0.11f), Answers(kind, nullptr, 0, 3, 0.11f)) << kind.first;
        EXPECT_EQ(Answers(kind, &price, 0, 3, 0.1f), std::string(8, 'n')) << kind.first;
    }
}

TEST(AbilityJudgement, WhoCarriesGemsDoesNothingThatLosesThem) {
    const std::string never(8, 'n');
    for (const Kind& kind : Kinds) {
        std::string_view name = kind.first;
        bool isRisky = name.starts_with("TurnToBall") || name.starts_with("Blink") ||
                       name.starts_with("Invisible") || name.starts_with("KineticPull") ||
                       name.starts_with("GravityLift");
        // Checked both ways: the risky kinds refuse at all eight distances, the others must still
        // say yes at one of them at least.
        EXPECT_EQ(Answers(kind, nullptr, 3) == never, isRisky) << name;
        // Even where the other kind ranks first and decides, the risk of Blink forbids the use.
        EXPECT_EQ(Answers(kind, &Blink, 3), never) << name << " that blinks";
    }
    EXPECT_NE(Answers(Blink, nullptr, 3, 20), never);
    EXPECT_EQ(Answers(Pull, nullptr, 3, 20), never) << "what he is drawn to may fly away with him";
    EXPECT_NE(Answers(Pull, nullptr, 3, 60), never);
}

TEST(AbilityJudgement, WhoFindsGemsOnTheWayTurnsBackBeforeABarrier) {
    EntityManager entities;
    Entity ball = ContentObject{{"TurnToBallAbilityAuthoring", "{}"}}.Bake(entities);
    // A ball that is set stands for a roll in progress, which Use would then end.
    entities.Get<TurnToBallAbilityDynamicData>(ball).BallEntity = ball;
    Entity hero = entities.Create(HeroGemsData{});
    AIBaseKnowledgeData own{.CharacterEntity = hero, .HealthPercent = 1};
    auto isEnded = [&](int gems, float distance, float toNextGem = 30) {
        AIExtendedKnowledgeData knowledge{.GemMode = {.HasGemsOnGround = true,
                                                      .CharacterGemCount = gems,
                                                      .GemDistance = toNextGem,
                                                      .DistanceToClosestBarrier = distance * distance}};
        AbilitySituation situation(entities, Team::Team1, own, knowledge);
        return situation.CanUsePriorityAbility(ball) == PriorityAbilityUseResult::Use;
    };
    EXPECT_FALSE(isEnded(0, 3));
    EXPECT_FALSE(isEnded(2, 30));
    EXPECT_TRUE(isEnded(2, 3));
    EXPECT_TRUE(isEnded(0, 3, 2)) << "he is about to find one";
    EXPECT_FALSE(isEnded(0, 30, 2));
    // The count is still 0 and the next gem on the ground far away, so it is this gem alone that
    // changes the answer.
    entities.Get<HeroGemsData>(hero).AttractionGemEntity = ball; // the first one flies to him
    EXPECT_TRUE(isEnded(0, 3));
}
