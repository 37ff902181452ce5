/*
 * Hands ready-made rewards to the shows that present them and checks what the player sees at each
 * step. A box goes from closed through its rewards, one tap each, to a summary, while a single
 * reward can also come in a dialog. The lobby's currency counters are held during a show and must
 * be free again after it, also when it yields nothing or fails. Much depends on time: a tap that
 * comes too soon is ignored or hurries the opening, so the waits between the steps are part of the
 * tests.
 */
#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "client/services/content/content_service.h"
#include "engine/ui/canvas.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/rewards/reward_dialog.h"
#include "presentation/lobby/rewards/reward_scenarios.h"
#include "presentation/lobby/rewards/reward_sequence_model.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/quests_model.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;
using Tests::Id;

namespace {

using Kind = RewardItemView::State;
using Step = RewardSequenceState;
using Rewards = std::vector<RewardContainer>;

// Adds the prefix itself, so Some(5, "Coins") stands for five of Currency.Coins.
RewardResult Some(int amount, const std::string& currency) {
    return CurrencyRewardResult{Id("Currency." + currency), amount};
}

RewardResult Item(const std::string& name) {
    return CosmeticsRewardResult{Id("CosmeticsItem." + name)};
}

TEST(RewardKindTest, EachRewardHasItsKind) {
    // Needs only the packaged data and no lobby. What has no picture of its own in a show, such as
    // rating points or no reward at all, has to come out as empty.
    const std::pair<std::optional<RewardResult>, Kind> table[] = {
        {std::nullopt, Kind::Empty},
        {CurrencyRewardResult{1, 5}, Kind::Empty},
        {CounterRewardResult{Id("Counter.Rating"), 5}, Kind::Empty},
        {Some(5, "Coins"), Kind::Currency},
        {Some(5, "Crystals"), Kind::SpecialCurrency},
        {Some(5, "LynxCards"), Kind::HeroCards},
        {HeroRewardResult{Id("Hero.Lynx")}, Kind::Hero},
        {PerkRewardResult{Id("Perk.LightFeet")}, Kind::Perk},
        {Item("AvatarRoyal"), Kind::Avatar},
        {Item("BackgroundSunset"), Kind::Background},
        {Item("LynxSkinFestive"), Kind::HeroSkin},
        {Item("LynxPoseDance"), Kind::VictoryPose},
        {Item("LynxWeaponGilded"), Kind::HeroWeaponSkin}};
    for (const auto& [reward, kind] : table)
        EXPECT_EQ(GetRewardState(Tests::PackagedStatic(), reward), kind) << EnumText(kind);
}

// Opens boxes with rewards of the test's choice, without earning them. What a reward gives isn't
// booked by the show, so tests that need it owned unlock it or set its amount first.
class RewardsTest : public InLobby {
protected:
    Signal<bool> Open(const std::string& box, std::optional<Rewards> rewards) {
        // The list is copied into the function that the scenario calls, so it may outlive the
        // caller's. The signal is done when the show has ended, and its value says whether there
        // was one.
        return Get<TransitionService>().ExecuteAsync(ShowRewardSequenceScenario(
            Client->Services(), Id("RewardGenerator." + box), [=] { return rewards; }));
    }
    // May be called only while the box is the current window. With another window's model the cast
    // throws.
    RewardSequenceScreenModel& Sequence() {
        return dynamic_cast<RewardSequenceScreenModel&>(
            *Get<GuiService>().Logic().CurrentWindow()->WindowModel());
    }
    bool AreCurrenciesHeld() const { return !Get<WidgetViewModel>().CanUpdateCurrencies().Peek(); }
    void TapScreen() { ClickAt({60, 400}); }
    void Next() {
        TapScreen();
        // Long enough for a reward to come in and settle, so the next tap isn't lost as too quick.
        Wait(1.6);
    }
    /// A row of frames, for whoever works on the motion.
    void Film(const std::string& name, int frames, double apart) {
        for (int i = 0; i < frames; i++) {
            // The waits run whether pictures are taken or not, so the test keeps the same timing.
            // Eight frames of 0.12 s also serve as a wait of about a second.
            Wait(apart);
            if (std::getenv("FILM")) Picture(fmt::format("film_{0}_{1:02}", name, i));
        }
    }
    bool Shows(std::string_view path, std::string_view text) const {
        return Text(path).find(text) != std::string::npos;
    }
};

TEST_F(RewardsTest, ABoxGivesItsRewardsOneByOneAndThenSumsThemUp) {
    // The amount as it stands after the box. The card's progress starts at 12 - 8 = 4 and climbs
    // to 12, as is checked further down.
    SetAmount("Currency.KestrelCards", 12);
    // A container's second place holds what is given for an item that he has already, here 15 and
    // 10 perk chips.
    Signal<bool> show =
        Open("GrandBox", Rewards{{Some(120, "Coins")},
                                 {Some(8, "KestrelCards")},
                                 {PerkRewardResult{Id("Perk.LightFeet")}, {}, true},
                                 {PerkRewardResult{Id("Perk.HeavyLoad")}, Some(15, "PerkChips"), true},
                                 {PerkRewardResult{Id("Perk.HairTrigger")}, Some(10, "PerkChips")},
                                 {Some(5, "Crystals")}});
    Film("appear", 8, 0.12);
    EXPECT_TRUE(AreCurrenciesHeld());
    EXPECT_TRUE(SeesText("Grand box"));
    EXPECT_FALSE(Sees("LobbyScreen/Rooms"));
    Pictures("box_closed");

    // The end of the opening brings the first reward by itself.
    TapScreen();
    WaitUntil([&] { return Sequence().ShownRewardsCount == 1; }, "the first reward");
    TapScreen(); // meant for the box, and too late
    Film("open", 16, 0.12);
    // Still one: the late tap neither skipped the first reward nor brought on the second.
    EXPECT_EQ(Sequence().ShownRewardsCount, 1);
    EXPECT_TRUE(Shows("Reward/Original", "+120"));
    // Six rewards less the one that is shown.
    EXPECT_EQ(Text("Box/Remain"), "5");
    Pictures("box_coins");

    // The second of two quick taps is lost.
    TapScreen();
    TapScreen();
    Wait(0.3);
    EXPECT_TRUE(Shows("Original/Progress", "4 / "));
    Wait(1.3);
    EXPECT_TRUE(Shows("Original/Progress", "12 / "));
    Picture("box_cards");
    Next();
    // The text is gathered from all labels of the card, so this also checks their order.
    EXPECT_EQ(Text("Reward/Original"),
              "II Light feet Kestrel Carbine Runs faster, aiming or not. Speed 2% Perk for hero level 2");
    Picture("box_perk");
    Next();
    // The fourth reward is a perk that he has, so the show has gone on by itself from the perk to
    // the chips given for it.
    EXPECT_EQ(Sequence().State.Peek(), Step::RewardDuplicate);
    EXPECT_TRUE(Shows("Reward/Duplicate", "+15"));
    Pictures("box_duplicate");
    // These two steps bring the fifth and the sixth reward. After the last one there is no
    // remainder to count.
    Next();
    Next();
    EXPECT_FALSE(Sees("Box/Remain/Count"));

    Next();
    // The two perks that he had already aren't listed. They appear as chips in the line below,
    // added up to 15 + 10 = 25.
    EXPECT_EQ(Text("Summary/Items"), "Kestrel +8 II Light feet Kestrel");
    EXPECT_EQ(Text("Summary/Currencies"), "Coins +120 Perk chips +25 Crystals +5");
    EXPECT_FALSE(Sequence().CurrenciesToShow[1].IsSpecial);
    Pictures("box_summary");
    // The summary still belongs to the show, so the counters are held until it is closed.
    EXPECT_TRUE(AreCurrenciesHeld());
    Next();
    EXPECT_TRUE(show.Done());
    EXPECT_FALSE(AreCurrenciesHeld());

    // A hurried opening skips no reward, and nothing is left of the box before.
    show = Open("ToyBox", Rewards{{Some(30, "Essence")}, {Some(40, "Doublers")}});
    Wait(1);
    Picture("box_toy");
    Hit(KeyCode::Return);
    Wait(0.3);
    Hit(KeyCode::Space);
    Wait(3);
    // Two hasty keys bring one reward, not two, and the flash of the opening has faded completely.
    EXPECT_EQ(Sequence().ShownRewardsCount, 1);
    EXPECT_EQ(Find<Ui::CanvasGroup>("RewardSequenceScreen/Flash").Alpha, 0);
    Next();
    Next();
    EXPECT_EQ(Text("Summary/Cards"), "Essence +30 Token doublers +40");
    Hit(KeyCode::Escape);
    WaitUntil([&] { return show.Done(); });
    EXPECT_FALSE(AreCurrenciesHeld());

    // Escape goes to the summary from wherever the show is, and closes only that.
    for (double watched : {0.0, 0.4, 4.0}) {
        show = Open("ToyBox", Rewards{{Some(30, "Essence")}, {Some(40, "Doublers")}, {Some(9, "Coins")}});
        Wait(1);
        // Without a key the box is still closed, after 0.4 s it is opening, and after 4 s its
        // first reward lies open.
        if (watched > 0) Hit(KeyCode::Space);
        Wait(watched);
        Hit(KeyCode::Escape);
        Wait(3);
        // Three rewards with a name and an amount each, so none is lost by skipping.
        EXPECT_EQ(Texts("Summary/Cards").size(), 6u) << "after " << watched << " s";
        EXPECT_FALSE(Sees("RewardSequenceScreen/Reward"));
        Picture(fmt::format("box_skipped_{0}", watched));
        Hit(KeyCode::Escape);
        WaitUntil([&] { return show.Done(); });
    }
    WaitForLobby();
}

TEST_F(RewardsTest, ABoxBeforeWhichTheProgramEndsOpensAtTheNextStartAndOnlyThen) {
    Open("ToyBox", Rewards{{Some(30, "Essence")}, {Item("LynxSkinFestive"), Some(60, "Glitter"), true}});
    Wait(1);
    // The first start brings the box back. The second one comes after it has been seen to its end
    // and must bring nothing.
    for (bool isSeen : {false, true}) {
        Restart();
        if (!isSeen) {
            WaitUntil([&] { return Sees("RewardSequenceScreen"); }, "the box", 20);
            Wait(1);
            EXPECT_TRUE(SeesText("Toy box"));
            // Nothing had been shown before the program ended, so both rewards are still to come,
            // and the duplicate is still known as one.
            EXPECT_EQ(Sequence().RemainingRewardsCount(), 2);
            EXPECT_TRUE(Sequence().NextRewardData.Peek().IsDuplicate());
            TapThrough("RewardSequenceScreen");
        }
        WaitForLobby();
        // A box that came late would show itself within this time.
        Wait(3);
        EXPECT_FALSE(TryFind("RewardSequenceScreen"));
    }
}

TEST_F(RewardsTest, CosmeticsAreShownOnTheirHeroAndCanBeWornAtOnce) {
    const std::string names[] = {"KestrelSkinFestive", "BulwarkWeaponGilded", "KestrelWeaponGilded",
                                 "LynxPoseDance",      "AvatarRoyal",         "BackgroundSunset"};
    Rewards rewards;
    for (const std::string& name : names) {
        // The show doesn't hand out the items itself, and he can put on only what is his, so they
        // are unlocked beforehand.
        Cheat().UnlockCosmeticsItemCheat(Id("CosmeticsItem." + name));
        rewards.push_back({Item(name)});
    }
    // The skin comes as a duplicate and the coins can't be worn, so neither may offer the key.
    rewards.push_back({Item("LynxSkinFestive"), Some(60, "Glitter")});
    rewards.push_back({Some(50, "Coins")});
    Open("StyleBox", rewards);
    Wait(1);
    Picture("box_style");
    Next();
    for (const std::string& name : names) {
        Wait(0.5);
        Picture("box_" + name);
        // One item of a hero and one of the profile are enough, as the two keep their marks of
        // news in different places.
        if (name == "KestrelSkinFestive" || name == "AvatarRoyal") {
            const CosmeticsItemModel& item = *Get<CosmeticsModel>().Get(Id("CosmeticsItem." + name));
            std::string kind = CosmeticsKindName(item.Type);
            auto& alerts = Get<AlertService>();
            // The path has to match the one under which the item was announced: a hero's item lies
            // under the heroes' room and his id, any other under the profile.
            auto mark = item.Static.IsHeroCosmetics()
                            ? alerts.CreateView(RoomType::Heroes, item.Static.Hero.Id, AlertType::Cosmetics,
                                                kind, item.Id)
                            : alerts.CreateView(RoomType::Profile, AlertType::Cosmetics, kind, item.Id);
            EXPECT_TRUE(mark.Data().Peek().IsActive());
            // Wearing the item also counts as having seen it, so its mark goes out and the key
            // goes away.
            Click("Equip/Key");
            EXPECT_TRUE(item.IsEquipped->Get());
            EXPECT_FALSE(mark.Data().Peek().IsActive());
            EXPECT_FALSE(TryFind("Equip/Key"));
        }
        Next();
    }
    EXPECT_FALSE(TryFind("Equip/Key"));
    // The model refuses as well, so a missing key isn't the only thing that stops it.
    EXPECT_THROW(Sequence().EquipCosmeticsItem(), std::invalid_argument);
    // The halo takes its colour from the rarity. Checked before and after the step, it shows that
    // the coins don't keep the skin's.
    EXPECT_FALSE(IsIn("Original/Showcase/Art/Halo", Id("Rarity.Common")));
    Next();
    EXPECT_TRUE(IsIn("Original/Showcase/Art/Halo", Id("Rarity.Common"))) << "coins aren't rare";
    Next();
    Picture("box_style_summary");
}

TEST_F(RewardsTest, ALoneRewardCantBeHurriedAndHasNoSummary) {
    Signal<bool> show = Open("HeroBox", Rewards{{HeroRewardResult{Id("Hero.Wisp")}, Some(100, "Essence")}});
    Wait(1);
    Picture("box_hero_closed");
    TapScreen();
    Wait(0.4);
    TapScreen();
    // With several rewards a second tap hurries the opening. Here it changes nothing, and the box
    // is still on its way.
    EXPECT_EQ(Sequence().State.Peek(), Step::Opening);
    Wait(2.5);
    EXPECT_TRUE(Shows("Reward/Original", "Wisp"));
    // One step after the only reward ends the show, with no summary between.
    Next();
    EXPECT_TRUE(show.Done());
    EXPECT_FALSE(Get<TransitionService>().IsDialogShown.Peek()) << "he was aboard before";

    // Without rewards there is no window, and a failure doesn't leave the counters frozen.
    for (const std::optional<Rewards>& nothing : {std::optional<Rewards>(), std::optional(Rewards())})
        EXPECT_FALSE(Open("ToyBox", nothing).operator co_await().await_resume());
    // The exception ends up in the task and is thrown again where its result is asked for. The
    // counters must be free all the same.
    Task<bool> failing = ShowRewardDialogScenario(
        Client->Services(), []() -> std::optional<RewardCommandResult> { throw std::runtime_error("no"); });
    EXPECT_THROW(failing.Result().ThrowIfFailed(), std::runtime_error);
    EXPECT_FALSE(AreCurrenciesHeld());

    // The dialog can be taken only once it has been seen.
    Task<bool> dialog = ShowRewardDialogScenario(
        Client->Services(), [] { return RewardCommandResult{{{Some(20, "LynxCards")}}}; });
    Wait(0.3);
    // The key isn't there yet, so a click meant for what was on the screen before can't take the
    // reward unseen.
    EXPECT_FALSE(TryFind("RewardDialog/Take"));
    Wait(1);
    EXPECT_TRUE(Shows("RewardDialog", "Lynx +20"));
    EXPECT_FALSE(SeesText("Got it already"));
    Pictures("reward_dialog");
    Click("RewardDialog/Take");
    WaitUntil([&] { return dialog.Done(); });

    // The prize of the last season's pass comes again.
    Task<bool> again = ShowRewardDialogScenario(Client->Services(), [] {
        // The same dialog with an item that he has: the item is named, and so is what he gets for
        // it.
        return RewardCommandResult{{{Item("BackgroundFireworks"), Some(300, "Glitter")}}};
    });
    Wait(1.5);
    for (const char* text : {"Fireworks", "Got it already", "+300"})
        EXPECT_TRUE(SeesText(text)) << text;
    Picture("reward_dialog_duplicate");
    Click("RewardDialog/Take");
    WaitUntil([&] { return again.Done(); });

    // The dialog's model is used again without a reload, so the texts of the two shows before must
    // be gone from it.
    Get<GuiService>().Get<RewardDialogModel>().Show(
        [](RewardDialogModel& model) { model.SetPremiumPassData(); });
    Wait(1.3);
    EXPECT_TRUE(SeesText("Premium pass"));
    for (const char* ofLastTime : {"+20", "Got it already", "+300"})
        EXPECT_FALSE(SeesText(ofLastTime)) << ofLastTime;
    Picture("reward_pass");

    // A reload in the middle of a show leaves a working lobby.
    Back();
    Open("DailyGift", Rewards{{Some(30, "Coins")}});
    Wait(1);
    TapScreen();
    Wait(0.5);
    // The show is cut off while the box is opening. Counters still held or a screen left over
    // would keep the lobby from coming back.
    Reload();
    WaitForLobby();
}

TEST_F(RewardsTest, OneDescriptionShowsOneKindAfterAnother) {
    using enum RewardDescriptionType;
    // A sheet of its own with a single cell lies above the lobby, so the description can be looked
    // at apart from the screens that use it.
    SceneObject& sheet = Make(R"({"Name": "Sheet", "Canvas": {"SortingOrder": 250}, "Children": [
        {"Name": "Cell", "Rect": "size 140", "Image": "$Panel"}]})");
    SceneObject& object = Get<ContentService>().Instantiate(
        *Assets::Load<SceneObject>("Gui/Rewards/Description"), sheet.FindByPath("./Cell"));
    auto& view = *object.Find<RewardDescriptionView>();
    auto cosmetics = [](const std::string& name) {
        Design::RewardDescription reward{.Type = CosmeticsRewardDescription};
        reward.CosmeticsItem.Id = Id("CosmeticsItem." + name);
        return reward;
    };
    Design::RewardDescription box{.Type = RewardGeneratorLink}, fixed{.Type = LinkRewardDescription};
    // A box is described by a link to its generator, and a fixed reward by a link that has to be
    // followed to find the currency and its 20.
    box.RewardGenerator.Id = Id("RewardGenerator.GrandBox");
    fixed.RewardId.Id = Id("Reward.EasyDay");

    // The rows are shown in turn by the same view. Each must hide the part of the row before, and
    // the empty last one hides every part and the amount.
    const std::tuple<Design::RewardDescription, const char*, const char*> table[] = {
        {box, "Box", ""},
        {Design::StoreCurrencyRewardDescription(Id("Currency.Coins"), 400), "Currency", "400"},
        {Design::StoreCurrencyRewardDescription(Id("Currency.LynxCards"), 12), "Cards", "×12"},
        {fixed, "Currency", "20"},
        {cosmetics("AvatarRoyal"), "Avatar", ""},
        {cosmetics("BackgroundSunset"), "Background", ""},
        {{}, "", ""}};
    for (const auto& [reward, shown, amount] : table) {
        view.Init(reward);
        Frames(2);
        // Compares each part with the row's name, so exactly one may be seen, or none for the
        // empty row.
        for (std::string part : {"Box", "Currency", "Cards", "Avatar", "Background"})
            EXPECT_EQ(Sees("Sheet/" + part), part == shown) << shown;
        EXPECT_EQ(Text("Sheet"), amount);
        Picture(fmt::format("description_{0}", shown));
    }
    // The view has no part for a hero's skin and refuses it instead of showing an empty cell.
    EXPECT_THROW(view.Init(cosmetics("LynxSkinFestive")), std::logic_error);
}

