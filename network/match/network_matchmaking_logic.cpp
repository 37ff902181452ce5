/*
 * Carries a match from the search to its result, driven by backend events and by the answers to
 * its own requests. A search runs under _countdown; the creation event fills _startData and opens
 * the signal _waitCreateTask, which the ready event completes with the address that
 * WaitCreateMatch waits for. From then on _isMatch is set and the sender holds its commands, until
 * OnMatchDone lets them go again. Settle polls that same sender flag to learn that the result has
 * come, so whoever switches it also steers the waiting. CheckCurrentMatch puts a returning client
 * into the same states from one answer.
 */
#include "network/match/network_matchmaking_logic.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/auth_storage.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

using Engine::Task;
using namespace Protocol;

namespace {

constexpr auto Matchmaking = ClientLogType::MatchService;

// Logs the error as well as testing for it. The callers read Response only after this has returned
// false.
template<class TResponse>
bool HasFailed(const SendResult<TResponse>& result) {
    if (result.Error) ClientHandlerUtility::Error(*result.Error, Matchmaking);
    return result.Error.has_value();
}

} // namespace

NetworkMatchmakingLogic::NetworkMatchmakingLogic(TcpNetworkProvider& network,
                                                 const ClientMatchSettings& settings,
                                                 IMatchServiceListener& listener,
                                                 Meta::ClientMetaFacade& metaFacade, const AuthStorage& auth)
    : BaseMatchmakingLogic(settings, listener, metaFacade), _network(network), _auth(auth) {
    _disposables += network.AddEventHandler<MatchmakingStartedEvent>(
        [this](auto& event) { OnMatchmakingStarted(event.MaxTime); });
    _disposables +=
        network.AddEventHandler<MatchmakingCanceledEvent>([this](auto&) { OnMatchmakingCanceled(); });
    _disposables += network.AddEventHandler<MatchmakingFailedEvent>([this](auto& event) {
        EndWithError();
        Fail(ErrorReason::MatchmakingFailed, "OnMatchmakingFailed " + Engine::EnumText(event.Reason));
    });
    _disposables += network.AddEventHandler<PotentialMatchCreatedEvent>(
        [this](auto& event) { OnMatchmakingCreate(event); });
    _disposables +=
        network.AddEventHandler<MatchReadyEvent>([this](auto& event) { OnMatchmakingReady(event); });
    _disposables += network.AddEventHandler<MatchDoneEvent>([this](auto& event) { OnMatchDone(event); });
    _disposables += network.AddEventHandler<AuthenticateAccountResponse>([this](auto& response) {
        if (response.LastMatchResultJson) OnSignedIn(*response.LastMatchResultJson);
    });
    // Start waits for this task, so a new search doesn't overtake a result still due from the last
    // run.
    _settling = SettleLastRun();
}

void NetworkMatchmakingLogic::Dispose() {
    // The handlers go first, so that no event can begin a new countdown after the old one is
    // dropped.
    _disposables.Dispose();
    _countdown.Drop();
    _settling.Drop();
}

bool NetworkMatchmakingLogic::IsLocalMatchmaking() const {
    return _metaFacade.Mechanics().IsLocalMatchmaking();
}

std::optional<std::string> NetworkMatchmakingLogic::TryGetReason() {
    // Unknown stands for no failure. Reading puts it back, so after one MatchmakingFailed the
    // first call returns its name and the second nothing.
    if (_reason == ErrorReason::Unknown) return std::nullopt;
    return Engine::EnumText(std::exchange(_reason, ErrorReason::Unknown));
}

void NetworkMatchmakingLogic::Fail(ErrorReason reason, std::string text) {
    _reason = reason;
    ClientHandlerUtility::Error(std::move(text), reason, Matchmaking);
}

Task<bool> NetworkMatchmakingLogic::Start(Quarvel::MatchmakingType) {
    // Ends when the last match is settled, but also when the connection is lost: IsSettling is
    // false then, and the request goes out and may fail by itself.
    while (IsSettling())
        co_await Engine::MainLoop().NextFrame();
    StartMatchmakingRequest request;
    auto result = co_await _network.SendAsync(request);
    if (HasFailed(result)) co_return false;
    StartSearch(result.Response->MaxTime);
    co_return true;
}

