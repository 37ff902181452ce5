// The backend's check of a batch: it replays each command on its own copy of the account, and accepts the
// batch only if every command makes the very changes that the client hashed.
#pragma once

#include "meta/engine/command_data.h"
#include "meta/engine/validation.h"
#include "meta/logic/meta_logic.h"

namespace Quarvel::Meta {

class ServerContext {
public:
    ServerContext(const Design::StaticData& staticData, ILogListener& listener, IExternalAPI* api = nullptr);

    /// Refuses the cheats and the technical commands.
    bool IsDisableDebug = false;

    /// Starts from the document, which throws if it is none, and from the result of a match that the backend
    /// has seen since. Commands that the account has had are skipped.
    ServerValidateResult Execute(std::string_view document, std::span<const CommandData> commands,
                                 std::shared_ptr<ResultData> lastMatchResult = nullptr);
    /// To be stored after a valid batch, and only then.
    const StateData& State() const { return _logic.State; }

private:
    std::optional<ErrorValidation> Replay(const CommandData& command);

    MetaLogic _logic;
};

} // namespace Quarvel::Meta