TEST_F(RewardsTest, ANewHeroLeadsTheSummary) {
    Cheat().UnlockHero(Id("Hero.Wisp"));
    // The hero comes second in the box, so leading the summary can't be owed to the order of the
    // rewards.
    Signal<bool> show = Open("HeroBox", Rewards{{Some(16, "Essence")}, {HeroRewardResult{Id("Hero.Wisp")}}});
    Wait(1);
    // Stops as soon as the summary is there, since one step more would close it.
    for (int taps = 0; taps < 5 && !Sees("Summary"); taps++)
        Next();
    EXPECT_EQ(Text("Summary/Cards"), "Wisp Essence +16");
    Picture("box_hero_summary");
}

TEST_F(RewardsTest, ANewHeroIntroducesHimselfAfterHisBox) {
    int wisp = Id("Hero.Wisp");
    // He is in another room than the lobby, so the talk has to put that room's screen aside and
    // bring it back.
    EnterRoom(RoomType::Friends);
    Cheat().UnlockHero(wisp);
    Signal<bool> show = Open("HeroBox", Rewards{{HeroRewardResult{wisp}}});
    Wait(1);
    Next();
    Wait(0.6);
    Pictures("box_hero");
    Next();
    // The show is over as soon as the box is closed. The talk that follows isn't part of it, and
    // the signal doesn't wait for it.
    EXPECT_TRUE(show.Done());
    const auto& isTalking = Get<TransitionService>().IsDialogShown;
    EXPECT_TRUE(isTalking.Peek());
    Wait(1);
    EXPECT_FALSE(TryFind("FriendsScreen")) << "the room's screen makes way";
    Picture("box_hero_dialog");
    // Each step takes 1.6 s, so the talk has about a minute to end before the check fails.
    for (int clicks = 0; clicks < 40 && isTalking.Peek(); clicks++)
        Next();
    EXPECT_FALSE(isTalking.Peek());
    QuestPtr quest = Get<QuestsModel>().GetCurrentOrNextCareerQuest(wisp);
    ASSERT_TRUE(quest);
    // Hearing the introduction out also begins the hero's first chapter, with no further click.
    EXPECT_EQ(quest->Data->State.Get(), QuestState::Active);
    WaitUntil([&] { return TryFind("FriendsScreen"); }, "the room's screen again");
}

} // namespace
