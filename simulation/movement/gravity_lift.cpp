/*
 * Places lifts on the ground under a hero and lets them carry bodies upwards for a limited time.
 * The first system reacts to the use: it moves the lifts into place, gives them timers and
 * parameters and enables them. The second works at each update on what the lifts then carry: it
 * takes away those whose ActiveTimerData is gone, and pushes and claims the bodies that touch the
 * others. The components on the lift are all that links the two, so whatever the second needs has
 * to be put there by Activate.
 */
#include "simulation/movement/gravity_lift.h"

#include "foundation/contracts/hard_code_ids.h"
#include "simulation/abilities/ability_execution.h"
#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/firm_ground.h"
#include "simulation/abilities/missile_launch.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/buff_data.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/physics/touches.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class GravityLiftAbilityAuthoring : public AbilityAuthoring {
    GravityLiftAbilityImmutableData _data;
    Curve _levitationForceHeightDependency;
    Curve _levitationVelocityLimitToHeightDependency;
    Ref<CollisionFilterPreset> _deploymentSurfacePreset; ///< without one, everything is ground

    void AddComponents(Baker& baker) override {
        GravityLiftParametersData& elevation = _data.ElevationParameters;
        // Push evaluates these curves over the share of MaxHeight, from 0 at the lift to 1 at the
        // top.
        elevation.LevitationForceHeightDependency = SampledAnimationCurve(_levitationForceHeightDependency);
        elevation.LevitationVelocityLimitToHeightDependency =
            SampledAnimationCurve(_levitationVelocityLimitToHeightDependency);
        _data.DeploymentSurfaceFilter =
            CollisionFilterUtils::ToCollisionFilterOrDefault(_deploymentSurfacePreset);
        baker.Add(_data);
        AddJudgement(baker, {.IsWorthUsing = IsWorthUsing, .Reach = LongestLeap, .Rank = 9});
    }

    // Within 5 metres a bot doesn't spend a lift on getting closer.
    static bool IsWorthUsing(const AbilityOccasion& now) { return now.Enemy.Distance > 5 && IsInRange(now); }

    FIELDS(GravityLiftAbilityAuthoring, FIELD_AS(_data.ElevationParameters.MaxHeight, "_maxHeight"),
           FIELD_AS(_data.ElevationParameters.AerialDragXZ, "_aerialDragXZ"),
           FIELD_AS(_data.ElevationParameters.LevitationForce, "_levitationForce"),
           FIELD_AS(_data.ElevationParameters.LevitationVelocityLimit, "_levitationVelocityLimit"),
           _levitationForceHeightDependency, _levitationVelocityLimitToHeightDependency,
           _deploymentSurfacePreset, FIELD_AS(_data.DeploymentTime, "_deploymentTime"),
           FIELD_AS(_data.Duration, "_duration"));
};
REGISTER_CONTENT(GravityLiftAbilityAuthoring);

PERK_SCALES(GravityLiftVelocityLimit, GravityLiftAbilityImmutableData,
            ElevationParameters.LevitationVelocityLimit);
PERK_SCALES(GravityLifForce, GravityLiftAbilityImmutableData, ElevationParameters.LevitationForce);

/// Puts lifts on the ground below the hero.
class GravityLiftAbilitySystem1
    : public UsedAbilitySystem<GravityLiftAbilityImmutableData, MissileLaunchImmutableData,
                               ConsumableEntitiesData> {
    // A hero higher than this above the ground gets no lifts.
    static constexpr float MaxDropHeight = 200;

    void Use(Entity ability, Entity hero) override {
        auto& settings = Entities().Get<GravityLiftAbilityImmutableData>(ability);
        auto& launch = Entities().Get<MissileLaunchImmutableData>(ability);
        // Asks for one lift for each set of launch parameters, beginning with the first.
        MissileLaunchRequest lifts =
            MissileLaunchUtils::CreateLaunchRequest(0, static_cast<int>(launch.LaunchParams.size()), launch,
                                                    false, Entities().Get<ConsumableEntitiesData>(ability));
        for (const MissileLaunchRequest::Entry& entry : lifts.LaunchData) {
            if (PutDown(entry, hero, settings.DeploymentSurfaceFilter))
                Activate(entry.LaunchEntity, settings);
        }
        // Lasts as long as the lifts do: 0.5 to deploy and 5 of duration make 5.5. It starts even
        // if no lift found ground.
        CreateCommandBuffer().Add(ability, ActiveTimerData{settings.DeploymentTime + settings.Duration});
    }

    /// False where there is no ground.
    bool PutDown(const MissileLaunchRequest::Entry& lift, Entity hero, const CollisionFilter& groundFilter) {
        QuarTransformAspect owner(Entities(), hero);
        glm::vec3 from = owner.WorldPosition();
        // The ray falls from the hero and not from the lift's own place, so a lift beside a ledge
        // takes its height from the ground under him.
        auto ground = FindFirmGround(
            Entities(), {.From = from, .To = from - glm::vec3(0, MaxDropHeight, 0), .Filter = groundFilter});
        if (!ground) return false;
        // Only the turn about the vertical axis is used. A tilted hero would otherwise lift the
        // offsets off the ground or sink them into it.
        glm::quat yaw = Math::FromEuler({0, Math::ToEuler(owner.WorldRotation()).y, 0});
        QuarTransformAspect(Entities(), lift.LaunchEntity)
            .SetWorldPosition(ground->Position + yaw * lift.LaunchParams.Offset);
        MarkTeleporting(lift.LaunchEntity);
        return true;
    }

    void Activate(Entity lift, const GravityLiftAbilityImmutableData& settings) {
        ConsumableUtils::TrySetConsumableTrigger(Entities(), lift, EConsumableTrigger::Activate);
        ConsumableUtils::TrySetConsumableState(Entities(), lift, EConsumableState::Active);
        CommandBuffer& commands = CreateCommandBuffer();
        // Elevate passes over a lift as long as it has this component. Without a deployment time
        // it carries bodies from the start.
        if (settings.DeploymentTime > 0) commands.Add(lift, DelayedActivationData{settings.DeploymentTime});
        // Needed on each lift that gets enabled: GravityLiftSystem takes away an enabled one that
        // has no timer. The deployment is added so that it doesn't shorten the time of carrying.
        commands.Add(lift, ActiveTimerData{settings.DeploymentTime + settings.Duration});
        // Elevate reads the parameters from the lift, not from the ability, and does nothing
        // without them.
        commands.Add(lift, settings.ElevationParameters);
        SetEntityEnabled(lift, true);
    }
};
REGISTER_SYSTEM(GravityLiftAbilitySystem1);

