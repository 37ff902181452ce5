// Idle copies of an item's template. A list has a pool of its own, or shares one with all lists of that
// template.
#pragma once

#include "client/view_components/lists/item_view.h"

namespace Quarvel {

class ItemPool {
public:
    /// Idle items stay where they are, unless there is a place for them.
    ItemPool(const Engine::SceneObject& original, DependencyManager& services,
             Engine::SceneObject* idlePlace = nullptr)
        : _original(&original), _services(services), _idlePlace(idlePlace) {}
    /// Lives as long as the services.
    static ItemPool& Shared(const Engine::SceneObject& original, DependencyManager& services);

    void MakeInAdvance(int count, Engine::SceneObject& container);
    /// The last child of the container: injected, and neither active nor with its widgets initialised. The
    /// one that came back last goes first.
    ItemView& Take(Engine::SceneObject& container);
    void GiveBack(ItemView& view);

private:
    ItemView& Make(Engine::SceneObject& container);

    Engine::Ref<const Engine::SceneObject> _original;
    DependencyManager& _services;
    Engine::Ref<Engine::SceneObject> _idlePlace;
    std::vector<Engine::Ref<ItemView>> _idle;
};

} // namespace Quarvel
