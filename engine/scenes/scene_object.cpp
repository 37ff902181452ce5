/*
 * Works out where an object stands in the world, keeps the tree of parents and children, and
 * passes changes on to the components. World places are cached and checked against the local
 * values when asked for, so those fields can be set directly. Parents own their children, and the
 * scene is known at the top of a tree alone. Adopt, MoveTo and SetActive go through Refresh, by
 * which components start and stop running.
 */
#include "engine/scenes/scene_object.h"

#include "engine/math/matrix.h"
#include "engine/scenes/scene.h"

namespace Engine {

// ---- where it is

const SceneObject::Place& SceneObject::Placed() const {
    // Position, rotation and scale lie in a row, and are compared thousands of times a frame.
    constexpr std::size_t local = 2 * sizeof(glm::vec3) + sizeof(glm::quat);
    static std::uint64_t moves = 0;
    const SceneObject* moved = nullptr; // the highest
    for (const SceneObject* object = this; object; object = object->_parent) {
        const Place& place = object->_place;
        // A child remembers its parent's number, 0 for none. If it has 7 and the parent, after a
        // move, has 12, the child's place is out of date although its own local values are the
        // same.
        if (place.Parents != (object->_parent ? object->_parent->_place.Number : 0) ||
            std::memcmp(&place.LocalPosition, &object->LocalPosition, local) != 0)
            moved = object;
    }
    auto follow = [&](auto& self, const SceneObject& object) -> void {
        // Climbs to the highest stale object first, so each parent's place is new when its child's
        // is computed from it.
        if (&object != moved) self(self, *object._parent);
        glm::mat4 matrix = glm::mat4_cast(object.LocalRotation);
        // Scales the columns of the rotation, so that the scale is applied first, then the
        // rotation, then the translation in the last column.
        for (int i = 0; i < 3; i++)
            matrix[i] *= object.LocalScale[i];
        matrix[3] = glm::vec4(object.LocalPosition, 1);
        const Place* parent = object._parent ? &object._parent->_place : nullptr;
        object._place = {object.LocalPosition,
                         object.LocalRotation,
                         object.LocalScale,
                         parent ? parent->Number : 0,
                         ++moves,
                         parent ? parent->Rotation * object.LocalRotation : object.LocalRotation,
                         parent ? Math::Product(parent->Matrix, matrix) : matrix};
    };
    if (moved) follow(follow, *this);
    return _place;
}

// Multiplied axis by axis, whatever the rotations between: 2 above 3 gives 6.
glm::vec3 SceneObject::Scale() const {
    return _parent ? _parent->Scale() * LocalScale : LocalScale;
}

void SceneObject::SetPosition(const glm::vec3& position) {
    glm::mat4 parent = _parent ? _parent->WorldMatrix() : glm::mat4(1);
    // The 1 makes the parent's translation count: below an unrotated, unscaled parent at x = 10, a
    // position of 12 becomes a local 2.
    LocalPosition = glm::inverse(parent) * glm::vec4(position, 1);
}

void SceneObject::SetRotation(const glm::quat& rotation) {
    LocalRotation = _parent ? glm::inverse(_parent->Rotation()) * rotation : rotation;
}

// ---- its switch

bool SceneObject::IsActive() const {
    return _isActive && (!_parent || _parent->IsActive());
}

void SceneObject::SetActive(bool active) {
    if (_isActive == active) return;
    _isActive = active;
    Refresh();
}

void SceneObject::Refresh() {
    if (!Scene()) return;
    // Found beforehand, since the callbacks may change the tree. Nothing is freed before the end of the
    // frame.
    for (SceneComponent* component : FindAllInTree<SceneComponent>(Inactive::Include))
        component->Refresh();
}

// ---- the tree

SceneObject* SceneObject::Parent() const {
    // The top of a scene is kept from callers: root objects have no parent here, though _parent is
    // set.
    return _parent && !_parent->_scene ? _parent : nullptr;
}

Scene* SceneObject::Scene() const {
    return _parent ? _parent->Scene() : _scene;
}

SceneObject& SceneObject::AddChild(std::string name) {
    return Adopt(std::make_unique<SceneObject>(std::move(name)));
}

SceneObject& SceneObject::Adopt(std::unique_ptr<SceneObject> child) {
    child->_parent = this;
    SceneObject& adopted = *_children.emplace_back(std::move(child));
    adopted.Refresh();
    return adopted;
}

void SceneObject::MoveTo(SceneObject& parent, Keep keep) {
    if (_parent == nullptr) throw std::logic_error("a template can't be moved: " + Name);
    for (SceneObject* object = &parent; object; object = object->_parent) {
        if (object == this) throw std::logic_error(Name + " can't be moved below itself");
    }
    // Read while the old parent is in place; Keep::World restores them below the new one.
    glm::vec3 position = Position();
    glm::quat rotation = Rotation();
    glm::vec3 scale = Scale();

    auto& siblings = _parent->_children;
    auto place =
        std::find_if(siblings.begin(), siblings.end(), [&](auto& child) { return child.get() == this; });
    auto self = std::move(*place);
    siblings.erase(place);
    if (keep == Keep::World) {
        // Set ahead of Adopt, as SetPosition and SetRotation work from the new parent.
        _parent = &parent;
        SetPosition(position);
        SetRotation(rotation);
        glm::vec3 parentScale = parent.Scale();
        // A world scale of 6 below a parent of 2 needs a local 3. Below a parent of 0 there is
        // nothing to divide by, so the old world scale is taken.
        for (int i = 0; i < 3; i++)
            LocalScale[i] = parentScale[i] != 0 ? scale[i] / parentScale[i] : scale[i];
    }
    parent.Adopt(std::move(self));
    TellMoved();
}

void SceneObject::MoveToTop(Keep keep) {
    if (Scene() == nullptr) throw std::logic_error("a template can't be moved: " + Name);
    MoveTo(Scene()->Top, keep);
}

std::size_t SceneObject::SiblingIndex() const {
    std::size_t index = 0;
    while (_parent && _parent->_children[index].get() != this)
        index++;
    return index;
}

void SceneObject::SetSiblingIndex(std::size_t index) {
    if (_parent == nullptr) return;
    auto& siblings = _parent->_children;
    auto from = siblings.begin() + SiblingIndex();
    // An index past the end means the last place.
    auto to = siblings.begin() + std::min(index, siblings.size() - 1);
    if (from == to) return;
    // Of A B C D, moving A to 2 gives B C A D, and moving C to 0 gives C A B D; the others keep
    // their order.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    TellMoved();
}

void SceneObject::TellMoved() {
    if (!Scene()) return;
    for (SceneComponent* component : FindAll<SceneComponent>())
        component->OnMoved();
}

// A leading slash starts at the root object above this one, ".." goes up, and empty steps and "."
// stay. "../Door" is the parent's child Door. Past the root, or without such a child, the result
// is null.
SceneObject* SceneObject::FindByPath(std::string_view path) const {
    auto* found = const_cast<SceneObject*>(this);
    if (path.starts_with('/')) {
        while (found->Parent())
            found = found->Parent();
    }
    while (found && !path.empty()) {
        std::string_view step = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), step.size() + 1));
        if (step == "..")
            found = found->Parent();
        else if (!step.empty() && step != ".")
            found = found->FindChild(step);
    }
    return found;
}

