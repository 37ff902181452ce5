// The packaged abilities that move loose bodies, on the packaged arena.
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/soaring.h"
#include "simulation/movement/kinetic_attractor_data.h"
#include "simulation/physics/physics_material.h"
#include "simulation/shared/hero_tags.h"
#include "tests/simulation/fixtures/ability_duel.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// A crate lies between Kestrel and his enemy.
struct CrateDuel : Duel {
    Entity Tried, Crate;

    explicit CrateDuel(int ability) : Duel(Packaged::Kestrel), Tried(Ability(ability)) {
        for (auto [body, mass] : All.Each<const PhysicsMass, With<PhysicsVelocity, EnabledStateTag>>()) {
            if (std::abs(mass.InverseMass - 1 / 40.0f) < 1e-5f) Crate = body;
        }
        PutCrate(8);
    }
    void PutCrate(float distance) {
        QuarTransformAspect(All, Crate).SetWorldPosition(Position(Attacker) + glm::vec3(distance, 0, 0));
        All.Get<PhysicsVelocity>(Crate) = {};
        Step(3);
    }
};

} // namespace

TEST(KineticContent, WhatNeedsALooseObjectIsRefusedWithoutOne) {
    for (int id : {Packaged::Heft, Packaged::Grapple, Packaged::Poltergeist}) {
        LentAbility lent(id);
        CrateDuel duel(id);
        if (auto* charge = duel.All.Find<UltimateAbilityDynamicData>(duel.Tried)) charge->ChargeProgress = 1;
        for (Entity body : duel.All.Each<With<PhysicsMass, SyncPositionTag>, Without<HpData>>().ToList())
            QuarTransformAspect(duel.All, body).SetWorldPosition({25, 1, 0});
        duel.Step(3);
        EXPECT_FALSE(duel.CanUse(duel.Tried)) << id;
        duel.PutCrate(8);
        EXPECT_TRUE(duel.CanUse(duel.Tried)) << id;
        AbilityUtils::AddUseRequest(duel.All, duel.Tried, true);
        duel.Step(3);
        EXPECT_EQ(duel.CanUse(duel.Tried), id == Packaged::Heft)
            << id << ": only what he holds can be thrown";
    }
}

TEST(KineticContent, AGrappleCarriesTheHeroToACrateThatFliesAway) {
    LentAbility lent(Packaged::Grapple);
    CrateDuel duel(Packaged::Grapple);
    float crate = duel.Position(duel.Crate).x, hero = duel.Position(duel.Attacker).x;
    duel.Use(duel.Tried);
    duel.StepSeconds(1.5f);
    EXPECT_GT(duel.Position(duel.Attacker).x, hero + 5);
    EXPECT_GT(duel.Position(duel.Crate).x, crate + 3);
    EXPECT_EQ(duel.All.Get<SoaringDynamicData>(duel.Attacker).ForceUngroundedCounter, 0);
}

TEST(KineticContent, APoltergeistThrowsItsCrateAtAnEnemy) {
    LentAbility lent(Packaged::Poltergeist);
    CrateDuel duel(Packaged::Poltergeist);
    duel.Use(duel.Tried);
    duel.StepSeconds(1);
    EXPECT_TRUE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
    int hp = duel.Hp(duel.Victim);
    QuarTransformAspect(duel.All, duel.Victim)
        .SetWorldPosition(duel.Position(duel.Crate) + glm::vec3(3.5f, 0.5f, 0));
    duel.StepSeconds(2);
    EXPECT_FALSE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
    EXPECT_LT(duel.Hp(duel.Victim), hp);
}

TEST(KineticContent, AVeiledHeroHauntsUnseenButDashesSeen) {
    LentAbility veil(Packaged::Veil), dash(Packaged::Dash), poltergeist(Packaged::Poltergeist);
    CrateDuel duel(Packaged::Poltergeist);
    AbilityUtils::AddUseRequest(duel.All, duel.Ability(Packaged::Veil), true);
    duel.Step(2);
    for (auto [ability, isSeen] : {std::pair(Packaged::Poltergeist, false), {Packaged::Dash, true}}) {
        duel.Use(duel.Ability(ability));
        duel.Step();
        EXPECT_EQ(duel.All.Has<InvisibleTag>(duel.Attacker), !isSeen) << ability;
        duel.StepSeconds(1);
    }
}

TEST(KineticContent, ARoundupDrawsAnEnemyNear) {
    LentAbility lent(Packaged::Roundup);
    for (bool lies : {false, true}) {
        Duel duel(Packaged::Kestrel);
        QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-9, 1, 10.5f});
        duel.Step(3);
        if (lies) BodyStateUtils::TryFall(duel.All, duel.Victim, 5, true);
        duel.StepSeconds(1);
        EXPECT_NEAR(duel.Position(duel.Victim).x, -9, 1);
        Entity ability = duel.Ability(Packaged::Roundup);
        duel.Use(ability);
        auto& drawn = duel.All.Get<KineticAttractorAbilityDynamicData>(ability).Targets;
        EXPECT_NE(std::find(drawn.begin(), drawn.end(), duel.Victim), drawn.end()) << lies;
        duel.StepSeconds(1);
        EXPECT_NEAR(duel.Position(duel.Victim).x, -13, 1.5f) << lies;
        EXPECT_TRUE(drawn.empty()) << lies;
    }
}

TEST(KineticContent, APoltergeistLeavesWhatIsNoBodyAnyMore) {
    LentAbility lent(Packaged::Poltergeist);
    CrateDuel duel(Packaged::Poltergeist);
    duel.Use(duel.Tried);
    ASSERT_TRUE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
    duel.All.Remove<PhysicsVelocity>(duel.Crate);
    duel.Step(2);
    EXPECT_FALSE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
}

TEST(KineticContent, AThrowsFiguresAreThoseOfTheLightestAndTheHeaviestThingThereIs) {
    auto getCurve = [](const char* name) {
        return Assets::Load<CollisionDamagePreset>(name)->Settings.MassDamageCurve;
    };
    Duel duel(Packaged::Magpie);
    std::set<float> damages;
    for (auto [body, mass] :
         duel.All
             .Each<const PhysicsMass, With<PhysicsVelocity, SyncPositionTag>, Without<HeroImmutableData>>())
        damages.insert(getCurve("Presets/Materials/HeroImpacts").Evaluate(1 / mass.InverseMass));
    ASSERT_GT(damages.size(), 1u);
    auto [least, most] = GetPositiveKeyRange(getCurve("Presets/Materials/ThrownImpacts"));
    EXPECT_NEAR(least, *damages.begin(), 1);
    EXPECT_NEAR(most, *damages.rbegin(), 1);
}
