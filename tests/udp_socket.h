// A plain UDP socket on the loopback address, for tests that send what no client would.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>
#include <stdexcept>
#include <vector>

// Binds a UDP socket to a port that the system picks, since port 0 asks for a free one, and reads
// the number back into Port. At builds loopback addresses in network byte order for both binding
// and sending, so callers pass plain port numbers. The object owns the handle and can't be copied,
// as a second owner would close it twice.
struct UdpSocket {
    int Handle = socket(AF_INET, SOCK_DGRAM, 0);
    int Port = 0;

    UdpSocket() {
        sockaddr_in address = At(0);
        socklen_t size = sizeof(address);
        if (bind(Handle, reinterpret_cast<sockaddr*>(&address), size) != 0)
            throw std::runtime_error("no port");
        getsockname(Handle, reinterpret_cast<sockaddr*>(&address), &size);
        Port = ntohs(address.sin_port);
    }
    ~UdpSocket() { close(Handle); }
    UdpSocket(const UdpSocket&) = delete;

    static sockaddr_in At(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }
    void Send(const std::vector<std::uint8_t>& bytes, int port) const {
        sockaddr_in address = At(port);
        sendto(Handle, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&address), sizeof(address));
    }
};
