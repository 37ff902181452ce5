// What makes the most valuable player of a match.
#pragma once

#include "foundation/contracts/match_result_log.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the level's entity. Records of other types don't count.
struct MVPSettings {
    struct LogCoefficient {
        MatchLogType LogType = MatchLogType::Damage;
        double Coefficient = 0; ///< by which the record's value is multiplied
        FIELDS(LogCoefficient, LogType, Coefficient);
    };
    FixedList<LogCoefficient, 31> LogCoefficients;
};

} // namespace Quarvel::Gameplay::Core::Logic
