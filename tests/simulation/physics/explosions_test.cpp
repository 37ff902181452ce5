/*
 * Tests explosions from the first request to the damage, healing, push and knockdown they cause,
 * with consumables, mines and barrels among the things that explode. An explosion is usually an
 * entity of its own, linked both ways with its source, while a barrel carries the explosion data
 * itself. TryActivate only notes a request, and the next step carries it out. A consumable set off
 * by fuse, impact, detector or another blast first reaches the state None; its damage lands one
 * step later. The owner's team sorts the targets, so it must be set before the blast.
 */
#include "simulation/abilities/consumables.h"
#include "simulation/hazards/explosions.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/physics/throw_data.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using enum EEntityRelations;

namespace {

const ExplosionParams Strong{.Force = 5, .Radius = 4, .DamageValue = Damage(30)};

class Explosions : public testing::Test {
protected:
    PhysicsMatch match{{"ExplosionBarrelSystem", "ExplosionSystem", "ExplosionTimerSystem",
                        "DetectionTriggerSystem", "ExplosionTriggerSystem", "ExplodeOnImpactSystem",
                        "ExplodableConsumableTriggerSystem", "ExplodableConsumableBackupExplosionSystem",
                        "ExplosionTriggerDisableSystem", "DetectionTriggerCleanupSystem",
                        "ExplodableTriggerRequestCleanupSystem"}};
    EntityManager& entities = match.Entities;

    // The two link components let an explosion find its source, and through it owner and ability,
    // and let a consumable find its explosion. A null source gets neither, which leaves an
    // explosion that belongs to nobody.
    Entity AddExplosion(Entity source, EEntityRelations rules, const ExplosionParams& params = Strong) {
        Entity explosion =
            entities.Create(LocalTransform{}, LocalToWorld{}, ExplosionImmutableData{},
                            ExplosionDynamicData{{}, params}, ExplosionActivationData{},
                            ExplosionTargetSelectionImmutableData{{rules}}, ExplosionNetworkTrigger{});
        // Starts disabled, so finding it enabled later proves that the explosion took place.
        entities.SetEnabled<ExplosionNetworkTrigger>(explosion, false);
        if (source) {
            entities.Add(explosion, ExplosionSourceEntityData{source});
            entities.Add(source, ExplosionEntityData{explosion});
        }
        return explosion;
    }
    /// In play, with an explosion that hits enemies.
    template<class... Ts>
    Entity AddConsumable(glm::vec3 position, Entity owner, Ts... components) {
        Entity consumable =
            match.AddBody(position, ConsumableImmutableData{},
                          ConsumableDynamicData{EConsumableState::Active}, Buffer<ConsumableStateTrigger>(),
                          EnabledStateTag{}, OwnerCharacterImmutableData{owner}, std::move(components)...);
        AddExplosion(consumable, TeamEnemy);
        return consumable;
    }
    void Blast(Entity explosion, glm::vec3 position = {}) {
        // A failed ASSERT leaves only this helper, so the calling test goes on without the step.
        ASSERT_TRUE(ExplosionUtils::TryActivate(entities, explosion, position));
        match.Step();
    }
    EConsumableState State(Entity consumable) {
        return match.Get<ConsumableDynamicData>(consumable).CurrentState;
    }
    /// How many steps pass until the consumable has exploded.
    int StepsUntilGone(Entity consumable) {
        int steps = 0;
        // None is the state of a used-up consumable. The limit keeps a test from hanging: one that
        // never explodes returns 100, which breaks the callers' upper bounds.
        while (State(consumable) != EConsumableState::None && steps < 100) {
            match.Step();
            steps++;
        }
        return steps;
    }
};

} // namespace

