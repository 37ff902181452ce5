// What the client knows of the match: entities by network id, with a reader for each component that was
// received or looked at.
#pragma once

#include <unordered_map>

#include "foundation/contracts/presentation_handler.h"
#include "replication/core/clocks.h"
#include "replication/core/presentation_reader.h"

namespace Quarvel {

class PresentationOutput;

class PresentationEntity final : public ISyncOutputObject {
public:
    PresentationEntity(int id, PresentationOutput& output) : _id(id), _output(output) {}

    PresentationComponent& Component(int typeId);
    void EachField(void (PresentationField::*call)());
    /// The bit of an entity's header changes when the entity jumps. Late datagrams hold an old one.
    void SetClearCacheTime(int time, bool bit);

    int Id() const { return _id; }
    PresentationOutput& Output() const { return _output; }

    int ClearTime = 0; // match time of the last jump

protected:
    ISyncOutputComponent& GetOutput(int typeId) override { return Component(typeId).Output(); }

private:
    int _id;
    PresentationOutput& _output;
    // By type id.
    std::array<std::unique_ptr<PresentationComponent>, SharedMatchSettings::CountTypes + 1> _components;
    bool _clearCacheTimeBit = false;
    int _headerTime = 0;
};

class PresentationOutput final : public IPresentationOutput {
public:
    explicit PresentationOutput(const SharedMatchSettings& settings) : _widths(settings) {
        SetFixedTime(settings.FixedTime);
    }
    void SetFixedTime(float fixedTime) {
        _removeTime = ToMilliseconds(fixedTime * SharedMatchSettings::InterpolateRemoveCountFrames);
    }

    void Bind(int networkId, ISyncOutputComponent* view) override;
    void Unbind(int networkId, ISyncOutputComponent* view) override;
    bool IsRestoring() const override { return _isRestoring; }
    int PlayerNetworkId() const override { return _playerNetworkId; }
    void SetPlayerNetworkId(int networkId) { _playerNetworkId = networkId; }

    /// The entity with this network id, made on the first request.
    PresentationEntity& Entity(int networkId);
    /// Reads the records of a datagram or a snapshot.
    void Read(DatagramReader& reader);
    /// Forgets what was received and not shown.
    void ClearCacheValues();
    /// Tells the views what happens up to this match time.
    void Update(int time);
    /// Something has come for the component.
    void Notice(PresentationComponent& component);
    /// Shows at once what the simulation has set so far, in a match within this process.
    void Restore();

    /// The client has left a match within this process, which may go on: views can't bind any more.
    void Close() { _isClosed = true; }
    bool IsClosed() const { return _isClosed; }

    int LogicTime = 0; // of the simulation in a match within this process

protected:
    ISyncOutputObject& GetOutput(int networkId) override { return Entity(networkId); }

private:
    bool CanBind(int networkId, const ISyncOutputComponent* view) const;

    FrameWidths _widths;
    int _removeTime = 0; // ms
    bool _isClosed = false;
    bool _isRestoring = false;
    int _playerNetworkId = 0;
    int _time = 0; // of the last update
    std::unordered_map<int, std::unique_ptr<PresentationEntity>> _entities;
    std::vector<PresentationComponent*> _active; // with views and something to show
    bool _isSorted = true;
};

} // namespace Quarvel
