// The smallest world with physics: a few bodies fall on a floor, and a system of its own prints where they
// are.
#include "engine/ecs/world.h"
#include "engine/physics/physics_systems.h"

using namespace Engine;

namespace {

struct Printed {
    const char* Name;
};

/// Every tenth step, once the bodies have moved.
class PrintSystem : public System {
    void OnUpdate() override {
        if (_step++ % 10 != 0) return;
        fmt::print("{:4.1f} s", World().Time.ElapsedTime);
        for (auto [entity, printed, transform] : Entities().Each<const Printed, const LocalTransform>())
            fmt::print("   {} at {:5.2f} m", printed.Name, transform.Position.y);
        fmt::print("\n");
    }
    int _step = 0;
};

void Drop(EntityManager& entities, const char* name, ColliderShape shape, float height, float bounce) {
    PhysicsCollider collider(shape, {}, {.Restitution = bounce});
    entities.Create(Printed{name}, LocalTransform{{height, height, 0}}, collider, PhysicsVelocity{},
                    PhysicsMass::Of(collider, 1));
}

} // namespace

int main() {
    World world("Example", {Physics::Order});
    world.AddSystem<PrintSystem>("PhysicsGroup");

    world.Entities.Create(LocalTransform{{0, -0.5f, 0}}, PhysicsCollider(BoxShape{.Size = {20, 1, 20}}));
    Drop(world.Entities, "box", BoxShape{}, 2, 0);
    Drop(world.Entities, "ball", SphereShape{}, 4, 0.6f);
    Drop(world.Entities, "capsule", CapsuleShape{}, 6, 0);

    for (int frame = 0; frame < 150; frame++)
        world.Update(0.02);
}
