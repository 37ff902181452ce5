/*
 * Builds launch requests from an ability's slots and its pool, picks whom a launch is meant for,
 * and searches for the velocity of a throw. CreateLaunchRequest moves the pool on as it goes, so
 * the consumables in a request have already had their turn.
 */
#include "simulation/abilities/missile_launch.h"

#include "simulation/abilities/consumables.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/health.h"
#include "simulation/physics/forces.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

std::string MissileSmartLaunchData::ToString() const {
    auto text = [](bool value) { return value ? "True" : "False"; };
    return fmt::format(
        " DesiredVelocity: {0}\n UseOnlyZForDesiredVelocity: {1}\n MinAngle: {2}\n MaxAngle: {3}"
        "\n AngleStep: {4}\n DefaultTargetDistance: {5}\n DefaultThrowFromStartPoint: {6}"
        "\n InheritOwnerVelocity: {7}",
        DesiredVelocity, text(UseOnlyZForDesiredVelocity), MinAngle, MaxAngle, AngleStep,
        DefaultTargetDistance, text(DefaultThrowFromStartPoint), text(InheritOwnerVelocity));
}

MissileLaunchRequest MissileLaunchUtils::CreateLaunchRequest(int startIndex, int launchAmount,
                                                             const MissileLaunchImmutableData& launchData,
                                                             bool tryActivateDetectionTriggers,
                                                             ConsumableEntitiesData& pool) {
    MissileLaunchRequest request{tryActivateDetectionTriggers, {}};
    const auto& slots = launchData.LaunchParams;
    int slotCount = static_cast<int>(slots.size());
    if (startIndex >= slotCount) return request;
    int count = std::min(launchAmount, static_cast<int>(pool.Entities.size()));
    for (int slot = startIndex; slot < startIndex + count; slot++) {
        // With 3 slots, a start at 1 and an amount of 4 from a pool of 5, the parameters are those
        // of slots 1, 2, 0 and 0. Slot 0 exists, as an empty list has returned above.
        const MissileLaunchParams& params = slots[slot < slotCount ? slot : 0];
        // When the list takes no more, the pool hasn't moved on yet, and the consumable keeps its
        // turn.
        if (!request.LaunchData.Add({ConsumableUtils::PeekNextFreeConsumable(pool), params})) break;
        ConsumableUtils::AdvanceFreeConsumableIndex(pool);
    }
    return request;
}

void MissileLaunchUtils::AimAtBestTarget(const EntityManager& entities, Entity ability) {
    if (!entities.Has<AimConeData>(ability)) return;
    auto& candidates = entities.Get<Buffer<TargetWithDistance>>(ability);
    auto best = std::ranges::find_if(candidates, [&](const TargetWithDistance& found) {
        return HpDataUtils::IsAlive(entities, found.Target) && !entities.Has<InvisibleTag>(found.Target);
    });
    // Written even when nobody is found, so that no earlier target remains.
    entities.Get<MissileAimTargetData>(ability).Target = best == candidates.end() ? Entity() : best->Target;
}

// Tries the angles from MinAngle up to and including MaxAngle: 30 to 60 in steps of 15 gives 30,
// 45 and 60. With MinAngle above MaxAngle none is tried, and the result is empty.
std::optional<glm::vec3> MissileLaunchUtils::FindThrow(const MissileSmartLaunchData& settings,
                                                       const glm::vec3& from, const glm::vec3& to,
                                                       float desiredSpeed) {
    auto deviation = [&](const glm::vec3& velocity) {
        float speed = settings.UseOnlyZForDesiredVelocity ? velocity.z : glm::length(velocity);
        return std::abs(speed - desiredSpeed);
    };
    std::optional<glm::vec3> best;
    float next = settings.MinAngle;
    for (float angle = next; angle <= settings.MaxAngle; angle = next) {
        auto velocity = PhysicsUtils::CalculateThrowVelocity(from, to, angle);
        // Angles without a throw are passed over. For a desired speed of 10, 9 beats 12; on a tie
        // the lower angle stays.
        if (velocity && (!best || deviation(*velocity) < deviation(*best))) best = velocity;
        next = angle + settings.AngleStep;
        // A step of 0 would try the same angle for ever. One that is 0, negative or too small to
        // change the float ends the search here, with what was found so far.
        if (!(next > angle)) break; // a step that leads nowhere
    }
    return best;
}

} // namespace Quarvel::Gameplay::Core::Logic
