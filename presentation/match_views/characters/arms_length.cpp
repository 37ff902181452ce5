#include "presentation/match_views/characters/arms_length.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/camera/look_over.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float HalfWidth = 0.5f; // metres, of a body
constexpr float StillHit = 0.4f;  // metres, off his place by whoever aims at what he sees
constexpr float Passes = 0.5f;    // metres: more than that, or he would jump about as one turns to him

/// Ways along the floor as the picture shows them: x is to the right, y ahead.
struct Picture {
    glm::vec3 Right, Ahead;

    explicit Picture(const Camera& eye)
        : Right(eye.Object().Rotation() * Math::Right), Ahead(glm::cross(Right, Math::Up)) {}
    glm::vec2 Seen(const glm::vec3& way) const { return {glm::dot(way, Right), glm::dot(way, Ahead)}; }
    glm::vec3 Way(glm::vec2 seen) const { return seen.x * Right + seen.y * Ahead; }
};

/// One may jump over another.
float ShareLevel(const glm::vec3& way) {
    constexpr float over = 0.8f; // metres
    return Math::Clamp01(1 - std::abs(way.y) / over);
}

/// Where a body is shown, from the player's hero: further away, and to that side of him.
glm::vec2 BesideHero(glm::vec2 way, float side, bool isFoeDown) {
    constexpr float beside = 1.1f, inside = 0.7f; // metres
    const float from = isFoeDown ? 5.0f : 3.2f;   // who lies is low, and would be hidden from further away
    const float away = std::max(glm::length(way), 0.01f), close = std::max(from - away, 0.f);
    const float far =
        away + (isFoeDown ? 0.14f : 0.2f) * close * close; // he slows down as he comes, and stops
    const float growth = far / away, now = growth * side * way.x;
    const float passed = Math::Clamp01(-side * way.x / Passes); // to the other side
    const float most = now + growth * StillHit * Math::Clamp01(2 * close) * (1 - passed);
    // Right at his side if he is inside him, or he would jump from before him to behind him.
    const float wanted = glm::mix(std::min(beside, far), far, Math::Clamp01(2 * (inside - away)));
    const float aside = std::min({std::max(wanted, now), most, far});
    return {side * aside, std::copysign(std::sqrt(std::max(far * far - aside * aside, 0.f)), way.y)};
}

/// How far to the right a body steps for another one, who does the same for him. If they are in line, it goes
/// to that side.
float AsideFor(glm::vec2 way, float side) {
    constexpr float width = 1.3f, inLine = 0.3f, passing = 0.1f, from = 2.5f; // metres
    const float aside = way.x + side * inLine, missing = std::max(width - std::abs(aside), 0.f);
    return std::clamp(aside / passing, -1.f, 1.f) * missing / 2 * Math::Clamp01(from - glm::length(way));
}

bool IsSeenStanding(const MatchFacade& match, int player) {
    const BaseEntityView* body = match.BodyOf(player);
    if (!body || !body->Object().IsActive() || body->RuntimeInfo()->IsRagdoll) return false;
    const auto* seen = body->Object().Find<BehindLocalHeroView>();
    return match.IsAllied(player) || !seen || !seen->IsVeiled();
}

float AsideForOthers(const MatchFacade& match, int player, const glm::vec3& place, const Picture& picture) {
    if (!IsSeenStanding(match, player)) return 0;
    float aside = 0;
    for (int other : match.Helper.PlayerIds()) {
        if (other == player || other == match.PlayerNetworkId() || !IsSeenStanding(match, other)) continue;
        const glm::vec3 way = place - match.BodyOf(other)->Object().Position();
        aside += ShareLevel(way) * AsideFor(picture.Seen(way), player < other ? -1.f : 1.f);
    }
    return std::clamp(aside, -StillHit, StillHit);
}

bool Blocks(const MeshRenderer& thing, const glm::vec3& from, const glm::vec3& to) {
    for (std::size_t i = 0; const glm::mat4& part : thing.BoneMatrices()) {
        const Bounds& box = thing.Model->Bones()[i++].Bounds;
        const glm::mat4 inside = glm::inverse(part);
        const glm::vec3 start = inside * glm::vec4(from, 1), end = inside * glm::vec4(to, 1);
        const std::optional<float> entry = box.Entry({start, end - start});
        if (box.Contains(start) || (entry && *entry < 1)) return true;
    }
    return false;
}

/// What is drawn of the solid things there.
std::vector<const MeshRenderer*> SolidsNear(const MatchFacade& match, const glm::vec3& place) {
    constexpr float near = 4; // metres
    std::vector<const MeshRenderer*> looks;
    for (const BaseEntityView* thing : match.CurrentTarget.Things()) {
        const SceneObject& object = thing->Object();
        const bool isSolid =
            glm::distance(object.Position(), place) < near && object.Find<SilhouetteWeaponTarget>();
        const auto* look = isSolid ? object.FindInTree<MeshRenderer>() : nullptr;
        if (look && look->Model) looks.push_back(look);
    }
    return looks;
}

