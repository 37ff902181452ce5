/*
 * Tests how much damage and which knockdowns collisions cause, by running small physics matches
 * and reading the recorded hits. Vulnerable gives an entity its reaction data and damage records,
 * Throw flies another body into it, and match.Hits then lists the damage in order. The expected
 * numbers build on a plain hit of 20. The waits between throws matter as much as the throws: 6
 * steps outlast the contact window of 0.1, 30 steps the damage window of 0.5.
 */
#include "simulation/hazards/collision_damage.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/effect_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Two flat keys at 0 and 1 give the same value wherever between them the curve is read, so mass,
// speed and impulse cannot blur the expected damage.
SampledAnimationCurve Constant(float value) {
    return SampledAnimationCurve(Curve{{{0, value, 0, 0}, {1, value, 0, 0}}});
}

class CollisionDamage : public testing::Test {
protected:
    PhysicsMatch match{{"CollisionDamageSystem", "InitialVelocityTransferSystem"}};
    EntityManager& entities = match.Entities;

    /// A body of 1 kg deals up to 40 in half a second, half of it a hit.
    Entity Vulnerable(Entity body) {
        // Damage is the product of the curves: 40 * 0.5 * 1 = 20 a hit. The 40 is also what one
        // hitter may deal within a damage window.
        entities.Add(body, IncomingCollisionReactionMaterialData{.MinCollisionDamage = 5,
                                                                 .DamageWindowDuration = 0.5,
                                                                 .ContactWindowDuration = 0.1,
                                                                 .MassDamageCurve = Constant(40),
                                                                 .VelocityMultCurve = Constant(0.5f),
                                                                 .ImpulseMultCurve = Constant(1)});
        // Has to follow the Add, as it sets up the DamageBuffer inside that component.
        CollisionDamageUtils::Init(entities, body);
        match.Get<PhysicsMass>(body).InverseMass = 0; // it stays where it is
        return body;
    }
    Entity AddVictim(Team team = Team::Team1) { return Vulnerable(match.AddHero({}, team)); }

    /// Lets the body fly against whatever is at the origin, and takes away both speeds after the hit.
    void Throw(Entity body) {
        match.Position(body) = {0, 0, -1.3f};
        match.Velocity(body) = {0, 0, 20};
        match.Step(2);
        // Every body with a velocity is stopped, not just the thrown one, so nothing pushed by the
        // hit drifts into the next throw. Parking the body at z = -30 then ends the contact.
        for (auto [entity, velocity, transform] : entities.Each<PhysicsVelocity, LocalTransform>())
            velocity = {};
        match.Position(body) = {0, 0, -30};
    }
};

} // namespace

TEST_F(CollisionDamage, OneHitterDealsOnlySoMuch) {
    Entity victim = AddVictim(), crate = match.AddBody({0, 0, -30}), other = match.AddBody({0, 30, 0});
    Throw(crate);
    EXPECT_THAT(match.Hits(victim), ElementsAre(20));
    Throw(crate); // still counts as the same contact
    EXPECT_THAT(match.Hits(victim), ElementsAre(20));
    // Six steps end the contact but not the damage window, so the crate's next hit counts and adds
    // to its first: 20 + 20 * 0.75 = 35 of 40.
    match.Step(6);
    entities.Add(crate, OutgoingCollisionReactionMaterialData{0.75f});
    Throw(crate);
    EXPECT_THAT(match.Hits(victim), ElementsAre(20, 15));
    match.Step(6);
    Throw(crate); // 5 are left, which is none
    EXPECT_THAT(match.Hits(victim), ElementsAre(20, 15));
    // The allowance is kept per hitter: the other body still deals its full 20 while the crate has
    // run out.
    Throw(other);
    EXPECT_THAT(match.Hits(victim), ElementsAre(20, 15, 20));
    match.Step(30);
    Throw(crate);
    EXPECT_THAT(match.Hits(victim), ElementsAre(20, 15, 20, 15));
}

TEST_F(CollisionDamage, RestingBodiesHurtNobody) {
    Entity table = Vulnerable(match.WithHealth(match.AddBody({})));
    match.Get<PhysicsCollider>(table) = PhysicsCollider(BoxShape{.Size = {4, 1, 4}});
    Entity crate = match.AddBody({0, 1.02f, 0});
    match.Get<PhysicsGravityFactor>(crate).Value = 1;
    // 100 steps outlast the damage window more than once, yet the unbroken contact yields just the
    // 20 of the first touch. One record per step would leave about 100 entries, hence the bound of
    // 30 below.
    match.Step(100);
    EXPECT_THAT(match.Hits(table), ElementsAre(20));
    // Not even its records grow.
    Entity records = match.Get<IncomingCollisionReactionMaterialData>(table).DamageBuffer.LinkedEntity;
    EXPECT_LT(match.Get<Buffer<CollisionDamageUtils::CollisionDamageBuffer>>(records).size(), 30u);
}

