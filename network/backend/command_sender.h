// Takes the commands that the meta game has queued to the backend, a batch at a time, and acts on its
// verdict. It also runs the commands that other players cause.
#pragma once

#include "meta/engine/command_data_storage.h"
#include "network/backend/protocol/account_messages.h"
#include "network/backend/tcp_network_provider.h"

namespace Quarvel {

namespace Meta {
class ClientMetaFacade;
}

/// What every sender can be told and asked.
class BaseCommandSender : public Meta::ICommandSender {
public:
    bool AutoSendCommands() const override { return _autoSendCommands; }
    void SetAutoSendCommands(bool isOn) override { _autoSendCommands = isOn; }
    const Engine::Observable<bool>& IsProcessSync() const override { return _isProcessSync; }
    bool ShowNetworkError() const override { return _showNetworkError; }
    void SetShowNetworkError(bool isOn) override { _showNetworkError = isOn; }

protected:
    Engine::Property<bool> _isProcessSync;

private:
    bool _autoSendCommands = true;
    bool _showNetworkError = false;
};

/// For play without a backend: nobody will ever ask for the commands, so they leave their queue at once.
class NoSyncSender final : public BaseCommandSender {
public:
    explicit NoSyncSender(Meta::CommandDataStorage& commands);

private:
    Engine::Subscription _release;
};

/// A batch that doesn't get through waits for the next command to take it along.
class CommandSender final : public BaseCommandSender {
public:
    /// The remote commands that have waited are run in the next frame, so that the session's start comes
    /// first. While the stored queue awaits a match's result, nothing is sent until the matchmaking says so.
    CommandSender(Meta::ClientMetaFacade& facade, TcpNetworkProvider& network, const AuthStorage& auth);

    void SetAutoSendCommands(bool isOn) override;
    /// A batch that is on its way stays stored for the next start.
    void Dispose();

private:
    Engine::Task<> SendBatches();
    void Reject(const Meta::CommandBatch& batch, const std::string& commandsJson,
                const Protocol::ExecuteCommandsResponse& response);
    Engine::Task<> FollowConnection();
    Engine::Task<> CatchUp();
    bool HasPlayedElsewhere() const;
    void ExecuteRemoteCommands();

    Meta::ClientMetaFacade& _facade;
    Meta::CommandDataStorage& _commands;
    TcpNetworkProvider& _network;
    const AuthStorage& _auth;
    Engine::DisposableList _disposables;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
