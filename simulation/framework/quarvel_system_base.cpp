/*
 * Carries a system through the start and end of a match and gives it shared helpers for enabling
 * entities, moving detectors and deciding the result. Starting runs InitializeInternal and sets
 * _isStarted; stopping or destruction leads to Cleanup, which that flag guards. Enabling and
 * teleporting act at once, while changes made through a command buffer wait for the end of the
 * step.
 */
#include "simulation/framework/quarvel_system_base.h"

#include "simulation/basics/collider_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// On the timer, from the decision of a match to the end of that step.
struct JustDecidedTag {};

} // namespace

void QuarvelSystemBase::OnStartRunning() {
    if (NeedCleanupOnInitialize()) Cleanup();
    InitializeInternal();
    _isStarted = true;
}

// Stop and destroy may both come here; the flag makes the second call do nothing. The match
// entities are already destroyed when CleanupInternal runs, so an override must not use them.
void QuarvelSystemBase::Cleanup() {
    if (!_isStarted) return;
    for (Entity entity : std::exchange(_matchEntities, {}))
        Entities().Destroy(entity);
    _isStarted = false;
    CleanupInternal();
}

CommandBuffer& QuarvelSystemBase::CreateCommandBuffer() {
    if (!_commandBuffers) _commandBuffers = &World().GetSystem<EndFixedStepCommandBufferSystem>();
    return _commandBuffers->CreateCommandBuffer();
}

// An entity without the tag can't be switched off, so it counts as enabled as long as it exists.
bool QuarvelSystemBase::IsEntityEnabled(const EntityManager& entities, Entity entity) {
    if (!entities.Has<EnabledStateTag>(entity)) return entities.Exists(entity);
    return entities.IsEnabled<EnabledStateTag>(entity);
}

void QuarvelSystemBase::SetEntityEnabled(EntityManager& entities, Entity entity, bool enabled) {
    entities.SetEnabled<EnabledStateTag>(entity, enabled);
    // Only tagged entities are reported, and these need NetworkData. The singleton buffer comes
    // from StartCycleSystem, so it must have started first. Setting the same state again adds
    // another record.
    if (!entities.Has<SyncEnabledStateTag>(entity)) return;
    auto& output = entities.GetSingleton<Buffer<SyncEnabledStateOutput>>();
    output.push_back({enabled, entities.Get<NetworkData>(entity).Id});
}

void QuarvelSystemBase::SetEnabled(Entity ragdoll, const RagdollChildEntityData& parts, bool enabled) {
    SetEntityEnabled(ragdoll, enabled);
    for (const BodyPartData& part : parts)
        SetEntityEnabled(part.Entity, enabled);
}

void QuarvelSystemBase::TryActivateDetector(Entity owner, float detectionRadius, bool moveToOwner) {
    auto* detector = Entities().Find<DetectorEntityData>(owner);
    if (!detector || !detector->Entity) return;
    // The radius is set before the detector is enabled, so it doesn't start with the old size.
    ColliderUtils::SetSphereRadius(Entities().Get<PhysicsCollider>(detector->Entity), detectionRadius);
    TryChangeDetectorActiveState(owner, true, moveToOwner);
}

void QuarvelSystemBase::TryChangeDetectorActiveState(Entity owner, bool isActive, bool moveToOwner) {
    auto* detector = Entities().Find<DetectorEntityData>(owner);
    if (!detector || !detector->Entity) return;
    SetEntityEnabled(detector->Entity, isActive);
    if (isActive && moveToOwner) TryTeleportDetectorToOwner(owner, detector->Entity);
}

void QuarvelSystemBase::TryTeleportDetectorToOwner(Entity owner, Entity detector) {
    QuarTransformAspect(Entities(), detector).SetWorldPosition(PositionOf(owner));
}

glm::vec3 QuarvelSystemBase::PositionOf(Entity entity) const {
    return QuarTransformAspect(Entities(), entity).WorldPosition();
}

void QuarvelSystemBase::FinishGame(Team winner) {
    Entity timer = Entities().SingletonEntity<BattleTimerData>();
    // FinishBattleData arrives only when the commands are played. Until then the tag, added at
    // once, turns away a second call in the same step; afterwards the data itself does.
    if (!timer || Entities().Has<FinishBattleData>(timer) || Entities().Has<JustDecidedTag>(timer)) return;
    Entities().Add<JustDecidedTag>(timer);
    CommandBuffer& commands = CreateCommandBuffer();
    commands.Add(timer, FinishBattleData{winner});
    commands.Remove<JustDecidedTag>(timer);
}

// The base start isn't called, so InitializeInternal doesn't run and IsStarted stays false.
void QuarvelInitializationSystemBase::OnStartRunning() {
    Enabled = false;
    Initialize();
}

void QuarvelAISystemBase::OnStartRunning() {
    QuarvelSystemBase::OnStartRunning();
    _random = Random::Xorshift(Seed);
}

} // namespace Quarvel::Gameplay::Core::Logic
