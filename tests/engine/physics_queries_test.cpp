/*
 * Asks the physics world and single colliders what a ray, a swept shape or a sphere meets, and
 * compares the answers with distances worked out by hand. The world's queries see bodies as the
 * last step left them, so a test creates bodies, calls Step and then asks. Hits name the body and
 * its part, with the point on the surface and how far away it is. The last two tests need no
 * world: they take bounds, nearest points and masses straight from colliders.
 */
#include "tests/engine/physics_fixture.h"

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class PhysicsQueries : public PhysicsTest {
protected:
    // Keeps the order of the hits and their repeats: a body met with two parts is listed twice.
    static std::vector<Entity> Bodies(const auto& hits) {
        std::vector<Entity> bodies;
        for (const ColliderHit& hit : hits)
            bodies.push_back(hit.Entity);
        return bodies;
    }
};

/// Four corners in the plane y = 0 under a roof's edge at y = 1.
const auto Roof = std::make_shared<const TriangleMesh>(
    TriangleMesh{{{-2, 0, -2}, {2, 0, -2}, {2, 0, 2}, {-2, 0, 2}, {0, 1, -2}, {0, 1, 2}},
                 {0, 4, 3, 4, 5, 3, 1, 2, 4, 2, 5, 4}});
// Corners without faces: a base of 2 by 2 at height 0 and a tip at 2.
const auto Pyramid = std::make_shared<const std::vector<glm::vec3>>(
    std::vector<glm::vec3>{{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {0, 2, 0}});

} // namespace

TEST_F(PhysicsQueries, RaysFindTheTopOfEveryShape) {
    // A quarter turn about z lays the y axis along x. The box of height 3 then reaches just 0.5
    // above its centre, and the cylinder as high as its radius.
    glm::quat lying = Math::FromEuler({0, 0, 90});
    struct Case {
        ColliderShape Shape;
        // Height of the surface above the body's position at scale 1, straight over that position.
        float Top;
    };
    float x = 0;
    for (const Case& test : {
             Case{SphereShape{.Center = {0, 1, 0}, .Radius = 2}, 3},
             Case{CapsuleShape{{0, 0, 0}, {0, 2, 0}, 0.5f}, 2.5f},
             Case{CapsuleShape{{-1, 1, 0}, {1, 1, 0}, 0.5f}, 1.5f},
             Case{BoxShape{.Size = {1, 3, 1}}, 1.5f},
             Case{BoxShape{.Center = {0, 1, 0}, .Orientation = lying, .Size = {1, 3, 1}}, 1.5f},
             Case{BoxShape{.Size = {1, 0, 1}}, 0},
             Case{CylinderShape{.Height = 4, .Radius = 1}, 2},
             Case{CylinderShape{.Orientation = lying, .Height = 4, .Radius = 1}, 1},
             Case{ConvexShape{Pyramid}, 2},
             Case{MeshShape{Roof}, 1},
         }) {
        // The same wherever the body's mass lies and however large it is.
        for (float scale : {1.0f, 2.0f}) {
            PhysicsCollider collider(test.Shape, {}, {.CustomTags = 6});
            Entity fixed = Fixed({x, 0, 0}, collider);
            // Far enough aside that a query over one body doesn't reach the other.
            Entity moving = Floating({x + 20, 0, 0}, collider);
            entities.Get<PhysicsMass>(moving).CenterOfMass = {0.3f, 0.2f, 0.1f};
            for (Entity body : {fixed, moving})
                entities.Get<LocalTransform>(body).Scale = scale;
            // Queries don't know the new bodies and their scale before a step has run.
            Step();
            for (Entity body : {fixed, moving}) {
                SCOPED_TRACE(fmt::format("{} {} {}", collider.TypeName(), x, scale));
                glm::vec3 from = Position(body) + glm::vec3(0, 10, 0);
                auto hit = physics.Cast({.From = from, .To = from - glm::vec3(0, 20, 0)});
                ASSERT_TRUE(hit);
                EXPECT_EQ(hit->Entity, body);
                EXPECT_EQ(hit->CustomTags, 6);
                EXPECT_NEAR(hit->Position.y, test.Top * scale, 0.02f);
                // The ray runs from 10 above the body to 10 below. For a top of 3 at scale 2 it
                // meets the surface at height 6, after 4 of its 20 metres, so the fraction is 0.2.
                EXPECT_NEAR(hit->Fraction, (10 - test.Top * scale) / 20, 0.001f);

                auto ball = physics.Cast({.From = from, .To = from - glm::vec3(0, 20, 0), .Radius = 0.5f});
                ASSERT_TRUE(ball);
                EXPECT_NEAR(ball->Position.y, test.Top * scale, 0.03f);
                // The fraction tells where the ball's centre stops, half a metre before the
                // surface: 3.5 / 20 = 0.175 in the same case. The position is still the point that
                // it touches.
                EXPECT_NEAR(ball->Fraction, (9.5f - test.Top * scale) / 20, 0.002f);

                // The centre is 1 above the top, so a radius of 1.1 just reaches the shape and 0.9
                // below just misses it.
                auto near =
                    physics.OverlapSphere(Position(body) + glm::vec3(0, test.Top * scale + 1, 0), 1.1f);
                ASSERT_THAT(near, SizeIs(1));
                EXPECT_NEAR(near[0].Distance, 1, 0.02f);
                EXPECT_NEAR(near[0].Position.y, test.Top * scale, 0.02f);
                EXPECT_GT(near[0].Normal.y, 0.9f);
                EXPECT_THAT(
                    physics.OverlapSphere(Position(body) + glm::vec3(0, test.Top * scale + 1, 0), 0.9f),
                    IsEmpty());
            }
            // The next bodies stand in the same place or 1 m further, where these would be hit as
            // well.
            entities.Destroy(fixed);
            entities.Destroy(moving);
        }
        x++;
    }
}

