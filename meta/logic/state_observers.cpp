/*
 * Tells rules when a counter, a pool or a road's claimed mark in the player's state has changed.
 * CounterObserver polls: Observe resolves whose counter it is and remembers what it saw, and
 * UpdateTrigger looks again and fires where the two differ. ObserveLastClaimedReward instead
 * subscribes to computed values over the road's state. In both cases the returned subscription
 * owns the observation, so dropping it ends the watching.
 */
#include "meta/logic/state_observers.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

namespace {

void ReportObserver(std::string message) {
    ClientHandlerUtility::Error(std::move(message), ClientLogType::SharedModels);
}

/// Whose counter it is. Without an entity it is the player's.
struct CounterOwner {
    IndexEntity Entity;
    int AdditionalId = 0;
};

// An additionalId of 0 means the daily quests. Any other is tried as a week first and as a key of
// the career quests only if there is no such week, so a week hides a career entry with the same
// number.
const CounterHolder* FindQuest(const QuestsState& quests, int id, int additionalId) {
    if (additionalId == 0) return quests.DailyCollection.Find(id);
    if (const QuestContainer* week = quests.Weeks.Find(additionalId)) return week->QuestCollection.Find(id);
    // There is one career quest for each key, so it counts only if it is the quest asked for.
    const QuestData* career = quests.CurrentCareerQuests.Find(additionalId);
    return career && career->Id == id ? career : nullptr;
}

// Follows the same order as FindQuest, so that the message names the collection that was searched.
std::string WhyNoQuest(const QuestsState& quests, int id, int additionalId) {
    if (additionalId == 0) return fmt::format("No quest {0} in daily quests state", id);
    if (quests.Weeks.ContainsKey(additionalId))
        return fmt::format("No quest {0} for week {1} in weekly quests state", id, additionalId);
    if (quests.CurrentCareerQuests.ContainsKey(additionalId))
        return fmt::format("No quest {0} for hero {1} in career quests state", id, additionalId);
    return fmt::format("No quest with ids ({0}, {1}) in quests state", id, additionalId);
}

/// Null while there is no entry; none for a kind that never has one.
std::optional<const CounterHolder*> FindHolder(const StateData& state, CounterOwner owner) {
    int id = owner.Entity.Id;
    switch (owner.Entity.Kind) {
    case EntityType::None:
        return &*state.CountersState;
    case EntityType::Quest:
        return FindQuest(*state.QuestsState, id, owner.AdditionalId);
    case EntityType::Hero:
        return state.HeroesState->HeroCollection.Find(id);
    case EntityType::ShipRoom:
        return state.ShipState->Rooms.Find(id);
    case EntityType::Currency:
        return state.CurrenciesState->CurrencyCollection.Find(id);
    case EntityType::ProductCategory:
        return state.ShopState->Categories.Find(id);
    case EntityType::Product: {
        // A product is looked up within its category, which is the owner's AdditionalId.
        const ProductCategoryState* category = state.ShopState->Categories.Find(owner.AdditionalId);
        return category ? category->Products.Find(id) : nullptr;
    }
    default:
        return std::nullopt;
    }
}

/// All that a rule can tell about a counter id.
struct CounterSight {
    // Absent and 0 are different here, so a counter that first appears with the value 0 counts as
    // a change.
    std::optional<std::int64_t> Counter;
    std::optional<std::vector<std::int64_t>> Pool;
    bool operator==(const CounterSight&) const = default;
};

CounterSight Look(const CounterHolder* holder, int counterId) {
    CounterSight sight;
    if (!holder) return sight;
    if (const CounterState* counter = holder->CounterCollection.Find(counterId))
        sight.Counter = counter->Value.Get();
    if (const CounterPoolData* pool = holder->CounterPoolCollection.Find(counterId))
        sight.Pool = pool->Values.Items();
    return sight;
}

// The formula of a calculated owner is evaluated once, when the observation starts; a later change
// of its result doesn't move the observer to another entity.
CounterOwner OwnerOf(const Design::RefreshedValue& value, const ControllersContext& context,
                     const MetaQueries& mechanics) {
    switch (value.ContextType) {
    case RefreshContextType::Context:
        return {context.Entity, context.AdditionalStateId};
    case RefreshContextType::Concrete:
        return {value.Entity->Entity(), context.AdditionalStateId};
    case RefreshContextType::Calculate:
        // AdditionalId stays 0 here, so a calculated quest is sought among the daily ones.
        return {{value.EntityType, mechanics.CalculateInt(value.GetEntity, context)}};
    }
    throw std::out_of_range("The value of ContextType is out of range");
}

} // namespace

// One observation. The subscriber holds the only lasting shared pointer to it, and CounterObserver
// a weak one.
struct CounterObserver::Value {
    CounterOwner Owner;
    int CounterId = 0;
    std::function<void()> Recheck;
    bool IsTraced;
    CounterSight Seen;
    bool IsPending = false;

