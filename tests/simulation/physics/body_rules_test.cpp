// Throws, sticky bodies, softened contacts and the limits of the world.
#include "simulation/basics/gameplay_tags.h"
#include "simulation/physics/contact_rules.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/physics/mover_data.h"
#include "simulation/physics/sticky.h"
#include "simulation/physics/throw_data.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A grenade starts at the origin and flies along z towards a wall whose near face is at 2 - 0.5 =
// 1.5. At speed 10 and 0.02 s per step it arrives after fewer than ten steps, so 20 steps are
// enough to stick.
class Sticky : public testing::Test {
protected:
    PhysicsMatch match{{"StickOnImpactSystem", "JointsCreationSystem", "PhysicsThrowSystem",
                        "PhysicsThrowTimerSystem", "StyckyEntityJointWatchSystem",
                        "DynamicBodyThrowerSystem"}};
    EntityManager& entities = match.Entities;
    Entity wall = match.AddFixed({0, 0, 2}, PhysicsCollider(BoxShape{.Size = {4, 4, 1}}, {1}));

    // StickyData and JointCreationRequestData are present from the start but switched off;
    // sticking switches them on. The grenade sticks to layer 1, the wall's, and itself belongs to
    // layer 2.
    Entity ThrowGrenade() {
        Entity grenade = match.AddBody({}, StickOnImpact{{0xFFFFFFFF, 1}}, StickyData{},
                                       JointCreationRequestData{}, EnabledStateTag{});
        match.Get<PhysicsCollider>(grenade).Filter.BelongsTo = 2;
        entities.SetEnabled<StickyData>(grenade, false);
        entities.SetEnabled<JointCreationRequestData>(grenade, false);
        match.Velocity(grenade) = {0, 0, 10};
        return grenade;
    }
    bool IsStuck(Entity grenade) { return entities.IsEnabled<StickyData>(grenade); }
};

} // namespace

TEST_F(Sticky, GrenadesHoldOnToWallsUntilTheseAreSwitchedOff) {
    Entity grenade = ThrowGrenade();
    // Gravity makes the joint prove itself: in the 2 s of these steps a free grenade would fall
    // about 20 units, while this one loses only a little on its short flight.
    match.Get<PhysicsGravityFactor>(grenade).Value = 1;
    match.Step(100);
    // A plain wall has no switch, and counts as switched on.
    ASSERT_TRUE(IsStuck(grenade));
    EXPECT_EQ(match.Get<StickyData>(grenade).StickedTo, wall);
    EXPECT_GT(match.Position(grenade).y, -0.3f);
    Entity joint = match.Get<StickyData>(grenade).JointEntity;
    EXPECT_TRUE(entities.Has<PhysicsJoint>(joint));
    // One joint only, however many steps the two have touched.
    EXPECT_EQ(entities.Each<With<PhysicsJoint>>().Count(), 1u);

    // With this tag the wall gets a switch, which is then turned off. In the very next step the
    // grenade must come loose and its joint must be destroyed, or it would go on hanging there.
    entities.Add(wall, EnabledStateTag{});
    entities.SetEnabled<EnabledStateTag>(wall, false);
    match.Step();
    EXPECT_FALSE(IsStuck(grenade));
    EXPECT_FALSE(entities.Exists(joint));
    match.Step(50);
    EXPECT_LT(match.Position(grenade).y, -2);
}

// Two reasons not to stick, each tried alone: the wall counts as a character, then it belongs to
// layer 4, which the grenade's filter for layer 1 leaves out.
TEST_F(Sticky, GrenadesDontHoldOnToHeroesNorToWhatTheyAreNotMadeFor) {
    entities.Add(wall, CharacterTag{});
    Entity grenade = ThrowGrenade();
    match.Step(20);
    EXPECT_FALSE(IsStuck(grenade));
    entities.Destroy(grenade);
    entities.Remove<CharacterTag>(wall);
    match.Get<PhysicsCollider>(wall).Filter.BelongsTo = 4;
    grenade = ThrowGrenade();
    match.Step(20);
    EXPECT_FALSE(IsStuck(grenade));
}

