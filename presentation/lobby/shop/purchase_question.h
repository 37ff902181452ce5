// The model of a dialog that asks once more before something is paid for.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class PurchaseQuestion : public BaseWindowModel {
public:
    // Each runs a copy, since the action may ask the next question.
    void Purchase() const {
        if (auto action = _purchaseAction) action();
    }
    void Decline() const {
        if (auto action = _declineAction) action();
        Close();
    }

protected:
    std::function<void()> _purchaseAction, _declineAction;
};

class RoadsModel;

/// What a season sells is asked about only as long as it lasts: the next one's costs anew.
[[nodiscard]] Engine::Subscription OnSeasonEnd(const RoadsModel& roads, std::function<void()> close);

} // namespace Quarvel
