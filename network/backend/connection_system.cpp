/*
 * Builds the error of a failed request; its text is put together when asked for.
 */
#include "network/backend/connection_system.h"

namespace Quarvel {

IError NetworkError(std::string message) {
    return {.Message = std::move(message), .Text = [](const IError& error) {
                return "TcpNetworkProvider Error: " + error.Message + "\n" + error.StackTrace;
            }};
}

} // namespace Quarvel
