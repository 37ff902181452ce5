/*
 * Puts throws into words. The text of a throw gives the velocities and the flag, then ends with
 * the text of its options.
 */
#include "simulation/physics/throw_data.h"

#include <glm/gtx/string_cast.hpp>

#include "engine/text/format.h"

namespace Quarvel::Gameplay::Core::Logic {

using Engine::Text::ToText;

std::string PhysicsThrowOptions::ToString() const {
    // The last label is ClearStickData although the field is ClearStickyData.
    return fmt::format("ClearCollisionEventsIgnoranceTag: {0}; ClearTriggerEventsIgnoranceTag: {1}; "
                       "ClearMassOverride: {2}; ClearStickData: {3}",
                       ToText(ClearCollisionEventsIgnoranceTag), ToText(ClearTriggerEventsIgnoranceTag),
                       ToText(ClearMassOverride), ToText(ClearStickyData));
}

std::string PhysicsThrowData::ToString() const {
    // The flag EnableEntityBeforeThrow appears as EnableEntityBeforeLaunch, which matters when
    // searching the output for it.
    return fmt::format(
        "LinearVelocity: {0}\n AngularVelocity: {1}\n EnableEntityBeforeLaunch: {2}\n Options: {3}",
        glm::to_string(LinearVelocity), glm::to_string(AngularVelocity), ToText(EnableEntityBeforeThrow),
        Options.ToString());
}

} // namespace Quarvel::Gameplay::Core::Logic
