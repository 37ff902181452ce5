// Small records that the backend sends beside a match's start data.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel::Protocol {

constexpr Engine::KeyStyle KeysOf(const void*) {
    return Engine::KeyStyle::SnakeCase;
}

/// Assigns a match to a match server.
struct MatchData {
    std::string StartDataJson;
    std::string ResultQueueUrl; // the queue that takes the match result
    FIELDS(MatchData, StartDataJson, ResultQueueUrl);
};

/// A meta command that reaches a player from outside his own command queue.
struct RemoteCommand {
    int RemoteCommandId = 0;
    std::string CommandName;
    std::vector<Engine::JsonText> CommandArgs;
    FIELDS(RemoteCommand, RemoteCommandId, CommandName, CommandArgs);
};

} // namespace Quarvel::Protocol
