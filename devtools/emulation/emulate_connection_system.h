// Stands in for the socket to the backend: a request goes, after the settings' delay, to the handler of its
// type in this process. All above it runs as it does online.
#pragma once

#include <typeindex>

#include "foundation/settings/development_settings.h"
#include "network/backend/connection_system.h"

namespace Quarvel {

class EmulateConnectionSystem final : public ITcpConnectionSystem {
public:
    explicit EmulateConnectionSystem(const EmulateSettings& settings) : _settings(settings) {}

    /// Takes the place of an earlier one. What a handler throws fails its request.
    template<class TRequest>
    void Register(std::function<typename TRequest::Response(const TRequest&)> handler) {
        _messageHandlers[typeid(TRequest)] = [handler =
                                                  std::move(handler)](const Protocol::Message& request) {
            return Protocol::Message(handler(std::any_cast<const TRequest&>(request)));
        };
    }
    /// At once; from inside a handler, right behind its answer.
    void SendEvent(Protocol::Message event);

    /// Nothing is answered any more, so that nothing is stored behind a deleted account.
    void Dispose();

    bool IsConnected() const override { return _isConnected; }
    Engine::Signal<MaybeError> Connect(DisconnectCallback disconnectCallback) override;
    void Disconnect(const MaybeError& error) override;
    int Send(Protocol::Message request, ResponseCallback callback) override;

private:
    Engine::Task<MaybeError> ConnectLater();
    Engine::Task<> Deliver(int id, Protocol::Message request, ResponseCallback callback);
    AnyResult Answer(int id, const Protocol::Message& request);

    const EmulateSettings& _settings;
    std::map<std::type_index, std::function<Protocol::Message(const Protocol::Message&)>> _messageHandlers;
    DisconnectCallback _disconnectCallback;
    bool _isConnected = false;
    int _requestId = 0;
    std::optional<std::vector<Protocol::Message>> _heldEvents; // while a handler runs
    Engine::TaskScope _tasks;
};

/// At least until the next frame.
Engine::Signal<> AfterMilliseconds(int delay);

} // namespace Quarvel
