// Authored cones: where an ability may aim, and where its shots go.
#pragma once

#include "simulation/combat/aim_data.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AimConeSettings {
    AimConeParameters ConeParameters{.Height = 1, .HorizontalAngle = 45, .VerticalAngle = 45};
    Ref<CollisionFilterPreset> VisibilityFilterPreset; ///< what hides a target; without one, everything does
    SortingMethod TargetsSortingMethod = SortingMethod::None;
    TargetingRulesData TargetingRules{EEntityRelations::TeamEnemy};
    FIELDS(AimConeSettings, ConeParameters, VisibilityFilterPreset, TargetsSortingMethod, TargetingRules);
};

class AimConeAuthoring : public BakedAuthoring {
public:
    Logic::AimConeSettings AimConeSettings;
    FIELDS(AimConeAuthoring, AimConeSettings);

protected:
    void AddComponents(Baker& baker) override;
};

/// Shots go anywhere in the cone.
class ScatterConeAuthoring : public BakedAuthoring {
public:
    AimConeParameters ConeParameters;
    FIELDS(ScatterConeAuthoring, ConeParameters);

protected:
    void AddComponents(Baker& baker) override;
};

/// Shots go round in rings.
class ScatterPatternAuthoring : public BakedAuthoring, public Authored {
public:
    bool ShootInCenter = false;
    std::vector<int> BulletsInRadius; ///< on each ring, the outermost first
    AimConeParameters ConeSettings;
    FIELDS(ScatterPatternAuthoring, ShootInCenter, BulletsInRadius, ConeSettings);

protected:
    void AddComponents(Baker& baker) override;
};

} // namespace Quarvel::Gameplay::Core::Logic
