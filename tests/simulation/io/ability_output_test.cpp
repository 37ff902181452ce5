/*
 * Checks what the output systems report about abilities and weapons. Each test gives the hero
 * abilities built from plain components, steps the match and reads what was shown through
 * Match.Shown, which is asked by output interface, field name and entity. Value holds the latest
 * report and All the reports in their order, so the tests can tell a value shown once from one
 * repeated. References to these records are often taken before a step and read after it. Some
 * reports belong to the hero and others to the ability itself, so the entity asked for matters.
 */
#include <gmock/gmock.h>

#include "simulation/abilities/telekinesis_data.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/movement/blink.h"
#include "simulation/movement/invincibility_ability.h"
#include "simulation/movement/invisible_ability.h"
#include "simulation/movement/kinetic_attractor.h"
#include "simulation/movement/kinetic_pull.h"
#include "simulation/movement/kinetic_saturation.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/weapons/melee_weapon_data.h"
#include "tests/simulation/fixtures/shown_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

/// In every step, other abilities of each hero are in play.
struct AbilityChangingTestSystem : QuarvelSystemBase {
    int Count = 0;
    // The change goes through a command buffer and is seen by the output systems one step later.
    // With a single hero the steps write 1, 2, 3 and so on, each together with the fixed 8.
    void OnUpdate() override {
        for (auto [hero] : Entities().Each<With<HeroImmutableData>>())
            CreateCommandBuffer().Add(hero, ActualizeCharacterAbilitiesOutputData{++Count, {Count, 8}});
    }
};
// Registration lets the fixture below ask for the system by its name.
REGISTER_SYSTEM(AbilityChangingTestSystem);

namespace {

// Runs the output systems together for one hero. Several of them report on the same hero, so the
// tests also show that they don't disturb one another.
struct AbilityOutputTest : testing::Test {
    ShownMatch Match{"AbilityChangingTestSystem",    "ForEachOutputSystem",
                     "AimReadBufferOutputSystem",    "AbilityStateOutputSystem",
                     "BallAbilityOutputSystem",      "BlinkAbilityOutputSystem",
                     "CharacterAbilityOutputSystem", "HeroAbilityDurationOutputSystem",
                     "InvisibleAbilityOutputSystem", "TelekinesisAbilityOutputSystem",
                     "AbilityTriggerOutputSystem",   "KineticSaturationTargetOutputSystem"};
    EntityManager& All = Match.All;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);

    template<class... Components>
    Entity AddAbility(Components... components) {
        // The components passed in decide what kind of ability this is; the id and the owner are
        // the same for all kinds. Abilities and objects share one counter, so ids follow the order
        // of creation.
        return All.Create(NetworkData{++_lastId}, OwnerCharacterImmutableData{Hero}, components...);
    }
    /// Known by the next id.
    Entity AddObject() { return All.Create(NetworkData{++_lastId}); }

private:
    // The first id handed out is 101. The test of the ability lists expects 101 to 105 literally,
    // so a new start value has to be carried over there.
    int _lastId = 100;
};

} // namespace

