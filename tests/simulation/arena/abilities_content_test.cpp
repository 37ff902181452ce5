// The packaged abilities, used on the packaged arena.
#include <gmock/gmock.h>

#include "engine/random/random.h"
#include "foundation/contracts/match_params.h"
#include "simulation/basics/animation_requests.h"
#include "simulation/combat/match_log.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/match_entities.h"
#include "tests/simulation/fixtures/ability_duel.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

// Plays packaged abilities in a duel between an attacker and a victim, at times with an ally, and
// judges them by what changes in the world: health, positions, body states and disabled entities.
// A test notes the values it starts from, uses an ability or draws a weapon, steps the simulation
// on and compares. Where a value is held by reference it shows the state after the latest step, so
// the one to compare with is copied first. A step is a fiftieth of a second.
TEST(AbilitiesContent, VolleysHurtAnEnemyAndComeBack) {
    for (auto [hero, id] :
         {std::pair(Packaged::Kestrel, Packaged::Mortar), std::pair(Packaged::Bulwark, Packaged::Salvo)}) {
        Duel duel(hero);
        Entity ability = duel.Ability(id);
        // Used twice, because the missiles that the first volley left disabled must become Active
        // again for the second.
        for (int use = 0; use < 2; use++) {
            int hp = duel.Hp(duel.Victim), ownHp = duel.Hp(duel.Attacker);
            duel.Use(ability);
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
            // Together with the 4 s above this makes 12 s between the uses, time for the ability
            // to be ready again.
            duel.StepSeconds(8);
            // The volley cost the victim health and may have pushed it, so the second round starts
            // from a fixed place and full health. Face comes last, as it has to follow the move.
            QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-5, 1, 10.5f});
            duel.Hp(duel.Victim) = duel.All.Get<HpData>(duel.Victim).MaxHp;
            duel.Face();
        }
    }
}

TEST(AbilitiesContent, ChargesAreSpentOneByOne) {
    Duel duel(Packaged::Shrike);
    Entity repulse = duel.Ability(Packaged::Repulse);
    // The count expected before each use: 2, then 1, so none is left after the loop.
    for (int charge : {2, 1}) {
        EXPECT_EQ(duel.All.Get<StackDynamicData>(repulse).CurrentStackCount, charge);
        int hp = duel.Hp(duel.Victim);
        duel.Use(repulse);
        duel.StepSeconds(1.2f);
        EXPECT_LT(duel.Hp(duel.Victim), hp);
    }
    EXPECT_FALSE(duel.CanUse(repulse)) << "none is left";
    // The loop took about 2.4 s. Six more make 8.4, still short of nine, and the next second makes
    // 9.4, so the two checks lie on either side of the recharge.
    duel.StepSeconds(6);
    EXPECT_FALSE(duel.CanUse(repulse));
    duel.StepSeconds(1);
    EXPECT_TRUE(duel.CanUse(repulse)) << "nine seconds after the first use";
}

TEST(AbilitiesContent, TheUltimateIsEarned) {
    Duel duel(Packaged::Shrike);
    Entity hailstorm = duel.Ability(Packaged::Hailstorm);
    // A reference, which follows the charge through all the steps below, while `before` is a copy.
    auto& charge = duel.All.Get<UltimateAbilityDynamicData>(hailstorm).ChargeProgress;
    float before = charge;
    duel.StepSeconds(2);
    EXPECT_NEAR(charge - before, 0.02f, 0.0005f) << "time alone charges it slowly";
    // The maximum is raised along with the health, so that the 3000 points of damage dealt below
    // leave the victim alive with about 2000.
    duel.Hp(duel.Victim) = duel.All.Get<HpData>(duel.Victim).MaxHp = 5000;
    HpDataUtils::AddDamage(duel.All, duel.Victim, duel.Attacker, {}, Damage(1000), ImpactSource::Projectile);
    duel.Step(2);
    // Time gave 0.02 and the 1000 points of damage 0.4. The two steps add only about 0.0004, which
    // the tolerance covers.
    EXPECT_NEAR(charge - before, 0.42f, 0.001f);
    EXPECT_FALSE(duel.CanUse(hailstorm));
    // At the same rate this is worth 0.8 more, 1.22 in sum, so the ability is ready to be used.
    HpDataUtils::AddDamage(duel.All, duel.Victim, duel.Attacker, {}, Damage(2000), ImpactSource::Projectile);
    duel.Step(2);

    duel.Use(hailstorm);
    EXPECT_LT(charge, 0.01f);
    duel.StepSeconds(4);
    // About 2000 were left before the use, so the hailstorm itself has taken some 600 or more.
    EXPECT_LT(duel.Hp(duel.Victim), 1400) << "it hurts";
    // Twelve seconds have passed since the use by then, which bring back only about 0.12 by time.
    duel.StepSeconds(8);
    EXPECT_FALSE(duel.CanUse(hailstorm)) << "it must be earned again";
}

