#include "simulation/combat/explosion_data.h"

#include <glm/gtx/string_cast.hpp>

namespace Quarvel::Gameplay::Core::Logic {

namespace {

const char* Text(bool value) {
    return value ? "True" : "False";
}

} // namespace

std::string ExplosionParams::ToString() const {
    return fmt::format("IsHealing: {0}, {1}: {2}, Force: {3}, Radius: {4}", Text(IsHealing),
                       IsHealing ? "Heal Amount" : "Damage Amount", Damage, Force, Radius);
}

std::string ExplosionDynamicData::ToString() const {
    return fmt::format("IgnoredEntities: {0}, Params: {1}", IgnoredEntities.size(), Params.ToString());
}

std::string ExplosionActivationData::ToString() const {
    return fmt::format("Trigger: {0}, Position: {1}", Text(Trigger), glm::to_string(Position));
}

} // namespace Quarvel::Gameplay::Core::Logic
