// The interfaces by which a system of the simulation asks for a facet of the match's handler
// (logic_handler.h).
#pragma once

namespace Quarvel {

struct ResultData;
class ILogicProcess;
class ILogicInput;
class ILogicOutput;
class ILogicTeleport;
template<class TResult>
class ILogicFinishHandler;

/// Told when a player, by his id inside the match, connects or leaves.
class IConnectHandlerSystem {
public:
    virtual ~IConnectHandlerSystem() = default;
    virtual void SetStatus(int playerId, bool connected) = 0;
};

// A system that implements one of these gets the facet when the match starts, and null when it ends.
class IProcessHandlerSystem {
public:
    virtual ~IProcessHandlerSystem() = default;
    virtual void Init(ILogicProcess* handler) = 0;
};
class IInputHandlerSystem {
public:
    virtual ~IInputHandlerSystem() = default;
    virtual void Init(ILogicInput* handler) = 0;
};
class IOutputHandlerSystem {
public:
    virtual ~IOutputHandlerSystem() = default;
    virtual void Init(ILogicOutput* handler) = 0;
};
class ITeleportHandlerSystem {
public:
    virtual ~ITeleportHandlerSystem() = default;
    virtual void Init(ILogicTeleport* handler) = 0;
};
class IFinishHandlerSystem {
public:
    virtual ~IFinishHandlerSystem() = default;
    virtual void Init(ILogicFinishHandler<ResultData>* handler) = 0;
};

} // namespace Quarvel
