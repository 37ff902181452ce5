// Two numbers, for which content may write one that counts for both.
#pragma once

#include "engine/json/json.h"

namespace Engine::Json {

inline glm::vec2 ReadPair(std::string_view text) {
    return text.starts_with('[') ? Read<glm::vec2>(text) : glm::vec2(Read<float>(text));
}

} // namespace Engine::Json
