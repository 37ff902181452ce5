/*
 * Checks what the simulation reports about contacts and overlaps, and how filters, materials and
 * callbacks change them. Tests build bodies whose material or filter decides whether a pair
 * collides, raises events or is left out, step the world, and read the events of the latest step
 * next to the positions. Filters and contact modifiers are pushed again before every step that
 * needs them. The last test is apart from this: it checks the order of systems when a game's list
 * is joined with that of physics.
 */
#include "tests/engine/physics_fixture.h"

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Raising events on one side of a contact is enough; the floors used with it have a plain
// material.
constexpr PhysicsMaterial Reporting{.Response = CollisionResponse::CollideRaiseCollisionEvents};

class PhysicsContacts : public PhysicsTest {
protected:
    // Keeps the order in which the events are given, so tests compare that order along with the
    // pairs.
    std::vector<std::pair<Entity, Entity>> Overlaps() {
        std::vector<std::pair<Entity, Entity>> pairs;
        for (const TriggerEvent& event : physics.TriggerEvents())
            pairs.emplace_back(event.EntityA, event.EntityB);
        return pairs;
    }
};

} // namespace

TEST_F(PhysicsContacts, OneEventAPairInEveryStepOfAContact) {
    Entity floor = Floor();
    Entity box = Dynamic({0, 1, 0}, PhysicsCollider(BoxShape{}, {}, Reporting), 10);
    Entity silent = Dynamic({5, 0.5f, 0}, Cube);
    int steps = 0;
    // Stops at the first step with an event, since the impulse of the landing is in that step; the
    // count keeps a box that never lands from looping for ever.
    while (physics.CollisionEvents().empty() && steps++ < 100)
        Step();
    // It fell half a metre: v = sqrt(2 g h), and the floor takes all of it.
    EXPECT_NEAR(physics.CollisionEvents()[0].EstimatedImpulse, 10 * std::sqrt(2 * 9.81f * 0.5f), 5);

    Step(100);
    for (int i = 0; i < 50; i++) {
        Step();
        ASSERT_THAT(physics.CollisionEvents(), SizeIs(1));
        const CollisionEvent& event = physics.CollisionEvents()[0];
        EXPECT_EQ(event.EntityA, floor);
        EXPECT_EQ(event.EntityB, box);
        EXPECT_CLOSE(event.Normal, glm::vec3(0, -1, 0), 0.01f); // from the box to the floor
        // At rest the floor gives back in each step what gravity adds in 0.02 seconds, about 1.96
        // for a mass of 10.
        EXPECT_NEAR(event.EstimatedImpulse, 10 * 9.81f * 0.02f, 0.5f);
        ASSERT_FALSE(event.Points.empty());
        for (const glm::vec3& point : event.Points) {
            EXPECT_NEAR(point.y, 0, 0.02f);
            // The box stands centred on x = 0, so its contact points lie at its edges, half a
            // metre to either side.
            EXPECT_NEAR(std::abs(point.x), 0.5f, 0.02f);
        }
    }
    EXPECT_THAT(physics.CollisionEventsOf(box), SizeIs(1));
    // This box rests on the same floor, but neither of the two asks for events.
    EXPECT_THAT(physics.CollisionEventsOf(silent), IsEmpty());
}

TEST_F(PhysicsContacts, BodiesOfSeveralPartsAreStillOnePair) {
    Floor();
    PhysicsCollider table(BoxShape{.Center = {-1, 0, 0}}, {}, Reporting);
    // The second part keeps the default material, so it carries the table but raises nothing.
    table.Parts.push_back({BoxShape{.Center = {1, 0, 0}}});
    Entity body = Dynamic({0, 0.5f, 0}, table);
    Step(20);
    EXPECT_NEAR(Position(body).y, 0.5f, 0.02f);
    ASSERT_THAT(physics.CollisionEvents(), SizeIs(1));
    // Only the part that raises events tells of its points.
    for (const glm::vec3& point : physics.CollisionEvents()[0].Points)
        EXPECT_LT(point.x, 0);
}

