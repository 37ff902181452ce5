#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

/// On what may be thrown about. The floor below it is the darker the nearer it is.
class ContactShadeView final : public MatchView {
    void Init() override {
        _level = Facade().Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
        _look = Object().FindInTree<MeshRenderer>(Inactive::Include);
        if (!_level || !_look) return;
        Join(UpdateGroup::LateOtherLogic, [this] { Update(); });
    }

    void Update() {
        if (!_look->IsRunning() || !_look->Model) return;
        const Bounds& body = _look->Model->Bones().front().Bounds; // turned with it, a ball's would grow
        const glm::vec3 half = body.Size() / 2.f,
                        middle = _look->Object().WorldMatrix() * glm::vec4(body.Center(), 1);
        const std::optional<float> floor = _level->FloorBelow(middle);
        if (!floor) return;
        const float height = std::max(middle.y - *floor - std::min({half.x, half.y, half.z}), 0.f),
                    nearness = std::max(1 - height / Highest, 0.f);
        _level->Shade({middle.x, *floor, middle.z},
                      glm::length(glm::vec2(half.x, half.z)) + Beyond + 0.3f * height,
                      _look->SizeLeft * nearness * nearness);
    }

    // Metres
    static constexpr float Highest = 3; ///< from there on it leaves no shade
    static constexpr float Beyond = 0.3f;

    Ref<LevelDressing> _level;
    Ref<MeshRenderer> _look;
};
REGISTER_CONTENT(ContactShadeView);

/// On what is so large that somebody may be behind it.
class LooseCoverView final : public MatchView {
    void Init() override {
        auto* level = Facade().Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
        auto* look = Object().FindInTree<MeshRenderer>(Inactive::Include);
        if (level && look) level->Add(*look);
    }
};
REGISTER_CONTENT(LooseCoverView);

} // namespace Quarvel
