// Matches with their players in one process.
#pragma once

#include "app/commentary.h"
#include "app/guest.h"
#include "app/match_host.h"
#include "network/match/local_session_logic.h"

namespace Quarvel {

/// How the players are told of their match.
enum class MatchRoad {
    local,    ///< they share the simulation's objects; one player only
    loopback, ///< datagrams through this process
    udp       ///< real sockets
};
ENUM_NAMES(MatchRoad, local, loopback, udp);

class MatchRun {
public:
    /// Throws when the settings are incomplete.
    MatchRun(const SettingsContainer& settings, const MatchContent& content)
        : Session(*settings.MatchServer), Host(settings, content, Session), _settings(settings),
          _content(content) {}

    LocalSessionLogic Session;
    MatchHost Host;
    std::vector<std::unique_ptr<Guest>> Guests; ///< of the last match
    Engine::Event<const std::string&> OnNews;   ///< of the match, as the first player sees it

    /// Every human of the record is played by a guest. Throws when the match can't be made.
    Engine::Task<ResultData> Play(StartData data, MatchRoad road);

private:
    void Invite(const StartData& data, MatchRoad road);

    const SettingsContainer& _settings;
    const MatchContent& _content;
    std::vector<std::unique_ptr<ITransportClientConnection>> _connections;
    std::vector<Engine::Task<bool>> _plays;
    std::optional<Commentary> _commentary;
};

} // namespace Quarvel
