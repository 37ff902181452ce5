// A world: entities, and the systems that run over them once a frame.
//
// A frame runs InitializationGroup, then SimulationGroup: the playback of its command buffers, FixedStepGroup
// as often as whole steps fit into the time that has passed, and the world matrices.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ecs/command_buffer.h"
#include "engine/ecs/system.h"
#include "engine/ecs/system_order.h"

namespace Engine {

struct WorldTime {
    double ElapsedTime = 0; ///< seconds; inside a fixed step, those of the steps so far
    float DeltaTime = 0;    ///< seconds; inside a fixed step, its length
};

/// Hands out command buffers and plays them, in the order in which they were handed out, when it updates.
class CommandBufferSystem : public System {
public:
    CommandBuffer& CreateCommandBuffer();
    void OnUpdate() override;

private:
    std::vector<std::unique_ptr<CommandBuffer>> _buffers;
};

class BeginSimulationCommandBufferSystem : public CommandBufferSystem {};
class EndFixedStepCommandBufferSystem : public CommandBufferSystem {};

/// Runs its members 0 to n times a frame. Time that passes while it is switched off is not caught up.
class FixedStepGroup : public SystemGroup {
public:
    double Step = 0.02;

    void OnStartRunning() override { _due = 0; }
    void OnUpdate() override;

private:
    double _due = 0;
    double _elapsed = 0;
};

class World {
public:
    /// Makes every system that the tables name; without tables, a world holds the engine's own groups only.
    explicit World(std::string name, const std::vector<SystemOrder>& order = {});
    World(const World&) = delete;
    ~World();

    /// One frame.
    void Update(double deltaTime);
    /// Runs the stop hooks of all systems that were switched off and haven't been updated since.
    void DeliverStops();

    /// Adds one system to the end of a group, for small worlds without a table.
    template<class T>
    T& AddSystem(std::string_view group = "FixedStepGroup") {
        return static_cast<T&>(AddSystem(std::make_unique<T>(), TypeName<T>(), group));
    }
    /// Null when the world has no system of this name or class.
    System* FindSystem(std::string_view name) const;
    template<class T>
    T* FindSystem() const {
        for (auto& system : _systems) {
            if (auto* found = dynamic_cast<T*>(system.get())) return found;
        }
        return nullptr;
    }
    template<class T>
    T& GetSystem() const {
        if (T* system = FindSystem<T>()) return *system;
        throw std::out_of_range("the world has no " + TypeName<T>());
    }
    /// In the order of their creation, groups included.
    const std::vector<std::unique_ptr<System>>& Systems() const { return _systems; }

    const std::string Name;
    EntityManager Entities;
    WorldTime Time;
    double MaximumDeltaTime = 1.0 / 3.0; ///< a longer frame counts as this long

    /// The world that static helpers mean. Whoever makes one sets it; it forgets a world that is destroyed.
    static World* Default;

private:
    System& AddSystem(std::unique_ptr<System> system, const std::string& fullName, std::string_view group);
    System& Make(std::string_view name, std::string_view groupNamespace);
    void Fill(const std::vector<SystemOrder>& order);

    std::vector<std::unique_ptr<System>> _systems;
    std::vector<System*> _roots;
};

} // namespace Engine
