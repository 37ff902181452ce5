/*
 * Shows, stacks and closes the trial windows and the error dialog as a player would, by clicks,
 * Back and handles, and checks what is left on the screen. Sorting orders tell which window lies
 * on top and where the fade is. Windows take time to come and go, so most checks follow a wait;
 * those made at once look at the moments in between.
 */
#include <random>

#include "client/gui/error_dialog.h"
#include "engine/input/desktop.h"
#include "engine/scenes/assets.h"
#include "tests/client/gui/gui_fixture.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;

TEST_F(GuiTest, EveryWindowHasATemplateWithItsView) {
    for (const WindowKind* kind : ViewPaths::All())
        EXPECT_NE(Assets::Load<BaseView>(kind->Path), nullptr) << kind->Name;
}

TEST_F(GuiTest, BackUncoversTheScreenBelow) {
    auto first = Gui->Get<ScreenA>();
    first.Show();
    Wait(1);
    // Kept to show that Back brings the same view out again instead of making another.
    BaseView* view = first.Get()->View();

    auto second = Gui->Get<ScreenB>();
    std::vector<int> orders;
    Subscription watch = second.Model().Order.Subscribe([&](int order) { orders.push_back(order); });
    second.Show();
    EXPECT_TRUE(Gui->Logic().Blocked());
    Wait(1);
    EXPECT_EQ(CurrentScreen(), "ScreenB");
    EXPECT_FALSE(TryFind("ScreenA"));

    Gui->Back();
    Wait(1);
    EXPECT_EQ(CurrentScreen(), "ScreenA");
    EXPECT_FALSE(TryFind("ScreenB"));
    EXPECT_EQ(first.Get()->View(), view);
    // The list is exact, so a needless change of order fails as well. It starts at 0 and covers
    // one showing and one Back.
    EXPECT_THAT(orders, ElementsAre(0, 120, 100, 80));
    EXPECT_FALSE(Gui->Logic().Blocked());
}

TEST_F(GuiTest, DialogsPileUpOverAFadeThatClosesTheTopOne) {
    Gui->Get<DialogA>().Show();
    Gui->Get<DialogB>().Show();
    Wait(1);
    EXPECT_EQ(OrderOf("DialogA"), 300);
    EXPECT_EQ(OrderOf("DialogB"), 320);
    EXPECT_EQ(OrderOf("DialogB/Raised"), 325) << "sorted by the window and by an updater";
    // The fade lies one below the top dialog: 320 - 1 = 319, and 300 - 1 = 299 once DialogB is
    // gone. A click beside the dialogs therefore hits the fade and closes the one on top.
    EXPECT_EQ(OrderOf("Windows/Fade"), 319);

    ClickAt({10, 10});
    WaitUntilGone("DialogB");
    EXPECT_EQ(OrderOf("Windows/Fade"), 299) << "what lies below the other one stays out of reach";
    Click("DialogA/Close");
    WaitUntilGone("DialogA");
    EXPECT_EQ(Gui->Logic().CurrentWindow(), nullptr);
}

TEST_F(GuiTest, ADoubleClickOpensADialogAndDoesntCloseIt) {
    // Nor does somebody slow, or who clicks on and on.
    for (const std::vector<double>& pauses :
         {std::vector{0.1, 0.6}, std::vector(8, 0.4), std::vector(8, 1.1)}) {
        ClickAt({10, 10});
        Gui->Get<DialogA>().Show();
        // What counts is the quiet before a click and not the age of the dialog: eight clicks 1.1
        // seconds apart leave it open for almost nine seconds, while one after a rest of 1.3
        // closes it.
        for (double pause : pauses) {
            Wait(pause);
            ClickAt({10, 10});
        }
        Wait(1.3);
        EXPECT_TRUE(Sees("DialogA"));
        ClickAt({10, 10});
        Wait(1);
        EXPECT_FALSE(Sees("DialogA"));
    }
}