bool IsThingBehind(const MatchFacade& match, const glm::vec3& place, const glm::vec3& way) {
    const glm::vec3 knees = place - 0.5f * Math::Up,
                    beyond = HalfWidth / std::max(glm::length(way), 0.01f) * way;
    return IsThingBetween(match, knees, knees + way + beyond);
}

/// Out of a box, through its nearest side, for something so wide. Over what is low, he holds his arms.
glm::vec3 WayOut(const glm::mat4& part, const Bounds& box, const glm::vec3& place, float room) {
    glm::vec3 shortest(0);
    float least = INFINITY;
    const glm::vec3 way = place - glm::vec3(part * glm::vec4(box.Center(), 1));
    for (int i = 0; i < 3; i++) {
        const float scale = glm::length(glm::vec3(part[i]));
        const glm::vec3 axis = glm::vec3(part[i]) / std::max(scale, 1e-4f);
        const bool isUp = std::abs(axis.y) > 0.7f;
        const float along = glm::dot(way, axis),
                    depth = 0.5f * scale * box.Size()[i] + (isUp ? 0 : room) - std::abs(along);
        if (depth <= 0) return {};
        if (isUp || depth >= least) continue;
        least = depth;
        shortest = std::copysign(depth, along) * glm::vec3(axis.x, 0, axis.z);
    }
    return shortest;
}

glm::vec3 AwayFromThings(const MatchFacade& match, const glm::vec3& place) {
    constexpr float room = 0.85f, broad = 2.5f; // metres: for his elbows; he reaches round what is narrower
    glm::vec3 away(0);
    for (const MeshRenderer* look : SolidsNear(match, place)) {
        const glm::vec3 size = look->WorldBounds().Size();
        if (std::max(size.x, size.z) < broad) continue;
        for (std::size_t i = 0; const glm::mat4& part : look->BoneMatrices())
            away += WayOut(part, look->Model->Bones()[i++].Bounds, place + away, room);
    }
    const float far = glm::length(away);
    return far > StillHit ? StillHit / far * away : away;
}

} // namespace

bool IsThingBetween(const MatchFacade& match, const glm::vec3& from, const glm::vec3& to) {
    return std::ranges::any_of(SolidsNear(match, from),
                               [&](const MeshRenderer* look) { return Blocks(*look, from, to); });
}

glm::vec3 ArmsLength::Follow(const MatchFacade& match, int player, const glm::vec3& place, bool isCut) {
    constexpr float fastest = 5; // metres a second
    glm::vec3 room = RoomFor(match, player, place, isCut);
    if (player != match.PlayerNetworkId()) room += AwayFromThings(match, place + room);
    const glm::vec3 change = room - _apart;
    const float most = fastest * FrameTime(), far = glm::length(change);
    _apart = far > most && !isCut ? _apart + most / far * change : room;
    return _apart;
}

glm::vec3 ArmsLength::RoomFor(const MatchFacade& match, int player, const glm::vec3& place, bool isCut) {
    const Camera* camera = Camera::Main();
    if (!camera || player == match.PlayerNetworkId()) return {};
    const Picture picture(*camera);
    const float aside = AsideForOthers(match, player, place, picture);
    _aside = isCut ? aside : Math::SmoothDamp(_aside, aside, _speed, 0.18f, 10, FrameTime());
    const glm::vec3 apart = _aside * picture.Right;
    const BaseEntityView* own = match.BodyOf(match.PlayerNetworkId());
    const std::optional<glm::vec3> hero = FollowedPlace();
    if (!hero || !own || HasBurst(own)) // then the camera follows somebody else
        return FreeWay(match, place, apart).value_or(glm::vec3(0));

    const glm::vec3 way = place + apart - *hero;
    const glm::vec2 seen = picture.Seen(way);
    constexpr float farAway = 3; // metres: from there he comes on the side where no weapon hides him
    if (std::abs(seen.x) > Passes || glm::length(seen) > farAway) _side = seen.x > Passes ? 1.f : -1.f;
    const BaseEntityView* view = match.BodyOf(player);
    const CharacterRuntimeInfo* body = view ? view->RuntimeInfo() : nullptr;
    const bool isFoeDown = body && body->IsRagdoll && !body->IsKnockedOut && !match.IsAllied(player);
    for (float side : {_side, -_side}) {
        const glm::vec3 beside = ShareLevel(way) * picture.Way(BesideHero(seen, side, isFoeDown) - seen);
        if (const auto free = FreeWay(match, place, apart + beside)) return *free;
    }
    return {};
}

std::optional<glm::vec3> ArmsLength::FreeWay(const MatchFacade& match, const glm::vec3& from,
                                             const glm::vec3& way) {
    constexpr float step = 0.35f; // metres
    if (glm::length(way) < 0.001f) return glm::vec3(0);
    if (!_level) _level = match.Environment.Object().FindInTree<LevelDressing>(Inactive::Include);
    if (!_level) return {};
    const glm::vec3 goal = _level->AwayFromWalls(from + way, HalfWidth);
    const float rise = _level->FloorBelow(goal).value_or(-INFINITY) - _level->FloorBelow(from).value_or(0);
    const glm::vec3 free = goal + rise * Math::Up - from;
    if (std::abs(rise) >= step || IsThingBehind(match, from, free)) return {};
    return free;
}

} // namespace Quarvel
