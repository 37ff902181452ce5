/*
 * Works through a list that grows on the way: AddTree lists an entity for each object, and when a
 * component asks GetEntity for a template, that tree joins the end and is baked in its turn. The
 * wishes for a placement gather in the list meanwhile. They are acted on in a last pass, since a
 * parent can't be chosen before all wishes are known.
 */
#include "engine/scenes/baker.h"

#include "engine/core/log.h"
#include "engine/ecs/transform.h"

namespace Engine {

void Baker::Bake(SceneObject& top) {
    AddTree(top, false);
    // Templates that components refer to are added behind.
    for (std::size_t i = 0; i < _baked.size(); i++) {
        _current = &_baked[i];
        // So are components that a component adds.
        for (std::size_t part = 0; part < _current->Object->Components().size(); part++) {
            SceneComponent* component = _current->Object->Components()[part].get();
            // A component that throws loses the rest of its own Bake; what it had added stays, and
            // the next one goes on.
            try {
                component->Bake(*this);
            } catch (const std::exception& reason) {
                Log::Error("{0}, {1} can't be baked: {2}", _current->Object->Path(),
                           component->TypeInfo().Name, reason.what());
            }
        }
    }
    for (const Baked& baked : _baked)
        Place(baked);
}

void Baker::AddTree(const SceneObject& top, bool isTemplate) {
    Buffer<LinkedEntity> parts;
    for (SceneObject* object : top.Tree(Inactive::Include)) {
        Entity entity = CreateEntity(object->Name);
        _places[object] = &_baked.emplace_back(Baked{object, entity});
        if (!object->IsActive()) Entities.Add<Disabled>(entity);
        if (isTemplate) Entities.Add<Template>(entity);
        parts.push_back({entity});
    }
    // The tree must yield its top first: that entity carries the list, which holds the top itself
    // too.
    if (isTemplate) Entities.Add(parts.front().Part, parts);
}

Entity Baker::GetEntity(const SceneObject* object, Placement placement) {
    if (object == nullptr) return {};
    if (!_places.contains(object)) {
        if (object->Scene()) throw std::logic_error(object->Path() + " isn't part of the same sub-scene");
        // A reference to a part of a template brings in the whole template.
        const SceneObject* top = object;
        while (top->Parent())
            top = top->Parent();
        AddTree(*top, true);
    }
    Baked& baked = *_places.at(object);
    baked.Use(placement);
    return baked.Entity;
}

Entity Baker::CreateEntity(std::string_view name) {
    Entity entity = Entities.Create(SceneTag{Scene});
    Entities.SetName(entity, name);
    return entity;
}

void Baker::Place(const Baked& baked) {
    // A component may have placed its entity itself.
    if (baked.Placement == Placement::None || Entities.Has<LocalTransform>(baked.Entity)) return;

    const SceneObject* parent = nullptr;
    if (baked.Placement == Placement::Dynamic) {
        parent = baked.Object->Parent();
        while (parent && (!_places.contains(parent) || _places.at(parent)->Placement == Placement::None))
            parent = parent->Parent();
    }
    const SceneObject& object = *baked.Object;
    LocalTransform local{object.Position(), 1, object.Rotation()};
    glm::vec3 scale = object.Scale();
    if (parent) {
        // World values are used, so ancestors without a place are accounted for. Below an
        // unrotated parent at x = 10 with scale 2, an object at x = 14 with scale 6 gets position
        // 2 and scale 3.
        local.Position = glm::inverse(parent->WorldMatrix()) * glm::vec4(local.Position, 1);
        local.Rotation = glm::inverse(parent->Rotation()) * local.Rotation;
        scale /= parent->Scale();
        Entities.Add(baked.Entity, Parent{_places.at(parent)->Entity});
    }
    // LocalTransform has one number for scale: 2, 2, 2 becomes Scale 2, while 1, 2, 1 goes into a
    // matrix and Scale stays 1.
    if (scale.x == scale.y && scale.y == scale.z)
        local.Scale = scale.x;
    else
        Entities.Add(baked.Entity, PostTransformMatrix{glm::scale(glm::mat4(1), scale)});
    Entities.Add(baked.Entity, local);
    Entities.Add(baked.Entity, LocalToWorld{Transforms::ComputeWorldMatrix(Entities, baked.Entity)});
}

} // namespace Engine