TEST_F(Explosions, HitWhomTheirRulesName) {
    struct Case {
        EEntityRelations Rules;
        Team OwnerTeam;
        bool Owner, Ally, Enemy, Nobodys;
    };
    Entity owner = match.AddHero({0, 0, 1}, Team::Team1), ally = match.AddHero({2, 0, 0}, Team::Team1);
    Entity enemy = match.AddHero({-2, 0, 0}, Team::Team2);
    Entity crate = match.WithHealth(match.AddBody({0, 0, -2}));
    Entity source = entities.Create(LocalTransform{}, LocalToWorld{}, OwnerCharacterImmutableData{owner});
    // Owner alone hits nobody while the owner has a team, yet joined with TeamAlly it reaches him
    // too. Bodies without a team are hit under TeamEnemy as well. Once the owner has no team,
    // everybody else is hit and the Owner flag decides only about himself.
    for (const Case& c : {Case{TeamEnemy, Team::Team1, false, false, true, true},
                          {TeamAlly, Team::Team1, false, true, false, false},
                          {Owner, Team::Team1, false, false, false, false},
                          {Owner | TeamAlly, Team::Team1, true, true, false, false},
                          {TeamUnknown, Team::Team1, false, false, false, true},
                          {None, Team::Unknown, false, true, true, true},
                          {Owner, Team::Unknown, true, true, true, true}}) {
        // Healing serves as the marker: the 7 lands in a buffer of its own, which isHit reads and
        // then clears, so that no case sees the hit of the one before.
        ExplosionParams healing{.IsHealing = true, .Radius = 4, .DamageValue = Damage(7)};
        Entity explosion = AddExplosion(source, c.Rules, healing);
        match.Get<TeamData>(owner).Team = c.OwnerTeam;
        Blast(explosion);
        auto isHit = [&](Entity target) {
            auto& healed = HpDataUtils::GetHealingBuffer(entities, match.Get<HpData>(target));
            int value = healed.empty() ? 0 : healed[0].Data.Value;
            healed.clear();
            return value == 7;
        };
        std::string rules = EnumText(c.Rules);
        EXPECT_EQ(isHit(owner), c.Owner) << rules;
        EXPECT_EQ(isHit(ally), c.Ally) << rules;
        EXPECT_EQ(isHit(enemy), c.Enemy) << rules;
        EXPECT_EQ(isHit(crate), c.Nobodys) << rules;
        entities.Destroy(explosion);
    }
}

TEST_F(Explosions, HurtABodyOnceAndPushAllParts) {
    Entity explosion = AddExplosion({}, TeamEnemy);
    Entity root = match.WithHealth(match.AddBody({1, 0, 0})),
           arm = match.WithHealth(match.AddBody({0, 0, 1}));
    entities.Add(root, RagdollPartData{root, {}});
    // Both parts name the same root, which makes them one ragdoll: the damage goes to the root
    // once, while the arm is still pushed on its own.
    entities.Add(arm, RagdollPartData{root, root});
    Entity dumbbell = match.WithHealth(match.AddBody({0, 2, 0}));
    auto& collider = match.Get<PhysicsCollider>(dumbbell);
    // With two collider parts the blast can find this body twice. It must still take 30 rather
    // than 60 and gain a speed of 5 rather than 10.
    collider.Parts.push_back(collider.Parts[0]);
    Entity spared = match.WithHealth(match.AddBody({0, -2, 0}));
    match.Get<ExplosionDynamicData>(explosion).IgnoredEntities.Add(spared);
    Entity far = match.WithHealth(match.AddBody({0, 0, 5}));
    Blast(explosion);
    EXPECT_THAT(match.Hits(root), ElementsAre(30));
    EXPECT_THAT(match.Hits(arm), IsEmpty());
    EXPECT_THAT(match.Hits(dumbbell), ElementsAre(30));
    EXPECT_NEAR(match.Velocity(dumbbell).y, 5, 1e-4);
    EXPECT_NEAR(match.Velocity(arm).z, 5, 1e-4);
    for (Entity untouched : {spared, far}) {
        EXPECT_THAT(match.Hits(untouched), IsEmpty());
        EXPECT_EQ(match.Velocity(untouched), glm::vec3(0));
    }
    // The body in whose middle it explodes is hurt, but there is no way to push it.
    match.Position(far) = {0, 0, 20};
    Blast(explosion, {0, 0, 20});
    EXPECT_THAT(match.Hits(far), ElementsAre(30));
    EXPECT_EQ(match.Velocity(far), glm::vec3(0));
}