TEST_F(CollisionDamage, TeamsAndCreditDecideWhoIsHurt) {
    struct Case {
        Team HitterTeam, AffectorTeam;
        bool KnocksDownAllies, IsHurt;
    };
    Entity affector = match.AddHero({50, 0, 0}, Team::Unknown), ability = entities.Create();
    // The victim is on Team1. With a credited affector, that one's team decides instead of the
    // crate's own: a Team1 crate credited to Team2 hurts, a teamless crate credited to Team1 does
    // not.
    for (const Case& c : {Case{Team::Team1, Team::Unknown, false, false},
                          {Team::Team2, Team::Unknown, false, true},
                          {Team::Unknown, Team::Unknown, false, true},
                          {Team::Unknown, Team::Team1, false, false},
                          {Team::Team1, Team::Team2, false, true}}) {
        Entity victim = AddVictim(Team::Team1), crate = match.AddBody({0, 0, -30}, TeamData{c.HitterTeam});
        match.Get<TeamData>(affector).Team = c.AffectorTeam;
        bool isCredited = c.AffectorTeam != Team::Unknown;
        if (isCredited)
            entities.Add(crate, AffectionData{affector, ability, 1000, false, 0.5f, c.KnocksDownAllies});
        Throw(crate);
        std::vector<int> expected;
        // The 0.5 in AffectionData adds half to the damage: 20 * 1.5 = 30.
        if (c.IsHurt) expected.push_back(isCredited ? 30 : 20);
        EXPECT_EQ(match.Hits(victim), expected) << EnumText(c.HitterTeam) << " " << EnumText(c.AffectorTeam);
        entities.Destroy(victim);
        entities.Destroy(crate);
    }
}

TEST_F(CollisionDamage, HeroesOnTheGroundOrInvincibleAreSpared) {
    Entity victim = AddVictim(), hero = match.AddHero({0, 0, -30}, Team::Team2),
           crate = match.AddBody({0, 30, 0});
    Throw(hero);
    match.Get<BodyStateData>(victim).CurrentState = EBodyState::Ragdoll;
    Throw(crate);
    match.Get<BodyStateData>(victim).CurrentState = EBodyState::Default;
    entities.Add(victim, InvincibilityData{.NoDamage = true, .NoFall = true});
    Throw(crate);
    EXPECT_THAT(match.Hits(victim), IsEmpty());
}

TEST_F(CollisionDamage, HardHitsKnockDown) {
    Entity victim = AddVictim(), crate = match.AddBody({0, 0, -30});
    // The threshold of 21 lies between a plain hit of 20 and one of 20 * 1.5 = 30. Waiting out the
    // damage window before the second throw matters too, since only 20 of the crate's 40 would be
    // left.
    entities.Add(victim, CollisionKnockbackData{21, Constant(3)});
    auto& state = match.Get<BodyStateData>(victim);
    Throw(crate);
    EXPECT_EQ(state.TargetState, EBodyState::Default);
    entities.Add(crate, OutgoingCollisionReactionMaterialData{1.5f});
    match.Step(30);
    Throw(crate);
    EXPECT_EQ(state.TargetState, EBodyState::Ragdoll);
    EXPECT_EQ(state.AutomaticSwitchSettings.Timer, 3);

    // A rolling ball needs no strength for it.
    state = {};
    entities.Add(crate, OutgoingCollisionReactionMaterialData{0.05f});
    entities.Add(crate, ForceCollisionKnockdownData{7});
    match.Step(30);
    Throw(crate);
    EXPECT_EQ(state.AutomaticSwitchSettings.Timer, 7);
    EXPECT_EQ(match.Hits(victim).back(), 1);

    // Clears the earlier knockdown, or the check below would see its Ragdoll target. NoFall alone
    // then stops even the forced knockdown.
    state = {};
    entities.Add(victim, InvincibilityData{.NoFall = true});
    match.Step(30);
    Throw(crate);
    EXPECT_EQ(state.TargetState, EBodyState::Default);
}

TEST_F(CollisionDamage, WhatAHeroThrewHitsOnInHisName) {
    Entity hero = match.AddHero({50, 0, 0}, Team::Team1);
    Entity thrown = match.AddBody({0, 0, -1.3f}, AffectionData{hero, {}, 1000}),
           hit = match.AddBody({}, AffectionData{});
    AddVictim();
    match.Position(entities.Each<With<IncomingCollisionReactionMaterialData>>().First()) = {0, 50, 0};
    match.Velocity(thrown) = {0, 0, 20};
    match.Step(2);
    EXPECT_EQ(match.Get<AffectionData>(hit).Affector, hero);
    EXPECT_TRUE(match.Get<AffectionData>(hit).CanKnockdownAlllies);
    EXPECT_NEAR(match.Get<AffectionData>(hit).AffectionFinishTime, match.Time.ElapsedTime + 5, 0.1);
}

TEST_F(CollisionDamage, OnlyTheFirstFourHitsOfAStepAreSeen) {
    match.Position(AddVictim()) = {0, 50, 0};
    match.AddFixed({0, 0, 0.5f}, PhysicsCollider(BoxShape{.Size = {40, 4, 1}}));
    std::vector<Entity> bodies;
    for (int i = 0; i < 6; i++) {
        // The first comes too slowly.
        Entity body = match.AddBody({i * 2.0f, 0, -0.52f}, CollisionEffectData{10, 3, 1, 0.9f, 0});
        match.Velocity(body) = {0, 0, i == 0 ? 0.5f : 2};
        bodies.push_back(body);
    }
    // The velocities count that the bodies had after the physics of the step before.
    match.Step(8);
    std::vector<std::size_t> effects;
    for (Entity body : bodies) {
        auto* seen = entities.Find<Buffer<PlayWorldEffectData>>(body);
        effects.push_back(seen ? seen->size() : 0);
        EXPECT_EQ(entities.Has<EffectNetworkTrigger>(body), seen != nullptr);
    }
    // The slow first body does not use up one of the four places: the next four get their effect,
    // and the last is left out.
    EXPECT_THAT(effects, ElementsAre(0, 1, 1, 1, 1, 0));
}

TEST_F(CollisionDamage, RecordsAreKeptOnceABody) {
    LogLines log;
    Entity victim = AddVictim();
    CollisionDamageUtils::Init(entities, victim);
    EXPECT_THAT(log.Take(),
                ElementsAre("DamageBuffer for IncomingCollisionReactionMaterialData already inited"));
}
