/*
 * Moves single bodies and small groups through the physics world and compares where they end with
 * plain mechanics. Tests create entities with transforms, colliders, masses and velocities, call
 * Step, and read the same components back, since the simulation takes its input from them and
 * writes its results there. A step lasts 0.02 seconds, so Step(50) is one second. The later tests
 * cover fast bodies, broken input, parents and exact repetition.
 */
#include "tests/engine/physics_fixture.h"

#include "tests/log_lines.h"

using namespace Engine;

namespace {

using PhysicsBodies = PhysicsTest;
constexpr float Pi = glm::pi<float>();

} // namespace

TEST_F(PhysicsBodies, PositiveYawTurnsForwardToRight) {
    Entity body = Floating({}, Ball);
    // Half a turn a second for half a second makes the quarter turn expected below.
    Velocity(body).Angular = {0, Pi, 0};
    Step(25);
    EXPECT_CLOSE(Rotation(body) * Math::Forward, Math::Right, 0.01f);
}

TEST_F(PhysicsBodies, SpinIsKeptInTheAxesOfTheInertia) {
    Entity body = Floating({}, Ball);
    glm::quat turned = Math::FromEuler({0, 90, 0});
    entities.Get<LocalTransform>(body).Rotation = turned;
    entities.Get<PhysicsMass>(body).InertiaOrientation = turned;
    Velocity(body).Angular = {Pi, 0, 0}; // half a turn from x: about -x of the world
    Step(25);
    // Taking out the starting rotation leaves just the turn made since: a quarter turn about -x of
    // the world, which lifts forward to up.
    EXPECT_CLOSE(Rotation(body) * glm::inverse(turned) * Math::Forward, Math::Up, 0.01f);
    EXPECT_CLOSE(Velocity(body).Angular, glm::vec3(Pi, 0, 0), 0.01f);

    // Whoever turns the body turns its spin too.
    entities.Get<LocalTransform>(body).Rotation = Math::Identity;
    Step();
    EXPECT_CLOSE(Velocity(body).Angular, glm::vec3(Pi, 0, 0), 0.01f);
}

TEST_F(PhysicsBodies, TurnsAboutItsCentreOfMass) {
    Entity body = Floating({5, 0, 0}, Cube);
    // The centre lies at x = 6 in the world. Half a turn about it carries the origin of the body
    // from 5 to 7.
    entities.Get<PhysicsMass>(body).CenterOfMass = {1, 0, 0};
    Velocity(body).Angular = {0, Pi, 0};
    Step(50);
    EXPECT_CLOSE(Position(body), glm::vec3(7, 0, 0), 0.02f);
}

TEST_F(PhysicsBodies, FollowTheirEntities) {
    Entity floor = Floor();
    Entity body = Dynamic({0, 0.5f, 0}, Cube);
    // A ray along z at the height of a resting cube, so it tells whether the body can be found,
    // independently of its transform.
    auto isThere = [&] { return physics.Cast({.From = {0, 0.5f, 5}, .To = {0, 0.5f, -5}}).has_value(); };
    Step(200); // long at rest, and still awake
    EXPECT_NEAR(Position(body).y, 0.5f, 0.01f);
    entities.SetDisabled(floor, true);
    Step(5);
    // A tenth of a second of free fall is about 0.05 m. A body that slept on after its floor was
    // switched off would still be at 0.5.
    EXPECT_LT(Position(body).y, 0.46f);
    entities.SetDisabled(floor, false);

    entities.SetDisabled(body, true);
    entities.Get<LocalTransform>(body).Position = {0, 0.5f, 0};
    Velocity(body).Linear = {1, 0, 0};
    Step(10);
    EXPECT_FALSE(isThere());
    EXPECT_EQ(Position(body), glm::vec3(0, 0.5f, 0)); // what is written to a body that is off, stays
    entities.SetDisabled(body, false);
    Step();
    EXPECT_TRUE(isThere());
    // The velocity written while the body was off takes effect with the first step: 1 m/s for 0.02
    // seconds.
    EXPECT_GT(Position(body).x, 0.01f);

    entities.Get<LocalTransform>(body).Position = {0, 0.5f, 0};
    // Without a velocity the body counts as fixed, so it stays in the air even when the floor is
    // destroyed next.
    entities.Remove<PhysicsVelocity>(body); // stands still from now on
    entities.Destroy(floor);
    Step(10);
    EXPECT_EQ(Position(body), glm::vec3(0, 0.5f, 0));
    EXPECT_TRUE(isThere());
    entities.Add(body, PhysicsVelocity{});
    Step(10);
    EXPECT_LT(Position(body).y, 0.4f);

    entities.Destroy(body);
    entities.Create();               // takes the place of the floor in the table,
    Entity heir = entities.Create(); // and this one that of the body
    // The rest of the test means something only if the index is really used again: the new entity
    // has no collider, and the ray must not find the old body under its number.
    ASSERT_EQ(heir.Index, body.Index);
    Step();
    EXPECT_FALSE(physics.Cast({.From = {0, 5, 0}, .To = {0, -5, 0}}));
}