TEST_F(Explosions, FadeWithTheDistanceWhereTheLevelSaysSo) {
    Entity explosion = AddExplosion({}, TeamEnemy);
    SampledAnimationCurve falling(Curve{{{0, 1, -1, -1}, {1, 0, -1, -1}}});
    entities.Add(explosion, DamageScaleWithDistanceData{falling});
    entities.Add(explosion, ForceScaleWithDistanceData{falling});
    // Distance is measured to the surface: 2 of the radius 4, where the curve gives 0.5. That
    // makes 30 * 0.5 = 15 damage and 5 * 0.5 = 2.5 force.
    Entity crate = match.WithHealth(match.AddBody({2.5f, 0, 0}));
    // A body with this buffer has the push queued in it as well as added to its velocity.
    entities.Add(crate, Buffer<VelocityChangeData>());
    Blast(explosion);
    EXPECT_THAT(match.Hits(crate), ElementsAre(15)); // its surface lies half way
    EXPECT_NEAR(match.Velocity(crate).x, 2.5f, 1e-4);
    auto& queued = match.Get<Buffer<VelocityChangeData>>(crate);
    ASSERT_EQ(queued.size(), 1u);
    EXPECT_NEAR(queued[0].Force, 2.5f, 1e-4);
    EXPECT_EQ(queued[0].ChangeType, VelocityChangeType::AddExplosionForce);
}

TEST_F(Explosions, ThrowHeroesOffTheirFeetOnlyByForce) {
    Entity owner = match.AddHero({0, 0, 50}, Team::Team1), enemy = match.AddHero({2, 0, 0}, Team::Team2);
    Entity ability =
        entities.Create(AbilityImmutableData{.AbilityExecutionParams = {.ExecuteOnExplosion = true}});
    Entity source = entities.Create(LocalTransform{}, LocalToWorld{}, OwnerCharacterImmutableData{owner},
                                    MasterEntityData{ability});
    ExplosionParams params = Strong;
    // Without force the blast still hurts and still runs the source's ability, but it neither
    // blocks the enemy's movement nor credits the owner, although both times below are set.
    params.Force = 0;
    params.CharacterUngroundTime = 1;
    params.CharacterControlsLossTime = 2;
    Entity explosion = AddExplosion(source, TeamEnemy, params);
    Blast(explosion);
    EXPECT_THAT(match.Hits(enemy), ElementsAre(30));
    EXPECT_EQ(match.Get<MovementBlockData>(enemy).Timer, 0);
    EXPECT_FALSE(match.Get<AffectionData>(enemy).Affector);
    EXPECT_EQ(match.Get<BodyStateData>(enemy).TargetState, EBodyState::Default);
    EXPECT_EQ(match.Get<Buffer<AbilityExecutionData>>(enemy).at(0).AbilityEntity, ability);

    // Even a force of 1 brings in the rest: 1 of ungrounding, 2 of lost control, and credit for
    // owner and ability. The ragdoll time of 3 comes from KnockdownSourceData.
    match.Get<ExplosionDynamicData>(explosion).Params.Force = 1;
    entities.Add(explosion, KnockdownSourceData{3});
    Blast(explosion);
    EXPECT_EQ(match.Get<CharacterMovementDynamicData>(enemy).UngroundedByForceTimer, 1);
    EXPECT_EQ(match.Get<MovementBlockData>(enemy).Timer, 2);
    EXPECT_EQ(match.Get<AffectionData>(enemy).Affector, owner);
    EXPECT_EQ(match.Get<AffectionData>(enemy).AffectorAbility, ability);
    EXPECT_EQ(match.Get<BodyStateData>(enemy).TargetState, EBodyState::Ragdoll);
    EXPECT_EQ(match.Get<BodyStateData>(enemy).AutomaticSwitchSettings.Timer, 3);
}

