// The client's one entry to the meta game: the player's state to observe, the commands that change it, and
// the queue from which the sender takes them.
#pragma once

#include "design_data/runtime/root_static.h"
#include "foundation/contracts/start_data.h"
#include "meta/engine/command_data_storage.h"
#include "meta/engine/log_listener.h"
#include "meta/logic/commands.h"
#include "meta/logic/meta_queries.h"
#include "meta/state/state_data_storage.h"

namespace Quarvel::Meta {

/// Somebody else's account, to read.
struct OtherState {
    const StateData& State;
    const MetaQueries& Mechanics;
};

class ClientMetaFacade {
public:
    /// Loads the stored account and its unconfirmed commands, and throws if they are broken. All that it is
    /// given must outlive it. The first command must be StartSession.
    ClientMetaFacade(Design::RootStatic& staticData, const MetaSettings& settings, IAuthStorage& storage,
                     ILogListener& log, UtcClock clock = SystemUtcNow);
    ~ClientMetaFacade();
    /// From now on nothing is stored or announced.
    void Dispose() { _subscriptions.clear(); }

    /// After each command, when its changes are shown, and after the backend's document has replaced the
    /// state.
    Engine::Event<> ApplyCommand;
    ICommandSender* Sender = nullptr;

    const Design::StaticData& Static() const { return _static.Data(); }
    const StateData& State() const;
    MetaQueries& Mechanics() const;
    const Meta::Commands& Commands() const { return _commands; }
    const Meta::CommandsCheat& CommandsCheat() const { return _commandsCheat; }
    const Meta::CommandsTech& CommandsTech() const { return _commandsTech; }
    const ITimeProvider& Time() const { return _queue; }

    // For the sender, and for who finds matches.
    CommandDataStorage& CommandStorage() { return _queue; }
    StateDataStorage& StateStorage() { return _stateStorage; }
    CommandFrame& Processor() { return _frame; }

    /// Tells analytics.
    void StartMatch(const StartData& data) const;
    /// For a match that the backend hasn't seen.
    std::optional<MatchResult> ApplyLocalMatchResult(const ResultData& data);
    std::optional<MatchResult> ApplyNetworkMatchResult(const ResultData& data, bool isLobby);
    /// It waits in the state for the command that applies it.
    void SetMatchResult(const ResultData& data);

    /// Valid until the next call, which reuses it. Throws if the text is no document.
    OtherState GetOtherState(std::string_view stateJson);
    void RefreshStatic(std::string_view staticData) { _static.Init(staticData); }

    struct DefaultData {
        std::string Document, PlayerId;
    };
    /// A new account that no backend knows.
    static DefaultData CreateDefaultData();

private:
    Design::RootStatic& _static;
    StateDataStorage _stateStorage;
    std::unique_ptr<MetaLogic> _logic;
    CommandDataStorage _queue;
    CommandFrame _frame{*_logic, _queue};
    Meta::Commands _commands{_frame};
    Meta::CommandsCheat _commandsCheat{_frame};
    Meta::CommandsTech _commandsTech{_frame};
    ClientLogListener _otherLog{TurnBasedEngineType::Server, LogLogicType::Trace};
    std::unique_ptr<MetaLogic> _other;
    std::vector<Engine::Subscription> _subscriptions;
};

} // namespace Quarvel::Meta
