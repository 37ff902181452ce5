#include "replication/core/datagram.h"

#include <fmt/format.h>

namespace Quarvel {

void DatagramTrace::Add(const FrameField& field, int value, int offset) {
    fmt::format_to(std::back_inserter(_text), "Stream. {0}({1}) : {2}\n", field.Name, value, offset);
}

} // namespace Quarvel
