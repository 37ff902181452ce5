// The packaged abilities that move loose bodies, on the packaged arena.
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/combat/soaring.h"
#include "simulation/consumables/wall.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/movement/kinetic_attractor.h"
#include "simulation/movement/kinetic_saturation.h"
#include "simulation/physics/physics_material.h"
#include "simulation/shared/hero_tags.h"
#include "tests/simulation/fixtures/meeting.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// A crate lies between Kestrel and his enemy.
struct CrateDuel : Duel {
    // Tried is looked up when the duel is built, so an ability that Kestrel doesn't have by
    // himself must be lent before that.
    Entity Tried, Crate;

    explicit CrateDuel(int ability) : Duel(Packaged::Kestrel), Tried(Ability(ability)) {
        for (auto [body, mass] : All.Each<const PhysicsMass, With<PhysicsVelocity, EnabledStateTag>>()) {
            // Crates are known by their mass of 40, an inverse of 0.025; the tolerance takes up
            // rounding. If there are several, the last one found is used.
            if (std::abs(mass.InverseMass - 1 / 40.0f) < 1e-5f) Crate = body;
        }
        PutCrate(8);
    }
    // Puts the crate ahead of the attacker along x and stops it. The three steps let the abilities
    // notice it before a test asks about them.
    void PutCrate(float distance) {
        QuarTransformAspect(All, Crate).SetWorldPosition(Position(Attacker) + glm::vec3(distance, 0, 0));
        All.Get<PhysicsVelocity>(Crate) = {};
        Step(3);
    }
};

} // namespace

TEST(KineticContent, WhatNeedsALooseObjectIsRefusedWithoutOne) {
    for (int id : {Packaged::Heft, Packaged::Grapple, Packaged::Poltergeist}) {
        // Lent before the duel and so given back after it: locals are destroyed in reverse order.
        LentAbility lent(id);
        CrateDuel duel(id);
        // An ultimate would be refused for want of charge. Filled up, it can be refused only for
        // want of an object.
        if (auto* charge = duel.All.Find<UltimateAbilityDynamicData>(duel.Tried)) charge->ChargeProgress = 1;
        // Sends all loose things without health far away, the crate among them. It alone is
        // brought back below.
        for (Entity body : duel.All.Each<With<PhysicsMass, SyncPositionTag>, Without<HpData>>().ToList())
            QuarTransformAspect(duel.All, body).SetWorldPosition({25, 1, 0});
        duel.Step(3);
        EXPECT_FALSE(duel.CanUse(duel.Tried)) << id;
        duel.PutCrate(8);
        EXPECT_TRUE(duel.CanUse(duel.Tried)) << id;
        AbilityUtils::AddUseRequest(duel.All, duel.Tried, true);
        duel.Step(3);
        // After its first use, Heft holds the crate and can be used again to throw it; the other
        // two have to be refused.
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
    // Both have to move along x: the hero by more than 5 towards the crate, and the crate, which
    // lay 8 ahead of him, by more than 3 away from him.
    EXPECT_GT(duel.Position(duel.Attacker).x, hero + 5);
    EXPECT_GT(duel.Position(duel.Crate).x, crate + 3);
    // Each hold that keeps him off the ground has to be released, or he would go on floating.
    EXPECT_EQ(duel.All.Get<SoaringDynamicData>(duel.Attacker).ForceUngroundedCounter, 0);
}

TEST(KineticContent, APoltergeistThrowsItsCrateAtAnEnemy) {
    LentAbility lent(Packaged::Poltergeist);
    CrateDuel duel(Packaged::Poltergeist);
    duel.Use(duel.Tried);
    duel.StepSeconds(1);
    // The tag is on the crate as long as the poltergeist has it. It serves as the sign that it is
    // still waiting and, once gone, that it has thrown.
    EXPECT_TRUE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
    int hp = duel.Hp(duel.Victim);
    // The victim comes within 3.5 of the crate only now, so the first second shows the poltergeist
    // without him near.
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
    // The order matters: the dash ends the veil, so the ability that has to keep it is tried
    // first.
    for (auto [ability, isSeen] : {std::pair(Packaged::Poltergeist, false), {Packaged::Dash, true}}) {
        duel.Use(duel.Ability(ability));
        duel.Step();
        EXPECT_EQ(duel.All.Has<InvisibleTag>(duel.Attacker), !isSeen) << ability;
        duel.StepSeconds(1);
    }
}

TEST(KineticContent, ARoundupDrawsAnEnemyNear) {
    LentAbility lent(Packaged::Roundup);
    // An enemy on his feet and one who lies are moved by different bodies, so both are tried.
    for (bool lies : {false, true}) {
        Duel duel(Packaged::Kestrel);
        QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-9, 1, 10.5f});
        duel.Step(3);
        if (lies) BodyStateUtils::TryFall(duel.All, duel.Victim, 5, true);
        duel.StepSeconds(1);
        // He has to be where he was put before the pull begins, or the distance below would say
        // nothing.
        EXPECT_NEAR(duel.Position(duel.Victim).x, -9, 1);
        Entity ability = duel.Ability(Packaged::Roundup);
        duel.Use(ability);
        // A reference to the ability's own list, so the last check sees what it has become and not
        // a copy from now.
        auto& drawn = duel.All.Get<KineticAttractorAbilityDynamicData>(ability).Targets;
        EXPECT_NE(std::find(drawn.begin(), drawn.end(), duel.Victim), drawn.end()) << lies;
        duel.StepSeconds(1);
        // From about -9 to about -13 he is drawn some 4 units nearer.
        EXPECT_NEAR(duel.Position(duel.Victim).x, -13, 1.5f) << lies;
        EXPECT_TRUE(drawn.empty()) << lies;
    }
}

