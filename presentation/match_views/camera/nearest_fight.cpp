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

bool IsAnyAt(const glm::vec3& place, const std::vector<SceneObject*>& heroes) {
    return std::ranges::any_of(
        heroes, [&](const SceneObject* hero) { return glm::distance(hero->Position(), place) < FightReach; });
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
    if (SceneObject* goal = places.empty() ? FindGoal(match) : nullptr) places.push_back(goal);

    auto costOf = [&](const SceneObject* place) {
        constexpr float worthwhile = 40, loyal = 8, foreign = 5; // metres
        const int there = IsAnyAt(place->Position(), sides.Mates) + IsAnyAt(place->Position(), sides.Enemies);
        return glm::distance(from, place->Position()) + worthwhile * float(2 - there) -
               loyal * (place == last) + foreign * float(std::ranges::count(sides.Enemies, place));
    };
    const auto nearest = std::ranges::min_element(places, {}, costOf);
    return nearest == places.end() ? nullptr : *nearest;
}

SceneObject* FindLastFight(const MatchFacade& match, const glm::vec3& seen, float yaw) {
    const Sides sides = FindHeroes(match);
    const SceneObject* goal = FindGoal(match);
    auto isShown = [&](const SceneObject* place) { // rather than at its edge, or behind the camera
        const glm::vec3 way = Math::FromEuler({0, -yaw, 0}) * (place->Position() - seen);
        return glm::length(way) < FightReach && way.z > std::abs(way.x) - 2;
    };
    if (!goal || isShown(goal) || std::ranges::any_of(sides.Enemies, isShown)) return nullptr;
    return FindNearestFight(match, goal->Position(), nullptr);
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
    return yaw + std::ranges::min(std::array{0.f, -20.f, 20.f, -40.f, 40.f}, {}, costOf);
}

} // namespace Quarvel
