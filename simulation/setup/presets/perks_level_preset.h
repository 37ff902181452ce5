// The table of all perks: which stats of a hero or its abilities a perk changes, and by how much at each
// level. Before a match it turns the perks that the players bring into effects.
#pragma once

#include "foundation/configs/level_storage.h"
#include "foundation/contracts/perk_param_provider.h"
#include "foundation/editor/editor_data_storage.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A factor on one stat.
struct Modifier {
    PerkModifierType Type = PerkModifierType::None;
    bool IsCustomEntity = false; ///< it changes another ability than the perk's
    int CustomEntityId = 0;
    float BaseValue = 1; ///< at level 0
    float ValuePerLevel = 0;

    int HeroId() const { return _heroId; }
    int AbilityId() const { return IsCustomEntity ? CustomEntityId : _abilityId; }
    void SetHeroId(int heroId) { _heroId = heroId; }
    void SetAbilityId(int abilityId) { _abilityId = abilityId; }
    /// Never below 0.
    float GetValue(int perkLevel) const;

private:
    int _heroId = 0;
    int _abilityId = 0;
    FIELDS(Modifier, _heroId, _abilityId, Type, IsCustomEntity, CustomEntityId, BaseValue, ValuePerLevel);
};

/// A perk may have one of these for each hero.
struct PerkData {
    int Id = 0;
    int HeroId = 0;
    int AbilitySlot = 0;
    int AbilityId = 0; ///< the ability in that slot
    std::vector<Modifier> Modifiers;
    FIELDS(PerkData, Id, HeroId, AbilitySlot, AbilityId, Modifiers);

    /// The modifiers are of the perk's own hero and ability.
    void ActualizeData();
};

class PerksLevelPreset : public Engine::Asset, public ISharedLevelPreset, public IPerkParamProvider {
public:
    struct TestData {
        int HeroId = 0;
        int PerkId = 0;
        int Level = 0;
        FIELDS(TestData, HeroId, PerkId, Level);
    };

    bool UseTestData = false; ///< the perks below instead of the players' own
    std::vector<TestData> TestList;

    void OnLoaded() override;
    void Initialize(StartData& data) override;
    Engine::OrderedMap<PerkModifierType, float> GetModifiers(int perkId, int slotLevel) const override;

    const std::vector<PerkData>& Perks() const { return _perks; }

private:
    std::map<int, int> GetLevels(const StartHeroData& hero) const;
    void Apply(const PerkData& perk, int level, StartHeroData& hero) const;

    std::vector<PerkData> _perks;
    FIELDS(PerksLevelPreset, UseTestData, TestList, _perks);
};

} // namespace Quarvel::Gameplay::Core::Logic
