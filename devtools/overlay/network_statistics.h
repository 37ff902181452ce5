// What the monitors show: the traffic and timing of the current match's connection, and how the backend's
// stands.
#pragma once

#include "engine/reactive/property.h"
#include "network/backend/tcp_network_state_machine.h"

namespace Quarvel {

class IEventMatchListener;
class MatchDependencyStorage;

class NetworkStatistics {
public:
    /// In bytes.
    struct Traffic {
        std::int64_t Total = 0; ///< of this match
        int Frame = 0;          ///< of the last frame that had any
        int Current = 0;        ///< since then
    };

    Traffic In, Out;
    int Ping = 0;
    float OffsetTime = 0, MedianDelay = 0;
    int CurrentPackages = 0; ///< read, and not yet played
    std::optional<NetworkState> ConnectionState;

    /// Follows each match from now on.
    void Watch(const MatchDependencyStorage& matches);
    void SetTcpListener(const Engine::Observable<NetworkState>& state);
    /// Null only lets go of the last one.
    void SetMatchListener(IEventMatchListener* listener);
    void SetNewSession();
    /// Once a frame.
    void EndFrame();
    void Dispose();

private:
    std::vector<int> _currentTimes; ///< ascending
    Engine::Subscription _matches, _backend;
    Engine::DisposableList _match;
};

} // namespace Quarvel
