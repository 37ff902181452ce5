// A world with physics and the bodies that its tests are made of.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/ecs/world.h"
#include "engine/math/rotation.h"
#include "engine/physics/physics_systems.h"

namespace Engine {

constexpr PhysicsMaterial Sensor{.Response = CollisionResponse::RaiseTriggerEvents};

class PhysicsTest : public testing::Test {
protected:
    // Must stay above the two members below: both are taken from this world, and members are
    // initialised in the order of their declaration.
    World world{"Test", {Physics::Order}};
    EntityManager& entities = world.Entities;
    PhysicsWorld& physics = *entities.GetSingleton<PhysicsWorldSingleton>();

    void Step(int count = 1) {
        // An update is 0.02 s long, so 50 steps make one second and a body at 1 m/s moves 1 m in
        // Step(50).
        for (int i = 0; i < count; i++)
            world.Update(0.02);
    }
    Entity Fixed(glm::vec3 position, PhysicsCollider collider) {
        return entities.Create(LocalTransform{position}, std::move(collider));
    }
    /// Its top lies at height 0.
    Entity Floor(PhysicsMaterial material = {}) {
        return Fixed({0, -0.5f, 0}, PhysicsCollider(BoxShape{.Size = {100, 1, 100}}, {}, material));
    }
    Entity Dynamic(glm::vec3 position, PhysicsCollider collider, float mass = 1) {
        // The mass is worked out before the collider is moved away. Inside the call below the
        // order of the arguments is not fixed, so it could read a collider that is already empty.
        PhysicsMass spread = PhysicsMass::Of(collider, mass);
        return entities.Create(LocalTransform{position}, std::move(collider), PhysicsVelocity{}, spread);
    }
    /// Dynamic, but nothing pulls it down.
    Entity Floating(glm::vec3 position, PhysicsCollider collider, float mass = 1) {
        Entity body = Dynamic(position, std::move(collider), mass);
        entities.Add(body, PhysicsGravityFactor{0});
        return body;
    }

    glm::vec3 Position(Entity entity) { return entities.Get<LocalTransform>(entity).Position; }
    glm::quat Rotation(Entity entity) { return entities.Get<LocalTransform>(entity).Rotation; }
    PhysicsVelocity& Velocity(Entity entity) { return entities.Get<PhysicsVelocity>(entity); }
};

// Its radius is 0.5, and the cube's sides are 1, so the surfaces lie half a metre from the body's
// position.
inline const PhysicsCollider Ball(SphereShape{});
inline const PhysicsCollider Cube(BoxShape{});

} // namespace Engine

// A failure evaluates a once more for the message, so it should have no side effects.
#define EXPECT_CLOSE(a, b, tolerance)                                                                        \
    EXPECT_LT(glm::distance(a, b), tolerance)                                                                \
        << #a " is " << ::testing::PrintToString((a)[0]) << ", " << (a)[1] << ", " << (a)[2]
