/*
 * Counts new points in through two phases that share one Timer: the first system lets a delay run
 * out and zeroes the timer, the second fills Progress until ActivationTime is reached. It then
 * removes CapturePointActivationDynamicData, whose absence lets CapturePointSystem work on the
 * point. Until IsActivationStarted is set, neither phase advances.
 */
#include "simulation/modes/capture_point_base_system.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A new point waits for the first heroes, then becomes active bit by bit.
class CapturePointActivationDelaySystem : public CapturePointBaseSystem {
    void OnUpdate() override {
        for (auto [point, activation, output] :
             Entities()
                 .Each<CapturePointActivationDynamicData, CapturePointOutputData, With<CapturePointData>>()) {
            if (!activation.IsActivationStarted || !activation.IsActivationDelayActive) continue;
            output.IsPointActive = false;
            output.Progress = 0;
            activation.Timer += DeltaTime();
            if (activation.Timer < activation.ActivationDelayTime) continue;
            activation.Timer = 0;
            activation.IsActivationDelayActive = false;
        }
    }
};
REGISTER_SYSTEM(CapturePointActivationDelaySystem);

class CapturePointActivationSystem : public CapturePointBaseSystem {
    void OnUpdate() override {
        for (auto [entity, point, activation, output] :
             Entities()
                 .Each<const CapturePointData, CapturePointActivationDynamicData, CapturePointOutputData>()) {
            if (!activation.IsActivationStarted || activation.IsActivationDelayActive) continue;
            activation.Timer += DeltaTime();
            // With an ActivationTime of 0 the point is active at once and the division below is
            // skipped; with 4 seconds and a Timer of 1, Progress is 0.25.
            output.IsPointActive = !(activation.Timer < point.ActivationTime);
            output.Progress = output.IsPointActive ? 0 : activation.Timer / point.ActivationTime;
            if (output.IsPointActive) CreateCommandBuffer().Remove<CapturePointActivationDynamicData>(entity);
        }
    }
};
REGISTER_SYSTEM(CapturePointActivationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
