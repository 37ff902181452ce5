/*
 * Describes what holds for a kind of entity and prepares the templates of shared kinds, with both
 * functions reading the table SharedKinds, so that a row there makes a kind count as shared and
 * also picks the component that its template gets.
 */
#include "design_data/editor/entity_kinds.h"

#include "design_data/records/collections.h"
#include "foundation/configs/shared_entity_components.h"

namespace Quarvel {

namespace {

struct SharedKind {
    EntityType Type;
    void (*EnsureComponent)(Engine::SceneObject& object);
};

// Adds nothing when the component is already there, so a repeated call keeps its settings.
template<class Component>
void EnsureSharedComponent(Engine::SceneObject& object) {
    if (!object.Find<Component>()) object.Add<Component>();
}

constexpr SharedKind SharedKinds[] = {
    {EntityType::Ability, EnsureSharedComponent<AbilitySharedEntityComponent>},
    {EntityType::Consumable, EnsureSharedComponent<ConsumableSharedEntityComponent>},
    {EntityType::Explosion, EnsureSharedComponent<ExplosionSharedEntityComponent>},
    {EntityType::Hero, EnsureSharedComponent<HeroSharedEntityComponent>},
    {EntityType::Level, EnsureSharedComponent<LevelSharedEntityComponent>},
    {EntityType::LevelConfig, EnsureSharedComponent<LevelConfigSharedEntityComponent>},
    {EntityType::Ragdoll, EnsureSharedComponent<RagdollSharedEntityComponent>}};

} // namespace

std::optional<DefaultCollectionData> GetDefaultEntity(EntityType type) {
    const Design::Collection* collection = Design::CollectionOf(type);
    if (!collection) return std::nullopt;
    // Hero comes out as shared because it has a row in SharedKinds. ClientStateElement has none,
    // and it is also the one kind that doesn't count as content.
    return DefaultCollectionData{.Type = type,
                                 .SerializableType = std::string(collection->Element().Record().Name),
                                 .IsShared = std::ranges::count(SharedKinds, type, &SharedKind::Type) > 0,
                                 .IsContent = type != EntityType::ClientStateElement};
}

void UpdateDefaultSharedEntity(EntityType type, Engine::SceneObject& object) {
    for (const SharedKind& kind : SharedKinds)
        if (kind.Type == type) kind.EnsureComponent(object);
}

} // namespace Quarvel
