/*
 * Drives the small dialogs of the lobby and the price key through a running client by clicks, keys
 * and waits, then checks what is shown and returned. The first test shows advices, a yes-or-no
 * question, a busy notice and the info on several screens in one session, so each section has to
 * close what it opened over the lobby before the next begins. The second puts a price into a scene
 * object of its own, changes data and balance beneath it, and counts in one running total how
 * often the purchase action ran.
 */
#include "client/gui/gui_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/input/desktop.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/lobby/dialogs/confirm_action_dialog.h"
#include "presentation/lobby/dialogs/performing_operation_dialog.h"
#include "presentation/lobby/dialogs/screen_info_dialog.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

using SmallDialogsTest = InLobby;

Design::Price PriceIn(std::string_view currency, int amount) {
    return {.Type = PriceType::VirtualPrice, .CurrencyId = Tests::Id(currency), .Amount = amount};
}

} // namespace

TEST_F(SmallDialogsTest, EachEndsInItsOwnWay) {
    auto& gui = Get<GuiService>();

    // An advice is in nobody's way, and doesn't take the next one with it.
    Get<WidgetViewModel>().CopyToClipboard("AB12");
    EXPECT_EQ(Desktop::Clipboard(), "AB12");
    Wait(2);
    EXPECT_TRUE(SeesText("Copied"));
    Click("CornerKeys/Settings");
    WaitFor("SettingsScreen/Back");
    EXPECT_FALSE(TryFind("AdviceDialog"));
    ShowAdvice(gui, AdviceDialogModel::MessageType::UpgradeHeroFirst, "4");
    // Still there after 2.9 s and gone 0.4 s later, so an advice lasts between 2.9 and about 3.3
    // s.
    Wait(2.9);
    EXPECT_TRUE(SeesText("to level 4 first"));
    Picture("dialog_advice");
    Wait(0.4);
    EXPECT_FALSE(TryFind("AdviceDialog"));
    ShowAdvice(gui, AdviceDialogModel::MessageType::WorkInProgress);
    Wait(1);
    Hit(KeyCode::Escape); // meant for the settings
    Wait(1);
    // The advice is just 2 s old here and would have stood longer by itself, so it went along with
    // the settings.
    EXPECT_FALSE(TryFind("AdviceDialog") || TryFind("SettingsScreen"));
    // In the bare lobby Escape asks whether to exit, so this shows that one press wasn't used
    // twice.
    EXPECT_FALSE(TryFind("ExitDialog"));
    Click("CornerKeys/Settings");
    WaitFor("SettingsScreen/Back");

    // A yes isn't remembered.
    const std::pair<std::function<void()>, bool> answers[] = {
        {[&] { Click("ConfirmActionDialog/Confirm"); }, true},
        {[&] { Hit(KeyCode::Return); }, true},
        {[&] { Hit(KeyCode::Escape); }, false},
        {[&] { Click("ConfirmActionDialog/Cancel"); }, false}};
    for (const auto& [answer, expected] : answers) {
        Task<bool> asked = AskToConfirm(gui, "Feed the parrot?");
        WaitUntil([&] { return TryFind("ConfirmActionDialog/Confirm") != nullptr; });
        // Meant for what lay there before
        ClickAt(BoxOf("ConfirmActionDialog/Confirm").Center());
        Hit(KeyCode::Space);
        Wait(0.4);
        // A click beside the dialog. Like the early click and Space before it, it must leave the
        // question open.
        ClickAt({20, 360});
        WaitFor("ConfirmActionDialog/Confirm");
        Wait(0.6);
        EXPECT_TRUE(SeesText("Feed the parrot?"));
        if (expected) Picture("dialog_confirm");
        answer();
        WaitUntil([&] { return asked.Done(); });
        // The result is taken without a coroutine by calling the awaiter directly, which needs a
        // finished task; hence the wait for Done above.
        EXPECT_EQ(asked.Result().operator co_await().await_resume(), expected);
    }

    // Neither Escape nor a click beside it may close this one. It stays until the code that showed
    // it calls Hide.
    auto busy = gui.Get<PerformingOperationDialogModel>();
    busy.Show();
    Wait(0.5);
    Hit(KeyCode::Escape);
    ClickAt({20, 360});
    Wait(0.5);
    EXPECT_TRUE(Sees("PerformingOperationDialog"));
    Picture("dialog_busy");
    busy.Hide();
    WaitUntilGone("PerformingOperationDialog");

    using Screen = ScreenInfoDialogModel::ScreenType;
    // The first entry spells out the pair, from which the type of the other entries is deduced.
    for (auto [type, words] : {std::pair{Screen::SeasonPass, "Win tokens"},
                               {Screen::TrophyRoad, "leagues"},
                               {Screen::ExpRoad, "Level up"},
                               {Screen::Quests, "Daily quests"}}) {
        gui.Get<ScreenInfoDialogModel>().Show([type = type](auto& info) { info.SetScreenType(type); });
        WaitFor("ScreenInfoDialog/Ok");
        Wait(0.5); // or its key would be pressed by a double click
        EXPECT_EQ(Texts("ScreenInfoDialog/Panel/Content").size(), 3u);
        EXPECT_TRUE(SeesText(words));
        if (type == Screen::Quests) Picture("dialog_screen_info");
        Click("ScreenInfoDialog/Ok");
        WaitUntilGone("ScreenInfoDialog");
    }
}

