// All that it takes to host matches in this process, one after the other, put together.
#pragma once

#include "app/match_content.h"
#include "foundation/settings/settings_container.h"
#include "network/match/server_core_facade.h"
#include "network/transport/local_udp_connect.h"
#include "network/transport/net_transport_connection.h"
#include "simulation/framework/simulation_world.h"

namespace Quarvel {

class MatchHost {
public:
    /// The session may start its first match at once.
    MatchHost(const SettingsContainer& settings, const MatchContent& content, IServerSessionLogic& session)
        : Factory(*settings.MatchShared), Hub(*settings.MatchShared), _loopback(Hub),
          _udp(*settings.MatchShared),
          _transport({{false, &_udp}, {true, &_loopback}}, *settings.MatchServer),
          _processor(Factory, {content.Levels, content.Templates}, true),
          Facade(_processor, session, _transport, *settings.MatchServer, *settings.MatchShared) {}

    Gameplay::Core::Logic::SimulationWorld World;
    SyncFactory Factory;
    LocalUdpConnect Hub; // to connect to matches of this process

private:
    LocalTransportServerConnection _loopback;
    NetTransportServerConnection _udp;
    ServerTransportLogic _transport;
    MatchLogicProcessor _processor;

public:
    ServerCoreFacade Facade;
};

} // namespace Quarvel