TEST_F(AbilityOutputTest, AllStatesAreShownOnceAndThoseInPlayAlways) {
    // ActiveAbilityData is what puts an ability in play, and the resting one lacks it. Of the
    // numbers, 5 comes out as the cooldown's end and 2 and 7 as the stack output.
    Entity playing = AddAbility(SyncAbilityData{AbilityState::Active, 5, 2, 7}, AbilityUsageRestrictionData{},
                                ActiveAbilityData{}, UltimateAbilityDynamicData{0.5f});
    Entity resting = AddAbility(SyncAbilityData{AbilityState::Cooldown}, AbilityUsageRestrictionData{},
                                UltimateAbilityDynamicData{0.5f});
    // Even a disabled ability has its state shown the first time, but its charge isn't, as that is
    // reported for abilities in play.
    All.SetDisabled(resting, true);
    auto state = [&](Entity ability) { return Match.Shown<IAbilityOutputComponent, "State">(ability).Value; };
    auto& blocked = Match.Shown<IAbilityOutputComponent, "IsActivationBlocked">(playing);
    Match.Step();
    EXPECT_EQ(state(playing), AbilityState::Active);
    EXPECT_EQ(state(resting), AbilityState::Cooldown);
    EXPECT_EQ((Match.Shown<IAbilityOutputComponent, "AbilityStackOutputData">(playing).Value),
              (AbilityStackOutputData{2, 7}));
    EXPECT_EQ((Match.Shown<IAbilityOutputComponent, "CooldownEndTime">(playing).Value), 5);
    EXPECT_EQ((Match.Shown<IUltimateAbilityOutputComponent, "UltimateChargeProgress">(playing).Value), 0.5f);
    EXPECT_THAT((Match.Shown<IUltimateAbilityOutputComponent, "UltimateChargeProgress">(resting).All),
                IsEmpty());
    EXPECT_FALSE(blocked.Value);

    All.SetDisabled(resting, false);
    // Both states change, yet just the one in play is reported again. The resting ability is
    // enabled by now, so being disabled can't be the reason.
    for (Entity ability : {playing, resting})
        All.Get<SyncAbilityData>(ability).LastSyncedState = AbilityState::Inactive;
    All.Get<AbilityUsageRestrictionData>(playing).NoValidTargets = true;
    Match.Step();
    EXPECT_EQ(state(playing), AbilityState::Inactive);
    EXPECT_EQ(state(resting), AbilityState::Cooldown);
    EXPECT_TRUE(blocked.Value);

    All.Get<AbilityUsageRestrictionData>(playing).NoValidTargets = false;
    // The ability's own restriction is lifted in the same step as the hero is blocked, so the
    // block on the hero must be enough by itself.
    All.Add(Hero, ActionsBlockData{resting, 0, 1});
    Match.Step();
    EXPECT_TRUE(blocked.Value);
}

TEST_F(AbilityOutputTest, EveryChangeOfTheAbilitiesInPlayIsShown) {
    std::vector<Entity> abilities;
    // The five get the ids 101 to 105. The weapons are the second and the fourth, hence 102 and
    // 104 in one list and 101, 103 and 105 in the other.
    for (bool isWeapon : {false, true, false, true, false})
        abilities.push_back(AddAbility(AbilityImmutableData{.IsWeapon = isWeapon}));
    All.Add(Hero, CharacterAbilitiesCollectionData{
                      {abilities[0], abilities[1], abilities[2], abilities[3], abilities[4]}});
    All.Add(Hero, SyncAllAbilitiesTag{});
    // Four steps show three changes, because the one written in the fourth would be seen in a
    // fifth. The full lists appear once in all that time.
    Match.Step(4);
    EXPECT_THAT((Match.Shown<IAbilitiesOutputComponent, "AllWeaponsNetworkIds">(Hero).All),
                ElementsAre(Optional(ElementsAre(102, 104))));
    EXPECT_THAT((Match.Shown<IAbilitiesOutputComponent, "AllAbilitiesNetworkIds">(Hero).All),
                ElementsAre(Optional(ElementsAre(101, 103, 105))));
    EXPECT_THAT((Match.Shown<IActiveAbilitiesOutputComponent, "WeaponNetworkId">(Hero).All),
                ElementsAre(1, 2, 3));
    EXPECT_THAT((Match.Shown<IActiveAbilitiesOutputComponent, "ActiveAbilityNetworkIds">(Hero).Value),
                Optional(ElementsAre(3, 8)));
}

TEST_F(AbilityOutputTest, TheDurationIsThatOfTheAbilityWhichHasOne) {
    // The first number is the total of 4 and the second the remaining 3. The other two abilities
    // have no duration yet and mustn't overwrite this with zeros.
    AddAbility(TurnToBallAbilityImmutableData{}, DurationData{4, 3});
    AddAbility(InvincibilityAbilityData{});
    Entity automatic = AddAbility(AutomaticAbilityUseImmutableData{});
    Match.Step();
    auto& remaining = Match.Shown<IDurationOutputComponent, "RemainingDuration">(Hero).All;
    EXPECT_THAT(remaining, ElementsAre(3));
    EXPECT_EQ((Match.Shown<IDurationOutputComponent, "TotalDuration">(Hero).Value), 4);
    // The duration passes from one ability to another within a step, so the record goes from 3
    // straight to 1 without a 0 between them.
    All.Add(automatic, DurationData{2, 1});
    for (auto [ability] : All.Each<With<TurnToBallAbilityImmutableData>>())
        All.Remove<DurationData>(ability);
    Match.Step();
    // Once no ability has a duration, a final 0 is shown; without it the last 1 would stay on
    // display.
    All.Remove<DurationData>(automatic);
    Match.Step();
    EXPECT_THAT(remaining, ElementsAre(3, 1, 0));
}

