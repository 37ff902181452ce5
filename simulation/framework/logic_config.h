// A logic config writes the components of the entities that are made from its template. It derives from
// BaseLogicConfig for the init data of its kind; smaller components beside and below it add theirs, as
// BaseLogicAuthoring.
//
// What an entity always has from the start is baked instead, see engine/scenes/baker.h.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "engine/scenes/baker.h"
#include "foundation/configs/shared_config.h"
#include "foundation/contracts/logic_handler.h"
#include "simulation/basics/entities.h"
#include "simulation/framework/perks.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Leads from an entity to its config until the match is made.
struct ConfigLinker {
    int Id = 0;
    bool IsScene = false; ///< the entity stands in the level itself; else it is the template of others
};

/// The entity that is being made. Its components are written through the buffer, before the first step.
struct NewEntity {
    Engine::Entity Entity;
    CommandBuffer* Buffer = nullptr;
    EntityManager* Manager = nullptr; ///< to read what was baked
    const CoreConfigLogicStorage* Levels = nullptr;

    template<class T>
    void Add(T component = {}) const {
        Buffer->Add(Entity, std::move(component));
    }
    /// The scene that further entities belong to, to go when this one goes.
    Engine::Entity Scene() const {
        auto* tag = Manager->Find<SceneTag>(Entity);
        return tag ? tag->Scene : Engine::Entity();
    }
};

class ILogicEntityConfig {
public:
    virtual ~ILogicEntityConfig() = default;
    /// One config object serves all entities of its template, one after the other.
    virtual void SetManager(const NewEntity& entity) = 0;
};

class BaseLogicAuthoring : public SceneComponent {
public:
    virtual void Init(const NewEntity& entity) = 0;
};

template<class TData>
class BaseLogicConfig : public BaseLayerConfig<ILogicComponentStorage, TData>, public ILogicEntityConfig {
public:
    void SetManager(const NewEntity& entity) final { _entity = entity; }

    void Init(ILogicComponentStorage& storage, const TData& data) final {
        _data = &data;
        if (!Init(data, _entity, storage)) return;
        for (auto* authoring : this->Object().template FindAllInTree<BaseLogicAuthoring>()) {
            // The objects of a level stand below it, but each has a config of its own.
            bool isOurs = authoring->Object().template FindInParents<ILogicEntityConfig>() == this;
            if (isOurs && authoring->IsEnabled()) authoring->Init(_entity);
        }
        // Heroes and abilities bring perks of their own; others only hand on their hero's.
        if constexpr (requires { data.PerkData(); })
            PerkUtils::AddPerkInitData(*_entity.Buffer, _entity.Entity, data.PerkData());
    }

    /// Of the entity that is being made: for the smaller components.
    const TData& Data() const { return *_data; }

    void Bake(Baker& baker) override {
        auto* shared = this->Object().template Find<ISharedEntityComponent>();
        baker.Add(ConfigLinker{shared ? shared->Id() : -1, this->Object().Scene() != nullptr});
    }

protected:
    /// False when the entity has no place in this match and was dropped.
    virtual bool Init(const TData& data, const NewEntity& entity, ILogicComponentStorage& storage) = 0;

private:
    NewEntity _entity;
    const TData* _data = nullptr;
};

} // namespace Quarvel::Gameplay::Core::Logic
