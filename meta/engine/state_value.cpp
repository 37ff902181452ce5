/*
 * Keeps a slice's absent flag beside its record and passes placing, loading and twinning on to the
 * record's fields.
 */
#include "meta/engine/state_value.h"

namespace Quarvel::Meta {

bool StateSliceBase::IsAbsent() const {
    // What a command has put into a slice before its migration must not be lost.
    return _isAbsent && Engine::Json::Write(_type, _record, Engine::Json::Defaults::LeaveOut) == "{}";
}

// The flag falls before the journal hears of it, and the way back raises it again. That action
// holds a bare this, so the slice must outlive it.
bool StateSliceBase::TryMigrate() {
    if (!IsAbsent()) return false;
    _isAbsent = false;
    _place.RecordEmpty("{}", [this] { _isAbsent = true; });
    return true;
}

void StateSliceBase::InitState(Place place) {
    _place = std::move(place);
    StateRecords::InitState(_type.Record(), _record, _place);
}

void StateSliceBase::Load(StateMember& read) {
    auto& slice = static_cast<StateSliceBase&>(read);
    _isAbsent = slice._isAbsent;
    StateRecords::Load(_type.Record(), _record, slice._record);
}

void StateSliceBase::SetEmulate(StateMember& twin) {
    StateRecords::SetEmulate(_type.Record(), _record, static_cast<StateSliceBase&>(twin)._record);
}

} // namespace Quarvel::Meta
