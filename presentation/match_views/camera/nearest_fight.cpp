/*
 * Picks what the camera shows when it looks at a fight instead of the player's own hero, and from
 * which side. Each search gathers the standing heroes anew, gives each candidate place a cost in
 * metres and takes the cheapest. Nothing is kept between calls, so whoever wants the camera to
 * stay loyal to a place must hand it in again. The pointers returned belong to the scene, and null
 * means that there is nowhere to go.
 */
#include "presentation/match_views/camera/nearest_fight.h"

#include "engine/math/rotation.h"
#include "foundation/characters/character.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/effects/behind_local_hero.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float FightReach = 8; // metres, of a fight

struct Sides {
    std::vector<SceneObject*> Mates, Enemies;
};

/// Who stands, and is seen.
Sides FindHeroes(const MatchFacade& match) {
    // A veiled enemy is left out entirely: the camera doesn't go to him, nor does he make a place
    // count as a fight.
    Sides sides;
    for (int player : match.Helper.PlayerIds()) {
        BaseEntityView* body = match.BodyOf(player);
        if (!body || !body->Object().IsActive() || body->RuntimeInfo()->IsRagdoll) continue;
        auto* seen = body->Object().Find<BehindLocalHeroView>();
        if (match.IsAllied(player))
            sides.Mates.push_back(&body->Object());
        else if (!seen || !seen->IsVeiled())
            sides.Enemies.push_back(&body->Object());
    }
    return sides;
}

// A hero who stands at the place himself counts, at distance 0.
bool IsAnyAt(const glm::vec3& place, const std::vector<SceneObject*>& heroes, float reach = FightReach) {
    return std::ranges::any_of(
        heroes, [&](const SceneObject* hero) { return glm::distance(hero->Position(), place) < reach; });
}

/// What is fought for; null where that is nothing.
SceneObject* FindGoal(const MatchFacade& match) {
    for (int id : {match.Helper.CapturePointNetworkId, match.Helper.GemGrabSpawnerNetworkId})
        if (BaseEntityView* goal = match.CurrentTarget.GetTarget(id)) return &goal->Object();
    return nullptr;
}

} // namespace

SceneObject* FindNearestFight(const MatchFacade& match, const glm::vec3& from, const SceneObject* last) {
    const Sides sides = FindHeroes(match);
    std::vector<SceneObject*> places = sides.Mates;
    places.insert(places.end(), sides.Enemies.begin(), sides.Enemies.end());
    // The goal is a candidate only when nobody stands, so it never competes with a hero.
    if (SceneObject* goal = places.empty() ? FindGoal(match) : nullptr) places.push_back(goal);

    auto costOf = [&](const SceneObject* place) {
        constexpr float worthwhile = 40, loyal = 8, foreign = 5; // metres
        const int there = IsAnyAt(place->Position(), sides.Mates) + IsAnyAt(place->Position(), sides.Enemies);
        // A side missing within reach costs as much as 40 metres: a mate alone 10 metres away
        // costs 50, one with an enemy beside him 45 metres away only 45. The last place keeps its
        // lead until another is more than 8 metres better, which stops the camera from swinging
        // between two.
        return glm::distance(from, place->Position()) + worthwhile * float(2 - there) -
               loyal * (place == last) + foreign * float(std::ranges::count(sides.Enemies, place));
    };
    const auto nearest = std::ranges::min_element(places, {}, costOf);
    return nearest == places.end() ? nullptr : *nearest;
}

// Needs a decided match, as the result is read unchecked. Null also means that the present picture
// will do.
SceneObject* FindLastFight(const MatchFacade& match, const glm::vec3& seen, float yaw) {
    const Sides sides = FindHeroes(match);
    const SceneObject* goal = FindGoal(match);
    const Team winners = match.Match().GetResult()->WinnerTeam;
    const bool isLost = winners != Team::Unknown && winners != match.GetLocalPlayerTeam();
    auto isShown = [&](const SceneObject* place, const glm::vec3& middle) { // not at the edge, nor behind
        // Turned into the camera's heading, z is ahead and x aside. Someone 3 metres aside must be
        // more than 1 metre ahead.
        const glm::vec3 way = Math::FromEuler({0, -yaw, 0}) * (place->Position() - middle);
        return glm::length(way) < FightReach && way.z > std::abs(way.x) - 2;
    };
    auto countShown = [&](const std::vector<SceneObject*>& heroes, const glm::vec3& middle) {
        return std::ranges::count_if(heroes, [&](const SceneObject* hero) { return isShown(hero, middle); });
    };
    constexpr float near = 2; // metres; who has just fallen leaves the middle empty
    if ((IsAnyAt(seen, sides.Mates, near) || IsAnyAt(seen, sides.Enemies, near)) &&
        (countShown(sides.Enemies, seen) > 0 || (!isLost && goal && isShown(goal, seen))))
        return nullptr;

    const std::vector<SceneObject*>& places = isLost ? sides.Enemies : sides.Mates;
    // Without this, the end of an empty list would be dereferenced below.
    if (places.empty()) return FindNearestFight(match, seen, nullptr);
    return *std::ranges::min_element(places, {}, [&](const SceneObject* place) {
        constexpr float worthwhile = 10; // metres, for each who is shown with him
        const glm::vec3 middle = place->Position();
        // He counts himself too. With two others in view 20 metres from the goal he costs -10, and
        // beats one alone at 4 metres, who costs -6.
        return glm::distance(goal ? goal->Position() : seen, middle) -
               worthwhile * float(countShown(sides.Mates, middle) + countShown(sides.Enemies, middle));
    });
}

bool IsDeserted(const MatchFacade& match, const SceneObject& place) {
    const Sides sides = FindHeroes(match);
    return !IsAnyAt(place.Position(), sides.Mates) && !IsAnyAt(place.Position(), sides.Enemies);
}

float FindClearLook(const MatchFacade& match, const glm::vec3& fight, float yaw, const ZoomParams& zoom) {
    const auto* level = match.Environment.Object().Scene()->Top.FindInTree<LevelDressing>();
    if (!level) return yaw;
    auto costOf = [&](float turn) {
        const glm::vec3 eye = zoom.EyeFrom(fight, yaw + turn);
        float cost = std::abs(turn) / 30;
        for (const glm::vec3& hero : match.CurrentTarget.HeroPositions())
            if (glm::distance(hero, fight) < FightReach)
                cost += 2.f * level->LeadsThroughLandmark(eye, hero) + level->StandsBetween(eye, hero);
        return cost;
    };
    // On a tie the earlier turn wins, so the heading stays as it is unless turning gains
    // something. A turn of 20 degrees costs 0.67, one of 40 costs 1.33.
    return yaw + std::ranges::min(std::array{0.f, -20.f, 20.f, -40.f, 40.f}, {}, costOf);
}

} // namespace Quarvel
