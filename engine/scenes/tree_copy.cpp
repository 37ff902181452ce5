/*
 * Copies a tree in two passes: the first builds the objects and components and notes which copy
 * belongs to which original, the second fills in the components' fields, since a field may refer
 * to a part that is built later.
 */
#include "engine/scenes/tree_copy.h"

namespace Engine {

std::unique_ptr<SceneObject> TreeCopy::Make(const SceneObject& original) {
    TreeCopy copy;
    auto made = copy.MakeObject(original);
    copy.CopyFields();
    return made;
}

std::unique_ptr<SceneObject> TreeCopy::MakeObject(const SceneObject& original) {
    auto copy = std::make_unique<SceneObject>(original.Name);
    copy->Layer = original.Layer;
    copy->LocalPosition = original.LocalPosition;
    copy->LocalRotation = original.LocalRotation;
    copy->LocalScale = original.LocalScale;
    copy->_isActive = original._isActive;
    _copies[&original] = copy.get();
    for (auto& component : original._components) {
        SceneComponent& made = copy->Add(component->TypeInfo());
        made.SetEnabled(component->IsEnabled());
        _components.emplace_back(component.get(), &made);
        _copies[component.get()] = &made;
    }
    for (auto& child : original._children)
        copy->Adopt(MakeObject(*child));
    return copy;
}

void TreeCopy::CopyFields() {
    // A target inside the tree is swapped for its copy; one outside, or none, is not in the map,
    // and the reference is left as it is.
    auto turn = [&](const ReferenceType& type, void* reference) {
        auto copy = _copies.find(type.Target(reference));
        if (copy != _copies.end()) type.Lead(reference, copy->second);
    };
    for (auto [from, to] : _components) {
        const ContentType& type = from->TypeInfo();
        CopyValue(*type.Fields, type.FieldsIn(*from), type.FieldsIn(*to), turn);
    }
}

} // namespace Engine
