// Entities as content makes them, from the fields of a component.
#pragma once

#include "engine/json/json.h"
#include "engine/scenes/baker.h"

/// Bakes an object with one component of this class.
inline Engine::Entity BakeComponent(Engine::EntityManager& entities, std::string_view name,
                                    std::string_view fields) {
    Engine::SceneObject object;
    const Engine::ContentType* type = Engine::ContentTypes::Find(name);
    if (!type) throw std::invalid_argument("no content is called " + std::string(name));
    Engine::Json::Read(fields, *type->Fields, type->FieldsIn(object.Add(*type)));
    Engine::Baker baker(entities, entities.Create());
    baker.Bake(object);
    return baker.GetEntity(&object);
}
