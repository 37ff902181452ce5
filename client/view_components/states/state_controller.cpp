/*
 * Finds a state by its id, interrupts its group and starts its transitions. The callback travels
 * as a hold that is copied to each transition, and runs when the last copy is gone.
 */
#include "client/view_components/states/state_controller.h"

#include "engine/core/log.h"
#include "foundation/logging/error_handler.h"

namespace Quarvel {
namespace {

bool Interrupt(const VisualState& state, bool atRest) {
    bool isCutOff = false;
    // Without a short circuit, so that each transition is interrupted even after one has said
    // true.
    for (const auto& transition : state.Transitions)
        isCutOff |= transition->Interrupt(atRest);
    return isCutOff;
}

} // namespace

void ExecuteAll(const Transitions& transitions, bool force, const Hold& hold) {
    for (const auto& transition : transitions) {
        try {
            transition->Execute(force, hold);
        } catch (const std::exception& reason) {
            ErrorHandler::HandleError(reason, "StateController");
        }
    }
}

void StateController::SetState(const std::string& id, std::function<void()> callback, bool skipAlreadyUse,
                               bool force) {
    // Made before the returns below, so the callback also comes for an unknown id or a state that
    // is skipped.
    Hold hold;
    if (callback)
        hold = Engine::OnRelease([callback = std::move(callback)] { Engine::Log::Guard(callback); });

    auto target = std::ranges::find(_states, id, &VisualState::Id);
    if (target == _states.end())
        return Engine::Log::Error("There isn't found state \"{0}\" in {1}", id, _name);
    if (skipAlreadyUse && GetState(target->GroupId) == id) return;

    for (const VisualState& state : _states) {
        if (state.GroupId == target->GroupId) Interrupt(state, false);
    }
    // Set before the transitions start, because one of them may enter another state of this group
    // at once. Its entry would otherwise be overwritten with this older id.
    _activeStates[target->GroupId] = id;
    ExecuteAll(target->Transitions, force, hold);
    StateActivated(*target);
}

std::optional<std::string> StateController::GetState(const std::string& groupId) const {
    auto active = _activeStates.find(groupId);
    return active == _activeStates.end() ? std::nullopt : std::optional(active->second);
}

bool StateController::IsActive(const std::string& id) const {
    return std::ranges::any_of(_activeStates, [&](const auto& active) { return active.second == id; });
}

void StateController::Dispose() {
    for (const VisualState& state : _states) {
        if (Interrupt(state, true)) _activeStates.erase(state.GroupId);
    }
}

} // namespace Quarvel
