// The machine behind the visual states. States belong to groups, and in each group one is active. Entering a
// state interrupts all transitions of its group and starts its own, together.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/core/event.h"

namespace Quarvel {

/// A state is reached when nobody keeps one of its holds any more. So whatever ends a transition, even an
/// exception or the end of its task, lets those go on who wait, and only once.
using Hold = Engine::Subscription;

class Transition {
public:
    virtual ~Transition() = default;
    /// It keeps the hold as long as it is to be waited for. `force` asks it to make nobody wait.
    virtual void Execute(bool force, Hold hold) = 0;
    /// Stops what moves, where it is or where it would have come to rest. Says whether anything may have been
    /// cut off.
    virtual bool Interrupt(bool /*atRest*/) { return false; }
};

using Transitions = std::vector<std::unique_ptr<Transition>>;

/// What throws is reported, and the next one is started.
void ExecuteAll(const Transitions& transitions, bool force, const Hold& hold);

struct VisualState {
    std::string Id;
    std::string GroupId;
    Quarvel::Transitions Transitions;
};

class StateController {
public:
    /// The name is for messages.
    StateController(std::vector<VisualState> states, std::string name)
        : _states(std::move(states)), _name(std::move(name)) {}

    /// The callback comes once, when the state is reached or left, at once when there is nothing to wait for.
    /// Of states with one id, the first is meant.
    void SetState(const std::string& id, std::function<void()> callback, bool skipAlreadyUse, bool force);
    std::optional<std::string> GetState(const std::string& groupId = {}) const;
    bool IsActive(const std::string& id) const;
    /// Interrupts all, and leaves nothing halfway, since it can be used further. What was cut off is played
    /// when its state is set again.
    void Dispose();

    /// When its transitions have been started.
    Engine::Event<const VisualState&> StateActivated;

private:
    std::vector<VisualState> _states;
    std::string _name;
    std::map<std::string, std::string> _activeStates;
};

} // namespace Quarvel
