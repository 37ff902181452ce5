/*
 * Turns effect requests into readable text. The text of a world effect nests that of its base
 * request, then adds the place and rotation as glm prints them.
 */
#include "simulation/shared/effect_data.h"

#include <glm/gtx/string_cast.hpp>

namespace Quarvel::Gameplay::Core::Logic {

std::string PlayEffectData::ToString() const {
    return fmt::format("Id: {0}, Prefix: {1}", Id, Prefix);
}

std::string StopEffectData::ToString() const {
    return fmt::format("Id: {0}, Prefix: {1}", Id, Prefix);
}

std::string PlayWorldEffectData::ToString() const {
    return fmt::format("BaseData: {0}, Position: {1}; Rotation: {2}", BaseData.ToString(),
                       glm::to_string(Position), glm::to_string(Rotation));
}

} // namespace Quarvel::Gameplay::Core::Logic
