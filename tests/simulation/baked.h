// Entities as content makes them, from the fields of components.
#pragma once

#include "engine/json/json.h"
#include "engine/scenes/baker.h"

/// An object with components: ContentObject{{"AimConeAuthoring", "{}"}, {"WeaponAuthoring", "{}"}}.
struct ContentObject {
    Engine::SceneObject Object{"Object"};

    // Every name must be registered as content, or the constructor throws. The component is added
    // first and then filled from its JSON, so whatever the JSON leaves out, as "{}" leaves out
    // everything, keeps the value it was made with.
    ContentObject(std::initializer_list<std::pair<std::string_view, std::string>> components) {
        for (const auto& [name, fields] : components) {
            const Engine::ContentType* type = Engine::ContentTypes::Find(name);
            if (!type) throw std::invalid_argument("no content is called " + std::string(name));
            Engine::Json::Read(fields, *type->Fields, type->FieldsIn(Object.Add(*type)));
        }
    }
    Engine::Entity Bake(Engine::EntityManager& entities) {
        // Each call makes a new entity, so one object can be baked more than once.
        Engine::Baker baker(entities, entities.Create());
        baker.Bake(Object);
        return baker.GetEntity(&Object);
    }
};

inline Engine::Entity BakeComponent(Engine::EntityManager& entities, std::string_view name,
                                    std::string_view fields) {
    return ContentObject{{name, std::string(fields)}}.Bake(entities);
}
