// Joints between sticky bodies and what they hit.
#include "engine/physics/body.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/sticky.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Joins the bodies that ask for it.
class JointsCreationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [body, request] : Entities().Each<const JointCreationRequestData>()) {
            // The request is switched off before it is checked, so one that lacks a body is
            // dropped rather than tried again in the next update.
            Entities().SetEnabled<JointCreationRequestData>(body, false);
            if (!request.EntityA || !request.EntityB) continue;
            Entity joint = JointUtils::CreateJoint(Entities(), CreateCommandBuffer(), request.EntityA,
                                                   request.EntityB, request.JointType);
            // Either of the two may be the sticky one, so both are looked at. A body that already
            // has a joint noted keeps that one, and nothing is noted if no joint came about.
            for (Entity joined : {request.EntityA, request.EntityB}) {
                auto* sticky = Entities().Find<StickyData>(joined);
                if (joint && sticky && !sticky->JointEntity) sticky->JointEntity = joint;
            }
        }
    }
};
REGISTER_SYSTEM(JointsCreationSystem);

/// Lets go of what was switched off.
class StyckyEntityJointWatchSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [body, sticky] : Entities().Each<const StickyData, With<StickOnImpact>>()) {
            if (IsEntityEnabled(sticky.StickedTo)) continue;
            // The joint goes with the buffer, but StickyData is switched off at once.
            JointUtils::BreakJoint(CreateCommandBuffer(), sticky.JointEntity);
            Entities().SetEnabled<StickyData>(body, false);
            // Adds a slight upward speed to whatever the body has; its other motion is kept.
            if (auto* velocity = Entities().Find<PhysicsVelocity>(body)) velocity->Linear.y += 0.01f;
        }
    }
};
REGISTER_SYSTEM(StyckyEntityJointWatchSystem);

} // namespace Quarvel::Gameplay::Core::Logic
