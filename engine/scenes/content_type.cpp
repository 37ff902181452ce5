#include "engine/scenes/content_type.h"

namespace Engine {

namespace {

std::map<std::string_view, const ContentType*>& All() {
    static std::map<std::string_view, const ContentType*> all;
    return all;
}

} // namespace

bool ContentTypes::Add(const ContentType& type) {
    if (!All().emplace(type.Name, &type).second)
        throw std::logic_error("there are two content types called " + type.Name);
    return true;
}

const ContentType* ContentTypes::Find(std::string_view name) {
    auto found = All().find(name);
    return found == All().end() ? nullptr : found->second;
}

} // namespace Engine
