// The sums behind the HUD: the cells of a health bar, what an ability's button may do, the ring of the point.
#pragma once

#include "foundation/contracts/match_types.h"
#include "foundation/contracts/replicated_records.h"

namespace Quarvel {

/// A bar of cells. The gaps between them are never the edge of the fill.
struct HealthCells {
    static constexpr int CellWidth = 17, FillWidth = 12, LeastWidth = 10;

    int MaxHp = 0;
    int HealthPerCell = 100;

    int Width() const { return MaxHp / HealthPerCell * CellWidth + LastWidth(); }
    /// Along the bar, from 0 to 1.
    float FillValue(float hp) const;
    /// Those that hold any of this health.
    int CellsOf(int hp) const { return (hp + HealthPerCell - 1) / HealthPerCell; }

private:
    /// Of the cell that isn't whole; 0 without one.
    int LastWidth() const;
};

struct AbilityStatus {
    AbilityState State = AbilityState::Respawn;
    int CooldownEndTime = 0;
    AbilityStackOutputData StackData; ///< a count of -1: it has no stacks
    bool IsUltimate = false;
    float Progress = 0;
    bool IsActivationBlocked = false; ///< for want of a target, by another ability, or while he lies
    bool NeedsTarget = false;
    bool IsAbilityActive = false;
    bool IsLying = false; ///< its hero

    bool IsAvailable() const { return IsReady() && !IsActivationBlocked; }
    /// So many seconds after another ability was used, which may block this one for a moment.
    bool ShouldWait(double sinceOther) const;
    /// In seconds; `now` is in milliseconds of the match.
    float CooldownRemainingTime(int now) const;
    /// Why a tap is refused: "Charging", "NoTarget" or "Unavailable". Empty when it isn't.
    std::string_view NotReadyReason() const;

private:
    bool IsReady() const; ///< but for what blocks it
    bool IsStateActive() const { return State == AbilityState::Active || State == AbilityState::Respawn; }
};

/// Two rings, one over the other.
struct CaptureRing {
    enum class Paint { Inactive, Active, Ally, Enemy };
    Paint Front, Back;
    float FrontFill, BackFill;
    bool operator==(const CaptureRing&) const = default;

    static CaptureRing Of(bool isPointActive, Team owner, Team capturing, Team ally, float progress);
};

} // namespace Quarvel
