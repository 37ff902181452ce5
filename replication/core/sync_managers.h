// What a match's host and a client's connection see of the replication: one manager for each side of a match,
// and the listeners through which the managers send and receive. Everything happens on the caller's thread.
#pragma once

#include <memory>
#include <optional>

#include "foundation/contracts/presentation_handler.h"
#include "foundation/contracts/transport.h"
#include "replication/core/traffic_profile.h"

namespace Quarvel {

class ILogicSyncListener {
public:
    virtual ~ILogicSyncListener() = default;
    /// Unreliable.
    virtual void Send(int playerId, Datagram datagram) = 0;
    virtual void Finish(const ResultData& result) = 0;
    /// At the start of every step: calls the manager's Connect, Receive and Disconnect for what has come.
    virtual void GetReceive() = 0;
    /// Drops the player at the next GetReceive, not at once.
    virtual void ForceDisconnect(int playerId) = 0;
};

class IDebugSyncManager {
public:
    virtual ~IDebugSyncManager() = default;
    virtual HealthInfo GetInfo() const { return {}; }
    /// What was written to a player since the last call, if the settings ask for it. None for nothing, and
    /// only a server writes.
    virtual std::optional<DebugPackageInfo> GetDebug() { return std::nullopt; }
};

/// The server's side.
class ILogicSyncManager : public IDebugSyncManager {
public:
    /// Starts the match clock. The listener must outlive the manager.
    virtual void Init(ILogicSyncListener& listener) = 0;
    /// Gives the snapshot that the player's client begins with, to be sent reliably; empty if it failed. Then
    /// the listener is told to drop the player. A player who is already connected begins afresh.
    virtual std::vector<std::uint8_t> Connect(int playerId) = 0;
    virtual void Disconnect(int playerId) = 0;
    /// A datagram from the connection of this player.
    virtual void Receive(int playerId, PacketView datagram) = 0;
    /// Lets the match be played.
    virtual void SetRunning(bool running) = 0;
};

class IPresentationSyncListener {
public:
    virtual ~IPresentationSyncListener() = default;
    virtual void Send(Datagram datagram) = 0;
    virtual void ForceDisconnect() = 0;
    /// Calls the manager's Receive for what has come.
    virtual void GetReserveEvents() = 0;
    /// The match time that is shown from now on, and how far it lies from the server's (ms).
    virtual void PlayDataInTime(int presentationTime, int offsetTime, int medianDelay) = 0;
    virtual void ReadPackage(int packageTime, int streamId) = 0;
};

/// The client's side.
class IPresentationSyncManager : public IDebugSyncManager {
public:
    virtual void Init(IPresentationSyncListener& listener) = 0;
    /// Takes the snapshot, at the first connection and at every later one. If it can't be read, the listener
    /// is told to disconnect.
    virtual bool Connect(PacketView snapshot) = 0;
    virtual void Disconnect() = 0;
    virtual void Receive(PacketView datagram) = 0;
    virtual void Update() = 0;
    virtual void UpdateFixed() = 0;
    virtual void SetResult(const ResultData& result) = 0;
};

} // namespace Quarvel
