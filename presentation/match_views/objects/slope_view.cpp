#include "engine/math/rotation.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// On what is long and stands upright in the match: across a slope it is seen to lean, or one end would sink
/// in and the other hover. Where the ground bends below it, it stands on the higher part.
class LeansWithFloor final : public MatchView {
public:
    LeansWithFloor() {
        _place.On<"Position">([this](const glm::vec3&) { Stand(); });
        _place.On<"Rotation">([this](const glm::quat&) { Stand(); });
    }

private:
    void Init() override {
        _level = Facade().Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
    }

    void Stand() {
        const glm::vec3 foot = _place.Last<"Position">();
        const glm::quat rotation = _place.Last<"Rotation">();
        const glm::vec3 toEnd = 0.5f * Length * (rotation * Math::Right);
        const float left = HeightAt(foot, -toEnd), right = HeightAt(foot, toEnd);
        Object().SetPosition(foot + std::max(0.5f * (left + right), 0.0f) * Math::Up);
        Object().SetRotation(rotation *
                             Math::FromEuler({0, 0, glm::degrees(std::atan2(right - left, Length))}));
    }

    /// Of the floor there, above the foot, if it slopes all the way. Over an edge it hangs as it stands, and
    /// neither steps nor ledges lift it. Below a ledge, a slope may go on unseen.
    float HeightAt(const glm::vec3& foot, const glm::vec3& way) const {
        const float steepest = 0.5f * glm::length(way), step = 0.5f;
        const auto rise = [&](float share) {
            const glm::vec3 there = foot + share * way;
            return _level ? _level->FloorBelow({there.x, INFINITY, there.z}).value_or(foot.y) - foot.y : 0;
        };
        const float height = rise(1);
        return std::abs(height) < steepest && std::abs(height - 2 * rise(0.5f)) < step ? height : 0;
    }

    float Length = 1; // metres
    FIELDS(LeansWithFloor, Length);

    Ref<LevelDressing> _level;
    Watch<ITransformOutputComponent> _place{*this};
};
REGISTER_CONTENT(LeansWithFloor);

} // namespace Quarvel