TEST_F(Sticky, ABodyThatWasNotPreparedSticksWithAWarning) {
    LogLines log;
    Entity grenade = ThrowGrenade();
    // Removes what ThrowGrenade prepared, so the systems have to add both components themselves.
    // It still sticks with a joint, and the warning appears exactly once.
    entities.Remove<StickyData>(grenade);
    entities.Remove<JointCreationRequestData>(grenade);
    match.Step(20);
    EXPECT_TRUE(IsStuck(grenade));
    EXPECT_TRUE(entities.Has<PhysicsJoint>(match.Get<StickyData>(grenade).JointEntity));
    EXPECT_THAT(log.Take(),
                ElementsAre(fmt::format("Sticker {0} has no initial sticky data. Adding but it may lead to "
                                        "invalid behaviour",
                                        grenade.Index)));
}

TEST_F(Sticky, AThrowFreesTheBodyFirst) {
    Entity grenade = ThrowGrenade();
    match.Step(20);
    // All of this would hinder the throw: ignored events and a mass override that makes the body
    // kinematic. With every option enabled the throw has to clear it away along with the joint.
    entities.Add(grenade, IgnoreCollisionEvents{});
    entities.Add(grenade, IgnoreTriggerEvents{});
    entities.Add(grenade, PhysicsMassOverride{true, true});
    match.Position(grenade) = {0, 0, -5}; // away from the wall, or it would stick again
    Entity joint = match.Get<StickyData>(grenade).JointEntity;
    entities.Add(grenade, PhysicsThrowData{.LinearVelocity = {0, 0, -5},
                                           .Options = PhysicsThrowOptions::AllEnabled()});
    match.Step();
    EXPECT_FALSE(IsStuck(grenade));
    EXPECT_FALSE(entities.Exists(joint));
    EXPECT_FALSE(entities.Has<IgnoreCollisionEvents>(grenade) || entities.Has<IgnoreTriggerEvents>(grenade) ||
                 entities.Has<PhysicsMassOverride>(grenade) || entities.Has<PhysicsThrowData>(grenade));
    match.Step(10);
    // A joint or an override that was left over would have held the body back; freed, it keeps the
    // speed it was thrown with.
    EXPECT_NEAR(match.Velocity(grenade).z, -5, 1e-3);
}

TEST_F(Sticky, ThrowsWaitForTheirTimerAndNeedABodyInPlay) {
    // The timer of 0.1 s is five steps. After the fifth the body is still at rest, and within the
    // next two it is thrown.
    Entity waiting = match.AddBody({0, 20, 0}, PhysicsThrowData{{1, 0, 0}}, PhysicsThrowTimerData{0.1f});
    Entity off = match.AddBody({0, 30, 0}, PhysicsThrowData{{1, 0, 0}}, EnabledStateTag{});
    // The third value of the throw wakes the body. The one named off lacks it, and is otherwise
    // set up the same.
    Entity woken = match.AddBody({0, 40, 0}, PhysicsThrowData{{1, 0, 0}, {}, true}, EnabledStateTag{});
    for (Entity entity : {off, woken}) {
        entities.SetEnabled<EnabledStateTag>(entity, false);
        entities.SetDisabled(entity, true);
    }
    match.Step();
    EXPECT_EQ(match.Velocity(off), glm::vec3(0));
    // A throw at a body out of play is dropped, not kept until it comes back.
    EXPECT_FALSE(entities.Has<PhysicsThrowData>(off));
    EXPECT_EQ(match.Velocity(woken), glm::vec3(1, 0, 0));
    EXPECT_FALSE(entities.IsDisabled(woken));
    match.Step(4);
    EXPECT_EQ(match.Velocity(waiting), glm::vec3(0));
    match.Step(2);
    EXPECT_EQ(match.Velocity(waiting), glm::vec3(1, 0, 0));
}

TEST_F(Sticky, ThrowersThrowTheirBodyAgainAndAgain) {
    Entity ball = match.AddBody({0, 20, 0});
    // Turned by 90 degrees around y, so the thrower's own z points along the world's x: the offset
    // {0, 0, 2} becomes x = 2, at {2, 30, 0}.
    LocalTransform toTheRight{{0, 30, 0}, 1, Math::FromEuler({0, 90, 0})};
    // An interval of 0.02 s means a throw in every step. Of the velocity only the part along z
    // counts: {5, 5, 10} throws with 10 straight ahead, without the two fives.
    entities.Create(toTheRight, LocalToWorld{}, LaunchTimerData{},
                    DynamicBodyThrowerData{ball, {0, 0, 2}, {.LinearVelocity = {5, 5, 10}}, 0.02});
    match.Step(2);
    for (int i = 0; i < 5; i++) {
        match.Step();
        // Placed in the last step, moved on and thrown anew in this one; then placed again.
        EXPECT_NEAR(glm::distance(match.Position(ball), {2, 30, 0}), 0, 1e-3);
        EXPECT_NEAR(glm::distance(match.Velocity(ball), {10, 0, 0}), 0, 1e-3);
    }
}

