/*
 * Builds the two forms of detector: one on the entity itself and one on a separate sphere entity.
 * Init makes the separate one switched off, gives it its tags and then lets the derived class add
 * to it. CreateTriggerEntity does the common work and, given a master, links the two entities in
 * both directions. The work goes through the command buffer that the caller supplies.
 */
#include "simulation/setup/authoring/detection_trigger_authoring.h"

#include "simulation/basics/entity_creation.h"
#include "simulation/basics/ownership.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(DetectionTriggerAuthoring);

// The detector reference points back to the entity itself, so code that follows DetectorEntityData
// works for both forms. No collider is added, as the entity is expected to have a shape.
void AddDetection(const NewEntity& entity, bool isEnabled) {
    entity.Add(DetectorEntityData{entity.Entity});
    entity.Add<DetectionTriggerData>();
    entity.Add<Buffer<DetectionTriggerStimulus>>();
    entity.Add<EnabledStateTag>();
    // The tag is added even for a detector that starts off; its enabled state tells the
    // difference, so it has to be added before it is set.
    entity.Buffer->SetEnabled<EnabledStateTag>(entity.Entity, isEnabled);
}

void DetectionTriggerAuthoring::Init(const NewEntity& owner) {
    Entity detector = CreateTriggerEntity(*owner.Buffer, owner.Scene(), owner.Entity, true);
    owner.Buffer->Add(detector, GameplayTagUtils::CreateTagsInitializationData(_triggerTags));
    // Runs last, so a derived class can build on a detector that already has its collider, rules
    // and tags.
    InitializeTrigger(owner, detector);
}

Entity DetectionTriggerAuthoring::CreateTriggerEntity(CommandBuffer& commands, Entity scene, Entity master,
                                                      bool isSwitchedOff) const {
    Entity detector =
        EntityCreationUtils::CreateEntity(scene, commands, EntityCreationUtils::ComponentFlags::Dynamic);
    // The collider raises trigger events instead of collisions, so bodies pass through the sphere
    // and aren't pushed.
    commands.Add(detector,
                 PhysicsCollider(SphereShape{.Radius = _radius},
                                 CollisionFilterUtils::ToCollisionFilterOrZero(_targetsFilterPreset),
                                 {.Friction = 0, .Response = CollisionResponse::RaiseTriggerEvents}));
    commands.Add(detector, _targetingRules);
    commands.Add(detector, DetectionTriggerData{_radius});
    commands.Add<Buffer<DetectionTriggerStimulus>>(detector);
    commands.Add<EnabledStateTag>(detector);
    // Two switches are set, the state tag and the disabling of the whole entity. Waking the
    // detector means undoing both.
    if (isSwitchedOff) {
        commands.SetEnabled<EnabledStateTag>(detector, false);
        commands.SetDisabled(detector, true);
    }
    if (master) {
        commands.Add(detector, MasterEntityData{master});
        // Without this pairing the detector keeps its link to the master but isn't tied to its
        // movement.
        if (_followMaster) commands.Add(detector, TransformAlwaysPairingData{master});
        commands.Add(master, DetectorEntityData{detector});
    }
    return detector;
}

} // namespace Quarvel::Gameplay::Core::Logic
