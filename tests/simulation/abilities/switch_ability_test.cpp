/*
 * Checks the ability that exchanges two others by moving ActiveAbilityData from one to the other.
 * Bow starts active, Sword inactive. A request on Switch begins the exchange, which happens once
 * half of SwitchDuration is over; the cooldown begins at the end. With a duration of 0 it happens
 * within one step and starts no cooldown.
 */
#include "simulation/abilities/switch_ability.h"

#include <gmock/gmock.h>

#include "simulation/shared/ability_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

class SwitchAbility : public testing::Test, protected SmallMatch {
protected:
    Entity Hero = AddPlayerWithHero(Team::Team1);
    Entity Bow = AddAbility(ActiveAbilityData{7}, DurationData{3, 1});
    Entity Sword = AddAbility(AutomaticAbilityUseImmutableData{2}, DurationData{});
    Entity Switch = AddAbility(ActiveAbilityData{7}, SwitchAbilityDynamicData{});

    SwitchAbility() : SmallMatch({"SwitchAbilitySystem", "AbilityUsageCleanupSystem"}) {
        All.SetName(Bow, "Bow");
        All.SetName(Sword, "Sword");
        All.SetName(Switch, "Switch");
        Arrange(0);
    }

    template<class... Ts>
    Entity AddAbility(Ts... components) {
        return All.Create(OwnerCharacterImmutableData{Hero}, AbilityImmutableData{.Cooldown = 5},
                          AbilityCooldownData{}, NetworkData{++_lastAbility}, components...);
    }
    // Tests may call this again: Add then replaces the settings from the constructor.
    void Arrange(float duration) {
        All.Add(Switch,
                SwitchAbilityImmutableData{.SwitchDuration = duration, .AbilityEntities = {{Bow, Sword}}});
    }
    void Use() {
        All.Add(Switch, AbilityUseRequest{});
        Step();
    }
    // Also checks that exactly one of the two is active, whatever the caller expects.
    bool HasSword() {
        EXPECT_NE(All.Has<ActiveAbilityData>(Bow), All.Has<ActiveAbilityData>(Sword));
        return All.Has<ActiveAbilityData>(Sword);
    }
    bool CoolsDown() { return All.Get<AbilityCooldownData>(Switch).IsActive; }

private:
    int _lastAbility = 100;
};

} // namespace

TEST_F(SwitchAbility, ExchangesAbilitiesAtOnce) {
    Use();
    EXPECT_TRUE(HasSword());
    EXPECT_EQ(All.Get<ActiveAbilityData>(Sword).PlayerNetworkId, 7);
    EXPECT_TRUE(All.Has<ActualizeCharacterAbilitiesRequest>(Hero));
    EXPECT_EQ(All.Get<AutomaticAbilityUseActiveData>(Sword).Timer, 2) << "it will be used by itself";
    // The sword began with an empty DurationData: the duration moves over with the exchange and
    // leaves the bow at 0.
    EXPECT_EQ(All.Get<DurationData>(Sword).RemainingDuration, 2);
    EXPECT_EQ(All.Get<DurationData>(Bow).TotalDuration, 0);
    EXPECT_FALSE(CoolsDown());
    Use();
    EXPECT_FALSE(HasSword());
}

TEST_F(SwitchAbility, TakesItsTime) {
    Arrange(0.5f);
    LogLines log;
    Use();
    // Half a second is 25 steps, so the exchange is due after 12.5. Use takes a step itself: 11
    // are over here, 12 after the refused use, 14 when the sword is there and 26 when the cooldown
    // runs.
    Step(10);
    EXPECT_FALSE(HasSword());
    Use();
    EXPECT_THAT(log.Take(),
                ElementsAre("Failed to activate Switch (8:1) ability: switch is already in process"));
    Step(2);
    EXPECT_TRUE(HasSword()) << "half of the time is over";
    EXPECT_FALSE(CoolsDown());
    Step(12);
    EXPECT_TRUE(CoolsDown());

    // Death ends it, but doesn't take the exchange back.
    for (int steps : {5, 20}) {
        bool hadSword = HasSword();
        // Clears the cooldown of the switch before, which the last check could otherwise mistake
        // for a new one.
        All.Get<AbilityCooldownData>(Switch) = {};
        Use();
        Step(steps);
        Hp(Hero).Hp = 0;
        // Longer than the whole switch, both dead and alive again, so one that was merely paused
        // would show.
        Step(30);
        Hp(Hero).Hp = 100;
        Step(30);
        EXPECT_EQ(HasSword() != hadSword, steps == 20);
        EXPECT_FALSE(CoolsDown());
    }
}

TEST_F(SwitchAbility, RefusesWhenAPairIsOutOfOrder) {
    Entity lamp = AddAbility(), torch = AddAbility();
    All.SetName(lamp, "Lamp");
    All.SetName(torch, "Torch");
    All.Get<SwitchAbilityImmutableData>(Switch).AbilityEntities.Add({lamp, torch});
    LogLines log;
    Use();
    EXPECT_THAT(
        log.Take(),
        ElementsAre("Failed to switch ability Lamp (9:1) with Torch (10:1): both abilities are inactive"));
    // One pair out of order holds back the good one too.
    EXPECT_FALSE(HasSword());
    All.Add(Sword, ActiveAbilityData{7});
    Use();
    // Now bow and sword are both active, which is refused as well, and each pair gets its own
    // line. HasSword can't be asked here, as it expects just one.
    EXPECT_EQ(log.Take().size(), 2u);
    EXPECT_TRUE(All.Has<ActiveAbilityData>(Bow));
}
