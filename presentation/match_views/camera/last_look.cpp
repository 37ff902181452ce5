#include "presentation/match_views/camera/last_look.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "foundation/characters/character.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float Company = 3; // metres within which others are shown with him
// What a hero takes up around his middle, in metres. Winners jump for joy.
constexpr float WonCrown = 2.3f, Crown = 1.75f, Feet = 1.25f, Reach = 0.8f;
// Where the room below the headline ends, from the picture's middle, in halves of its height
constexpr float RoomTop = 0.46f, RoomBottom = 0.9f, RoomSide = 1.2f;

struct Standing {
    int HeroId;
    glm::vec3 Place;
    float Yaw;
    bool IsOnPoint = false;
    int WonGems = 0; ///< that he carries
    bool IsOwn = false;
    bool HasWon = false;

    auto Weight() const { return std::tuple(IsOnPoint, WonGems, IsOwn, HasWon); }
};

std::vector<Standing> FindStanding(const MatchFacade& match) {
    const BaseEntityView* point = match.CurrentTarget.GetTarget(match.Helper.CapturePointNetworkId);
    const Team winners = match.Match().GetResult() ? match.Match().GetResult()->WinnerTeam : Team::Unknown;
    std::vector<Standing> heroes;
    for (int player : match.Helper.PlayerIds()) {
        const int id = match.Heroes.GetCurrentHeroId(player);
        const BaseEntityView* body = match.CurrentTarget.GetTarget(id);
        if (!body || !body->Object().IsActive() || body->RuntimeInfo()->IsRagdoll) continue;
        Watch<ICharacterGemsOutputComponent> gems;
        const Subscription asked = match.Bind(id, gems);
        const glm::vec3 place = body->Object().Position();
        const Team team = match.Helper.GetTeam(player);
        const bool hasWon = team == winners;
        const bool isDrawn = winners == Team::Unknown && team == match.GetLocalPlayerTeam();
        heroes.push_back({.HeroId = id,
                          .Place = place,
                          .Yaw = Math::ToEuler(body->Object().Rotation()).y,
                          .IsOnPoint = point && (hasWon || isDrawn) &&
                                       glm::distance(point->Object().Position(), place) < Company,
                          .WonGems = hasWon ? gems.Last<"Gems">() : 0,
                          .IsOwn = player == match.PlayerNetworkId(),
                          .HasWon = hasWon});
    }
    return heroes;
}

/// The nearest place from which all of them are in the room below the headline, in its middle.
glm::vec3 FindEye(const std::vector<Standing>& heroes, const glm::quat& look, float fieldOfView) {
    const float half = std::tan(glm::radians(fieldOfView / 2));
    const float top = half * RoomTop, bottom = half * RoomBottom, side = half * RoomSide;
    // How far the room's edges would have to lie from the middle for an eye at 0.
    float above = -1e6, below = -1e6, left = -1e6, right = -1e6;
    for (const Standing& hero : heroes)
        for (float height : {hero.HasWon ? WonCrown : Crown, -Feet}) {
            const glm::vec3 part = glm::inverse(look) * (hero.Place + height * Math::Up);
            above = std::max(above, part.y - top * part.z);
            below = std::max(below, -part.y - bottom * part.z);
            left = std::max(left, Reach - part.x - side * part.z);
            right = std::max(right, Reach + part.x - side * part.z);
        }
    const float z = -std::max((above + below) / (top + bottom), (left + right) / (2 * side));
    return look * glm::vec3((right - left) / 2, (above + top * z - below - bottom * z) / 2, z);
}

} // namespace

std::optional<LastLook> FindLastLook(const MatchFacade& match, float fieldOfView) {
    const std::vector<Standing> all = FindStanding(match);
    if (all.empty()) return {};
    const Standing first = *std::ranges::max_element(all, {}, &Standing::Weight);
    auto isShown = [&](const Standing& hero) { return glm::distance(hero.Place, first.Place) < Company; };
    std::vector<Standing> heroes;
    std::ranges::copy_if(all, std::back_inserter(heroes), isShown);

    const auto* level = match.Environment.Object().Scene()->Top.FindInTree<LevelDressing>();
    auto costOf = [&](const LastLook& look) {
        const glm::quat rotation = Math::FromEuler({look.Slope, look.Yaw, 0});
        const glm::vec3 eye = first.Place + look.Eye;
        // He turns to the eye, wherever it is. From above he would be all helmet.
        float cost = 0.3f * std::abs(Math::DeltaAngle(look.Yaw, first.Yaw + 180)) +
                     0.25f * look.Slope * look.Slope + 10 * glm::length(look.Eye);
        auto toView = [&](const Standing& hero) { return glm::inverse(rotation) * (hero.Place - eye); };
        const glm::vec3 front = toView(first);
        for (const Standing& hero : all) {
            const glm::vec3 place = toView(hero);
            const bool isNear = place.z > -1 && place.z < 4;
            const bool isBefore = place.z > 1 && place.z < front.z;
            if (!isShown(hero) && isNear && std::abs(place.x) < place.z + 1) cost += 300; // fills the picture
            if (isBefore && std::abs(place.x / place.z * front.z - front.x) < 1.2f) cost += 300; // hides him
        }
        if (!level) return cost;
        if (!level->FloorBelow(eye)) cost += 1000; // among the houses beyond
        if (level->LeadsThroughLandmark(eye, first.Place)) cost += 300;
        for (const Standing& hero : heroes)
            for (const glm::vec3& part : {glm::vec3(0), {-Reach, -0.9f, 0}, {0, -0.9f, 0}, {Reach, -0.9f, 0}})
                if (level->StandsBetween(eye, hero.Place + Math::FromEuler({0, look.Yaw, 0}) * part))
                    cost += hero.Place == first.Place ? 500 : 70;
        return cost;
    };
    std::pair best(std::numeric_limits<float>::max(), LastLook());
    for (float slope : {10.f, 18.f, 28.f, 40.f})
        for (float turn = 0; turn < 360; turn += 20) {
            const float yaw = first.Yaw + turn;
            const glm::quat rotation = Math::FromEuler({slope, yaw, 0});
            const glm::vec3 nearest = FindEye(heroes, rotation, fieldOfView);
            for (float back : {0.f, 2.f}) {
                const glm::vec3 eye = nearest - back * (rotation * Math::Forward);
                const LastLook look{first.HeroId, eye - first.Place, yaw, slope};
                if (const float cost = costOf(look); cost < best.first) best = {cost, look};
            }
        }
    return best.second;
}

} // namespace Quarvel
