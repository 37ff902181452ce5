// Ties each animated entity of the match to its running controller, which is too alive to be a component.
#pragma once

#include "engine/ecs/entity.h"
#include "foundation/characters/animation_controller.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarvelAnimationRuntimeStorage {
public:
    static QuarvelAnimationRuntimeStorage& Instance();

    /// Replaces what the entity had.
    void RegisterController(Engine::Entity entity, std::unique_ptr<IAnimationRuntimeController> controller);
    /// Null when the entity has none.
    IAnimationRuntimeController* GetController(Engine::Entity entity) const;
    void Cleanup() { _entityControllers.clear(); }

private:
    std::unordered_map<Engine::Entity, std::unique_ptr<IAnimationRuntimeController>> _entityControllers;
};

} // namespace Quarvel::Gameplay::Core::Logic
