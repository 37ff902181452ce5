/*
 * Copies, moves and remaps components through untyped pointers, and makes the type descriptions.
 * Types with Operations use those; for the others, bytes are copied and searched for entities.
 */
#include "engine/ecs/component_type.h"

namespace Engine {

void EntityRemap::Apply(Entity& entity) const {
    // The first match ends the search, so results aren't mapped again: with A to B and B to C, A
    // becomes B.
    for (auto& [from, to] : _pairs) {
        if (entity == from) {
            entity = to;
            return;
        }
    }
}

void EntityRemap::ApplyToBytes(void* memory, std::size_t size) const {
    // Steps by alignment, not size, because an entity may start at any aligned offset.
    for (std::size_t at = 0; at + sizeof(Entity) <= size; at += alignof(Entity)) {
        Entity entity;
        std::memcpy(&entity, static_cast<std::byte*>(memory) + at, sizeof(Entity));
        // Only bytes that carry the mark in the version's top byte are treated as an entity.
        if ((entity.Version & 0xFF000000) != Entity::VersionMark) continue;
        Apply(entity);
        std::memcpy(static_cast<std::byte*>(memory) + at, &entity, sizeof(Entity));
    }
}

void ComponentType::Copy(void* to, const void* from) const {
    if (Operations)
        Operations->Copy(to, from);
    else
        std::memcpy(to, from, Size);
}

void ComponentType::Move(void* to, void* from) const {
    if (Operations)
        Operations->Move(to, from);
    else
        std::memcpy(to, from, Size);
}

void ComponentType::Remap(void* at, const EntityRemap& remap) const {
    if (Operations)
        Operations->Remap(at, remap);
    else
        remap.ApplyToBytes(at, Size);
}

const ComponentType& Detail::MakeComponentType(ComponentTraits& traits) {
    static std::uint32_t next = 0;
    // It lives as long as the program: worlds may go after the statics of other files.
    traits.Type = new ComponentType{next++,       TypeName(*traits.Info), traits.Size,      traits.Align,
                                    traits.IsTag, traits.IsEnableable,    traits.Operations};
    return *traits.Type;
}

} // namespace Engine
