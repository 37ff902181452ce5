#include "presentation/match_views/camera/last_look.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "foundation/characters/character.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/objects/transform_view.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

// What a hero takes up around his middle, in metres. Winners jump for joy; others lean on what they hold, and
// that stands before their feet.
constexpr float WonCrown = 2.3f, Crown = 1.75f, Feet = 1.8f, Soles = 1.5f, Reach = 0.8f;
constexpr float Ankle = 0.8f;     // metres below his middle
constexpr float Lower = 12;       // degrees, at first
constexpr float WallDistance = 1; // of the eye, from what is as high
// Where the room below the headline ends, from the picture's middle, in halves of its height
constexpr float RoomTop = 0.46f, RoomBottom = 0.9f;

/// As against his middle, the nearest place from which he is in the middle of that room, from so far below it
/// to so far above.
glm::vec3 FindEye(float feet, float crown, const glm::quat& look, float fieldOfView) {
    const float half = std::tan(glm::radians(fieldOfView / 2));
    const float top = half * RoomTop, bottom = half * RoomBottom;
    // How far the room's edges would have to lie from the middle for an eye at 0.
    float above = -1e6, below = -1e6;
    for (float height : {crown, -feet}) {
        const glm::vec3 part = glm::inverse(look) * (height * Math::Up);
        above = std::max(above, part.y - top * part.z);
        below = std::max(below, -part.y - bottom * part.z);
    }
    const float z = -(above + below) / (top + bottom);
    return look * glm::vec3(0, (above + top * z - below - bottom * z) / 2, z);
}

/// His middle and his feet, as the eye sees them.
std::array<glm::vec3, 4> PartsOf(const glm::vec3& hero, float yaw) {
    const glm::vec3 feet = hero - 0.9f * Math::Up,
                    aside = Math::FromEuler({0, yaw, 0}) * glm::vec3(Reach, 0, 0);
    return {hero, feet, feet - aside, feet + aside};
}

/// How much of the picture is filled by what is nearer than he or little farther, beside him and above him.
/// What is near fills more.
int ClutterAround(const glm::vec3& hero, const glm::vec3& eye, const LevelDressing& level) {
    // The farther he is, the wider is what the picture shows around him.
    const glm::vec3 aside = glm::distance(hero, eye) * glm::normalize(glm::cross(Math::Up, hero - eye));
    int clutter = 0;
    for (float across : {-0.84f, -0.6f, -0.36f, -0.12f, 0.12f, 0.36f, 0.6f, 0.84f})
        for (float above : {-0.4f, 1.f, 2.6f}) {
            const glm::vec3 way = hero + across * aside + above * Math::Up - eye;
            for (float share : {1.2f, 1.f, 0.7f, 0.4f}) {
                if (!level.StandsBetween(eye, eye + share * way)) break;
                clutter++;
            }
        }
    return clutter;
}

/// What speaks against an eye there: it is among the houses beyond, in what hangs on a wall, or doesn't see
/// all of him.
float Hindrance(const glm::vec3& hero, const glm::vec3& eye, float yaw, const LevelDressing& level) {
    float cost = 0;
    if (!level.FloorBelow(eye)) cost += 1000;
    if (level.AwayFromWalls(eye, WallDistance) != eye) cost += 300;
    for (const glm::vec3& part : PartsOf(hero, yaw))
        if (level.StandsBetween(eye, part)) cost += 500;
    if (level.FloorRisesBetween(eye, hero - Ankle * Math::Up)) cost += 500;
    return cost;
}

LastLook FindLook(const SceneObject& hero, const LevelDressing* level, float crown, float fieldOfView) {
    const glm::vec3 place = hero.Position();
    const float facing = Math::ToEuler(hero.Rotation()).y;
    std::pair best(std::numeric_limits<float>::max(), LastLook());
    auto consider = [&](float yaw, const LastLook::Shot& shot) {
        const glm::vec3 eye = place + shot.Eye;
        // He turns to the eye, wherever it is. From above he would be all helmet.
        float cost = 0.3f * std::abs(Math::DeltaAngle(yaw, facing + 180)) + 0.25f * shot.Slope * shot.Slope +
                     10 * glm::length(shot.Eye);
        if (level) {
            cost += Hindrance(place, eye, yaw, *level);
            if (cost < best.first) cost += 7.f * float(ClutterAround(place, eye, *level));
        }
        if (cost < best.first) best = {cost, {0, yaw, shot, shot}};
    };
    for (float slope : {10.f, 18.f, 28.f, 40.f})
        for (float turn = 0; turn < 360; turn += 20) {
            const float yaw = facing + turn;
            const glm::quat rotation = Math::FromEuler({slope, yaw, 0});
            for (float back : {0.f, 2.f})
                consider(
                    yaw,
                    {FindEye(Feet, crown, rotation, fieldOfView) - back * (rotation * Math::Forward), slope});
        }

    LastLook& look = best.second;
    const float slope = look.First.Slope;
    auto change = [&](LastLook::Shot& shot, float feet, float above, float newSlope) {
        const glm::vec3 eye = FindEye(feet, above, Math::FromEuler({newSlope, look.Yaw, 0}), fieldOfView);
        if (!level || Hindrance(place, place + eye, look.Yaw, *level) == 0) shot = {eye, newSlope};
    };
    auto clutter = [&](const LastLook::Shot& shot) {
        return level ? ClutterAround(place, place + shot.Eye, *level) : 0;
    };
    // A lower eye is farther away, and there a wall may stand beside it.
    for (float lower : {Lower / 2, Lower}) {
        LastLook::Shot shot = look.First;
        change(shot, Feet, crown, slope - lower);
        if (clutter(shot) <= clutter(look.First)) look.First = shot;
    }
    change(look.Last, Soles, Crown, slope);
    return look;
}