TEST(AbilitiesContent, AFrenzyMakesFastAndTough) {
    Duel duel(Packaged::Lynx);
    // Speed and health are read through references, so the same expressions give the values with
    // the buff and after it.
    auto& speed = duel.All.Get<BuffableHeroSpeedData>(duel.Attacker).RunBuffableSpeedData.ForwardValue;
    const HpData& hp = duel.All.Get<HpData>(duel.Attacker);
    float usualSpeed = speed.Value();
    int usualHp = hp.MaxHp;
    duel.Use(duel.Ability(Packaged::Frenzy));
    EXPECT_FLOAT_EQ(speed.Value(), usualSpeed * 1.35f);
    // Health is a whole number, so a quarter more may be off by a fraction; the speed has no such
    // rounding.
    EXPECT_NEAR(hp.MaxHp, usualHp * 1.25f, 1);
    EXPECT_FALSE(BodyStateUtils::TryFall(duel.All, duel.Attacker, 1));
    // Just past the end of the frenzy. Both values must return to exactly what they were, so no
    // rest of the buff may stay behind.
    duel.StepSeconds(4.1f);
    EXPECT_FLOAT_EQ(speed.Value(), usualSpeed);
    EXPECT_EQ(hp.MaxHp, usualHp);
}

TEST(AbilitiesContent, AFrenzyAndTheProtectionOfHisBaseCostEachOtherNothing) {
    Duel duel(Packaged::Lynx);
    QuarTransformAspect(duel.All, duel.Attacker).SetWorldPosition({-24, 1, 0});
    duel.StepSeconds(0.5f);
    // An assertion, since without the protection at the start the later checks would prove
    // nothing.
    ASSERT_TRUE(InvincibilityDataUtils::IsDamageInvincible(duel.All, duel.Attacker));
    duel.Use(duel.Ability(Packaged::Frenzy));
    duel.StepSeconds(0.5f);
    // The frenzy has begun on top of the protection and must not have replaced it.
    EXPECT_TRUE(InvincibilityDataUtils::IsDamageInvincible(duel.All, duel.Attacker));
    // Out of the base the protection has to end although the frenzy is still running, so the end
    // of one must not wait for the other.
    QuarTransformAspect(duel.All, duel.Attacker).SetWorldPosition({-8, 1, 9});
    duel.StepSeconds(2);
    EXPECT_FALSE(InvincibilityDataUtils::IsDamageInvincible(duel.All, duel.Attacker));
    EXPECT_FALSE(BodyStateUtils::TryFall(duel.All, duel.Attacker, 1)) << "it lasts for 4 s";
    // About 2.5 s of the frenzy were over at the last check; now it is 4.5, and he can be knocked
    // down again.
    duel.StepSeconds(2);
    EXPECT_TRUE(BodyStateUtils::TryFall(duel.All, duel.Attacker, 1));
}

