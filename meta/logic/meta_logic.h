// One copy of the meta game: a player's state, its journal, and all the rules over it. The client has one,
// and so has whoever replays his commands or reads another player's document. By itself it is an empty
// account at time 0, which is all that a scene without the start-up needs.
#pragma once

#include "meta/engine/change_storage.h"
#include "meta/logic/meta_queries.h"
#include "meta/mechanics/mechanics.h"

namespace Quarvel::Meta {

class MetaLogic {
public:
    /// The rules, for one question.
    class Query {
    public:
        explicit Query(MetaLogic& logic);
        Query(const Query&) = delete;
        ~Query();
        Mechanics* operator->() const { return &_logic.Game; }

    private:
        MetaLogic& _logic;
        std::optional<Logger::Block> _block; // of the outermost, outside a command
    };

    MetaLogic(const Design::StaticData& staticData, ILogListener& listener, bool isServer = false);
    MetaLogic(const MetaLogic&) = delete;

    void Load(StateData& read);
    /// Starts the journal for a command at this time.
    void BeginCommand(std::int64_t time);
    /// Leaves no trace of the command that was begun.
    void UndoCommand();

    const ITimeProvider* Clock = nullptr; // for queries; without one the time stands
    LogicData Data;
    Logger Log;
    ChangeStorage Journal{Data, Log};
    StateData State;
    Mechanics Game;
    MetaQueries Queries{*this};

private:
    bool _isInQuery = false;
    VariableController _variablesBefore;
    std::size_t _eventsBefore = 0, _unclaimedBefore = 0;
};

} // namespace Quarvel::Meta
