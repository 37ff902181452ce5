// A value that changes in steps as time goes by: as authored, and as it lies in a component.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct TimeBasedFloatValue {
    float Time = 0; ///< from when on it holds
    float Value = 0;
    FIELDS(TimeBasedFloatValue, Time, Value);
};
struct TimeBasedFloat {
    std::vector<TimeBasedFloatValue> Values;
    FIELDS(TimeBasedFloat, Values);
};

struct TimeBasedFloatData {
    FixedList<float, 7> Times; ///< ascending
    FixedList<float, 7> Values;

    TimeBasedFloatData() = default;
    explicit TimeBasedFloatData(const TimeBasedFloat& authored) {
        for (const TimeBasedFloatValue& step : authored.Values) {
            if (!Times.Add(step.Time)) break;
            Values.Add(step.Value);
        }
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