TEST(KineticContent, ARoundupLetsGoOfAGemThatSomebodyCollects) {
    ArenaMatch match({Packaged::Magpie, Packaged::Kestrel}, false, MatchModifierType::None,
                     ArenaMatch::GemArena);
    match.StepSeconds(4);
    Entity hero = match.Heroes()[0], collector = match.Heroes()[1];
    Entity ability = match.AbilityOf(hero, Packaged::Roundup);
    const glm::vec3 place{-11, 1, -2.5f}, ahead{1, 0, 0};
    // Putting him back in each step holds him on the spot while he turns to look ahead.
    for (int i = 0; i < 50; i++) {
        QuarTransformAspect(match.All, hero).SetWorldPosition(place);
        match.Steer(hero, place, place + ahead);
        match.Step();
    }
    CommandBuffer commands(match.All);
    Entity gem = match.All.GetSingleton<GemGrabModeStaticData>().AllGems[0];
    // The gem lands 6 ahead of him, at x -5. The throw is only queued here and happens when the
    // commands are played.
    GemUtils::Throw(match.All, commands, gem, place + 6.0f * ahead, {});
    commands.Play();
    match.All.Get<UltimateAbilityDynamicData>(ability).ChargeProgress = 1;
    match.Step(3);
    AbilityUtils::AddUseRequest(match.All, ability, true);
    match.Step(3);
    auto& drawn = match.All.Get<KineticAttractorAbilityDynamicData>(ability).Targets;
    // Has to hold before the collector comes, or an empty list at the end would prove nothing.
    ASSERT_EQ(std::ranges::count(drawn, gem), 1);
    // The collector is put where the gem is at this moment, in the middle of its flight to the
    // hero.
    QuarTransformAspect(match.All, collector).SetWorldPosition(match.Position(gem));
    match.StepSeconds(2);
    ASSERT_EQ(match.All.Get<Buffer<CharacterGem>>(collector).size(), 1u);
    EXPECT_TRUE(drawn.empty());
    EXPECT_FALSE(match.All.Has<KineticAttractorData>(gem)) << "it would fly off when he drops it";
}

TEST(KineticContent, APoltergeistLeavesWhatIsNoBodyAnyMore) {
    LentAbility lent(Packaged::Poltergeist);
    CrateDuel duel(Packaged::Poltergeist);
    duel.Use(duel.Tried);
    ASSERT_TRUE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
    // Without a velocity the crate is no moving body any more, though its entity lives on. The
    // ability has to notice that and take its tag back.
    duel.All.Remove<PhysicsVelocity>(duel.Crate);
    duel.Step(2);
    EXPECT_FALSE(duel.All.Has<KineticSaturationIgnoreTag>(duel.Crate));
}

// Compares two presets: what loose things do to heroes by their mass, and the range of the curve
// for thrown ones. Changing the mass of the lightest or the heaviest thing, or one curve alone,
// fails here.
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

