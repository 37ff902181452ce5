#include "app/commands.h"
#include "app/guest.h"
#include "app/match_content.h"
#include "app/program.h"
#include "engine/scenes/scene.h"
#include "network/transport/net_transport_connection.h"

namespace Quarvel {

int JoinCommand(const std::vector<std::string>& words) {
    Arguments arguments(words, {"--player N", "--start FILE", "-logFile FILE"});
    std::string server = arguments.Positional.size() == 1 ? arguments.Positional[0] : "";
    std::size_t colon = server.rfind(':');
    if (colon == std::string::npos) throw std::invalid_argument("join whom? Say HOST:PORT");
    std::string address = server.substr(0, colon);
    int port = ToPort(ToNumber(server.substr(colon + 1)));
    StartLog(arguments.Text("-logFile"));
    SettingsContainer settings = LoadSettings();
    StartData data = ReadStartData(arguments.Text("--start"));
    data.IsLocal = false;

    MatchContent content = MatchContent::Load();
    Engine::Scenes::SetActive(Engine::Scenes::Load(content.Levels.GetLevel(data.LevelId)));
    SyncFactory factory(*settings.MatchShared);
    NetTransportClientConnection connection(*settings.MatchShared);
    Guest guest(settings, content, factory, {connection}, data, arguments.Number("--player").value_or(1));
    Engine::Subscription news = guest.OnNews.Subscribe(Say);
    bool isPlayed = RunUntilEnd(guest.Play(address, port));
    Say(isPlayed ? "\nThe match is over" : "\nThere is no connection to the match");
    Say(guest.Report());
    return isPlayed ? 0 : 1;
}

} // namespace Quarvel