TEST(AbilitiesContent, AMaelstromDrawsEnemiesTogether) {
    Duel duel(Packaged::Bulwark);
    // The centre has to lie within 1.5 of x = -12, so the victim starts at least 2.5 m away from
    // it. It can be within 1.2 m later only if it was moved.
    QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-8, 1, 9});
    Entity maelstrom = duel.Ability(Packaged::Maelstrom);
    duel.Use(maelstrom);
    duel.StepSeconds(2);
    // Copied while the detector is still at work, because the last check needs the place after the
    // detector has been disabled.
    glm::vec3 center = duel.Position(duel.All.Get<DetectorEntityData>(maelstrom).Entity);
    EXPECT_NEAR(center.x, -12, 1.5f) << "a few metres before the hero";
    EXPECT_LT(glm::distance(duel.Position(duel.Victim), center), 1.2f);
    duel.StepSeconds(2);
    EXPECT_TRUE(duel.All.IsDisabled(duel.All.Get<DetectorEntityData>(maelstrom).Entity));
    EXPECT_GT(glm::distance(duel.Position(duel.Attacker), center), 4) << "it leaves its hero alone";
}

TEST(AbilitiesContent, AFireworkExplodesTwice) {
    // Declared before the duel, so it is in force when the duel is built and is destroyed only
    // after it.
    LentAbility firework(Packaged::Firework);
    Duel duel(Packaged::Kestrel);
    Entity ability = duel.Ability(Packaged::Firework);
    duel.Use(ability);
    Entity grenade = duel.All.Get<ConsumableEntitiesData>(ability).Entities[0];
    std::vector<int> hits;
    for (int i = 0, hp = duel.Hp(duel.Victim); i < 200; i++) {
        duel.Step();
        // Only a fall in health since the step before counts as a hit. Health that comes back just
        // moves the value to compare with.
        if (duel.Hp(duel.Victim) < hp) hits.push_back(i);
        hp = duel.Hp(duel.Victim);
    }
    ASSERT_GE(hits.size(), 2u);
    // The numbers are steps, so 40 of them are 0.8 s between the first loss of health and the
    // last.
    EXPECT_NEAR(hits.back() - hits.front(), 40, 3) << "the sparks come a little later";
    // The sparks belong to the grenade and not to the ability, hence the second list, looked up
    // through the grenade.
    for (Entity spark : duel.All.Get<ConsumableEntitiesData>(grenade).Entities)
        EXPECT_TRUE(duel.All.IsDisabled(spark));
}

TEST(AbilitiesContent, ARampartTakesTheShots) {
    Duel duel(Packaged::Bulwark);
    Entity rampart = duel.Ability(Packaged::Rampart);
    // The wall's entity is there before the first use, so it can be looked up early and stays the
    // same afterwards.
    Entity wall = duel.All.Get<ConsumableEntitiesData>(rampart).Entities[0];
    duel.Use(rampart);
    duel.StepSeconds(1);
    int hp = duel.Hp(duel.Attacker), wallHp = duel.Hp(wall);
    // The attacker shoots first and alone, so any loss of the wall in this second would be his
    // doing.
    duel.DrawWeapon(duel.Attacker);
    duel.StepSeconds(1);
    EXPECT_EQ(duel.Hp(wall), wallHp) << "he leaves his own alone";
    duel.DrawWeapon(duel.Victim);
    duel.StepSeconds(2);
    // Equal, not just nearly so: no shot may get past the wall while it stands.
    EXPECT_EQ(duel.Hp(duel.Attacker), hp);
    EXPECT_LT(duel.Hp(wall), wallHp - 200);
    // The victim goes on shooting. By now 8 s have passed since the wall went up, and its shots
    // must reach the hero again.
    duel.StepSeconds(4);
    EXPECT_LT(duel.Hp(duel.Attacker), hp) << "it is gone";
}

TEST(AbilitiesContent, BalmFliesToAnAllyAndHealsHim) {
    Duel duel(Packaged::Willow, 1);
    duel.Hp(duel.Ally) = 100;
    // The enemy is as badly hurt as the ally, so a balm that chose by health alone could go to the
    // wrong side.
    int enemyHp = duel.Hp(duel.Victim) = 100;
    duel.Use(duel.Ability(Packaged::Balm));
    duel.StepSeconds(1);
    EXPECT_GT(duel.Hp(duel.Ally), 250);
    EXPECT_EQ(duel.Hp(duel.Victim), enemyHp);

    // Now he needs it most himself.
    duel.StepSeconds(7);
    // The ally was brought above 250 before, so with 50 the attacker is now the one on his side
    // with the least health.
    int hp = duel.Hp(duel.Attacker) = 50;
    duel.Use(duel.Ability(Packaged::Balm));
    duel.StepSeconds(0.2f);
    EXPECT_GT(duel.Hp(duel.Attacker), hp + 150);
}

