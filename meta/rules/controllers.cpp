/*
 * Finds where days and weeks start, hands out random sequences, and keeps scratch counters and
 * analytic events in memory. A sequence begins with the stored seed or, failing that, one made
 * from the player's id; a callback writes its new seed to the state, where the next sequence for
 * the same seed id picks it up. Events are kept only on a client whose data is in progress.
 */
#include "meta/rules/controllers.h"

#include <fmt/format.h>

#include "foundation/extensions/string_extensions.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

std::int64_t TimeController::StartDayTime() const {
    std::int64_t start = GetStartDayTime(CurrentTime());
    _log.Info([&] { return fmt::format("Start day time = {0}", start); });
    return start;
}

std::int64_t TimeController::StartWeekTime() const {
    // Division rounds towards zero, so a time of -1 needs the extra step to fall in day -1 and not
    // in day 0.
    std::int64_t day = CurrentTime() / OneDayOffset - (CurrentTime() % OneDayOffset < 0);
    // On day 10, a Sunday, this gives 13 % 7 = 6. Time 864005 then goes back to 345605, and from
    // there to 345600, the start of day 4. The second modulo keeps the result from 0 to 6 for
    // negative days.
    std::int64_t sinceMonday = ((day + 3) % 7 + 7) % 7; // day 0 was a Thursday
    std::int64_t start = GetStartDayTime(WrappingSubtract(CurrentTime(), sinceMonday * OneDayOffset));
    _log.Info([&] { return fmt::format("Start weekly time = {0}", start); });
    return start;
}

LogicRandom RandomController::GetLogicRandom(int randomSeedId) {
    const int* stored = _state.RandomSeeds.Find(randomSeedId);
    return {stored ? *stored : GenerateRandomSeed(randomSeedId),
            [this, randomSeedId](int seed) { _state.RandomSeeds.Set(randomSeedId, seed); }};
}

int RandomController::GenerateRandomSeed(int randomSeedId) const {
    // Unsigned, so products wrap instead of overflowing. For seed id 0 and the player id AB the
    // seed goes 1, 65, 4290. A product of 0 is replaced by the factor, as it would make the later
    // products 0 too.
    std::uint32_t seed = 1;
    for (char16_t unit : StringExtensions::ToUtf16(_state.Id)) {
        std::uint32_t factor = static_cast<std::uint32_t>(randomSeedId) ^ unit;
        seed = seed * factor != 0 ? seed * factor : factor;
    }
    _log.Info([&] {
        return fmt::format("Generated seed {0} for seed id {1} for playerId = {2}", static_cast<int>(seed),
                           randomSeedId, _state.Id);
    });
    return static_cast<int>(seed);
}

std::int64_t VariableData::GetCounter(int counterId) const {
    return CounterCollection.contains(counterId) ? CounterCollection.at(counterId) : 0;
}

bool VariableData::ContainsPoolValue(int counterId, std::int64_t value) const {
    return CounterCollectionPool.contains(counterId) &&
           std::ranges::count(CounterCollectionPool.at(counterId), value);
}

void VariableData::RemovePoolValue(int counterId, std::int64_t value) {
    // Ensures that the find below hits something, since the end of a vector must not be erased.
    if (!ContainsPoolValue(counterId, value)) return;
    auto& pool = CounterCollectionPool.at(counterId);
    pool.erase(std::ranges::find(pool, value));
}

void VariableData::ClearPoolValue(int counterId) {
    if (CounterCollectionPool.contains(counterId)) CounterCollectionPool.at(counterId).clear();
}

void AnalyticController::Send(const AnalyticEvent& event) {
    if (!_data.IsServer && _data.IsProgress) _events.push_back(event);
}

void AnalyticController::SendFlow(AnalyticEventType flow, int value, AnalyticCurrencyType type,
                                  std::optional<int> subType, const Source& source, IndexEntity entity) {
    AnalyticEvent event(flow);
    if (entity) event.SetEntity(entity);
    event.AddParam(AnalyticDynamicParamInt::Value, value)
        .AddParam(AnalyticDynamicParamObject::Type, type)
        .AddSources(source.Type, source.SubSources);
    if (subType) event.AddParam(AnalyticDynamicParamEntity::SubType, *subType);
    Send(event);
}

void AnalyticController::KeepFirst(std::size_t count) {
    // A count of 2 drops the last three of five events; the minimum keeps a larger count from
    // going past the end.
    _events.erase(_events.begin() + std::min(count, _events.size()), _events.end());
}

} // namespace Quarvel::Meta
