/*
 * Runs the search, copy, layer and delay helpers against a small tree in the active scene. The
 * fixture builds the tree before each test and destroys every root afterwards, because the scene
 * is shared and leftovers would turn up in the next search. Time moves only through the main
 * loop's steps, so the delay test decides itself how much of it passes.
 */
#include <gmock/gmock.h>

#include "engine/time/frame_loop.h"
#include "foundation/extensions/scene_extensions.h"

using namespace Engine;
using namespace Quarvel;
using namespace GameObjectExtensions;
using testing::ElementsAre;

namespace {

class Lamp : public SceneComponent {};
REGISTER_CONTENT(Lamp);

/// room (lamp) > shelf (lamp, switched off), box > drawer (lamp)
struct SceneExtensionsTest : testing::Test {
    // Members are initialised in the order of declaration: the parents must stand above their
    // children, and the objects above the lamps added to them.
    Scene& World = Scenes::Active();
    SceneObject& Room = World.Top.AddChild("room");
    SceneObject& Shelf = Room.AddChild("shelf");
    SceneObject& Drawer = Room.AddChild("box").AddChild("drawer");
    Lamp& InRoom = Room.Add<Lamp>();
    Lamp& OnShelf = Shelf.Add<Lamp>();
    Lamp& InDrawer = Drawer.Add<Lamp>();

    SceneExtensionsTest() { Shelf.SetActive(false); }
    ~SceneExtensionsTest() override {
        for (auto& root : World.Top.Children())
            Destroy(*root);
        // Destroyed objects go away with a step of the loop, so one of zero length finishes the
        // cleanup before the next test builds its tree.
        MainLoop().Step(0);
    }
};

} // namespace

TEST_F(SceneExtensionsTest, SearchesSayWhetherInactiveObjectsCount) {
    SceneObject& dark = World.Top.AddChild("dark");
    dark.Add<Lamp>();
    dark.SetActive(false);
    // An inactive root is skipped with all it holds, so the lamp in "dark" is missing from both
    // lists. Below an active root inactive objects do count, and OnShelf is found.
    EXPECT_THAT(FindAllRootObjects(), ElementsAre(&Room));
    EXPECT_THAT(FindAllObjects<Lamp>(), ElementsAre(&InRoom, &OnShelf, &InDrawer));
    // Leaves out the starting object's own lamp and, unlike the search above, the one on the
    // inactive shelf.
    EXPECT_THAT(GetComponentsOnlyInChildren<Lamp>(InRoom), ElementsAre(&InDrawer));
    EXPECT_EQ(SceneExtensions::GetComponentInRoot<Lamp>(World), &InRoom);
    // With the only lit root switched off, the search in roots still finds its lamp, while the
    // search in children finds none.
    Room.SetActive(false);
    EXPECT_EQ(SceneExtensions::GetComponentInRoot<Lamp>(World), &InRoom);
    EXPECT_EQ(SceneExtensions::GetComponentInChildren<Lamp>(World), nullptr);
}

TEST_F(SceneExtensionsTest, ACopyStandsOnItsParentsPlace) {
    Drawer.LocalPosition = {1, 2, 3};
    Drawer.LocalScale = glm::vec3(2);
    // The copy drops the original's offset and scale and sits exactly on its new parent. The last
    // argument becomes its own active flag.
    Lamp& copy = GameObjectExtensions::Instantiate(InDrawer, &Shelf, false);
    EXPECT_EQ(copy.Object().Parent(), &Shelf);
    EXPECT_EQ(copy.Object().LocalPosition, glm::vec3(0));
    EXPECT_EQ(copy.Object().LocalScale, glm::vec3(1));
    EXPECT_FALSE(copy.Object().IsActiveSelf());
    EXPECT_TRUE(GameObjectExtensions::Instantiate(Drawer, nullptr, true).IsActive());
}

TEST_F(SceneExtensionsTest, LayersReachInactiveObjectsToo) {
    SetLayerRecursively(Room, 5);
    // Inactive::Include matters here: without it the loop would pass over the shelf and prove
    // nothing about it.
    for (SceneObject* object : Room.Tree(Inactive::Include))
        EXPECT_EQ(object->Layer, 5);
}

TEST_F(SceneExtensionsTest, DelayedEnableWaitsAndForgetsWhatIsGone) {
    // The steps add up to 0.03 and then 0.06 seconds, one on each side of the 0.05 delay. The
    // second task loses its lamp while waiting and must still end, without touching it.
    Task<> off = DelayedEnable(&InRoom, false, 0.05f);
    Task<> late = DelayedEnable(&InDrawer, false, 0.05f);
    Destroy(Drawer);
    MainLoop().Step(0);
    MainLoop().Step(0.03);
    EXPECT_TRUE(InRoom.IsEnabled());
    MainLoop().Step(0.03);
    EXPECT_FALSE(InRoom.IsEnabled());
    EXPECT_TRUE(late.Done());
}
