// A template of the content has up to three kinds of component beside each other: the shared entity component
// says what it is, a shared config how it becomes entities, and one layer config a side (the simulation, the
// views) fills the entity in. MatchCreator brings them together.
#pragma once

#include "foundation/configs/level_storage.h"
#include "foundation/configs/shared_entity_components.h"

namespace Quarvel {

/// TMeta is the shared entity component.
template<class TMeta>
class BaseSharedConfig : public Engine::SceneComponent {
public:
    const TMeta& Meta() const {
        if (const TMeta* meta = Object().template Find<TMeta>()) return *meta;
        throw std::logic_error(Object().Path() + " has no " + Engine::TypeName<TMeta>());
    }
    int Id() const { return Meta().Id(); }
};

/// TStorage tells the sides apart: ILogicComponentStorage or IPresentationComponentStorage. TData is the init
/// data of a config; its NetworkId is always that of the entity to fill in, and Postfix() tells its objects
/// from others.
template<class TStorage, class TData>
class BaseLayerConfig : public Engine::SceneComponent {
public:
    virtual void Init(TStorage& storage, const TData& data) = 0;
};

/// Finds the configs of one side.
class IConfigLoader {
public:
    explicit IConfigLoader(const CoreConfigLogicStorage& levels) : Levels(levels) {}
    virtual ~IConfigLoader() = default;

    const CoreConfigLogicStorage& Levels;

    /// The T on the template with this id, or null. Each call means a new entity: its layer config must be
    /// initialised before the next call.
    template<class T>
    T* GetConfigData(int id) {
        Engine::SceneObject* object = GetConfigObject(id);
        return object ? object->Find<T>() : nullptr;
    }
    /// The same for an object that stands in the level.
    virtual void InitConfigData(Engine::SceneObject& instance) = 0;
    /// Two kinds of view may show one match in one process, each with its layer configs on the same objects.
    virtual bool IsOwnLayer(const Engine::SceneComponent& /*layerConfig*/) const { return true; }

protected:
    virtual Engine::SceneObject* GetConfigObject(int id) = 0;
};

} // namespace Quarvel
