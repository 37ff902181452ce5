// A named place in a tree of such places, carrying components. Scenes are made of them, and templates: trees
// that stand in no scene and are instantiated.
#pragma once

#include <vector>

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

#include "engine/scenes/scene_component.h"

namespace Engine {

class Scene;

/// Whether a walk enters objects that are switched off. SkipBelow judges only the switches below its start,
/// so that it finds the parts of something hidden.
enum class Inactive { Skip, SkipBelow, Include };
/// What stays the same when an object gets another parent.
enum class Keep { World, Local };

class SceneObject final : public Referable {
public:
    explicit SceneObject(std::string name = {}) : Name(std::move(name)) {}

    std::string Name;
    int Layer = 0;

    // Where it is

    glm::vec3 LocalPosition{0};
    glm::quat LocalRotation{1, 0, 0, 0};
    glm::vec3 LocalScale{1};

    glm::vec3 Position() const { return Placed().Matrix[3]; }
    glm::quat Rotation() const { return Placed().Rotation; }
    /// As near as three factors can tell: under a turned parent with uneven scale a shape is skewed.
    glm::vec3 Scale() const;
    glm::mat4 WorldMatrix() const { return Placed().Matrix; }
    void SetPosition(const glm::vec3& position);
    void SetRotation(const glm::quat& rotation);

    // Its switch

    /// Switched on, and so are all its parents.
    bool IsActive() const;
    bool IsActiveSelf() const { return _isActive; }
    void SetActive(bool active);

    // The tree

    /// Null for the root objects of a scene and for templates.
    SceneObject* Parent() const;
    /// Null for templates.
    Engine::Scene* Scene() const;
    const std::vector<std::unique_ptr<SceneObject>>& Children() const { return _children; }
    SceneObject& AddChild(std::string name);
    SceneObject& Adopt(std::unique_ptr<SceneObject> child);
    /// The object becomes the last child of the new parent.
    void MoveTo(SceneObject& parent, Keep keep = Keep::World);
    /// The object becomes a root object of its scene.
    void MoveToTop(Keep keep = Keep::World);
    /// Its place among its parent's children. Later ones are drawn over earlier ones.
    std::size_t SiblingIndex() const;
    /// An index behind the last means the last.
    void SetSiblingIndex(std::size_t index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(-1); }
    /// The first child of that name, or null.
    SceneObject* FindChild(std::string_view name) const;
    /// "Body/Arm", "../Gun", "." from here, "/Level" from the top. Null when there is nothing.
    SceneObject* FindByPath(std::string_view path) const;
    /// The names from the top down to this object, for messages.
    std::string Path() const;
    /// The object and everything below it, depth first: parents before children, children in their order.
    std::vector<SceneObject*> Tree(Inactive inactive) const;

    // Components. T may be a class or an interface.

    const std::vector<std::unique_ptr<SceneComponent>>& Components() const { return _components; }
    template<class T>
    T& Add() {
        return static_cast<T&>(Add(ContentTypeOf<T>()));
    }
    SceneComponent& Add(const ContentType& type);

    /// The object's own first component of the kind, or null.
    template<class T>
    T* Find() const {
        for (auto& component : _components) {
            if (auto* found = component->As<T>()) return found;
        }
        return nullptr;
    }
    template<class T>
    std::vector<T*> FindAll() const {
        std::vector<T*> all;
        for (auto& component : _components) {
            if (auto* found = component->As<T>()) all.push_back(found);
        }
        return all;
    }
    /// Here or below, in the order of Tree.
    template<class T>
    T* FindInTree(Inactive inactive = Inactive::Skip) const {
        return inactive == Inactive::Skip && !IsActive() ? nullptr : FindBelow<T>(inactive);
    }
    template<class T>
    std::vector<T*> FindAllInTree(Inactive inactive = Inactive::Skip) const {
        std::vector<T*> all;
        for (const SceneObject* object : Tree(inactive)) {
            for (T* found : object->FindAll<T>())
                all.push_back(found);
        }
        return all;
    }
    /// Here or above, whether they are active or not.
    template<class T>
    T* FindInParents() const {
        for (const SceneObject* object = this; object; object = object->_parent) {
            if (T* found = object->Find<T>()) return found;
        }
        return nullptr;
    }

    /// Components are parts of their object: a Ref to a component may be given the object.
    Referable* Part(std::size_t index) override {
        return index < _components.size() ? _components[index].get() : nullptr;
    }

private:
    friend class Engine::Scene;
    friend class SceneLoop;
    friend class TreeCopy;

    /// Where it is in the world, kept until it or something above it moves.
    struct Place {
        glm::vec3 LocalPosition{0};
        glm::quat LocalRotation{1, 0, 0, 0};
        glm::vec3 LocalScale{1};
        std::uint64_t Parents = 0; ///< the number of the parent's place
        std::uint64_t Number = 0;  ///< a new one whenever it moves
        glm::quat Rotation{1, 0, 0, 0};
        glm::mat4 Matrix{1};
    };
    const Place& Placed() const;

    template<class T>
    T* FindBelow(Inactive inactive) const {
        if (T* found = Find<T>()) return found;
        for (auto& child : _children) {
            if (inactive != Inactive::Include && !child->_isActive) continue;
            if (T* found = child->FindBelow<T>(inactive)) return found;
        }
        return nullptr;
    }

    /// Tells all components here and below what has become of them.
    void Refresh();
    void TellMoved();

    // Together, since a look at them goes up to the top.
    SceneObject* _parent = nullptr;
    bool _isActive = true;
    mutable Place _place;
    Engine::Scene* _scene = nullptr; ///< set at the top of a scene's tree only
    std::vector<std::unique_ptr<SceneObject>> _children;
    std::vector<std::unique_ptr<SceneComponent>> _components;
};

} // namespace Engine
