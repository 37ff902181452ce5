// The views of a list's items that aren't in use. Making one is slow, so they are used again.
#pragma once

#include "client/view_components/lists/item_view.h"
#include "foundation/pools/object_pool.h"

namespace Quarvel {

class ItemPool {
public:
    /// Idle items stay where they are. Shared ones go into the pool of all lists, under the template's name.
    ItemPool(Engine::SceneObject& original, DependencyManager& services, bool isShared);

    void MakeInAdvance(int count, Engine::SceneObject& container);
    /// The last child of the container: injected, and neither active nor with its widgets initialised. The
    /// one that came back last goes first.
    ItemView& Take(Engine::SceneObject& container);
    void GiveBack(ItemView& view);

private:
    ItemView& Make(Engine::SceneObject& container);

    Engine::Ref<Engine::SceneObject> _original;
    DependencyManager& _services;
    std::shared_ptr<IGameObjectPool> _shared;
    std::vector<Engine::Ref<ItemView>> _idle;
};

} // namespace Quarvel
