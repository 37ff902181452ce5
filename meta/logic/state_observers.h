// The refresh values that name something in the player's state.
#pragma once

#include "meta/logic/logic_observer_creator.h"

namespace Quarvel::Meta {

/// Looks at its counters and pools after each command, so however often one changes, its rule is evaluated
/// once.
class CounterObserver final : public IRefreshObserver {
public:
    CounterObserver(const StateData& state, const MetaQueries& mechanics)
        : _state(state), _mechanics(mechanics) {}

    Engine::Subscription Observe(const Design::RefreshedValue& value, const ControllersContext& context,
                                 std::function<void()> recheck, bool test) override;
    void UpdateTrigger() override;

private:
    struct Value;

    const StateData& _state;
    const MetaQueries& _mechanics;
    std::vector<std::weak_ptr<Value>> _values;
};

/// Fires for each new mark of the road's tracks that the value names.
Engine::Subscription ObserveLastClaimedReward(const StateData& state, const Design::RefreshedValue& value,
                                              std::function<void()> recheck);

} // namespace Quarvel::Meta