Task<bool> NetworkMatchmakingLogic::Stop() {
    ClientHandlerUtility::Trace("Stop matchmaking", Matchmaking);
    StopMatchmakingRequest request;
    auto result = co_await _network.SendAsync(request);
    // When the backend refuses, the search goes on: its countdown and the shown state stay as they
    // are.
    if (HasFailed(result) || !result.Response->Success) co_return false;
    OnMatchmakingCanceled();
    co_return true;
}

void NetworkMatchmakingLogic::StartSearch(int maxTime) {
    // The client's own allowance comes on top of the backend's limit: with a setting of 10 and a
    // maxTime of 60, the search is given up here after 70 seconds.
    float timeout = _settings.MatchmakingTimeout + static_cast<float>(maxTime);
    ClientHandlerUtility::Trace(fmt::format("Start: timeout = {0}", timeout), Matchmaking);
    // Without this, the id of the previous match would stay, and OnMatchDone would take a late
    // result of that match for the result of the one now looked for.
    _startData = {};
    _playerId = 0;
    _countdown = CountDown(timeout);
    // Whoever still waits for the previous match is released without an address. The member is
    // emptied first, so that the new search starts with no pending creation.
    if (auto leftover = std::exchange(_waitCreateTask, {})) leftover->Complete();
}

Task<> NetworkMatchmakingLogic::CountDown(float seconds) {
    co_await Engine::MainLoop().After(seconds);
    ClientHandlerUtility::Error("Error matchmaking timeout", Matchmaking);
    EndWithError();
}

void NetworkMatchmakingLogic::EndWithError() {
    _countdown.Drop();
    // Once a creation is pending, its waiter is the one to learn of the end; before that, the
    // listener is. The copy keeps the signal usable although WaitCreateMatch resets the member
    // when it wakes.
    if (auto creation = _waitCreateTask)
        creation->Complete();
    else
        _listener.MatchmakingStopped();
}

// Serves the event and the answer to a check. Start calls StartSearch alone and leaves the shown
// state to its caller.
void NetworkMatchmakingLogic::OnMatchmakingStarted(int maxTime) {
    ClientHandlerUtility::Trace("CheckCurrentMatch.Searching", Matchmaking);
    StartSearch(maxTime);
    _listener.SetMatchmakingState(_settings.StartMatchTime, MatchmakingState::Searching, this);
}

void NetworkMatchmakingLogic::OnMatchmakingCanceled() {
    _countdown.Drop();
    _listener.SetMatchmakingState(0, MatchmakingState::Idle, this);
    if (auto creation = _waitCreateTask) creation->Complete();
}

bool NetworkMatchmakingLogic::ReadStartData(const std::string& json) {
    // What throws inside, be it the parsing or CheckIsPlayable, comes out as false.
    bool canPlay = Engine::Log::Guard([&] {
        _startData = Engine::Json::Read<Quarvel::StartData>(json);
        _playerId = _startData.FindPlayerMatchId(_metaFacade.State().TechnicalState.Id);
        // WaitForceExitMatch takes a null here as the sign that this match's own result hasn't
        // been handled yet, so that of an earlier match mustn't remain.
        _lastMatchResult.reset();
        CheckIsPlayable();
    });
    if (!canPlay) {
        EndWithError();
        Fail(ErrorReason::MatchmakingFailed, "This client can't play the match: " + json);
    }
    return canPlay;
}

/// Throws for what the design lacks: the backend's may be newer.
void NetworkMatchmakingLogic::CheckIsPlayable() const {
    // The lookups with at() throw for an unknown key by themselves. The modifier and the player's
    // id are found by other means and need their own throw; an id of 0 means that the player has
    // no place in the match.
    const Design::StaticData& design = _metaFacade.Static();
    const Design::MatchStatic& match = design.MatchStatic;
    match.LevelCollection.at(_startData.LevelId);
    match.GameModeCollection.at(match.LevelConfigCollection.at(_startData.LevelPresetId).GameMode);
    if (!match.FindModifier(_startData.ModifierType())) throw std::out_of_range("an unknown modifier");
    for (const StartPlayerData& player : _startData.Players)
        for (const StartHeroData& hero : player.Heroes)
            design.HeroesStatic.HeroCollection.at(hero.Id);
    if (_playerId == 0) throw std::out_of_range("the player isn't in it");
}