TEST_F(PhysicsContacts, AFastHitIsReportedWithItsWholeImpulse) {
    Fixed({0, 0, 10}, PhysicsCollider(BoxShape{.Size = {10, 10, 0.2f}}));
    // At 100 m/s it covers 2 m a step, ten times the thickness of the wall, so the hit is found
    // along the way and not from an overlap.
    Entity missile = Floating({}, PhysicsCollider(SphereShape{.Radius = 0.1f}, {}, Reporting), 2);
    Velocity(missile).Linear = {0, 0, 100};
    float impulse = 0;
    for (int i = 0; i < 10; i++) {
        Step();
        // Summed over the steps, because the stop may be spread over more than one. The whole is
        // mass times speed, 2 * 100.
        for (const CollisionEvent& event : physics.CollisionEventsOf(missile))
            impulse += event.EstimatedImpulse;
    }
    EXPECT_NEAR(impulse, 200, 10);
}

TEST_F(PhysicsContacts, SensorsTellOfEveryOverlapInEveryStep) {
    Entity sensor = Fixed({0, 0, 0}, PhysicsCollider(SphereShape{.Radius = 2}, {.BelongsTo = 1}, Sensor));
    // Overlaps the first sensor all the time, yet the two never appear as a pair below.
    Entity other = Fixed({0, 0, 0}, PhysicsCollider(BoxShape{}, {.BelongsTo = 2}, Sensor));
    Entity passing = Floating({-3, 0, 0}, PhysicsCollider(SphereShape{}, {.BelongsTo = 4}));
    Velocity(passing).Linear = {2, 0, 0};
    // Belongs to 2 and collides only with 1, so it meets the first sensor but neither the second
    // nor the passing ball.
    Entity inside = Floating({0, 0.5f, 0}, PhysicsCollider(CapsuleShape{}, {2, 1}));
    // After 0.2 seconds the ball is at -2.6 and reaches to -2.1, just short of the sphere of
    // radius 2.
    Step(10);
    EXPECT_THAT(Overlaps(), ElementsAre(std::pair(sensor, inside)));
    // Now it is at -0.2, inside both sensors. Events come ordered by the first entity and then by
    // the second, in the order of creation here.
    Step(60);
    EXPECT_THAT(Overlaps(), ElementsAre(std::pair(sensor, passing), std::pair(sensor, inside),
                                        std::pair(other, passing)));
    EXPECT_EQ(Velocity(passing).Linear, glm::vec3(2, 0, 0)); // nothing pushed it
    EXPECT_THAT(physics.TriggerEventsOf(passing), SizeIs(2));
    EXPECT_THAT(physics.CollisionEvents(), IsEmpty());
    entities.SetDisabled(sensor, true);
    Step();
    EXPECT_THAT(Overlaps(), ElementsAre(std::pair(other, passing)));
}

TEST_F(PhysicsContacts, ASensorPartLeavesTheOtherPartsSolid) {
    Floor();
    PhysicsCollider mine(BoxShape{});
    // Reaches over the visitor at 2 and into the floor, but pushes neither: the body rests on its
    // box and the visitor stays where it is.
    mine.Parts.push_back({SphereShape{.Radius = 3}, Sensor});
    Entity body = Dynamic({0, 0.5f, 0}, mine);
    Entity visitor = Dynamic({2, 0.5f, 0}, Cube);
    Step(50);
    EXPECT_NEAR(Position(body).y, 0.5f, 0.02f);
    EXPECT_NEAR(Position(visitor).x, 2, 0.02f);
    EXPECT_THAT(physics.TriggerEventsOf(visitor), SizeIs(1));
}

