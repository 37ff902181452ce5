// The client's side of a match: views bind themselves to entities, controls send inputs, the connection hands
// over what arrives.
#pragma once

#include "foundation/contracts/start_data.h"
#include "replication/core/presentation_output.h"
#include "replication/core/sync_creator.h"
#include "replication/core/sync_managers.h"

namespace Quarvel {

/// What a match over the network and one within this process have in common.
class PresentationHandler : public IPresentationHandler,
                            public IPresentationSyncManager,
                            protected IPresentationMechanic,
                            protected IPresentationComponentStorage {
public:
    PresentationHandler(const SharedMatchSettings& settings, int playerId, Quarvel::StartData data)
        : _settings(settings), _playerId(playerId), _startData(std::move(data)), _creator(*this) {}

    ~PresentationHandler() override;

    ISyncCreator<IPresentationComponentStorage>& Creator() override { return _creator; }
    IPresentationMechanic& Mehanic() override { return *this; }
    Quarvel::StartData& StartData() override { return _startData; }
    void SetListener(IFinishListener* listener) override { _finishListener = listener; }
    PresentationOutput& Output() override = 0;

    void Init(IPresentationSyncListener& listener) override { _listener = &listener; }
    void SetResult(const ResultData& result) override;
    /// Datagrams are exchanged once a frame or once a fixed step, as the settings say; the views follow every
    /// frame.
    void Update() override;
    void UpdateFixed() override;

protected:
    bool TrySetPlayerId(int playerId, int playerNetworkId) override;
    virtual void WriteInput() = 0;
    /// Shows the match as it was at the presentation time.
    virtual void Play() = 0;
    void Play(int offsetTime, int medianDelay);

    const SharedMatchSettings& _settings;
    const int _playerId;
    IPresentationSyncListener* _listener = nullptr;

private:
    void Exchange();

    Quarvel::StartData _startData;
    SyncCreator<IPresentationComponentStorage> _creator;
    IFinishListener* _finishListener = nullptr;
};

} // namespace Quarvel
