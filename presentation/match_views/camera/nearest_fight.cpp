#include "presentation/match_views/camera/nearest_fight.h"

#include "engine/math/rotation.h"
#include "foundation/characters/character.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {
constexpr float FightReach = 8; // metres, of a fight
}

SceneObject* FindNearestFight(const MatchFacade& match, const glm::vec3& from, const SceneObject* last) {
    std::vector<SceneObject*> mates, enemies, places;
    for (int player : match.Helper.PlayerIds()) {
        BaseEntityView* body = match.CurrentTarget.GetTarget(match.Heroes.GetCurrentHeroId(player));
        if (!body || !body->Object().IsActive() || body->RuntimeInfo()->IsRagdoll) continue;
        const bool isMate = match.Helper.GetTeam(player) == match.GetLocalPlayerTeam();
        (isMate ? mates : enemies).push_back(&body->Object());
    }
    places = mates;
    for (int id : {match.Helper.CapturePointNetworkId, match.Helper.GemGrabSpawnerNetworkId})
        if (BaseEntityView* goal = match.CurrentTarget.GetTarget(id)) places.push_back(&goal->Object());

    auto costOf = [&](const SceneObject* place) {
        constexpr float worthwhile = 40, loyal = 8; // metres
        auto isNear = [&](const SceneObject* hero) {
            return glm::distance(hero->Position(), place->Position()) < FightReach;
        };
        const int sides = std::ranges::any_of(mates, isNear) + std::ranges::any_of(enemies, isNear);
        return glm::distance(from, place->Position()) + worthwhile * float(2 - sides) -
               loyal * (place == last);
    };
    const auto nearest = std::ranges::min_element(places, {}, costOf);
    return nearest == places.end() ? nullptr : *nearest;
}

float FindClearLook(const MatchFacade& match, const glm::vec3& fight, float yaw, const ZoomParams& zoom) {
    const auto* level = match.Environment.Object().Scene()->Top.FindInTree<LevelDressing>();
    if (!level) return yaw;
    auto costOf = [&](float turn) {
        const glm::vec3 eye =
            fight + zoom.Height() * (Math::FromEuler({zoom.slope, yaw + turn, 0}) * Math::Forward);
        float cost = std::abs(turn) / 30;
        for (const glm::vec3& hero : match.CurrentTarget.HeroPositions())
            if (glm::distance(hero, fight) < FightReach)
                cost += 2.f * level->LeadsThroughLandmark(eye, hero) + level->StandsBetween(eye, hero);
        return cost;
    };
    return yaw + std::ranges::min(std::array{0.f, -20.f, 20.f, -40.f, 40.f}, {}, costOf);
}

} // namespace Quarvel
