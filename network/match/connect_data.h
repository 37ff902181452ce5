// With what a client says who it is.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

/// The payload of a Connect packet, as JSON.
struct ConnectData {
    int PlayerMatchId = 0;
    FIELDS(ConnectData, PlayerMatchId);
};

} // namespace Quarvel
