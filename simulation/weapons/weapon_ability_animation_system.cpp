/*
 * Feeds the aim parameters of the hero's animation from the state of his active weapon. For each
 * weapon it builds a pose of weight, horizontal and vertical aim, and writes all three values in
 * every step. It only reads the target and timers in WeaponDynamicData and changes nothing about
 * the weapon.
 */
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes point their weapons at what they aim at.
class WeaponAbilityAnimationSystem : public QuarvelSystemBase {
    struct Pose {
        float Weight = 0;
        float Horizontal = 0;
        float Vertical = 0;
    };

    void OnUpdate() override {
        for (auto [ability, weapon, settings, aim] :
             Entities()
                 .Each<const WeaponDynamicData, const WeaponImmutableData, const AimLogicData,
                       With<ActiveAbilityData>>()) {
            Entity hero = aim.AttackerCharacter;
            Pose pose;
            // While AimStayTimer runs, the weapon stays raised at the last known place. After that
            // the zero pose is written, which lowers it.
            if (weapon.Target || weapon.AimStayTimer > 0) pose = Aim(hero, weapon, settings.AimTime);

            using QuarvelAnimationParameterUtils::SetFloat;
            SetFloat(Entities(), hero, EAnimationParameter::AimWeight, pose.Weight);
            SetFloat(Entities(), hero, EAnimationParameter::AimHorizontal, pose.Horizontal);
            SetFloat(Entities(), hero, EAnimationParameter::AimVertical, pose.Vertical);
        }
    }

    // The weight follows the timer: with an aimTime of 0.5 and 0.2 seconds left, 1 - 0.4 gives
    // 0.6. Below 0 the timer is clamped, so the weight stays at 1.
    Pose Aim(Entity hero, const WeaponDynamicData& weapon, float aimTime) {
        QuarTransformAspect transform(Entities(), hero);
        auto target = QuarTransformAspect::Find(Entities(), weapon.Target);
        glm::vec3 to = target ? target->WorldPosition() : weapon.LastTargetPos;
        glm::vec3 from = transform.WorldPosition();
        auto* settings = Entities().Find<AnimationImmutableData>(hero);
        // The offset is given in the hero's own space and has to turn with him.
        if (settings) from += transform.WorldRotation() * settings->AimStartPointOffset;

        // The cross product of two unit vectors is as long as the sine of the angle between them.
        // Its parts along the hero's up and right axes split that into signed sideways and
        // vertical sines.
        glm::vec3 turn = glm::cross(transform.Forward(), MathUtils::Normalize(to - from));
        float aside = glm::dot(transform.Up(), turn), upward = -glm::dot(transform.Right(), turn);
        if (settings) {
            aside = CalculateAnimationAimValue(aside, settings->HorizontalAimMaxAngle,
                                               settings->HorizontalAimMaxParameterValue);
            upward = CalculateAnimationAimValue(upward, settings->VerticalAimMaxAngle,
                                                settings->VerticalAimMaxParameterValue);
        }
        // The weapon is raised while the time to aim runs down. Without such a time it stays down.
        return {1 - Math::Clamp01(weapon.AimTimer / aimTime), aside, upward};
    }

    // A sine of 0.5 is 30 degrees; with a maxAngle of 60 and a maxValue of 1 the result is 0.5.
    // Angles beyond maxAngle stay at maxValue.
    static float CalculateAnimationAimValue(float sine, float maxAngle, float maxValue) {
        // A limit of 0 switches this axis off and would otherwise be divided by.
        if (maxAngle <= 0 || maxValue <= 0) return 0;
        // Rounding can carry the sine slightly past 1, where asin gives NaN.
        float angle = std::asin(Math::Clamp(sine, -1, 1)) * Math::RadiansToDegrees;
        return Math::Clamp(angle / maxAngle, -1, 1) * maxValue;
    }
};
REGISTER_SYSTEM(WeaponAbilityAnimationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
