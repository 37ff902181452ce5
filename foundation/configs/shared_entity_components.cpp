/*
 * Registers the shared entity components and writes their links by entity type. SetObject and
 * SetCollection ask the virtual Link or Links for the address of the matching field and write
 * through it with Set, so a new kind of link needs only a case in the component that holds it.
 */
#include "foundation/configs/shared_entity_components.h"

namespace Quarvel {

REGISTER_CONTENT(AbilitySharedEntityComponent);
REGISTER_CONTENT(ConsumableSharedEntityComponent);
REGISTER_CONTENT(HeroSharedEntityComponent);
REGISTER_CONTENT(ExplosionSharedEntityComponent);
REGISTER_CONTENT(RagdollSharedEntityComponent);
REGISTER_CONTENT(LevelSharedEntityComponent);
REGISTER_CONTENT(LevelConfigSharedEntityComponent);
REGISTER_CONTENT(PlayerSharedEntityComponent);

namespace {

// Writing 7 over 7 returns false, so callers can tell a real change from a repeated one.
template<class T>
bool Set(T* link, const T& value) {
    if (!link || *link == value) return false;
    *link = value;
    return true;
}

} // namespace

bool BaseSharedEntityComponent::SetObject(EntityType type, int id) {
    return Set(Link(type), id);
}

bool BaseSharedEntityComponent::SetCollection(EntityType type, const std::vector<int>& ids) {
    return Set(Links(type), ids);
}

// Overwrites both without telling whether anything changed, unlike the two setters above.
void BaseSharedEntityComponent::SetId(EntityType type, int id) {
    _type = type;
    _id = id;
}

int* AbilitySharedEntityComponent::Link(EntityType type) {
    switch (type) {
    case EntityType::AbilitySlot:
        return &SlotId;
    case EntityType::Explosion:
        return &Explosion;
    case EntityType::Consumable:
        return &Consumable;
    default:
        return nullptr;
    }
}

int* HeroSharedEntityComponent::Link(EntityType type) {
    switch (type) {
    case EntityType::Explosion:
        return &Explosion;
    case EntityType::Ragdoll:
        return &Ragdoll;
    default:
        return nullptr;
    }
}

std::vector<int>* HeroSharedEntityComponent::Links(EntityType type) {
    return type == EntityType::Ability ? &Abilities : nullptr;
}

} // namespace Quarvel
