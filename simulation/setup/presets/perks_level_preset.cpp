/*
 * Turns the perk levels that heroes bring into effects on the hero and on its abilities, and
 * answers what a single perk is worth at a level. OnLoaded first hands each perk's hero and
 * ability ids down to its modifiers, which the rest relies on. Initialize then gathers the levels
 * of each hero, rebuilds its ability list from the table and applies the matching perks one by
 * one. GetModifiers reads the same table without touching any hero.
 */
#include "simulation/setup/presets/perks_level_preset.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "simulation/framework/perks.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(PerksLevelPreset);

namespace {

/// The abilities that the perks of each hero name, each once.
std::map<int, std::vector<int>> CollectAbilities(const std::vector<PerkData>& perks) {
    std::map<int, std::vector<int>> byHero;
    for (const PerkData& perk : perks) {
        // The entry is made even for a perk without modifiers, so such a hero is found later with
        // an empty ability list.
        std::vector<int>& abilities = byHero[perk.HeroId];
        for (const Modifier& modifier : perk.Modifiers) {
            // Modifiers of the hero itself count here too: the id is taken whatever the modifier's
            // type is.
            int id = modifier.AbilityId();
            if (std::find(abilities.begin(), abilities.end(), id) == abilities.end()) abilities.push_back(id);
        }
    }
    return byHero;
}

/// As the designer called it.
std::optional<std::string> FindName(EntityType entityType, int id) {
    for (auto& [name, entityId] : EditorDataHelper::Storage().GetEntities(entityType)) {
        if (entityId == id) return name;
    }
    return {};
}

std::string GetName(EntityType entityType, int id) {
    auto name = FindName(entityType, id);
    // A perk 12 that has no name in the editor's data is shown as the text of its type, a dash and
    // 12, so a log line can still be traced.
    return name ? *name : fmt::format("{0}-{1}", EnumText(entityType), id);
}

} // namespace

float Modifier::GetValue(int perkLevel) const {
    // With a base of 1 and -0.3 per level, level 2 gives 0.4, while level 4 would give -0.2 and is
    // held at 0.
    return Math::Max(BaseValue + ValuePerLevel * static_cast<float>(perkLevel), 0);
}

void PerksLevelPreset::OnLoaded() {
    for (PerkData& perk : _perks)
        perk.ActualizeData();
}

void PerksLevelPreset::Initialize(StartData& data) {
    auto abilitiesByHero = CollectAbilities(_perks);
    for (StartPlayerData& player : data.Players) {
        for (StartHeroData& hero : player.Heroes) {
            // Comes before the early exit, so a hero without perk levels also loses effects left
            // in the data.
            hero.PerkData.clear();
            auto levels = GetLevels(hero);
            if (levels.empty()) continue;
            if (auto found = abilitiesByHero.find(hero.Id); found != abilitiesByHero.end()) {
                // The new list holds the abilities of all the hero's perks in the table, not only
                // of those it has levels for. It must be complete before Apply, which writes into
                // these entries.
                hero.Abilities.clear();
                for (int id : found->second)
                    hero.Abilities.push_back({.Id = id});
            }
            for (const PerkData& perk : _perks) {
                auto level = levels.find(perk.Id);
                // Both ids must match, because the same perk id may have a row for another hero. A
                // level whose perk has no row for this hero is passed over silently.
                if (perk.HeroId == hero.Id && level != levels.end()) Apply(perk, level->second, hero);
            }
        }
    }
}

/// Of a perk that is listed twice the first entry counts.
std::map<int, int> PerksLevelPreset::GetLevels(const StartHeroData& hero) const {
    std::map<int, int> levels;
    auto add = [&](int perkId, int level) {
        if (!levels.emplace(perkId, level).second) Log::Error("Hero {0} has perk {1} twice", hero.Id, perkId);
    };
    // Test levels replace the hero's own entirely: a hero that TestList doesn't mention ends up
    // with no levels and no effects.
    if (UseTestData) {
        for (const TestData& test : TestList) {
            if (test.HeroId == hero.Id) add(test.PerkId, test.Level);
        }
    } else {
        for (const Perk& perk : hero.PerkLevels)
            add(perk.Id, perk.Level);
    }
    return levels;
}

void PerksLevelPreset::Apply(const PerkData& perk, int level, StartHeroData& hero) const {
    bool isApplied = false;
    auto apply = [&](const Modifier& modifier, std::vector<StartPerkData>& effects) {
        effects.push_back({modifier.Type, modifier.GetValue(level)});
        isApplied = true;
    };
    for (const Modifier& modifier : perk.Modifiers) {
        if (PerkUtils::IsHeroModifier(modifier.Type)) apply(modifier, hero.PerkData);
    }
    for (StartAbilityData& ability : hero.Abilities) {
        for (const Modifier& modifier : perk.Modifiers) {
            // The ability is compared by the modifier's effective id, so a custom one lands on the
            // ability it names instead of the perk's.
            if (PerkUtils::IsAbilityModifier(modifier.Type) && modifier.AbilityId() == ability.Id)
                apply(modifier, ability.PerkData);
        }
    }
    // Also reached by a perk with an empty modifier list, since nothing sets the flag.
    if (!isApplied)
        Log::Error("Can't apply {0} to Hero or any abilities.", GetName(EntityType::Perk, perk.Id));
}

Engine::OrderedMap<PerkModifierType, float> PerksLevelPreset::GetModifiers(int perkId, int slotLevel) const {
    Engine::OrderedMap<PerkModifierType, float> values;
    auto perk =
        std::find_if(_perks.begin(), _perks.end(), [&](const PerkData& row) { return row.Id == perkId; });
    // An unknown id gives an empty map, not a failure. A known id gives the first row that has it,
    // whichever hero that row is for.
    if (perk == _perks.end()) {
        Log::Error("No perk {0}", perkId);
        return values;
    }
    // Of two modifiers with the same type only the first is reported, whereas Apply pushes both as
    // separate effects.
    for (const Modifier& modifier : perk->Modifiers)
        if (!values.contains(modifier.Type)) values[modifier.Type] = modifier.GetValue(slotLevel);
    return values;
}

void PerkData::ActualizeData() {
    for (Modifier& modifier : Modifiers) {
        modifier.SetHeroId(HeroId);
        // Has no influence on what AbilityId() returns for a custom modifier, which keeps to
        // CustomEntityId.
        modifier.SetAbilityId(AbilityId);
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
