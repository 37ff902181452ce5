#include "presentation/match_views/characters/arms_length.h"

#include "engine/math/numbers.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float From = 2.4f; // metres

/// Who comes closer slows down to stop at arm's length.
float MoreThan(float away) {
    const float close = std::max(From - away, 0.f);
    return 0.28f * close * close;
}

/// One may jump over another.
float ShareAbreast(const glm::vec3& way) {
    constexpr float over = 0.8f;
    return Math::Clamp01(1 - std::abs(way.y) / over);
}

/// Something solid, such as a crate or a raised wall.
bool IsThingBehind(const MatchFacade& match, const glm::vec3& place, const glm::vec3& way) {
    constexpr float near = 4, halfWidth = 0.5f; // metres
    const glm::vec3 knees = place - 0.5f * Math::Up;
    const float far = glm::length(way);
    return far > 0 && std::ranges::any_of(match.CurrentTarget.Things(), [&](BaseEntityView* thing) {
               const SceneObject& object = thing->Object();
               const bool isSolid = object.Find<SilhouetteWeaponTarget>();
               const auto* look = isSolid && glm::distance(object.Position(), place) < near
                                      ? object.FindInTree<MeshRenderer>()
                                      : nullptr;
               if (!look) return false;
               const Bounds space = look->WorldBounds();
               const std::optional<float> entry = space.Entry({knees, way / far});
               return space.Contains(knees) || (entry && *entry < far + halfWidth);
           });
}

} // namespace

glm::vec3 ArmsLength::Follow(const MatchFacade& match, int player, const glm::vec3& place, bool isCut) {
    constexpr float fastest = 5; // metres a second
    const glm::vec3 room = RoomFor(match, player, place), change = room - _apart;
    const float most = fastest * FrameTime(), far = glm::length(change);
    _apart = far > most && !isCut ? _apart + most / far * change : room;
    return _apart;
}

glm::vec3 ArmsLength::RoomFor(const MatchFacade& match, int player, const glm::vec3& place) {
    constexpr float halfWidth = 0.5f, step = 0.35f; // metres
    if (!_level) _level = match.Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
    const std::optional<glm::vec3> hero = FollowedPlace();
    if (!hero || !_level || player == match.PlayerNetworkId()) return {};
    const glm::vec3 more = FromHero(place - *hero);
    if (more == glm::vec3(0)) return {};
    const glm::vec3 goal = _level->AwayFromWalls(place + more, halfWidth);
    const float rise = _level->FloorBelow(goal).value_or(-INFINITY) - _level->FloorBelow(place).value_or(0);
    const glm::vec3 shift = goal + rise * Math::Up - place;
    return std::abs(rise) < step && !IsThingBehind(match, place, shift) ? shift : glm::vec3(0);
}

/// Also to the side, where the hero doesn't hide him: by so little that whoever aims at him there hits him.
glm::vec3 ArmsLength::FromHero(const glm::vec3& way) {
    constexpr float beside = 1.1f, inside = 0.7f, hits = 0.4f, passes = 0.3f; // metres
    const float away = std::hypot(way.x, way.z), far = away + MoreThan(away);
    const Camera* camera = Camera::Main();
    if (away >= From || !camera) return {};
    const glm::vec3 right = camera->Object().Rotation() * Math::Right, ahead = glm::cross(right, Math::Up);
    const float aside = glm::dot(way, right), along = glm::dot(way, ahead);
    if (std::abs(aside) > passes) _side = aside < 0 ? -1.f : 1.f;
    const float turned = std::atan2(_side * aside, std::abs(along)),
                most =
                    std::asin(std::min(hits / std::max(away, hits), 1.f)) * Math::Clamp01(2 * (From - away)),
                wanted = glm::mix(std::asin(std::min(beside / far, 1.f)), glm::half_pi<float>(),
                                  Math::Clamp01(2 * (inside - away))),
                turn = std::clamp(wanted, turned, turned + most);
    const glm::vec3 shown =
        far * (_side * std::sin(turn) * right + std::copysign(std::cos(turn), along) * ahead);
    return ShareAbreast(way) * (shown - glm::vec3(way.x, 0, way.z));
}

} // namespace Quarvel
