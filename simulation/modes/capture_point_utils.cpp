/*
 * Searches the contesters for another team and looks up step curves by time.
 */
#include "simulation/modes/capture_point_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

bool CapturePointUtils::IsEnemyTeamOnCapturePoint(const CapturePointContestersData& contesters,
                                                  Team ownerTeam) {
    auto& list = contesters.Contesters;
    return std::any_of(list.begin(), list.end(),
                       [&](const ContesterInfo& contester) { return contester.Team != ownerTeam; });
}

std::optional<float> CapturePointUtils::GetValue(const TimeBasedFloatData& curve, float time) {
    // Searching from the back finds the last time already reached, provided Times ascend: with
    // times 0 and 10, time 12 gives the second value.
    for (std::size_t i = curve.Values.size(); i-- > 0;) {
        if (curve.Times[i] <= time) return curve.Values[i];
    }
    return std::nullopt;
}

} // namespace Quarvel::Gameplay::Core::Logic
