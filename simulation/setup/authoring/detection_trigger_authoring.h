// Detectors: what an entity, or a place of the level, notices around it.
#pragma once

#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/teams.h"
#include "simulation/framework/logic_config.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The entity becomes its own detector: it notices what touches its shape.
void AddDetection(const NewEntity& entity, bool isEnabled);

/// The entity gets a detector that is an entity of its own, a sphere. It waits until its owner needs it.
class DetectionTriggerAuthoring : public BaseLogicAuthoring {
public:
    void Init(const NewEntity& owner) final;

protected:
    /// What a particular kind of detector needs besides.
    virtual void InitializeTrigger(const NewEntity& /*owner*/, Entity /*detector*/) {}
    /// The master may be null.
    Entity CreateTriggerEntity(CommandBuffer& commands, Entity scene, Entity master,
                               bool isSwitchedOff) const;

private:
    TargetingRulesData _targetingRules;
    Ref<CollisionFilterPreset> _targetsFilterPreset; ///< without one it notices nothing
    float _radius = 1;
    bool _followMaster = true;
    std::vector<EGameplayTag> _triggerTags;
    FIELDS(DetectionTriggerAuthoring, _targetingRules, _targetsFilterPreset, _radius, _followMaster,
           _triggerTags);
};

} // namespace Quarvel::Gameplay::Core::Logic
