/*
 * Carries a change from a source to what was derived from it and to its subscribers. While a
 * Derived is refreshed, evaluating points at it, and Track subscribes it to the sources that are
 * read. Changed first marks the whole chain of dependents as stale, then runs tell, then settles
 * the dependents it collected. The evaluation pointer and the state that is made on demand have no
 * locks, so one thread must do it all.
 */
#include "engine/reactive/source.h"

#include <algorithm>

#include "engine/core/log.h"

namespace Engine::Reactive {

struct Source::State {
    struct Delivery {
        std::shared_ptr<const void> Value;
        std::shared_ptr<const Subscribers::List> To;
    };

    Event<Derived::Stale&> Invalidated;
    Subscribers Listeners;
    std::vector<Delivery> Deliveries;
};

namespace {

Derived* evaluating = nullptr;

struct Evaluating {
    explicit Evaluating(Derived* derived) : Outer(std::exchange(evaluating, derived)) {}
    ~Evaluating() { evaluating = Outer; }
    Derived* Outer;
};

} // namespace

void Untracked(FunctionRef<void()> body) {
    Evaluating nobody(nullptr);
    body();
}

const std::shared_ptr<Source::State>& Source::Shared() const {
    if (!_state) _state = std::make_shared<State>();
    return _state;
}

void Source::Track() const {
    Derived* reader = evaluating;
    if (reader == nullptr) return;
    auto isThis = [&](const auto& source) { return source.first == Shared(); };
    if (std::ranges::any_of(reader->_sources, isThis)) return;
    // A subscription that is kept keeps its place in the order.
    if (auto former = std::ranges::find_if(reader->_formerSources, isThis);
        former != reader->_formerSources.end())
        reader->_sources.push_back(*former);
    else
        reader->_sources.emplace_back(
            Shared(),
            Shared()->Invalidated.Subscribe([reader](Derived::Stale& stale) { reader->Invalidate(stale); }));
}

void Source::Changed(FunctionRef<void()> tell) const {
    // What handlers read must not become a dependency of a Computed that happens to be evaluating.
    Evaluating nobody(nullptr);
    Derived::Stale stale;
    if (_state) _state->Invalidated(stale);
    Log::Guard(tell);
    for (const auto& derived : stale) {
        if (auto settle = derived.lock()) Log::Guard(*settle);
    }
}

Subscription Source::Listen(Handler handler, const void* current) const {
    auto kept = std::make_shared<const Handler>(std::move(handler));
    Shared()->Listeners.Add(kept);
    Evaluating nobody(nullptr);
    if (current) (*kept)(current);
    return kept;
}

bool Source::HasListeners() const {
    return _state && _state->Listeners.Any();
}

void Source::Tell(std::shared_ptr<const void> value) const {
    auto state = Shared();
    state->Deliveries.push_back({std::move(value), state->Listeners.Now()});
    // An outer Tell is still in the loop below and will reach this delivery, so nested values
    // arrive in order.
    if (state->Deliveries.size() > 1) return;
    for (std::size_t i = 0; i < state->Deliveries.size(); i++) {
        // A copy, as a handler that sets a value may grow the vector and move its elements.
        State::Delivery delivery = state->Deliveries[i];
        for (const auto& listener : *delivery.To) {
            if (auto kept = listener.lock())
                Log::Guard([&] { (*static_cast<const Handler*>(kept.get()))(delivery.Value.get()); });
        }
    }
    state->Deliveries.clear();
}

Derived::Derived(const Source& self, std::function<void()> settle)
    : _self(self), _settle(std::make_shared<std::function<void()>>(std::move(settle))) {}

void Derived::Invalidate(Stale& stale) {
    // Stops when already stale, so that a value reached by two paths is settled once.
    if (std::exchange(_isStale, true)) return;
    stale.push_back(_settle);
    if (_self._state) _self._state->Invalidated(stale);
}

void Derived::Refresh(FunctionRef<void()> evaluate) {
    if (!_isStale && !_hasFailed) return;
    // Cleared before evaluating, so that a value that reads itself returns above instead of
    // recursing.
    _isStale = _hasFailed = false;
    _formerSources = std::exchange(_sources, {});
    Evaluating self(this);
    try {
        evaluate();
    } catch (...) {
        // Makes the next Refresh try again even if no source changes.
        _hasFailed = true;
        throw;
    }
    _formerSources.clear();
}

} // namespace Engine::Reactive
