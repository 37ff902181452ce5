// The server's side of a match: the simulation sets what is to be seen and reads the players' inputs, the
// host connects the players.
#pragma once

#include "foundation/contracts/start_data.h"
#include "replication/core/sync_creator.h"
#include "replication/core/sync_managers.h"

namespace Quarvel {

/// What a match over the network and one within this process have in common.
class LogicHandler : public ILogicHandler<StartData, ResultData>,
                     public ILogicSyncManager,
                     protected ILogicProcess,
                     protected ILogicTeleport,
                     protected ILogicFinishHandler<ResultData>,
                     protected ILogicComponentStorage {
public:
    explicit LogicHandler(Quarvel::StartData data) : _startData(std::move(data)), _creator(*this) {}

    ILogicProcess& Process() override { return *this; }
    ILogicTeleport& Teleport() override { return *this; }
    ILogicFinishHandler<ResultData>& Finish() override { return *this; }
    ISyncCreator<ILogicComponentStorage>& Creator() override { return _creator; }
    Quarvel::StartData& StartData() override { return _startData; }
    void SetConnectHandler(IConnectHandlerSystem& system) override;

    void Init(ILogicSyncListener& listener) override { _listener = &listener; }
    void SetRunning(bool running) override { _running = running; }

protected:
    bool Running() const override { return _running; }
    /// Only the first result counts.
    void SetResult(const ResultData& result) override;
    void SetStatus(int playerId, bool connected);

    ILogicSyncListener* _listener = nullptr;

private:
    Quarvel::StartData _startData;
    SyncCreator<ILogicComponentStorage> _creator;
    std::vector<IConnectHandlerSystem*> _connectHandlers;
    bool _running = false;
    bool _isResult = false;
};

} // namespace Quarvel