TEST_F(PhysicsQueries, CastsMeetBodiesFromNearToFar) {
    Entity far = Fixed({0, 0, 30}, Cube), near = Fixed({0, 0, 10}, Cube);
    // The box's front is at z = 21.5 and that of the sphere added next at 19.5, so part 1 is met
    // before part 0.
    PhysicsCollider pair(BoxShape{.Center = {0, 0, 2}}, {2, 2});
    pair.Parts.push_back({SphereShape{}, {.CustomTags = 1}});
    Entity middle = Fixed({0, 0, 20}, pair);
    Entity sensor = Fixed({0, 0, 5}, PhysicsCollider(SphereShape{}, {}, Sensor));
    // Its side is at x = 1.5, out of reach for casts of radius 0.2 along x = 0.
    Entity beside = Fixed({2, 0, 10}, Cube);
    Step();
    PhysicsCast ray{.From = {0, 0, 0}, .To = {0, 0, 100}};
    PhysicsCast ball = ray;
    ball.Radius = 0.2f;
    // It trails behind its origin, so its front is as round and as far ahead as that of the ball
    // and it meets the bodies in the same order.
    PhysicsCollider lance(CapsuleShape{{0, 0, 0}, {0, 0, -2}, 0.2f});
    PhysicsCast shape = ray;
    shape.Collider = &lance;
    // A copy, as the loop changes the cast while the ray is used again afterwards.
    for (PhysicsCast cast : {ray, ball, shape}) {
        auto hits = physics.CastAll(cast);
        EXPECT_THAT(Bodies(hits), ElementsAre(sensor, near, middle, middle, far));
        EXPECT_EQ(hits[2].Part, 1);
        EXPECT_EQ(hits[2].CustomTags, 1);
        EXPECT_CLOSE(hits[1].Normal, glm::vec3(0, 0, -1), 0.01f);
        EXPECT_NEAR(hits[1].Position.z, 9.5f, 0.02f);
        EXPECT_EQ(physics.Cast(cast)->Entity, sensor);
        // The predicate chooses the bodies that count. The farthest one is found although others
        // stand before it, and one off the path never blocks.
        EXPECT_TRUE(physics.IsBlocked(cast, [&](Entity body) { return body == far; }));
        EXPECT_FALSE(physics.IsBlocked(cast, [&](Entity body) { return body == beside; }));
        cast.TriggerParts = Triggers::Ignored;
        EXPECT_EQ(physics.Cast(cast)->Entity, near);
        cast.Filter = {2, 2};
        EXPECT_EQ(physics.Cast(cast)->Entity, near); // its filter accepts everything
        // A filter of zero matches nothing, not even bodies that accept everything.
        cast.Filter = CollisionFilter::Zero();
        EXPECT_FALSE(physics.Cast(cast));
    }
    ray.Filter = {4, 4};
    // The filter belongs to the whole collider: 4 and 2 share no bit, so both parts of the middle
    // body are passed over.
    EXPECT_THAT(Bodies(physics.CastAll(ray)), ElementsAre(sensor, near, far));
}

