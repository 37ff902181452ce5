/*
 * Gives the lobby some coins, unlocks everything, lets a day pass, takes pictures and restarts.
 */
#include "tests/app/lobby/in_lobby.h"
TEST_F(InLobby, Tmp) {
    SetAmount("Currency.Coins", 77);
    EXPECT_EQ(Amount("Currency.Coins"), 77);
    UnlockAll();
    PassTime(Day);
    Wait(6);
    Pictures("tmp");
    Restart();
}
