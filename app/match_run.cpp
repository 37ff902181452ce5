/*
 * Plays one match from its start record to its result in a coroutine, with the server and its
 * guests in one process. Session events reach Play through two signals. Once the match is made,
 * Invite gives the humans their connections and guests and starts them.
 */
#include "app/match_run.h"

namespace Quarvel {

using Engine::MainLoop;

Engine::Task<ResultData> MatchRun::Play(StartData data, MatchRoad road) {
    Engine::Signal<> created;
    Engine::Signal<ResultData> finished;
    // Subscribed before StartMatch, so that nothing raised during that call is missed. They last
    // as long as the coroutine does.
    std::vector<Engine::Subscription> subscriptions{
        Session.MatchCreated.Subscribe([=] { created.Complete(); }),
        Session.MatchFinished.Subscribe([=](const ResultData& result) { finished.Complete(result); }),
        Session.MatchFailed.Subscribe([=](const std::exception& reason) {
            // Only the base class is known here, and copying the exception as such would slice it;
            // so its text is carried over.
            finished.Fail(std::make_exception_ptr(std::runtime_error(reason.what())));
        })};

    const SharedMatchSettings& shared = *_settings.MatchShared;
    data.IsLocal = road != MatchRoad::udp;
    Session.StartMatch(data, shared.LocalPort, road == MatchRoad::local, shared.GetDefaultInitData(), false);
    // A match that fails before it is made completes only the second signal, so waiting for the
    // first alone would never end.
    co_await WhenAny(created, finished);
    if (!finished.Done()) {
        co_await MainLoop().NextFrame(); // the step in which the match was made comes to its end
        Invite(data, road);
    }
    // The result itself is fetched in the last line, after the guests have ended and the session
    // is cleared.
    co_await finished.End();
    for (Engine::Task<bool>& play : _plays)
        co_await play.Result().End();
    Engine::Signal<> cleared = Host.Facade.TerminateSession();
    co_await cleared;
    co_return co_await finished;
}

void MatchRun::Invite(const StartData& data, MatchRoad road) {
    // Tasks go before the guests they run on, and guests before the connections they refer to.
    _plays.clear();
    Guests.clear();
    _connections.clear();
    const SharedMatchSettings& shared = *_settings.MatchShared;
    for (const StartPlayerData& player : data.Players) {
        if (player.IsBot) continue;
        if (road == MatchRoad::local && !Guests.empty()) break;
        if (road == MatchRoad::udp)
            _connections.push_back(std::make_unique<NetTransportClientConnection>(shared));
        else
            _connections.push_back(std::make_unique<LocalTransportClientConnection>(Host.Hub));
        // The guest's reference stays good while the vector grows, since that moves only the
        // pointers.
        Guest::Road way{*_connections.back(), road == MatchRoad::local};
        Guests.push_back(
            std::make_unique<Guest>(_settings, _content, Host.Factory, way, data, player.PlayerMatchId));
    }
    if (!Guests.empty())
        _commentary.emplace(Guests[0]->Views(), [this](const std::string& line) { OnNews(line); });
    // A loop of its own, so that the commentary is attached before the first guest starts to play.
    for (auto& guest : Guests)
        _plays.push_back(guest->Play(shared.LocalAddress, shared.LocalPort));
}

} // namespace Quarvel
