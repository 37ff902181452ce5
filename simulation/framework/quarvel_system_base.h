// What every system of a match derives from. A system needs no header: it is one class in one .cpp, which
// registers it, and the table in system_order.cpp says when it runs.
//
// It starts in the first step of a match and stops after the last one, so one object serves many matches.
#pragma once

#include "engine/ecs/world.h"
#include "engine/physics/physics_world.h"
#include "engine/random/random.h"
#include "foundation/contracts/handler_systems.h"
#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarvelSystemBase : public System {
public:
    bool IsStarted() const { return _isStarted; }
    static bool IsEntityEnabled(const EntityManager& entities, Entity entity);
    static void SetEntityEnabled(EntityManager& entities, Entity entity, bool enabled);

    void OnStartRunning() override;
    void OnStopRunning() override { Cleanup(); }
    void OnDestroy() override { Cleanup(); }

protected:
    // What a system does when a match starts and ends.
    virtual void InitializeInternal() {}
    virtual void CleanupInternal() {}
    /// Whether a start that follows a start cleans up first.
    virtual bool NeedCleanupOnInitialize() const { return true; }

    /// Entities that belong to the system and go with the match.
    void AddMatchBuffer(Entity entity) { _matchEntities.push_back(entity); }
    /// Played at the end of the step.
    CommandBuffer& CreateCommandBuffer();

    // These work at once.
    bool IsEntityEnabled(Entity entity) const { return IsEntityEnabled(Entities(), entity); }
    void SetEntityEnabled(Entity entity, bool enabled) { SetEntityEnabled(Entities(), entity, enabled); }
    /// A ragdoll with all its parts.
    void SetEnabled(Entity ragdoll, const RagdollChildEntityData& parts, bool enabled);
    void MarkTeleporting(Entity entity) { Entities().SetEnabled<TeleportationTag>(entity, true); }

    // The entity by which this one notices what is near, if it has one. Moved to its owner, it keeps its
    // rotation.
    void TryActivateDetector(Entity owner, float detectionRadius, bool moveToOwner);
    void TryChangeDetectorActiveState(Entity owner, bool isActive, bool moveToOwner);
    void TryTeleportDetectorToOwner(Entity owner, Entity detector);

    /// In the world.
    glm::vec3 PositionOf(Entity entity) const;

    /// Where bodies are and what they touched, as of this step's simulation.
    PhysicsWorld& Physics() const { return *Entities().GetSingleton<PhysicsWorldSingleton>(); }

    /// The first call decides the match.
    void FinishGame(Team winner);

private:
    void Cleanup();

    bool _isStarted = false;
    std::vector<Entity> _matchEntities;
    EndFixedStepCommandBufferSystem* _commandBuffers = nullptr;
};

/// Does its work once, in the first step of each match.
class QuarvelInitializationSystemBase : public QuarvelSystemBase {
public:
    void OnStartRunning() final;
    void OnUpdate() final {}

protected:
    virtual void Initialize() = 0;
};

/// Shows the state of the match to the players.
class QuarvelOutputSystemBase : public QuarvelSystemBase, public IOutputHandlerSystem {
public:
    void Init(ILogicOutput* handler) final { _handler = handler; }

protected:
    /// Null between matches.
    ILogicOutput* Handler() const { return _handler; }

private:
    ILogicOutput* _handler = nullptr;
};

/// Drives the bots. They draw the same chances in every match.
class QuarvelAISystemBase : public QuarvelSystemBase {
public:
    void OnStartRunning() override;

protected:
    static constexpr std::uint32_t Seed = 31682556;
    Random::Xorshift _random{Seed};
};

} // namespace Quarvel::Gameplay::Core::Logic
