// How much of a limit is left, and when it refills. After a match it shows the stock as it was before at the
// signal MatchService, and uses it up at Animate.
#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "engine/core/log.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_service.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

// Three things drive the shown stock: the subscription made in OnIniting, the pre-match amount set
// at one signal, and the animation run at the next. _limitChangeToShow carries what the match used
// up from the first signal to the second.
class CounterLimitWidget final : public BaseWidget, public IParamAsyncSignalHandler {
public:
    void OnClick() { Log::Plain("On counter limit [id:{0}] widget click", _limit->EntityId()); }

    Task<> CustomSignal() override {
        // This signal has to come before Animate: it stores the change, and without a stored
        // change ShowChange returns at once.
        if (SignalType == SignalType::MatchService)
            ShowBeforeMatch();
        else if (SignalType == SignalType::Animate)
            co_await ShowChange();
        else
            Log::Error("Incorrect signal type. {0}", Object().Path());
    }

private:
    const LimitModel& Limit() const { return Use<LimitsModel>().Get(_limit->EntityId()); }

    void OnIniting() override {
        // A change kept from an earlier init would otherwise be played at the next Animate.
        _limitChangeToShow.reset();
        Disposables += Limit().Current.Subscribe([this](int current) { ShowStock(current); });
        if (!_refillTime) return;
        // A full limit yields no timestamp, whatever NextRefillTimestamp holds, so the timer state
        // is off at full stock. A limit that isn't full but has no timestamp ends in
        // "NoRefillTimer" as well.
        Disposables += Following(
            [&limit = Limit()] {
                return limit.Current.Get() == limit.Max ? std::nullopt : limit.NextRefillTimestamp.Get();
            },
            [this](std::optional<int> timestamp) {
                _state->SetValue(timestamp ? "ActiveRefillTimer" : "NoRefillTimer");
                if (timestamp) _refillTime->SetTimestamp(*timestamp, false);
            });
    }

    /// The bar shows what has been used.
    void ShowStock(int stock) {
        ShowNumber(stock);
        // With a Max of 10 and a stock of 3 the bar stands at 7.
        if (_progress) _progress->SetMax(Limit().Max).SetCurrent(Limit().Max - stock);
        _state->SetValue(stock != 0 ? "HasStock" : "ReachedLimit");
        bool isReplaced = stock == 0 && _reachedLimitReplacementEntity;
        _content->SetValue((isReplaced ? _reachedLimitReplacementEntity : _limit)->EntityId());
    }

    void ShowNumber(int stock) {
        if (_value) _value->SetValues(stock, Limit().Max);
    }

    // Gives 0 both when there is no match result and when the match paid nothing of that entity.
    int MatchReward(int entityId) const {
        const auto& result = Use<MatchService>().LastMatchResult();
        return result ? result->GetRewardsSum(entityId, Use<Meta::ClientMetaFacade>().Static(), false) : 0;
    }

    /// It may have been refilled since.
    int StockBefore(int change) const { return std::min(Limit().Current.Peek() + change, Limit().Max); }

    void ShowBeforeMatch() {
        if (!Use<MatchService>().LastMatchResult()) return;
        int tokensId = Use<Meta::ClientMetaFacade>().Mechanics().GetCounterId(CounterLabelType::SeasonTokens);
        _limitChangeToShow = MatchReward(tokensId);
        // With a Max of 10, a stock of 4 now and 3 won, this shows 7. Had the stock been refilled
        // to 9 meanwhile, the sum of 12 would be cut to 10.
        ShowStock(StockBefore(*_limitChangeToShow));
    }

    Task<> ShowChange() {
        // Taking the value out makes sure that one match is played only once: a second Animate
        // finds nothing.
        std::optional<int> change = std::exchange(_limitChangeToShow, {});
        if (!change) co_return;
        int stock = Limit().Current.Peek(), before = StockBefore(*change);
        if (*change != 0) {
            Invoke(_onChangeShowing);
            ShowStock(before); // the limit may have changed since
            // The fraction is cut off, so 6.8 reads as 6. The callback tests its reference at each
            // step, since the widget may be gone while the number still runs.
            Tween number = Tween::Number(before, stock, {.Seconds = _animationDuration},
                                         [self = Ref(this)](float value) {
                                             if (self) self->ShowNumber(static_cast<int>(value));
                                         });
            // Like SetCurrent, this counts what is used: a stock of 4 out of 10 moves the bar to
            // 6. Bar and number are both awaited before the final ShowStock.
            if (_progress) co_await _progress->SetNext(Limit().Max - stock).AnimateToNext();
            co_await number.Ended();
        } else if (stock == 0 && _reachedLimitReplacementEntity &&
                   MatchReward(_reachedLimitReplacementEntity->EntityId()) > 0) {
            // The limit was used up already, so there is nothing to count, but the match paid the
            // replacement instead, and the calls are still due.
            Invoke(_onChangeShowing);
        }
        // The stock is read anew because it may have changed during the waits. Only here do state
        // and content switch, for instance to "ReachedLimit" when 2 went down to 0, as the tween
        // writes nothing but the number.
        ShowStock(Limit().Current.Peek());
    }

    Ref<StateComponent> _state;
    Ref<LinkIdComponent> _limit;
    Ref<ContentComponent> _content;
    // These may be left out.
    Ref<LinkIdComponent> _reachedLimitReplacementEntity; ///< what matches pay once it is used up
    Ref<LocaleComponent> _value;
    Ref<ProgressBarComponent> _progress;
    Ref<TimeComponent> _refillTime;
    float _animationDuration = 0;
    std::vector<Call> _onChangeShowing;

    // Empty means that no match waits to be shown; 0 means that one does, but used up nothing.
    std::optional<int> _limitChangeToShow;
    FIELDS(CounterLimitWidget, _state, _limit, _reachedLimitReplacementEntity, _content, _value, _progress,
           _refillTime, _animationDuration, _onChangeShowing);
    ACTIONS(CounterLimitWidget, OnClick);
};
REGISTER_CONTENT(CounterLimitWidget);

} // namespace Quarvel
