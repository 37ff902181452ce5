/*
 * Keeps the feet of a runner from sliding. For each foot it compares where the run wants it with
 * where it came down, and keeps the difference as an offset that holds while the foot stands and
 * fades once it lifts. The offsets are put onto the finished pose, so this has to come after
 * whatever else moves the legs.
 */
#include "presentation/match_views/characters/foothold.h"

#include "engine/math/steering.h"

namespace Quarvel {

using namespace Engine;

void Foothold::Apply(const CharacterRuntimeInfo& body, const glm::vec3& floor, bool runs, float deltaTime) {
    constexpr float low = 0.15f, farthest = 0.25f; // metres: of an ankle, and of a foot from its run
    constexpr float passing = 0.6f;                // of his speed: a foot that goes faster is in the air
    constexpr float slow = 0.5f, leaving = 16;     // metres a second, and a rate
    if (deltaTime <= 0) return;
    const SceneObject& root = *body.BonesRoot;
    const glm::quat stand = root.Rotation(), back = glm::inverse(stand);
    const glm::vec3 place = root.Position(), moved = place - _place.value_or(place), slope = back * floor;
    // After a jump the old places would drag his legs back.
    if (!_place || glm::length(moved) > FarthestStep) _feet = {};
    _place = place;
    const glm::vec3 way(moved.x, 0, moved.z);
    const float far = glm::length(way);
    runs = runs && far > slow * deltaTime;

    StandingLegs legs(body);
    float off = 0;
    for (int i = 0; i < 2; i++) {
        Foot& foot = _feet[i];
        glm::vec3& ankle = legs.Feet[i].Place;
        const glm::vec3 wanted = place + stand * (root.LocalScale * ankle);
        const glm::vec3 step = wanted - std::exchange(foot.Wanted, wanted);
        // Height above the slope through his root, not above his own level. The floor's normal
        // must point upwards, as slope.y divides.
        const float height = ankle.y + (slope.x * ankle.x + slope.z * ankle.z) / slope.y;
        // If he moves 0.1 m, a foot that goes 0.04 m along stands, and one that goes 0.08 m is in
        // the air.
        const bool stood =
            std::exchange(foot.Stands, runs && height < low && glm::dot(step, way) < passing * far * far);
        if (foot.Stands) {
            // Starts from what is left of the last offset, so nothing jumps as the foot comes
            // down.
            if (!stood) foot.Place = wanted + foot.Off;
            foot.Off = foot.Place - wanted;
            foot.Off.y = 0;
            // A foot left 0.4 m behind is dragged along at 0.25 m.
            foot.Off *= std::min(farthest / std::max(glm::length(foot.Off), 1e-4f), 1.f);
            foot.Place = wanted + foot.Off;
        } else {
            foot.Off = Math::Approach(foot.Off, glm::vec3(0), leaving, deltaTime);
        }
        ankle += back * foot.Off / root.LocalScale;
        off += glm::length(foot.Off);
    }
    if (off > 0.002f) legs.Stand();
}

} // namespace Quarvel
