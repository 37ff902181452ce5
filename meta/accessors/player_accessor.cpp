/*
 * Ties the player's profile to the rest of the rules. The constructor hands analytics callbacks
 * that read the state when they are called, a rename writes the name and its lowercase search copy
 * together, and the level and the equipped cosmetics are calculated by formulas of the design.
 */
#include "meta/accessors/player_accessor.h"

#include "design_data/runtime/cosmetics_static_extension.h"
#include "foundation/extensions/string_extensions.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

PlayerAccessor::PlayerAccessor(Container& rules) : _rules(rules), _state(*rules.State.PlayerState) {
    rules.Analytic.Track(AnalyticStaticParam::PlayerName, [this] { return _state.Name.Get().value_or(""); });
    // The callbacks capture this, so the accessor must stay at its address for as long as
    // analytics may call them.
    rules.Analytic.Track(AnalyticStaticParam::AccountAgeDays, [this] {
        return WrappingSubtract(_rules.Time.CurrentTime(), _state.StartTime.Get()) /
               TimeController::OneDayOffset;
    });
    rules.Analytic.Track(AnalyticStaticParam::PlayerId, [&] { return rules.PlayerId(); });
    rules.Analytic.Track(AnalyticStaticParam::Session,
                         [&] { return rules.State.TechnicalState.CountSession.Get(); });
}

void PlayerAccessor::ChangeName(const std::string& newName) {
    _state.Name.Set(newName);
    UpdateSearchName();
}

void PlayerAccessor::UpdateSearchName() {
    // Without a name the search name keeps its former value.
    if (const auto& name = _state.Name.Get())
        _rules.State.TechnicalState.SearchName.Set(StringExtensions::ToLower(*name));
}

int PlayerAccessor::GetLevel() const {
    return _rules.Formula.CalculateInt(_rules.Static.PlayerStatic.Settings->GetAccountLevel);
}

int PlayerAccessor::GetEquipped(CosmeticsType type) const {
    return _rules.Formula.CalculateInt(
        CosmeticsStaticExtension::GetSettings(_rules.Static.CosmeticsStatic, type).GetEquippedFormula);
}

} // namespace Quarvel::Meta
