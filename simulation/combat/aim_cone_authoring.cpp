/*
 * Bakes three kinds of authored cones into the records used in the match. The aim cone also turns
 * its height into a buffable reach and its preset into a collision filter, the scatter cone passes
 * on its parameters unchanged, and the pattern adds up the shots of its rings.
 */
#include "simulation/combat/aim_cone_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(AimConeAuthoring);
REGISTER_CONTENT(ScatterConeAuthoring);
REGISTER_CONTENT(ScatterPatternAuthoring);

void AimConeAuthoring::AddComponents(Baker& baker) {
    // The height goes in twice: as the base of the buffable reach, and unchanged within
    // AimParameters.
    baker.Add(AimConeData{.AimDistanceBuff = {BuffableValue(AimConeSettings.ConeParameters.Height)},
                          .AimParameters = AimConeSettings.ConeParameters,
                          .RaycastCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrDefault(
                              AimConeSettings.VisibilityFilterPreset),
                          .TargetingRules = AimConeSettings.TargetingRules,
                          .TargetsSortingMethod = AimConeSettings.TargetsSortingMethod});
}

void ScatterConeAuthoring::AddComponents(Baker& baker) {
    baker.Add(ScatterConeData{ConeParameters});
}

void ScatterPatternAuthoring::AddComponents(Baker& baker) {
    ScatterPatternData pattern{.ShootCenter = ShootInCenter, .ConeParameters = ConeSettings};
    for (int bullets : BulletsInRadius) {
        // Only rings that the list accepts are counted, so the total fits the stored rings: rings
        // of 8 and 4 add 12. The shot in the center is passed on as a flag and not added here.
        if (pattern.BulletsInRadius.Add(bullets)) pattern.ShootsTotal += bullets;
    }
    baker.Add(pattern);
}

} // namespace Quarvel::Gameplay::Core::Logic
