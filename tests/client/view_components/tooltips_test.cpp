/*
 * Checks where a tooltip lands, when it opens and closes, and how an alert badge follows its node.
 * The placement test is plain arithmetic: one call picks a side and a position, a second pushes
 * the result back onto the canvas. The other tests build small scenes from JSON with the kit
 * fixture, drive them by pointer, key or direct calls, and read back the texts and boxes on
 * screen.
 */
#include "client/view_components/alert_component.h"
#include "client/view_components/tooltips/tooltip_component.h"
#include "tests/client/view_components/kit_fixture.h"
#include "tests/memory_storage.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;

namespace {

TEST(TooltipPlacement, ChoosesASideAndStaysOnTheCanvas) {
    using enum Place;
    struct Case {
        glm::vec2 Target; ///< the lower left corner of a square of 40
        UpdatePlacementData Data;
        Place Side;
        glm::vec2 Position, TailShift;
    };
    // The cases without a Place show the order of choice: top, left, bottom, right. At {500, 600}
    // only 60 remain above the square, too little for a height of 100, so the left is taken. At
    // {100, 600} the left has 100 for a width of 200, so the tooltip goes below, though the right
    // has room too.
    const Case cases[] = {
        {{500, 100}, {.Offset{0, 5}}, Top, {520, 145}, {}},
        {{500, 100}, {.Offset{0, 5}, .Place = Top}, Top, {520, 155}, {}},
        {{500, 600}, {}, Left, {490, 620}, {}},
        {{100, 600}, {}, Bottom, {120, 590}, {}},
        {{100, 100}, {.MinRequiredVerticalSpace = 600}, Right, {150, 120}, {}},
        {{0, 100}, {.Place = Top}, Top, {100, 150}, {-80, 0}},
        {{500, 670}, {.Place = Right}, Right, {550, 650}, {0, 40}},
        {{930, 100}, {.Offset{4, 0}, .Place = Right}, Left, {790, 120}, {}},
        {{930, 100}, {.Place = Right, .Mirrored = true}, Right, {810, 120}, {}},
        {{500, 100}, {.Place = TopRight}, TopRight, {540, 140}, {}},
    };
    const glm::vec2 size(200, 100), canvas(1000, 700);
    for (const Case& test : cases) {
        SCOPED_TRACE(&test - cases);
        TooltipPlacement placed =
            PlacementUtility::SetPosition(size, {test.Target, test.Target + 40.f}, canvas, test.Data);
        // The square at {0, 100} has its centre at x = 20, which would put the left edge of a
        // tooltip 200 wide at -80. The position moves to 100 and TailShift keeps the difference,
        // 20 - 100 = -80, so the tail still points at the square.
        PlacementUtility::CorrectPosition(placed, size, canvas, glm::vec2(10));
        EXPECT_EQ(placed.Place, test.Side);
        EXPECT_EQ(placed.Position, test.Position);
        EXPECT_EQ(placed.TailShift, test.TailShift);
    }
}

using TooltipsTest = KitTest;

TEST_F(TooltipsTest, ATextThatCameAtInjectionShowsWhileThePointerRests) {
    Show(R"({"Template": "Gui/Kit/Info", "With": {"Text": "Worth {0}"}})");
    Hover("Info");
    Wait(0.2);
    // The braces stay as written: this text is not treated as a format.
    EXPECT_EQ(Text("Tooltip"), "Worth {0}");
    EXPECT_GT(BoxOf("Tooltip").Min.y, BoxOf("Info").Max.y);
    MoveTo({5, 5});
    EXPECT_FALSE(TryFind("Tooltip"));
}

TEST_F(TooltipsTest, ASecondShowClosesTheFirstAndAnOpenOneFollowsItsText) {
    Show(
        R"({"Name": "Thing", "Rect": "size 40", "StateComponent": {"Enabled|Disabled": []}, "TooltipTextComponent": {"_state": "."}})");
    auto& element = Find<TooltipTextComponent>("Thing");
    Property<std::string> text("ignored");
    element.SetText("first");
    // Handing over a property doesn't replace the text set before. Its value counts from the next
    // change on.
    element.SetReactiveText(text);
    element.Show();
    element.Show();
    Wait(0.2);
    EXPECT_THAT(Texts(), ElementsAre("first"));
    Ui::Box before = BoxOf("Tooltip");

    text.Set("a longer second");
    EXPECT_EQ(Text("Tooltip"), "a longer second");
    // A longer text may change the box, but its lower edge stays where it was.
    EXPECT_EQ(BoxOf("Tooltip").Min.y, before.Min.y);
    EXPECT_TRUE(IsIn("Thing", "Enabled"));
    // Disposing closes a tooltip that is still open and moves the state to Disabled.
    element.Dispose();
    EXPECT_TRUE(IsIn("Thing", "Disabled") && Texts().empty());
}

// Writes its number into the label of its own object, so a sample that uses it must carry a Label
// beside it.
class NumberTooltip : public BaseTooltip<int> {
    void OnData(const int& number) override { Object().Find<Ui::Label>()->SetText(std::to_string(number)); }
};
REGISTER_CONTENT(NumberTooltip);

TEST_F(TooltipsTest, OnlyOneWithContentIsOpenAndAnyKeyClosesIt) {
    Show(R"({"Name": "Sample", "Active": false, "Label": {}, "NumberTooltip": {}, "TooltipHideData": {}},
        {"Name": "A", "Rect": "size 40", "TooltipTemplateComponent": {"_template": "../Sample"}},
        {"Name": "B", "Rect": "size 40", "TooltipTemplateComponent": {"_template": "../Sample"}})");
    auto &a = Find<TooltipTemplateComponent>("A"), &b = Find<TooltipTemplateComponent>("B");
    int shows = 0;
    // The function is asked at each Show, not once at SetData, so two shows raise the count to 2.
    a.SetData<NumberTooltip>([&] { return ++shows; });
    b.SetData<NumberTooltip>(7);
    a.Show();
    a.Show();
    Wait(0.2);
    EXPECT_THAT(Texts(), ElementsAre("2"));
    b.Show();
    Wait(0.2);
    EXPECT_THAT(Texts(), ElementsAre("7"));
    Hit(KeyCode::Space);
    EXPECT_FALSE(a.IsShow() || b.IsShow());
}

using BadgeTest = KitTest;

TEST_F(BadgeTest, ItWaitsForItsStepsAndFollowsTheNode) {
    auto& storage = Services.Keep(std::make_shared<MemoryStorage>());
    auto& alerts = Services.Make<AlertService>(storage);
    alerts.Create("Heroes", 12, "Skins", "a").Set(AlertPriority::Online);
    alerts.Create("Heroes", 12, "Skins", "b").Set(AlertPriority::Online);
    alerts.Create("Heroes", 13, "Skins", "a").Set(AlertPriority::New);
    SceneObject& root = Show(
        R"({"Name": "Card", "Rect": "size 100", "AlertContext": {}, "Children": [{"Template": "Gui/Kit/Badge",
        "AlertComponent": {"_nodes": [{"Value": "Heroes"}, {"Context": ".."}, {"Init": 5}]}}]})");
    BaseWidgetUtility::InitWidgets(root);
    auto& badge = Find<AlertComponent>("Badge");
    // Init declares step 5, so Skins completes the path; no step has the number 6. The id stays
    // empty until the context has one.
    badge.SetValue(5, "Skins").SetValue(6, "Nothing");
    EXPECT_EQ(badge.Id(), std::nullopt);

    Find<AlertContext>("Card").SetId("12");
    Wait(0.4);
    // Two Online alerts show as their count, while the New alert of 13 shows as an exclamation
    // mark.
    EXPECT_EQ(Text("Badge"), "2");
    Find<AlertContext>("Card").SetId("13");
    Wait(0.4);
    EXPECT_EQ(Text("Badge"), "!");
    badge.ClearNotSave();
    EXPECT_FALSE(Sees("Badge"));
}

} // namespace
