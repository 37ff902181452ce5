/*
 * Turns conditions and formulas into observable values. Watch subscribes a recheck with the
 * observer of each refresh value that the root lists, and evaluates once for the start. After
 * every command Refresh triggers the observers, which may call the rechecks. The handed-out value
 * owns its subscriptions, and the shared pointer to the queries serves as a sign that the creator
 * is still active.
 */
#include "meta/logic/logic_observer_creator.h"

#include "meta/logic/state_observers.h"

namespace Quarvel::Meta {

namespace {

// Wraps a plain function as an observer. It drops the context and the test flag, and keeps the
// empty UpdateTrigger.
struct FunctionObserver final : IRefreshObserver {
    explicit FunctionObserver(LogicObserverCreator::Observe function) : Function(std::move(function)) {}

    Engine::Subscription Observe(const Design::RefreshedValue& value, const ControllersContext&,
                                 std::function<void()> recheck, bool) override {
        return Function(value, std::move(recheck));
    }

    LogicObserverCreator::Observe Function;
};

} // namespace

LogicObserverCreator::LogicObserverCreator(ClientMetaFacade& facade)
    : _mechanics(std::make_shared<const MetaQueries*>(&facade.Mechanics())),
      _onCommand(facade.ApplyCommand.Subscribe([this] { Refresh(); })) {
    AddObserver(RefreshType::Counter, std::make_shared<CounterObserver>(facade.State(), facade.Mechanics()));
    // The reference wrapper makes the bound function look at the live state; without it,
    // bind_front would store a copy.
    AddObserver(RefreshType::LastClaimedReward,
                std::bind_front(ObserveLastClaimedReward, std::cref(facade.State())));
}

void LogicObserverCreator::Dispose() {
    _onCommand.reset();
    // Every recheck holds this weakly, so values still in use stop changing even while their
    // subscriptions live on. A value asked for later stays at false or 0.
    _mechanics.reset();
    _observers.clear();
}

void LogicObserverCreator::AddObserver(RefreshType type, std::shared_ptr<IRefreshObserver> observer) {
    _observers[type] = std::move(observer);
}

void LogicObserverCreator::AddObserver(RefreshType type, Observe observe) {
    AddObserver(type, std::make_shared<FunctionObserver>(std::move(observe)));
}

void LogicObserverCreator::Refresh() {
    // Goes over a copy, as a trigger may add an observer or dispose of this object. The catch lets
    // the remaining observers run when one fails.
    for (auto observers = _observers; const auto& entry : observers) {
        try {
            entry.second->UpdateTrigger();
        } catch (const std::exception& error) {
            TurnBasedHandlerUtility::Error(error);
        }
    }
}

template<class T, class Root>
Watched<T> LogicObserverCreator::Watch(const Design::Box<Root>& root, const ControllersContext& context,
                                       bool test,
                                       T (MetaQueries::*evaluate)(const Design::Box<Root>&,
                                                                  const ControllersContext&) const) const {
    struct Watching {
        Engine::Property<T> Value;
        std::vector<Engine::Subscription> Subscriptions;
    };
    auto watching = std::make_shared<Watching>();
    // Without a root the value stays at its default, false or 0. The returned pointer shares
    // ownership of the whole Watching, so the subscriptions end with the last holder.
    if (!root) return {watching, &watching->Value};

    // A strong pointer here would let the callback keep its own value alive. The root is held by
    // reference and must outlive the value; the context is copied.
    auto recheck = [weak = std::weak_ptr(watching), alive = std::weak_ptr(_mechanics), &root, context,
                    evaluate] {
        auto watched = weak.lock();
        auto mechanics = alive.lock();
        if (watched && mechanics) watched->Value.Set((*mechanics->*evaluate)(root, context));
    };
    Engine::Reactive::Untracked([&] {
        for (const auto& [key, value] : root->RefreshValues)
            if (_observers.contains(value.Type))
                watching->Subscriptions.push_back(
                    _observers.at(value.Type)->Observe(value, context, recheck, test));
        recheck();
    });
    return {watching, &watching->Value};
}

Watched<bool> LogicObserverCreator::GetReactiveCondition(const Design::Box<Design::ConditionRoot>& condition,
                                                         const ControllersContext& context, bool test) const {
    // A fake answers before the root is looked at, so even an absent one gets the fake value.
    if (_fake) return std::make_shared<Engine::Property<bool>>(_fake->Condition);
    return Watch<bool>(condition, context, test, &MetaQueries::Check);
}

Watched<double> LogicObserverCreator::GetReactiveFormula(const Design::Box<Design::FormulaRoot>& formula,
                                                         const ControllersContext& context, bool test) const {
    if (_fake) return std::make_shared<Engine::Property<double>>(_fake->Formula);
    // The parameter type of Watch picks the overload of Calculate that takes a root.
    return Watch<double>(formula, context, test, &MetaQueries::Calculate);
}

} // namespace Quarvel::Meta
