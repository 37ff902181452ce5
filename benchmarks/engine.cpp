// What the engine costs by itself: an entity in a query, one that comes and goes, an empty query, and what
// the entities add to a physics step.
#include <btBulletDynamicsCommon.h>

#include "benchmarks/measure.h"
#include "engine/ecs/world.h"
#include "engine/physics/physics_systems.h"

using namespace Engine;

namespace {

struct Position {
    float X = 0, Y = 0, Z = 0;
};
struct Velocity {
    float X = 1, Y = 1, Z = 1;
};
struct Mass {
    float Value = 2;
};
struct Extra {
    int Value = 0;
};
struct More {
    double Value = 0;
};
// Given to no entity, so a query for it finds nothing.
struct Nobody {
    int Value = 0;
};

void Iterate() {
    EntityManager entities;
    for (int i = 0; i < 10000; i++)
        entities.Create(Position{}, Velocity{}, Mass{});
    double time = Measure(200, 10000, [&] {
        for (auto [entity, position, velocity, mass] : entities.Each<Position, Velocity, Mass>()) {
            position.X += velocity.X * mass.Value;
            velocity.Y += position.Y;
            mass.Value *= 0.999f;
        }
    });
    Report("iterate", time, "ns");
}

void Churn() {
    EntityManager entities;
    std::vector<Entity> made(10000);
    double time = Measure(50, 10000, [&] {
        for (Entity& entity : made)
            entity = entities.Create(Position{}, Velocity{}, Mass{}, Extra{}, More{});
        // Destroying starts once all 10000 exist and leaves the manager empty for the next pass.
        // The figure is for creating and destroying one entity together.
        for (Entity entity : made)
            entities.Destroy(entity);
    });
    Report("churn", time, "ns");
}

void EmptyQuery() {
    EntityManager entities;
    entities.Create(Position{});
    int found = 0;
    double time = Measure(50, 100000, [&] {
        for (int i = 0; i < 100000; i++) {
            for (auto [entity, nobody] : entities.Each<Nobody, With<Position>>())
                found += nobody.Value;
        }
    });
    // The sum is still zero and doesn't change the figure, but adding it makes use of the loop's
    // result, which could otherwise be optimised away.
    Report("empty-query", time + found, "ns");
}

/// 150 boxes that fall on a heap, one after another.
constexpr int Boxes = 150, Steps = 250;
// Layers of five by five, by integer division: box 37 has column 37 % 5 = 2, layer 37 / 25 = 1 and
// row 7 % 5 = 2, which gives {2.1, 2.2, 2.1}.
glm::vec3 PlaceOf(int box) {
    return {box % 5 * 1.05f, 1 + box / 25 * 1.2f, box / 5 % 5 * 1.05f};
}

double StepOfEntities() {
    World world("Benchmark", {Physics::Order});
    // The floor's middle is half a metre down and it is one thick, so its top is at zero. Without
    // a velocity and a mass it stays there.
    world.Entities.Create(LocalTransform{{0, -0.5f, 0}}, PhysicsCollider(BoxShape{.Size = {100, 1, 100}}));
    PhysicsCollider box(BoxShape{});
    for (int i = 0; i < Boxes; i++)
        world.Entities.Create(LocalTransform{PlaceOf(i)}, box, PhysicsVelocity{}, PhysicsMass::Of(box, 1));
    // One run only, since the boxes fall meanwhile: a second would start from the heap that the
    // first left.
    return Measure(1, Steps, [&] {
        for (int i = 0; i < Steps; i++)
            world.Update(0.02);
    });
}

double StepOfBullet() {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    world.setGravity({0, -9.81f, 0});
    // Bullet takes half the size, so this is again a floor of 100 by 1 by 100.
    btBoxShape floorShape({50, 0.5f, 50}), boxShape({0.5f, 0.5f, 0.5f});
    btVector3 inertia;
    boxShape.calculateLocalInertia(1, inertia);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    auto add = [&](float mass, btCollisionShape& shape, const glm::vec3& at) {
        bodies.push_back(std::make_unique<btRigidBody>(mass, nullptr, &shape, inertia));
        bodies.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), {at.x, at.y, at.z}));
        bodies.back()->setActivationState(DISABLE_DEACTIVATION);
        bodies.back()->setFriction(std::sqrt(0.5f)); // Bullet multiplies the two
        world.addRigidBody(bodies.back().get());
    };
    add(0, floorShape, {0, -0.5f, 0});
    for (int i = 0; i < Boxes; i++)
        add(1, boxShape, PlaceOf(i));
    double time = Measure(1, Steps, [&] {
        // With no substeps allowed, Bullet takes the 0.02 s as one step instead of cutting time
        // into its fixed 1/60 s.
        for (int i = 0; i < Steps; i++)
            world.stepSimulation(0.02f, 0);
    });
    // The bodies are declared after the world and so are freed before it, which would leave it
    // with dangling pointers.
    for (auto& body : bodies)
        world.removeRigidBody(body.get());
    return time;
}

void PhysicsRatio() {
    double ours = 1e300, bare = 1e300;
    // The two take turns, and the shortest of ten counts, since other work on the machine only
    // adds time.
    for (int run = 0; run < 10; run++) {
        ours = std::min(ours, StepOfEntities());
        bare = std::min(bare, StepOfBullet());
    }
    Report("physics-step", ours / 1000, "us");
    Report("physics-ratio", ours / bare, "x");
}

} // namespace

int main() {
    Iterate();
    Churn();
    EmptyQuery();
    PhysicsRatio();
}
