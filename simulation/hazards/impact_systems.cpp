// What consumables do when they hit something.
#include "engine/physics/body.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

// Turns collisions into requests to explode. Both bodies of an event are looked at, so two such
// consumables that hit each other are both asked.
class ExplodeOnImpactSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (const CollisionEvent& event : Physics().CollisionEvents()) {
            for (Entity body : {event.EntityA, event.EntityB}) {
                if (!Entities().Has<ExplodeOnImpact>(body) || !Entities().Has<ExplosionEntityData>(body) ||
                    !IsEntityEnabled(body))
                    continue;
                // Not mandatory: a request that is already on the body, such as one of its fuse,
                // keeps its source.
                ExplosionUtils::RequestConsumableExplosion(Entities(), CreateCommandBuffer(), body,
                                                           EExplodableTriggerRequestSource::Impact);
            }
        }
    }
};
REGISTER_SYSTEM(ExplodeOnImpactSystem);

/// Lets sticky bodies cling to what they hit, but not to heroes.
class StickOnImpactSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (const CollisionEvent& event : Physics().CollisionEvents()) {
            // Each body is judged by itself, so two sticky ones may cling to each other in one
            // event.
            bool sticksA = MayStick(event.EntityA), sticksB = MayStick(event.EntityB);
            if (sticksA) TryStick(event.EntityA, event.EntityB);
            if (sticksB) TryStick(event.EntityB, event.EntityA);
        }
    }

    // A body that already clings to something is refused, so it keeps its first target. Sticky
    // data that is switched off, or has no target, doesn't count as clinging.
    bool MayStick(Entity body) const {
        if (!Entities().Has<StickOnImpact>(body) || !Entities().Has<PhysicsVelocity>(body)) return false;
        return !Entities().IsEnabled<StickyData>(body) || !Entities().Get<StickyData>(body).StickedTo;
    }

    // Call it only after MayStick, which makes sure of the StickOnImpact that is read here without
    // a test. A target without a collider, outside the filter or with a CharacterTag leaves the
    // sticker as it was.
    void TryStick(Entity sticker, Entity target) {
        auto* collider = Entities().Find<PhysicsCollider>(target);
        auto& filter = Entities().Get<StickOnImpact>(sticker).CollisionFilter;
        if (!collider || !filter.Accepts(collider->Filter) || Entities().Has<CharacterTag>(target)) return;
        SetOrAdd(sticker, JointCreationRequestData{sticker, target, CustomJointType::Sticky});
        // With StickyData in place, the target counts at once, and MayStick refuses further events
        // of this step. False means that it had to be added through the buffer.
        if (!SetOrAdd(sticker, StickyData{target, {}})) {
            Log::Warning(
                "Sticker {0} has no initial sticky data. Adding but it may lead to invalid behaviour",
                sticker.Index);
        }
    }

    /// A component that is there is switched on at once; else it comes with the next step.
    template<class T>
    bool SetOrAdd(Entity entity, const T& value) {
        auto* component = Entities().Find<T>(entity);
        if (component) {
            *component = value;
            Entities().SetEnabled<T>(entity, true);
        } else {
            CreateCommandBuffer().Add(entity, value);
        }
        // Tells whether the component was there before the call, not whether the value was stored.
        return component != nullptr;
    }
};
REGISTER_SYSTEM(StickOnImpactSystem);

} // namespace Quarvel::Gameplay::Core::Logic