Engine::Signal<MatchAddress> NetworkMatchmakingLogic::PendingCreation() {
    // A signal that is done has served its match and is replaced. The returned copy shares its
    // completion with the member: OnMatchmakingReady completes the copy, and WaitCreateMatch wakes
    // on the other.
    if (!_waitCreateTask || _waitCreateTask->Done()) _waitCreateTask.emplace();
    return *_waitCreateTask;
}

void NetworkMatchmakingLogic::OnMatchmakingCreate(const PotentialMatchCreated& match) {
    if (!ReadStartData(match.StartDataJson)) return;
    // Takes the place of the search's countdown: from here the time runs for the server's
    // creation, until the ready event drops it.
    _countdown = CountDown(_settings.ProgressTimeout);
    ClientHandlerUtility::Trace(fmt::format("OnPotentialMatchCreatedEvent: data = [{0}] playerMatchId = {1}]",
                                            match.StartDataJson, _playerId),
                                Matchmaking);
    // Must come before MatchFound. A listener that calls WaitCreateMatch at once would otherwise
    // find no signal and get a failure.
    PendingCreation();
    _listener.MatchFound(_settings.StartMatchTime, *this);
    _metaFacade.StartMatch(_startData);
}

void NetworkMatchmakingLogic::OnMatchmakingReady(const MatchReady& match) {
    // The start data is parsed here for the trace alone; _startData keeps what the creation has
    // brought.
    std::vector<std::string> playerIds;
    for (const StartPlayerData& player : Engine::Json::Read<Quarvel::StartData>(match.StartDataJson).Players)
        playerIds.push_back(player.PlayerId);
    ClientHandlerUtility::Trace(fmt::format("OnMatchmakingReady: {0} : {1} : {2} : {3}", match.Port,
                                            match.IpAddress, match.PlayerSessionId,
                                            fmt::join(playerIds, ",")),
                                Matchmaking);
    _countdown.Drop();
    // If nobody waits yet, the completed signal stays in the member, and a later WaitCreateMatch
    // gets the address without a pause.
    PendingCreation().Complete(MatchAddress{match.IpAddress, match.Port, true});
}

void NetworkMatchmakingLogic::OnMatchDone(const MatchDoneEvent& event) {
    ClientHandlerUtility::Info("OnMatchDone (" + event.MatchResultJson + ")", Matchmaking);
    auto result = Engine::Json::Read<ResultData>(event.MatchResultJson);
    const bool isSearching = _countdown || _waitCreateTask;
    // A foreign id matters only while another match is looked for or played. With match B running,
    // the result of A goes to OnEarlierMatchDone; with nothing going on, A is handled below like
    // the latest one.
    if (result.MatchId != _startData.MatchId && (isSearching || _isMatch)) return OnEarlierMatchDone(result);
    _metaFacade.Sender->SetAutoSendCommands(true);
    if (_isMatch)
        _knownResult = result;
    else if (IsApplied(result.MatchId))
        return; // before the game was started again
    else
        _metaFacade.ApplyNetworkMatchResult(result, true);
    _listener.MatchFinished(_lastMatchResult);
}

/// His squad has gone on without waiting for it.
void NetworkMatchmakingLogic::OnEarlierMatchDone(const ResultData& result) {
    if (IsApplied(_startData.MatchId)) return; // the queue can't be sent without the newer result either
    if (!IsApplied(result.MatchId)) _metaFacade.ApplyNetworkMatchResult(result, true);
    // WaitCreateMatch drops _settling, so during play the task is empty and this is true. While
    // the match is being settled it is false, and the commands aren't held back again below.
    const bool isPlaying = _isMatch && (!_settling || _settling.Done());
    _metaFacade.Sender->SetAutoSendCommands(true); // all that has waited leaves at once
    _metaFacade.Sender->SetAutoSendCommands(!isPlaying);
}

/// The connection was away when the backend had the result, so it comes with the answer to signing in. That
/// goes on until the backend knows that it was applied.
void NetworkMatchmakingLogic::OnSignedIn(const std::string& resultJson) {
    // A result that is already kept for the current match is passed over, so the listener isn't
    // told of it twice.
    if (!_knownResult || _knownResult->MatchId != Engine::Json::Read<ResultData>(resultJson).MatchId)
        OnMatchDone({resultJson});
}

bool NetworkMatchmakingLogic::IsApplied(const std::string& matchId) const {
    return _metaFacade.StateStorage().IsApplied(matchId);
}

