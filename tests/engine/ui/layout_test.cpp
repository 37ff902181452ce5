/*
 * Lays out interfaces built from JSON on a screen of 1280 by 720 and compares where the rectangles
 * end up. Place gives an object's box as a string, such as 24 104 1256x616. Several tests then
 * change a line, a text, a parent or the screen and ask again at once, so the layout has to catch
 * up without a frame between.
 */
#include <gmock/gmock.h>

#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Engine::Ui;

namespace {

class LayoutTest : public testing::Test, public Tests::Player {
protected:
    SceneObject& Show(const std::string& children) {
        return Make(R"({"Name": "Root", "Canvas": {}, "Children": [)" + children + "]}");
    }
    /// As people see it: left, top, width and height, from the top left.
    std::string Place(std::string_view path) {
        Box box = BoxOf(path);
        auto round = [](float value) { return std::lround(value); };
        // Boxes count upwards from the bottom, so the top is the screen's height less the box's
        // upper edge.
        return fmt::format("{0} {1} {2}x{3}", round(box.Min.x), round(MainScreen().Size().y - box.Max.y),
                           round(box.Size().x), round(box.Size().y));
    }
};

TEST_F(LayoutTest, ALineSaysWhereARectangleStands) {
    Rect& rect = Rect::Of(*Show(R"({"Name": "A"})").FindChild("A"));
    // One rectangle takes the lines in turn, so they build on each other. A size replaces the
    // margins and centres it, (1280 - 200) / 2 = 540. After right 24 it stays at that edge, and w
    // 300 gives 1280 - 24 - 300 = 956. With y 75% the middle lies 540 above the bottom, so the top
    // is 720 - 540 - 28 = 152.
    const std::pair<const char*, const char*> lines[] = {
        {"", "0 0 1280x720"},
        {"top 104 left 24", "24 104 1256x616"},
        {"w 200 h 56", "540 332 200x56"},
        {"right 24 bottom 24", "1056 640 200x56"},
        {"w 300", "956 640 300x56"},
        {"x 10 y 20 pivot 0 0", "500 312 300x56"},
        {"left 50%+8 right 0", "648 312 632x56"},
        {"left 0 w 25% y 75%", "0 152 320x56"},
        {"inset 10", "10 10 1260x700"},
    };
    for (auto [line, place] : lines) {
        rect.Place(line);
        EXPECT_EQ(Place("A"), place) << line;
    }
    EXPECT_THROW(rect.Place("lft 3"), std::runtime_error);
    EXPECT_THROW(rect.Place("left"), std::runtime_error);
}

TEST_F(LayoutTest, TheInterfaceFollowsTheScreen) {
    Show(R"({"Name": "A", "Rect": "right 20 top 20 size 100"})");
    // The scale is the smaller ratio to 1280 by 720: min(3440 / 1280, 1440 / 720) = 2 here, and
    // min(640 / 1280, 720 / 720) = 0.5 below.
    MainScreen().SetSize({3440, 1440});
    EXPECT_EQ(Place("A"), "3200 40 200x200");
    MainScreen().SetSize({640, 720});
    EXPECT_EQ(Place("A"), "580 10 50x50");
}

TEST_F(LayoutTest, ARectangleGoesAlongWithItsObject) {
    Show(
        R"({"Name": "A", "Rect": "left 0 top 0 size 100"}, {"Name": "B", "Rect": "right 0 bottom 0 size 400"})");
    Rect& rect = Find<Rect>("A");
    rect.Object().SetPosition({30, 700, 0});
    // The anchor is the top left corner at height 720, so 700 is 20 below it.
    EXPECT_EQ(rect.AnchoredPosition(), glm::vec2(30, -20));
    rect.Object().MoveTo(Find("B"), Keep::World);
    EXPECT_EQ(Place("A"), "30 20 100x100");
    rect.SetAnchoredPosition({});
    EXPECT_EQ(Place("A"), "880 320 100x100");
    rect.Object().MoveTo(Find("Root"), Keep::Local);
    rect.SetPivot({0.5f, 0.5f});
    rect.SetShift({0, -5});
    EXPECT_EQ(Place("A"), "-50 -45 100x100");
}

TEST_F(LayoutTest, ACanvasThatIsMovedIntoAnotherIsNotScaledTwice) {
    MainScreen().SetSize({2560, 1440});
    SceneObject& root = Show("");
    Make(R"({"Name": "Window", "Canvas": {}, "Rect": "inset 10"})").MoveTo(root, Keep::Local);
    EXPECT_EQ(Place("Window"), "20 20 2520x1400");
}

TEST_F(LayoutTest, ARowSharesWhatIsLeftAndFollowsItsChildren) {
    // Padding leaves 460, A and two gaps take 60, and the remaining 400 goes to B and C as 1 to 3.
    // D is loose and takes no part. Once B is hidden its gap goes too, and C gets 460 - 40 - 10 =
    // 410.
    Show(R"({"Rect": "left 0 top 0 w 500 h 100", "Row": {"Gap": 10, "Padding": [20, 5]}, "Children": [
        {"Name": "A", "Rect": "size 40"}, {"Name": "B", "Rect": "grow 1"}, {"Name": "C", "Rect": "grow 3"},
        {"Name": "D", "Rect": "loose right 0 top 0 size 8"}]})");
    EXPECT_EQ(Place("A"), "20 30 40x40");
    EXPECT_EQ(Place("B"), "70 5 100x90");
    EXPECT_EQ(Place("C"), "180 5 300x90");
    EXPECT_EQ(Place("D"), "492 0 8x8");

    Find("B").SetActive(false);
    EXPECT_EQ(Place("C"), "70 5 410x90");
    Find("A").SetAsLastSibling();
    EXPECT_EQ(Place("C"), "20 5 410x90");
    Destroy(Find("A"));
    Frames();
    EXPECT_EQ(Place("C"), "20 5 460x90");
}

