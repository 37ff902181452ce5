// The player's own counters as code sees them, with their defaults, and the limits: budgets that refill with
// time.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

/// How much of a limit is used, and since when it refills.
struct LimitUse {
    int UsedValue = 0;
    std::optional<int> LastRefillTimestamp;
};

/// The same after the whole periods that have passed. The rest of the time counts toward the next one.
LimitUse Refilled(LimitUse use, const Design::Limit& limit, std::int64_t now);

class CountersAccessor {
public:
    explicit CountersAccessor(Container& rules) : _rules(rules), _state(*rules.State.CountersState) {}

    int GetCounterId(CounterLabelType type) const { return _rules.Entities.GetCounterId(type); }
    /// Throws for a counter that the design doesn't have.
    std::int64_t GetValue(int counterId) const { return _rules.Entities.GetValue({}, counterId); }
    std::int64_t GetValue(CounterLabelType type) const { return GetValue(GetCounterId(type)); }
    std::vector<std::int64_t> GetPoolValue(int counterId) const;

    void Set(int counterId, std::int64_t value, const Source& source);
    void Add(int counterId, std::int64_t value, const Source& source);
    void Withdraw(int counterId, int value, const Source& source);
    void Reset(int counterId, const Source& source);

    /// What is left; negative if it was overdrawn. Stores the refill.
    int GetCurrentLimit(int limitId);
    void UseLimit(int limitId, int amount);
    /// Gives what it could add.
    int TryAddWithLimit(int counterId, int limitId, int value, const Source& source);

    /// Keeps the pools.
    void Clear();

private:
    Container& _rules;
    CountersState& _state;
};

} // namespace Quarvel::Meta
