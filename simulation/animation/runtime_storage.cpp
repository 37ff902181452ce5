/*
 * Keeps one animation controller for each entity in a single table, which is built on the first
 * call of Instance().
 */
#include "simulation/animation/runtime_storage.h"

namespace Quarvel::Gameplay::Core::Logic {

QuarvelAnimationRuntimeStorage& QuarvelAnimationRuntimeStorage::Instance() {
    static QuarvelAnimationRuntimeStorage instance;
    return instance;
}

void QuarvelAnimationRuntimeStorage::RegisterController(
    Engine::Entity entity, std::unique_ptr<IAnimationRuntimeController> controller) {
    // A second registration replaces the entity's controller; raw pointers that GetController gave
    // out earlier don't keep the old one alive.
    _entityControllers[entity] = std::move(controller);
}

IAnimationRuntimeController* QuarvelAnimationRuntimeStorage::GetController(Engine::Entity entity) const {
    auto found = _entityControllers.find(entity);
    return found == _entityControllers.end() ? nullptr : found->second.get();
}

} // namespace Quarvel::Gameplay::Core::Logic
