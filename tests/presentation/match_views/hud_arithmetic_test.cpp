/*
 * Pins down the numbers and words of the HUD on plain values, with neither a hero nor a player.
 * Each test builds a small value, asks it one question and compares the answer with a table. The
 * enums are opened inside the tests because two of them share names such as Active and Inactive.
 */
#include "presentation/match_views/hud/hud_arithmetic.h"

#include <gtest/gtest.h>

using namespace Quarvel;

namespace {

TEST(HealthCells, TheLastCellIsAsWideAsItsShareAndTheFillSkipsTheGaps) {
    // A full 100 points take 17 units and a last half cell 11, so 250 make 2 * 17 + 11 = 45.
    for (auto [maxHp, width] : {std::pair{250, 45}, {310, 61}, {300, 51}, {50, 11}})
        EXPECT_EQ(HealthCells{maxHp}.Width(), width) << maxHp;
    // The fill is a share of the width, hence the 45. The first 50 points cover 6 units, from 2 to
    // 8, yet 100 land on 19, where the next cell begins beyond the gap. Values outside the range
    // stop at 0 and 45.
    for (auto [hp, x] : {std::pair{-1.f, 0.f}, {0, 2}, {50, 8}, {100, 19}, {225, 39}, {250, 45}, {999, 45}})
        EXPECT_FLOAT_EQ(HealthCells{250}.FillValue(hp) * 45, x) << hp;
    EXPECT_EQ(HealthCells{250}.CellsOf(140), 2);
}

TEST(AbilityStatus, SaysWhetherAndWhyNot) {
    using enum AbilityState;
    // With -1 the stacks do not matter, whereas 0 makes an active ability unavailable.
    const AbilityStackOutputData none{-1};
    // Rows with several obstacles fix which reason wins: a cooldown, for one, hides that the
    // ability is still charging.
    const std::tuple<AbilityStatus, bool, std::string_view> cases[] = {
        {{Respawn, 0, none}, true, ""},
        {{Cooldown, 0, none}, false, "Unavailable"},
        {{Active, 0, {0}}, false, "Unavailable"},
        {{Active, 0, {1}}, true, ""},
        {{Active, 0, none, false, 0, true, true}, false, "NoTarget"},
        {{Active, 0, none, false, 0, true, true, false, true}, false, "Unavailable"},
        {{Active, 0, none, false, 0, true}, false, "Unavailable"},
        {{Active, 0, none, true, 0.99f}, false, "Charging"},
        {{Cooldown, 0, none, true, 0.99f}, false, "Unavailable"},
        {{Active, 0, none, true, 1, true, true}, false, "NoTarget"},
        {{Active, 0, none, true, 1}, true, ""},
    };
    for (const auto& [status, isAvailable, reason] : cases) {
        EXPECT_EQ(status.IsAvailable(), isAvailable) << reason;
        EXPECT_EQ(status.NotReadyReason(), reason);
    }
    // Milliseconds go in and seconds come out: (3500 - 1000) / 1000 = 2.5 from the stack, but
    // during a cooldown (9000 - 1000) / 1000 = 8 from the ability's own time.
    EXPECT_EQ((AbilityStatus{Inactive, 9000, {0, 3500}}.CooldownRemainingTime(1000)), 2.5f);
    EXPECT_EQ((AbilityStatus{Cooldown, 9000, {0, 3500}}.CooldownRemainingTime(1000)), 8);
}

TEST(AbilityStatus, APressWaitsOnlyForWhatAnotherAbilityBlocks) {
    using enum AbilityState;
    const AbilityStackOutputData none{-1};
    const AbilityStatus ready{Active, 0, none}, blocked{Active, 0, none, false, 0, true};
    EXPECT_TRUE(ready.ShouldWait(0.1)) << "the block may not have arrived yet";
    EXPECT_FALSE(ready.ShouldWait(0.2));
    EXPECT_TRUE(blocked.ShouldWait(1.1));
    EXPECT_FALSE(blocked.ShouldWait(1.2)) << "it is something else";
    // A cooldown rules out waiting even when the ability is blocked too.
    EXPECT_FALSE((AbilityStatus{Cooldown, 0, none, false, 0, true}.ShouldWait(0.1)));
}

TEST(CaptureRing, TheOwnersColourShrinksAwayAndANeutralPointFills) {
    using enum CaptureRing::Paint;
    auto ring = [](bool isActive, Team owner, Team capturing) {
        // Team2 is the viewer's side and a quarter is captured: an owner keeps 1 - 0.25 = 0.75 of
        // the ring, while a neutral point shows the capturer's 0.25.
        return CaptureRing::Of(isActive, owner, capturing, Team::Team2, 0.25f);
    };
    EXPECT_EQ(ring(false, Team::Unknown, Team::Unknown), (CaptureRing{Active, Inactive, 0.75f, 0.25f}));
    EXPECT_EQ(ring(true, Team::Unknown, Team::Team2), (CaptureRing{Ally, Inactive, 0.25f, 1}));
    EXPECT_EQ(ring(true, Team::Team1, Team::Team2), (CaptureRing{Enemy, Ally, 0.75f, 1}));
}

} // namespace
