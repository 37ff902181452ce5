// How strongly an entity is felt around it, for the maps by which bots find their way.
#pragma once

#include "engine/core/fields.h"
#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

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

/// A pattern is a square of values on the navigation grid that goes where its entity goes.
struct InfluencePatternDescription {
    Logic::Entity Entity;
    Quarvel::Team Team = Quarvel::Team::Unknown; ///< when the match began
    InfluenceType Type = InfluenceType::Influence;
    int Radius = 0; ///< nodes on each side of the one in the middle
};

struct InfluenceKey {
    Logic::Entity Entity;
    InfluenceType Type = InfluenceType::Influence;

    bool operator==(const InfluenceKey&) const = default;
    std::string ToString() const;
    struct Hash {
        std::size_t operator()(const InfluenceKey& key) const;
    };
};

/// A rectangle of the navigation grid, both corners included. It may reach beyond the grid.
struct SubGrid {
    glm::ivec2 Min{0};
    glm::ivec2 Max{0};

    static SubGrid Point(glm::ivec2 point) { return {point, point}; }
};

} // namespace Quarvel::Gameplay::Core::Logic