TEST_F(PhysicsQueries, SeeTheWorldAsTheSimulationLeftIt) {
    Entity body = Dynamic({0, 0, 0}, Ball);
    // One step moves the ball by 1 m, so it covers z from 0.5 to 1.5. The ray at 1.4 meets it, the
    // one at 0.4 doesn't.
    Velocity(body).Linear = {0, 0, 50};
    Step();
    auto isAt = [&](float z) { return physics.Cast({.From = {0, 5, z}, .To = {0, -5, z}}).has_value(); };
    EXPECT_TRUE(isAt(1.4f));
    EXPECT_FALSE(isAt(0.4f));
    entities.Get<LocalTransform>(body).Position = {0, 0, 20};
    // A transform that was just written doesn't count until the next step, which moves the ball on
    // from 20 to 21.
    EXPECT_TRUE(isAt(1.4f));
    Step();
    EXPECT_TRUE(isAt(21));
    EXPECT_FALSE(isAt(1.4f));
}

TEST_F(PhysicsQueries, SpheresFindEveryPartWithItsDistance) {
    PhysicsCollider dumbbell(SphereShape{.Center = {-2, 0, 0}});
    dumbbell.Parts.push_back({SphereShape{.Center = {2, 0, 0}, .Radius = 1.5f}});
    Entity two = Fixed({0, 0, 0}, dumbbell);
    Entity around = Fixed({0, 0, 0}, PhysicsCollider(BoxShape{.Size = {1, 2, 3}}));
    Fixed({0, 0, 0}, PhysicsCollider(SphereShape{}, {}, Sensor));
    Step();
    auto hits = physics.OverlapSphere({0, 0, 0}, 2, {}, Triggers::Ignored);
    // Hits are not sorted by distance: these are 1.5, 0.5 and -0.5 away.
    ASSERT_THAT(Bodies(hits), ElementsAre(two, two, around));
    EXPECT_NEAR(hits[0].Distance, 1.5f, 0.001f);
    EXPECT_CLOSE(hits[0].Position, glm::vec3(-1.5f, 0, 0), 0.001f);
    EXPECT_NEAR(hits[1].Distance, 0.5f, 0.001f);
    EXPECT_EQ(hits[1].Part, 1);
    EXPECT_NEAR(hits[2].Distance, -0.5f, 0.05f); // as deep inside as to the nearest side
    // Now the sensor counts too.
    EXPECT_THAT(physics.OverlapSphere({0, 0, 0}, 2), SizeIs(4));

    Entity hero = Fixed({0, 0, 9}, PhysicsCollider(CapsuleShape{{0, 1, 0}, {0, -1, 0}, 0.4f}));
    Step();
    auto own = physics.OverlapSphere({0, 0.5f, 9}, 0.5f);
    ASSERT_THAT(Bodies(own), ElementsAre(hero));
    // The point lies on the capsule's axis, so it is as deep inside as the radius. Every direction
    // sideways is equally near, which leaves just the height to be checked.
    EXPECT_NEAR(own[0].Distance, -0.4f, 0.001f);
    EXPECT_NEAR(own[0].Position.y, 0.5f, 0.001f);
}

