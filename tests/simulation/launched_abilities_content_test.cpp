// The packaged abilities that launch something, on the packaged arena.
#include <gmock/gmock.h>

#include "simulation/abilities/ability_utils.h"
#include "simulation/abilities/consumable_data.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/invincibility.h"
#include "tests/simulation/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

struct Duel : ArenaMatch {
    Entity Attacker, Victim;

    /// Both stand on open ground, 13 metres apart, and have put their weapons away.
    explicit Duel(int attacker) : ArenaMatch({attacker, Kestrel}) {
        for (Entity agent : All.Each<With<AIAgentData>, IncludeDisabled>().ToList())
            All.Destroy(agent);
        StepSeconds(4);
        Attacker = Heroes()[0];
        Victim = Heroes()[1];
        for (Entity ability : All.Each<With<AbilityImmutableData>, IncludeDisabled>().ToList()) {
            if (All.Get<AbilityImmutableData>(ability).IsWeapon) All.Remove<ActiveAbilityData>(ability);
        }
        QuarTransformAspect(All, Attacker).SetWorldPosition({-18, 1, 10.5f});
        QuarTransformAspect(All, Victim).SetWorldPosition({-5, 1, 10.5f});
        All.Remove<InvincibilityData>(Victim); // from the safe zone
        Face();
    }

    void Face() {
        for (int i = 0; i < 50; i++) {
            Steer(Attacker, Position(Attacker), Position(Victim));
            Steer(Victim, Position(Victim), Position(Attacker));
            Step();
        }
    }
    Entity LaunchingAbility() {
        for (Entity ability : All.Each<With<ConsumableEntitiesData, AbilityImmutableData>>().ToList()) {
            if (All.Get<OwnerCharacterImmutableData>(ability).Entity == Attacker) return ability;
        }
        return {};
    }
    int& Hp(Entity hero) { return All.Get<HpData>(hero).Hp; }
};

} // namespace

TEST(LaunchedAbilitiesContent, HurtAnEnemyAndComeBack) {
    for (int hero : {ArenaMatch::Kestrel, ArenaMatch::Bulwark}) {
        Duel duel(hero);
        Entity ability = duel.LaunchingAbility();
        ASSERT_TRUE(ability) << hero;
        for (int use = 0; use < 2; use++) {
            int hp = duel.Hp(duel.Victim), ownHp = duel.Hp(duel.Attacker);
            ASSERT_TRUE(AbilityUtils::CanAbilityBeUsed(duel.All, ability)) << hero;
            AbilityUtils::AddUseRequest(duel.All, ability, true);
            duel.Step(3);
            EXPECT_FALSE(AbilityUtils::CanAbilityBeUsed(duel.All, ability)) << "it cools down";
            for (Entity consumable : duel.All.Get<ConsumableEntitiesData>(ability).Entities) {
                EXPECT_EQ(duel.All.Get<ConsumableDynamicData>(consumable).CurrentState,
                          EConsumableState::Active);
            }
            duel.StepSeconds(4);
            EXPECT_LT(duel.Hp(duel.Victim), hp - 100) << hero;
            EXPECT_GT(duel.Hp(duel.Victim), 0) << "one volley doesn't kill";
            EXPECT_EQ(duel.Hp(duel.Attacker), ownHp);
            for (Entity consumable : duel.All.Get<ConsumableEntitiesData>(ability).Entities)
                EXPECT_TRUE(duel.All.IsDisabled(consumable)) << "all have exploded";
            duel.StepSeconds(8);
            QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-5, 1, 10.5f});
            duel.Hp(duel.Victim) = duel.All.Get<HpData>(duel.Victim).MaxHp;
            duel.Face();
        }
    }
}
