// Lets whoever fills a list hear the keys of one item, which needs no class of its own for that:
// "Tap": "Do(Delete)".
#pragma once

#include <functional>

#include "engine/scenes/actions.h"
#include "engine/scenes/scene_component.h"

namespace Quarvel {

class ItemActions final : public Engine::SceneComponent {
public:
    void Do(const std::string& name) {
        // A copy, since the action may bind the item anew.
        if (Actions.contains(name)) std::function(Actions.at(name))();
    }
    ACTIONS(ItemActions, Do);

    std::map<std::string, std::function<void()>> Actions;
};

} // namespace Quarvel