TEST(PhysicsCollider, TellsItsBoundsAndNearestPoints) {
    PhysicsCollider collider(BoxShape{.Center = {1, 0, 0}, .Size = {2, 4, 6}});
    EXPECT_EQ(collider.TypeName(), "Box");
    EXPECT_CLOSE(collider.Bounds().Min, glm::vec3(0, -2, -3), 0.001f);
    EXPECT_CLOSE(collider.Bounds().Max, glm::vec3(2, 2, 3), 0.001f);
    EXPECT_CLOSE(collider.NearestPoint({5, 0, 0}, 10)->Position, glm::vec3(2, 0, 0), 0.001f);
    EXPECT_NEAR(collider.NearestPoint({5, 0, 0}, 10)->Distance, 3, 0.001f);
    // The box ends 3 away, beyond the limit of 2, so there is no answer.
    EXPECT_FALSE(collider.NearestPoint({5, 0, 0}, 2));
    // The largest float serves as no limit at all, though its square would overflow to infinity.
    EXPECT_TRUE(collider.NearestPoint({5000, 0, 0}, std::numeric_limits<float>::max()));

    collider.Parts.push_back({SphereShape{.Center = {4, 0, 0}}});
    EXPECT_EQ(collider.TypeName(), "Compound");
    // The nearest part wins: the sphere ends at x = 4.5, while the box is still 3 away.
    EXPECT_NEAR(collider.NearestPoint({5, 0, 0}, 10)->Distance, 0.5f, 0.001f);
    EXPECT_FLOAT_EQ(collider.Bounds().Max.x, 4.5f);
    EXPECT_EQ(collider.Find<CapsuleShape>(), nullptr);
    EXPECT_FALSE(PhysicsCollider().NearestPoint({}, 10));
}

TEST(PhysicsMass, SpreadsOverTheParts) {
    PhysicsMass ball = PhysicsMass::Of(PhysicsCollider(SphereShape{.Center = {1, 0, 0}, .Radius = 2}), 10);
    EXPECT_FLOAT_EQ(ball.InverseMass, 0.1f);
    EXPECT_CLOSE(ball.CenterOfMass, glm::vec3(1, 0, 0), 0.001f);
    // A solid ball has 2/5 m r^2 = 0.4 * 10 * 4 = 16 about each axis.
    EXPECT_CLOSE(ball.InverseInertia, glm::vec3(1 / 16.0f), 0.001f);

    PhysicsCollider dumbbell(BoxShape{.Center = {0, 0, -1}});
    dumbbell.Parts.push_back({BoxShape{.Center = {0, 0, 3}}});
    PhysicsMass both = PhysicsMass::Of(dumbbell, 2);
    // Equal cubes share the mass, 1 kg each, so the centre is midway between z = -1 and 3.
    EXPECT_CLOSE(both.CenterOfMass, glm::vec3(0, 0, 1), 0.001f);
    // The principal axes may come in another order, so the values are turned back to the
    // collider's axes, and abs drops the signs this brings.
    glm::vec3 inertia = glm::abs(both.InertiaOrientation * (1.0f / both.InverseInertia));
    // A unit cube of 1 kg has 1/6 about its centre. Lying 2 m from the common centre adds 1 * 2^2
    // = 4 about x and y, but nothing about z.
    EXPECT_CLOSE(inertia, glm::vec3(2 * (4 + 1 / 6.0f), 2 * (4 + 1 / 6.0f), 2 / 6.0f), 0.01f);

    // An upright capsule keeps its axes, or it could not be righted by them.
    EXPECT_EQ(
        PhysicsMass::Of(PhysicsCollider(CapsuleShape{{0, 2, 0}, {0, 0, 0}, 0.5f}), 80).InertiaOrientation,
        Math::Identity);
}
