/*
 * Drives client and loopback server connections from one asio context, which the main loop polls
 * on each update. A connection's life is a chain of completions on its shared state: look up the
 * name if need be, try the addresses in turn, then keep one read and at most one write under way
 * until something fails or the owner lets go. A listener prepares such a state ahead of each
 * accept and hands it over once a peer has arrived.
 */
#include "engine/net/tcp.h"

#include <deque>

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <fcntl.h>

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Engine::Tcp {

namespace {

using asio::error_code;
using asio::ip::tcp;

constexpr int BufferSize = 32768;

/// Never destroyed: that would wait for a name that is still being looked up.
asio::io_context& Context() {
    struct Polled {
        asio::io_context Io;
        Subscription Frames = MainLoop().On(Phase::Update, [this] {
            // Running out of work stops the context, and a stopped one polls nothing until it is
            // restarted.
            Io.restart();
            // A flood must not keep the frame here.
            for (int i = 0; i < 1000 && Io.poll_one(); i++) {
            }
        });
    };
    static Polled& polled = *new Polled;
    return polled.Io;
}

/// A program that this one starts must not keep the socket open.
void KeepToThisProgram(int socket) {
    fcntl(socket, F_SETFD, FD_CLOEXEC);
}

} // namespace

/// Every operation that is under way keeps it, so that a late one finds its own connection closed.
struct Connection::State : std::enable_shared_from_this<State> {
    tcp::socket Socket{Context()};
    tcp::resolver Resolver{Context()};
    Handlers On;
    bool IsConnected = false, IsClosed = false;
    std::deque<tcp::endpoint> Untried;
    // The front one stays here while it is written, since asio only borrows its bytes. Adding at
    // the back of a deque doesn't move it.
    std::deque<std::vector<std::uint8_t>> Unsent;
    std::array<std::uint8_t, BufferSize> Buffer;

    /// A completion that does nothing once the connection is closed.
    template<class Call>
    auto Then(Call call) {
        // Holding self keeps the state alive even when the call destroys the connection. Closing
        // cancels what is under way, but the completions still arrive and are dropped by this
        // check.
        return [self = shared_from_this(), call](auto... results) {
            if (!self->IsClosed) Log::Guard([&] { call(results...); });
        };
    }

    void Close() {
        IsClosed = true;
        IsConnected = false;
        error_code ignored;
        Socket.close(ignored);
        Resolver.cancel();
    }
    // Closes first, so that the handler finds IsConnected false and may destroy the connection,
    // which closes it a second time without harm.
    void Fail(Failure failure, const std::string& reason) {
        Close();
        if (On.Failed) On.Failed(failure, reason);
    }
    // Needed after each open, as the options belong to the descriptor and are gone with it.
    void SetOptions() {
        error_code ignored;
        KeepToThisProgram(Socket.native_handle());
        Socket.set_option(tcp::socket::receive_buffer_size(BufferSize), ignored);
        Socket.set_option(tcp::socket::send_buffer_size(BufferSize), ignored);
        Socket.set_option(tcp::no_delay(true), ignored);
    }

    void Resolve(const std::string& name, int port) {
        auto resolved = [this](error_code error, const tcp::resolver::results_type& results) {
            if (error) return Fail(Failure::Resolve, error.message());
            if (results.empty())
                return Fail(Failure::Resolve, "Unable to retrieve address from specified server host name.");
            Untried.assign(results.begin(), results.end());
            TryNext();
        };
        Resolver.async_resolve(name, std::to_string(port), tcp::resolver::numeric_service, Then(resolved));
    }
    // Needs an untried address. Of two, a refusal of the first leads back here for the second, and
    // only the second's error reaches Failed.
    void TryNext() {
        tcp::endpoint endpoint = Untried.front();
        Untried.pop_front();
        error_code ignored; // the attempt tells it
        Socket.close(ignored);
        Socket.open(endpoint.protocol(), ignored);
        SetOptions();
        Socket.async_connect(endpoint, Then([this](error_code error) {
                                 if (error)
                                     return Untried.empty() ? Fail(Failure::Connect, error.message())
                                                            : TryNext();
                                 IsConnected = true;
                                 Receive();
                                 // The queue starts before the handler is told. The other way
                                 // round, a Send from Connected into an empty queue would start a
                                 // write, and this check would start another for the same bytes.
                                 if (!Unsent.empty()) SendNext();
                                 if (On.Connected) On.Connected();
                             }));
    }
    void Receive() {
        Socket.async_read_some(asio::buffer(Buffer), Then([this](error_code error, std::size_t count) {
                                   if (error)
                                       return Fail(error == asio::error::eof ? Failure::Closed
                                                                             : Failure::Receive,
                                                   error.message());
                                   if (On.Received)
                                       Log::Guard([&] { On.Received(std::span(Buffer).first(count)); });
                                   // Received may have destroyed the connection. The next read
                                   // waits until here because both use the same buffer.
                                   if (!IsClosed) Receive();
                               }));
    }
    // Needs a queue that isn't empty and no write under way.
    void SendNext() {
        asio::async_write(Socket, asio::buffer(Unsent.front()), Then([this](error_code error, std::size_t) {
                              if (error) return Fail(Failure::Send, error.message());
                              Unsent.pop_front();
                              if (!Unsent.empty()) SendNext();
                              if (On.Sent) On.Sent();
                          }));
    }
};

Connection::Connection(const std::string& address, int port, Handlers handlers)
    : _state(std::make_shared<State>()) {
    _state->On = std::move(handlers);
    error_code isName;
    asio::ip::address literal = asio::ip::make_address(address, isName);
    if (isName) {
        _state->Resolve(address, port);
    } else {
        _state->Untried.emplace_back(literal, static_cast<std::uint16_t>(port));
        _state->TryNext();
    }
}

// Pending operations share the state, so dropping the pointer alone wouldn't end them.
Connection::~Connection() {
    _state->Close();
}

bool Connection::IsConnected() const {
    return _state->IsConnected;
}

// To be called once, and only on an accepted connection: one made from an address reads already,
// and two reads would share the buffer.
void Connection::Start(Handlers handlers) {
    _state->On = std::move(handlers);
    _state->Receive();
}

void Connection::Send(std::vector<std::uint8_t> bytes) {
    _state->Unsent.push_back(std::move(bytes));
    // A size of 1 means that no write is under way. Otherwise SendNext comes to these bytes in
    // turn, or they wait for the connection.
    if (_state->IsConnected && _state->Unsent.size() == 1) _state->SendNext();
}

struct Listener::State : std::enable_shared_from_this<State> {
    tcp::acceptor Acceptor{Context()};
    std::function<void(std::unique_ptr<Connection>)> Accepted;

    void Accept() {
        auto next = std::make_shared<Connection::State>();
        Acceptor.async_accept(next->Socket, [self = shared_from_this(), next](error_code error) {
            if (!self->Acceptor.is_open()) return;
            // The next accept begins before this one's result is looked at, so that a failed one
            // doesn't end the listening.
            self->Accept();
            if (error) return;
            // An accepted state never passes through TryNext, which does these two steps for the
            // others.
            next->IsConnected = true;
            next->SetOptions();
            Log::Guard([&] { self->Accepted(std::make_unique<Connection>(next)); });
        });
    }
};

Listener::Listener(int port, std::function<void(std::unique_ptr<Connection>)> accepted)
    : _state(std::make_shared<State>()) {
    _state->Acceptor = {Context(), {asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(port)}};
    KeepToThisProgram(_state->Acceptor.native_handle());
    _state->Accepted = std::move(accepted);
    _state->Accept();
}

// Closing makes the pending accept complete, and its check of is_open then ends the chain that
// keeps the state alive.
Listener::~Listener() {
    error_code ignored;
    _state->Acceptor.close(ignored);
}

// Asks the socket, since the port that was given may have been 0.
int Listener::Port() const {
    return _state->Acceptor.local_endpoint().port();
}

} // namespace Engine::Tcp
