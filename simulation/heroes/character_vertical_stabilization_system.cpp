/*
 * Sets the angular velocity that brings a tilted body back upright, stronger or weaker by a curve
 * over the tilt.
 */
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Turns tilted heroes upright. They don't spin: the controller turns them.
class CharacterVerticalStabilizationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, velocity, mass, settings] :
             Entities().Each<PhysicsVelocity, const PhysicsMass, const VerticalStabilizationData>()) {
            glm::vec3 angles = Math::ToEuler(QuarTransformAspect(Entities(), entity).WorldRotation());
            // The turn about the vertical axis is left out, so facing another way doesn't count as
            // tilt.
            glm::quat tilt = Math::FromEuler({angles.x, 0, angles.z});
            // The curve is read from 0 to 1: a tilt of 90 degrees reads it at 0.5.
            float gain = settings.AngularVelocityMultCurve.Evaluate(Math::Angle(tilt, Math::Identity) / 180);

            glm::vec3 back = Math::ToEuler(glm::inverse(tilt));
            // DeltaAngle picks the short way back, so 350 becomes -10. With a gain of 5 that makes
            // -50 degrees, or about -0.87 radians, per second.
            glm::vec3 turn(Math::DeltaAngle(0, back.x), 0, Math::DeltaAngle(0, back.z));
            velocity.Angular =
                glm::inverse(mass.InertiaOrientation) * (turn * (gain * Math::DegreesToRadians));
        }
    }
};
REGISTER_SYSTEM(CharacterVerticalStabilizationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
