// Notes the steps that the end of a match reports, for as long as it lives.
#pragma once

#include <algorithm>

#include "foundation/analytics/analytic_event.h"

namespace Tests {

class EndSteps final : Quarvel::IAnalyticSystem {
public:
    std::vector<std::string> Names;
    bool AreDone() const { return std::ranges::count(Names, "Wait"); }

private:
    void SendEvent(const Quarvel::AnalyticEvent& event) override {
        if (event.Type == Quarvel::AnalyticEventType::MatchEndStep)
            Names.push_back(*event.Lists->ParamsObject.at(0).second.As<std::string>());
    }

    Engine::Subscription _hearing = Quarvel::AnalyticHandler::SetAnalyticSystem(*this);
};

} // namespace Tests
