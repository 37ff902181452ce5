// Short sequences for TransitionService::ExecuteAsync.
#pragma once

#include <functional>

#include "engine/tasks/task.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

class DependencyManager;
namespace Meta {
struct OtherState;
}

/// Enters the match that was found, after the design's delay. False when the search was stopped meanwhile.
/// Those of one stay in the lobby share `hasLeft`: a click on Rejoin finds a match again that is about to be
/// entered.
Engine::Task<bool> MatchmakingScenario(DependencyManager& services, std::shared_ptr<bool> hasLeft);

/// Calls what leads to a reload.
Engine::Task<> GameReloadScenario(DependencyManager& services, std::function<void()> reload);

/// Has the player choose between this device's account and another. True when he keeps this device's.
Engine::Task<bool> SwitchProfileScenario(DependencyManager& services, const Meta::OtherState& other,
                                         Protocol::JsonSocialPlatform platform);

} // namespace Quarvel
