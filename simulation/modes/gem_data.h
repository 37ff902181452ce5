// Gems lie around, fly to a hero, are carried by him and fall when he dies.
#pragma once

#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct GemData {
    Entity AttractionHeroTarget;          ///< to whom it flies
    float LifeTime = 0;                   ///< seconds in play
    double TargetFullyAttractionTime = 0; ///< when it arrives, in seconds of the match
    glm::vec3 SpawnPosition{0};
    bool IsInBarriers = false;
    float InBarriersTime = 0; ///< seconds
};

// On a hero

/// An element of a buffer: a gem that he carries.
struct CharacterGem {
    Entity Gem;
};
struct HeroGemsData {
    glm::vec3 ValidPositionToThrow{0}; ///< where his gems can fall
    Entity AttractionGemEntity;        ///< the one that flies to him
};
/// Switched on while he touches a place where gems can't lie.
struct HeroInBarriers {
    static constexpr bool Enableable = true;
};

} // namespace Quarvel::Gameplay::Core::Logic