TEST_F(AbilityOutputTest, TheRequestComesBeforeWhatFollowsFromIt) {
    using enum EAbilityUsageTrigger;
    // The request gives the first 1, and the two buffered triggers follow as 1 and 3. In the
    // second step the phase None gives the 0, and the triggers don't come again.
    Entity ability = AddAbility(AbilityUseRequest{true, EAbilityUsagePhase::Start},
                                Buffer<AbilityUsageTrigger>{{Activated}, {Triggered}}, AbilityActivatedTag{});
    Match.Step();
    All.Get<AbilityUseRequest>(ability).Phase = EAbilityUsagePhase::None;
    All.Remove<AbilityActivatedTag>(ability);
    Match.Step();
    EXPECT_THAT((Match.Shown<IAbilityUsageStateOutputComponent, "UsageTrigger">(ability).All),
                ElementsAre(1, 1, 3, 0));
    EXPECT_THAT((Match.Shown<IAbilityUsageStateOutputComponent, "IsAbilityActive">(ability).All),
                ElementsAre(true, false));
}

// ---- weapons

TEST_F(AbilityOutputTest, OnlyBlowsHaveSeveralTargets) {
    Entity ragdoll = AddObject(), nameless = All.Create(), wall = AddObject();
    // A target with a link is shown under the linked id 55 instead of its own.
    All.Add(ragdoll, LinkToTargetData{55});
    AimLogicData aim{.Targets = {ragdoll, nameless, wall}};
    auto& shown = Match.Shown<ICurrentTargetsOutputComponent, "TargetNetworkIds">(Hero);

    // An ordinary weapon reports the first target alone, though its aim holds three.
    Entity weapon = AddAbility(aim, ActiveAbilityData{});
    Match.Step();
    EXPECT_THAT(shown.Value, Optional(ElementsAre(55)));
    // As a melee weapon it reports all three. The target without a network id becomes 0 and keeps
    // its place, so the positions still match those in the aim.
    All.Add(weapon, MeleeWeaponDynamicData{});
    Match.Step();
    EXPECT_THAT(shown.Value, Optional(ElementsAre(55, 0, Match.Id(wall))));
    // With the weapon out of play there is no list at all, which is different from an empty one.
    All.SetDisabled(weapon, true);
    Match.Step();
    EXPECT_EQ(shown.Value, std::nullopt);

    // The attractor's targets are shown on the ability, not on the hero, and in its own order: the
    // wall first, then the ragdoll by its link.
    Entity attractor = AddAbility(KineticAttractorAbilityDynamicData{{wall, ragdoll}, true});
    Match.Step();
    EXPECT_THAT((Match.Shown<IKineticAttractorOutputComponent, "TargetNetworkIds">(attractor).Value),
                Optional(ElementsAre(Match.Id(wall), 55)));
    EXPECT_TRUE((Match.Shown<IKineticAttractorOutputComponent, "HasHero">(attractor).Value));
}

TEST_F(AbilityOutputTest, ShotsWaitForTheirShooter) {
    // The aim has no AttackerCharacter yet, so there is no hero to show the shot on. It has to
    // stay in the buffer until there is one.
    Entity weapon = AddAbility(AimLogicData{}, WeaponOutputData{}, ActiveAbilityData{}, SyncBulletShotsTag{},
                               Buffer<BulletsBufferOutput>{{{{1, 0, 0}, true}}});
    Match.Step();
    All.Get<Buffer<BulletsBufferOutput>>(weapon).push_back({{{2, 0, 0}, false}});
    All.Get<AimLogicData>(weapon).AttackerCharacter = Hero;
    // The first of these steps shows the old shot and the new one in their order; the second
    // proves that neither is shown twice.
    Match.Step(2);
    auto& shots = Match.Shown<IWeaponFireOutputComponent, "Shot">(Hero).All;
    // An assertion that ends the test, since the lines below index into the list.
    ASSERT_EQ(shots.size(), 2u);
    EXPECT_EQ(shots[0].To, glm::vec3(1, 0, 0));
    EXPECT_TRUE(shots[0].IsCharacterHit);
    EXPECT_EQ(shots[1].To, glm::vec3(2, 0, 0));
}

