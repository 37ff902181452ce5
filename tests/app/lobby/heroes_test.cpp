/*
 * Plays through the lobby's hero screens in a running client and compares what they show with the
 * models behind them; a few plain tests check number formatting, wrap-around and ability texts
 * without a client. The fixture opens a screen, the test clicks by path and then reads texts or
 * model values. A screen test is one long path in which amounts, levels and open dialogs carry
 * over, so a step can't be moved or dropped on its own.
 */
#include "devtools/cheats/meta_cheat_logic.h"
#include "engine/core/text_files.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/configs/level_storage.h"
#include "presentation/lobby/common/wrap_around.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/perks/match_param_component.h"
#include "tests/app/lobby/in_lobby.h"

#include <fstream>
#include <regex>

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;
using testing::HasSubstr;
using Tests::Id;

namespace {

// The analytics interface is a private base, so the tests, which derive from this class, can't
// convert themselves to it and have to go through ListenToAnalytics. Events gather in order of
// arrival.
class HeroesTest : public InLobby, IAnalyticSystem {
protected:
    void OpenCollection() {
        EnterRoom(RoomType::Heroes);
        WaitFor("HeroCollectionScreen/Heroes/Hero[0]");
        Wait(0.5);
    }
    void OpenHero(int card) {
        Click(fmt::format("HeroCollectionScreen/Heroes/Hero[{0}]", card));
        WaitFor("HeroInfoScreen/Story");
        Wait(0.5);
    }
    const HeroModel& Kestrel() const { return *Get<HeroesModel>().Get(Id("Hero.Kestrel")); }

    bool IsHeroDrawn() const {
        return Get<ContentService>()
            .GetRawImageStateObject(RawVisualizeType::Common)
            .FindByPath("./Camera")
            ->IsActive();
    }

    Subscription ListenToAnalytics() { return AnalyticHandler::SetAnalyticSystem(*this); }
    /// The entities that each event of that type names.
    std::vector<std::vector<int>> Sent(AnalyticEventType type) const {
        std::vector<std::vector<int>> sent;
        for (const AnalyticEvent& event : _events) {
            // An event without entities is left out altogether instead of giving an empty list, so
            // a click that names no entity doesn't show up in the result.
            if (event.Type != type || event.Lists->ParamsEntity.empty()) continue;
            sent.emplace_back();
            for (auto [key, id] : event.Lists->ParamsEntity)
                sent.back().push_back(id);
        }
        return sent;
    }

private:
    void SendEvent(const AnalyticEvent& event) override { _events.push_back(event); }

