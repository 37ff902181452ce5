// A match within this process: the simulation and the views share the same objects, and nothing is written or
// read.
#pragma once

#include "replication/core/clocks.h"
#include "replication/core/inputs.h"
#include "replication/core/logic_handler.h"
#include "replication/core/presentation_handler.h"

namespace Quarvel {

/// What both sides share. It serves one match.
struct LocalMatch {
    LocalMatch(const SharedMatchSettings& settings, const Engine::FrameClock& clock)
        : Settings(settings), Time(clock), Output(settings), AfterClear(settings) {}

    const SharedMatchSettings& Settings;
    LocalTimeManager Time;
    PresentationOutput Output;
    PresentationOutput AfterClear; // takes what the simulation still sets when its side has been cleared
    bool HasLogic = false, HasPresentation = false;
    bool LogicIsCleared = false;
    ILogicInput Inputs;
    std::map<int, int> NetworkIds; // of the players' entities
};

/// One kind of input, from the controls straight into the simulation's list. What only has a value comes when
/// it changes.
template<class Input>
class LocalInput {
public:
    static constexpr int TypeId = Input::Wire::TypeId;

    void Set(const ISyncInputComponent& value, int networkPlayerId, ILogicInput& inputs) {
        Input input = static_cast<const Input&>(value);
        if constexpr (!Input::Wire::IsTrigger) {
            if (Input::Wire::Equal(input, _last)) return;
            _last = input;
        }
        input.NetworkPlayerId = networkPlayerId;
        inputs.GetList<Input>().push_back(input);
    }

private:
    Input _last;
};

class LocalLogicHandler final : public LogicHandler, private ILogicOutput {
public:
    LocalLogicHandler(std::shared_ptr<LocalMatch> match, Quarvel::StartData data)
        : LogicHandler(std::move(data)), _match(std::move(match)) {}

    ILogicOutput& Output() override { return *this; }
    ILogicInput& Input() override { return _match->Inputs; }

    void Init(ILogicSyncListener& listener) override;
    std::vector<std::uint8_t> Connect(int playerId) override;
    void Disconnect(int playerId) override { SetStatus(playerId, false); }
    void Receive(int, PacketView) override {}
    void Clear();

private:
    ISyncOutputObject& GetSync(int networkId) override;
    void StartCycle(float deltaTime) override;
    void EndCycle() override { _match->Inputs.Clear(); }
    void Teleportation(int networkId) override { _match->Output.Entity(networkId).ClearTime = CurrentTime(); }
    int CurrentTime() const override { return _match->Time.CurrentTime(); }
    void BindPlayerId(int playerId, int playerNetworkId) override {
        _match->NetworkIds[playerId] = playerNetworkId;
    }

    std::shared_ptr<LocalMatch> _match;
};

class LocalPresentationHandler final : public PresentationHandler, private IPresentationInput {
public:
    LocalPresentationHandler(std::shared_ptr<LocalMatch> match, int playerId, Quarvel::StartData data)
        : PresentationHandler(match->Settings, playerId, std::move(data)), _match(std::move(match)) {}

    IPresentationInput& Input() override { return *this; }
    PresentationOutput& Output() override { return _match->Output; }

    bool Connect(PacketView snapshot) override;
    void Disconnect() override { _isConnected = false; }
    void Receive(PacketView) override {}
    void Clear();

private:
    void Send(const ISyncInputComponent& input, int typeId) override;
    int CurrentTime() const override { return _match->Time.PresentationTime(); }
    void WriteInput() override {}
    void Play() override;

    std::shared_ptr<LocalMatch> _match;
    bool _hasBegun = false, _isConnected = false;
    InputStates<LocalInput> _inputs;
};

} // namespace Quarvel
