/*
 * Passes datagrams between two sockets, one facing the client and one the server, on a single
 * thread. What arrives is dropped or queued with a due time, and leaves through the other socket
 * once that has come.
 */
#include "tests/support/udp_relay.h"

#include <poll.h>

#include <deque>

#include "engine/random/random.h"

void UdpRelay::Run(std::stop_token stop) {
    using Clock = std::chrono::steady_clock;
    struct Datagram {
        Clock::time_point Due;
        bool FromClient;
        std::vector<std::uint8_t> Bytes;
    };
    std::deque<Datagram> underway;
    std::vector<std::uint8_t> buffer(65536);
    Engine::Random::Generator random;
    int clientPort = 0;
    while (!stop.stop_requested()) {
        pollfd sockets[]{{_client.Handle, POLLIN, 0}, {_server.Handle, POLLIN, 0}};
        // Wakes after 10 ms at most to notice a stop, and after 1 ms while datagrams wait for
        // their time.
        poll(sockets, 2, underway.empty() ? 10 : 1);
        for (bool fromClient : {true, false}) {
            if (!sockets[fromClient ? 0 : 1].revents) continue;
            sockaddr_in from{};
            socklen_t size = sizeof(from);
            ssize_t length = recvfrom(sockets[fromClient ? 0 : 1].fd, buffer.data(), buffer.size(), 0,
                                      reinterpret_cast<sockaddr*>(&from), &size);
            // The datagram has already been read, so a dropped one doesn't wake poll again. It
            // doesn't use up DamagedByte either.
            if (length < 0 || IsCut || (fromClient && IsCutToServer) || random.NextDouble() < _lost) continue;
            Longest = std::max<std::size_t>(Longest, length);
            // Answers go to the port the client last sent from, so they need a datagram from it
            // first.
            if (fromClient) clientPort = ntohs(from.sin_port);
            // Place 1 is the last byte, bytes[length - 1].
            if (int place = fromClient ? DamagedByte.exchange(0) : 0; place > 0 && place <= length)
                buffer[length - place] ^= 0x20;
            underway.push_back(
                {Clock::now() + _delay, fromClient, {buffer.begin(), buffer.begin() + length}});
        }
        // The delay is the same for all, so the front is always due first.
        for (; !underway.empty() && underway.front().Due <= Clock::now(); underway.pop_front()) {
            const Datagram& due = underway.front();
            (due.FromClient ? _server : _client).Send(due.Bytes, due.FromClient ? _serverPort : clientPort);
        }
    }
}
