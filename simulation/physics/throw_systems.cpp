// Throws whoever has a PhysicsThrowData.
#include "engine/physics/body.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/sticky.h"
#include "simulation/physics/throw_data.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// A throw is a request that is used up in the update that handles it. Bodies with a
// PhysicsThrowTimerData are passed over until PhysicsThrowTimerSystem takes it away.
class PhysicsThrowSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // Disabled bodies are included, since the throw itself may be what enables them.
        for (auto [body, data, velocity] : Entities()
                                               .Each<const PhysicsThrowData, PhysicsVelocity,
                                                     Without<PhysicsThrowTimerData>, IncludeDisabled>()) {
            if (data.EnableEntityBeforeThrow) SetEntityEnabled(body, true);
            // A body that is still disabled is neither freed nor given a velocity, yet it loses
            // its throw data all the same.
            if (IsEntityEnabled(body)) {
                // Freeing has to come first: PrepareForLaunch sets the velocity to zero and would
                // wipe out the launch.
                Free(body, data.Options);
                velocity = {data.LinearVelocity, data.AngularVelocity};
            }
            MarkTeleporting(body);
            // At once: another throw may be on its way already.
            Entities().Remove<PhysicsThrowData>(body);
        }
    }

    void Free(Entity body, const PhysicsThrowOptions& options) {
        if (options.ClearCollisionEventsIgnoranceTag) Entities().Remove<IgnoreCollisionEvents>(body);
        if (options.ClearTriggerEventsIgnoranceTag) Entities().Remove<IgnoreTriggerEvents>(body);
        if (options.ClearMassOverride) Entities().Remove<PhysicsMassOverride>(body);
        if (options.ClearStickyData) StickyObjectUtils::PrepareForLaunch(Entities(), body);
    }
};
REGISTER_SYSTEM(PhysicsThrowSystem);

class PhysicsThrowTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [body, data] : Entities().Each<PhysicsThrowTimerData, IncludeDisabled>()) {
            // With a timer of 0.05 and steps of 0.02 it goes to 0.03, 0.01 and -0.01, so the wait
            // ends in the third update.
            data.Timer -= DeltaTime();
            // A disabled body doesn't wait out its time; its timer goes in the first update that
            // finds it so.
            if (data.Timer <= 0 || !IsEntityEnabled(body)) Entities().Remove<PhysicsThrowTimerData>(body);
        }
    }
};
REGISTER_SYSTEM(PhysicsThrowTimerSystem);

/// Mechanisms of the level that throw their body again and again.
class DynamicBodyThrowerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        double now = World().Time.ElapsedTime;
        for (auto [thrower, settings, timer] :
             Entities()
                 .Each<const DynamicBodyThrowerData, LaunchTimerData, With<LocalTransform, LocalToWorld>>()) {
            // Without a body the launch time stays as it is, so a mechanism that gets one later
            // needn't wait another cooldown.
            if (now < timer.NextLaunchTime || !settings.ThrowableEntity) continue;
            // Counted from now, not from the planned time, so missed launches don't pile up:
            // planned for 10, run at 10.3 with a cooldown of 2, the next is due at 12.3.
            timer.NextLaunchTime = now + settings.Cooldown;
            Throw(QuarTransformAspect(Entities(), thrower), settings);
        }
    }

    void Throw(const QuarTransformAspect& thrower, const DynamicBodyThrowerData& settings) {
        glm::quat rotation = thrower.WorldRotation();
        QuarTransformAspect(Entities(), settings.ThrowableEntity)
            .SetWorldPosition(thrower.WorldPosition() + rotation * settings.LaunchOffset);
        MarkTeleporting(settings.ThrowableEntity);
        PhysicsThrowData data = settings.LaunchData;
        // Only z of the authored velocity counts: (1, 2, 8) becomes a speed of 8 along the
        // thrower's own z axis. The angular velocity is passed on as authored.
        data.LinearVelocity = rotation * glm::vec3(0, 0, data.LinearVelocity.z);
        // This only files the request; PhysicsThrowSystem sets the velocity when it handles the
        // body.
        Entities().Add(settings.ThrowableEntity, data);
    }
};
REGISTER_SYSTEM(DynamicBodyThrowerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
