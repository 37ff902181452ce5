/*
 * Turns health, ability state and capture progress into widths, fills and reasons to display. Each
 * result depends on the fields and arguments alone, and nothing is stored between calls. The bar's
 * fill and its total width both rest on LastWidth, so the two must change together.
 */
#include "presentation/match_views/hud/hud_arithmetic.h"

namespace Quarvel {

int HealthCells::LastWidth() const {
    // Rounds up: 250 health in cells of 100 leaves 50, which fills 6 of 12, and with the gap of 5
    // the last cell is 11 wide.
    int fill = (MaxHp % HealthPerCell * FillWidth + HealthPerCell - 1) / HealthPerCell;
    return fill <= 0 ? 0 : std::max(fill + CellWidth - FillWidth, LeastWidth);
}

float HealthCells::FillValue(float hp) const {
    if (hp < 0) return 0;
    if (hp >= MaxHp) return 1;
    int cell = static_cast<int>(hp) / HealthPerCell;
    bool isWhole = cell < MaxHp / HealthPerCell;
    // The remainder is a divisor only when a partial cell exists, so never 0. Health 225 of 250
    // gives 0.5, and a fill of 39 / 45.
    float share = (hp - cell * HealthPerCell) / (isWhole ? HealthPerCell : MaxHp % HealthPerCell);
    int fillWidth = isWhole ? FillWidth : LastWidth() - (CellWidth - FillWidth);
    return (2 + cell * CellWidth + fillWidth * share) / Width();
}

bool AbilityStatus::IsReady() const {
    return IsStateActive() && StackData.StackCount != 0 && (!IsUltimate || Progress >= 1);
}

bool AbilityStatus::ShouldWait(double sinceOther) const {
    constexpr double UntilShown = 0.15, LongestBlock = 1; // until it is seen to have ended
    return IsReady() && sinceOther < UntilShown + (IsActivationBlocked ? LongestBlock : 0);
}

float AbilityStatus::CooldownRemainingTime(int now) const {
    if (State == AbilityState::Cooldown) return (CooldownEndTime - now) / 1000.f;
    return State == AbilityState::Inactive ? (StackData.StackCooldownEndTime - now) / 1000.f : 0;
}

std::string_view AbilityStatus::NotReadyReason() const {
    if (IsUltimate && Progress < 1) return State == AbilityState::Cooldown ? "Unavailable" : "Charging";
    if (!IsUltimate && (!IsStateActive() || StackData.StackCount == 0)) return "Unavailable";
    if (!IsActivationBlocked) return "";
    return NeedsTarget && !IsLying ? "NoTarget" : "Unavailable";
}

CaptureRing CaptureRing::Of(bool isPointActive, Team owner, Team capturing, Team ally, float progress) {
    using enum Paint;
    if (!isPointActive) return {Active, Inactive, 1 - progress, progress};
    if (owner == Team::Unknown) return {capturing == ally ? Ally : Enemy, Inactive, progress, 1};
    // The owner's ring shrinks to uncover the other side's full one: progress 0.3 leaves 0.7 in
    // front.
    return {owner == ally ? Ally : Enemy, owner == ally ? Enemy : Ally, 1 - progress, 1};
}

} // namespace Quarvel
