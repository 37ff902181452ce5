// The road to the backend as the layers above see it: a socket, or an emulation in this process. Everything
// happens on the main thread, in the order in which it arrives.
#pragma once

#include "engine/core/event.h"
#include "engine/tasks/task.h"
#include "foundation/logging/error_handler.h"
#include "network/backend/protocol/header_mapping.h"

namespace Quarvel {

using MaybeError = std::optional<IError>;

/// Why a request has failed.
IError NetworkError(std::string message);

/// Has a response or an error.
template<class TResponse>
struct SendResult {
    std::optional<TResponse> Response;
    MaybeError Error;
};
using AnyResult = SendResult<Protocol::Message>;

class ITcpConnectionSystem {
public:
    using DisconnectCallback = std::function<void(const MaybeError& error)>;
    /// Gets neither of the two when the connection was ended without an error.
    using ResponseCallback = std::function<void(AnyResult result)>;

    virtual ~ITcpConnectionSystem() = default;

    /// Every event. A socket tells of every response too, after its request's callback.
    Engine::Event<const Protocol::Message&> OnMessage;

    virtual bool IsConnected() const = 0;
    /// Ends with the error of the attempt, if any. The callback hears of every disconnect from now on.
    virtual Engine::Signal<MaybeError> Connect(DisconnectCallback disconnectCallback) = 0;
    /// Tells the callback, connected or not.
    virtual void Disconnect(const MaybeError& error) = 0;
    /// Gives the request's id. The callback is called at most once; there is no time limit here.
    virtual int Send(Protocol::Message request, ResponseCallback callback) = 0;
};

} // namespace Quarvel