TEST(AbilitiesContent, WaspsAreChosenInPlaceOfShellsAndFlyAroundTheHero) {
    Duel duel(Packaged::Kestrel);
    Entity shells = duel.Ability(Packaged::Mortar), wasps = duel.Ability(Packaged::Wasps);
    // Only one of the two can be used at a time. Rearm changes which: at first the wasps are
    // refused, afterwards the shells.
    EXPECT_FALSE(duel.CanUse(wasps));
    duel.Use(duel.Ability(Packaged::Rearm));
    duel.StepSeconds(1);
    EXPECT_FALSE(duel.CanUse(shells));
    glm::vec3 place = duel.Position(duel.Attacker);
    duel.Steer(duel.Attacker, place, place - glm::vec3(5, 0, 0)); // he turns his back on the enemy
    duel.StepSeconds(1);
    int hp = duel.Hp(duel.Victim);
    duel.Use(wasps);
    duel.StepSeconds(4);
    // He faces away from the enemy, so a loss this large shows that the wasps find their target
    // without his aim.
    EXPECT_LT(duel.Hp(duel.Victim), hp - 150);
    for (Entity wasp : duel.All.Get<ConsumableEntitiesData>(wasps).Entities)
        EXPECT_TRUE(duel.All.IsDisabled(wasp));

    hp = duel.Hp(duel.Victim);
    // No use is asked for here, so what the victim loses in these 8 s comes from a second flight
    // that starts by itself.
    duel.StepSeconds(8);
    EXPECT_LT(duel.Hp(duel.Victim), hp - 150) << "they don't wait to be sent again";
    hp = duel.Hp(duel.Victim);
    // Longer than the wait that was enough for the second flight, so a third one would show.
    duel.StepSeconds(12);
    EXPECT_EQ(duel.Hp(duel.Victim), hp) << "but only once";
}

TEST(AbilitiesContent, TheHeroRecoilsFromEachLaunch) {
    struct {
        int Hero;
        std::vector<int> Used;
        // How often the launches must ask for the Fire trigger: once for Rearm, and three times
        // more when the wasps follow it.
        int Recoils;
    } cases[] = {{Packaged::Kestrel, {Packaged::Rearm}, 1}, // the other missiles snap into place
                 {Packaged::Kestrel, {Packaged::Rearm, Packaged::Wasps}, 1 + 3},
                 {Packaged::Willow, {Packaged::Brambles}, 3}};
    for (const auto& [hero, used, recoils] : cases) {
        Duel duel(hero);
        // With this system off the requests pile up in the hero's buffer, so one count at the end
        // covers all the launches of the duel.
        duel.World.FindSystem("AnimationRequestCleanupSystem")->Enabled = false;
        for (int ability : used) {
            duel.Use(duel.Ability(ability));
            // Gives an ability time for all its launches before the next one is used or the
            // requests are counted.
            duel.StepSeconds(1);
        }
        EXPECT_EQ(
            std::ranges::count(duel.All.Get<Buffer<AnimationTriggerParameterChangeRequest>>(duel.Attacker),
                               EAnimationParameter::Fire, &AnimationTriggerParameterChangeRequest::Name),
            recoils)
            << used.back();
    }
}

