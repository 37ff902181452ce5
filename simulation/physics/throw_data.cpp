#include "simulation/physics/throw_data.h"

#include <glm/gtx/string_cast.hpp>

namespace Quarvel::Gameplay::Core::Logic {

namespace {

const char* Text(bool value) {
    return value ? "True" : "False";
}

} // namespace

std::string PhysicsThrowOptions::ToString() const {
    return fmt::format("ClearCollisionEventsIgnoranceTag: {0}; ClearTriggerEventsIgnoranceTag: {1}; "
                       "ClearMassOverride: {2}; ClearStickData: {3}",
                       Text(ClearCollisionEventsIgnoranceTag), Text(ClearTriggerEventsIgnoranceTag),
                       Text(ClearMassOverride), Text(ClearStickyData));
}

std::string PhysicsThrowData::ToString() const {
    return fmt::format(
        "LinearVelocity: {0}\n AngularVelocity: {1}\n EnableEntityBeforeLaunch: {2}\n Options: {3}",
        glm::to_string(LinearVelocity), glm::to_string(AngularVelocity), Text(EnableEntityBeforeThrow),
        Options.ToString());
}

} // namespace Quarvel::Gameplay::Core::Logic
