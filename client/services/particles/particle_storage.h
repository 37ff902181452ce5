// Which effects the interface has for what flies over it, and where each entity flies to.
#pragma once

#include "engine/scenes/assets.h"

namespace Quarvel {

enum class ParticlePrefabType { Currency };
ENUM_NAMES(ParticlePrefabType, Currency);

// The kinds of counter. None is also what GetBindType gives for an entity without settings.
enum class ParticlePivotType {
    Soft,
    Hard,
    Ectonium,
    SeasonTokenDoublers,
    SeasonTokensRoom,
    HeroCards,
    SeasonTokensTitle,
    PerkCurrency,
    None
};
ENUM_NAMES(ParticlePivotType, Soft, Hard, Ectonium, SeasonTokenDoublers, SeasonTokensRoom, HeroCards,
           SeasonTokensTitle, PerkCurrency, None);

// When two entries share a type, ParticleService keeps the later one.
struct ParticlePrefab {
    Engine::Ref<Engine::SceneObject> Prefab;
    ParticlePrefabType Type = ParticlePrefabType::Currency;
    FIELDS(ParticlePrefab, Prefab, Type);
};

// An entity may have several of these. Their order in Settings is the order in which its counters
// are tried.
struct CurrencyParticleSettings {
    int EntityId = 0;
    ParticlePivotType Pivot = ParticlePivotType::Soft;
    FIELDS(CurrencyParticleSettings, EntityId, Pivot);
};

struct ParticleStorage : Engine::Asset {
    std::vector<ParticlePrefab> Prefabs;
    std::vector<CurrencyParticleSettings> Settings;
    FIELDS(ParticleStorage, Prefabs, Settings);
};

} // namespace Quarvel