TEST(ContactRules, ConsumablesFlyThroughWhomTheyIgnore) {
    PhysicsMatch match({"ConsumableCollisionModificationSystem"});
    EntityManager& entities = match.Entities;
    struct Case {
        IgnoreSettings Rule;
        Team OtherTeam;
        bool IsOwner, PassesThrough;
    };
    using enum EEntityRelations;
    using enum EGameplayEntityType;
    // The missile is of Team1 and the hero a Unit. A rule lets it through only if both the
    // relation and the type fit: Owner fails for a hero who isn't the owner, Player fails for a
    // Unit, and a hero of an unknown team is no enemy but matches TeamUnknown alone.
    for (const Case& c : {Case{{Owner, Unit}, Team::Team1, true, true},
                          {{Owner, Unit}, Team::Team1, false, false},
                          {{Owner, Player}, Team::Team1, true, false},
                          {{TeamAlly, Player | Unit}, Team::Team1, false, true},
                          {{TeamAlly, Unit}, Team::Team2, false, false},
                          {{TeamEnemy, Unit}, Team::Team2, false, true},
                          {{TeamEnemy, Unit}, Team::Unknown, false, false},
                          {{TeamUnknown, Unit}, Team::Unknown, false, true}}) {
        // Each case runs a second time with a hero whose tag cancels every exemption, so the
        // missile must then be stopped even where the rule fits.
        for (bool isImmune : {false, true}) {
            Entity hero = match.AddHero({}, c.OtherTeam, EntityTypeData{Unit});
            Entity missile = match.AddBody({0, 0, -2}, ConsumableImmutableData{}, TeamData{Team::Team1},
                                           OwnerCharacterDynamicData{c.IsOwner ? hero : Entity()},
                                           IgnoreCollisionData{{c.Rule}});
            if (isImmune) entities.Add(hero, ConsumableCollisionModificationIgnoreTag{});
            match.Velocity(missile) = {0, 0, 10};
            match.Step(20);
            // Unhindered it covers 10 * 0.4 = 4 units and ends at z = 2; a hero at the origin
            // would stop it well before 1.5.
            EXPECT_EQ(match.Position(missile).z > 1.5f, c.PassesThrough && !isImmune)
                << EnumText(c.Rule.IgnoringType) << " " << EnumText(c.OtherTeam);
            entities.Destroy(hero);
            entities.Destroy(missile);
        }
    }
}

TEST(ContactRules, SoftBodiesTurnAndBounceLess) {
    using enum JacobianModificationOptions;
    PhysicsMatch match({"ContactFlagsSystem", "ContactsSystem"});
    // A ball hits a floating one beside its middle: how fast do they part, and does the second one spin?
    auto hit = [&](std::optional<JacobianModificationData> a, std::optional<JacobianModificationData> b) {
        // The first ball flies 0.4 above the middle of the second, so the blow also makes the
        // second one spin.
        Entity first = match.AddBody({0, 0.4f, -1.5f}), second = match.AddBody({});
        if (a) match.Entities.Add(first, *a);
        if (b) match.Entities.Add(second, *b);
        match.Velocity(first) = {0, 0, 10};
        match.Step(10);
        std::pair result(match.Velocity(second).z, glm::length(match.Get<PhysicsVelocity>(second).Angular));
        // Both must go, or they would get in the way of the next pair, which starts at the same
        // places.
        match.Entities.Destroy(first);
        match.Entities.Destroy(second);
        return result;
    };
    auto [speed, spin] = hit({}, {});
    EXPECT_GT(speed, 2);
    EXPECT_GT(spin, 1);
    // The last value scales how far the contact turns the bodies, and the options apply it to the
    // own and the other body. With 0 the spin vanishes, though only one of the two carries the
    // data.
    JacobianModificationData still{ModifyInertia | ModifyOtherInertia, 1, 1, 0};
    EXPECT_NEAR(hit(still, {}).second, 0, 1e-4);
    EXPECT_NEAR(hit({}, still).first, speed, 1);
    // Exactly equal, because the modification is skipped altogether when both bodies carry it. The
    // experimental option below lifts this.
    EXPECT_EQ(hit(still, still).second, spin); // two of them are left alone
    still.Options = still.Options | Experimental_ApplyOnDoubleModified;
    EXPECT_NEAR(hit(still, still).second, 0, 1e-4);
    // Here only the second value differs from 1, and at 0.02 it takes more than a tenth off the
    // speed.
    JacobianModificationData soft{None, 0.02f, 1, 1};
    EXPECT_LT(hit(soft, {}).first, speed * 0.9f);
}

