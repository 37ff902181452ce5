// By which ways heroes come to the fight. Whoever builds a level says here where its ways run.
#pragma once

#include <array>
#include <map>
#include <span>

#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A box that only those cross with their middle who come that way, as in the western half.
struct Way {
    const char* Name;
    glm::vec3 From, To;
};

// The spans point at static arrays, so they stay valid after the call. The boxes are written for
// heroes who come from the side of negative x; WayCounter brings the others over to that side
// before it compares. A level that isn't listed has no boxes, and its arrivals are all counted as
// "other".
inline std::span<const Way> WaysOf(int levelId) {
    static constexpr std::array toyBox{
        Way{"field", {-13, -1, -9}, {-8, 5, 9}}, Way{"lane", {-15, -1, -20}, {-6, 5, -9.5f}},
        Way{"storybooks", {-14, -1, 9.2f}, {-6, 2, 20}}, Way{"high", {-14, 2.2f, 9.2f}, {-6, 6, 20}}};
    static constexpr std::array carousel{
        Way{"track", {-15, -1, -9.5f}, {-6.5f, 1, 4}}, Way{"carousel", {-7, 1.8f, -2.5f}, {7, 5, 11}},
        Way{"bandstand", {-14, 2.2f, -14}, {-9, 5, -10}}, Way{"alley", {-14, -1, -18}, {-5, 1, -13.8f}}};
    static constexpr std::array lanternWalk{
        Way{"canal", {-15, -1, -14}, {11, 1.6f, 18}}, Way{"bridge", {-11, 1.9f, -2}, {-5, 5, 2}},
        Way{"terrace", {-11, 1.9f, -23}, {1, 5, -9}}, Way{"gallery", {-11, 3, 19}, {-1, 5, 23}}};
    static constexpr std::array jewelCase{Way{"open", {-18, -1, -5.2f}, {-9, 1.5f, 8}},
                                          Way{"covered", {-18, -1, -21}, {-6, 3, -6.4f}},
                                          Way{"high", {-12.6f, 3, 8}, {6, 6, 21}}};
    switch (levelId) {
    case 5001:
    case 5005:
        return toyBox;
    case 5002:
        return carousel;
    case 5003:
        return lanternWalk;
    case 5004:
        return jewelCase;
    }
    return {};
}

class WayCounter {
public:
    explicit WayCounter(int levelId)
        : _ways(WaysOf(levelId)), _isTurned(levelId != 5002 && levelId != 5004) {}

    std::map<std::string, int> Arrivals; ///< by the way that was crossed last

    /// After each step.
    void Look(EntityManager& entities) {
        std::vector<glm::vec3> fights;
        for (auto [entity, point] : entities.Each<const CapturePointData>())
            fights.push_back(QuarTransformAspect(entities, entity).WorldPosition());
        for (auto [entity, spawner] : entities.Each<const GemSpawnerStaticData>())
            fights.push_back(QuarTransformAspect(entities, entity).WorldPosition());
        for (auto [hero, hp] : entities.Each<const HpData, With<HeroImmutableData>>()) {
            // Death ends the trip. The next life begins a new one, whose side is taken from the
            // place where the hero is first seen alive again.
            if (!HpDataUtils::IsAlive(hp)) {
                _trips.erase(hero);
                continue;
            }
            const glm::vec3 place = QuarTransformAspect(entities, hero).WorldPosition();
            // An existing trip is kept as it is; the side is only set when the hero has none yet.
            // An x of exactly 0 counts as east.
            Trip& trip = _trips.try_emplace(hero, Trip{place.x < 0}).first->second;
            // One life gives at most one arrival, however often the hero leaves the fight and
            // comes back.
            if (trip.HasArrived) continue;
            const float side = trip.IsFromWest ? 1.f : -1.f;
            // Brings a hero from the east into the western half. On a turned level (10, 0, 5)
            // becomes (-10, 0, -5), which lies in the "field" box of 5001; on a mirrored one z
            // keeps its sign and it becomes (-10, 0, 5). Heroes from the west stay where they are.
            const glm::vec3 inWest = place * glm::vec3(side, 1, _isTurned ? side : 1.f);
            // A point lies in a box when clamping leaves it unchanged, so the borders belong to
            // it. Outside the boxes the last name stays, and where two boxes met, the later in the
            // list would win.
            for (const Way& way : _ways)
                if (glm::clamp(inWest, way.From, way.To) == inWest) trip.Way = way.Name;
            // Measured from the true place, since the fights aren't brought over to the west. The
            // box test comes first, so a way entered in the very step of arrival still counts.
            trip.HasArrived = std::ranges::any_of(
                fights, [&](const glm::vec3& fight) { return glm::distance(fight, place) < Near; });
            if (trip.HasArrived) Arrivals[trip.Way]++;
        }
    }

private:
    static constexpr float Near = 6; // metres

    struct Trip {
        bool IsFromWest = false;
        bool HasArrived = false;
        std::string Way = "other";
    };

    std::span<const Way> _ways;
    bool _isTurned;                          ///< the halves are turned round, not mirrored
    std::unordered_map<Entity, Trip> _trips; // of living heroes
};

} // namespace Quarvel::Gameplay::Core::Logic