/// Lifts carry up whatever is in them, until their time is over.
class GravityLiftSystem : public AbilitySystemBase {
    void OnUpdate() override {
        for (auto [lift] : Entities()
                               .Each<With<GravityLiftConsumableTag, ConsumableDynamicData, EnabledStateTag>,
                                     Without<ActiveTimerData>>())
            TakeAway(lift);
        for (auto [lift, body] : TouchesOf<GravityLiftConsumableTag>(Entities()))
            Elevate(lift, body);
    }

    void Elevate(Entity lift, Entity body) {
        auto* settings = Entities().Find<GravityLiftParametersData>(lift);
        auto* velocity = Entities().Find<PhysicsVelocity>(body);
        std::optional place = QuarTransformAspect::Find(Entities(), body);
        // A body held by telekinesis or marked to ignore lifts is neither pushed nor claimed, and
        // the same goes for all bodies while the lift deploys.
        if (!settings || !velocity || !place || Entities().Has<DelayedActivationData>(lift) ||
            Entities().Has<GravityLiftIgnoreTag>(body) || Entities().Has<ControlledByTelekinesisTag>(body))
            return;
        float height = place->WorldPosition().y - PositionOf(lift).y;
        Push(*settings, height, velocity->Linear);
        // Also for a body that Push left alone because it rises fast enough: touching the lift is
        // what counts.
        Claim(lift, body);
    }

    void Push(const GravityLiftParametersData& settings, float height, glm::vec3& velocity) {
        float speedLimit = 0;
        float force = 0;
        if (settings.MaxHeight > 0) {
            // At 6 of 8 metres the share is 0.75. If the curve gives 0.5 there and the limit is
            // 10, bodies are pushed up to a speed of 5. Below the lift the share stays 0, above
            // the top 1.
            float share = Math::Clamp01(height / settings.MaxHeight);
            speedLimit = settings.LevitationVelocityLimitToHeightDependency.Evaluate(share) *
                         settings.LevitationVelocityLimit;
            // Authored so that it counts per step.
            force = settings.LevitationForceHeightDependency.Evaluate(share) * settings.LevitationForce *
                    HardCodeIds::ServerFixedTime;
        } else {
            // Limit and force stay 0, so a falling body still gets the drag below but no lift.
            Log::Error("Gravity lift logic error: max height {0} is invalid!", settings.MaxHeight);
        }
        // A body at the limit or above is left as it is, without drag either. The limit isn't a
        // cap: at 4.9 of 5, a push of 0.3 still leads to 5.2, and the next one waits until the
        // body is slower.
        if (!(velocity.y < speedLimit)) return;
        if (settings.AerialDragXZ > 0) {
            // Takes a fixed amount off the horizontal speed and stops at zero, so the drag can't
            // turn a body round. At 3 per second and a step of 0.05 that is 0.15.
            glm::vec2 ground = MathUtils::MoveTowards(MathUtils::OnGround(velocity), glm::vec2(0),
                                                      settings.AerialDragXZ * DeltaTime());
            velocity = {ground.x, velocity.y, ground.y};
        }
        // The force already contains one step length; this is the second factor of time, and
        // authored values rely on both.
        velocity.y += force * DeltaTime();
    }

    /// The body belongs to the lift's hero now, and takes part in what his ability gives.
    void Claim(Entity lift, Entity body) {
        auto* master = Entities().Find<MasterEntityData>(lift);
        // A lift without a master still claims the body, with an empty entity as the ability.
        Entity ability = master ? master->Entity : Entity();
        ApplyBuffs(ability, body);
        // Executions are checked for heroes only; buffs and the affector apply to other bodies
        // too.
        if (Entities().Has<HeroImmutableData>(body))
            AbilityExecutionDataUtils::CheckExecution(Entities(), CreateCommandBuffer(), body, ability);
        auto* owner = Entities().Find<OwnerCharacterImmutableData>(lift);
        AffectionUtils::TrySetAffector(Entities(), body, owner ? owner->Entity : Entity(), ability,
                                       World().Time.ElapsedTime, 0, true);
    }
};
REGISTER_SYSTEM(GravityLiftSystem);

} // namespace Quarvel::Gameplay::Core::Logic
