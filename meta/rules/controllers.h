// The small services that rules, accessors and mechanics share: time, chance, scratch values, and what is
// reported about a command.
#pragma once

#include "design_data/runtime/results.h"
#include "foundation/analytics/analytic_tracker.h"
#include "meta/engine/logger.h"
#include "meta/engine/logic_data.h"
#include "meta/rules/logic_random.h"
#include "meta/state/account_state.h"

namespace Quarvel::Meta {

/// The time of the running command, in Unix seconds. Days and weeks are those of UTC.
class TimeController {
public:
    static constexpr std::int64_t OneDayOffset = 86400, OneWeekOffset = 7 * OneDayOffset;

    TimeController(const LogicData& data, Logger& log) : _data(data), _log(log) {}

    static std::int64_t GetStartDayTime(std::int64_t time) { return time / OneDayOffset * OneDayOffset; }
    std::int64_t CurrentTime() const { return _data.CurrentTime; }
    std::int64_t StartDayTime() const;
    /// Of Monday.
    std::int64_t StartWeekTime() const;

private:
    const LogicData& _data;
    Logger& _log;
};

/// There is one sequence for each seed id: the default one, and one for each shop category and reward
/// generator.
class RandomController {
public:
    static constexpr int DefaultRandomSeedId = 0;

    RandomController(TechnicalState& state, Logger& log) : _state(state), _log(log) {}

    /// Two that live at once for one id draw the same numbers.
    LogicRandom GetLogicRandom(int randomSeedId);
    LogicRandom GetDefaultLogicRandom() { return GetLogicRandom(DefaultRandomSeedId); }
    int Next(int value) { return GetDefaultLogicRandom().Next(value); }
    int Next(int minValue, int maxValue) { return GetDefaultLogicRandom().Next(minValue, maxValue); }
    double NextDouble() { return GetDefaultLogicRandom().NextDouble(); }
    /// A whole number, in spite of the name.
    double NextDouble(int minValue, int maxValue) { return Next(minValue, maxValue); }
    int PickRandom(std::span<const int> items) { return GetDefaultLogicRandom().PickRandom(items); }

private:
    /// Where a sequence begins: it follows from the player's id.
    int GenerateRandomSeed(int randomSeedId) const;

    TechnicalState& _state;
    Logger& _log;
};

enum class VariableType { EntityContext, Controller };

/// Counters and pools that are never stored. Whoever sets one resets it within the same command.
struct VariableData {
    std::map<int, std::int64_t> CounterCollection;
    std::map<int, std::vector<std::int64_t>> CounterCollectionPool;

    std::int64_t GetCounter(int counterId) const;
    bool ContainsPoolValue(int counterId, std::int64_t value) const;
    /// The first that is equal.
    void RemovePoolValue(int counterId, std::int64_t value);
    void ClearPoolValue(int counterId);
};

class VariableController {
public:
    VariableData& operator[](VariableType type) { return _scopes.at(static_cast<std::size_t>(type)); }

private:
    std::array<VariableData, 2> _scopes;
};

/// Why something is given or taken. An int among the sub-sources is an entity's id.
struct Source {
    Source(AnalyticSource type, std::vector<AnalyticObject> subSources = {})
        : Type(type), SubSources(std::move(subSources)) {}

    AnalyticSource Type;
    std::vector<AnalyticObject> SubSources;
};

/// Collects the events of commands, on the client only, so that each is reported once.
class AnalyticController final : public IAnalyticTracker {
public:
    explicit AnalyticController(const LogicData& data) : _data(data) {}

    void Send(const AnalyticEvent& event);
    /// An income or an expense of so much of an entity.
    void SendFlow(AnalyticEventType flow, int value, AnalyticCurrencyType type, std::optional<int> subType,
                  const Source& source, IndexEntity entity = {});
    /// Those since the last call.
    std::vector<AnalyticEvent> GetCurrentEvents() { return std::exchange(_events, {}); }
    std::size_t Count() const { return _events.size(); }
    void KeepFirst(std::size_t count);

    void Track(AnalyticStaticParam param, std::function<AnalyticObject()> value) {
        _tracked[param] = std::move(value);
    }
    Values TrackValues() override { return _tracked; }

private:
    const LogicData& _data;
    std::vector<AnalyticEvent> _events;
    Values _tracked;
};

/// How impacts have moved counters, for the result of a match.
class CounterChangesController {
public:
    void AddChange(const CounterValueChange& change) {
        if (change.From != change.To) _diffs.push_back(change);
    }
    std::vector<CounterValueChange> PopChanges() { return std::exchange(_diffs, {}); }

private:
    std::vector<CounterValueChange> _diffs;
};

} // namespace Quarvel::Meta
