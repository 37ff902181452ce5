/*
 * Reports each record field whose values leave their range once, and adds a trace line for every
 * frame field written or read.
 */
#include "replication/core/datagram.h"

#include <fmt/format.h>

#include "engine/core/type_name.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

void MisfitLog::Report(const Misfit& misfit, const std::type_info& record, int field) {
    // The set is never emptied, so a later misfit in the same field stays silent, even with
    // another value.
    if (!_known.emplace(record, field).second) return;
    RealtimeHandlerUtility::Error(
        fmt::format("{0}, field {1}: {2} lies outside {3} to {4}, and travels as the nearer end",
                    Engine::TypeName(record), field, misfit.Value, misfit.Low, misfit.High));
}

void DatagramTrace::Add(const FrameField& field, int value, int offset) {
    fmt::format_to(std::back_inserter(_text), "Stream. {0}({1}) : {2}\n", field.Name, value, offset);
}

} // namespace Quarvel
