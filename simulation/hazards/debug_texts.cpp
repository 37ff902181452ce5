// How the records of explosions, throws and effects read in the log while somebody looks for a fault.
#include <glm/gtx/string_cast.hpp>

#include "simulation/combat/explosion_data.h"
#include "simulation/physics/throw_data.h"
#include "simulation/shared/effect_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

// fmt would write a bool in lower case; the flags of the records here go through this function to
// read alike.
const char* Text(bool value) {
    return value ? "True" : "False";
}

} // namespace

std::string ExplosionParams::ToString() const {
    // One Damage field holds the amount in both cases, and only the label changes: with IsHealing
    // set the text begins with "IsHealing: True, Heal Amount: ". The unground and controls loss
    // times for characters are not part of the text.
    return fmt::format("IsHealing: {0}, {1}: {2}, Force: {3}, Radius: {4}", Text(IsHealing),
                       IsHealing ? "Heal Amount" : "Damage Amount", Damage, Force, Radius);
}

std::string ExplosionActivationData::ToString() const {
    // glm::to_string adds the type, as in vec3(1.000000, 2.000000, 3.000000).
    return fmt::format("Trigger: {0}, Position: {1}", Text(Trigger), glm::to_string(Position));
}

std::string ExplosionDynamicData::ToString() const {
    // Gives only the number of ignored entities, not which they are.
    return fmt::format("IgnoredEntities: {0}, Params: {1}", IgnoredEntities.size(), Params.ToString());
}

std::string PhysicsThrowOptions::ToString() const {
    // The adjacent literals form one format string, so the placeholders are counted across both
    // lines.
    return fmt::format("ClearCollisionEventsIgnoranceTag: {0}; ClearTriggerEventsIgnoranceTag: {1}; "
                       "ClearMassOverride: {2}; ClearStickData: {3}",
                       Text(ClearCollisionEventsIgnoranceTag), Text(ClearTriggerEventsIgnoranceTag),
                       Text(ClearMassOverride), Text(ClearStickyData));
}

std::string PhysicsThrowData::ToString() const {
    // Spreads over four lines of the log, with the options on the last.
    return fmt::format(
        "LinearVelocity: {0}\n AngularVelocity: {1}\n EnableEntityBeforeLaunch: {2}\n Options: {3}",
        glm::to_string(LinearVelocity), glm::to_string(AngularVelocity), Text(EnableEntityBeforeThrow),
        Options.ToString());
}

std::string PlayEffectData::ToString() const {
    return fmt::format("Id: {0}, Prefix: {1}", Id, Prefix);
}

std::string StopEffectData::ToString() const {
    return fmt::format("Id: {0}, Prefix: {1}", Id, Prefix);
}

std::string PlayWorldEffectData::ToString() const {
    // The vectors bring commas of their own, so the text cannot be split at commas.
    return fmt::format("BaseData: {0}, Position: {1}; Rotation: {2}", BaseData.ToString(),
                       glm::to_string(Position), glm::to_string(Rotation));
}

} // namespace Quarvel::Gameplay::Core::Logic
