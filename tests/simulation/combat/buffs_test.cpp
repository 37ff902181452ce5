/*
 * Checks how buffs change a hero's speeds, regeneration and weapon range, and how they end. An
 * ability entity carries the buffs' shares and durations along with two queues: a hero pushed into
 * the first receives the buffs, one pushed into the second loses them. The queues take effect in
 * the next Match.Step(), so the values are read after a step. The tests count steps against a
 * duration of 0.05, which lasts through the third step and is over after the fourth.
 */
#include <gtest/gtest.h>

#include "simulation/combat/aim_data.h"
#include "simulation/combat/buff_data.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

struct BuffTest : testing::Test {
    SmallMatch Match{"BuffSystem", "BuffDisposeSystem"};
    EntityManager& All = Match.All;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);
    BuffableHeroSpeedData& Speed = All.Get<BuffableHeroSpeedData>(Hero);
    BuffableValue& Regeneration = All.Get<HealthRegenerationData>(Hero).BuffableHealthPercentRegen;
    Entity Weapon = All.Create(AimConeData{.AimDistanceBuff = {BuffableValue(10)}});

    void SetUp() override {
        Speed.RunBuffableSpeedData = {BuffableValue(6), BuffableValue(4)};
        Speed.AimBuffableSpeedData = {BuffableValue(3), BuffableValue(2)};
        Regeneration = BuffableValue(2);
        All.Add(Hero, CharacterAbilitiesCollectionData{{Weapon}});
    }

    template<class... Buffs>
    Entity AddAbility(Buffs... buffs) {
        return All.Create(Buffer<AbilityBuffTargetData>{}, Buffer<AbilityBuffTargetDisposeData>{}, buffs...);
    }
    void Give(Entity ability) { All.Get<Buffer<AbilityBuffTargetData>>(ability).push_back({Hero}); }
    void Take(Entity ability) { All.Get<Buffer<AbilityBuffTargetDisposeData>>(ability).push_back({Hero}); }
    float Run() { return Speed.RunBuffableSpeedData.ForwardValue.Value(); }
    float Range() { return All.Get<AimConeData>(Weapon).AimDistanceBuff.Value.Value(); }
};

} // namespace

TEST_F(BuffTest, RunOutOrAreTakenBack) {
    Entity ability =
        AddAbility(HeroSpeedBuffImmutableData{0.25f, 0.05f}, HeroAimSpeedBuffImmutableData{0.5f, 0.05f},
                   AttackRangeBuffImmutableData{0.3f, 0.05f}, RegenSpeedBuffImmutableData{1, 0.05f});
    Entity other = AddAbility(HeroSpeedBuffImmutableData{0.5f, 1});
    Give(ability);
    Give(other);
    Match.Step(3);
    // Shares are added up, not applied one after the other: 6 * (1 + 0.25 + 0.5) = 10.5, where
    // multiplying them would give 11.25.
    EXPECT_FLOAT_EQ(Run(), 10.5f);
    EXPECT_FLOAT_EQ(Speed.RunBuffableSpeedData.BackwardValue.Value(), 7);
    EXPECT_FLOAT_EQ(Speed.AimBuffableSpeedData.ForwardValue.Value(), 4.5f);
    EXPECT_FLOAT_EQ(Range(), 13);
    EXPECT_FLOAT_EQ(Regeneration.Value(), 4);
    Match.Step();
    // The short buff is over and the longer one remains: 6 * 1.5 = 9.
    EXPECT_FLOAT_EQ(Run(), 9);
    EXPECT_FLOAT_EQ(Range(), 10);
    EXPECT_FLOAT_EQ(Regeneration.Value(), 4); // lasts

    Take(ability);
    Take(other);
    Match.Step();
    EXPECT_FLOAT_EQ(Run(), 6);
    EXPECT_FLOAT_EQ(Regeneration.Value(), 2);
}

TEST_F(BuffTest, AgainOnlyRenewsTheTime) {
    Entity ability = AddAbility(HeroSpeedBuffImmutableData{0.25f, 0.05f});
    // Six steps in a row outlast a single buff, so it must have been renewed; the speed stays at 6
    // * 1.25 = 7.5 because the share isn't added again.
    for (int i = 0; i < 3; i++) {
        Give(ability);
        Match.Step(2);
        EXPECT_FLOAT_EQ(Run(), 7.5f);
    }
    Match.Step(2);
    EXPECT_FLOAT_EQ(Run(), 6);
}
