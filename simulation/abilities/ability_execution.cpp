/*
 * Keeps one record per ability in a buffer on the target: a new ability adds its record, and a
 * known one only has its Time set back to REMOVE_TIME.
 */
#include "simulation/abilities/ability_execution.h"

namespace Quarvel::Gameplay::Core::Logic {

void AbilityExecutionDataUtils::CheckExecution(const EntityManager& entities, CommandBuffer& commands,
                                               Entity target, Entity ability) {
    auto* records = entities.Find<Buffer<AbilityExecutionData>>(target);
    // Without a buffer there is nothing to write into, so the record goes through the command
    // buffer.
    if (!records) {
        commands.Append(target, AbilityExecutionData{.AbilityEntity = ability});
        return;
    }
    auto record = std::find_if(records->begin(), records->end(), [&](const AbilityExecutionData& record) {
        return record.AbilityEntity == ability;
    });
    if (record == records->end())
        records->push_back({.AbilityEntity = ability});
    else
        record->Time = AbilityExecutionData::REMOVE_TIME;
}

} // namespace Quarvel::Gameplay::Core::Logic
