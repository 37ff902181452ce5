// The door between the host of a match and the simulation. It stands in the scene of the level.
#pragma once

#include "foundation/configs/core_entry.h"
#include "foundation/configs/shared_config.h"

namespace Quarvel::Gameplay::Core::Logic {

class CoreLogicEntry : public BaseCoreEntry<LogicContainer> {
public:
    enum class StateType {
        Wait,    ///< no match yet
        Init,    ///< the level is loading
        Complete ///< its entities are made
    };

    /// The one in the scene, or null.
    static CoreLogicEntry* Instance();

    /// Ends in the first step of the match, before its first message to the players. Throws when the match
    /// can't be made, when it takes too long, and when it is cleared meanwhile.
    Engine::Task<> Init(LogicContainer container) override;
    Engine::Task<> Clear() override;

    StateType State() const { return _state; }
    const LogicContainer& Container() const { return _container; }

    /// Counts the sub-scenes that have come; true for the one that completes the level.
    bool AddEntryPoint();
    void Create(IConfigLoader& loader);
    /// The match couldn't be made.
    void Fail(std::exception_ptr reason) { _wait.Fail(std::move(reason)); }
    /// The match runs.
    void Next() { _wait.Complete(); }

private:
    void OnCreate() override;
    void OnDestroy() override;
    Engine::Task<> Expire();

    float _startTimeout = 30; ///< seconds
    StateType _state = StateType::Wait;
    int _entryPoints = 0;
    LogicContainer _container;
    Engine::Signal<> _wait;
    Engine::Task<> _expiry;
    FIELDS(CoreLogicEntry, _startTimeout);
};

} // namespace Quarvel::Gameplay::Core::Logic
