/*
 * Keeps the document's text in memory and in the local storage in step, and remembers the id of
 * the last match whose result was applied, by which a stored result is returned or removed.
 */
#include "meta/state/state_data_storage.h"

#include "meta/engine/command_data.h"

namespace Quarvel::Meta {

// Both records are JSON strings that hold JSON.

StateDataStorage::StateDataStorage(const MetaSettings& settings, ILocalStorageProvider& storage)
    : _settings(settings), _storage(storage),
      _rawState(storage.LoadData<std::string>(settings.StatePrefix()).value_or("")) {}

void StateDataStorage::Store(std::string document) {
    _rawState = std::move(document);
    _storage.SaveData(_rawState, _settings.StatePrefix());
}

void StateDataStorage::SaveState(const StateData& state) {
    // An empty id doesn't clear the remembered one here, whereas SetState and PendingMatchResult
    // take over the state's id even when it is empty.
    if (const auto& applied = state.MatchState->LastAppliedMatchId.Get()) _appliedMatchId = applied;
    Store(state.ToJson());
}

void StateDataStorage::SetState(std::string document) {
    // Parsed before anything is assigned, as it may throw. Observers come last and find RawState
    // already replaced.
    auto state = StateData::Parse(document);
    _appliedMatchId = state->MatchState->LastAppliedMatchId.Get();
    Store(std::move(document));
    OnSetState(*state);
}

std::shared_ptr<ResultData> StateDataStorage::PendingMatchResult(const StateData& state) {
    _appliedMatchId = state.MatchState->LastAppliedMatchId.Get();
    std::string text = _storage.LoadData<std::string>(_settings.LastResultPrefix()).value_or("");
    if (text.empty()) return nullptr;
    auto result = std::make_shared<ResultData>(Engine::Json::Read<ResultData>(text));
    // A local match leaves no trace of the one before, but the command that has applied that still waits.
    auto queue = _storage.LoadData<std::vector<CommandData>>(_settings.CommandPrefix());
    if (!_appliedMatchId && queue &&
        std::ranges::count(*queue, "ApplyNetworkMatchResult", &CommandData::NameCommand))
        _appliedMatchId = result->MatchId;
    // With no applied id the comparison is false, so the result is returned and stays stored.
    if (!IsApplied(result->MatchId)) return result;
    _storage.Remove(_settings.LastResultPrefix());
    return nullptr;
}

} // namespace Quarvel::Meta
