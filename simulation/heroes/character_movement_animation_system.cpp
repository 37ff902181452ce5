/*
 * Translates a hero's physical motion into the parameters that its animation reads. Each update
 * splits the horizontal velocity into a share along the hero's facing and one across it, and
 * divides both by the hero's top speeds, so that 1 means full speed. The turning speed is taken
 * from the movement state, where the controller's rotation step keeps it.
 */
#include "engine/physics/body.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/heroes/character_movement.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes run the way they move, step about when they turn on the spot, and lean into a curve.
class CharacterMovementAnimationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [hero, body, settings] :
             Entities()
                 .Each<const PhysicsVelocity, const AnimationImmutableData,
                       With<ControlledHeroData, ActiveHeroTag, LocalTransform>, IncludeDisabled>()) {
            QuarTransformAspect transform(Entities(), hero);
            glm::vec3 velocity = MathUtils::Flat(body.Linear), direction = MathUtils::Normalize(velocity);
            float speed = glm::length(velocity);
            float ahead = glm::dot(direction, MathUtils::Normalize(MathUtils::Flat(transform.Forward())));
            float aside = glm::dot(direction, MathUtils::Normalize(MathUtils::Flat(transform.Right())));
            // The divisor follows the direction while the sign comes from the cosine. Running
            // straight back at 3 with a BackMovementSpeed of 6 gives -1 * 3 / 6 = -0.5.
            float fullSpeed = ahead < 0 ? settings.BackMovementSpeed : settings.ForwardMovementSpeed;

            using QuarvelAnimationParameterUtils::SetFloat;
            SetFloat(Entities(), hero, EAnimationParameter::ForwardSpeed, ahead * speed / fullSpeed);
            SetFloat(Entities(), hero, EAnimationParameter::StrafeSpeed,
                     aside * speed / settings.SideMovementSpeed);
            auto* movement = Entities().Find<CharacterMovementDynamicData>(hero);
            // A hero without movement data counts as not turning. Rounding below makes a ratio of
            // 0.26 into 0.3 and one of 0.04 into 0.
            float turn = movement ? movement->TargetRotationSpeed / settings.TurnSpeed : 0;
            // In tenths: what dies away needn't be sent at every step.
            SetFloat(Entities(), hero, EAnimationParameter::TurnSpeed,
                     std::round(10 * glm::clamp(turn, -1.0f, 1.0f)) / 10);
        }
    }
};
REGISTER_SYSTEM(CharacterMovementAnimationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