TEST_F(GuiTest, ANewDialogLiesOverAllOthers) {
    auto first = Gui->Get<DialogA>();
    first.Show();
    Gui->Get<DialogB>().Show();
    Wait(1);
    first.Hide();
    Wait(1);
    Gui->Get<DialogA>().Show();
    Wait(1);
    EXPECT_EQ(OrderOf("DialogB"), 320);
    // The place at 300 is free again, but the new dialog goes 20 above the highest one left: 320 +
    // 20.
    EXPECT_EQ(OrderOf("DialogA"), 340);
    EXPECT_EQ(OrderOf("Windows/Fade"), 339);
}

TEST_F(GuiTest, ADoubleClosePoolsTheViewOnce) {
    auto dialog = Gui->Get<DialogA>();
    int closings = 0;
    dialog.SetCloseCallback([&] { closings++; });
    dialog.Show();
    Wait(1);
    dialog.Hide();
    Frames();
    // The first Hide is still under way here, and the third call comes when it is over. Neither
    // may count as another closing.
    dialog.Hide();
    Wait(1);
    dialog.Hide();
    EXPECT_EQ(closings, 1);

    auto one = Gui->Get<DialogA>(), other = Gui->Get<DialogA>();
    // A view that had gone into the pool twice would be given to both of these.
    EXPECT_NE(one.Get()->View(), other.Get()->View());
}

TEST_F(GuiTest, TheFadeGoesWithAllDialogsAndStaysForANewOne) {
    Gui->Get<DialogA>().Show();
    Wait(1);
    Gui->Back();
    // DialogA is still closing at this point. Its end must not take away the fade that DialogB now
    // needs.
    Gui->Get<DialogB>().Show();
    Wait(1);
    EXPECT_TRUE(Sees("Windows/Fade"));

    Task<> closing = Gui->Logic().CloseAllDialogs(true);
    Wait(1);
    EXPECT_TRUE(closing.Done());
    EXPECT_FALSE(TryFind("Windows/Fade"));
}

TEST_F(GuiTest, AWindowThatFailsLeavesAllAsItWas) {
    Gui->Get<ScreenA>().Show();
    Wait(1);
    auto broken = Gui->Get<ScreenB>();
    broken.Model().FailsToShow = true;
    ExpectError("it won't show");
    // Show isn't called here: the wait opens the window itself, which is where the expected error
    // comes from. The task still finishes, so its caller doesn't hang.
    Task<> waiting = Gui->WaitWindowCloseFinish(broken);
    Wait(1);
    EXPECT_TRUE(waiting.Done());
    EXPECT_EQ(CurrentScreen(), "ScreenA");
    EXPECT_TRUE(Sees("ScreenA"));
    EXPECT_FALSE(Gui->Logic().Blocked());
}

TEST_F(GuiTest, AWindowThatReplacesItsOwnKindCanStillBeClosedByItsModel) {
    Gui->Get<ScreenA>().Show();
    Wait(1);
    auto second = Gui->Get<ScreenA>();
    second.Show();
    Wait(1);
    EXPECT_TRUE(Sees("ScreenA"));
    second.Model().Close();
    Wait(1);
    // The first ScreenA was replaced and not covered, so closing the second uncovers nothing.
    EXPECT_FALSE(TryFind("ScreenA"));
}

TEST_F(GuiTest, OnlyTheGraveErrorsReload) {
    GuiErrorController errors(*Gui);
    errors.ProcessError(ErrorReason::Unknown);
    EXPECT_FALSE(errors.IsDialogShown());

    // Reloads counts up over the whole test, so the case without a reload has to come first.
    const std::tuple<ErrorReason, const char*, int> cases[] = {
        {ErrorReason::MatchmakingFailed, "No match could be put together", 0},
        {ErrorReason::MetaConnectionFailed, "can't be reached", 1}};
    for (auto [reason, text, reloads] : cases) {
        errors.ProcessError(reason);
        WaitForText(text);
        Wait(0.5);
        Picture("error_dialog");
        EXPECT_FALSE(SeesText("newer version")) << "there is no page to look at";
        Click("ErrorDialog/Ok");
        WaitUntilGone("ErrorDialog");
        EXPECT_EQ(Reloads, reloads);
    }
}

