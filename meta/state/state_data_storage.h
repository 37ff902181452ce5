// The account document in the local storage, and the match result that may wait beside it.
#pragma once

#include "engine/core/event.h"
#include "foundation/settings/meta_settings.h"
#include "foundation/storage/local_storage_provider.h"
#include "meta/state/state_data.h"

namespace Quarvel::Meta {

class StateDataStorage {
public:
    StateDataStorage(const MetaSettings& settings, ILocalStorageProvider& storage);

    /// With a document from outside, which has replaced the stored one.
    Engine::Event<StateData&> OnSetState;

    /// Empty when there is none.
    const std::string& RawState() const { return _rawState; }
    void SaveState(const StateData& state);
    /// For the backend's document. If it is none, this throws and nothing changes.
    void SetState(std::string document);

    /// The stored result of the last match, unless the state has had it already: then it is removed.
    std::shared_ptr<ResultData> PendingMatchResult(const StateData& state);
    /// Whether the last match's result is that one's. The state forgets it with a local match, but the
    /// backend offers it until the command that has applied it arrives.
    bool IsApplied(const std::string& matchId) const { return matchId == _appliedMatchId; }

private:
    void Store(std::string document);

    const MetaSettings& _settings;
    ILocalStorageProvider& _storage;
    std::string _rawState;
    std::optional<std::string> _appliedMatchId;
};

} // namespace Quarvel::Meta
