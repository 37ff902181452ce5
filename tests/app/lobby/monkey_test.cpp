/*
 * Lets a monkey loose in a temporary folder and passes only if it met no error, never got stuck
 * and reached at least nine windows.
 */
#include "tests/support/monkey.h"

#include <gmock/gmock.h>

#include "tests/support/temp_folder.h"

TEST(Monkey, BreaksNothingAndAlwaysFindsBack) {
    Tests::TempFolder folder;
    Tests::Monkey monkey(folder.Path, 1, Tests::Monkey::Wealth::Rich);
    monkey.Play(800);
    EXPECT_THAT(monkey.Errors, testing::IsEmpty());
    EXPECT_THAT(monkey.Stuck, testing::IsEmpty());
    EXPECT_GT(monkey.WindowsReached.size(), 8u);
}