TEST(Velocities, AFallenHeroHandsThemToItsRagdoll) {
    PhysicsMatch match({"InitialVelocityTransferSystem", "VelocityChangeTransferSystem"});
    Entity hero = match.AddHero({}, Team::Team1, Buffer<VelocityChangeData>());
    // The head answers explosions with a factor of 0.5; the foot has no such material and takes
    // them in full.
    Entity head =
        match.AddBody({0, 5, 0}, Buffer<ImpactReactionMaterialData>{{ImpactSource::Explosion, 1, 1, 0.5f}});
    Entity foot = match.AddBody({0, -5, 0});
    match.Entities.Add(hero, Buffer<VelocityDependentEntity>{{head}, {foot}});
    match.Velocity(hero) = {3, 0, 0};
    match.Velocity(head) = {0, 9, 0};
    auto queue = [&](VelocityChangeData change) {
        match.Get<Buffer<VelocityChangeData>>(hero).push_back(change);
    };
    // This change must be gone by the time the hero falls: the 100 appears in none of the later
    // results.
    queue({.Linear = {100, 0, 0}});
    match.Step();
    EXPECT_EQ(match.Velocity(head), glm::vec3(0, 9, 0)); // a hero on its feet keeps it

    // Queued before the step; the hero's own velocity comes after it, but all are added up.
    queue({.Force = 4,
           .Point = {0, 0, 0},
           .ChangeType = VelocityChangeType::AddExplosionForce,
           .ImpactSource = ImpactSource::Explosion});
    queue({.Point = {0, 4, 0}, .Linear = {0, 0, 1}, .ChangeType = VelocityChangeType::ClosestPoint});
    match.Get<HpData>(hero).Hp = 0;
    match.Step();
    // The explosion pushes away from the origin with 4, halved to 2 by the head's material, and
    // the foot gets -4 in full. The second change goes only to the part nearest to {0, 4, 0}, the
    // head, and adds 1 along z. The head's former 9 does not remain.
    EXPECT_NEAR(glm::distance(match.Velocity(head), {0, 2, 1}), 0, 1e-4);
    EXPECT_NEAR(glm::distance(match.Velocity(foot), {0, -4, 0}), 0, 1e-4);
    EXPECT_THAT(match.Get<Buffer<VelocityChangeData>>(hero), IsEmpty());

    // Alive again, and then made a ragdoll by hand: what hands the changes over from here on is
    // the body state, not a death.
    match.Get<HpData>(hero).Hp = 1;
    match.Step();
    match.Get<BodyStateData>(hero).CurrentState = EBodyState::Ragdoll;
    using enum VelocityChangeType;
    // Velocities and impulses arrive as they are, forces and accelerations are multiplied by the
    // step: 2 * 0.02 = 0.04. The results don't add up from case to case, because each handover
    // replaces the foot's linear velocity.
    for (auto [type, expected] : {std::pair(AddVelocity, glm::vec3(2, 0, 0)),
                                  {AddLinearImpulse, {2, 0, 0}},
                                  {AddImpulse, {2, 0, 0}},
                                  {AddForce, {0.04f, 0, 0}},
                                  {AddLinearForce, {0.04f, 0, 0}},
                                  {SetLinear, {2, 0, 0}},
                                  {SetAngular, {0, 0, 0}},
                                  {AddLinearAcceleration, {0.04f, 0, 0}},
                                  {SetVelocity, {2, 0, 0}}}) {
        queue({.Linear = {2, 0, 0}, .Angular = {0, 1, 0}, .ChangeType = type});
        // The spin is not replaced by every type, so without this a turn from one case would show
        // up in the next.
        match.Get<PhysicsVelocity>(foot).Angular = {};
        match.Step();
        EXPECT_NEAR(glm::distance(match.Velocity(foot), expected), 0, 1e-4) << static_cast<int>(type);
        bool turns = type == AddVelocity || type == SetAngular || type == SetVelocity;
        // The spin of these two is left unchecked; the other types must either set it to 1 or
        // leave it at 0.
        if (type != AddImpulse && type != AddForce) {
            EXPECT_EQ(match.Get<PhysicsVelocity>(foot).Angular.y, turns ? 1 : 0) << static_cast<int>(type);
        }
    }
}

