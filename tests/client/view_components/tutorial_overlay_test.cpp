/*
 * Drives the tutorial overlay over two ordinary buttons and checks which taps reach them and which
 * end a wait. Each test adjusts the slide or the control made by the fixture, calls Enabled, and
 * in most cases starts WaitTap or WaitClick, whose task reports when the player has done what was
 * asked. The buttons note their taps, so the notes tell whether the overlay let a tap through.
 */
#include "client/view_components/context_element.h"
#include "client/view_components/tutorial/tutorial_view.h"
#include "design_data/records/tutorials.h"
#include "tests/client/view_components/kit_fixture.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class TutorialOverlayTest : public KitTest {
protected:
    // Both buttons carry the control id 7, so only the context tells them apart. B gets the
    // context id 2 and Control asks for 7 with the value 2, which makes B the one to highlight.
    TutorialOverlayTest() {
        SceneObject& root = Show(R"json({"Template": "Gui/Kit/Sky"},
            {"Name": "A", "Template": "Gui/Kit/Button", "With": {"Words": "One"}, "Rect": "x -150", "Tap": "Note(a)",
             "BaseContextElement": {}, "ControlId": {"_id": 7, "_context": "."}},
            {"Name": "B", "Template": "Gui/Kit/Button", "With": {"Words": "Two"}, "Rect": "x 150", "Tap": "Note(b)",
             "BaseContextElement": {}, "ControlId": {"_id": 7, "_context": "."}},
            {"Template": "Gui/Tutorial/Overlay"})json");
        View = root.FindInTree<TutorialView>(Inactive::Include);
        Find<BaseContextElement>("B").SetId(2);
        Slide.Id = IdOf("TutorialSlide/BasicsMove");
        Slide.ShowFade = true;
        Control.ControlId = 7;
        Control.IsHighLight = true;
        Control.Context.emplace().Type = TutorialContextType::IndexTutorialContext;
        Control.Context->Value = 2;
    }
    // Runs before the base fixture is destroyed, so the view is switched off while its scene still
    // exists. Some tests have called Disabled already, so a second call must do no harm.
    ~TutorialOverlayTest() override { View->Disabled(); }

    Ref<TutorialView> View;
    Design::TutorialSlide Slide;
    Design::ActiveControl Control;
};

TEST_F(TutorialOverlayTest, OnlyTheControlOfTheContextCanBeClickedAndThatEndsTheWait) {
    Slide.ShowDelta = Slide.UseDeltaAppearAnimation = true;
    View->Enabled(Slide, false);
    Task<> wait = View->WaitClick(Control);
    Wait(2.3);
    Picture("tutorial");
    EXPECT_TRUE(SeesText("Hello, I am Delta!") && Sees("Hand"));
    EXPECT_EQ(BoxOf("First"), BoxOf("B"));
    // ClickAt taps a point whatever lies there, while Click throws if the control can't be
    // reached. A is covered here, so only ClickAt can show that the tap is swallowed.
    ClickAt(BoxOf("A").Center());
    EXPECT_FALSE(wait.Done());
    Click("B");
    EXPECT_TRUE(wait.Done());

    View->Disabled();
    Click("A");
    EXPECT_EQ(Noted(), "b a");
}

TEST_F(TutorialOverlayTest, ATapCompletesTheMessageAndTheNextGoesOn) {
    Slide.ShowDelta = true;
    Slide.ShowFade = false;
    View->Enabled(Slide, false);
    Task<> wait = View->WaitTap();
    Wait(0.3);
    ClickAt(BoxOf("A").Center());
    // The first tap came while letters were still appearing, so it only completed the message.
    EXPECT_FALSE(wait.Done());
    Wait(0.1);
    EXPECT_TRUE(SeesText("Click to go on"));
    ClickAt(BoxOf("A").Center());
    EXPECT_TRUE(wait.Done());
    // Even without a fade, a running WaitTap keeps both taps from the button below.
    EXPECT_EQ(Noted(), "");
}

TEST_F(TutorialOverlayTest, ATapAsTheLastLetterAppearsPassesOverNothing) {
    Slide.ShowDelta = true;
    View->Enabled(Slide, false);
    Task<> wait = View->WaitTap();
    Wait(0.3);
    // No text here is that long: a count above 1000 means that all letters are shown.
    WaitUntil([&] { return Find<Ui::Label>("Cloud/Text").VisibleLetters > 1000; }, "all of it");
    Wait(0.1);
    ClickAt(BoxOf("A").Center());
    // A tap 0.1 seconds after the text ended by itself is ignored, as the player probably meant to
    // complete it; 0.5 seconds later a tap counts.
    EXPECT_FALSE(wait.Done());
    Wait(0.5);
    ClickAt(BoxOf("A").Center());
    EXPECT_TRUE(wait.Done());
}

TEST_F(TutorialOverlayTest, WhatHasBeenSaidStandsThereAtOnceWhenItComesAgain) {
    Slide.ShowDelta = true;
    Design::TutorialSlide other = Slide;
    other.Id = IdOf("TutorialSlide/BasicsReturn");
    other.UseDeltaAppearAnimation = true;
    auto lettersAfter = [&](const Design::TutorialSlide& slide) {
        View->Disabled();
        View->Enabled(slide, true);
        Wait(0.05);
        return Find<Ui::Label>("Cloud/Text").VisibleLetters;
    };
    EXPECT_EQ(lettersAfter(Slide), 0);
    EXPECT_EQ(lettersAfter(other), 0);
    // Showing Slide again after the other one proves that more than the last slide is remembered.
    for (const Design::TutorialSlide* slide : {&Slide, &other, &Slide})
        EXPECT_GT(lettersAfter(*slide), 1000);
}

TEST_F(TutorialOverlayTest, AKeyThatIsShownWorksAtOnceAndGoesOn) {
    Slide.ActiveControls = {Control};
    View->Enabled(Slide, false);
    Task<> wait = View->WaitTap();
    Wait(0.3);
    Click("B");
    EXPECT_TRUE(wait.Done());
    EXPECT_EQ(Noted(), "b");
}

TEST_F(TutorialOverlayTest, AMessageWithoutFadeOrWaitLetsThePlayerPlay) {
    Slide.ShowDelta = true;
    Slide.ShowFade = false;
    View->Enabled(Slide, true);
    WaitForText("Delta!");
    Click("A");
    View->Locked();
    EXPECT_THROW(Click("A"), std::runtime_error);
}

TEST_F(TutorialOverlayTest, AControlThatComesLateIsWaitedForAndOneThatNeverComesIsReported) {
    Control.Context->Value = 3;
    View->Enabled(Slide, false);
    Task<> wait = View->WaitClick(Control);
    // No control has the context 3, so the wait must give up within 5.1 seconds instead of
    // blocking the tutorial.
    Wait(5.1);
    EXPECT_TRUE(wait.Done());
    ExpectError("7");

    wait = View->WaitClick(Control);
    Wait(2);
    // The control appears 2 seconds into the new wait. The frames after it let the overlay find it
    // before the click.
    Find<BaseContextElement>("A").SetId(3);
    Frames();
    Click("A");
    EXPECT_TRUE(wait.Done());
}

} // namespace
