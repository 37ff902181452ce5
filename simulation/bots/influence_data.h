// How strongly an entity is felt around it, for the maps by which bots find their way.
#pragma once

#include "engine/core/fields.h"
#include "simulation/framework/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class InfluenceType {
    Influence = 0,
    WeaponRange = 1,
    Objective = 10,
    OneSecMovement = 20,
    Radius5 = 21,
    Radius10 = 22
};
ENUM_NAMES(InfluenceType, Influence, WeaponRange, Objective, OneSecMovement, Radius5, Radius10);

/// An element of a buffer.
struct InfluencePatternInitData {
    InfluenceType Type = InfluenceType::Influence;
    float Dinstance = 0;                ///< as far as it reaches, in metres
    SampledAnimationCurve FalloffCurve; ///< by the share of that distance
};

} // namespace Quarvel::Gameplay::Core::Logic