TEST_F(Explosions, AForcedOwnerCountsAlsoWhenItIsNobody) {
    Entity owner = match.AddHero({1, 0, 0}, Team::Team1);
    Entity source = entities.Create(LocalTransform{}, LocalToWorld{}, OwnerCharacterImmutableData{owner});
    Entity explosion = AddExplosion(source, TeamEnemy);
    // The empty forced owner replaces the one from the source. TeamEnemy would otherwise spare
    // this hero, but for an explosion of nobody he is a target like any other.
    entities.Add(explosion, ForceExplosionOwner{});
    Blast(explosion);
    EXPECT_THAT(match.Hits(owner), ElementsAre(30));
}

TEST_F(Explosions, HappenOnceAndNeverLate) {
    Entity source = match.AddBody({0, 0, 9}, ExplosionTimerDynamicData{true, 5},
                                  PostExplosionImmutableData{PostExplosionBehaviour::Cluster},
                                  PostExplosionClusterActiveData{});
    entities.SetEnabled<PostExplosionClusterActiveData>(source, false);
    Entity explosion = AddExplosion(source, TeamEnemy);
    Entity crate = match.WithHealth(match.AddBody({20, 0, 0}));

    // Switched off when it was set off: nothing is left of that when it comes back.
    entities.SetDisabled(explosion, true);
    Blast(explosion, {20, 0, 0});
    entities.SetDisabled(explosion, false);
    match.Step();
    EXPECT_THAT(match.Hits(crate), IsEmpty());
    EXPECT_FALSE(entities.IsEnabled<ExplosionNetworkTrigger>(explosion));

    // Two requests before one step make one explosion, at the position given last: the crate takes
    // 30, not 60. The extra step afterwards shows that it does not repeat.
    EXPECT_TRUE(ExplosionUtils::TryActivate(entities, explosion));
    Blast(explosion, {21, 0, 0});
    match.Step();
    EXPECT_THAT(match.Hits(crate), ElementsAre(30));
    EXPECT_TRUE(entities.IsEnabled<ExplosionNetworkTrigger>(explosion));
    EXPECT_EQ(match.Get<ExplosionNetworkTrigger>(explosion).Position, glm::vec3(21, 0, 0));
    EXPECT_EQ(match.Position(explosion), glm::vec3(21, 0, 0));
    EXPECT_FALSE(entities.IsEnabled<ExplosionTimerDynamicData>(source));
    EXPECT_TRUE(entities.IsEnabled<PostExplosionClusterActiveData>(source));
    // The cluster gets the place of the source, not that of the blast at x = 21.
    EXPECT_EQ(match.Get<PostExplosionClusterActiveData>(source).Position, glm::vec3(0, 0, 9));
    EXPECT_FALSE(ExplosionUtils::TryActivate(entities, crate));
}

