// The design data and the match's content describe the same game.
#include <ranges>

#include <gmock/gmock.h>

#include "app/match_run.h"
#include "app/program.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "design_data/runtime/root_static.h"
#include "engine/json/json.h"
#include "foundation/configs/shared_entity_components.h"
#include "simulation/setup/presets/perks_level_preset.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using Gameplay::Core::Logic::PerksLevelPreset;

namespace {

// gtest makes a new fixture for each test, so both sides are loaded again every time. Heroes is
// only a reference into Game, and members are made in the order they are declared, so Game has to
// stay above it.
struct DesignAndMatch : testing::Test {
    // Walks all templates in turn and takes the first that carries this component with this id.
    // The component type is part of the search, so a hero and an ability with the same number
    // can't be mixed up. A missing id throws and never gives a null, which is why the tests use
    // the result unchecked. The reference points into Content.
    template<class Component>
    const Component& TemplateOf(int id) const {
        for (const auto& object : Content.Templates.Configs)
            if (auto* component = object->Find<Component>(); component && component->Id() == id)
                return *component;
        throw std::out_of_range(fmt::format("no template has the id {0}", id));
    }

    const Design::StaticData Game = Design::Load(Design::ReadPackagedDocument());
    const Design::HeroesStatic& Heroes = Game.HeroesStatic;
    MatchContent Content = MatchContent::Load();
};

// The walk goes from the design data to the templates: each hero, ability and consumable of the
// design must have a template under the same id, or TemplateOf() throws and ends the test.
TEST_F(DesignAndMatch, HeroesAndAbilitiesAreTheirTemplates) {
    for (const auto& [id, hero] : Heroes.HeroCollection) {
        auto& made = TemplateOf<HeroSharedEntityComponent>(id);
        EXPECT_EQ(made.Abilities, hero.Abilities) << id;
        EXPECT_EQ(made.Ragdoll, hero.Ragdoll) << id;
        EXPECT_EQ(made.Explosion, hero.Explosion) << id;
        // The way back is checked too: the currency that a hero names for his cards has to name
        // that same hero.
        EXPECT_EQ(Game.CurrenciesStatic.CurrencyCollection.at(hero.HeroCardsCurrency).HeroId, id);
    }
    for (const auto& [id, ability] : Heroes.AbilityCollection) {
        auto& made = TemplateOf<AbilitySharedEntityComponent>(id);
        EXPECT_EQ(made.Consumable, ability.Consumable) << id;
        EXPECT_EQ(made.Explosion, ability.Explosion) << id;
        // An ability in a slot of order 0 may have another slot in its template than in the
        // design. For every other order the two slot ids must be equal.
        bool sharesAButton = Heroes.AbilitySlotCollection.at(ability.SlotId).Order == 0;
        EXPECT_TRUE(sharesAButton || made.SlotId == ability.SlotId) << id;
    }
    for (const auto& [id, consumable] : Heroes.ConsumableCollection)
        EXPECT_EQ(TemplateOf<ConsumableSharedEntityComponent>(id).Explosion, consumable.Explosion) << id;
}

TEST_F(DesignAndMatch, PerksLevelsAndTauntsAreTheSameOnBothSides) {
    const auto& perks =
        Content.Levels.GetLevelPreset<PerksLevelPreset>(Content.Levels.MetaPerkPresetId)->Perks();
    // The loop below goes only from the match to the design, where at() throws for a perk that the
    // design lacks. The equal counts catch the opposite case, a perk that the match lacks, as long
    // as no id comes twice.
    EXPECT_EQ(perks.size(), Game.PerksStatic.PerkCollection.size());
    for (const auto& effect : perks) {
        const Design::Perk& perk = Game.PerksStatic.PerkCollection.at(effect.Id);
        EXPECT_EQ(perk.HeroId, effect.HeroId);
        EXPECT_EQ(perk.SlotId, effect.AbilitySlot);
        // The link has to hold from both ends: the match's effect names an ability, and that
        // ability's list in the design names the perk.
        EXPECT_THAT(Heroes.AbilityCollection.at(effect.AbilityId).PerkIds, testing::Contains(effect.Id));
    }
    for (const auto& [id, level] : Game.MatchStatic.LevelCollection)
        EXPECT_EQ(Content.Levels.GetLevel(id), level.LevelName);
    for (int id : HardCodeIds::TauntIds)
        EXPECT_TRUE(Game.MatchStatic.MatchTauntCollection.contains(id));
}

// Plays one short match for each pair of preset and allowed modifier, a player against a bot, and
// expects it to end as complete with nothing logged that looks like an error.
TEST_F(DesignAndMatch, EachPresetPlaysToAResultWithEachOfItsModifiers) {
    SettingsContainer settings = SettingsContainer::Load();
    const Engine::ContentType& time = *Engine::ContentTypes::Find("TimeLevelPreset");
    void* timePreset = time.FieldsIn(*Engine::Assets::Load("Presets/Levels/Time"));
    // The pointer leads into the loaded asset itself, so the next line changes what the matches
    // read. The old values have to be written out before that, or nothing could be put back at the
    // end.
    std::string usualTime = Engine::Json::Write(*time.Fields, timePreset);
    Engine::Json::Read(R"({"_matchTime":1,"_battleFinishTimeout":0})", *time.Fields, timePreset);
    // One frame of the main loop now lasts exactly one fixed step of the match. exchange() hands
    // back the old length for the end of the test.
    double usualFrame = std::exchange(Engine::MainLoop().FrameLength, settings.MatchShared->FixedTime);

    StartData start;
    for (int i = 0; i < 2; i++)
        start.Players.push_back({.PlayerMatchId = i + 1,
                                 .PlayerId = fmt::format("p{0}", i),
                                 .Team = i ? Team::Team2 : Team::Team1,
                                 .IsBot = i > 0,
                                 .Name = fmt::format("P{0}", i),
                                 .DamageMultiplier = 1});
    // Stands outside both loops so that the choice of heroes goes on from match to match: the
    // first match takes the first and second hero, the next one the third and fourth, and after
    // the last it begins again.
    auto hero = Heroes.HeroCollection.begin();
    for (const auto& [id, preset] : Game.MatchStatic.LevelConfigCollection) {
        // The tutorial's clock waits for its pupil; the test of the first start plays that one.
        if (Game.MatchStatic.LevelCollection.at(preset.AvailableLevels.at(0)).LevelName == "TutorialArena")
            continue;
        for (int modifier : preset.AvailableModifiers) {
            for (StartPlayerData& player : start.Players) {
                // The wrap comes before the iterator is used, because the hero++ below may have
                // left it at the end. That increment happens once per player, as a range for
                // evaluates its range only once.
                if (hero == Heroes.HeroCollection.end()) hero = Heroes.HeroCollection.begin();
                player.Heroes = {{.Id = hero->first,
                                  .Level = static_cast<int>(Heroes.HeroUpgradeSettings->HeroLevels.size())}};
                // Each ability brings at most its first perk. take(1) also copes with an ability
                // that has none. Hero and perks get the highest level, which is the size of their
                // list of levels or prices.
                for (int ability : (hero++)->second.Abilities)
                    for (int perk : Heroes.AbilityCollection.at(ability).PerkIds | std::views::take(1))
                        player.Heroes[0].PerkLevels.push_back(
                            {perk,
                             static_cast<int>(Game.PerksStatic.PerkSettings->SlotUpgradePrices.size())});
            }
            start.LevelPresetId = id;
            start.LevelId = preset.AvailableLevels.at(0);
            start.ModifierType() = Game.MatchStatic.MatchModifierCollection.at(modifier).Type;
            // Has to be done again for each match, since the players' heroes have just been
            // replaced.
            CosmeticsStaticExtension::FillCosmetics(start, Game.CosmeticsStatic, false);

            SCOPED_TRACE(fmt::format("preset {0}, {1}", id, Engine::EnumText(start.ModifierType())));
            // Made before the run, so that lines logged while the match is being set up are caught
            // as well. The search for "rror" below finds both "Error" and "error".
            LogLines log;
            MatchRun run(settings, Content);
            ResultData result = RunUntilEnd(run.Play(start, MatchRoad::local), false);
            EXPECT_EQ(result.Type, BattleResultType::Complete);
            EXPECT_EQ(result.LevelPresetId, id);
            EXPECT_EQ(result.GameModeType, Game.MatchStatic.GameModeCollection.at(preset.GameMode).Type);
            EXPECT_THAT(log.Texts, testing::Not(testing::Contains(testing::HasSubstr("rror"))));
        }
    }
    // The loop and the loaded asset outlive this test, so both get their usual values back for
    // whatever runs after it in the same process.
    Engine::MainLoop().FrameLength = usualFrame;
    Engine::Json::Read(usualTime, *time.Fields, timePreset);
}

} // namespace
