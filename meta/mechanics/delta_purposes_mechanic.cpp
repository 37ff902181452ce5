/*
 * Moves the player's current purpose on, with the state kept in a counter and every change of it
 * left to the design's impacts. TryUpdateDeltaPurpose reads the current id and its status; a
 * completed or unknown purpose leads to the search for a new one, and one still under way runs its
 * progress impact. The constructor also registers an impact through which rules can refresh the
 * current purpose for a season.
 */
#include "meta/mechanics/delta_purposes_mechanic.h"

namespace Quarvel::Meta {

namespace {

ControllersContext OfPurpose(int purposeId) {
    return ControllersContext::Of(EntityType::DeltaPurpose, purposeId);
}

} // namespace

DeltaPurposesMechanic::DeltaPurposesMechanic(Container& rules)
    : _rules(rules), _static(rules.Static.DeltaPurposesStatic) {
    // The provider captures this, so the mechanic has to stay at its address for as long as the
    // impact can run.
    rules.Impact.RegisterProvider(
        ImpactTemplate::DeltaPurposeImpact, [this](const ImpactNode& node, const auto&) {
            if (node.DeltaPurposeImpactType != DeltaPurposeImpactType::RefreshSeason)
                ThrowOutOfRange("DeltaPurposeImpactType");
            int id = GetCurrentPurposeId();
            // Without a current purpose that the design knows, the refresh does nothing.
            if (_static.PurposesCollection.contains(id))
                _rules.Impact.Execute(_static.Settings->RefreshSeasonImpact, OfPurpose(id));
        });
}

int DeltaPurposesMechanic::GetCurrentPurposeId() const {
    int counterId = _rules.Entities.GetCounterId(CounterLabelType::CurrentDeltaPurpose);
    return static_cast<int>(_rules.State.CountersState->CounterOrZero(counterId));
}

const std::vector<int>& DeltaPurposesMechanic::GetPurposes() const {
    return _rules.Entities.GetConstantEntityCollection(_static.Settings->PurposesCollection).Entities;
}

std::optional<DeltaPurposeStatus> DeltaPurposesMechanic::GetPurposeStatus(int purposeId) const {
    const Design::DeltaPurpose* purpose = _static.PurposesCollection.Find(purposeId);
    if (!purpose) return std::nullopt;
    // The status formula is chosen by the purpose's road, and the first entry for that road is
    // used. A road without an entry is an error in the design and throws.
    for (const Design::RefreshCurrentPurposeData& ofRoad : _static.Settings->RefreshCurrentPurposeDataList)
        if (ofRoad.Road == purpose->Road)
            return static_cast<DeltaPurposeStatus>(
                _rules.Formula.CalculateInt(ofRoad.GetStatus, OfPurpose(purposeId)));
    throw std::runtime_error("The road of purpose " + std::to_string(purposeId) +
                             " has no formula for its status");
}

void DeltaPurposesMechanic::TryUpdateDeltaPurpose() {
    int id = GetCurrentPurposeId();
    std::optional<DeltaPurposeStatus> status = GetPurposeStatus(id);
    // Covers both a counter at 0 with no such purpose and an id that the design no longer has.
    if (!status) return TryGiveNewPurpose();
    switch (*status) {
    // Waits as it is; no impact runs until the status becomes another one.
    case DeltaPurposeStatus::ReadyToClaim:
        return;
    case DeltaPurposeStatus::Completed:
        Complete(id);
        return TryGiveNewPurpose();
    case DeltaPurposeStatus::Progress:
    case DeltaPurposeStatus::NotReady:
        return _rules.Impact.Execute(_static.Settings->OnPurposeInProgressImpact, OfPurpose(id));
    }
    ThrowOutOfRange("DeltaPurposeStatus");
}

// Runs the impact without a purpose as context, then reports the purpose's zero-based place in the
// list, or -1 if it isn't listed.
void DeltaPurposesMechanic::Complete(int purposeId) {
    _rules.Impact.Execute(_static.Settings->CompletePurposeImpact);
    const std::vector<int>& purposes = GetPurposes();
    auto place = std::ranges::find(purposes, purposeId);
    _rules.Analytic.Send(
        AnalyticEvent(AnalyticEventType::DeltaPurpose)
            .AddParam(AnalyticDynamicParamInt::Index,
                      place == purposes.end() ? -1 : static_cast<int>(place - purposes.begin()))
            .AddParam(AnalyticDynamicParamEntity::Name, purposeId)
            .AddParam(AnalyticDynamicParamInt::Progress, 100)
            .AddParam(AnalyticDynamicParamObject::Status, "Completed"));
}

void DeltaPurposesMechanic::TryGiveNewPurpose() {
    if (!_rules.Condition.Check(_static.Settings->IsMechanicAvailable)) return;
    // The first in list order wins: with the statuses Completed, NotReady, Progress, Progress the
    // third is set. Listed ids that the design lacks have no status and are passed over.
    for (int id : GetPurposes())
        if (GetPurposeStatus(id) == DeltaPurposeStatus::Progress)
            return _rules.Impact.Execute(_static.Settings->SetPurposeImpact, OfPurpose(id));
    // Reached when no listed purpose is in Progress, which includes those that are NotReady or
    // ReadyToClaim.
    _rules.Impact.Execute(_static.Settings->AllCompletedImpact);
}

} // namespace Quarvel::Meta