TEST_F(Explosions, FusesOfMissiles) {
    Entity missile = AddConsumable({}, {}, ExplosionTimerDynamicData{true, 0.05f});
    // The delay holds this one back, so its request can still be looked at once the fuse has burnt
    // down.
    Entity delayed = AddConsumable({50, 0, 0}, {}, ExplosionTimerDynamicData{true, 0.05f},
                                   ExplosionDelayImmutableData{0.05f});
    Entity waiting = AddConsumable({0, 50, 0}, {}, ExplosionTimerDynamicData{true, 0.05f});
    // While waiting for activation the fuse does not burn: it keeps its 0.05 through all 25 steps
    // of this test.
    match.Get<ConsumableDynamicData>(waiting).CurrentState = EConsumableState::WaitingForActivation;
    Entity victim = match.WithHealth(match.AddBody({2, 0, 0}));
    // Three steps for the fuse; the request is answered in the fourth, and the explosion follows.
    match.Step(3);
    EXPECT_EQ(State(missile), EConsumableState::Active);
    EXPECT_EQ(match.Get<ExplodableTriggerRequest>(delayed).Source,
              EExplodableTriggerRequestSource::AutoExplosionTimer);
    match.Step();
    EXPECT_EQ(State(missile), EConsumableState::None);
    EXPECT_EQ(match.Get<Buffer<ConsumableStateTrigger>>(missile).at(0).Value, EConsumableTrigger::Destroy);
    // The missile is switched off before the damage arrives; the explosion, being a separate
    // entity, still goes off in the next step.
    EXPECT_TRUE(entities.IsDisabled(missile));
    EXPECT_THAT(match.Hits(victim), IsEmpty());
    match.Step();
    EXPECT_THAT(match.Hits(victim), ElementsAre(30));
    match.Step(20);
    EXPECT_EQ(match.Get<ExplosionTimerDynamicData>(waiting).Value, 0.05f);
}

TEST_F(Explosions, ConsumablesExplodeOnImpactAndSetOffOthers) {
    Entity owner = match.AddHero({0, 0, 60}, Team::Team1);
    Entity rocket = AddConsumable({-3, 0, 0}, owner, ExplodeOnImpact{});
    match.AddFixed({0, 0, 0}, PhysicsCollider(BoxShape{}));
    match.Velocity(rocket) = {20, 0, 0};
    Entity next = AddConsumable({-3, 0, 0.5f}, owner);
    // Without a collision response the rocket cannot knock its neighbours away, which leaves its
    // blast to set them off. Both lie equally far from its path, so the ignore tag accounts for
    // the different outcome.
    match.Get<PhysicsCollider>(next).Parts[0].Material.Response = CollisionResponse::None;
    Entity shy = AddConsumable({-3, 0, -0.5f}, owner, ActivationFromExplosionIgnoreTag{});
    match.Get<PhysicsCollider>(shy).Parts[0].Material.Response = CollisionResponse::None;
    EXPECT_LT(StepsUntilGone(rocket), 12);
    EXPECT_LT(StepsUntilGone(next), 4);
    match.Step(5);
    EXPECT_EQ(State(shy), EConsumableState::Active);
}

