// What a replay asks of the backend around it: commands reach other accounts only from there.
#pragma once

#include "meta/engine/command_data.h"

namespace Quarvel::Meta {

class IExternalAPI {
public:
    virtual ~IExternalAPI() = default;
    virtual void AddRemoteCommand(const std::string& playerId, const std::string& commandName,
                                  Arguments args) = 0;
    /// A remote command for this account has been executed.
    virtual void ConfirmRemoteCommand(int serverCommandId, const std::string& commandName,
                                      Arguments args) = 0;
    /// Of a new friend.
    virtual void RequestRichStatus(const std::string& playerId) = 0;
};

} // namespace Quarvel::Meta
