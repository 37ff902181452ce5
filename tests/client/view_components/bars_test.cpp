/*
 * Checks progress bars by the fill of their images, their label texts and the states they enter.
 * Plain bars come first, set directly or run to a next value, with a signal that tells when the
 * run is over. Next comes a bar built around one milestone, which follows a counter and splits its
 * road between the neighbouring milestones. The last test covers a row of level marks whose newest
 * one lights up only when it is played.
 */
#include "client/view_components/bars/combine_progress_bar_component.h"
#include "client/view_components/bars/level_bar_view.h"
#include "tests/client/elements_fixture.h"

namespace Quarvel {
namespace {

using namespace Engine;

class Bars : public Tests::ElementsFixture {
protected:
    // The given fields are spliced into the bar's own JSON object, so they have to be written as
    // members without the outer braces.
    ProgressBarComponent& Bar(const std::string& fields = "") {
        return Make<ProgressBarComponent>(
            R"({"Template": "Gui/Kit/ProgressBar", "ProgressBar": {)" + fields +
            R"(}, "Children": [{"Name": "Change", "Label": "", "Locale": ""}]})");
    }
    float Fill(const char* path = "Fill") { return Player.Find<Ui::Image>(path).FillAmount; }
    bool IsIn(const char* state) { return Player.Find<StateComponent>("ProgressBar").IsIn(state); }
};

TEST_F(Bars, TheCounterGoesBeyondAFullBar) {
    ProgressBarComponent& bar = Bar();
    bar.SetCurrent(3);
    // Without a maximum the label shows the largest 32-bit integer, and the bar is full instead of
    // showing 3 of two billion.
    EXPECT_EQ(std::pair(Fill(), Player.Text("Label")), std::pair(1.f, std::string("[3 / 2 147 483 647]")));
    bar.SetMin(20).SetMax(100).SetCurrent(40);
    // The minimum counts: (40 - 20) / (100 - 20) = 0.25.
    EXPECT_EQ(Fill(), 0.25);
    EXPECT_TRUE(IsIn("HasMax"));
    bar.SetCurrent(150);
    EXPECT_EQ(std::pair(Fill(), Player.Text("Label")), std::pair(1.f, std::string("[150 / 100]")));
    EXPECT_TRUE(IsIn("MaxReached"));
    // Now minimum and maximum are both 100. The empty range gives a full bar and no division by
    // zero.
    bar.SetMin(100);
    EXPECT_EQ(Fill(), 1);
}

TEST_F(Bars, ItRunsToTheNextValueWithItsSoundAndCanBeSkipped) {
    ProgressBarComponent& bar = Bar(R"("_showCurrentChange": true, "_currentChangeValue": "./Change")");
    auto& audio = *bar.Object().Find<AudioComponent>();
    // With the next value equal to the current one there is nothing to run, so the signal is done
    // at once.
    EXPECT_TRUE(bar.SetMax(100).SetCurrent(40).SetNext(40).AnimateToNext().Done());
    Signal<> arrived = bar.SetNext(120).AnimateToNext();
    EXPECT_EQ(Player.Text("Change"), "+80");
    Player.Wait(0.3);
    // The bar starts at 0.4 and has 0.6 to go, as 120 is cut to the maximum of 100. After 0.3
    // seconds 0.875 of that way is covered, which gives 0.925, so the run slows down towards its
    // end.
    EXPECT_NEAR(Fill(), 0.4 + 0.6 * 0.875, 1e-3);
    // The gain image shows the goal from the start, while the fill is still on its way.
    EXPECT_EQ(Fill("Gain"), 1);
    EXPECT_TRUE(audio.IsActive() && !arrived.Done() && !IsIn("MaxReached"));
    Player.Wait(0.3);
    EXPECT_TRUE(!audio.IsActive() && arrived.Done() && IsIn("MaxReached"));
    EXPECT_EQ(Player.Text("Label"), "[120 / 100]");

    arrived = bar.SetCurrent(0).SetNext(50).AnimateToNext();
    bar.SkipAnimation();
    EXPECT_EQ(std::tuple(arrived.Done(), Fill(), Player.Text("Label")), std::tuple(true, 0.5f, "[50 / 100]"));
    arrived = bar.SetNext(90).AnimateToNext();
    // Disposing ends the run without finishing it: whoever waits is released and the sound stops,
    // but the fill stays at 0.5 and does not jump to 0.9.
    bar.Dispose();
    EXPECT_TRUE(arrived.Done() && !audio.IsActive() && Fill() == 0.5f);
}

TEST(Milestones, EachHasTheRoadHalfwayToItsNeighbours) {
    using Progress = MilestoneProgress;
    // The arguments are the value, the milestone, and the one before and after it. The road goes
    // from halfway to the earlier one, (50 + 100) / 2 = 75, to halfway to the later one, 150. The
    // mark shows from 75 up to but not including 150.
    EXPECT_EQ(Progress::At(74, 100, 50, 200), (Progress{0, 0, false}));
    EXPECT_EQ(Progress::At(75, 100, 50, 200), (Progress{0, 0, true}));
    // The left half is full from 100 on, and the right one has (125 - 100) / (150 - 100) = 0.5.
    EXPECT_EQ(Progress::At(125, 100, 50, 200), (Progress{1, 0.5f, true}));
    EXPECT_EQ(Progress::At(150, 100, 50, 200), (Progress{1, 1, false}));
    // The first milestone has none before it, so its left half has no value at all, which differs
    // from an empty one.
    EXPECT_EQ(Progress::At(100, 100, {}, 200), (Progress{{}, 0, true}));
}

TEST_F(Bars, AMilestoneFollowsItsCounterUntilItIsDisposed) {
    auto& road = Make<CombineProgressBarComponent>(R"({"Rect": "w 400 h 24", "CombineProgressBarComponent": {
        "_leftProgressBar": "./Left", "_rightProgressBar": "./Right", "_currentProgressMark": "./Mark",
        "_currentProgressLabel": "./Mark"}, "Children": [
        {"Name": "Left", "Template": "Gui/Kit/ProgressBar"}, {"Name": "Right", "Template": "Gui/Kit/ProgressBar"},
        {"Name": "Mark", "Rect": "left 0 w 40", "Label": "", "Locale": ""}]})");
    Property<std::int64_t> counter(0);
    road.SetValue(counter, 100, {}, 200);
    EXPECT_FALSE(Player.Sees("Mark") || Player.Sees("Left"));
    counter.Set(125);
    EXPECT_EQ(Fill("Right/Fill"), 0.5);
    // Each half is 200 wide, so half of the right one puts the mark at 200 + 100 = 300.
    EXPECT_EQ(Player.Find<Ui::Rect>("Mark").AnchoredPosition().x, 300);
    road.Dispose();
    // After Dispose the road no longer listens, so the label keeps 125.
    counter.Set(130);
    EXPECT_EQ(Player.Text("Mark"), "125");
}

