/*
 * Moves the capture point's rules from a separate entity onto the level object named by
 * LinkObjectId, then starts its activation when the game starts. Initialization has to come first,
 * because OnGameStart looks for points that already carry CapturePointData.
 */
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/game_start_system_base.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The rules of the capture point go to the object of the level that is the point. It opens with the first
/// spawn.
class GameStartCapturePointSystem : public GameStartSystemBase {
    void InitializeInternal() override {
        Entity rules = Entities().SingletonEntity<CapturePointData>();
        if (!rules) return;
        int link = Entities().Get<CapturePointData>(rules).LinkObjectId;
        if (Entity point = SceneObjectUtils::GetLinkEntity(Entities(), link)) {
            Copy<CapturePointData, CapturePointContestersData, CapturePointScoreData, CapturePointOutputData,
                 CapturePointOvertimeData, CapturePointActivationDynamicData>(rules, point);
        }
        // The rules entity goes even if no object was found, and its rules are then lost. The copy
        // must come before this.
        Entities().Destroy(rules);
    }

    template<class... Ts>
    void Copy(Entity from, Entity to) {
        (Entities().Add(to, Entities().Get<Ts>(from)), ...);
    }

    void OnGameStart() override {
        auto* spawn = Entities().Find<RespawnData>(EnvironmentUtils::GetEnvironmentEntity(Entities()));
        if (!spawn) return;
        for (auto [point, activation] :
             Entities().Each<CapturePointActivationDynamicData, With<CapturePointData>>()) {
            activation.IsActivationStarted = true;
            activation.ActivationDelayTime = spawn->Time;
            // A respawn time of 10 makes the point wait; with 0 the activation is started but no
            // delay is active.
            activation.IsActivationDelayActive = spawn->Time > 0;
        }
    }
};
REGISTER_SYSTEM(GameStartCapturePointSystem);

} // namespace Quarvel::Gameplay::Core::Logic
