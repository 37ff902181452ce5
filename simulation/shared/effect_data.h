// Effects that an entity asks the players' views to play or to stop.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Played on the entity itself. An element of a buffer, as the others.
struct PlayEffectData {
    int Id = 0;
    int Prefix = 0;

    std::string ToString() const;
};
struct StopEffectData {
    int Id = 0;
    int Prefix = 0;

    std::string ToString() const;
};
/// Played at a place of its own.
struct PlayWorldEffectData {
    PlayEffectData BaseData;
    glm::vec3 Position{0};
    glm::quat Rotation{1, 0, 0, 0};

    std::string ToString() const;
};

/// There are requests to send.
struct EffectNetworkTrigger {};

} // namespace Quarvel::Gameplay::Core::Logic
