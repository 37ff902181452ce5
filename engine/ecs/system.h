// A system does one thing to the entities of its world each time its group runs.
//
// It starts running in the first update after it was switched on, or after the entities that it requires came
// back, and stops in the first update after that ended. An exception ends the update, not the step.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ecs/entity_manager.h"

namespace Engine {

class World;

class System {
public:
    virtual ~System() = default;

    /// The switch. Switched off during a step, a system doesn't run later in that step.
    bool Enabled = true;

    /// What this system is called: "Quarvel.Gameplay.Core.Logic" and "HpSystem".
    std::string Namespace;
    std::string Name;

    bool IsRunning() const { return _isRunning; }
    void Update();
    /// Runs the stop hook now when it is due, here and in the members of a group.
    virtual void DeliverStops();

    virtual void OnCreate() {}
    virtual void OnStartRunning() {}
    virtual void OnUpdate() = 0;
    virtual void OnStopRunning() {}
    virtual void OnDestroy() {}

protected:
    Engine::World& World() const { return *_world; }
    EntityManager& Entities() const { return *_entities; }
    /// The length of the current step in seconds.
    float DeltaTime() const;

    /// From now on the system runs only while the query finds something.
    template<class... Terms>
    void RequireForUpdate() {
        _requirements.push_back([this] { return !Entities().template Each<Terms...>().IsEmpty(); });
    }

private:
    friend class World;
    friend class SystemGroup;
    void Stop();

    Engine::World* _world = nullptr;
    EntityManager* _entities = nullptr;
    bool _isRunning = false;
    std::vector<std::function<bool()>> _requirements;
};

/// Updates its members in order. A group that stops, stops them all.
class SystemGroup : public System {
public:
    std::vector<System*> Members;

    void OnUpdate() override;
    void OnStopRunning() override;
    void DeliverStops() override;
};

} // namespace Engine
