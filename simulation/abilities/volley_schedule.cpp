/*
 * Fires an ability's consumables at once or spread over time. StartVolley decides by the delays of
 * the slots: without any it launches and starts the cooldown itself, otherwise it leaves a queue
 * of launch times on the ability. ContinueVolley works that queue off step by step. Both go
 * through Launch, which turns a run of slots into one request.
 */
#include "simulation/abilities/volley_schedule.h"

#include "simulation/abilities/ability_animation.h"
#include "simulation/abilities/missile_launch.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/health.h"

namespace Quarvel::Gameplay::Core::Logic {

bool ScheduledVolleySystemBase::StartVolley(Entity ability, const PrepareConsumable& prepare) {
    Entities().Get<AbilityUseRequest>(ability).Phase = EAbilityUsagePhase::Start;
    auto& slots = Entities().Get<MissileLaunchImmutableData>(ability).LaunchParams;
    // An empty slot list passes this test as well and gives a launch of count zero, cooldown
    // included.
    if (std::ranges::none_of(slots, [](const MissileLaunchParams& slot) { return slot.Delay > 0; })) {
        StartCooldown(Entities().Get<AbilityCooldownData>(ability),
                      Entities().Get<AbilityImmutableData>(ability).Cooldown);
        Launch(ability, 0, static_cast<int>(slots.size()), prepare);
        return false;
    }
    MissileDelayedLaunchData schedule;
    double time = World().Time.ElapsedTime;
    for (const MissileLaunchParams& slot : slots) {
        // Delays add up, each counting from the slot before: 0, 0.2 and 0.3 at time 10 give 10,
        // 10.2 and 10.5.
        time += slot.Delay;
        schedule.LaunchQueue.Add({static_cast<int>(schedule.LaunchQueue.size()), time});
    }
    Entities().Get<AbilityUsageRestrictionData>(ability).Activating = true;
    CreateCommandBuffer().Add(ability, schedule);
    return true;
}

void ScheduledVolleySystemBase::ContinueVolley(Entity ability, const PrepareConsumable& prepare) {
    Entity owner = Entities().Get<OwnerCharacterImmutableData>(ability).Entity;
    if (HpDataUtils::IsAlive(Entities(), owner)) {
        auto& queue = Entities().Get<MissileDelayedLaunchData>(ability).LaunchQueue;
        // Read before RemoveIf, which drops this entry when it is due. As long as no delay is
        // negative the times never fall, so what is due is a run from the front: with 10, 10.2 and
        // 10.5 queued, a step at 10.3 launches two slots from index 0.
        int next = queue[0].LaunchIndex;
        double now = World().Time.ElapsedTime;
        auto due = queue.RemoveIf([now](const auto& launch) { return launch.LaunchTime <= now; });
        if (due > 0) {
            Launch(ability, next, static_cast<int>(due), prepare);
            // Applied once for a step that launches something, however many consumables leave in
            // it.
            if (auto* animation = Entities().Find<AbilityOwnerAnimationData>(ability))
                AnimationDataUtils::Apply(Entities(), animation->TriggerAnimationData, owner);
        }
        if (!queue.empty()) return;
        StartCooldown(Entities().Get<AbilityCooldownData>(ability),
                      Entities().Get<AbilityImmutableData>(ability).Cooldown);
    }
    // Reached when the queue is empty or the owner is dead; only in the first case has the
    // cooldown been started.
    Entities().Get<AbilityUsageRestrictionData>(ability).Activating = false;
    CommandBuffer& commands = CreateCommandBuffer();
    commands.Remove<TargetLockData>(ability);
    commands.Remove<MissileDelayedLaunchData>(ability);
}

void ScheduledVolleySystemBase::Launch(Entity ability, int firstSlot, int count,
                                       const PrepareConsumable& prepare) {
    MissileLaunchRequest request = MissileLaunchUtils::CreateLaunchRequest(
        firstSlot, count, Entities().Get<MissileLaunchImmutableData>(ability), false,
        Entities().Get<ConsumableEntitiesData>(ability));
    auto& triggers = Entities().Get<Buffer<AbilityUsageTrigger>>(ability);
    for (const MissileLaunchRequest::Entry& entry : request.LaunchData) {
        prepare(entry.LaunchEntity);
        triggers.push_back({EAbilityUsageTrigger::Triggered});
    }
    CreateCommandBuffer().Add(ability, request);
}

} // namespace Quarvel::Gameplay::Core::Logic
