// A start record for six bots that a seed makes up: any level unless one is given, any modifier, and six
// different heroes with a perk in each slot.
#pragma once

#include <random>

#include "app/match_content.h"
#include "engine/scenes/assets.h"
#include "foundation/configs/player_configs.h"
#include "simulation/setup/presets/perks_level_preset.h"

namespace Quarvel {

/// Those that the packaged levels know, after the one that is none.
inline constexpr std::array PackagedModifiers = {MatchModifierType::None,
                                                 MatchModifierType::Winds,
                                                 MatchModifierType::MedKits,
                                                 MatchModifierType::Laser,
                                                 MatchModifierType::UltimateCharges,
                                                 MatchModifierType::ExplosionOnDeath,
                                                 MatchModifierType::ExplosiveBarrels};

/// The names of the packaged heroes or abilities, by id.
template<class Config>
std::map<int, std::string> PackagedNames() {
    std::map<int, std::string> names;
    for (const auto& object :
         Engine::Assets::Load<CoreConfigPresentationStorage>("Data/Templates")->Configs) {
        if (auto* config = object->template Find<Config>()) names[config->Id()] = object->Name;
    }
    return names;
}

inline StartData DrawMatch(int seed, std::optional<int> levelId = {}) {
    using Gameplay::Core::Logic::PerksLevelPreset;
    constexpr std::array levels = {5001, 5002, 5003, 5004};
    std::mt19937 random(seed);
    StartData data = ReadStartData("");
    data.LevelId = levelId.value_or(levels[seed % levels.size()]);
    data.ModifierType() = PackagedModifiers[seed % PackagedModifiers.size()];

    std::map<int, std::string> heroes = PackagedNames<HeroConfig>();
    for (StartPlayerData& player : data.Players) {
        int id = heroes.extract(std::next(heroes.begin(), random() % heroes.size())).key();
        std::map<int, std::vector<int>> perksBySlot;
        for (const auto& perk : Engine::Assets::Load<PerksLevelPreset>("Presets/Levels/Perks")->Perks()) {
            if (perk.HeroId == id) perksBySlot[perk.AbilitySlot].push_back(perk.Id);
        }
        player.Heroes = {{.Id = id, .Level = 1}};
        for (const auto& [slot, perks] : perksBySlot)
            player.Heroes[0].PerkLevels.push_back({perks[random() % perks.size()], 2});
    }
    return data;
}

} // namespace Quarvel