TEST_F(LayoutTest, HeightsComeFromWidthsAndReachAllWhoFit) {
    Show(R"({"Name": "Outer", "Rect": "left 0 top 0 w 120 h fit", "Column": {"Gap": 10}, "Children": [
        {"Column": {"Padding": [10]}, "Children": [
            {"Name": "Words", "Label": {"Text": "Hi", "Size": 20, "LineHeight": 1, "Wraps": true}}]},
        {"Name": "Foot", "Rect": "h 30"}]})");
    // One line of 20 with padding of 10 above and below, the gap of 10 and the foot of 30 make 80.
    // Three lines add 40, which pushes the foot from 50 to 90.
    EXPECT_EQ(Place("Outer"), "0 0 120x80");
    Find<Label>("Words").SetText("three lines of words");
    EXPECT_EQ(Place("Words"), "10 10 100x60");
    EXPECT_EQ(Place("Foot"), "0 90 120x30");
}

TEST_F(LayoutTest, WhatWasChangedWhileHiddenIsLaidOutWhenItShows) {
    Show(R"({"Name": "Tag", "Rect": "left 0 top 0 size fit min-w 30 max-w 90", "Label": "i"})");
    EXPECT_EQ(BoxOf("Tag").Size().x, 30);
    Label& label = Find<Label>("Tag");
    label.Object().SetActive(false);
    label.SetText("much too long a text for it");
    label.Object().SetActive(true);
    EXPECT_EQ(BoxOf("Tag").Size().x, 90);
}

TEST_F(LayoutTest, LongNamesAreCutAndNoSmallerThanOthers) {
    Show(R"({"Name": "Player", "Rect": "left 0 top 0 w 100 h 30",
             "Label": {"Text": "mmmmmmmmmmmmmmmm", "Size": 20, "LineHeight": 1, "HasTags": false}})");
    Label& label = Find<Label>("Player");
    Box first = label.LetterBox(0);
    EXPECT_FLOAT_EQ(first.Size().y, 20);
    EXPECT_LT(label.LetterCount(), 16);
    EXPECT_LE(label.LetterBox(16).Max.x - first.Min.x, 100.01f);
    label.SetText("mmmmm");
    EXPECT_EQ(label.LetterCount(), 5);
}

TEST_F(LayoutTest, GridsPlaceTheirLastLine) {
    // Three cells and two gaps are 320 wide, so centring starts at 40. A last line of two is 210
    // wide; centred by itself it starts at 95, its second card at 205. Without Columns three cells
    // fit into 400, as four would need 430.
    const std::array<const char*, 3> cases[] = {
        {R"("Columns": 3, "Align": "Top")", "40 0 100x50", "150 60 100x50"},
        {R"("Columns": 3, "Align": "Top", "AlignsLastLine": true)", "40 0 100x50", "205 60 100x50"},
        {R"("StartCorner": "LowerRight")", "220 60 100x50", "110 0 100x50"},
        {R"("Rows": 2, "IsVertical": true)", "0 0 100x50", "220 0 100x50"},
    };
    for (auto [grid, first, last] : cases) {
        SceneObject& root = Show(fmt::format(
            R"({{"Name": "Grid", "Rect": "left 0 top 0 w 400 h fit", "Grid": {{"Cell": [100, 50], "Gap": [10, 10], {0}}},
            "Children": [{1}, {1}, {1}, {1}, {1}]}})",
            grid, R"({"Name": "Card", "Image": {}})"));
        EXPECT_EQ(Place("Card[0]"), first) << grid;
        EXPECT_EQ(Place("Card[4]"), last) << grid;
        EXPECT_EQ(Place("Grid"), "0 0 400x110") << grid;
        root.SetActive(false);
    }
}

TEST_F(LayoutTest, AStillFrameChangesNothing) {
    Show(R"({"Rect": "size fit", "Row": {}, "Children": [{"Label": "One"}, {"Label": "Two"}]})");
    // The first frames let the layout settle. After that, a layout that wrote its results anew
    // each frame would raise the count.
    Frames(2);
    std::uint64_t before = ChangeCount();
    Frames(5);
    EXPECT_EQ(ChangeCount(), before);
}

} // namespace
