#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/modes/capture_point_base_system.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A point on a way lies in its middle while the teams are even, and moves toward the last end as the first
/// team leads.
class CapturePointMoveSystem : public CapturePointBaseSystem {
    void OnUpdate() override {
        for (auto [point, path, score] :
             Entities()
                 .Each<const MovableCapturePointData, const CapturePointScoreData, With<LocalTransform>>()) {
            int lead = score.Team1Score - score.Team2Score + CapturePointScoreData::MaxScore;
            float way = static_cast<float>(lead) / (2 * CapturePointScoreData::MaxScore) * path.Length;
            QuarTransformAspect(Entities(), point).SetWorldPosition(Along(path, way));
        }
    }

    /// The place this many metres from the first end.
    static glm::vec3 Along(const MovableCapturePointData& path, float way) {
        glm::vec3 position(0);
        for (std::size_t i = 0; i + 1 < path.Points.size(); i++) {
            float distance = path.Distances[i];
            if (way < distance)
                return path.Points[i] + way / distance * (path.Points[i + 1] - path.Points[i]);
            way -= distance;
            position = path.Points[i + 1];
        }
        return position;
    }
};
REGISTER_SYSTEM(CapturePointMoveSystem);

} // namespace Quarvel::Gameplay::Core::Logic
