/*
 * Loads the view of each listed window and checks its window id against those before it.
 */
#include <gtest/gtest.h>

#include "client/gui/window_view.h"
#include "engine/scenes/assets.h"
#include "tests/support/player.h"

using namespace Quarvel;

TEST(WindowPathsTest, EveryWindowOfTheGameLoadsWithoutAMistakeAndHasAnIdOfItsOwn) {
    Tests::Player reader; // an error line fails the test
    std::map<int, std::string> owners;
    for (const WindowKind* kind : ViewPaths::All()) {
        const auto* view = Engine::Assets::Load<BaseView>(kind->Path);
        ASSERT_NE(view, nullptr) << kind->Name;
        int id = view->Context().WindowId;
        // Zero may be shared by many windows. For other ids emplace refuses a second owner and
        // keeps the first, whom the message then names.
        EXPECT_TRUE(id == 0 || owners.emplace(id, kind->Name).second) << kind->Name << " and " << owners[id];
    }
    EXPECT_GE(ViewPaths::All().size(), 36u);
}
