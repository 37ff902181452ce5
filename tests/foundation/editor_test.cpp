#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "foundation/editor/editor_data_storage.h"

using namespace Quarvel;

TEST(EditorData, AMissingStorageIsReportedOnceAndReplaced) {
    std::vector<std::string> lines;
    int token = Engine::Log::AddListener([&](const Engine::Log::Line& line) { lines.push_back(line.Text); });
    EditorDataHelper::SetStorage(nullptr);
    // The first access logs and creates the replacement; the second returns the same object
    // without another line.
    IEditorDataStorage& storage = EditorDataHelper::Storage();
    EXPECT_EQ(&EditorDataHelper::Storage(), &storage);
    EXPECT_EQ(lines, std::vector<std::string>{"No setted editor storage"});
    Engine::Log::RemoveListener(token);

    EXPECT_TRUE(storage.AllTechNames().empty());
    // Names can be listed and added without effect, but static data and dropdowns have no sensible
    // empty answer and throw.
    EXPECT_EQ(storage.Levels().AddLevelNameId(LevelDropdownType::SceneObject, "door"), 0);
    EXPECT_THROW(storage.GetStaticData<int>(), std::logic_error);
    EXPECT_THROW(storage.Dropdown().AddDropdown(DropdownType::WindowId, "shop"), std::logic_error);
    EXPECT_THROW(storage.Dropdown().GetDropdown(DropdownType::WindowId), std::logic_error);
}
