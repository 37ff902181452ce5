// Conditions and formulas of the design as values to observe. Each is evaluated again when one of the things
// that its root lists as refresh values changes, and at no other time.
#pragma once

#include "meta/logic/client_meta_facade.h"

namespace Quarvel::Meta {

/// Follows one kind of refresh value.
class IRefreshObserver {
public:
    virtual ~IRefreshObserver() = default;
    /// Calls `recheck` at each change for as long as the result is kept, which may be null. With `test` it
    /// may tell in the log what it does.
    virtual Engine::Subscription Observe(const Design::RefreshedValue& value,
                                         const ControllersContext& context, std::function<void()> recheck,
                                         bool test) = 0;
    /// After every command.
    virtual void UpdateTrigger() {}
};

/// It is kept up to date for as long as somebody holds it.
template<class T>
using Watched = std::shared_ptr<const Engine::Observable<T>>;

class LogicObserverCreator {
public:
    using Observe =
        std::function<Engine::Subscription(const Design::RefreshedValue&, std::function<void()> recheck)>;

    /// Follows counters and claimed rewards by itself.
    explicit LogicObserverCreator(ClientMetaFacade& facade);
    struct Fake {
        bool Condition = false;
        double Formula = 0;
    };
    /// Asks no account: every condition and every formula has that value.
    explicit LogicObserverCreator(Fake values) : _fake(values) {}
    LogicObserverCreator(const LogicObserverCreator&) = delete;
    /// From now on all values stand still, as they do when it is gone.
    void Dispose();

    /// Takes the place of an earlier one, for the values that are asked for from now on.
    void AddObserver(RefreshType type, std::shared_ptr<IRefreshObserver> observer);
    /// For one that needs neither the context nor the commands.
    void AddObserver(RefreshType type, Observe observe);

    /// Unlike everywhere else, an absent root is false. `test` traces why a value is evaluated again.
    Watched<bool> GetReactiveCondition(const Design::Box<Design::ConditionRoot>& condition,
                                       const ControllersContext& context = {}, bool test = false) const;
    Watched<double> GetReactiveFormula(const Design::Box<Design::FormulaRoot>& formula,
                                       const ControllersContext& context = {}, bool test = false) const;

private:
    template<class T, class Root>
    Watched<T> Watch(const Design::Box<Root>& root, const ControllersContext& context, bool test,
                     T (MetaQueries::*evaluate)(const Design::Box<Root>&, const ControllersContext&)
                         const) const;
    void Refresh();

    std::optional<Fake> _fake;
    std::shared_ptr<const MetaQueries*> _mechanics; // null once disposed
    Engine::OrderedMap<RefreshType, std::shared_ptr<IRefreshObserver>> _observers;
    Engine::Subscription _onCommand;
};

} // namespace Quarvel::Meta
