/*
 * Puts together the network, account and lobby parts of a client, with a match host that ends a
 * match whenever a test asks. LobbyClient::Start brings up the network, then the account, and
 * builds the Lobby last, on top of both. InstantHost keeps the data of the running match and makes
 * a result from it in which the team of the first player wins. The parts refer to one another, so
 * the destructors dispose of them in a set order.
 */
#include "tests/support/lobby_client.h"

#include "tests/support/http_server.h"

namespace Tests {

using namespace Quarvel;

Design::RootStatic& PackagedDesign() {
    // Read once per process and shared, so a change made through the reference is seen by every
    // later user.
    static Design::RootStatic design(Design::ReadPackagedDocument());
    return design;
}

InstantHost::InstantHost(const ServerMatchSettings& settings) : Session(settings) {
    Session.SetListener(*this);
}

InstantHost::~InstantHost() {
    TerminateSession();
}

void InstantHost::StartSession(StartData data, int) {
    // Stored before the session hears that the start is complete, so Finish can be called from
    // then on.
    Running = std::move(data);
    Session.InitComplete();
}

Engine::Signal<> InstantHost::TerminateSession() {
    Running.reset();
    return Session.Clear().Result();
}

ResultData InstantHost::Finish() {
    // A copy, because TerminateSession empties Running before the result is returned. It throws if
    // no match is running.
    StartData data = Running.value();
    const auto& design = PackagedDesign().Data().MatchStatic;
    ResultData result{
        .Type = BattleResultType::Complete,
        .WinnerTeam = data.Players[0].Team,
        .LevelPresetId = data.LevelPresetId,
        .LevelId = data.LevelId,
        .ModifierType = data.ModifierData.Type,
        .GameModeType =
            design.GameModeCollection.at(design.LevelConfigCollection.at(data.LevelPresetId).GameMode).Type,
        .MatchId = data.MatchId};
    for (const StartPlayerData& player : data.Players)
        result.PlayerResults.push_back(
            {.PlayerId = player.PlayerId, .Team = player.Team, .IsBot = player.IsBot});
    // The result has to be delivered before the session is cleared.
    Session.FinishMatch(result);
    TerminateSession();
    return result;
}

Lobby::Lobby(Device& device, AuthStorage& auth, TcpNetworkProvider& network, SocialService& social,
             InstantHost& host)
    : Facade(PackagedDesign(), *device.Settings.Meta, auth, Log), Sender(Facade, network, auth),
      Training(*device.Settings.Meta, *device.Settings.MatchShared, host.Session, Facade),
      Matches(network, Training, social.Squad()),
      Online(network, *device.Settings.MatchClient, Matches, Facade, auth),
      Local(network, Training, *device.Settings.MatchClient, Matches, Facade), Alerts(device.Storage) {
    // Sender takes the facade in its constructor, so the link back can be set only now, and it has
    // to be there before the first command.
    Facade.Sender = &Sender;
    Facade.Commands().StartSession();
    Matches.AddMatchmakingLogic(ConnectType::Server, Online);
    Matches.AddMatchmakingLogic(ConnectType::Local, Local);
    social.Init(Facade, Player, Alerts);
}

Lobby::~Lobby() {
    // Training goes after Matches and Local, which were given it, and the facade goes last, since
    // Sender, Online and others were built on it.
    Player.Dispose();
    Matches.Dispose();
    Local.Dispose();
    Online.Dispose();
    Training.Dispose();
    Sender.Dispose();
    Facade.Dispose();
}

LobbyClient::LobbyClient(Device& device, ITcpConnectionSystem& connection, InstantHost& host)
    : Own(device), Host(host), Auth(device.Storage, *device.Settings.Meta, Engine::SecretBox({})),
      Machine(&connection, Auth), Users(device.Storage, *device.Settings.Services),
      Social(Network, Users, Auth, *device.Settings.Services),
      Account(Network, Social, *this, [this] { Own.Storage = {}; }, {}) {}

LobbyClient::~LobbyClient() {
    Account.Dispose();
    Social.Dispose();
    // The lobby was given references to Auth, Network and Social, so it is destroyed here, while
    // those members still exist.
    Game.reset();
    Machine.Dispose();
}

void LobbyClient::Start(double frameLength) {
    // Makes a task blocking: runs frames until it is done, and throws if that takes over a minute
    // or the task gives an error.
    auto finish = [&](Engine::Task<MaybeError> step) {
        if (!HttpServer::RunUntil([&] { return step.Done(); }, frameLength))
            throw std::runtime_error("the start hangs");
        // Takes the result outside a coroutine, which is possible because the task is done by now.
        if (MaybeError error = step.Result().operator co_await().await_resume())
            throw std::runtime_error(error->Message);
    };
    finish(Network.Init());
    finish(Account.UpdateLocalState(Auth));
    // The count passes 5 at the seventh check, so six frames run.
    HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 5; }, frameLength); // it loads
    Game.emplace(Own, Auth, Network, Social, Host);
}

bool LobbyClient::IsInStep() const {
    // Needs Start to have finished, because Game is empty until then.
    return Network.CurrentState().Peek() == NetworkState::Authed && !Game->Sender.IsProcessSync().Peek();
}

} // namespace Tests