Task<MatchAddress> NetworkMatchmakingLogic::WaitCreateMatch() {
    if (!_waitCreateTask) {
        Fail(ErrorReason::MatchConnectionFailed, "waitCreateTask == null");
        co_return MatchAddress();
    }
    if (IsApplied(_startData.MatchId)) co_return MatchAddress(); // over since he asked to rejoin it
    // A copy, because the member may be replaced or emptied during the wait.
    Engine::Signal<MatchAddress> creation = *_waitCreateTask;
    // A match that a check has found has none yet.
    if (!creation.Done() && !_countdown) _countdown = CountDown(_settings.ProgressTimeout);
    MatchAddress address = co_await creation;
    _waitCreateTask.reset();
    // An old Settle that runs out of time would call ClearMatch and open the sender in the middle
    // of the new match.
    _settling.Drop();
    // This and the held commands apply even if no address has come. ClearMatch is what takes both
    // back.
    _isMatch = true;
    _knownResult.reset();
    _metaFacade.Sender->SetAutoSendCommands(false);
    if (!address.Success) Fail(ErrorReason::MatchmakingTimedout, "No create match");
    co_return address;
}

// Without a _knownResult the listener isn't told from here; OnMatchDone does that when the
// backend's result arrives.
std::shared_ptr<ResultContainer> NetworkMatchmakingLogic::GetResultContainer(const ResultData& data) {
    auto container = Contain(data, _metaFacade.ApplyNetworkMatchResult(data, false));
    // The backend was faster than the match's own result, so the lobby has been told of no rewards yet.
    if (_knownResult) _listener.MatchFinished(_lastMatchResult);
    return container;
}

Task<bool> NetworkMatchmakingLogic::WaitFinishMatch() {
    if (!_isMatch) co_return true;
    _settling = Settle();
    // Two ways lead out: the match is settled, or the connection is gone. In the second case
    // _settling goes on in the background while this returns false.
    while (IsSettling())
        co_await Engine::MainLoop().NextFrame();
    if (_settling.Done()) co_return co_await _settling;
    _listener.MatchFinished(_lastMatchResult); // there is nothing to rejoin
    co_return false;
}

/// The commands stay here until the backend has the result: without it, it would refuse the one that applies
/// it. False when it hasn't come.
Task<bool> NetworkMatchmakingLogic::Settle() {
    const Meta::ICommandSender& sender = *_metaFacade.Sender;
    for (double waited = 0; !sender.AutoSendCommands() && waited <= _settings.TryCheckDoneTime;) {
        co_await Engine::MainLoop().NextFrame();
        // Only an unbroken time signed in counts. After 3 seconds of waiting, a lost connection
        // puts the count back to 0, and the whole TryCheckDoneTime runs again after the next
        // sign-in.
        waited = IsSignedIn() ? waited + Engine::MainLoop().Clock.DeltaTime : 0;
    }
    // Has to be read before ClearMatch, which sets the same flag to true and would make each wait
    // look like a success.
    const bool hasCome = sender.AutoSendCommands();
    if (!hasCome) Fail(ErrorReason::SynchronizationFailed, "No match done");
    ClearMatch();
    co_return hasCome;
}

/// The game was closed before the backend had the result, or before it was known to have it.
Task<bool> NetworkMatchmakingLogic::SettleLastRun() {
    // The constructor starts this, when the facade may not have its sender yet.
    co_await Engine::MainLoop().NextFrame();
    // Not the stored queue says so: the result may have come since the sender was made, and has been held
    // back.
    if (_metaFacade.Sender->AutoSendCommands()) co_return true;
    while (!IsSignedIn())
        co_await Engine::MainLoop().NextFrame();
    // If the stored queue waits for a result, the flag goes to false and Settle waits for it;
    // otherwise it is true and Settle ends at once.
    _metaFacade.Sender->SetAutoSendCommands(!_auth.QueueAwaitsMatchResult());
    Task<bool> settling = Settle();
    co_return co_await settling;
}

/// Nobody need wait for a backend that is away.
bool NetworkMatchmakingLogic::IsSettling() const {
    return _settling && !_settling.Done() && IsSignedIn();
}

bool NetworkMatchmakingLogic::IsSignedIn() const {
    return _network.CurrentState().Peek() == NetworkState::Authed;
}

