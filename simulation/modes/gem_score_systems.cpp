#include "simulation/basics/teams.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/capture_point_utils.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The score of a team is what its heroes carry, up to the moment that decides the match: who falls after it
/// takes nothing from the winners.
class GemGrabScoreUpdateSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* mode = Entities().FindSingleton<GemGrabModeDynamicData>();
        if (!mode || Entities().SingletonEntity<FinishBattleData>()) return;
        mode->Team1Score = mode->Team2Score = 0;
        for (auto [hero, team, gems] : Entities().Each<const TeamData, const Buffer<CharacterGem>>()) {
            if (team.Team == Team::Team1) mode->Team1Score += static_cast<int>(gems.size());
            if (team.Team == Team::Team2) mode->Team2Score += static_cast<int>(gems.size());
        }
    }
};
REGISTER_SYSTEM(GemGrabScoreUpdateSystem);

/// The team with enough gems, and more than the other, wins when its countdown has run out.
class GemGrabWinTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        auto* mode = Entities().FindSingleton<GemGrabModeDynamicData>();
        if (!rules || !mode) return;
        Team dominating = FindDominating(*mode, rules->MinGemsToTimer);
        if (dominating != Team::Unknown) mode->WasFirstTimer = true;
        if (mode->WasFirstTimer) mode->TimeFromFirstTimer += DeltaTime();
        if (dominating == Team::Unknown || dominating != mode->LastDominatingTeam) {
            mode->ElapsedTimeToWin =
                CapturePointUtils::GetValue(rules->TimeToWinBurnout, mode->TimeFromFirstTimer).value_or(0);
        } else {
            mode->ElapsedTimeToWin -= DeltaTime();
        }
        mode->LastDominatingTeam = dominating;
        if (dominating != Team::Unknown && mode->ElapsedTimeToWin <= 0) FinishGame(dominating);
    }

    static Team FindDominating(const GemGrabModeDynamicData& mode, int minGems) {
        int team1 = mode.Team1Score, team2 = mode.Team2Score;
        if (team1 == team2 || std::max(team1, team2) < minGems) return Team::Unknown;
        return team1 > team2 ? Team::Team1 : Team::Team2;
    }
};
REGISTER_SYSTEM(GemGrabWinTimerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
