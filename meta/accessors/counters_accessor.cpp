/*
 * Reads and changes the counters and limits in the player's state. Add, Withdraw and Reset end in
 * Set, which writes the value and reports the change if the design asks for it. A limit stores
 * what is used, not what is left: Refilled works out what time has given back, GetCurrentLimit
 * applies it and UseLimit charges the use. TryAddWithLimit calls them in that order, so the refill
 * comes before the charge.
 */
#include "meta/accessors/counters_accessor.h"

#include <fmt/format.h>

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

// With MaxValue 5, RefillValue 2, RefillSeconds 60, 5 used since 100 and now 250, 150 seconds make
// 2 periods. They give back 4, so 1 stays used, and the new timestamp is 250 - 30 = 220.
LimitUse Refilled(LimitUse use, const Design::Limit& limit, std::int64_t now) {
    std::int64_t passed = use.LastRefillTimestamp ? WrappingSubtract(now, *use.LastRefillTimestamp) : 0;
    std::int64_t periods = limit.RefillSeconds > 0 ? passed / limit.RefillSeconds : 0;
    // A clock that was set back takes nothing; the wait begins anew.
    if (periods < 0) return {use.UsedValue, static_cast<int>(now)};
    // The cap keeps the product below small after a long absence: 5 / 2 + 1 = 3 steps already
    // cover a full limit of 5.
    std::int64_t steps =
        limit.RefillValue > 0 ? std::min(periods, limit.MaxValue / limit.RefillValue + 1L) : 0;
    int used = static_cast<int>(std::max<std::int64_t>(use.UsedValue - steps * limit.RefillValue, 0));
    if (used == use.UsedValue) return use;
    if (used == 0) return {};
    return {used, static_cast<int>(now - passed % limit.RefillSeconds)};
}

std::vector<std::int64_t> CountersAccessor::GetPoolValue(int counterId) const {
    const CounterPoolData* pool = _state.CounterPoolCollection.Find(counterId);
    return pool ? pool->Values.Items() : std::vector<std::int64_t>();
}

void CountersAccessor::Set(int counterId, std::int64_t value, const Source& source) {
    // Throws for an unknown counter before Ensure can create an entry for it.
    const Design::Counter& design = _rules.Static.CountersStatic.CounterCollection.at(counterId);
    auto& counter = _state.CounterCollection.Ensure(counterId).Value;
    std::int64_t difference = WrappingSubtract(value, counter.Get());
    counter.Set(value);
    // The flow carries the size of the change, and its type the direction: 10 set to 7 is an
    // Expense of 3.
    if (design.SendAnalytics)
        _rules.Analytic.SendFlow(difference >= 0 ? AnalyticEventType::Income : AnalyticEventType::Expense,
                                 Truncate(std::abs(static_cast<double>(difference))),
                                 AnalyticCurrencyType::Counter, counterId, source);
}

void CountersAccessor::Add(int counterId, std::int64_t value, const Source& source) {
    if (value != 0) Set(counterId, WrappingAdd(GetValue(counterId), value), source);
}

void CountersAccessor::Withdraw(int counterId, int value, const Source& source) {
    std::int64_t current = GetValue(counterId);
    if (current < value)
        throw std::out_of_range(
            fmt::format("Can't withdraw {0} from {1} of counter {2}", value, current, counterId));
    Set(counterId, WrappingSubtract(current, value), source);
}

void CountersAccessor::Reset(int counterId, const Source& source) {
    Set(counterId, _rules.Static.CountersStatic.CounterCollection.at(counterId).DefaultValue, source);
}

int CountersAccessor::GetCurrentLimit(int limitId) {
    const Design::Limit& limit = _rules.Static.CountersStatic.LimitCollection.at(limitId);
    LimitState* state = _state.LimitCollection.Find(limitId);
    if (!state) return limit.MaxValue;
    LimitUse use = Refilled({state->UsedValue.Get(), state->LastRefillTimestamp.Get()}, limit,
                            _rules.Time.CurrentTime());
    // The result is the same either way; this decides only whether the refill is stored.
    if (_rules.Data.IsProgress) {
        state->UsedValue.Set(use.UsedValue);
        state->LastRefillTimestamp.Set(use.LastRefillTimestamp);
    }
    return WrappingSubtract(limit.MaxValue, use.UsedValue);
}

void CountersAccessor::UseLimit(int limitId, int amount) {
    // Called just for its throw, so that an unknown limit gets no entry.
    if (!_state.LimitCollection.ContainsKey(limitId))
        _rules.Static.CountersStatic.LimitCollection.at(limitId);
    LimitState& state = _state.LimitCollection.Ensure(limitId);
    state.UsedValue.Set(WrappingAdd(state.UsedValue.Get(), amount));
    // The wait starts with the first use, and later uses don't restart it.
    if (state.UsedValue.Get() >= 1 && !state.LastRefillTimestamp.Get())
        state.LastRefillTimestamp.Set(static_cast<int>(_rules.Time.CurrentTime()));
}

int CountersAccessor::TryAddWithLimit(int counterId, int limitId, int value, const Source& source) {
    // With 3 left, a value of 5 adds 3; an overdrawn limit counts as 0.
    int added = std::min(value, std::max(GetCurrentLimit(limitId), 0));
    Add(counterId, added, source);
    UseLimit(limitId, added);
    return added;
}

void CountersAccessor::Clear() {
    _state.CounterCollection.Clear();
    _state.LimitCollection.Clear();
}

} // namespace Quarvel::Meta