TEST(CollisionFilter, GroupsDecideBeforeMasks) {
    // The fields are what a filter belongs to, what it collides with, and its group. The same
    // group decides alone: negative refuses although the masks agree, positive accepts although
    // both masks are 0. With different groups, as -5 and -6, the masks decide, and both sides have
    // to agree.
    struct Case {
        CollisionFilter A, B;
        bool Accepts;
    };
    for (const Case& test : {
             Case{{}, {}, true},
             Case{{1, 2, 0}, {2, 1, 0}, true},
             Case{{1, 2, 0}, {2, 4, 0}, false}, // one side is not enough
             Case{{1, 1, -5}, {1, 1, -5}, false},
             Case{{1, 1, -5}, {1, 1, -6}, true},
             Case{{0, 0, 3}, {0, 0, 3}, true},
             Case{CollisionFilter::Zero(), {}, false},
             Case{CollisionFilter::Zero(), CollisionFilter::Zero(), false},
         }) {
        EXPECT_EQ(test.A.Accepts(test.B), test.Accepts) << test.A.BelongsTo << " " << test.A.GroupIndex;
        // Asked the other way round as well, because the answer must not depend on which body
        // comes first.
        EXPECT_EQ(test.B.Accepts(test.A), test.Accepts);
    }
}

TEST_F(PhysicsContacts, FiltersChangeForOneBodyAtOnce) {
    Floor();
    Entity original = Dynamic({0, 0.5f, 0}, Cube);
    entities.Add<Template>(original);
    // Both copies come from one template, so the change to a below also shows that they don't
    // share a filter.
    Entity a = entities.Instantiate(original), b = entities.Instantiate(original);
    entities.Get<LocalTransform>(b).Position.x = 3;
    Step(20);
    entities.Get<PhysicsCollider>(a).Filter = CollisionFilter::Zero();
    Step(20);
    // Without the floor 0.4 seconds of falling is about 0.8 m, from 0.5 to below 0.
    EXPECT_LT(Position(a).y, 0);
    EXPECT_NEAR(Position(b).y, 0.5f, 0.02f);
    entities.Get<LocalTransform>(a).Position.y = 0.5f;
    // By now it falls at almost 4 m/s, and that has to go before it is set down on the floor
    // again.
    Velocity(a) = {};
    entities.Get<PhysicsCollider>(a).Filter = {};
    Step(20);
    EXPECT_NEAR(Position(a).y, 0.5f, 0.02f);
}

TEST_F(PhysicsContacts, ShapesGrowInPlace) {
    Entity wall = Fixed({0, 0, 0}, PhysicsCollider(BoxShape{.Size = {4, 0, 1}}));
    Entity ball = Dynamic({0, 0.5f, 0}, Ball);
    Step(50);
    EXPECT_NEAR(Position(ball).y, 0.5f, 0.02f); // a wall of no height holds
    // Points into the component itself, so the changes below reach the simulation without the
    // collider being added again.
    auto* box = entities.Get<PhysicsCollider>(wall).Find<BoxShape>()->As<BoxShape>();
    for (float height = 0; height <= 2; height += 0.02f) {
        box->Size.y = height;
        // Half the height keeps the bottom at 0 while the top rises by 0.02 a step, 1 m/s, and
        // lifts the ball with it.
        box->Center.y = height / 2;
        Step();
    }
    Step(50);
    // The top of the wall at 2 plus the radius of 0.5; with a radius of 1 it becomes 3.
    EXPECT_NEAR(Position(ball).y, 2.5f, 0.05f);
    entities.Get<PhysicsCollider>(ball).Find<SphereShape>()->As<SphereShape>()->Radius = 1;
    Step(50);
    EXPECT_NEAR(Position(ball).y, 3, 0.05f);
}

