// Whoever knows something that analytics events tell about the player or the client offers it as a tracker.
#pragma once

#include <functional>
#include <map>

#include "foundation/analytics/analytic_event.h"

namespace Quarvel {

class IAnalyticTracker {
public:
    using Values = std::map<AnalyticStaticParam, std::function<AnalyticObject()>>;

    virtual ~IAnalyticTracker() = default;
    /// The getters are called for each event, until the tracker is unregistered.
    virtual Values TrackValues() = 0;
};

} // namespace Quarvel
