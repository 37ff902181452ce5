// A level preset that has a say in the simulation. Those that change the start record of the match come
// first, see ISharedLevelPreset.
#pragma once

#include "simulation/framework/logic_config.h"

namespace Quarvel::Gameplay::Core::Logic {

class ILogicLevelPreset {
public:
    virtual ~ILogicLevelPreset() = default;
    /// Gives the level's own entity its part of the rules, or makes entities beside it.
    virtual void Initialize(const NewEntity& level) = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