TEST_F(PhysicsContacts, EveryShapeRestsOnAMesh) {
    auto ground = std::make_shared<const TriangleMesh>(
        TriangleMesh{{{-20, 0, -20}, {20, 0, -20}, {20, 0, 20}, {-20, 0, 20}}, {0, 2, 1, 0, 3, 2}});
    PhysicsCollider level(MeshShape{ground}, {}, Reporting);
    // Lies far below and is never touched. It makes the mesh one part of several, so both ways of
    // holding a mesh are tried.
    level.Parts.push_back({BoxShape{.Center = {0, -20, 0}}});
    for (const PhysicsCollider& floor : {PhysicsCollider(MeshShape{ground}, {}, Reporting), level}) {
        Entity below = Fixed({0, 0, 0}, floor);
        auto corners = std::make_shared<std::vector<glm::vec3>>();
        // The bits of i choose the sides of a unit cube: 5 is 101 in binary, which gives 0.5,
        // -0.5, 0.5.
        for (int i = 0; i < 8; i++)
            corners->push_back({i % 2 - 0.5f, i / 2 % 2 - 0.5f, i / 4 - 0.5f});
        std::vector<Entity> bodies;
        // Different shapes of one size: the capsule lies on its side, so each has its lowest point
        // 0.5 under its centre and one expected height serves them all.
        for (const ColliderShape& shape : std::initializer_list<ColliderShape>{
                 SphereShape{}, BoxShape{}, CylinderShape{}, ConvexShape{corners},
                 CapsuleShape{{-0.5f, 0, 0}, {0.5f, 0, 0}, 0.5f}})
            bodies.push_back(Dynamic({bodies.size() * 3.0f - 6, 0.6f, 1}, PhysicsCollider(shape)));
        Step(100);
        // One event for a body, even where it touches several points or triangles.
        EXPECT_THAT(physics.CollisionEventsOf(below), SizeIs(bodies.size()));
        for (Entity body : bodies) {
            EXPECT_NEAR(Position(body).y, 0.5f, 0.02f) << entities.Get<PhysicsCollider>(body).TypeName();
            entities.Destroy(body);
        }
        entities.Destroy(below);
    }
}

TEST_F(PhysicsContacts, PairsAreDroppedBeforeTheyTouch) {
    Floor();
    Entity ghost = Dynamic({0, 0.5f, 0}, PhysicsCollider(BoxShape{}, {}, Reporting));
    Entity solid = Dynamic({3, 0.5f, 0}, Cube);
    Step(20);
    for (int i = 0; i < 20; i++) {
        // The ghost has already rested on the floor for 20 steps, so an old contact must be
        // dropped too. Its material raises events, so none at all means that the pair never became
        // a contact.
        physics.PairFilters.push_back([&](Entity a, Entity b) { return a != ghost && b != ghost; });
        Step();
        EXPECT_THAT(physics.CollisionEvents(), IsEmpty());
    }
    EXPECT_NEAR(Position(ghost).y, 0.5f - 0.5f * 9.81f * 0.4f * 0.4f,
                0.05f); // the floor doesn't hold it at all
    EXPECT_NEAR(Position(solid).y, 0.5f, 0.02f);
}

TEST_F(PhysicsContacts, ContactsAreSoftenedBeforeSolving) {
    // A ball that hits a wall at 1 m/s with full bounce leaves it with -(mass * velocity) * 2.
    auto leave = [&](float mass, float velocity) {
        Entity wall = Fixed({0, 0, 0}, PhysicsCollider(BoxShape{}, {}, {.Restitution = 1}));
        // The surfaces are 0.01 apart and a step covers 0.02, so the ball meets the wall at once.
        Entity ball = Floating({1.01f, 0, 0}, Ball, 4);
        Velocity(ball).Linear = {-1, 0, 0};
        float reached = 0;
        for (int i = 0; i < 5; i++) {
            // Captures locals of this call by reference, so a modifier must not be run after leave
            // returns.
            physics.ContactModifiers.push_back([&](SolverContact& contact) {
                for (auto& point : contact.Points) {
                    reached = std::max(reached, point.VelocityToReach);
                    point.EffectiveMass *= mass;
                    point.VelocityToReach *= velocity;
                }
            });
            Step();
        }
        // With full bounce the speed to reach is that of the arrival, 1 m/s.
        EXPECT_NEAR(reached, 1, 0.2f);
        float left = Velocity(ball).Linear.x;
        entities.Destroy(wall);
        entities.Destroy(ball);
        // Lets the world drop both bodies before the next call puts new ones in the same place.
        Step();
        return left;
    };
    // Unchanged, the ball returns at 1 m/s; with half the speed to reach, at 0.5. With a hundredth
    // of the effective mass the impulse is too weak to turn it back properly.
    EXPECT_NEAR(leave(1, 1), 1, 0.05f);
    EXPECT_NEAR(leave(1, 0.5f), 0.5f, 0.05f);
    EXPECT_LT(leave(0.01f, 1), 0.5f);
}

