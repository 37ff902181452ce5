/*
 * Checks how alerts add up in a tree and what of them is kept in storage. Alerts are set on
 * leaves, and a view of a node shows the highest priority below it with the number of leaves that
 * have it. Saved alerts are written under "new", and the ids of those already seen under "clear".
 * A restart is played by building another AlertService over the same MemoryStorage.
 */
#include <gtest/gtest.h>

#include "client/services/alerts/alert_service.h"
#include "tests/log_lines.h"
#include "tests/memory_storage.h"

namespace Quarvel {
namespace {

using enum AlertPriority;

std::pair<int, AlertPriority> Badge(const AlertViewObject& view) {
    return {view.Data().Get().Value, view.Data().Get().Priority};
}

TEST(Alerts, ANodeCountsTheLeavesOfItsHighestPriority) {
    MemoryStorage storage;
    AlertService alerts(storage);
    AlertViewObject shop = alerts.CreateView("Shop");
    alerts.Create("Shop", 1, AlertType::Container).Set(New);
    // The text "1" and the number 1 name the same leaf, so leaf 1 counts once. With leaf 2 that
    // makes two New; the Upgrade on leaf 3 is lower and isn't counted.
    alerts.Create("Shop", "1", "Container").Set(New);
    alerts.Create("Shop", 2).Set(New);
    alerts.Create("Shop", 3).Set(Upgrade);
    EXPECT_EQ(Badge(shop), std::pair(2, New));

    alerts.Create("Shop", 2).Set(Upgrade);
    EXPECT_EQ(Badge(shop), std::pair(1, New));
    alerts.CreateView("Shop", 1).Clear(false);
    EXPECT_EQ(Badge(shop), std::pair(2, Upgrade));

    // A node with leaves below it can't be set itself, but clearing its view clears the leaves.
    EXPECT_THROW(alerts.Create("Shop").Set(New), std::logic_error);
    shop.Clear(false);
    EXPECT_FALSE(alerts.Create("Shop", 3).Data().Get().IsActive());
}

TEST(Alerts, ASavedOneSurvivesARestartAndStaysOffOnceSeen) {
    MemoryStorage storage;
    AlertService(storage).CreateSaved("Heroes", 12).Set(New);
    EXPECT_EQ(storage.LoadText("new"), R"([{"Id":".Heroes.12","Priority":30}])");
    {
        AlertService second(storage);
        second.Create("Heroes", 13).Set(New);
        // Leaf 12 comes from storage and leaf 13 was set just now. Clear(true) notes 12 alone as
        // seen, since 13 wasn't created as a saved one.
        EXPECT_EQ(Badge(second.CreateView("Heroes")), std::pair(2, New));
        second.CreateView("Heroes").Clear(true);
    }
    EXPECT_EQ(storage.LoadText("clear"), R"([".Heroes.12"])");

    AlertService third(storage);
    AlertObject hero = third.CreateSaved("Heroes", 12);
    hero.Set(New);
    EXPECT_FALSE(hero.Data().Get().IsActive());
    // Remove also forgets that the alert was seen, so the next Set shows again.
    hero.Remove();
    hero.Set(New);
    EXPECT_TRUE(hero.Data().Get().IsActive());
}

TEST(Alerts, ANewPlayersFirstThingsAreNoNews) {
    MemoryStorage storage;
    AlertService alerts(storage);
    alerts.ClearSavedAlertsOnSet = true;
    alerts.CreateSaved("Skin").Set(New);
    alerts.Create("Gift").Set(Free);
    alerts.ClearSavedAlertsOnSet = false;
    alerts.CreateSaved("Skin").Set(New);
    EXPECT_FALSE(alerts.CreateView("Skin").Data().Get().IsActive());
    EXPECT_TRUE(alerts.CreateView("Gift").Data().Get().IsActive());
}

TEST(Alerts, ABadStoredOneIsPassedOver) {
    MemoryStorage storage;
    // Priority 30 is New and 20 is Upgrade. ".a" has ".a.b" below it, so its own entry is passed
    // over and the view of "a" shows the New of its leaf.
    storage.SaveText(R"([{"Id":".a.b","Priority":30},{"Id":".a","Priority":40},{"Id":".c","Priority":20}])",
                     "new");
    storage.SaveText("garbage", "clear");
    LogLines log;
    AlertService alerts(storage);
    EXPECT_EQ(log.Take().size(), 2);
    EXPECT_EQ(Badge(alerts.CreateView("a")), std::pair(1, New));
    EXPECT_EQ(Badge(alerts.CreateView("c")), std::pair(1, Upgrade));
}

} // namespace
} // namespace Quarvel