TEST(KineticContent, EachTakesOnlyWhatItCanMove) {
    LentAbility lent[] = {LentAbility(Packaged::Heft),        LentAbility(Packaged::Grapple),
                          LentAbility(Packaged::Poltergeist), LentAbility(Packaged::Roundup),
                          LentAbility(Packaged::Brambles),    LentAbility(Packaged::Tumble),
                          LentAbility(Packaged::Rampart)};
    // One row per thing: its name for messages, how Meeting brings it about, and the abilities
    // that may take it. A null pointer stands for a plain crate, which needs no hero to prepare
    // it.
    struct {
        const char* Name;
        void (Meeting::*Place)(Entity hero);
        std::vector<int> TakenBy;
    } things[] = {
        {"a crate", nullptr, {Packaged::Heft, Packaged::Grapple, Packaged::Poltergeist, Packaged::Roundup}},
        {"a held crate", &Meeting::HoldCrate, {}},
        {"a mine", &Meeting::SowMine, {}},
        {"a rampart", &Meeting::BuildRampart, {}},
        {"a rolling enemy", &Meeting::Roll, {Packaged::Grapple, Packaged::Roundup}},
        {"a lying enemy", &Meeting::Lie, {Packaged::Grapple, Packaged::Roundup}},
        {"an enemy", &Meeting::Stand, {Packaged::Roundup}}};
    for (const auto& [name, place, takenBy] : things) {
        // A new match for each row, so that nothing from the row before can be chosen.
        Meeting match;
        // Other loose things are cleared away first, or an ability could choose one of them
        // instead of the thing in question.
        for (Entity body : match.All.Each<With<PhysicsMass, SyncPositionTag>, Without<HpData>>().ToList())
            match.Put(body, {25, 1, 0});
        if (place) {
            (match.*place)(match.SecondEnemy);
        } else {
            match.Thing = match.Crates[0];
            match.Put(match.Thing, Meeting::Spot);
        }
        // What can be met of a wall is its collider, a separate entity, so that is the one to look
        // for.
        if (auto* wall = match.All.Find<WallConsumableImmutableData>(match.Thing))
            match.Thing = wall->ColliderEntity;
        match.Step(3);
        for (int id : {Packaged::Heft, Packaged::Grapple, Packaged::Poltergeist, Packaged::Roundup}) {
            Entity ability = match.AbilityOf(match.Attacker, id);
            // Cooldown and charge are reset, so an ability that chooses nothing does so because of
            // the thing. Two steps give it time to choose.
            match.All.Get<AbilityCooldownData>(ability).IsActive = false;
            if (auto* charge = match.All.Find<UltimateAbilityDynamicData>(ability))
                charge->ChargeProgress = 1;
            match.Step(2);
            // The abilities keep their choice in different components: one target for Heft and for
            // those with an object, a list for the others. All are brought into one list here.
            std::vector<Entity> chosen;
            if (auto* held = match.All.Find<TelekinesisDynamicData>(ability)) {
                chosen = {held->TargetEntity};
            } else if (auto* object = match.All.Find<KineticSaturationDynamicData>(ability)) {
                chosen = {object->TargetEntity};
            } else {
                for (auto& target : match.All.Get<Buffer<TargetWithDistance>>(ability))
                    chosen.push_back(target.Target);
            }
            bool isTaken = std::ranges::any_of(chosen, [&](Entity body) {
                // A lying enemy is met by a part of his ragdoll, which has to be traced back to
                // his character before comparing.
                return RagdollUtils::GetCharacter(match.All, body) == match.Thing;
            });
            EXPECT_EQ(isTaken, std::ranges::count(takenBy, id) == 1) << id << " and " << name;
        }
    }
}

TEST(KineticContent, OneCrateIsHeldByOneHero) {
    LentAbility heft(Packaged::Heft);
    Meeting match;
    match.Put(match.SecondEnemy, {-9, 1, 10.5f});
    match.Turn(match.SecondEnemy, Meeting::Spot);
    match.Put(match.Crates[0], Meeting::Spot);
    match.Step(3);
    Entity abilities[] = {match.AbilityOf(match.Attacker, Packaged::Heft),
                          match.AbilityOf(match.SecondEnemy, Packaged::Heft)};
    // Both must have chosen the same crate, and both requests are made before the next step, so
    // neither hero has a head start.
    for (Entity ability : abilities) {
        ASSERT_EQ(match.All.Get<TelekinesisDynamicData>(ability).TargetEntity, match.Crates[0]);
        AbilityUtils::AddUseRequest(match.All, ability, true);
    }
    match.Step(3);
    // Two flags that differ mean exactly one holder. Which of them wins is left open.
    EXPECT_NE(match.All.Has<AbilityActivatedTag>(abilities[0]),
              match.All.Has<AbilityActivatedTag>(abilities[1]));
}