SceneObject* SceneObject::FindChild(std::string_view name) const {
    for (auto& child : _children) {
        if (child->Name == name) return child.get();
    }
    return nullptr;
}

std::string SceneObject::Path() const {
    const SceneObject* parent = Parent();
    return parent ? parent->Path() + "/" + Name : Name;
}

std::vector<SceneObject*> SceneObject::Tree(Inactive inactive) const {
    std::vector<SceneObject*> tree;
    auto visit = [&](auto& self, SceneObject& object) -> void {
        // The object asked is let through here; whether it is active, parents included, is judged
        // below, and for Skip alone.
        if (inactive != Inactive::Include && !object._isActive && &object != this) return;
        tree.push_back(&object);
        for (auto& child : object._children)
            self(self, *child);
    };
    if (inactive != Inactive::Skip || IsActive()) visit(visit, const_cast<SceneObject&>(*this));
    return tree;
}

// ---- components

SceneComponent& SceneObject::Add(const ContentType& type) {
    auto made = type.Make();
    // Until the cast has succeeded, made owns the object and frees it on the throw.
    auto* component = dynamic_cast<SceneComponent*>(made.get());
    if (component == nullptr) throw std::logic_error(type.Name + " is no scene component");
    made.release();
    component->_object = this;
    component->_type = &type;
    _components.emplace_back(component);
    // Comes last, since OnCreate may run in here: by then the component knows its object and is in
    // its list.
    component->Refresh();
    return *component;
}

} // namespace Engine
