/*
 * Shows that a sender without a backend empties the stored command queue, both of what lay there
 * before it was made and of later commands, while their effect on the account outlasts a restart.
 */
#include <gtest/gtest.h>

#include "network/backend/command_sender.h"
#include "tests/support/meta_account.h"

namespace {

TEST(CommandsWithoutABackend, LeaveTheirQueueButNotTheAccount) {
    const int coins = Tests::Id("Currency.Coins");
    Tests::MetaAccount account;
    auto add = [&] { account.Cheat().AddCurrency(coins, 1); };
    add(); // as earlier versions have kept it
    Quarvel::NoSyncSender sender(account->CommandStorage());
    auto isQueueEmpty = [&] { return account.Storage.LoadText(account.Settings.CommandPrefix()) == "[]"; };
    EXPECT_TRUE(isQueueEmpty());
    int before = account.Amount(coins);
    add();
    EXPECT_TRUE(isQueueEmpty());
    account.Restart();
    EXPECT_EQ(account.Amount(coins), before + 1);
}

} // namespace