TEST_F(SmallDialogsTest, APriceFollowsTheBalanceAndSaysWhatIsLacking) {
    SceneObject& stall = Make(
        R"({"Name": "Stall", "Canvas": {"SortingOrder": 250}, "Children": [{"Template": "Gui/Shop/Price"}]})");
    Client->Services().SetInjectSceneObject(stall);
    auto& key = Find<PriceComponent>("Stall/Price");
    auto& state = Find<StateComponent>("Stall/Price");
    int purchases = 0;
    auto buy = [&] { purchases++; };
    // Returns once the dialog is gone, since it would otherwise catch the next click on the price.
    auto expectLacking = [&](const char* need) {
        Click("Stall/Price");
        WaitFor("NotEnoughCurrencyDialog/Later");
        Wait(0.3);
        EXPECT_EQ(Text("NotEnoughCurrencyDialog/Need"), need);
        Click("NotEnoughCurrencyDialog/Later");
        WaitUntilGone("NotEnoughCurrencyDialog");
    };
    SetAmount("Currency.Coins", 50);
    SetAmount("Currency.Essence", 0);

    key.SetData(PriceIn("Currency.Coins", 50), buy);
    EXPECT_TRUE(state.IsIn("FullAvailable"));
    // No new SetData here: the key has to notice by itself that 49 coins no longer pay for 50.
    SetAmount("Currency.Coins", 49);
    EXPECT_TRUE(state.IsIn("NotAvailable") && state.IsIn("PriceNotAvailable"));
    expectLacking("Missing Coins: 1");
    EXPECT_FALSE(state.IsIn("Buy"));

    // With true as the last argument the action runs although 49 coins are still one short.
    key.SetData(PriceIn("Currency.Coins", 50), buy, true);
    Click("Stall/Price");
    EXPECT_EQ(purchases, 1);
    Wait(1);

    // The 49 coins cover the first price of 40, but the second lacks all 12 essence. So the key as
    // a whole is unavailable while its first price counts as available.
    key.SetData(PriceIn("Currency.Coins", 40), PriceIn("Currency.Essence", 12), buy);
    EXPECT_TRUE(state.IsIn("NotAvailable") && state.IsIn("PriceAvailable"));
    EXPECT_EQ(Text("Stall/Price"), "40");
    expectLacking("Missing Essence: 12");

    // The action replaces itself while it runs.
    key.SetData(Design::Price{.Type = PriceType::NoPrice}, [&, mark = std::make_shared<int>(10)] {
        // This replaces the action that is still running. Its capture owns mark, so the next line
        // can read it only if the component keeps the old action alive until it returns.
        key.SetData(std::nullopt, {});
        purchases += *mark;
    });
    EXPECT_EQ(Text("Stall/Price"), "Free");
    Click("Stall/Price");
    Click("Stall/Price");
    // 1 from before and 10 from the first click; the second click adds nothing.
    EXPECT_EQ(purchases, 11);

    // The second click of a double click doesn't pay for what is for sale by then.
    Wait(1);
    key.SetData(PriceIn("Currency.Coins", 40), buy);
    Click("Stall/Price");
    Click("Stall/Price");
    EXPECT_EQ(purchases, 12);
    Wait(0.6);
    Click("Stall/Price");
    EXPECT_EQ(purchases, 13);
    // The action held by the stall refers to locals of this test, so the stall goes before they
    // do.
    Destroy(stall);
    Frames();
}
