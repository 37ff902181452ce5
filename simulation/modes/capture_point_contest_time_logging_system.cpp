#include "simulation/combat/match_log.h"
#include "simulation/modes/capture_point_base_system.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Logs whole seconds that heroes spend on active points, by what they do there.
class CapturePointContestTimeLoggingSystem : public CapturePointBaseSystem {
    void CleanupInternal() override { _times.clear(); }

    void OnUpdate() override {
        for (auto [entity, point, contesters] :
             Entities()
                 .Each<const CapturePointData, const CapturePointContestersData,
                       Without<CapturePointActivationDynamicData>>()) {
            bool isContested = IsCapturePointContested(contesters);
            for (auto& [team, hero] : contesters.Contesters) {
                if (team == point.OwnerTeam)
                    AddTime(MatchLogType::DefendPointTime, hero);
                else if (isContested)
                    AddTime(MatchLogType::ContestPointTime, hero);
                else
                    AddTime(MatchLogType::CapturePointTime, hero);
            }
        }
    }

    void AddTime(MatchLogType type, Entity hero) {
        auto [found, isNew] = _times[type].try_emplace(hero, 0.0f);
        if (isNew) return; // the step in which it begins doesn't count
        float& time = found->second;
        time += DeltaTime();
        if (time < 1) return;
        int seconds = static_cast<int>(time);
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        MatchLogInfoUtils::AddTimeOnPointRecord(Entities(), environment, hero, type, seconds);
        time -= static_cast<float>(seconds);
    }

    /// What is left of a second waits for the hero to come back.
    std::map<MatchLogType, std::unordered_map<Entity, float>> _times;
};
REGISTER_SYSTEM(CapturePointContestTimeLoggingSystem);

} // namespace Quarvel::Gameplay::Core::Logic
