/*
 * Overwrites fields of a loaded asset in place, and copies the saved values back when the returned
 * subscription is released.
 */
#include "tests/support/authoring.h"

#include "engine/json/json.h"
#include "engine/scenes/assets.h"

namespace Tests {

Engine::Subscription Author(std::string_view path, std::string_view typeName, std::string_view fields) {
    const Engine::ContentType& type = *Engine::ContentTypes::Find(typeName);
    void* asset = type.FieldsIn(*Engine::Assets::Load(path));
    const auto copy = [&type](const void* from, void* to) {
        Engine::CopyValue(*type.Fields, from, to, [](const Engine::ReferenceType&, void*) {});
    };
    // Saved before the JSON is read, which writes into the asset itself.
    std::shared_ptr<Engine::Referable> before = type.Make();
    copy(asset, type.FieldsIn(*before));
    Engine::Json::Read(fields, *type.Fields, asset);
    // Captures the backup's shared pointer by value, which keeps it alive until then.
    return Engine::OnRelease([=, &type] { copy(type.FieldsIn(*before), asset); });
}

} // namespace Tests
