/*
 * Fills lists of several container kinds and checks which views they make, reuse, hide or destroy.
 * ShowList places an inactive Sample beside the list, Fill binds the numbers from 0 to its labels,
 * and the tests read the texts back from the scene. The Sample carries an ItemWitness, so views
 * copied from it count their own injections, initialisations and disposals.
 */
#include <numeric>

#include "client/view_components/lists/list_component.h"
#include "client/view_components/lists/scroll_paginator.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "foundation/pools/cache_system.h"
#include "tests/client/view_components/kit_fixture.h"

using namespace Engine;
using namespace Quarvel;

namespace {

/// Counts what happens to the item that it stands on.
class ItemWitness : public BaseWidget {
public:
    int Injections = 0, Inits = 0, Disposals = 0;
    void OnInject() override { Injections++; }
    void OnIniting() override { Inits++; }
    void Dispose() override { Disposals++; }
};
REGISTER_CONTENT(ItemWitness);

class ListsTest : public KitTest {
protected:
    /// The list's items are made of "../Sample".
    ContainerComponent& ShowList(const std::string& list) {
        // The Sample is inactive, so its own label doesn't mix with the texts of the list. Its
        // path from the list is "../Sample", as the two are siblings.
        Show(R"({"Name": "Sample", "Active": false, "Rect": "size 180", "Label": {}, "ItemWitness": {}},
            {"Name": "List", )" +
             list + "}");
        return Find<ContainerComponent>("List");
    }
    // An item's id equals its index, so a fill with 3 reads "0 1 2" and a text tells which item a
    // view is bound to.
    static void Fill(ContainerComponent& list, int count, std::optional<int> startIndex = {}) {
        std::vector<int> ids(count);
        std::iota(ids.begin(), ids.end(), 0);
        list.SetData(
            ids,
            [](int id, ItemView& view) { view.GetItemComponent<Ui::Label>().SetText(std::to_string(id)); },
            startIndex);
    }
    /// Also of those out of sight.
    static std::string Bound(const ContainerComponent& list) {
        std::string texts;
        for (const Ui::Label* label : list.Container().Object().FindAllInTree<Ui::Label>())
            texts += (texts.empty() ? "" : " ") + label->Text();
        return texts;
    }
};

TEST_F(ListsTest, ViewsAreInjectedOnceAndInitialisedForEachUse) {
    auto& list = ShowList(
        R"("Row": {}, "StateComponent": {"Empty|NoEmpty": []}, "List": {"_view": "../Sample", "_state": ".", "_cacheCount": 2})");
    // The two idle views of _cacheCount exist before there is any data.
    EXPECT_EQ(list.Object().Children().size(), 2u);
    for (ItemWitness* idle : list.Object().FindAllInTree<ItemWitness>(Inactive::Include))
        idle->Inits = 0; // the window has initialised all that it found
    Fill(list, 3);
    Fill(list, 2);
    EXPECT_EQ(Text("List"), "0 1");
    EXPECT_EQ(list.Object().Children().size(), 3u);
    auto& first = Find<ItemWitness>("List/Sample");
    // The view was injected when it was made, initialised by both fills, and disposed once, when
    // the second fill took it back from the first.
    EXPECT_EQ(std::tuple(first.Injections, first.Inits, first.Disposals), std::tuple(1, 2, 1));
    EXPECT_TRUE(IsIn("List", "NoEmpty"));

    // Zero items select the Empty state. Dispose below likewise leaves a count of zero and nothing
    // to see.
    Fill(list, 0);
    EXPECT_TRUE(IsIn("List", "Empty") && !Sees("List"));
    Fill(list, 1);
    list.Dispose();
    EXPECT_EQ(list.Count(), 0);
    EXPECT_FALSE(Sees("List"));
}

TEST_F(ListsTest, ListsMayShareTheirIdleViews) {
    auto pools = CacheSystem::Create(std::make_shared<ObjectPool::Factory>(), CacheTable());
    // The text closes the first list early and opens a sibling named "Other", whose closing brace
    // ShowList adds.
    auto& list = ShowList(
        R"("List": {"_view": "../Sample", "_isPool": true}}, {"Name": "Other", "List": {"_view": "../Sample", "_isPool": true})");
    Fill(list, 1);
    SceneObject* view = &Find("List/Sample");
    Fill(list, 0);
    Fill(Find<ContainerComponent>("Other"), 1);
    // The same address shows that the view which the first list gave up was moved to the other,
    // not made anew.
    EXPECT_EQ(&Find("Other/Sample"), view);
    pools->Dispose();
}

TEST_F(ListsTest, AStaticListHidesWhatIsLeftOverAndSurvivesABadItem) {
    // A static list uses the three children it has and makes none: two items hide the third child,
    // and of seven items only the first three are shown.
    auto& list = ShowList(
        R"("Row": {}, "List": {"_containerType": "Static"}, "Children": [{"Label": "x"}, {"Label": "x"}, {"Label": "x"}])");
    Fill(list, 2);
    EXPECT_EQ(Text("List"), "0 1");
    Fill(list, 7);
    EXPECT_EQ(Text("List"), "0 1 2");
    ExpectError("no b");
    // The binder throws before it sets the text of "b", so that label keeps the "1" of the fill
    // before, while "a" and "c" are still bound.
    list.SetData(std::vector<std::string>{"a", "b", "c"}, [](const std::string& id, ItemView& view) {
        if (id == "b") throw std::runtime_error("no b");
        view.GetItemComponent<Ui::Label>().SetText(id);
    });
    EXPECT_EQ(Text("List"), "a 1 c");
}

TEST_F(ListsTest, AScrollListCentresItemsAndAReplacedScrollEnds) {
    auto& list = ShowList(
        R"("Template": "Gui/Kit/ScrollRow", "Rect": "w 600 h 200", "List": {"_view": "../Sample", "_containerType": "Scroll"})");
    EXPECT_EQ(list.GetSelectedItemIndex(), -1);
    Fill(list, 10, 4);
    // 640 is the middle of a screen 1280 wide, so the start index has put item 4 in the centre.
    EXPECT_NEAR(BoxOf("List/Sample[4]").Center().x, 640, 0.01);
    // The second call takes over the scroll. It completes the signal of the first at once, so
    // whoever waits for item 9 isn't left hanging.
    Signal<> first = list.ShowItem(9), second = list.ShowItem(6);
    EXPECT_TRUE(first.Done() && !second.Done());
    Wait(0.3);
    EXPECT_TRUE(second.Done());
    EXPECT_EQ(list.GetSelectedItemIndex(), 6);
    Fill(list, 10);
    Frames();
    EXPECT_EQ(list.GetSelectedItemIndex(), 6) << "what is filled again stays where it is";
}

TEST_F(ListsTest, AnOptimizedListHasViewsOnlyForWhatIsInSight) {
    auto& list = ShowList(R"("Rect": "w 1000 h 200", "ScrollView": {"Horizontal": true, "Vertical": false},
        "List": {"_view": "../Sample", "_containerType": "OptimizeScroll", "_offset": 20}, "Children": [{"Rect": "left 0 w 0"}])");
    Fill(list, 20);
    EXPECT_EQ(Bound(list), "0 1 2 3 4 5 6 7");
    Property<std::string> ofFirst;
    auto& view = Find<ItemView>("List/Sample");
    // The subscription belongs to the view's current use. When the view is given to another item
    // it is dropped, so "stale" must not reach the label.
    view.DisposableData += ofFirst.SubscribeToChanges(
        [&](const std::string& text) { view.GetItemComponent<Ui::Label>().SetText(text); });

    // At 450 two items of 180 have gone out of sight. Item 1 keeps its view as the neighbour of
    // what is seen, and the view of item 0 now serves item 8.
    list.Container().SetAnchoredPosition({-450, 0});
    Frames();
    ofFirst.Set("stale");
    EXPECT_EQ(Bound(list), "1 2 3 4 5 6 7 8");
    list.ShowItemForce(15);
    EXPECT_THAT(Texts("List"), testing::Contains("15"));
    // The jump to item 15 reuses the same eight views as well.
    EXPECT_EQ(list.Container().Object().Children().size(), 8u);
}

TEST_F(ListsTest, ASceneListMakesItsViewsAnew) {
    auto& list = ShowList(R"("Row": {}, "SceneContainerComponent": "../Sample")");
    Fill(list, 3);
    Ref<SceneObject> old = &Find("List/Sample");
    Fill(list, 2);
    EXPECT_EQ(Text("List"), "0 1");
    // Destruction takes effect with the frames, so the reference is looked at only after them.
    Frames();
    EXPECT_FALSE(old);
}

TEST_F(ListsTest, PagesAreCountedAndTurned) {
    auto& list = ShowList(
        R"("Template": "Gui/Kit/Pages", "List": {"_view": "../Sample", "_container": "./View/Content"})");
    auto& pages = Find<ScrollPaginator>("List");
    Fill(list, 9);
    // Four items make a page, so nine make three pages. Page 5 doesn't exist and becomes the last
    // one, which holds only item 8.
    pages.SetData(9, 5);
    EXPECT_EQ(Text("List"), "8 3 / 3");
    Click("Next");
    // Next did nothing on the last page; had it turned round to the first, Back wouldn't lead to
    // page 2.
    Click("Back");
    EXPECT_EQ(Text("List"), "4 5 6 7 2 / 3");
    pages.MakeOffset(5);
    pages.SetData(0, 0);
    EXPECT_EQ(pages.CurrentPage().Get(), 1);
    Fill(list, 3); // a single page shows from its top, wherever the longer list was left
    pages.SetData(3, 0);
    EXPECT_EQ(Text("List"), "0 1 2");
}

} // namespace
