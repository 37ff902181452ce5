/*
 * Tells the mode by the score singleton that the level holds. The gems are asked for last, so a
 * level with both a capture point and gems counts as CapturePoint.
 */
#include "simulation/modes/game_mode.h"

#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic {

GameModeType FindGameMode(EntityManager& entities) {
    if (entities.SingletonEntity<FlashPointScoreData>()) return GameModeType::FlashPoint;
    if (entities.SingletonEntity<CapturePointScoreData>()) return GameModeType::CapturePoint;
    if (entities.SingletonEntity<GemGrabModeDynamicData>()) return GameModeType::GemGrab;
    return GameModeType::None;
}

} // namespace Quarvel::Gameplay::Core::Logic