TEST_F(PhysicsBodies, GravityFactorAndDamping) {
    Entity plain = Dynamic({0, 100, 0}, Ball);
    Entity floating = Floating({5, 100, 0}, Ball);
    Entity heavy = Dynamic({10, 100, 0}, Ball, 50);
    entities.Add(heavy, PhysicsGravityFactor{2});
    Entity braked = Floating({15, 100, 0}, Ball);
    entities.Add(braked, PhysicsDamping{.Linear = 0.5f});
    Velocity(braked).Linear = {0, 0, 8};
    Step(50);
    // After one second of falling the speed equals gravity; with a factor of 2 it doubles,
    // whatever the mass of 50.
    EXPECT_NEAR(Velocity(plain).Linear.y, -9.81f, 0.01f);
    EXPECT_EQ(Velocity(floating).Linear.y, 0);
    EXPECT_NEAR(Velocity(heavy).Linear.y, -19.62f, 0.01f);
    // A damping of 0.5 takes half the speed within a second, 8 to 4. Decay by exp(-0.5) would
    // leave about 4.85.
    EXPECT_NEAR(Velocity(braked).Linear.z, 4, 0.01f);
}

TEST_F(PhysicsBodies, InfiniteMassMovesAsItsVelocitySays) {
    // A velocity without a mass makes a body that nothing can slow.
    Entity pusher = entities.Create(LocalTransform{{0, 0, 0}}, Cube, PhysicsVelocity{{1, 0, 0}, {0, 0, 0}});
    Entity pushed = Floating({1.2f, 0, 0}, Cube, 1000);
    Step(50);
    EXPECT_CLOSE(Position(pusher), glm::vec3(1, 0, 0), 0.001f);
    EXPECT_EQ(Velocity(pusher).Linear, glm::vec3(1, 0, 0));
    // The cubes start 0.2 apart. The pusher ends at 1, so the other, though it weighs 1000, must
    // have been moved to about 2.
    EXPECT_GT(Position(pushed).x, 1.95f);
}

TEST_F(PhysicsBodies, MassOverrideHoldsADynamicBody) {
    Entity body = Dynamic({0, 10, 0}, Cube);
    // While this is set, gravity doesn't act but the velocity does: one second at 1 m/s leads from
    // 10 to 11.
    entities.Add(body, PhysicsMassOverride{.IsKinematic = true});
    Velocity(body).Linear = {0, 1, 0};
    Step(50);
    EXPECT_CLOSE(Position(body), glm::vec3(0, 11, 0), 0.001f);
    entities.Get<PhysicsMassOverride>(body).SetVelocityToZero = true;
    Step(50);
    EXPECT_CLOSE(Position(body), glm::vec3(0, 11, 0), 0.001f);
    entities.Get<PhysicsMassOverride>(body) = {};
    Step(50);
    // A second of free fall from rest is about 5 m, from 11 down to about 6.
    EXPECT_LT(Position(body).y, 7);
}

TEST_F(PhysicsBodies, ManyInOnePlacePartWithoutHarm) {
    Floor();
    std::vector<Entity> bodies;
    for (int i = 0; i < 10; i++)
        bodies.push_back(Dynamic({0, 10, 0}, PhysicsCollider(CapsuleShape{}), 80));
    for (int i = 0; i < 100; i++) {
        // Checked after every single step, since a burst apart could settle again before the end.
        // Falling 10 m gives about 14 m/s, so 25 leaves room for the push between the bodies but
        // not for an explosion.
        Step();
        for (Entity body : bodies) {
            ASSERT_LT(glm::length(Velocity(body).Linear), 25);
            ASSERT_LT(glm::distance(Position(body), glm::vec3(0, 5, 0)), 12);
        }
    }
}

TEST_F(PhysicsBodies, FastOnesDontJumpOverWalls) {
    Fixed({0, 0, 10}, PhysicsCollider(BoxShape{.Size = {100, 100, 0.2f}}));
    // There is nothing at the centre of this body, so a check that follows only its origin would
    // miss the wall.
    PhysicsCollider pair(SphereShape{.Center = {-1, 0, 0}, .Radius = 0.1f});
    pair.Parts.push_back({SphereShape{.Center = {1, 0, 0}, .Radius = 0.1f}});
    std::vector<Entity> bodies{Floating({0, 0, 0}, PhysicsCollider(SphereShape{.Radius = 0.1f})),
                               Floating({5, 0, 0}, Cube), Floating({10, 0, 0}, pair)};
    // At 200 m/s a step covers 4 m, twenty times the thickness of the wall.
    for (Entity body : bodies)
        Velocity(body).Linear = {0, 0, 200};
    Step(10);
    for (Entity body : bodies)
        EXPECT_LT(Position(body).z, 10);
}