TEST_F(AbilityOutputTest, BlowsAreShownByTheWeapon) {
    Entity weapon = AddAbility(Buffer<MeleeStateData>{{EMeleeState::TargetNearby}, {EMeleeState::Swing}},
                               Buffer<MeleeHitBufferOutput>{{{1, 2, 3}}});
    // Two steps, but each state and hit appears once, so the buffers are used up by the first.
    Match.Step(2);
    EXPECT_THAT((Match.Shown<IMeleeWeaponOutputComponent, "CurrentState">(weapon).All), ElementsAre(1, 2));
    EXPECT_THAT((Match.Shown<IHitOutputComponent, "Position">(weapon).All), ElementsAre(glm::vec3(1, 2, 3)));
}

TEST_F(AbilityOutputTest, TheConeIsThatOfTheFiringWeapon) {
    AimConeData cone{
        .AimParameters = {.Height = 10, .TruncationRate = 0.5f, .HorizontalAngle = 40, .VerticalAngle = 20}};
    // At half strength, the factor of 2 brings the height halfway from 10 to 20, which is the 15
    // expected below. The other three values of the cone stay as they are.
    WeaponModifiersData modifiers{.RemainEnableTime = 0.5f, .IsActive = true};
    modifiers.Modifiers.AimSectorHeight = 2;
    Entity weapon = AddAbility(cone, modifiers, ActiveAbilityData{});
    Match.Step();
    auto& height = Match.Shown<IAimDataChangedOutputComponent, "Height">(Hero);
    EXPECT_EQ(height.Value, 15);
    EXPECT_EQ((Match.Shown<IAimDataChangedOutputComponent, "TruncationRate">(Hero).Value), 0.5f);
    EXPECT_EQ((Match.Shown<IAimDataChangedOutputComponent, "HorizontalAngle">(Hero).Value), 40);
    EXPECT_EQ((Match.Shown<IAimDataChangedOutputComponent, "VerticalAngle">(Hero).Value), 20);
    auto& power =
        Match.Shown<IWeaponModifierEnablePercentOutputComponent, "WeaponModifierEnablePercent">(Hero);
    EXPECT_EQ(power.Value, 0.5f);
    // With no time remaining the height would change, but a disabled weapon reports nothing, so
    // the old 15 stands.
    All.Get<WeaponModifiersData>(weapon).RemainEnableTime = 0;
    All.SetDisabled(weapon, true);
    Match.Step();
    EXPECT_EQ(height.Value, 15);
    All.SetDisabled(weapon, false);
    // Less remaining time means more power: 0.5 gave 0.5, and 0.99 leaves about 0.01. That lies
    // below 1/16, or 0.0625, and is raised to it.
    All.Get<WeaponModifiersData>(weapon).RemainEnableTime = 0.99f;
    Match.Step();
    EXPECT_EQ(power.Value, 1 / 16.f) << "the least that arrives";
}

// ---- moving oneself and others

