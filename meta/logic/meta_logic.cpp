/*
 * Keeps the state consistent around queries and commands. Both remember the variables and rely on
 * the journal to roll the state back: a query does so whenever it ends, a command only through
 * UndoCommand.
 */
#include "meta/logic/meta_logic.h"

namespace Quarvel::Meta {

MetaLogic::Query::Query(MetaLogic& logic) : _logic(logic) {
    // Inside a command or another query this one stays passive, with no block, and works on the
    // state as it stands. The outermost query cleans up for the nested ones.
    if (logic.Data.IsProgress || std::exchange(logic._isInQuery, true)) return;
    _block.emplace(logic.Log, LogActionType::Query, "");
    if (logic.Clock) logic.Data.CurrentTime = logic.Clock->TimeNow();
    logic.Game.Budget.Reset();
    logic._variablesBefore = logic.Game.Variable;
}

MetaLogic::Query::~Query() {
    if (!_block) return;
    _logic.Journal.BackState();
    _logic.Game.Variable = _logic._variablesBefore;
    _logic._isInQuery = false;
    if (_logic.Log.HasError()) _logic.Log.WriteLog();
}

MetaLogic::MetaLogic(const Design::StaticData& staticData, ILogListener& listener, bool isServer)
    : Data{.IsServer = isServer}, Log(listener), Game(staticData, State, Data, Log) {
    State.Attach(Journal);
}

void MetaLogic::Load(StateData& read) {
    Journal.ApplyChanges(); // what is still due belongs to the old document
    State.Load(read);
}

void MetaLogic::BeginCommand(std::int64_t time) {
    if (Data.IsProgress || _isInQuery)
        throw std::logic_error("A command can't begin inside a command or a query");
    Data.CurrentTime = time;
    Journal.PreCommand();
    Game.Budget.Reset();
    Game.CounterChanges.PopChanges();
    _variablesBefore = Game.Variable;
    _eventsBefore = Game.Analytic.Count();
    // Only the lengths are kept, so undoing relies on a command appending to these lists: with 2
    // rewards before and 5 after, the last 3 are cut off.
    _unclaimedBefore = Game.RoadRewards.Unclaimed.size();
}

void MetaLogic::UndoCommand() {
    Journal.BackState();
    Journal.Clear();
    Game.Variable = _variablesBefore;
    Game.Analytic.KeepFirst(_eventsBefore);
    Game.RoadRewards.Unclaimed.resize(_unclaimedBefore);
}

} // namespace Quarvel::Meta
