// The counter of the currency that its template names. After a match it leaves the reward out at the signal
// MatchService, and counts it in at Animate.
#include "client/view_components/link_id_component.h"
#include "client/view_components/states/signals.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_service.h"
#include "presentation/lobby/widgets/base_currency_widget.h"

namespace Quarvel {

using namespace Engine;

// Shows the balance less _matchReward, the part that is still held back. With a balance of 150 and
// a match reward of 50 it shows 100 until Animate clears the held part and counts up to 150. A
// change of the balance in between is shown less the same 50.
class CounterCurrencyWidget final : public BaseCurrencyWidget, public IParamAsyncSignalHandler {
public:
    Task<> CustomSignal() override {
        if (SignalType == SignalType::MatchService) {
            HoldMatchReward();
        } else if (SignalType != SignalType::Animate) {
            throw std::out_of_range("SignalType");
        } else if (std::exchange(_matchReward, 0) != 0) {
            // The held part is already zero here, so a second Animate does nothing, and a balance
            // change during the count is shown in full.
            SetCurrency(Balance().Peek());
            co_await WaitForCount();
        }
    }

private:
    void OnIniting() override {
        _matchReward = 0;
        SetCurrencyId(_currency->EntityId());
        SetCurrencyImmediately(Balance().Peek());
        Disposables += Balance().SubscribeToChanges([this](int amount) {
            IsRunning() ? SetCurrency(amount - _matchReward) : SetCurrencyImmediately(amount - _matchReward);
        });
    }

    void OnDisabled() override {
        // A count cut off halfway would leave a number between the two amounts, so it jumps to its
        // end.
        if (IsCounting()) SetCurrencyImmediately(Balance().Peek() - _matchReward);
    }

    void HoldMatchReward() {
        const auto& result = Use<MatchService>().LastMatchResult();
        int sum =
            result ? result->GetRewardsSum(_currentId, Use<Meta::ClientMetaFacade>().Static(), false) : 0;
        // With no reward in this currency, the shown amount and a running count are left alone.
        if (sum == 0) return;
        _matchReward = sum;
        SetCurrencyImmediately(Balance().Peek() - sum);
    }

    Ref<LinkIdComponent> _currency;
    int _matchReward = 0;
    FIELDS_OF(CounterCurrencyWidget, BaseCurrencyWidget, _currency);
};
REGISTER_CONTENT(CounterCurrencyWidget);

} // namespace Quarvel