TEST_F(Explosions, MinesExplodeUnderTheFeetOfTheirEnemies) {
    Entity owner = match.AddHero({0, 0, 30}, Team::Team1);
    auto addMine = [&](glm::vec3 position) {
        Entity mine = AddConsumable(position, owner, ExplodableMineImmutableData{},
                                    ExplosionDelayImmutableData{0.1f}, ExplosionTimerDynamicData{true, 60},
                                    OwnerCharacterDynamicData{owner}, TeamData{Team::Team1});
        // The sensor only raises trigger events and does not push heroes away. Detector and mine
        // refer to each other: a stimulus at the detector triggers the mine, and switching off the
        // mine switches off the detector.
        PhysicsCollider sensor(SphereShape{.Radius = 2}, {},
                               {.Response = CollisionResponse::RaiseTriggerEvents});
        Entity detector = match.AddFixed(position, sensor);
        entities.Add(detector, DetectionTriggerData{2});
        entities.Add(detector, TargetingRulesData{TeamEnemy});
        entities.Add(detector, Buffer<DetectionTriggerStimulus>());
        entities.Add(detector, DetectionTriggerActivationRequest{});
        entities.SetEnabled<DetectionTriggerActivationRequest>(detector, false);
        entities.Add(detector, ExplosionTriggerTag{});
        entities.Add(detector, MasterEntityData{mine});
        entities.Add(detector, TeamData{Team::Team1});
        entities.Add(detector, EnabledStateTag{});
        entities.Add(mine, DetectorEntityData{detector});
        return mine;
    };
    Entity mine = addMine({});
    Entity detector = match.Get<DetectorEntityData>(mine).Entity;
    Entity ally = match.AddHero({0, 1, 0}, Team::Team1), corpse = match.AddHero({1, 0, 0}, Team::Team2);
    // Ally, corpse and owner all stand within the radius of 2, so ten quiet steps show that team
    // and health are checked, not just presence.
    match.Get<HpData>(corpse).Hp = 0;
    match.Position(owner) = {-1, 0, 0};
    match.Step(10);
    EXPECT_EQ(State(mine), EConsumableState::Active);
    EXPECT_TRUE(entities.IsEnabled<EnabledStateTag>(detector));

    Entity enemy = match.AddHero({0, 0, 1.5f}, Team::Team2);
    // Once triggered, the mine goes off after its delay of 0.1 instead of the 60 on its fuse,
    // hence the 3 to 5 steps below. The detector is off by then, so the enemy, who stays inside,
    // causes a single Trigger.
    match.Step(2);
    EXPECT_EQ(State(mine), EConsumableState::ActiveAndTriggered);
    EXPECT_FALSE(entities.IsEnabled<EnabledStateTag>(detector));
    EXPECT_THAT(match.Hits(enemy), IsEmpty());
    int steps = StepsUntilGone(mine);
    EXPECT_GE(steps, 3);
    EXPECT_LE(steps, 5);
    match.Step();
    EXPECT_THAT(match.Hits(enemy), ElementsAre(30));
    EXPECT_THAT(match.Hits(ally), IsEmpty());
    std::vector<EConsumableTrigger> told;
    for (auto& trigger : match.Get<Buffer<ConsumableStateTrigger>>(mine))
        told.push_back(trigger.Value);
    EXPECT_THAT(told, ElementsAre(EConsumableTrigger::Trigger, EConsumableTrigger::Destroy));

    // A mine without a fuse that runs explodes at the first request; one out of play detects nothing.
    Entity bare = addMine({0, 0, 60});
    // With the timer disabled the delay of 0.1 does not apply either, so one step is enough.
    entities.SetEnabled<ExplosionTimerDynamicData>(bare, false);
    entities.Add(bare, ExplodableTriggerRequest{EExplodableTriggerRequestSource::Explosion});
    match.Step();
    EXPECT_EQ(State(bare), EConsumableState::None);
    Entity unused = addMine({0, 0, 90});
    entities.SetEnabled<EnabledStateTag>(unused, false);
    match.Step();
    EXPECT_FALSE(entities.IsEnabled<EnabledStateTag>(match.Get<DetectorEntityData>(unused).Entity));
}

TEST_F(Explosions, AConsumableWithoutAnExplosionIsUsedUpAllTheSame) {
    LogLines log;
    Entity dud = AddConsumable({}, {});
    // Takes away what TryActivate needs. The failure is logged once, but the consumable must still
    // reach None, or it would stay in play.
    entities.Remove<ExplosionActivationData>(match.Get<ExplosionEntityData>(dud).Entity);
    entities.Add(dud, ExplodableTriggerRequest{});
    match.Step();
    EXPECT_EQ(State(dud), EConsumableState::None);
    ASSERT_EQ(log.Texts.size(), 1u);
    EXPECT_TRUE(log.Texts[0].starts_with("Failed to activate explosion of "));
}

