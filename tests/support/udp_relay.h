// A poor road on the loopback address: stands between one client and a server, measures the datagrams, delays
// them and loses some or all.
#pragma once

#include <atomic>
#include <chrono>
#include <thread>

#include "tests/udp_socket.h"

class UdpRelay {
public:
    /// The share that is lost and the delay hold for each way.
    explicit UdpRelay(int serverPort, double lost = 0, std::chrono::milliseconds delay = {})
        : _serverPort(serverPort), _lost(lost), _delay(delay) {}

    int Port() const { return _client.Port; }
    std::atomic<bool> IsCut = false;
    std::atomic<bool> IsCutToServer = false;
    std::atomic<std::size_t> Longest = 0;
    std::atomic<int> DamagedByte = 0; // of the next datagram to the server, counted from its end

private:
    void Run(std::stop_token stop);

    int _serverPort;
    double _lost;
    std::chrono::milliseconds _delay;
    UdpSocket _client, _server;
    std::jthread _thread{[this](std::stop_token stop) { Run(stop); }};
};