TEST_F(PhysicsContacts, BallsBounceAsHighAsTheirMaterialSays) {
    Floor();
    // From 11 m the ball arrives at about 14.7 m/s and moves 0.29 m a step, more than its diameter
    // of 0.2.
    for (float height : {1.0f, 1.37f, 2.0f, 5.0f, 11.0f}) { // the last arrive fast enough to jump over a wall
        Entity ball = Dynamic({0, height + 0.1f, 0},
                              PhysicsCollider(SphereShape{.Radius = 0.1f}, {}, {.Restitution = 0.7f}));
        float top = 0;
        bool hasBounced = false;
        for (int i = 0; i < 200; i++) {
            Step();
            hasBounced |= Velocity(ball).Linear.y > 0;
            // Counted from the first upward speed, or the height of the drop itself would be the
            // top. The radius is taken off, so this is the gap below the ball.
            if (hasBounced) top = std::max(top, Position(ball).y - 0.1f);
        }
        // Speed is multiplied by 0.7 in the bounce, and height goes with its square: 0.49, so 11 m
        // gives about 5.4.
        EXPECT_NEAR(top / height, 0.49f, 0.06f) << height;
        entities.Destroy(ball);
    }
}

TEST_F(PhysicsContacts, AContactCanLeaveOneBodysTurnAlone) {
    for (float factor : {1.0f, 0.0f}) {
        Floor({.Friction = 1});
        Entity sliding = Dynamic({0, 0.5f, 0}, PhysicsCollider(SphereShape{}, {}, {.Friction = 1}));
        Velocity(sliding).Linear = {5, 0, 0};
        for (int i = 0; i < 20; i++) {
            physics.ContactModifiers.push_back([&](SolverContact& contact) {
                // The ball may be either side of the contact, so the factor goes to the side that
                // holds it.
                contact.UseInertiaFactors = true;
                (contact.EntityA == sliding ? contact.InverseInertiaFactorA : contact.InverseInertiaFactorB) =
                    factor;
            });
            Step();
        }
        // Friction makes a ball roll, unless the contact mustn't turn it.
        EXPECT_EQ(glm::length(Velocity(sliding).Angular) > 1, factor == 1);
        entities.Destroy(sliding);
    }
}

TEST(PhysicsOrder, TheGamesGroupsStandAfterTheExport) {
    // The game names PhysicsGroup again with a group of its own. The two lists must be joined and
    // not replace each other.
    World world("Test", {Physics::Order,
                         {"Game",
                          {{"FixedStepGroup", {"InputGroup", "PhysicsGroup", "LogicGroup"}},
                           {"InputGroup", {}},
                           {"LogicGroup", {}},
                           {"PhysicsGroup", {"EarlyGroup"}},
                           {"EarlyGroup", {}}}}});
    auto members = [&](const char* group) {
        std::vector<std::string> names;
        // The cast gives null for a system that isn't a group, so only names of groups may be
        // passed.
        for (System* member : dynamic_cast<SystemGroup*>(world.FindSystem(group))->Members)
            names.push_back(member->Name);
        return names;
    };
    EXPECT_THAT(members("FixedStepGroup"),
                ElementsAre("InputGroup", "PhysicsGroup", "LogicGroup", "EndFixedStepCommandBufferSystem"));
    // The game's group comes after the export, when the results of the step are written, and still
    // before AfterPhysicsGroup.
    EXPECT_THAT(members("PhysicsGroup"),
                ElementsAre("PhysicsBuildSystem", "PhysicsSimulationGroup", "PhysicsExportSystem",
                            "EarlyGroup", "AfterPhysicsGroup"));
    EXPECT_EQ(world.FindSystem("PhysicsStepSystem")->Namespace, "Engine.Physics");
    // Although the game lists this group as well, it keeps the namespace of physics.
    EXPECT_EQ(world.FindSystem("PhysicsGroup")->Namespace, "Engine.Physics");
}