TEST(KineticContent, WhoCarriesACrateSeesPastIt) {
    Meeting match(Packaged::Magpie);
    match.HoldCrate(match.Attacker);
    glm::vec3 place = match.Position(match.Attacker);
    // The victim is 1.5 off the straight line, and the crate is carried in front of the hero: it
    // mustn't hide him.
    match.Put(match.Victim, place + glm::vec3(9, 0, 1.5f)); // a throw that finds nobody passes him
    match.Step(3);
    EXPECT_TRUE(
        match.All.Get<KineticAttractorAbilityDynamicData>(match.AbilityOf(match.Attacker, Packaged::Roundup))
            .HasHero ||
        match.All.Get<UltimateAbilityDynamicData>(match.AbilityOf(match.Attacker, Packaged::Roundup))
                .ChargeProgress < 1);
    int hp = match.Hp(match.Victim);
    // The crate is already held, so using Heft again throws it.
    match.UseAgain(match.Attacker, Packaged::Heft);
    match.StepSeconds(1);
    EXPECT_LT(match.Hp(match.Victim), hp - 100);
}

TEST(KineticContent, APoltergeistWaitsForTheLiving) {
    LentAbility lent(Packaged::Poltergeist);
    Meeting match;
    Entity crate = match.Crates[0];
    match.Put(crate, Meeting::Spot);
    match.Step(3);
    match.UseAgain(match.Attacker, Packaged::Poltergeist);
    match.Die(match.SecondEnemy);
    match.StepSeconds(2);
    // Two seconds after the use the crate is still kept, as the only one beside it is dead. The
    // living victim put there next has to set it off.
    EXPECT_TRUE(match.All.Has<KineticSaturationIgnoreTag>(crate)) << "a corpse lies beside it";
    match.Put(match.Victim, match.Position(crate) + glm::vec3(3.5f, 1, 0));
    match.StepSeconds(2);
    EXPECT_FALSE(match.All.Has<KineticSaturationIgnoreTag>(crate));
}

TEST(KineticContent, ABrokenChestIsInNobodysWay) {
    for (int id : {Packaged::Heft, Packaged::Grapple, Packaged::Poltergeist}) {
        LentAbility lent(id);
        CrateDuel duel(id);
        if (auto* charge = duel.All.Find<UltimateAbilityDynamicData>(duel.Tried)) charge->ChargeProgress = 1;
        for (Entity body : duel.All.Each<With<PhysicsMass, SyncPositionTag>, Without<HpData>>().ToList())
            if (body != duel.Crate) QuarTransformAspect(duel.All, body).SetWorldPosition({25, 1, 0});
        for (auto [chest, hp] : duel.All.Each<HpData, With<BreakableObjectTag, WeaponTargetTag>>()) {
            QuarTransformAspect(duel.All, chest)
                .SetWorldPosition(duel.Position(duel.Attacker) + glm::vec3(5, -0.95f, 0));
            hp.Hp = 0;
            break;
        }
        duel.StepSeconds(1);
        EXPECT_TRUE(duel.CanUse(duel.Tried)) << id;
    }
}

TEST(KineticContent, LooseThingsComeBackWhenNobodyIsThere) {
    Duel duel(Packaged::Kestrel);
    // Remembers where the crates were at the start, the places to which they have to return.
    std::vector<std::pair<Entity, glm::vec3>> places;
    for (auto [body, mass] : duel.All.Each<const PhysicsMass, With<PhysicsVelocity, EnabledStateTag>>()) {
        if (std::abs(mass.InverseMass - 1 / 40.0f) < 1e-5f) places.emplace_back(body, duel.Position(body));
    }
    ASSERT_FALSE(places.empty());
    float side = 0;
    // Lines them up in a far corner, 1.5 apart: the first at x 20, the next at 18.5, so they don't
    // lie in each other.
    for (auto& [crate, place] : places)
        QuarTransformAspect(duel.All, crate).SetWorldPosition({20 - 1.5f * side++, 0.1f, 17});
    // They are still away after 6 seconds and back after 11, so the return has to fall in between.
    duel.StepSeconds(6);
    for (auto& [crate, place] : places)
        EXPECT_GT(glm::distance(duel.Position(crate), place), 3);
    duel.StepSeconds(5);
    for (auto& [crate, place] : places)
        EXPECT_LT(glm::distance(duel.Position(crate), place), 0.5f);
}