    std::vector<AnalyticEvent> _events;
};

TEST_F(HeroesTest, EssenceMakesUpTheCardsAndTheUpgradeIsShownStepByStep) {
    // One essence stands in for one card: 3 cards are 7 short of the 10 that the upgrade takes,
    // hence the offer of +7, and 9 essence leave 2 after it.
    SetAmount("Currency.KestrelCards", 3);
    SetAmount("Currency.Essence", 9);
    SetAmount("Currency.Coins", 500);
    OpenCollection();
    EXPECT_EQ(Text("Crew/Count"), "3 / 9");
    OpenHero(0);
    EXPECT_EQ(Text("Card/Essence"), "+7 cards");
    EXPECT_FALSE(Sees("Stats/Health/Gain"));
    SetAmount("Currency.Essence", 0);
    Click("Card/Essence");
    WaitForText("No essence left");
    WaitUntilGone("AdviceDialog");
    SetAmount("Currency.Essence", 9);
    Wait(1.2); // another key has come to lie there
    Click("Card/Essence");
    Wait(0.5);
    EXPECT_EQ(Amount("Currency.Essence"), 2);
    EXPECT_TRUE(IsIn("HeroInfoScreen", "Ready"));
    Pictures("hero_info");
    Back();
    EXPECT_TRUE(Sees("Heroes/Hero[0]/Upgradable/Disc"));
    Pictures("hero_collection");

    OpenHero(0);
    // Both are read before the upgrade, since the gain is hidden once the show has ended and the
    // sum of the two is what the new health must be.
    const int health = std::stoi(Text("Stats/Health/Value")), gain = std::stoi(Text("Stats/Health/Gain"));
    Click("Right/Upgrade");
    // The model is at level 2 as soon as the click is handled, while the row keeps the old health
    // until the show gets there.
    EXPECT_EQ(Kestrel().Level.Peek(), 2);
    EXPECT_EQ(Text("Stats/Up"), "Level up!");
    EXPECT_EQ(Text("Stats/Health/Value"), std::to_string(health));
    // The show is still running and the first upgrade has used up the cards. A click that got
    // through now would open the dialog for missing currency over it.
    Wait(0.6);
    Click("Right/Upgrade"); // one too many
    Picture("hero_upgrade_rows");
    WaitUntil([&] { return IsIn("HeroInfoScreen/Content", "Finish"); }, "the show's end", 3);
    EXPECT_EQ(Text("Stats/Level"), "Level 2");
    EXPECT_EQ(Text("Stats/Health/Value"), std::to_string(health + gain));
    EXPECT_FALSE(Sees("Stats/Health/Gain"));
    Wait(0.35);
    Picture("hero_upgrade_finish");
    EXPECT_FALSE(TryFind("NotEnoughCurrencyDialog")) << "nothing covers the show";

    // Without the cards he is told so, and nothing is paid.
    Wait(1);
    Click("Right/Upgrade");
    WaitFor("NotEnoughCurrencyDialog/Close");
    Back();
    EXPECT_EQ(Kestrel().Level.Peek(), 2);

    // With essence for all of them he needs no shop.
    SetAmount("Currency.Essence", 5000);
    Wait(1);
    Click("Right/Upgrade");
    WaitFor("NotEnoughCurrencyDialog/UseEssence");
    Picture("hero_upgrade_essence");
    Click("NotEnoughCurrencyDialog/UseEssence");
    WaitUntilGone("NotEnoughCurrencyDialog");
    EXPECT_EQ(Kestrel().EctoniumInfo.Peek().CurrentState, EctoniumState::NotNeeded);

    // Another hero cuts a show short, and the last level ends in the crown.
    MetaCheatLogic(Client->Services()).AddAllCurrencies(20000);
    // The show has hardly begun when the next hero is called up. The wait gives a show that was
    // not stopped the time to write Kestrel's figures over Bulwark's.
    Click("Right/Upgrade");
    Click("Stage/Next");
    Wait(2);
    EXPECT_EQ(Text("Left/Name"), "Bulwark");
    EXPECT_EQ(Text("Stats/Level"), "Level 1");
    EXPECT_TRUE(IsIn("HeroInfoScreen/Content", "Init"));
    // Nine clicks take Bulwark from level 1 to 10. The bound is read from Kestrel, so the loop
    // relies on both having the same last level.
    for (int level = 1; level < Kestrel().MaxLevel(); level++) {
        Click("Right/Upgrade");
        Wait(0.5); // or it would be a double click
    }
    Wait(2);
    EXPECT_EQ(Text("Stats/Level"), "Level 10");
    EXPECT_TRUE(Sees("Stats/Crown"));
    EXPECT_FALSE(TryFind("Right/Upgrade"));
    Picture("hero_maxed");
}

TEST_F(HeroesTest, EveryHeroHasHisStoryAndHisAbilitiesTheirFigures) {
    OpenCollection();
    OpenHero(0);
    // Screen and model walk in step: card 0 is the first of the ordered heroes, and Stage/Next at
    // the end of each pass moves on by one. A hero out of order fails at the id.
    for (const HeroModel* hero : Get<HeroesModel>().OrderedHeroes()) {
        const std::string name = Text("Left/Name");
        SCOPED_TRACE(name);
        EXPECT_EQ(hero->Id, Id("Hero." + name));
        EXPECT_EQ(Sees("Right/Away"), hero->Level.Peek() == 0);
        if (std::getenv("ALL_SHAPES")) Picture("hero_" + name);

        Click("Left/Story");
        Wait(0.4);
        EXPECT_THAT(Text("HeroStoryDialog/Story"), HasSubstr(name));
        if (name == "Pangolin") Pictures("hero_story");
        Back();

        // Of two figures of one kind only the last would be seen, and a row without any keeps an old number.
        const auto& configs = Get<ContentService>().PresentationConfigs();
        const auto* strength = configs.GetConfig(hero->Id).Find<IMatchHeroParamProvider>();
        for (int abilityId : hero->ViewAbilities()) {
            std::vector<MatchParamType> offered, rows;
            auto& config = configs.GetConfig(abilityId);
            for (const auto* provider : config.FindAll<IMatchAbilityParamProvider>()) {
                if (provider->GetValue(*strength, 1).second > 0) offered.push_back(provider->Type());
            }
            for (const MatchParamData& row : Get<ContentService>().GetParamContainer(abilityId).Values)
                rows.push_back(row.Type);
            // The order of the rows is free, but repeats count: two offered figures of one type
            // against a single row fail.
            EXPECT_THAT(rows, testing::UnorderedElementsAreArray(offered)) << config.Name;
        }
        Click("Right/Abilities/0");
        for (int ability = 0; ability < 4; ability++) {
            Wait(0.3);
            EXPECT_EQ(Text("AbilityInfoDialog/Body/Heading"),
                      Text(fmt::format("Right/Abilities/{0}/Name", ability)));
            if (name == "Bulwark" && ability == 2) { // a perk with two effects, and one with one
                EXPECT_THAT(Texts("Perks/0/Effects"), ElementsAre("Sturdiness", "10%", "Lifetime", "6%"));
                EXPECT_THAT(Texts("Perks/1/Effects"), ElementsAre("Shorter cooldown", "4%"));
                Picture("ability_two_effects");
            }
            WaitFor("Arrows/Next"); // a new dialog takes no click at once
            Click("Arrows/Next");
        }
        Back();
        EXPECT_EQ(Text("Left/Name"), name);
        Click("Stage/Next");
        Wait(0.4);
    }
    // One step per hero has led past the end and round to the first; one step back from there must
    // reach the last.
    EXPECT_EQ(Text("Left/Name"), "Kestrel");
    Click("Stage/Last");
    EXPECT_EQ(Text("Left/Name"), "Wisp");
}

TEST_F(HeroesTest, APerkIsChosenAndItsSlotRaised) {
    MetaCheatLogic cheats(Client->Services());
    cheats.UnlockPerk(Id("Perk.HairTrigger"));
    cheats.UnlockPerk(Id("Perk.LightFeet"));
    OpenCollection();
    OpenHero(0);
    Click("Right/Abilities/0");
    Wait(0.4);
    Pictures("ability_locked");
    Click("Slot/Perks/0/Advice");
    WaitUntil([&] { return TryFind("AdviceDialog") && Sees("AdviceDialog/Label"); });
    EXPECT_THAT(Text("AdviceDialog"), HasSubstr("2"));
    WaitUntilGone("AdviceDialog");
    Back();

    cheats.UpgradeAllHeroes(4);
    SetAmount("Currency.PerkChips", 40);
    Click("Right/Abilities/1");
    Wait(0.4);
    EXPECT_EQ(Text("Body/Heading"), "Mortar");
    EXPECT_TRUE(Sees("Slot/Perks/0/Missing"));
    EXPECT_FALSE(IsHeroDrawn());
    Picture("ability_empty");

    // An open slot without a perk keeps its badge; choosing one clears it.
    const auto& news =
        Get<AlertService>()
            .CreateView(RoomType::Heroes, Kestrel().Id, Id("Ability.Carbine"), AlertType::NewContainer)
            .Data();
    Subscription listening = ListenToAnalytics();
    Click("Body/Abilities/0");
    Click("Body/Abilities/1");
    Click("Body/Abilities/0");
    EXPECT_TRUE(news.Peek().IsActive());
    Click("Slot/Perks/1");
    EXPECT_FALSE(news.Peek().IsActive());
    EXPECT_TRUE(Sees("Slot/Perks/1/Worn"));
    Wait(0.4);
    Pictures("ability_info");

    // The second upgrade comes before the first has been shown.
    EXPECT_THAT(Texts("Perks/0/Effect"), ElementsAre("Rate of fire", "6%", "+6%"));
    // Two upgrades add 6% each, so level 3 gives 6 + 2 * 6 = 18%. Right after the click the label
    // still says level 1, and the second click must neither be lost nor charged twice: both
    // together cost 35 of the 40 chips.
    Click("Slot/Upgrade");
    EXPECT_EQ(Text("Slot/Level"), "Perks: level 1");
    Wait(0.5);
    Click("Slot/Upgrade");
    Wait(0.4);
    EXPECT_EQ(Text("Perks/0/Effect/Value"), "18%");
    Wait(1);
    EXPECT_EQ(Text("Slot/Level"), "Perks: level 3");
    EXPECT_THAT(Texts("Perks/0/Effect"), ElementsAre("Rate of fire", "18%"));
    EXPECT_EQ(Amount("Currency.PerkChips"), 5);
    EXPECT_TRUE(Sees("Slot/Perks/1/Worn"));

    Back();
    // The other clicks since listening began either send no click event or name no entity in it.
    // The two upgrades must not be reported as a change of perk.
    EXPECT_THAT(Sent(AnalyticEventType::Click), ElementsAre(ElementsAre(Id("Perk.LightFeet"))));
    EXPECT_THAT(Sent(AnalyticEventType::PerkChanged),
                ElementsAre(ElementsAre(0, Id("Perk.LightFeet"), Kestrel().Id, Id("AbilitySlot.Weapon"))));
    EXPECT_EQ(Text("Right/Abilities/0/Perk"), "II");
    EXPECT_TRUE(IsHeroDrawn());

    // What a perk brings in a match stands beside the figure that it changes.
    Click("Right/Abilities/0");
    Wait(0.4);
    EXPECT_FALSE(Sees("Figures/1/Perks")) << "his speed is no figure";
    Click("Slot/Perks/0");
    Wait(0.4);
    EXPECT_TRUE(Sees("Figures/1/Perks"));
    std::string gain = Text("Figures/1/Perks");
    Pictures("ability_perk_gain");
    Back();
    EXPECT_EQ(Text("Stats/Rows/Weapon/Row/Perks"), gain);
    EXPECT_FALSE(Sees("Stats/Rows/Health/Row/Perks"));
    Picture("hero_perk_gain");
}

TEST(HeroFigures, RangesAndPerCent) {
    using namespace MatchParams;
    // Each end is cut off, not rounded: 12.7 and 12.2 both become 12 and collapse into one number.
    // Subtracting works end by end: 12 - 10 = 2 and 17 - 14 = 3.
    EXPECT_EQ(CombineValue(ToIntTuple({12.7f, 12.2f})).ToString(), "12");
    EXPECT_EQ(CombineValue(ToIntTuple({10.0f, 14.9f})).ToString(), "10\u201214");
    EXPECT_EQ(CombineValue(SubtractValues({12, 17}, {10, 14})).ToString(), "2\u20123");
    // The comparison is exact, so float noise must be rounded away: 1 - 0.8333f has to give 16.67.
    // The sign is dropped, since 1 - 1.1f is negative and shows as 10.
    for (auto [change, shown] :
         {std::pair(1 - 1.1f, 10.0), {1 - 0.8333f, 16.67}, {GetDiff(1, 0.9875f), 1.25}})
        EXPECT_EQ(GetViewModifierValue(change), shown);
}

// Stepping past either end comes in again at the other. An id that isn't in the list, like 99,
// enters at the front going forward and at the back going backward.
TEST(HeroFigures, BrowsingGoesRound) {
    for (auto [from, steps, to] : {std::tuple(7, 1, 5), {5, -1, 7}, {6, 1, 7}, {99, 1, 5}, {99, -1, 7}})
        EXPECT_EQ(Neighbour({5, 6, 7}, from, steps), to) << from << " " << steps;
}

// The set drops order and repeats. Signs are not part of the pattern, so -5 counts as 5, and
// digits inside keys or words count too.
std::set<double> NumbersIn(const std::string& text) {
    static const std::regex number(R"(\d+(\.\d+)?)");
    std::set<double> numbers;
    for (std::sregex_iterator found(text.begin(), text.end(), number); found != std::sregex_iterator();
         ++found)
        numbers.insert(std::stod(found->str()));
    return numbers;
}

// A designer who changes an ability hears here that its words still tell the old number.
TEST(HeroFigures, TheNumbersInADescriptionStandInTheAbilitysTemplate) {
    // Needs the id and the description on one line, in this order, because the file is read line
    // by line; the description ends at the first quotation mark.
    const std::regex entry(R"re("Ability/(\w+)".*"Description": "([^"]*)")re");
    std::ifstream entities("content/Entities/Abilities.json");
    int checked = 0;
    for (std::string line; std::getline(entities, line);) {
        std::smatch ability;
        if (!std::regex_search(line, ability, entry)) continue;
        const std::set<double> own =
            NumbersIn(Engine::ReadText("content/Abilities/" + ability.str(1) + ".json").value());
        for (double said : NumbersIn(ability.str(2))) {
            // A percentage may be stored as a share: a text that says 25 is satisfied by 25 or by
            // 0.25 anywhere in the template, whichever key it belongs to.
            EXPECT_TRUE(own.contains(said) || own.contains(said / 100)) << ability.str(1) << " says " << said;
            checked++;
        }
    }
    // Without this a missing file or a changed layout would match nothing and pass. It counts
    // numbers, not abilities.
    EXPECT_GT(checked, 50);
}

} // namespace
