/*
 * Calls the physics helpers directly on components made by hand and compares the results with
 * numbers that can be worked out on paper. No world is stepped, so nothing but the helper under
 * test changes the data. Helpers that write through a CommandBuffer are checked after Play, when
 * the recorded changes reach the entities. Where a helper reports bad input, a LogLines object
 * collects the lines; it is created before the calls, and Take is compared with the exact texts.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/physics/joint.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/math_utils.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/physics/joint_utils.h"
#include "simulation/physics/physics_authoring_utils.h"
#include "simulation/physics/velocity_change.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

// One tolerance of a millimetre holds for the whole vector, not for each axis, and a failure
// prints both vectors.
void ExpectNear(const glm::vec3& actual, const glm::vec3& expected) {
    EXPECT_NEAR(glm::distance(actual, expected), 0, 1e-3)
        << actual.x << " " << actual.y << " " << actual.z << " for " << expected.x << " " << expected.y << " "
        << expected.z;
}

} // namespace

TEST(Forces, AnImpulseBesideTheCentreTurnsTheBodyInItsOwnAxes) {
    // The centre of mass lies at (5, 1, 0) in the world, since the turn about y leaves (0, 1, 0)
    // as it is. An impulse at (5, 2, 0) therefore has an arm of (0, 1, 0).
    PhysicsMass mass{.CenterOfMass = {0, 1, 0}, .InverseMass = 0.5f, .InverseInertia = {1, 2, 4}};
    // Facing +x, the body's own z axis is the world's x axis.
    LocalTransform pose{{5, 0, 0}, 1, Math::FromEuler({0, 90, 0})};
    PhysicsVelocity velocity;
    PhysicsForceUtils::AddImpulse(velocity, mass, pose, {0, 0, 3}, {5, 2, 0});
    // Half the impulse of 3, by the inverse mass of 0.5; where it strikes makes no difference to
    // the linear part.
    ExpectNear(velocity.Linear, {0, 0, 1.5f});
    // The world's x is the body's z, so the third inverse inertia applies: 3 * 4 = 12.
    ExpectNear(velocity.Angular, {0, 0, 12}); // (0, 1, 0) x (0, 0, 3) is 3 about the world's x
    velocity = {};
    // Aimed at the centre of mass itself, the impulse has no arm and turns nothing.
    PhysicsForceUtils::AddImpulse(velocity, mass, pose, {0, 0, 3}, {5, 1, 0});
    ExpectNear(velocity.Angular, {0, 0, 0});
}

TEST(Forces, ExplosionsPushWhatTheyReach) {
    PhysicsMass mass{.InverseMass = 1, .InverseInertia = {0, 0, 0}};
    PhysicsCollider ball(SphereShape{{0, 0, 0}, 1});
    auto push = [&](float distance, PhysicsForceUtils::ExplosionPush explosion,
                    const PhysicsCollider& collider) {
        PhysicsVelocity velocity;
        PhysicsForceUtils::AddExplosionForce(velocity, mass, collider, {{distance, 0, 0}}, explosion);
        return velocity.Linear;
    };
    ExpectNear(push(2, {.Force = 8}, ball), {8, 0, 0});
    // Without a radius the force does not fade with distance.
    ExpectNear(push(20, {.Force = 8}, ball), {8, 0, 0});
    // The ball's centre is at 2 and its radius is 1, so a quarter of the reach of 4 is used up: 8
    // * (1 - 1/4) = 6.
    ExpectNear(push(2, {.Force = 8, .Radius = 4}, ball), {6, 0, 0}); // 1 away from the surface
    // The surface is 5 away, beyond the reach of 4.
    ExpectNear(push(6, {.Force = 8, .Radius = 4}, ball), {0, 0, 0});
    // The push acts as if it came from 4 below: the direction (3, 4, 0) has length 5, and a force
    // of 5 gives it back unchanged.
    ExpectNear(push(3, {.Force = 5, .UpwardsModifier = 4}, ball), {3, 4, 0});
    // At the very centre there is no direction to push in. The result must be zero, not a division
    // by zero.
    ExpectNear(push(0, {.Force = 8}, ball), {0, 0, 0});
    // A collider without parts has no surface to reach, and a filter of zero matches nothing.
    ExpectNear(push(2, {.Force = 8}, PhysicsCollider()), {0, 0, 0});
    ExpectNear(push(2, {.Force = 8, .Filter = CollisionFilter::Zero()}, ball), {0, 0, 0});
}

TEST(Forces, BodiesTakeWhatTheirMaterialLets) {
    EntityManager entities;
    Entity soft = entities.Create(Buffer<ImpactReactionMaterialData>{{ImpactSource::Wind, 1, 0.1f, 1},
                                                                     {ImpactSource::Explosion, 1, 0.2f, 1},
                                                                     {ImpactSource::Explosion, 1, 0.5f, 1}});
    // Two entries match, and the result is 0.5: they are neither multiplied, which would give 0.1,
    // nor does the first one win.
    EXPECT_EQ(PhysicsForceUtils::CollectForceMultipliers(entities, soft, ImpactSource::Explosion), 0.5f);
    // A factor of 1 leaves a force as it is, whether the source has no entry or the entity has no
    // buffer at all.
    EXPECT_EQ(PhysicsForceUtils::CollectForceMultipliers(entities, soft, ImpactSource::Melee), 1);
    EXPECT_EQ(PhysicsForceUtils::CollectForceMultipliers(entities, entities.Create(), ImpactSource::Melee),
              1);
}

TEST(Forces, ThrowsLandWhereTheyShould) {
    using namespace PhysicsUtils;
    // At 45 degrees on level ground the speed squared is 9.81 * 10 = 98.1, so the speed is 9.9045,
    // and each of the two components is that divided by the root of 2, or 7.0036.
    ExpectNear(CalculateThrowForce(0, 10, {0, 1, 1}), {0, 7.0036f, 7.0036f});
    ExpectNear(CalculateThrowForce(0, 10, {-1, 1, 0}), {-7.0036f, 7.0036f, 0});
    ExpectNear(CalculateThrowForce(2, 0, {0, 0, 1}), {0, 0, 0});
    // From too deep below the ground there is no way out at this angle.
    ExpectNear(CalculateThrowForce(-20, 10, {0, 1, 1}), {0, 7.0036f, 7.0036f});
    // No arc can be made from these: the first has no direction, the second goes straight up and
    // covers no ground, the third is level and never rises.
    for (glm::vec3 direction : {glm::vec3(0), glm::vec3(0, 1, 0), glm::vec3(1, 0, 0)})
        ExpectNear(CalculateThrowForce(0, 10, direction), {0, 0, 0});

    ExpectNear(*CalculateThrowVelocity({0, 0, 0}, {0, 0, 10}, 45), {0, 7.0036f, 7.0036f});
    // At 45 degrees the line of aim is only 10 high after 10 metres, and gravity bends the path
    // below it, so no speed reaches a height of 20.
    EXPECT_FALSE(CalculateThrowVelocity({0, 0, 0}, {0, 20, 10}, 45));
    EXPECT_FALSE(CalculateThrowVelocity({1, 1, 1}, {1, 1, 1}, 45));
}

TEST(VelocityChanges, WaitInTheBodysBuffer) {
    EntityManager entities;
    Entity body = entities.Create(Buffer<VelocityChangeData>());
    VelocityChangeUtils::AddTransfer(entities, body, {.Linear = {1, 0, 0}});
    // An entity without the buffer has nowhere to keep the change. The call must do no harm, and
    // the other body's count stays at 1.
    VelocityChangeUtils::AddTransfer(entities, entities.Create(), {.Linear = {1, 0, 0}});
    EXPECT_EQ(entities.Get<Buffer<VelocityChangeData>>(body).size(), 1u);
}

TEST(Colliders, ShapesChangeInPlace) {
    LogLines log;
    PhysicsCollider compound(BoxShape{});
    // The sphere is the second part on purpose: the setter has to look for a part of its own shape
    // and must not settle for the first. Only the radius changes, not the centre.
    compound.Parts.push_back({SphereShape{{1, 2, 3}, 1}, {}, {}});
    ColliderUtils::SetSphereRadius(compound, 4);
    EXPECT_EQ(*compound.Parts[1].As<SphereShape>(), (SphereShape{{1, 2, 3}, 4}));

    PhysicsCollider capsule(CapsuleShape{{0, 0.5f, 0}, {0, 1.5f, 0}, 0.5f});
    // The height includes the round ends: 1 between the two points and 0.5 at either end.
    EXPECT_EQ(ColliderUtils::GetCapsuleHeight(capsule), 2);
    EXPECT_EQ(ColliderUtils::GetCapsuleRadius(capsule), 0.5f);
    // The end points lie height / 2 - radius = 1 from the middle at y = 2, so at 1 and 3. The 9s
    // for x and z have no effect.
    ColliderUtils::SetCapsuleParams(capsule, 4, 1, {9, 2, 9});
    EXPECT_EQ(*capsule.Parts[0].As<CapsuleShape>(), (CapsuleShape{{0, 1, 0}, {0, 3, 0}, 1}));
    EXPECT_THAT(log.Take(), ElementsAre());

    PhysicsCollider box(BoxShape{});
    ColliderUtils::SetSphereRadius(box, 4);
    ColliderUtils::SetCapsuleParams(box, 4, 1, {});
    // A missing capsule gives a radius of 0, and the setters leave the box as it was. Each of the
    // three calls adds a line to the log.
    EXPECT_EQ(ColliderUtils::GetCapsuleRadius(box), 0);
    EXPECT_EQ(box, PhysicsCollider(BoxShape{}));
    EXPECT_THAT(log.Take(),
                ElementsAre("Sphere collider radius modification failed: collider pointer is NULL",
                            "Capsule params midification failed: collider pointer is NULL",
                            "Capsule radius retrieval failed: collider pointer is NULL"));
    EXPECT_EQ(ColliderUtils::ToString(PhysicsCollider()), "invalid collider");
    // The value 2 has only its second bit set, hence False at index 0 and True at index 1.
    EXPECT_TRUE(ColliderUtils::ToString(PhysicsCollider(BoxShape{}, {2, 0, 0}))
                    .starts_with("type: Box\n belongsTo:\n[0]: False\n[1]: True\n"));
}

TEST(Colliders, NearestPointOfATurnedBox) {
    EntityManager entities;
    LocalTransform pose{{10, 0, 0}, 1, Math::FromEuler({0, 90, 0})};
    Entity box = entities.Create(pose, LocalToWorld{},
                                 PhysicsCollider(BoxShape{{0, 0, 0}, Math::Identity, {2, 2, 6}}));
    Entity bare = entities.Create(pose, LocalToWorld{});
    // The turn lays the box's length of 6 along the world's x, so it spans 7 to 13 there and -1 to
    // 1 in z. The point is clamped to these ranges.
    ExpectNear(ColliderUtils::GetClosestPointOnColliderAABB(entities, box, {0, 0, 5}), {7, 0, 1});
    // With no collider to measure, the entity's own position is the answer.
    ExpectNear(ColliderUtils::GetClosestPointOnColliderAABB(entities, bare, {0, 0, 5}), {10, 0, 0});
}

TEST(Joints, StickyOnesHoldBodiesAsTheyAre) {
    EntityManager entities;
    LogLines log;
    Entity scene = entities.Create();
    // Only this body carries a scene, and the joint has to take it over.
    Entity a = entities.Create(LocalTransform{{1, 2, 3}}, LocalToWorld{}, SceneTag{scene});
    Entity b = entities.Create(LocalTransform{{1, 2, 5}, 1, Math::FromEuler({0, 90, 0})}, LocalToWorld{});
    entities.SetName(a, "Grenade Number1");
    entities.SetName(b, "Box");
    CommandBuffer commands(entities);
    Entity joint = JointUtils::CreateJoint(entities, commands, a, b, CustomJointType::Sticky);
    EXPECT_EQ(std::string_view(entities.Name(joint)), "joint:Grenade+Box");
    entities.SetName(a, "Wölfchen");
    // Names are cut after seven characters, not bytes: the ö takes two bytes in UTF-8, yet it
    // counts once.
    EXPECT_EQ(std::string_view(JointUtils::GetJointName(entities, a, b)), "joint:Wölfche+Box");
    commands.Play();
    const auto& frame = entities.Get<PhysicsJoint>(joint).FrameB;
    // Seen from b, a lies at (0, 0, -2) in the world's axes. Undoing b's quarter turn makes that
    // (2, 0, 0), so the joint keeps the bodies where they are.
    ExpectNear(frame.Position, {2, 0, 0});
    ExpectNear(frame.Orientation * glm::vec3(1, 0, 0), {0, 0, 1});
    EXPECT_FALSE(entities.Get<ConstrainedBodyPair>(joint).EnableCollision);
    EXPECT_EQ(entities.Get<SceneTag>(joint).Scene, scene);

    // Whoever breaks it twice harms nobody.
    JointUtils::BreakJoint(entities, joint);
    CommandBuffer later(entities);
    Entity next = JointUtils::CreateJoint(entities, later, a, b, CustomJointType::Sticky);
    // This break is played back after the next joint has been made, and the old handle must not
    // reach the new one.
    JointUtils::BreakJoint(later, joint);
    later.Play();
    EXPECT_TRUE(entities.Has<PhysicsJoint>(next));
    EXPECT_THAT(log.Take(), ElementsAre());

    JointUtils::BreakJoint(entities, {});
    // The type None yields no joint and no log line; CollisionDisable yields none either, but
    // names both bodies in the log.
    EXPECT_FALSE(JointUtils::CreateJoint(entities, later, a, b, CustomJointType::None));
    EXPECT_FALSE(JointUtils::CreateJoint(entities, later, a, b, CustomJointType::CollisionDisable));
    EXPECT_THAT(
        log.Take(),
        ElementsAre("Joint break failed: entity is NULL",
                    "Joints for collisions disabling are not used anymore. Please use another method. \n "
                    "entityA: " +
                        EntityUtils::GetDebugName(entities, a) +
                        ", entityB: " + EntityUtils::GetDebugName(entities, b)));
}

TEST(PhysicsForceUtils, TurnsGoThroughTheInertia) {
    PhysicsMass mass;
    mass.InverseInertia = {1, 0.5f, 0};
    PhysicsVelocity velocity;
    // The force goes through the inverse inertia: 4 * 0.5 * (1, 0.5, 0) = (2, 1, 0). The
    // acceleration below does not, so z still gains 6 * 0.5 = 3 where the inverse inertia is 0.
    PhysicsForceUtils::AddAngularForce(velocity, mass, {4, 4, 4}, 0.5f);
    PhysicsForceUtils::AddAngularAcceleration(velocity, {0, 0, 6}, 0.5f);
    EXPECT_EQ(velocity.Angular, glm::vec3(2, 1, 3));
    EXPECT_EQ(velocity.Linear, glm::vec3(0));
}

TEST(TransformUtils, ScaleThenTurnThenMove) {
    glm::quat right = Math::FromEuler({0, 90, 0});
    // Scaled, the point is (0, 2, 3); the turn makes it (3, 2, 0), and the move (4, 2, 0). Another
    // order would end elsewhere.
    glm::vec3 point = TransformUtils::TransformPoint({1, 0, 0}, right, {0, 1, 1}, {1, 2, 3});
    EXPECT_LT(glm::distance(point, glm::vec3(4, 2, 0)), 1e-5f);
    EXPECT_LT(glm::distance(TransformUtils::InverseTransformPoint({1, 0, 0}, right, point, {1, 2, 3}),
                            glm::vec3(0, 1, 1)),
              1e-5f);
}

TEST(PhysicsAuthoringUtils, KnowThePlaceOfPlainShapesOnly) {
    PhysicsShapeAuthoring shape;
    shape.Center = {1, 2, 3};
    shape.Rotation = {0, 90, 0};
    EXPECT_EQ(PhysicsAuthoringUtils::GetShapeCenter(&shape), shape.Center);
    EXPECT_NEAR((PhysicsAuthoringUtils::GetShapeOrientation(&shape) * Math::Forward).x, 1, 1e-5f);
    EXPECT_FALSE(PhysicsAuthoringUtils::GetDefaultInertiaTensor(&shape, 10));
    shape.Shape = PhysicsShapeType::Sphere;
    // A solid sphere has 2/5 * mass * radius², which is 1 for a mass of 10 and a radius of 0.5.
    EXPECT_EQ(PhysicsAuthoringUtils::GetDefaultInertiaTensor(&shape, 10), glm::vec3(1));
    shape.Shape = PhysicsShapeType::Capsule;
    // Center is still (1, 2, 3), but for a capsule it is not consulted.
    EXPECT_EQ(PhysicsAuthoringUtils::GetShapeCenter(&shape), glm::vec3(0));
    EXPECT_EQ(PhysicsAuthoringUtils::GetShapeOrientation(nullptr), Math::Identity);
}

TEST(ExplosionUtils, AnActivationCanWaitForItsBuffer) {
    EntityManager entities;
    CommandBuffer commands(entities);
    Entity explosion = entities.Create(ExplosionActivationData{});
    EXPECT_FALSE(ExplosionUtils::TryActivate(entities, commands, entities.Create(), {}));
    EXPECT_TRUE(ExplosionUtils::TryActivate(entities, commands, explosion, {1, 2, 3}));
    // True means that the activation was recorded. The component itself stays untouched until
    // Play.
    EXPECT_FALSE(entities.Get<ExplosionActivationData>(explosion).Trigger);
    commands.Play();
    EXPECT_TRUE(entities.Get<ExplosionActivationData>(explosion).Trigger);
}
