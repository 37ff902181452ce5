// A client's connection to a backend that says only what the test makes it say.
#pragma once

#include "network/backend/auth_storage.h"
#include "network/backend/tcp_network_provider.h"
#include "tests/log_lines.h"
#include "tests/memory_storage.h"

namespace Tests {

class ScriptedConnection final : public Quarvel::ITcpConnectionSystem {
public:
    bool IsConnected() const override { return _isConnected; }
    Engine::Signal<Quarvel::MaybeError> Connect(DisconnectCallback disconnectCallback) override;
    void Disconnect(const Quarvel::MaybeError& error) override;
    int Send(Quarvel::Protocol::Message request, ResponseCallback callback) override;

    /// The type name of the oldest request that has no answer; empty when there is none.
    std::string Asked() const;
    /// Answers that request, and gives it. Throws when it is of another type.
    template<class TRequest>
    TRequest Answer(typename TRequest::Response response = {}) {
        auto request = std::any_cast<TRequest>(_waiting.at(0).first);
        Finish({std::move(response)});
        return request;
    }
    void Break() { Disconnect(Quarvel::NetworkError("broken")); }

    bool IsUp = true; // else an attempt to connect is never answered
    int Attempts = 0;

private:
    void Finish(Quarvel::AnyResult result);

    bool _isConnected = false;
    int _requestId = 0;
    DisconnectCallback _disconnectCallback;
    std::deque<std::pair<Quarvel::Protocol::Message, ResponseCallback>> _waiting;
};

struct ScriptedBackend {
    /// Registers an account with this state.
    void SignIn(const std::string& state = "{}");
    /// Waits for the next connection and authenticates.
    void SignInAgain(Quarvel::Protocol::AuthenticateAccountResponse response = {.Success = true});

    LogLines Log;
    Quarvel::MetaSettings Settings;
    MemoryStorage Storage;
    Quarvel::AuthStorage Auth{Storage, Settings, Engine::SecretBox({})};
    ScriptedConnection Backend;
    Quarvel::TcpNetworkStateMachine Machine{&Backend, Auth};
    Quarvel::TcpNetworkProvider Network{Machine};
};

/// Frames of 50 ms.
void Pass(double seconds);

/// Throws unless it has ended.
template<class T>
T ValueOf(const Engine::Signal<T>& signal) {
    if (!signal.Done()) throw std::logic_error("it is still waiting");
    return signal.operator co_await().await_resume();
}
template<class T>
T ValueOf(const Engine::Task<T>& task) {
    return ValueOf(task.Result());
}

} // namespace Tests
