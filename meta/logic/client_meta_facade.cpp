/*
 * Joins one player's state, the rules over it, the command queue and the storage for the client. A
 * command runs through the frame, which changes the state and hands the command to the queue;
 * events of the queue and the frame then lead to saving and to ApplyCommand. A document set in the
 * state storage goes the other way: it is loaded into the logic and announced by the same event.
 * Match results are put into the state before the command that applies them runs.
 */
#include "meta/logic/client_meta_facade.h"

#include <random>

#include <fmt/format.h>

#include "engine/core/log.h"
#include "meta/logic/meta_logic.h"
#include "meta/mechanics/match_analytics.h"

namespace Quarvel::Meta {

namespace {

std::unique_ptr<MetaLogic> LoadLogic(const Design::StaticData& staticData, ILogListener& log,
                                     StateDataStorage& storage) {
    // An empty storage gets a new account first, which the lines below then read back just like a
    // stored one.
    if (storage.RawState().empty()) {
        TurnBasedHandlerUtility::Error("Init Client logic. _state.RawState == null");
        storage.SetState(ClientMetaFacade::CreateDefaultData().Document);
    }
    auto logic = std::make_unique<MetaLogic>(staticData, log);
    logic->Load(*StateData::Parse(storage.RawState()));
    TurnBasedHandlerUtility::Info(fmt::format("Init Client logic. id: {0} state:\n {1}",
                                              logic->State.TechnicalState.Id, storage.RawState()));
    // This follows Load because the lookup needs the loaded state. With no pending result, the
    // state keeps what the document held.
    if (auto result = storage.PendingMatchResult(logic->State)) logic->State.LastMatchResult().Load(result);
    return logic;
}

} // namespace

// The order of the members matters: LoadLogic needs the static data and the state storage, and the
// queue needs the last command id of the loaded state.
ClientMetaFacade::ClientMetaFacade(Design::RootStatic& staticData, const MetaSettings& settings,
                                   IAuthStorage& storage, ILogListener& log, UtcClock clock)
    : _static(staticData), _stateStorage(settings, storage.LocalStorage()),
      _logic(LoadLogic(Static(), log, _stateStorage)),
      _queue(settings, storage, State().LastCommandId, std::move(clock)) {
    _logic->Clock = &_queue;
    // Subscribed after loading, so nothing that LoadLogic does to the storage reaches these
    // handlers. The list is the last member and so is destroyed first, before the objects that the
    // handlers use.
    _subscriptions = {_queue.OnCommandExecute.Subscribe([this] { _stateStorage.SaveState(State()); }),
                      _frame.OnApplyChanges.Subscribe([this] { ApplyCommand(); }),
                      _stateStorage.OnSetState.Subscribe([this](StateData& document) {
                          _logic->Load(document);
                          ApplyCommand();
                      })};
}

ClientMetaFacade::~ClientMetaFacade() = default;

const StateData& ClientMetaFacade::State() const {
    return _logic->State;
}

MetaQueries& ClientMetaFacade::Mechanics() const {
    return _logic->Queries;
}

void ClientMetaFacade::StartMatch(const StartData& data) const {
    Engine::Log::Guard(
        [&] { AnalyticHandler::Send(MatchStartEvent(Static(), data, State().TechnicalState.Id)); });
}

std::optional<MatchResult> ClientMetaFacade::ApplyLocalMatchResult(const ResultData& data) {
    auto& waiting = _logic->State.LastMatchResult();
    std::shared_ptr<ResultData> before = waiting.Get();
    const std::string& playerId = State().TechnicalState.Id;
    const auto* me = data.GetData(playerId);
    waiting.Load(std::make_shared<ResultData>(data));
    // A player who is missing from the result still gets the command, with an empty list of
    // heroes.
    auto outcome = _commands.ApplyLocalMatchResult(data.Won(playerId), data.LevelPresetId, data.ModifierType,
                                                   data.MVPId, me ? me->UsedHeroes : std::vector<int>());
    if (!outcome) waiting.Load(before); // or the next session would apply it, which the backend can't
    return outcome;
}

std::optional<MatchResult> ClientMetaFacade::ApplyNetworkMatchResult(const ResultData& data, bool isLobby) {
    // Unlike a local result, this one isn't taken back here if the command fails.
    SetMatchResult(data);
    TurnBasedHandlerUtility::Info("Apply match result");
    return _commands.ApplyNetworkMatchResult(isLobby);
}

void ClientMetaFacade::SetMatchResult(const ResultData& data) {
    TurnBasedHandlerUtility::Info("Set match result");
    _logic->State.LastMatchResult().Load(std::make_shared<ResultData>(data));
}

OtherState ClientMetaFacade::GetOtherState(std::string_view stateJson) {
    // Built at the first call and then reused. It gets no Clock, so queries on it don't move its
    // time.
    if (!_other) _other = std::make_unique<MetaLogic>(Static(), _otherLog, true);
    _other->Load(*StateData::Parse(stateJson));
    return {_other->State, _other->Queries};
}

ClientMetaFacade::DefaultData ClientMetaFacade::CreateDefaultData() {
    std::random_device random;
    std::string playerId = std::string(MetaSettings::LocalPlayerId) + "-xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx";
    // Skips the prefix, so that an x in it would survive. The 4 and the 8 stay fixed, as the
    // version and variant digits of a random UUID; the other 30 digits are drawn.
    for (char& digit : std::span(playerId).subspan(MetaSettings::LocalPlayerId.size()))
        if (digit == 'x') digit = "0123456789abcdef"[random() % 16];
    return {Meta::CreateDefaultData(playerId), playerId};
}

} // namespace Quarvel::Meta
