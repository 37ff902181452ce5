// Copies a tree of scene objects. References between its parts lead to the copies, all others stay.
#pragma once

#include <unordered_map>

#include "engine/scenes/scene_object.h"

namespace Engine {

class TreeCopy {
public:
    /// The copy stands in no scene yet.
    static std::unique_ptr<SceneObject> Make(const SceneObject& original);

private:
    std::unique_ptr<SceneObject> MakeObject(const SceneObject& original);
    void CopyFields();

    std::vector<std::pair<SceneComponent*, SceneComponent*>> _components;
    std::unordered_map<const Referable*, Referable*> _copies;
};

} // namespace Engine