TEST(Velocities, HaveTheirLimits) {
    LogLines log;
    PhysicsMatch match({"VelocityLimitSystem", "MoveSystem"});
    // At most 20 in a straight line and 5 in turning. A speed of 30 is cut to 20, while a spin of
    // 4 is within its limit and stays.
    Entity fast = match.AddBody({}, VelocityLimitData{20, 5});
    match.Get<PhysicsVelocity>(fast) = {{30, 0, 0}, {0, 4, 0}};
    Entity high = match.AddBody({0, 51, 0}), low = match.AddBody({0, 40, 0});
    match.Velocity(high) = match.Velocity(low) = {7, 10, 0};
    Entity mover = match.Entities.Create(LocalTransform{}, LocalToWorld{}, SpeedData{2}, MoveData{1, -2});
    match.Step(2);
    EXPECT_NEAR(match.Velocity(fast).x, 20, 1e-4);
    EXPECT_NEAR(match.Get<PhysicsVelocity>(fast).Angular.y, 4, 1e-4);
    // Above the height of 50 each step leaves 0.85 of the upward speed: 10 * 0.85 * 0.85 = 7.225.
    // The horizontal speed is not touched, nor is the body at 40.
    EXPECT_NEAR(match.Velocity(high).y, 7.225f, 1e-4);
    EXPECT_NEAR(match.Velocity(high).x, 7, 1e-4);
    EXPECT_NEAR(match.Velocity(low).y, 10, 1e-4);
    // Speed 2 times {1, -2} over two steps of 0.02 s, with the second component of the movement
    // going along z: {0.08, 0, -0.16}.
    EXPECT_NEAR(glm::distance(match.Position(mover), {0.08f, 0, -0.16f}), 0, 1e-5);
    EXPECT_THAT(log.Take(), IsEmpty());

    PhysicsMatch endless({"VelocityLimitSystem"});
    // Removes the level before the first step, so no bounds are found. Two steps run, but the
    // message may come only once.
    endless.Entities.Destroy(endless.Level);
    endless.Step(2);
    EXPECT_THAT(log.Take(), ElementsAre("World bounds not found! Using hardcoded max height: 50"));
}

TEST(WorldBounds, WhoeverLeavesTheWorldDies) {
    LogLines log;
    PhysicsMatch match({"WorldBoundsSystem"});
    match.Step(); // the bounds are those of the start
    Entity hero = match.AddHero({0, -101, 0}, Team::Team1), crate = match.AddBody({101, 0, 0});
    // Exactly on the limit of 100 on all three axes, which still counts as inside.
    Entity inside = match.AddBody({100, -100, 100});
    // Ragdolls are hurt in their hero's place.
    Entity limb = match.WithHealth(match.AddBody({0, 0, -200}));
    // Its damage goes to the hero completely. He is outside as well, which is why he takes two
    // hits and the limb's own place in the list stays with him.
    match.Get<HpData>(limb).DependentEntity = {HpDependencyType::RetargetCompletely, hero};
    match.Velocity(crate) = {1, 0, 0};
    match.Step();
    EXPECT_THAT(match.Hits(hero), ElementsAre(INT_MAX, INT_MAX));
    // The two hits of INT_MAX add up to more than an int can hold, so the total must be counted in
    // a wider type.
    EXPECT_GT(HpDataUtils::GetTotalDamage(match.Entities, match.Get<HpData>(hero), hero), INT_MAX);
    EXPECT_EQ(match.Velocity(crate), glm::vec3(0));
    // Whoever left is also put back into the world, hero or not; the crate, which has no health to
    // lose, is only moved and stopped.
    for (Entity outside : {hero, crate, limb})
        EXPECT_EQ(match.Position(outside), glm::vec3(0, 10, 0));
    EXPECT_EQ(match.Position(inside), glm::vec3(100, -100, 100));
    auto& hit = HpDataUtils::GetDamageBuffer(match.Entities, match.Get<HpData>(hero))[0].Data;
    EXPECT_EQ(std::string_view(match.Entities.Name(hit.DamageDealerEntity)), "World Bounds");
    EXPECT_EQ(log.Take().size(), 3u);
}