TEST_F(AbilityOutputTest, HeroesShowWhatTheyAreDoing) {
    // The ball's height doesn't count. From 3 and -4 come the speed 5, the root of 9 + 16, and the
    // direction 3/5 and -4/5; the vertical 5 is left out.
    Entity ball = All.Create(PhysicsVelocity{{3, 5, -4}});
    Entity turn = AddAbility(TurnToBallAbilityDynamicData{.BallEntity = ball, .IsGrounded = true},
                             AbilityActivatedTag{});
    // Blink goes by its own IsActive, while the ball and the invisibility go by
    // AbilityActivatedTag.
    AddAbility(BlinkAbilityDynamicData{.IsActive = true});
    AddAbility(InvisibleAbilityDynamicData{}, TeamData{}, AbilityActivatedTag{});
    Match.Step();
    using Ball = IBallAbilityParamsOutputComponent;
    EXPECT_TRUE((Match.Shown<IBallAbilityOutputComponent, "IsActivated">(Hero).Value));
    EXPECT_EQ((Match.Shown<Ball, "Value">(Hero).Value), 5);
    EXPECT_LT(glm::distance(Match.Shown<Ball, "Direction">(Hero).Value, {0.6f, -0.8f}), 1e-6);
    EXPECT_TRUE((Match.Shown<Ball, "IsGrounded">(Hero).Value));
    EXPECT_TRUE((Match.Shown<IBlinkAbilityOutputComponent, "IsActivated">(Hero).Value));
    EXPECT_TRUE((Match.Shown<IEnableInvisibleOutputComponent, "InvisibleEnabled">(Hero).Value));

    // A purely vertical movement has no horizontal length to divide by, so the direction has to be
    // exactly zero.
    All.Get<PhysicsVelocity>(ball).Linear = {0, 5, 0};
    All.Remove<AbilityActivatedTag>(turn);
    Match.Step();
    EXPECT_EQ((Match.Shown<Ball, "Value">(Hero).Value), 0);
    EXPECT_EQ((Match.Shown<Ball, "Direction">(Hero).Value), glm::vec2(0));
    EXPECT_FALSE((Match.Shown<IBallAbilityOutputComponent, "IsActivated">(Hero).Value));
}

TEST_F(AbilityOutputTest, AHeroWhoCanLiftAndPullShowsTheOneThatHeUses) {
    Entity lifted = AddObject(), pulledTo = AddObject();
    auto& target = Match.Shown<ITelekinesisOutputComponent, "TargetNetworkId">(Hero);
    Entity telekinesis =
        AddAbility(TelekinesisImmutableData{}, TelekinesisDynamicData{.TargetEntity = lifted});
    // Both abilities report to the same field of the hero. While telekinesis isn't activated the
    // pull has its way, although telekinesis already holds a target.
    AddAbility(KineticSaturationDynamicData{pulledTo}, KineticPullDynamicData{}, ActiveAbilityData{});
    Match.Step();
    EXPECT_EQ(target.Value, Match.Id(pulledTo));
    // Once activated, telekinesis takes precedence over the pull.
    All.Add(telekinesis, AbilityActivatedTag{});
    Match.Step();
    EXPECT_EQ(target.Value, Match.Id(lifted));
}

TEST_F(AbilityOutputTest, HeroesShowWhatTheyHoldOrCouldGrab) {
    Entity held = AddObject(), aimedAt = AddObject();
    auto& isActivated = Match.Shown<ITelekinesisOutputComponent, "IsActivated">(Hero);
    auto& target = Match.Shown<ITelekinesisOutputComponent, "TargetNetworkId">(Hero);
    // Activated without a target is a valid state: the flag is true and the id is 0.
    Entity telekinesis =
        AddAbility(TelekinesisImmutableData{}, TelekinesisDynamicData{}, AbilityActivatedTag{});
    Match.Step();
    EXPECT_TRUE(isActivated.Value);
    EXPECT_EQ(target.Value, 0);
    All.Get<TelekinesisDynamicData>(telekinesis).TargetEntity = held;
    Match.Step();
    EXPECT_EQ(target.Value, Match.Id(held));
    // Telekinesis has to go, or its report would hide that of the pull.
    All.Destroy(telekinesis);

    // The pull holds one target and aims at another. While inactive it shows the one it could
    // grab, and once active the one it holds.
    Entity pull = AddAbility(KineticSaturationDynamicData{aimedAt},
                             KineticPullDynamicData{.TargetEntity = held}, ActiveAbilityData{});
    Match.Step();
    EXPECT_FALSE(isActivated.Value);
    EXPECT_EQ(target.Value, Match.Id(aimedAt));
    All.Get<KineticPullDynamicData>(pull).IsActive = true;
    Match.Step();
    EXPECT_EQ(target.Value, Match.Id(held));
    // A hero who falls loses the shown target, though the pull stays active and the flag remains
    // true.
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Ragdoll;
    Match.Step();
    EXPECT_TRUE(isActivated.Value);
    EXPECT_EQ(target.Value, 0);
}
