/*
 * Parses calls from text against a component in a scene tree, copies the tree and invokes the
 * copied calls there. The fixture keeps the call list in a child of the object that holds the
 * diary, so a parsed target may lie above its owner. A separate test covers sibling order and
 * walks over hidden objects.
 */
#include <gmock/gmock.h>

#include "engine/scenes/call.h"
#include "engine/scenes/scene_object.h"
#include "engine/scenes/tree_copy.h"

namespace Engine {
namespace {

enum class Cover { Soft, Hard };
ENUM_NAMES(Cover, Soft, Hard);

struct Book : SceneComponent {
    std::string Story;
    void Close() { Story += "closed;"; }
    int ShowPage(int page) { return Story += fmt::format("page {};", page), page; }
    void Bind(Cover cover) { Story += EnumText(cover) + ";"; }
    ACTIONS(Book, Close, ShowPage, Bind);
};

struct Diary : Book {
    void Write(std::string_view text) { Story += text; }
    ACTIONS_OF(Diary, Book, Write);
};

struct Bookmark : SceneComponent {
    std::vector<Call> Calls;
    FIELDS(Bookmark, Calls);
};

struct Actions : testing::Test {
    SceneObject Shelf{"Shelf"};
    Diary& TheDiary = Shelf.Add<Diary>();
    Bookmark& Mark = Shelf.AddChild("Mark").Add<Bookmark>();
};

TEST_F(Actions, ACopyCallsItsOwnParts) {
    for (const char* text :
         {"Close", "..:ShowPage(2)", "/:Bind(Hard)", "Write(a: (b))", "Write(12)", "ShowPage"})
        Mark.Calls.push_back(Call::Parse(text, Mark));
    auto copy = TreeCopy::Make(Shelf);
    // "7" goes to calls that name no argument of their own: ShowPage writes "page 7;" while
    // ShowPage(2) keeps its 2. The original's empty story shows that the copied calls no longer
    // point at TheDiary.
    Invoke(copy->FindInTree<Bookmark>()->Calls, "7");
    EXPECT_EQ(copy->Find<Diary>()->Story, "closed;page 2;Hard;a: (b)12page 7;");
    EXPECT_EQ(TheDiary.Story, "");
}

TEST_F(Actions, WrongCallsAreRefused) {
    for (const char* text : {"Burn", ".:Close", "./Nothing:Close", "Close(1)", "ShowPage(two)", "Bind(Wet)"})
        EXPECT_ANY_THROW(Call::Parse(text, Mark)) << text;
}

TEST(Siblings, ChangePlacesAndAreFoundBelowSomethingHidden) {
    SceneObject parent;
    for (const char* name : {"a", "b", "c", "d"})
        parent.AddChild(name);
    // The order goes from abcd to bcad, then dbca, then dcab; with c hidden, dab remains.
    parent.FindChild("a")->SetSiblingIndex(2);
    parent.FindChild("d")->SetAsFirstSibling();
    parent.FindChild("b")->SetAsLastSibling();
    parent.FindChild("c")->SetActive(false);
    parent.SetActive(false);
    std::string names;
    for (SceneObject* object : parent.Tree(Inactive::SkipBelow))
        names += object->Name;
    EXPECT_EQ(names, "dab");
    EXPECT_TRUE(parent.Tree(Inactive::Skip).empty());
}

} // namespace
} // namespace Engine
