/*
 * Subscribes to the connection of the current match and to the backend's state, and keeps the
 * figures the monitors read. Packets add to Current, which EndFrame hands over to Frame. The
 * handlers hold this object's address, so it must stay in place while they are subscribed.
 */
#include "devtools/overlay/network_statistics.h"

#include "network/match/match_dependency_storage.h"

namespace Quarvel {

void NetworkStatistics::Watch(const MatchDependencyStorage& matches) {
    _matches = matches.MatchProcessor().Subscribe([this](const auto& match) {
        // Without a match this only unsubscribes; the totals of the last one stay readable until
        // another begins.
        SetMatchListener(match ? &match->Connection() : nullptr);
        if (match) SetNewSession();
    });
}

void NetworkStatistics::SetTcpListener(const Engine::Observable<NetworkState>& state) {
    _backend = state.Subscribe([this](NetworkState current) { ConnectionState = current; });
}

void NetworkStatistics::SetMatchListener(IEventMatchListener* listener) {
    _match.Dispose();
    _currentTimes.clear();
    if (listener == nullptr) return;

    auto count = [](Traffic& traffic) {
        return [&traffic](PacketView packet) {
            traffic.Total += std::ssize(packet);
            traffic.Current += static_cast<int>(packet.size());
        };
    };
    ITransportClientConnection& transport = listener->TransportConnection();
    _match += transport.OnInDataReceived.Subscribe(count(In));
    _match += transport.OnOutDataReceived.Subscribe(count(Out));
    _match += transport.OnNetworkLatencyUpdate.Subscribe([this](int ping) { Ping = ping; });
    _match += listener->OnServerTimeDelay.Subscribe([this](float offset, float delay) {
        OffsetTime = offset;
        MedianDelay = delay;
    });
    // Goes in behind equal times, so the list stays ascending even if packages are read out of
    // order. The binary search in OnPlayData relies on that.
    _match += listener->OnReadPackage.Subscribe(
        [this](int time) { _currentTimes.insert(std::ranges::upper_bound(_currentTimes, time), time); });
    _match += listener->OnPlayData.Subscribe([this](int time) {
        _currentTimes.erase(_currentTimes.begin(), std::ranges::lower_bound(_currentTimes, time));
        CurrentPackages = static_cast<int>(_currentTimes.size());
    });
}

void NetworkStatistics::SetNewSession() {
    In = Out = {};
    OffsetTime = MedianDelay = Ping = 0;
}

void NetworkStatistics::EndFrame() {
    // A frame without traffic leaves the last value standing, so Frame doesn't fall to 0 between
    // packets.
    for (Traffic* traffic : {&In, &Out})
        if (traffic->Current != 0) traffic->Frame = std::exchange(traffic->Current, 0);
}

void NetworkStatistics::Dispose() {
    // First, so that no change of match can subscribe again during the rest.
    _matches.reset();
    _backend.reset();
    ConnectionState.reset();
    SetMatchListener(nullptr);
}

} // namespace Quarvel