TEST_F(Bars, TheMarkStepsOverAMilestonesSignAndTheBarEndsBeneathIt) {
    auto& road = Make<CombineProgressBarComponent>(R"({"Rect": "w 400 h 24", "CombineProgressBarComponent": {
        "_leftProgressBar": "./Left", "_rightProgressBar": "./Right", "_currentProgressMark": "./Mark", "_signShare": 0.5},
        "Children": [{"Name": "Left", "Template": "Gui/Kit/ProgressBar"},
                     {"Name": "Right", "Template": "Gui/Kit/ProgressBar"}, {"Name": "Mark", "Rect": "left 0 w 40"}]})");
    struct Case {
        int Counter;
        float Left, Right, Mark;
    };
    Property<std::int64_t> counter(0);
    road.SetValue(counter, 200, 0, 400);
    // The road runs from 100 to 300, and the sign hides half of each side next to the milestone.
    // Halfway up the left side, 150 fills 0.5 * 0.5 = 0.25 and puts the mark at 50. Past the
    // milestone, 250 starts beyond the sign: 0.5 + 0.5 * 0.5 = 0.75, with the mark at 200 + 150 =
    // 350.
    for (Case at : {Case{100, 0, 0, 0}, {150, 0.25f, 0, 50}, {200, 1, 0, 200}, {250, 1, 0.75f, 350}}) {
        counter.Set(at.Counter);
        EXPECT_EQ(Fill("Left/Fill"), at.Left) << at.Counter;
        EXPECT_EQ(Fill("Right/Fill"), at.Right) << at.Counter;
        EXPECT_EQ(Player.Find<Ui::Rect>("Mark").AnchoredPosition().x, at.Mark) << at.Counter;
    }
    counter.Set(300); // the next milestone's
    EXPECT_EQ(Fill("Right/Fill"), 1);
    counter.Set(99);
    EXPECT_EQ(Fill("Right/Fill"), 0);
}

TEST_F(Bars, ALevelThatIsAwaitedLightsUpWhenItIsPlayed) {
    std::string pip =
        R"({"LevelBarElementView": ".", "States": {"NotObtained|Obtained|Next": [], "Fx/Init|ShowFX": []}})";
    auto& bar = Make<LevelBarView>(fmt::format(
        R"({{"LevelBarView": ".", "States": {{"Init|Play|Maxed|NotMaxed": []}}, "Children": [{0}, {0}, {0}]}})",
        pip));
    // Draws each level mark as one character. ShowFX is asked first because it belongs to a
    // separate group of states, so a mark can be in it and in Obtained at once.
    auto pips = [&] {
        std::string text;
        for (const auto& child : bar.Object().Children()) {
            auto& state = *child->Find<StateComponent>();
            text += state.IsIn("ShowFX")     ? '*'
                    : state.IsIn("Obtained") ? '#'
                    : state.IsIn("Next")     ? '+'
                                             : '.';
        }
        return text + (bar.Object().Find<StateComponent>()->IsIn("Maxed") ? " max" : "");
    };
    bar.Init();
    bar.SetData(1, false, [] { return false; });
    EXPECT_EQ(pips(), "#..");
    bar.SetData(3, true, [] { return false; });
    // The third level is reached but awaited, so it still shows as the next one, and the bar does
    // not call itself maxed until Play.
    EXPECT_EQ(pips(), "##+");
    bar.Play();
    EXPECT_EQ(pips(), "##* max");
}

} // namespace
} // namespace Quarvel