TEST(AbilitiesContent, AUseCountsOnceHoweverManyItActsOn) {
    Duel duel(Packaged::Bulwark, 1);
    // With this system off the entries are still in the buffer when they are counted.
    duel.World.FindSystem("MatchLogOutputSystem")->Enabled = false;
    QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-8, 1, 9});
    duel.Use(duel.Ability(Packaged::Maelstrom));
    duel.StepSeconds(1);
    // Shows that the maelstrom does act on the victim, so the single entry below isn't due to its
    // having met nobody.
    EXPECT_TRUE(duel.All.Has<Buffer<AbilityExecutionData>>(duel.Victim)) << "it draws him";
    EXPECT_EQ(std::ranges::count(
                  duel.All.Get<Buffer<MatchLogInfoData>>(EnvironmentUtils::GetEnvironmentEntity(duel.All)),
                  MatchLogType::ExecuteAbility, &MatchLogInfoData::LogType),
              1);
}

TEST(AbilitiesContent, MinesWaitForWhoeverComesNear) {
    for (auto [hero, id] :
         {std::pair(Packaged::Lynx, Packaged::Limpet), std::pair(Packaged::Willow, Packaged::Brambles)}) {
        Duel duel(hero);
        // Far off, so that the mine can lie for 5 s without being set off.
        QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({5, 1, -10.5f});
        Entity ability = duel.Ability(id);
        duel.Use(ability);
        duel.StepSeconds(5);
        Entity mine = duel.All.Get<ConsumableEntitiesData>(ability).Entities[0];
        ASSERT_EQ(duel.All.Get<ConsumableDynamicData>(mine).CurrentState, EConsumableState::Active) << id;
        // A copy, since both heroes are placed by it and the mine may be gone by then.
        glm::vec3 place = duel.Position(mine);
        EXPECT_NEAR(place.y, 0.15f, 0.05f) << "it lies on the ground";

        int hp = duel.Hp(duel.Victim), ownHp = duel.Hp(duel.Attacker);
        // The owner stands half a metre from the mine and the enemy later a whole one. So it is
        // the side that spares the owner, not the distance.
        QuarTransformAspect(duel.All, duel.Attacker).SetWorldPosition(place + glm::vec3(0.5f, 1, 0));
        duel.StepSeconds(1);
        EXPECT_FALSE(duel.All.IsDisabled(mine)) << "its owner may pass";
        QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition(place + glm::vec3(-1, 1, 0));
        duel.StepSeconds(1);
        EXPECT_LT(duel.Hp(duel.Victim), hp - 100) << id;
        EXPECT_EQ(duel.Hp(duel.Attacker), ownHp);
        EXPECT_TRUE(duel.All.IsDisabled(mine));
    }
}

TEST(AbilitiesContent, WeaponsHitWhoeverLiesOrRolls) {
    Engine::Random::Seed(1); // with bad luck a second of scattered shots misses so flat a target
    for (bool rolls : {false, true}) {
        Duel duel(Packaged::Pangolin);
        Entity tumble = duel.Ability(Packaged::Tumble), target = duel.Attacker;
        if (rolls) {
            AbilityUtils::AddUseRequest(duel.All, tumble, true);
            // While he rolls, the shots must hurt the ability's own entity, so the health is read
            // there and not on the hero.
            target = duel.All.Get<ConsumableEntitiesData>(tumble).Entities[0];
        } else {
            BodyStateUtils::TryFall(duel.All, duel.Attacker, 5, true);
        }
        // A fifth of a second for the fall or the roll to begin before the health is noted.
        duel.Step(10);
        int hp = duel.Hp(target);
        duel.DrawWeapon(duel.Victim);
        duel.StepSeconds(1);
        EXPECT_LT(duel.Hp(target), hp - 70) << rolls;
    }
}

