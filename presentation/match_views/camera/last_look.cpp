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

constexpr float Company = 4.5f; // metres within which others are shown with him
constexpr float Crowding = 4;   // from the eye, where one would fill the picture
/// The picture's middle is so far above him for each metre of distance, since the headline lies there.
constexpr float Headroom = 0.285f;

struct Standing {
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
        const bool hasWon = match.Helper.GetTeam(player) == winners, isDraw = winners == Team::Unknown;
        heroes.push_back({.Place = place,
                          .Yaw = Math::ToEuler(body->Object().Rotation()).y,
                          .IsOnPoint = point && (hasWon || isDraw) &&
                                       glm::distance(point->Object().Position(), place) < Company,
                          .WonGems = hasWon ? gems.Last<"Gems">() : 0,
                          .IsOwn = player == match.PlayerNetworkId(),
                          .HasWon = hasWon});
    }
    return heroes;
}

} // namespace

glm::vec3 CameraShot::Eye() const {
    return Place + Math::FromEuler({0, Yaw, 0}) *
                       (glm::vec3(0, 0, Zoom.offset) +
                        Math::FromEuler({Zoom.slope, 0, 0}) * glm::vec3(0, 0, Zoom.Height()));
}

CameraShot CameraShot::Mix(const CameraShot& from, const CameraShot& to, float share) {
    return {.Place = glm::mix(from.Place, to.Place, share),
            .Yaw = from.Yaw + share * Math::DeltaAngle(from.Yaw, to.Yaw),
            .Zoom = {glm::mix(from.Zoom._height, to.Zoom._height, share),
                     glm::mix(from.Zoom.offset, to.Zoom.offset, share),
                     glm::mix(from.Zoom.slope, to.Zoom.slope, share)}};
}

std::optional<LastLook> FindLastLook(const MatchFacade& match) {
    const std::vector<Standing> all = FindStanding(match);
    if (all.empty()) return {};
    const Standing first = *std::ranges::max_element(all, {}, &Standing::Weight);
    std::vector<Standing> heroes = all;
    std::erase_if(heroes,
                  [&](const Standing& other) { return glm::distance(other.Place, first.Place) > Company; });
    glm::vec3 middle{0};
    for (const Standing& hero : heroes)
        middle += hero.Place / float(heroes.size());

    const auto* level = match.Environment.Object().Scene()->Top.FindInTree<LevelDressing>();
    auto costOf = [&](const CameraShot& shot) {
        float cost = std::abs(Math::DeltaAngle(shot.Yaw, first.Yaw + 180)) + 2 * shot.Zoom.slope;
        const glm::vec3 eye = shot.Eye();
        for (const Standing& hero : all)
            if (glm::distance(eye, hero.Place) < Crowding) cost += 200;
        if (!level) return cost;
        if (!level->FloorBelow(eye)) cost += 1000; // among the houses beyond
        for (const Standing& hero : heroes)
            if (level->StandsBetween(eye, hero.Place)) cost += hero.Place == first.Place ? 1000 : 200;
        return cost;
    };
    const float distance = heroes.size() > 1 ? 8.5f : 7;
    std::pair best(std::numeric_limits<float>::max(), CameraShot());
    for (float slope : {5.f, 15.f, 30.f, 50.f})
        for (float turn = 0; turn < 360; turn += 30) {
            const CameraShot shot{
                middle + distance * Headroom * Math::Up, first.Yaw + turn, {distance, 0, slope}};
            if (const float cost = costOf(shot); cost < best.first) best = {cost, shot};
        }
    const auto front = std::ranges::min_element(heroes, {}, [eye = best.second.Eye()](const Standing& hero) {
        return glm::distance(eye, hero.Place);
    });
    return LastLook{front->Place, best.second};
}

} // namespace Quarvel
