/*
 * Checks how long a cached profile counts as fresh, with a clock that the test moves by hand.
 */
#include <gtest/gtest.h>

#include "network/social/network_users_storage.h"
#include "tests/memory_storage.h"

using namespace Quarvel;

TEST(UsersStorage, AProfileIsFreshForItsTimeAndLongerIfItsPlayerWasAway) {
    MemoryStorage texts{JsonSerializator(Engine::Json::Defaults::Write)};
    ServicesSettings settings;
    settings.UserCacheTime = 900;
    std::int64_t now = 10'000;
    auto clock = [&] { return now; };
    NetworkUsersStorage users(texts, settings, clock);
    users.CacheData("ada", {.Name = "Ada"});
    users.Save();

    // A second storage over the same texts shows that the profile and its time survive saving.
    NetworkUsersStorage later(texts, settings, clock);
    now += 899;
    ASSERT_TRUE(later.TryGet("ada", {}));
    EXPECT_EQ(later.TryGet("ada", {})->Name, "Ada");
    // The age is now exactly 900, which is already too old.
    now += 1;
    EXPECT_FALSE(later.TryGet("ada", {}));
    EXPECT_TRUE(later.TryGet("ada", 9'999)) << "he has left before it was taken";
    // Leaving in the very second the profile was taken doesn't count as before it.
    EXPECT_FALSE(later.TryGet("ada", 10'000));
    EXPECT_FALSE(later.TryGet("ben", 0));
}
