// What the systems of capture points share.
#pragma once

#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/capture_point_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

class CapturePointBaseSystem : public QuarvelSystemBase {
protected:
    /// The match is decided; a short pause is left of it.
    bool IsBattleFinished() const;
    /// Heroes of two teams are on the point.
    static bool IsCapturePointContested(const CapturePointContestersData& contesters);
};

/// Says when a team has won.
class CapturePointFinishBaseSystem : public CapturePointBaseSystem {
protected:
    void FinishGame(Team winnerTeam);
};

} // namespace Quarvel::Gameplay::Core::Logic
