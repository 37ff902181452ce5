// What a match can still bring today: when the daily drop begins anew, and how many season tokens are left to
// win.
#include "client/view_components/link_id_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

// Two followings work side by side, one for the time of the daily drops and one for the season
// tokens. Neither redraws the other's part.
class PlayButtonTooltipWidget final : public BaseWidget {
    void OnIniting() override {
        const auto& meta = Use<SharedModelsHelper>();
        auto refresh = meta.Reactive.GetReactiveFormula(meta.Static.MatchStatic.Match->RefreshDailyTime);
        Disposables += Following([refresh] { return WholeValue(refresh->Get()); },
                                 [this](int time) { _dailyDropsTimer->SetTimestamp(time, false); });

        const LimitModel& limit = Use<LimitsModel>().Get(_seasonTokensLimitId->EntityId());
        // Stock and timestamp are read as a pair, so a change of either one redraws the tokens. A
        // missing timestamp becomes 0, which ShowTokens ignores at full stock. The model is held
        // by reference and must outlive this following.
        Disposables += Following(
            [&limit] { return std::pair(limit.Current.Get(), limit.NextRefillTimestamp.Get().value_or(0)); },
            [this, &limit](std::pair<int, int> stock) { ShowTokens(stock.first, limit.Max, stock.second); });
    }

    // 5 of 5 gives "HasNoRefill" and writes "5/5" to the label without a timer; 3 of 5 gives
    // "HasRefill", writes "3/5" to the other label and sets the timer.
    void ShowTokens(int current, int max, int nextRefill) {
        std::string amount = fmt::format("{0}/{1}", current, max);
        _state->SetValue(current == max ? "HasNoRefill" : "HasRefill");
        (current == max ? _seasonTokensNoTimerLocale : _seasonTokensLocale)->SetValue(amount);
        if (current != max) _seasonTokensTimer->SetTimestamp(nextRefill, false);
    }

    Ref<TimeComponent> _dailyDropsTimer, _seasonTokensTimer;
    // Only the label that belongs to the current state is written; the other keeps its old text.
    Ref<LocaleComponent> _seasonTokensLocale, _seasonTokensNoTimerLocale;
    Ref<LinkIdComponent> _seasonTokensLimitId;
    Ref<StateComponent> _state;
    FIELDS(PlayButtonTooltipWidget, _dailyDropsTimer, _seasonTokensTimer, _seasonTokensLocale,
           _seasonTokensNoTimerLocale, _seasonTokensLimitId, _state);
};
REGISTER_CONTENT(PlayButtonTooltipWidget);

} // namespace Quarvel