    void Mark() {
        Trace("UpdateData ConditionCounterObserver");
        IsPending = true;
    }
    void Fire() {
        // The flag is cleared before Recheck runs, so a nested Fire does nothing.
        if (!std::exchange(IsPending, false)) return;
        Trace("Update ConditionCounterObserver");
        Recheck();
    }
    void Trace(std::string_view line) const {
        if (IsTraced) ClientHandlerUtility::Trace(line, ClientLogType::SharedModels);
    }
};

Engine::Subscription CounterObserver::Observe(const Design::RefreshedValue& value,
                                              const ControllersContext& context,
                                              std::function<void()> recheck, bool test) {
    // Left as it is for a global counter, which FindHolder answers with the player's own counters.
    CounterOwner owner;
    if (value.CounterType == CounterType::Entity) {
        owner = OwnerOf(value, context, _mechanics);
        auto holder = FindHolder(_state, owner);
        if (!owner.Entity || !holder) {
            ReportObserver("I" + Engine::EnumText(owner.Entity.Kind) + " observer has not been implemented");
            return nullptr;
        }
        // A quest without an entry is reported but still observed: it looks empty until the entry
        // appears, and that fires it if the counter or pool is there.
        if (owner.Entity.Kind == EntityType::Quest && !*holder)
            ReportObserver(WhyNoQuest(*_state.QuestsState, owner.Entity.Id, owner.AdditionalId));
    } else if (value.CounterType != CounterType::Global) {
        ReportObserver("A counter of the type " + Engine::EnumText(value.CounterType) + " can't be observed");
        return nullptr;
    }
    auto observed = std::make_shared<Value>(Value{owner, value.CounterId, std::move(recheck), test,
                                                  Look(*FindHolder(_state, owner), value.CounterId)});
    observed->Mark(); // the first command always fires it
    // The list doesn't keep the observation alive, so a caller that drops the result is never
    // called back.
    _values.push_back(observed);
    return observed;
}

void CounterObserver::UpdateTrigger() {
    std::erase_if(_values, [](const auto& value) { return value.expired(); });
    // Goes over a copy, because a recheck that calls Observe would grow _values in the middle of
    // the loop.
    for (auto values = _values; const auto& weak : values) {
        // The lock keeps the value alive while its own recheck runs, even if that drops the
        // subscription.
        auto value = weak.lock();
        if (!value) continue;
        CounterSight sight = Look(*FindHolder(_state, value->Owner), value->CounterId);
        // Compares only the ends: a counter that went from 3 to 5 and back to 3 since the last
        // look doesn't fire.
        if (std::exchange(value->Seen, sight) != sight) value->Mark();
        value->Fire();
    }
}

Engine::Subscription ObserveLastClaimedReward(const StateData& state, const Design::RefreshedValue& value,
                                              std::function<void()> recheck) {
    if (value.Entity->EntityType != EntityType::Road)
        throw std::invalid_argument("Invalid entity type=I" + Engine::EnumText(value.Entity->EntityType) +
                                    ", must be IRoad");
    struct Track {
        explicit Track(std::function<std::optional<int>()> mark) : Mark(std::move(mark)) {}
        Engine::Computed<std::optional<int>> Mark;
        // Declared after Mark, so it is destroyed first and the subscription ends before the value
        // it follows.
        Engine::Subscription Following;
    };
    // A deque never moves its elements when it grows at the end, so the first track stays in place
    // when the second is added.
    auto tracks = std::make_shared<std::deque<Track>>();
    const auto& road = state.RoadsState->RoadCollection.GetProperty(value.Entity->EntityId);
    for (auto [flag, mark] : {std::pair{LastClaimedRewardType::Default, &RoadState::LastClaimedRewardPoints},
                              {LastClaimedRewardType::Premium, &RoadState::LastClaimedPremiumRewardPoints}}) {
        // The type is a set of flags; with both set there are two tracks, and each fires on its
        // own.
        if (!(static_cast<int>(value.LastClaimedRewardType) & static_cast<int>(flag))) continue;
        // Captures the road's property by reference, so the state must outlive the subscription. A
        // road without an entry gives no mark.
        Track& track = tracks->emplace_back(
            [&road, mark] { return road.Get() ? (*road.Get().*mark).Shown().Get() : std::nullopt; });
        track.Following = track.Mark.SubscribeToChanges([recheck](std::optional<int> points) {
            // A mark that goes away is a change too, but doesn't fire.
            if (points) recheck();
        });
    }
    if (tracks->empty())
        ReportObserver(
            "There is no selected road reward claiming type. Set Default, Premium or both of them");
    // With no track selected this is still a non-null subscription, one that never fires.
    return tracks;
}

} // namespace Quarvel::Meta