/// Whether the picture's edge would cut him in two. Its half width is that of what is a metre away.
bool IsCut(const glm::vec3& hero, const glm::vec3& eye, float yaw, float halfWidth) {
    const glm::vec3 seen = glm::inverse(Math::FromEuler({0, yaw, 0})) * (hero - eye);
    return std::abs(std::abs(seen.x) - halfWidth * seen.z) < Reach;
}

void Hide(const SceneObject& object) {
    for (Renderer* renderer : object.FindAllInTree<Renderer>())
        renderer->SetEnabled(false);
}

/// Whoever and whatever would stand before him, in him or right behind him isn't seen any more.
void ClearView(const MatchFacade& match, const SceneObject& hero, const LastLook& look) {
    constexpr float Behind = 2, Before = 1; // metres in which two would be taken for one
    const glm::vec3 place = hero.Position(), eye = place + look.First.Eye;
    auto isInTheWay = [&](const MeshRenderer* renderer) {
        Bounds bounds = renderer->WorldBounds();
        if (bounds.IsEmpty()) return false;
        bounds.Add(bounds.Min - 0.2f);
        bounds.Add(bounds.Max + 0.2f);
        if (DistanceFrom(place, bounds) < 0.6f) return true;
        if (DistanceFrom(eye, bounds) < glm::distance(eye, place) - Before) return true; // larger than he
        return std::ranges::any_of(PartsOf(place, look.Yaw), [&](const glm::vec3& part) {
            const auto entry = bounds.Entry({eye, glm::normalize(part - eye)});
            return entry && *entry < glm::distance(eye, part) + Behind;
        });
    };
    const BaseEntityView* point = match.CurrentTarget.GetTarget(match.Helper.CapturePointNetworkId);
    auto clear = [&](const SceneObject& object) {
        if (&object == &hero || (point && &object == &point->Object())) return;
        if (std::ranges::any_of(object.FindAllInTree<MeshRenderer>(), isInTheWay)) Hide(object);
    };
    for (const auto* loose : hero.Scene()->Top.FindAllInTree<TransformViewOutputComponent>())
        clear(loose->Object());
}

void Face(SceneObject& hero, const glm::vec3& eye) {
    constexpr float aside = 10; // degrees; more would hide half of his face
    const glm::vec3 way = eye - hero.Position();
    const float facing = Math::ToEuler(hero.Rotation()).y,
                away = Math::DeltaAngle(facing, glm::degrees(std::atan2(way.x, way.z)));
    hero.SetRotation(Math::FromEuler({0, facing + away - glm::clamp(away, -aside, aside), 0}));
}

/// All turn to the eye, but of the others only those are seen who don't spoil the picture.
void Arrange(const MatchFacade& match, const BaseEntityView& own, const LastLook& look, float halfWidth) {
    const glm::vec3 eye = own.Object().Position() + look.First.Eye;
    // Who is as near to the eye would be as large as he, who is behind him would look like a part of him, and
    // of whom the edge leaves half, that would look broken.
    auto isInHisWay = [&](const glm::vec3& place) {
        const glm::vec3 way = place - eye;
        return glm::length(way) < glm::length(look.First.Eye) + 1 || Math::Angle(way, -look.First.Eye) < 12 ||
               IsCut(place, eye, look.Yaw, halfWidth);
    };
    std::vector<glm::vec3> taken; // several may have been knocked out in the same place
    auto isTaken = [&](const glm::vec3& place) {
        return std::ranges::any_of(
            taken, [&](const glm::vec3& other) { return glm::distance(place, other) < 0.7f; });
    };
    for (int player : match.Helper.PlayerIds()) {
        const auto* hero = match.CurrentTarget.GetTarget(match.Heroes.GetCurrentHeroId(player));
        if (!hero) continue;
        const glm::vec3 place = hero->Object().Position();
        Face(hero->Object(), eye);
        if (hero != &own && (isInHisWay(place) || isTaken(place)))
            Hide(hero->Object());
        else
            taken.push_back(place);
    }
}

} // namespace

std::optional<LastLook> StageLastLook(MatchFacade& match, const Camera& camera) {
    match.OnLastLook();
    const int heroId = match.Heroes.GetCurrentHeroId(match.PlayerNetworkId());
    const BaseEntityView* body = match.CurrentTarget.GetTarget(heroId);
    if (!body) return {};
    const auto* level = match.Environment.Object().Scene()->Top.FindInTree<LevelDressing>();
    const auto& result = match.Match().GetResult();
    const bool hasWon = result && result->WinnerTeam == match.GetLocalPlayerTeam();
    LastLook look = FindLook(body->Object(), level, hasWon ? WonCrown : Crown, camera.FieldOfView);
    look.HeroId = heroId;
    look.HasWon = hasWon;
    const glm::vec2 pixels(camera.Pixels());
    Arrange(match, *body, look, std::tan(glm::radians(camera.FieldOfView / 2)) * pixels.x / pixels.y);
    ClearView(match, body->Object(), look);
    return look;
}

} // namespace Quarvel
