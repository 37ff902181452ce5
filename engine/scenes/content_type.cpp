/*
 * Keeps one table from names to content types, which Add fills and Find searches; Find gives null
 * for an unknown name.
 */
#include "engine/scenes/content_type.h"

#include "engine/scenes/authoring.h"

namespace Engine {

namespace {

std::map<std::string_view, const ContentType*>& AllTypes() {
    // Made on the first call, so static initializers in other files can add to it in whatever
    // order they run.
    static std::map<std::string_view, const ContentType*> all;
    return all;
}

} // namespace

bool ContentTypes::Add(const ContentType& type) {
    return Add(type, type.Name);
}

bool ContentTypes::Add(const ContentType& type, std::string_view name) {
    if (!AllTypes().emplace(name, &type).second)
        throw std::logic_error("there are two content types called " + std::string(name));
    return true;
}

const ContentType* ContentTypes::Find(std::string_view name) {
    auto found = AllTypes().find(name);
    return found == AllTypes().end() ? nullptr : found->second;
}

} // namespace Engine