TEST(AbilitiesContent, EveryWeaponHurtsAsMuchAsTheHeroesPageSays) {
    const auto& configs = *Assets::Load<CoreConfigPresentationStorage>("Data/Templates");
    // Relies on the ids from Kestrel to Wisp following one another without a gap, each of them a
    // hero.
    for (int hero = Packaged::Kestrel; hero <= Packaged::Wisp; hero++) {
        Duel duel(hero);
        Entity weapon = duel.All.Get<CharacterAbilitiesCollectionData>(duel.Attacker).Abilities[0];
        int id = duel.All.Get<AbilityImmutableData>(weapon).AbilityId;
        float inTheEnd = configs.GetConfig(id)
                             .Find<IMatchAbilityParamProvider>()
                             ->GetValue(*configs.GetConfig(hero).Find<IMatchHeroParamProvider>(), 1)
                             .second;
        // Enough for 650 steps of fire, so that no death interrupts the measurement.
        duel.Hp(duel.Victim) = duel.All.Get<HpData>(duel.Victim).MaxHp = 100000;
        duel.DrawWeapon(duel.Attacker);
        // Makes one step and returns the damage done in it. The victim is put back each time, so
        // that no push changes the range.
        auto fire = [&] {
            QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-16, 1, 10.5f});
            int hp = duel.Hp(duel.Victim);
            duel.Step();
            return hp - duel.Hp(duel.Victim);
        };
        for (int i = 0; i < 150; i++) // until it fires as fast as it can
            fire();
        // The rate is taken between hits, so the first only opens the span. Hits of 100 at steps
        // 10, 20 and 30 count as 200 in 20 steps, which is 50 * 200 / 20 = 500 a second.
        int firstHit = 0, damage = 0; // all after that one
        float perSecond = 0;
        for (int i = 1; i <= 500; i++) {
            int hit = fire();
            if (hit > 0 && firstHit > 0) {
                damage += hit;
                // Updated at hits only, so the idle steps after the last one don't lower the
                // result.
                perSecond = 50.0f * static_cast<float>(damage) / static_cast<float>(i - firstHit);
            }
            // Must follow the block above, or the first hit would count itself and divide by zero.
            // Steps are numbered from 1, so 0 can mean that there was no hit yet.
            if (hit > 0 && firstHit == 0) firstHit = i;
        }
        EXPECT_NEAR(perSecond, inTheEnd, 0.08f * inTheEnd) << hero;
    }
}

TEST(AbilitiesContent, ABloomHealsHerSideOnly) {
    Duel duel(Packaged::Willow, 1);
    // The two stand at the same x and only 2 m apart, so it is their side and not the distance
    // that tells them apart.
    for (Entity hero : {duel.Ally, duel.Victim})
        QuarTransformAspect(duel.All, hero).SetWorldPosition({-14, 1, hero == duel.Ally ? 9 : 11});
    for (Entity hero : duel.Heroes())
        duel.Hp(hero) = 100;
    duel.Use(duel.Ability(Packaged::Bloom));
    // Checked straight after the use with no further step, so the healing may not be spread over
    // time.
    EXPECT_GT(duel.Hp(duel.Attacker), 300);
    EXPECT_GT(duel.Hp(duel.Ally), 300);
    EXPECT_EQ(duel.Hp(duel.Victim), 100);
}

TEST(AbilitiesContent, TalonsKnockAnEnemyDown) {
    Duel duel(Packaged::Kestrel);
    int hp = duel.Hp(duel.Victim);
    duel.Use(duel.Ability(Packaged::Talons));
    duel.StepSeconds(1);
    EXPECT_LT(duel.Hp(duel.Victim), hp - 250);
    // Still down a whole second after the use.
    EXPECT_EQ(duel.All.Get<BodyStateData>(duel.Victim).CurrentState, EBodyState::Ragdoll);
}

TEST(AbilitiesContent, AHammerSwingsTheArmThatHoldsIt) {
    Duel duel(Packaged::Bulwark);
    auto& bones = duel.All.Get<BonesCollectionData>(duel.All.Get<BoneKeeperEntityData>(duel.Attacker).Entity);
    auto& parts = duel.All.Get<RagdollChildEntityData>(duel.All.Get<RagdollEntityData>(duel.Attacker).Entity);
    // Returns the highest speed of any body part within 75 steps. Places are taken relative to the
    // hero, so his own walking doesn't count. A part that moves 0.1 m in a step has a speed of 0.1
    // * 50 = 5 m/s.
    auto getFastest = [&] {
        float fastest = 0;
        std::vector<glm::vec3> last;
        for (int i = 0; i < 75; i++) {
            duel.Step();
            std::vector<glm::vec3> places;
            for (const BodyPartData& part : parts)
                places.push_back(BonesUtils::GetRagdollPose(duel.All, bones, part.BoneId)->Position -
                                 duel.Position(duel.Attacker));
            // `last` is empty in the first step, so comparing starts with the second. Both lists
            // follow the order of `parts`, so k means the same part in each.
            for (std::size_t k = 0; k < last.size(); k++)
                fastest = std::max(fastest, glm::distance(last[k], places[k]) * 50);
            last = places;
        }
        return fastest;
    };
    float atRest = getFastest();
    QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-16, 1, 10.5f});
    duel.DrawWeapon(duel.Attacker);
    float swinging = getFastest();
    // The idle motion sets the scale. The added 1 keeps the limit meaningful if he hardly moves at
    // rest.
    EXPECT_GT(swinging, 3 * atRest + 1);
}

