// A small level with its templates, and what a host needs to play on it. Every config leaves a trace of
// itself on the entity that it fills in.
#pragma once

#include "engine/physics/physics_systems.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "foundation/contracts/result_data.h"
#include "simulation/framework/core_logic_entry.h"
#include "simulation/framework/simulation_world.h"
#include "simulation/setup/logic_config.h"
#include "tests/simulation/recording_output.h"

namespace Quarvel::Gameplay::Core::Logic {

/// "HeroLogic 5_7": the class of the config and the postfix of its data.
struct Trace {
    std::string Text;
};

template<class TData>
class TracingConfig : public BaseLogicConfig<TData> {
protected:
    bool Init(const TData& data, const NewEntity& entity, ILogicComponentStorage&) override {
        entity.Add(NetworkData{data.NetworkId});
        entity.Add(Trace{this->TypeInfo().Name + " " + data.Postfix()});
        return true;
    }
};

/// The replication's side of a match, as far as the start and the end of one see it.
class TestHandler : public MatchHandler,
                    public ILogicProcess,
                    public ILogicTeleport,
                    public ILogicFinishHandler<ResultData>,
                    public ISyncCreator<ILogicComponentStorage>,
                    public ILogicComponentStorage {
public:
    Quarvel::StartData Start;
    std::vector<std::string> Diary;
    std::vector<IConnectHandlerSystem*> Listeners;
    int Steps = 0;
    int LastId = 0;
    RecordingOutput Recorded;

    ILogicProcess& Process() override { return *this; }
    ILogicTeleport& Teleport() override { return *this; }
    ILogicOutput& Output() override { return Recorded; }
    ILogicInput& Input() override { return _input; }
    ILogicFinishHandler<ResultData>& Finish() override { return *this; }
    ISyncCreator<ILogicComponentStorage>& Creator() override { return *this; }
    Quarvel::StartData& StartData() override { return Start; }
    void SetConnectHandler(IConnectHandlerSystem& system) override { Listeners.push_back(&system); }

    void StartCycle(float) override { Note("start cycle"); }
    void EndCycle() override {
        Note("end cycle");
        Steps++;
    }
    bool Running() const override { return true; }
    void Teleportation(int) override {}
    int CurrentTime() const override { return 0; }
    void SetResult(const ResultData&) override {}
    ILogicComponentStorage& Storage() override { return *this; }
    int NextNetworkId() override { return ++LastId; }
    void BindPlayerId(int, int) override {}

private:
    void Note(const char* what) {
        if (Steps == 0) Diary.push_back(what);
    }
    ILogicInput _input;
};

} // namespace Quarvel::Gameplay::Core::Logic