TEST_F(GuiTest, TheErrorOfAnOldVersionLeadsToTheNewOne) {
    const ContentType& type = *ContentTypes::Find("ErrorDialog");
    auto* dialog = Assets::Load<BaseView>("Gui/Technical/ErrorDialog");
    // This changes the loaded template itself, from which the dialog below gets its address. The
    // last line empties the field again, or tests that come later would see the link too.
    Json::Read(R"({"_webSiteUrl": "https://somewhere/quarvel"})", *type.Fields, type.FieldsIn(*dialog));
    std::vector<std::string> opened;
    Subscription catching = Desktop::CatchUrls([&](const std::string& url) { opened.push_back(url); });
    GuiErrorController errors(*Gui);
    errors.ProcessError(ErrorReason::MetaConnectionFailed);
    WaitForText("newer version");
    Wait(0.5);
    Ui::Box text = BoxOf("ErrorDialog/Connection");
    ClickAt({text.Center().x, text.Min.y + 8});
    EXPECT_THAT(opened, ElementsAre("https://somewhere/quarvel"));
    Json::Read(R"({"_webSiteUrl": ""})", *type.Fields, type.FieldsIn(*dialog));
}

TEST_F(GuiTest, AThousandRandomStepsLeaveNothingBlockedOrShared) {
    // A fixed seed, and remainders instead of a library's distributions, make each run take the
    // same steps.
    std::mt19937 random(7);
    std::vector<AnyWindowHandle> windows;
    auto show = [&](auto window) {
        window.Show();
        windows.push_back(window);
    };
    for (int step = 0; step < 1000; step++) {
        // Of a hundred, 28 open a window, 32 go back and 2 restart the service, after the handles
        // to its windows were dropped. The rest show or hide a window again and do nothing while
        // there is none.
        int choice = static_cast<int>(random() % 100);
        if (choice < 8)
            show(Gui->Get<ScreenA>());
        else if (choice < 16)
            show(Gui->Get<ScreenB>());
        else if (choice < 22)
            show(Gui->Get<DialogA>());
        else if (choice < 28)
            show(Gui->Get<DialogB>());
        else if (choice < 60)
            Gui->Back();
        else if (choice < 62)
            windows.clear(), Restart();
        else if (!windows.empty() && choice < 70)
            windows[random() % windows.size()].Get()->ShowAsync();
        else if (!windows.empty())
            windows[random() % windows.size()].Hide();
        // With no frame at all, the next step meets the windows in the middle of a change.
        Frames(static_cast<int>(random() % 3));

        std::set<BaseView*> views;
        for (const AnyWindowHandle& window : windows) {
            BaseView* view = window.Get()->View();
            // Several handles may have no view, but no two may share one.
            ASSERT_TRUE(!view || views.insert(view).second) << step;
        }
    }
    Wait(1);
    // The limit turns a window that won't close into a failure instead of an endless loop.
    for (int left = 100; left > 0 && Gui->Logic().CurrentWindow(); left--) {
        Gui->Back();
        Wait(0.3);
    }
    EXPECT_EQ(Gui->Logic().CurrentWindow(), nullptr);
    EXPECT_FALSE(Gui->Logic().Blocked());
    for (const char* part : {"ScreenA", "ScreenB", "DialogA", "DialogB", "Windows/Fade", "Windows/FlowLock"})
        EXPECT_FALSE(TryFind(part)) << part;
}

TEST_F(GuiTest, AScreenFadesInAndOut) {
    Gui->Get<ScreenA>().Show();
    Wait(1);
    EXPECT_TRUE(IsIn("ScreenA", "Show"));
    Gui->Back();
    Frames(2);
    EXPECT_TRUE(IsIn("ScreenA", "Hide"));
    WaitUntilGone("ScreenA");
}
