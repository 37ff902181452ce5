// The packaged heroes as a whole: who carries what, and what their perks make of it.
#include <gmock/gmock.h>

#include "foundation/characters/weapon.h"
#include "foundation/configs/player_configs.h"
#include "simulation/combat/health_data.h"
#include "simulation/movement/invincibility_ability.h"
#include "simulation/setup/presets/perks_level_preset.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// The slots between these two, 3202 and 3203, appear just in the expected map of the first test.
constexpr int WeaponSlot = 3201, UltimateSlot = 3204;

// Keyed by each config's own id, so a second template with the same id would replace the first,
// and loops run in the order of ids.
template<class T>
std::map<int, T*> PackagedTemplates() {
    std::map<int, T*> templates;
    for (const auto& object : Assets::Load<CoreConfigPresentationStorage>("Data/Templates")->Configs) {
        if (T* config = object->Find<T>()) templates[config->Id()] = config;
    }
    return templates;
}

const std::vector<PerkData>& PackagedPerks() {
    return Assets::Load<PerksLevelPreset>("Presets/Levels/Perks")->Perks();
}

} // namespace

TEST(Roster, EachHeroFillsFourSlotsWithAbilitiesOfHisOwn) {
    auto abilities = PackagedTemplates<AbilityConfig>();
    auto heroes = PackagedTemplates<HeroConfig>();
    EXPECT_GE(heroes.size(), 9u);
    for (auto [id, hero] : heroes) {
        std::map<int, int> perksBySlot;
        for (int abilityId : hero->Meta().Abilities) {
            // Extracting takes the ability out of the map, so a second hero who lists the same id
            // finds nothing. What is left after the last hero has no carrier.
            auto taken = abilities.extract(abilityId);
            ASSERT_TRUE(taken) << abilityId << " is missing, or another hero's";
            const AbilityConfig& ability = *taken.mapped();
            int slot = ability.Meta().SlotId;
            // The comparison works both ways: a weapon outside slot 3201 fails just as a slot 3201
            // without a weapon does.
            EXPECT_EQ(slot == WeaponSlot, ability.Object().Find<IWeaponAuthoring>() != nullptr) << abilityId;
            EXPECT_EQ(slot == UltimateSlot, ability.UltimateAbility()) << abilityId;
            // The sum runs even where nothing matches, so that a slot without perks stands in the
            // map as 0 instead of being absent.
            for (const PerkData& perk : PackagedPerks())
                perksBySlot[slot] +=
                    perk.AbilityId == abilityId && perk.HeroId == id && perk.AbilitySlot == slot;
        }
        EXPECT_EQ(perksBySlot, (std::map<int, int>{{3201, 2}, {3202, 2}, {3203, 2}, {3204, 2}})) << id;
    }
    EXPECT_THAT(abilities, testing::IsEmpty()) << "nobody carries these";
}

TEST(Roster, TheStrongestHeroesStillFitTheWire) {
    constexpr int highestLevel = 10, highestPerkLevel = 5, mostHealthOnTheWire = 2000;
    std::vector<Perk> perks;
    std::vector<ArenaMatch::Player> players;
    for (const PerkData& perk : PackagedPerks())
        perks.push_back({perk.Id, highestPerkLevel});
    for (auto [id, hero] : PackagedTemplates<HeroConfig>()) {
        players.emplace_back(id);
        players.back().Level = highestLevel;
        players.back().Perks = perks;
        // The hundreds digit of a perk's id must equal the last digit of the hero's: perk 1203
        // gives 12, then 2, and stays with hero 1002.
        std::erase_if(players.back().Perks, [&](const Perk& perk) { return perk.Id / 100 % 10 != id % 10; });
    }
    ArenaMatch match(players);
    EXPECT_THAT(match.Log.Take(), testing::Each(testing::AnyOf("EntryCreator Init", "create players")));
    for (Entity hero : match.Heroes()) {
        auto health = static_cast<float>(match.All.Get<HpData>(hero).MaxHp);
        // The bonus is a fraction: 0.25 on 1600 health makes 2000, which still fits.
        if (Entity frenzy = match.AbilityOf(hero, Packaged::Frenzy))
            health *= 1 + match.All.Get<InvincibilityAbilityData>(frenzy).AddedHpPercent;
        EXPECT_LE(health, mostHealthOnTheWire);
    }
}

TEST(Roster, AnIdThatTwoShareIsReportedByBothNames) {
    auto& wisp = *Assets::Load<SceneObject>("Characters/Wisp")->Find<HeroSharedEntityComponent>();
    EntityType type = wisp.Type();
    // This changes the loaded asset itself, which later tests in the process may read too.
    wisp.SetId(type, 2046);
    // The match is a temporary and ends with this statement, so none is running when the id is put
    // back.
    std::vector<std::string> lines = ArenaMatch({Packaged::Kestrel, Packaged::Lynx}).Log.Take();
    wisp.SetId(type, Packaged::Wisp);
    EXPECT_THAT(lines,
                testing::Contains(testing::ContainsRegex("Wisp and .*Objective have the same id 2046")));
}