TEST_F(PhysicsBodies, FastOnesAreStoppedOnlyByWhatTheyHit) {
    // The bounds of this collider span the path, but its solid box is 50 m up and the sphere
    // across the path is a mere trigger.
    PhysicsCollider mixed(BoxShape{.Center = {0, 50, 0}});
    mixed.Parts.push_back({SphereShape{.Radius = 3}, {.Response = CollisionResponse::RaiseTriggerEvents}});
    Fixed({0, 0, 10}, mixed);
    // The inner sides stand at -1.5 and 1.5, so the post, 1 wide, passes between them although it
    // lies within the bounds of the whole arch.
    PhysicsCollider arch(BoxShape{.Center = {-2, 0, 0}});
    arch.Parts.push_back({BoxShape{.Center = {2, 0, 0}}});
    Fixed({0, 0, 20}, PhysicsCollider(BoxShape{.Size = {1, 1, 0.1f}}));
    Entity body = Floating({0, 0, 0}, arch);
    Velocity(body).Linear = {0, 0, 100};
    Step(25);
    // Half a second at 100 m/s, with nothing lost on the way.
    EXPECT_NEAR(Position(body).z, 50, 0.01f);
}

TEST_F(PhysicsBodies, FastOnesStayAboveTheFloorBesideAWallThatTheyArePressedAgainst) {
    // The floor's top is at y = 0 and ends at z = 0.5, just where the face of the wall begins.
    Fixed({0, -2.5f, -9.5f}, PhysicsCollider(BoxShape{.Size = {100, 5, 20}}));
    Fixed({0, 5, 1}, PhysicsCollider(BoxShape{.Size = {100, 30, 1}}));
    const PhysicsCollider upright(
        CapsuleShape{.Vertex0 = {0, -0.4f, 0}, .Vertex1 = {0, 0.4f, 0}, .Radius = 0.35f});
    std::vector<Entity> bodies;
    for (int i = 0; i < 10; i++) {
        // At z = 0.3 a radius of 0.35 already reaches 0.15 into the wall. The heights differ by
        // 0.13 so that the bodies meet the floor at different points of their 1.1 m step.
        bodies.push_back(Floating({4 * i - 20, 5 + 0.13f * i, 0.3f}, upright));
        // No inertia to turn with, so the capsules stay upright.
        entities.Get<PhysicsMass>(bodies.back()).InverseInertia = {};
    }
    for (int step = 0; step < 25; step++) {
        for (Entity body : bodies)
            Velocity(body).Linear = {0, -55, 4};
        Step();
    }
    for (Entity body : bodies)
        EXPECT_GT(Position(body).y, 0);
}

TEST_F(PhysicsBodies, NoBodyIsPutNowhere) {
    LogLines errors;
    Entity body = Floating({1, 2, 3}, Cube);
    // Gives the body a good position to go back to when the next one is not a number.
    Step();
    entities.Get<LocalTransform>(body).Position.x = NAN;
    Velocity(body).Linear.y = INFINITY;
    Step();
    EXPECT_CLOSE(Position(body), glm::vec3(1, 2, 3), 0.001f);
    EXPECT_EQ(Velocity(body).Linear, glm::vec3(0));
    // One message for the position and one for the velocity.
    EXPECT_EQ(errors.Texts.size(), 2u);
}

TEST_F(PhysicsBodies, ChildrenFollowTheirParentsAndScaleCounts) {
    Entity parent = entities.Create(LocalTransform{{10, 0, 0}, 2, Math::FromEuler({0, 90, 0})});
    Entity child = Fixed({0, 0, 3}, Cube);
    entities.Add(child, Parent{parent});
    Step();
    // The parent's turn carries the child's z to x and its scale doubles it: 10 + 2 * 3 = 16. The
    // cube doubles too, so its top is at 1.
    auto hit = physics.Cast({.From = {16, 5, 0}, .To = {16, -5, 0}});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Entity, child);
    EXPECT_NEAR(hit->Position.y, 1, 0.001f);
}

TEST_F(PhysicsBodies, ARestartedMatchRunsAlike) {
    auto play = [&] {
        std::vector<Entity> bodies{Floor()};
        for (int i = 0; i < 60; i++) {
            // Spaced 0.9 apart in height, less than a cube's size, so that the pile has many
            // contacts whose order could change the result.
            glm::vec3 position(i % 3 * 0.4f, 1 + i * 0.9f, i % 2 * 0.3f);
            bodies.push_back(Dynamic(position, i % 4 == 0 ? Ball : Cube, 1 + i % 5));
        }
        std::vector<glm::vec3> path;
        for (int step = 0; step < 200; step++) {
            // Entry 0 is the floor, so this is the seventh body, a cube of mass 2. Leaving and
            // returning in the middle of a match must repeat as well.
            if (step == 100) entities.SetDisabled(bodies[7], true);
            if (step == 120) entities.SetDisabled(bodies[7], false);
            Step();
            for (Entity body : bodies)
                path.push_back(Position(body));
        }
        for (Entity body : bodies)
            entities.Destroy(body);
        return path;
    };
    std::vector<glm::vec3> first = play();
    for (int match = 0; match < 3; match++) {
        System* group = world.FindSystem("PhysicsGroup");
        // Between matches the group misses a step while it is off and then runs again, so nothing
        // kept from the last match may show in the next.
        group->Enabled = false;
        Step();
        group->Enabled = true;
        // Shifts the handles of the bodies to come. The paths are compared exactly, so the result
        // must not depend on the numbers of entities.
        entities.Create(); // other handles
        EXPECT_EQ(first, play());
    }
}
