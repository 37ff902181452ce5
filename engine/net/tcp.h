// TCP connections. They advance with the frames of the main loop, so every handler runs on the main thread,
// and none runs after its connection or listener is destroyed, which a handler may do.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Engine::Tcp {

/// What was going on when a connection failed.
enum class Failure {
    Resolve,
    Connect,
    Receive,
    Closed, ///< by the other side
    Send,
};

struct Handlers {
    std::function<void()> Connected;
    /// The bytes are valid until it returns.
    std::function<void(std::span<const std::uint8_t> bytes)> Received;
    std::function<void()> Sent;
    /// The last that is heard of a connection.
    std::function<void(Failure failure, const std::string& reason)> Failed;
};

class Connection {
public:
    struct State;

    /// `address` is a host's name, or an address of IP version 4 or 6. No handler is called from in here.
    Connection(const std::string& address, int port, Handlers handlers);
    /// For the listener.
    explicit Connection(std::shared_ptr<State> accepted) : _state(std::move(accepted)) {}
    Connection(const Connection&) = delete;
    ~Connection();

    bool IsConnected() const;
    /// Begins to receive on a connection that a listener has accepted.
    void Start(Handlers handlers);
    /// In the order of the calls, once it is connected.
    void Send(std::vector<std::uint8_t> bytes);

private:
    std::shared_ptr<State> _state;
};

/// On the loopback address.
class Listener {
public:
    /// Port 0 takes a free one. Throws when the port is taken.
    Listener(int port, std::function<void(std::unique_ptr<Connection>)> accepted);
    Listener(const Listener&) = delete;
    ~Listener();

    int Port() const;

private:
    struct State;
    std::shared_ptr<State> _state;
};

} // namespace Engine::Tcp