void NetworkMatchmakingLogic::ClearMatch() {
    _isMatch = false;
    _knownResult.reset();
    _metaFacade.Sender->SetAutoSendCommands(true);
}

Task<bool> NetworkMatchmakingLogic::WaitForceExitMatch() {
    if (_knownResult && !_lastMatchResult) co_return co_await WaitErrorMatch(); // or its result is lost
    // Comes before the check because AskForMatch reads the start data of a ready match only while
    // _isMatch is false. True is returned whatever the check finds.
    ClearMatch();
    co_await CheckCurrentMatch();
    co_return true;
}

Task<bool> NetworkMatchmakingLogic::WaitErrorMatch() {
    if (_knownResult) {
        _metaFacade.ApplyNetworkMatchResult(*_knownResult, true);
        ClearMatch();
        co_return true;
    }
    ClearMatch();
    // A copy, because AskForMatch may clear _startData for a search or fill it with another match.
    const std::string matchId = _startData.MatchId;
    std::optional<bool> isRunning; // unknown while the backend is away, too
    if (IsSignedIn()) isRunning = co_await AskForMatch();
    // An empty optional also differs from false. So no answer and a running match both report a
    // lost connection, and only a clear no from the backend leads on to the question of the
    // result.
    if (isRunning != false)
        Fail(ErrorReason::MatchConnectionFailed, "Max try reconnected");
    else if (!IsApplied(matchId)) // else its result has come meanwhile
        Fail(ErrorReason::ApplicationUnpaused, "No match results for pause"); // tells that it doesn't count
    co_return true;
}

Task<bool> NetworkMatchmakingLogic::CheckCurrentMatch() {
    std::optional<bool> isRunning = co_await AskForMatch();
    co_return isRunning.value_or(false);
}

void NetworkMatchmakingLogic::ShowNoMatch() {
    // A waiter is released without an address, after the listener has been told, so the lobby is
    // Idle before the waiter goes on.
    _countdown.Drop();
    _listener.SetMatchmakingState(_settings.StartMatchTime, MatchmakingState::Idle, nullptr);
    if (auto creation = _waitCreateTask) creation->Complete();
}

// Empty means that the request failed. False also covers a match that the backend has but that
// can't be played here or is already applied.
Task<std::optional<bool>> NetworkMatchmakingLogic::AskForMatch() {
    CheckMatchmakingRequest request;
    auto result = co_await _network.SendAsync(request);
    if (HasFailed(result)) co_return std::nullopt;
    const CheckMatchmakingResponse& response = *result.Response;
    switch (response.State) {
    case JsonState::None:
        ShowNoMatch();
        co_return false;
    case JsonState::MatchmakingStarted:
        OnMatchmakingStarted(response.MaxMatchmakingTime);
        co_return true;
    case JsonState::PotentialMatchCreated: {
        const std::string& json = response.PotentialMatchCreated.value().StartDataJson;
        if (!ReadStartData(json)) co_return false;
        _metaFacade.StartMatch(_startData);
        ClientHandlerUtility::Trace(
            fmt::format("CheckCurrentMatch.PotentialMatchCreated : data = [{0}] playerMatchId = {1}]", json,
                        _playerId),
            Matchmaking);
        // No countdown starts here; the time runs once somebody calls WaitCreateMatch.
        PendingCreation();
        break;
    }
    case JsonState::MatchReady: {
        const MatchReady& match = response.MatchReady.value();
        ClientHandlerUtility::Trace(fmt::format("CheckCurrentMatch.MatchReady : data = {0} : {1} : {2}",
                                                match.Port, match.IpAddress, match.PlayerSessionId),
                                    Matchmaking);
        // Else it is the match that is being played.
        if (!_isMatch && !ReadStartData(match.StartDataJson)) co_return false;
        if (IsApplied(_startData.MatchId)) { // its server stays for a while
            ShowNoMatch();
            co_return false;
        }
        _countdown.Drop();
        PendingCreation().Complete(MatchAddress{match.IpAddress, match.Port, true});
        break;
    }
    default:
        throw std::out_of_range("Unknown matchmaking state " + Engine::EnumText(response.State));
    }
    // Reached by the two states with a match; the others have returned or thrown.
    _listener.SetMatchmakingState(_settings.StartMatchTime, MatchmakingState::Active, this);
    co_return true;
}

} // namespace Quarvel
