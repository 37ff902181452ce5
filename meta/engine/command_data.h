// A command as it is queued and sent: what was asked for and when, and the hash of what it changed.
#pragma once

#include <span>

#include "engine/json/json.h"

namespace Quarvel::Meta {

using Arguments = std::vector<Engine::JsonText>;

struct CommandData {
    std::int64_t CommandId = 0; // 0 if it changed nothing
    std::string NameCommand;
    std::vector<std::uint8_t> StateHash;
    Arguments Args;
    std::int64_t Time = 0;

    std::string ToString() const;

    bool operator==(const CommandData&) const = default;
    FIELDS(CommandData, CommandId, NameCommand, StateHash, Args, Time);
};

/// With their defaults: the replay misses a coordinate that is left out.
template<class... Args>
Arguments MakeArguments(const Args&... args) {
    return {Engine::JsonText{Engine::Json::Write(args)}...};
}

/// For logs: texts without their quotes, "True" and "False".
std::string JoinArguments(std::span<const Engine::JsonText> args, std::string_view separator);

} // namespace Quarvel::Meta
