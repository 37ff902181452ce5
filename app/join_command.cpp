/*
 * Plays on a server as one player of the start record and tells the match as text. The address and
 * the player are checked before the level is loaded and the connection opened. Then Guest does the
 * playing, Commentary speaks from its views, and the main loop runs until the guest is done. A
 * result gives exit code 0 and a lost connection 1, while a guest that never got in ends in an
 * exception with the reason.
 */
#include "app/commands.h"
#include "app/commentary.h"
#include "app/guest.h"
#include "app/match_content.h"
#include "app/program.h"
#include "engine/scenes/scene.h"
#include "network/transport/net_transport_connection.h"
#include "network/transport/udp_host.h"

namespace Quarvel {

namespace {

std::string WhyNot(DisconnectReason reason) {
    switch (reason) {
    case DisconnectReason::Rejected:
        return "the server turns us away: it is full, or its ConnectionKey is another one";
    case DisconnectReason::ClosedByPeer:
        return "the server closes the connection: it doesn't know this player, or its match is over";
    case DisconnectReason::HostUnreachable:
        return "nobody serves a match there";
    default:
        return "the server doesn't answer";
    }
}

} // namespace

int JoinCommand(const std::vector<std::string>& words) {
    Arguments arguments(words, {"--player N", "--start FILE", "-logFile FILE"});
    // No server or several become a text without a colon, and so meet the same refusal as a bad
    // one.
    std::string server = arguments.Positional.size() == 1 ? arguments.Positional[0] : "";
    // The last colon parts off the port, so an address may have colons of its own: "::1:8080"
    // gives "::1" and 8080.
    std::size_t colon = server.rfind(':');
    if (colon == std::string::npos) throw std::invalid_argument("join whom? Say HOST:PORT");
    std::string address = server.substr(0, colon);
    int port = ToPort(ToNumber(server.substr(colon + 1)));
    int playerId = arguments.Number("--player").value_or(1);
    StartLog(arguments.Text("-logFile"));
    SettingsContainer settings = LoadSettings();
    StartData data = ReadStartData(arguments.Text("--start"));
    data.IsLocal = false;
    // Points into data, whose name is still read below; so the guest gets a copy of data, and not
    // the record itself.
    auto player = std::ranges::find(data.Players, playerId, &StartPlayerData::PlayerMatchId);
    if (player == data.Players.end())
        throw std::invalid_argument(fmt::format("the start record has no player {0}", playerId));

    MatchContent content = MatchContent::Load();
    Engine::Scenes::SetActive(Engine::Scenes::Load(content.Levels.GetLevel(data.LevelId)));
    // Guest keeps references to the factory and the connection, and Commentary to the guest's
    // views. Each is declared after what it uses, and so goes first.
    SyncFactory factory(*settings.MatchShared);
    NetTransportClientConnection connection(*settings.MatchShared);
    Guest guest(settings, content, factory, {connection}, data, playerId);
    Commentary commentary(guest.Views(), Say);
    Say(fmt::format("Joining {0} as {1}", server, player->Name));
    TellStart(data);
    bool isPlayed = RunUntilEnd(guest.Play(address, port));
    // Never let in is told apart from lost later, when there is still a report to give.
    if (!guest.HasPlayed()) throw std::runtime_error("can't join: " + WhyNot(connection.Reason()));
    if (isPlayed)
        TellResult(*guest.Result);
    else
        Say("\nThe connection to the match is lost");
    Say("\n" + guest.Report());
    return isPlayed ? 0 : 1;
}

} // namespace Quarvel
