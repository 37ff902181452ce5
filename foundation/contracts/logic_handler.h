// What the simulation sees of the replication: the handler of one match with its facets.
#pragma once

#include <vector>

#include "foundation/contracts/handler_systems.h"
#include "foundation/contracts/input_components.h"
#include "foundation/contracts/output_components.h"

namespace Quarvel {

struct StartData;
struct ResultData;

/// Frames a simulation step.
class ILogicProcess {
public:
    virtual ~ILogicProcess() = default;
    /// Advances the match clock and, except in a match within this process, takes in what the players sent.
    virtual void StartCycle(float deltaTime) = 0;
    /// Sends the step to the players.
    virtual void EndCycle() = 0;
    /// True once the match may be played.
    virtual bool Running() const = 0;
};

/// The players' inputs of the current step.
class ILogicInput {
public:
    ILogicInput();
    ~ILogicInput();

    template<class Input>
    std::vector<Input>& GetList() {
        return _lists;
    }
    void Clear();

private:
    template<class List>
    struct Lists;
    template<class... Inputs>
    struct Lists<Engine::TypeList<Inputs...>> : std::vector<Inputs>... {};

    Lists<InputComponents> _lists;
};

/// One replicated entity.
class ISyncOutputObject {
public:
    virtual ~ISyncOutputObject() = default;
    /// The entity's component of this interface, made on the first request.
    template<class Component>
    Component& GetOutput() {
        return static_cast<Component&>(GetOutput(Component::TypeId));
    }
    virtual ISyncOutputComponent& GetOutput(int typeId) = 0;
};

class ILogicOutput {
public:
    virtual ~ILogicOutput() = default;
    /// The entity with this network id, made on the first request.
    virtual ISyncOutputObject& GetSync(int networkId) = 0;
};

class ILogicTeleport {
public:
    virtual ~ILogicTeleport() = default;
    /// Tells the players not to blend this entity's values across this step.
    virtual void Teleportation(int networkId) = 0;
    /// The match clock in milliseconds.
    virtual int CurrentTime() const = 0;
};

template<class TResult>
class ILogicFinishHandler {
public:
    virtual ~ILogicFinishHandler() = default;
    virtual void SetResult(const TResult& result) = 0;
};

/// Hands out the network ids of a match. Server and clients create the same entities in the same order, so
/// equal ids mean the same entity without being sent.
template<class TStorage>
class ISyncCreator {
public:
    virtual ~ISyncCreator() = default;
    virtual TStorage& Storage() = 0;
    /// 1, 2, 3...
    virtual int NextNetworkId() = 0;
};

class ILogicComponentStorage {
public:
    virtual ~ILogicComponentStorage() = default;
    /// Says which entity belongs to a player, whom the wire knows by his id inside the match.
    virtual void BindPlayerId(int playerId, int playerNetworkId) = 0;
};

template<class TStart, class TResult>
class ILogicHandler {
public:
    virtual ~ILogicHandler() = default;
    virtual ILogicProcess& Process() = 0;
    virtual ILogicTeleport& Teleport() = 0;
    virtual ILogicOutput& Output() = 0;
    virtual ILogicInput& Input() = 0;
    virtual ILogicFinishHandler<TResult>& Finish() = 0;
    virtual ISyncCreator<ILogicComponentStorage>& Creator() = 0;
    /// The level presets complete it when the match is made. From then on it is only read.
    virtual TStart& StartData() = 0;
    /// Adding a system twice changes nothing.
    virtual void SetConnectHandler(IConnectHandlerSystem& system) = 0;
};

} // namespace Quarvel
