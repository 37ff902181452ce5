// The handle of an entity: a place in the world's table and the version that this place had.
// A handle whose entity is gone stays harmless: the entity reads as missing.
#pragma once

#include <cstdint>
#include <functional>

#include <fmt/core.h>

namespace Engine {

struct Entity {
    std::uint32_t Index = 0;
    std::uint32_t Version = 0;

    /// Every version carries this mark in its top byte, so that the handles inside a component can be told
    /// from other data when a template's references are turned to its copies.
    static constexpr std::uint32_t VersionMark = 0x5E000000;

    explicit operator bool() const { return Version != 0; }
    bool operator==(const Entity&) const = default;
};

} // namespace Engine

template<>
struct std::hash<Engine::Entity> {
    std::size_t operator()(Engine::Entity entity) const noexcept {
        return std::hash<std::uint64_t>()(std::uint64_t{entity.Version} << 32 | entity.Index);
    }
};

template<>
struct fmt::formatter<Engine::Entity> {
    constexpr auto parse(format_parse_context& context) { return context.begin(); }
    fmt::appender format(Engine::Entity entity, format_context& context) const;
};
