/*
 * Describes explosions as text for people to read; the text of an explosion's state includes that
 * of its parameters.
 */
#include "simulation/combat/explosion_data.h"

#include <glm/gtx/string_cast.hpp>

#include "engine/text/format.h"

namespace Quarvel::Gameplay::Core::Logic {

using Engine::Text::ToText;

std::string ExplosionParams::ToString() const {
    // The label follows the flag, because Damage holds the healing when IsHealing is set.
    // DamageValue, the damage really dealt, isn't shown.
    return fmt::format("IsHealing: {0}, {1}: {2}, Force: {3}, Radius: {4}", ToText(IsHealing),
                       IsHealing ? "Heal Amount" : "Damage Amount", Damage, Force, Radius);
}

std::string ExplosionDynamicData::ToString() const {
    return fmt::format("IgnoredEntities: {0}, Params: {1}", IgnoredEntities.size(), Params.ToString());
}

std::string ExplosionActivationData::ToString() const {
    return fmt::format("Trigger: {0}, Position: {1}", ToText(Trigger), glm::to_string(Position));
}

} // namespace Quarvel::Gameplay::Core::Logic
