// All that it takes to host matches in this process, one after the other, put together.
#pragma once

#include "app/match_content.h"
#include "foundation/settings/settings_container.h"
#include "network/match/server_core_facade.h"
#include "network/transport/local_udp_connect.h"
#include "network/transport/net_transport_connection.h"
#include "simulation/framework/simulation_world.h"

namespace Quarvel {

struct MatchHost {
    /// The session may start its first match at once.
    MatchHost(const SettingsContainer& settings, const MatchContent& content, IServerSessionLogic& session)
        : Factory(*settings.MatchShared), Hub(*settings.MatchShared), Udp(*settings.MatchShared),
          Transport({{false, &Udp}, {true, &Loopback}}, *settings.MatchServer),
          Processor(Factory, {content.Levels, content.Templates}, true),
          Facade(Processor, session, Transport, *settings.MatchServer, *settings.MatchShared) {}

    Gameplay::Core::Logic::SimulationWorld World;
    SyncFactory Factory;
    LocalUdpConnect Hub; ///< by which clients of this process connect
    LocalTransportServerConnection Loopback{Hub};
    NetTransportServerConnection Udp;
    ServerTransportLogic Transport;
    MatchLogicProcessor Processor;
    ServerCoreFacade Facade;
};

} // namespace Quarvel
