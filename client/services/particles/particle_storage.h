// Which effects the interface has for what flies over it, and where each entity flies to.
#pragma once

#include "engine/scenes/assets.h"

namespace Quarvel {

enum class ParticlePrefabType { Currency };
ENUM_NAMES(ParticlePrefabType, Currency);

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

struct ParticlePrefab {
    Engine::Ref<Engine::SceneObject> Prefab;
    ParticlePrefabType Type = ParticlePrefabType::Currency;
    FIELDS(ParticlePrefab, Prefab, Type);
};

struct CurrencyParticleSettings {
    int EntityId = 0;
    ParticlePivotType Pivot = ParticlePivotType::Soft;
    FIELDS(CurrencyParticleSettings, EntityId, Pivot);
};

class IParticleStorage {
public:
    virtual ~IParticleStorage() = default;
    virtual const std::vector<CurrencyParticleSettings>& GetSettings() const = 0;
    virtual const std::vector<ParticlePrefab>& GetPrefabs() const = 0;
};

class ParticleStorage : public Engine::Asset, public IParticleStorage {
public:
    const std::vector<CurrencyParticleSettings>& GetSettings() const override { return Settings; }
    const std::vector<ParticlePrefab>& GetPrefabs() const override { return Prefabs; }

    std::vector<ParticlePrefab> Prefabs;
    std::vector<CurrencyParticleSettings> Settings;
    FIELDS(ParticleStorage, Prefabs, Settings);
};

} // namespace Quarvel