TEST(AbilitiesContent, EachHailstoneFallsByItself) {
    Duel duel(Packaged::Shrike);
    Entity hailstorm = duel.Ability(Packaged::Hailstorm);
    duel.Use(hailstorm);
    auto& stones = duel.All.Get<ConsumableEntitiesData>(hailstorm).Entities;
    // A copy, because the loop erases from it and the ability's own list must stay whole.
    std::vector<Entity> falling(stones.begin(), stones.end());
    int first = 0, last = 0;
    for (int i = 0; i < 250; i++) {
        duel.Step();
        // Drops the stones disabled in this step and skips the steps in which there were none, so
        // `first` and `last` are the steps of the first and the last loss.
        if (std::erase_if(falling, [&](Entity stone) { return duel.All.IsDisabled(stone); }) == 0) continue;
        if (first == 0) first = i;
        last = i;
    }
    EXPECT_TRUE(falling.empty());
    EXPECT_GT(last - first, 5) << "the first doesn't set off the others in the air";
}

TEST(AbilitiesContent, NoBlastDrivesAMineThroughTheWall) {
    Duel duel(Packaged::Willow);
    Entity brambles = duel.Ability(Packaged::Brambles);
    duel.Use(brambles);
    duel.StepSeconds(1.5f);
    Entity mine = duel.All.Get<ConsumableEntitiesData>(brambles).Entities[0];
    // Flings the mine for a tenth of a second and expects it to be stopped near z = 19.7. At 200
    // m/s it would cover 4 m in one step, so testing only where a step ends could miss the wall.
    auto fling = [&](glm::vec3 from, glm::vec3 velocity) {
        QuarTransformAspect(duel.All, mine).SetWorldPosition(from);
        duel.All.Get<PhysicsVelocity>(mine).Linear = velocity;
        duel.Step(5);
        EXPECT_NEAR(duel.Position(mine).z, 19.7f, 0.4f) << from.z;
    };
    fling({-12, 1, 19}, {0, 10, 200});
    // At 17 m/s a step covers 0.34 m. Starts 0.02 m apart over 0.4 m make the mine meet the wall
    // at many different points of a step.
    for (float start = 19; start < 19.4f; start += 0.02f)
        fling({-12, 0.15f, start}, {0, 0, 17}); // nor out below it
}

TEST(AbilitiesContent, EachLevelOfHairTriggerFiresMore) {
    constexpr int hairTrigger = 9111;
    int least = 0; // shots fall on whole steps, which may swallow a small gain
    for (int level = 1; level <= 5; level++) {
        ArenaMatch::Player kestrel(Packaged::Kestrel);
        kestrel.Perks = {{hairTrigger, level}};
        Duel duel(kestrel);
        // `hp` stays a reference into the victim's data, and 50000 is meant to outlast 40 s of
        // fire.
        int& hp = duel.Hp(duel.Victim) = duel.All.Get<HpData>(duel.Victim).MaxHp = 50000;
        QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({-15, 1, 10.5f});
        duel.DrawWeapon(duel.Attacker);
        duel.StepSeconds(40);
        EXPECT_GT(50000 - hp, least) << level;
        // Each level has to beat the one just below it, so a level that adds nothing fails.
        least = 50000 - hp;
    }
}
