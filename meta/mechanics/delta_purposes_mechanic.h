// The one short-term goal that the lobby points the player at. The design's rules keep it in a counter and
// say how it stands; this moves it on.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class DeltaPurposesMechanic {
public:
    explicit DeltaPurposesMechanic(Container& rules);

    void TryUpdateDeltaPurpose();

private:
    /// 0 for none.
    int GetCurrentPurposeId() const;
    /// None for a purpose that the design doesn't have.
    std::optional<DeltaPurposeStatus> GetPurposeStatus(int purposeId) const;
    const std::vector<int>& GetPurposes() const;
    void Complete(int purposeId);
    void TryGiveNewPurpose();

    Container& _rules;
    const Design::DeltaPurposesStatic& _static;
};

} // namespace Quarvel::Meta
