/*
 * Passes the steps of a simulation on to the hidden Simulation object and hands out the events
 * that it collected. Build, Simulate and Export work on that same object, and Reset replaces it.
 */
#include "engine/physics/physics_world.h"

#include "engine/physics/simulation.h"

namespace Engine {

PhysicsWorld::PhysicsWorld() : _simulation(std::make_unique<Simulation>()) {}
// Defined here because unique_ptr needs the complete Simulation type to delete it.
PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Build(EntityManager& entities) {
    _simulation->Build(entities, Gravity);
}

void PhysicsWorld::Simulate(float deltaTime) {
    _simulation->Simulate(*this, deltaTime);
    // Hooks are dropped after the simulation that used them, so a system has to add its own again
    // before the next.
    PairFilters.clear();
    ContactModifiers.clear();
}

void PhysicsWorld::Export(EntityManager& entities) {
    _simulation->Export(entities);
}

void PhysicsWorld::Reset() {
    // Spans of events handed out before point into the old object and end with it. Gravity and the
    // hooks stay.
    _simulation = std::make_unique<Simulation>();
}

std::span<const CollisionEvent> PhysicsWorld::CollisionEvents() const {
    return _simulation->Collisions;
}
std::span<const TriggerEvent> PhysicsWorld::TriggerEvents() const {
    return _simulation->Triggers;
}
std::span<const JointImpulseEvent> PhysicsWorld::JointImpulseEvents() const {
    return _simulation->JointImpulses;
}

namespace {

// Copies the events in their order, but the Points of a copied collision are still a view of the
// simulation's memory.
template<class Event>
std::vector<Event> Of(Entity entity, std::span<const Event> events) {
    std::vector<Event> own;
    std::copy_if(events.begin(), events.end(), std::back_inserter(own),
                 [&](const Event& event) { return event.EntityA == entity || event.EntityB == entity; });
    return own;
}

} // namespace

std::vector<CollisionEvent> PhysicsWorld::CollisionEventsOf(Entity entity) const {
    return Of(entity, CollisionEvents());
}
std::vector<TriggerEvent> PhysicsWorld::TriggerEventsOf(Entity entity) const {
    return Of(entity, TriggerEvents());
}

} // namespace Engine
