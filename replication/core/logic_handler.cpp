/*
 * Passes each player's status on to the registered handlers, and the first match result to the
 * listener.
 */
#include "replication/core/logic_handler.h"

namespace Quarvel {

void LogicHandler::SetConnectHandler(IConnectHandlerSystem& system) {
    // A handler registered twice would otherwise hear of each status change twice.
    if (std::find(_connectHandlers.begin(), _connectHandlers.end(), &system) == _connectHandlers.end())
        _connectHandlers.push_back(&system);
}

void LogicHandler::SetResult(const ResultData& result) {
    if (_isResult) return;
    _isResult = true;
    if (_listener) _listener->Finish(result);
}

void LogicHandler::SetStatus(int playerId, bool connected) {
    for (IConnectHandlerSystem* system : _connectHandlers)
        system->SetStatus(playerId, connected);
}

} // namespace Quarvel
