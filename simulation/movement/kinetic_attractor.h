// Draws bodies to a row of points before the hero.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Metres and seconds.
struct KineticAttractorAbilityImmutableData {
    float Distance = 3; ///< of the points from the hero
    float Time = 0.5f;
    float Force = 5000;
    float Radius = 5; ///< bodies farther away are let go
    float StopDistance = 1;
    float VerticalOffset = 0;
    float DistanceDampeningFactor = 2; ///< nearer than this, a body slows down
    float SpacingMultiplier = 1;
    bool UseRelativePosition = false; ///< the points move with the hero
    int Maxtargets = 8;
};
struct KineticAttractorAbilityDynamicData {
    FixedList<Entity, 15> Targets;
    bool HasHero = false; ///< there is one among those it would draw now
};

/// Switched on for a body while it is drawn.
struct KineticAttractorData {
    static constexpr bool Enableable = true;
    KineticAttractorAbilityImmutableData ImmutableData;
    Entity Ability;
    Entity Owner;
    float TimeLeft = 0;
    glm::vec3 AttractPosition{0};
};

} // namespace Quarvel::Gameplay::Core::Logic