TEST_F(Explosions, BarrelsExplodeInTheNameOfWhoeverPushedThem) {
    Entity pusher = match.AddHero({0, 0, 50}, Team::Team1), victim = match.AddHero({2, 0, 0}, Team::Team2);
    Entity ally = match.AddHero({-2, 0, 0}, Team::Team1);
    // The barrel is its own explosion and has no source entity; its owner is whoever stands in
    // AffectionData. That is why the pusher's ally is spared and the log entry names the pusher.
    Entity barrel = match.AddBody(
        {}, ExplosionBarrelImmutableData{.Delay = 0.1f, .VelocityThreshold = 2, .ResetTime = 0.2f},
        ExplosionBarrelDynamicData{.ResetTime = 0.1}, ExplosionActivationData{}, ExplosionImmutableData{},
        ExplosionDynamicData{{}, Strong}, ExplosionTargetSelectionImmutableData{{TeamEnemy}},
        ForceExplosionOwner{}, AffectionData{.Affector = pusher});
    auto& state = match.Get<ExplosionBarrelDynamicData>(barrel);
    auto push = [&] { match.Velocity(barrel) = {0, 0, 3}; };
    push();
    // A push while the barrel is unarmed sets its wait from the initial 0.1 to the full 0.2, so it
    // is still unarmed ten steps in.
    match.Step();
    EXPECT_FALSE(state.NeedToExplode); // not armed yet, and the push has begun the wait anew
    match.Velocity(barrel) = {};
    match.Step(9);
    EXPECT_FALSE(state.CanExplode);
    match.Step(3);
    EXPECT_TRUE(state.CanExplode);
    EXPECT_FALSE(match.Get<AffectionData>(barrel).Affector);

    // The credit is gone by the time the barrel is armed, so a push from before is not blamed for
    // a later explosion. The pusher has to be entered anew.
    match.Get<AffectionData>(barrel).Affector = pusher;
    push();
    match.Step();
    EXPECT_TRUE(state.NeedToExplode);
    // The speed of 3 exceeds the threshold of 2 and starts the delay of 0.1: nothing after four
    // more steps, the blast within the next two.
    match.Step(4);
    EXPECT_THAT(match.Hits(victim), IsEmpty());
    match.Step(2);
    EXPECT_THAT(match.Hits(victim), ElementsAre(30));
    EXPECT_THAT(match.Hits(ally), IsEmpty());
    EXPECT_FALSE(state.NeedToExplode);
    auto& log = match.Get<Buffer<MatchLogInfoData>>(match.Level);
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].LogType, MatchLogType::UseModifier);
    EXPECT_EQ(log[0].Owner, pusher);
}

TEST(Consumables, AreHandedOutInTurn) {
    EntityManager entities;
    ConsumableEntitiesData pool;
    // An empty pool yields a null entity instead of reading past the end.
    EXPECT_FALSE(ConsumableUtils::GetNextFreeConsumable(pool));
    std::vector<Entity> all = {entities.Create(), entities.Create(), entities.Create()};
    for (Entity entity : all)
        pool.Entities.Add(entity);
    // Peeking does not move on, taking does. Four turns through three entities wrap round to the
    // first, which leaves the index at 4 mod 3 = 1. The first is handed out again though nobody
    // gave it back.
    for (int i : {0, 1, 2, 0}) {
        EXPECT_EQ(ConsumableUtils::PeekNextFreeConsumable(pool), all[i]);
        EXPECT_EQ(ConsumableUtils::GetNextFreeConsumable(pool), all[i]);
    }
    EXPECT_EQ(pool.FreeConsumableIndex, 1);
}

TEST(Explosives, TellInTheLogWhatTheyAre) {
    ExplosionDynamicData explosion{{}, {.IsHealing = true, .Damage = 7, .Force = 1.5f, .Radius = 2}};
    EXPECT_EQ(explosion.ToString(),
              "IgnoredEntities: 0, Params: IsHealing: True, Heal Amount: 7, Force: 1.5, Radius: 2");
    PhysicsThrowData data{.EnableEntityBeforeThrow = true, .Options = {.ClearStickyData = true}};
    // The printed names are not those of the fields: EnableEntityBeforeThrow appears as
    // EnableEntityBeforeLaunch and ClearStickyData as ClearStickData.
    EXPECT_TRUE(data.ToString().ends_with(
        "\n EnableEntityBeforeLaunch: True\n Options: ClearCollisionEventsIgnoranceTag: False; "
        "ClearTriggerEventsIgnoranceTag: False; ClearMassOverride: False; ClearStickData: True"));
}
