#include "presentation/match_views/characters/footing.h"

#include "engine/math/rotation.h"
#include "presentation/match/match_facade.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(Footing);

void Footing::Init() {
    Join(UpdateGroup::Animation, [this] { Update(); });
}

void Footing::OnEnable() {
    _level = Object().Scene()->Top.FindInTree<LevelDressing>();
    _falls = _hits = false;
    _toFloor = 0;
}

void Footing::Update() {
    constexpr float step = 0.4f, slight = 0.02f; // what is higher is beside him
    constexpr float hop = 0.75f;                 // more than of the quickest down the steepest steps
    constexpr float edge = 0.5f;
    const glm::vec3 feet = Object().Position() - Math::Up;
    const float underlying = _ground.Last<"UnderlyingGroundY">() - feet.y; // roughly
    // Whoever was away hasn't seen how high he has been.
    _falls = !_ground.Last<"IsGrounded">() && (_falls || Facade().IsBack() || underlying < -hop);
    const auto floor = _level ? _level->FloorBelow(feet + step * Math::Up) : std::nullopt;
    float up = floor ? *floor - feet.y : 0;
    if (up < -edge) up = std::min(underlying, 0.f); // he runs along an edge, and his middle is beyond it
    _toFloor = !_falls && std::abs(up) > slight && std::abs(up) < hop ? up : 0;
}

} // namespace Quarvel
