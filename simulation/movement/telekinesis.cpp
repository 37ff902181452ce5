#include "simulation/movement/telekinesis.h"

#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/framework/output_system.h"
#include "simulation/framework/perks.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(TelekinesisAbilityAuthoring);

void TelekinesisAbilityAuthoring::AddComponents(Baker& baker) {
    baker.Add(TelekinesisImmutableData{
        .TargetingRules = GrabConeSettings.TargetingRules,
        .GrabConeParameters = GrabConeSettings.ConeParameters,
        .GrabCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero(GrabCollisionFilter),
        .GrabVisibilityFilter =
            CollisionFilterUtils::ToCollisionFilterOrDefault(GrabConeSettings.VisibilityFilterPreset),
        .GrabTargetsSortingMethod = GrabConeSettings.TargetsSortingMethod,
        .CaptureData = CaptureSettings,
        .CarryData = {.VerticalOffset = CarrySettings.VerticalOffset,
                      .SlowingFactorMassCurve = SampledAnimationCurve(CarrySettings.SlowingFactorMassCurve),
                      .GrabForce = CarrySettings.GrabForce,
                      .GrabForceMassMultCurve = SampledAnimationCurve(CarrySettings.GrabForceMassMultCurve),
                      .PullingVelocityLimit = CarrySettings.PullingVelocityLimit,
                      .AngularVelocityMultCurve =
                          SampledAnimationCurve(CarrySettings.AngularVelocityMultCurve),
                      .DisruptionDistance = CarrySettings.DisruptionDistance},
        .ThrowData = ThrowSettings});
    baker.Add<TelekinesisDynamicData>();
    baker.AddBuffer<TargetWithDistance>();
    AddJudgement(baker, {.IsWorthUsing = IsWorthUsing, .UseAgain = UseAgain, .Rank = 5});
}

/// With something in his hands, the hero needs somebody to throw it at.
bool TelekinesisAbilityAuthoring::IsWorthUsing(const AbilityOccasion& now) {
    if (now.IsActivated) return IsAimed(now);
    return now.Find<TelekinesisDynamicData>()->TargetEntity && IsInRange(now);
}

PriorityAbilityUseResult TelekinesisAbilityAuthoring::UseAgain(const AbilityOccasion& now) {
    using enum PriorityAbilityUseResult;
    if (now.HealthPercent < 0.2f && now.Target.Distance > now.Range) return Reset;
    return IsWorthUsing(now) ? Use : Wait;
}

PERK_SCALES(TelekinesisGrabConeHeight, TelekinesisImmutableData, GrabConeParameters.Height);
PERK_SCALES(TelekinesisThrowVelocity, TelekinesisImmutableData, ThrowData.ThrowVelocity);

glm::vec3 TelekinesisAbilitySystemBase::GetGrabCenter(Entity object) const {
    QuarTransformAspect place(Entities(), object);
    return place.WorldPosition() + place.WorldRotation() * Entities().Get<PhysicsMass>(object).CenterOfMass;
}

void TelekinesisAbilitySystemBase::StopAbilityUsage(Entity ability, TelekinesisDynamicData& state,
                                                    AbilityCooldownData& cooldown, float cooldownTime) {
    CommandBuffer& commands = CreateCommandBuffer();
    commands.Remove<ControlledByTelekinesisTag>(std::exchange(state.TargetEntity, {}));
    StartCooldown(cooldown, cooldownTime);
    commands.Remove<AbilityActivatedTag>(ability);
    if (auto* request = Entities().Find<AbilityUseRequest>(ability))
        request->Phase = EAbilityUsagePhase::End;
    else
        commands.Add(ability, AbilityUseRequest{true, EAbilityUsagePhase::End});
}

/// The first use takes hold of an object, the next one throws it.
class TelekinesisUseAbilitySystem : public TelekinesisAbilitySystemBase {
    void OnUpdate() override {
        for (auto [ability, settings, data, owner, targets, request, cooldown, state] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, const Buffer<TargetWithDistance>, AbilityUseRequest,
                       AbilityCooldownData, TelekinesisDynamicData, With<ActiveAbilityData>>()) {
            // It has let go of an object, which is no new use.
            if (request.Phase == EAbilityUsagePhase::End) continue;
            if (IsAbilityActive(ability)) {
                Throw(settings.ThrowData, owner.Entity, targets, state);
                Entities().Get<Buffer<AbilityUsageTrigger>>(ability).push_back(
                    {EAbilityUsageTrigger::Triggered});
                StopAbilityUsage(ability, state, cooldown, data.Cooldown);
            } else if (Entities().Exists(state.TargetEntity) &&
                       !Entities().Has<ControlledByTelekinesisTag>(state.TargetEntity)) {
                Grab(settings.CaptureData, ability, owner.Entity, state);
                request.Phase = EAbilityUsagePhase::Start;
            }
        }
    }

    /// At the first target; ahead when there is none.
    void Throw(const TelekinesisThrowData& settings, Entity hero, const Buffer<TargetWithDistance>& targets,
               const TelekinesisDynamicData& state) {
        glm::vec3 direction = QuarTransformAspect(Entities(), hero).Forward();
        if (!targets.empty())
            direction = MathUtils::Normalize(PositionOf(targets[0].Target) - state.GrabWorldPoint);
        auto& velocity = Entities().Get<PhysicsVelocity>(state.TargetEntity);
        glm::vec3 acceleration = (direction * settings.ThrowVelocity - velocity.Linear) / DeltaTime();
        velocity.Linear += MathUtils::ClampMagnitude(acceleration, settings.MaxAcceleration) * DeltaTime();
        velocity.Angular = glm::vec3(0);
    }

    void Grab(const TelekinesisCaptureData& settings, Entity ability, Entity hero,
              TelekinesisDynamicData& state) {
        Entity object = state.TargetEntity;
        QuarTransformAspect place(Entities(), hero), objectPlace(Entities(), object);
        state.GrabStartOwnerRotation = place.WorldRotation();
        state.GrabStarRotation = objectPlace.WorldRotation();
        state.GrabWorldPoint = GetGrabCenter(object);

        // The hero keeps his distance from the near side of the object.
        glm::vec3 surface =
            GetClosestPointOnBounds(object, place.WorldPosition(), objectPlace.WorldPosition());
        float distance = glm::distance(surface, place.WorldPosition());
        if (distance < settings.MinDesiredDistance)
            distance = settings.MinDesiredDistance;
        else if (distance > settings.MaxDesiredDistance)
            distance = settings.MaxDesiredDistance;
        state.GrabStartDistance = glm::distance(surface, state.GrabWorldPoint) + distance;

        if (settings.TryChangeGrabbedOwnership && TeamUtils::GetTeam(Entities(), object) != Team::Unknown)
            DynamicOwnershipUtils::ChangeDynamicOwner(Entities(), object, hero,
                                                      TeamUtils::GetTeam(Entities(), ability));
        // At once: another hero may reach for it in this very step.
        Entities().Add(object, ControlledByTelekinesisTag{hero});
        CreateCommandBuffer().Add<AbilityActivatedTag>(ability);
    }

    /// On the way from one point to the other. The other one when the way doesn't meet the object.
    glm::vec3 GetClosestPointOnBounds(Entity object, const glm::vec3& from, const glm::vec3& to) const {
        for (const CastHit& hit : Physics().CastAll({.From = from, .To = to})) {
            if (hit.Entity == object) return hit.Position;
        }
        return to;
    }
};
REGISTER_SYSTEM(TelekinesisUseAbilitySystem);

class TelekinesisAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities()
                 .Each<const TelekinesisDynamicData, const OwnerCharacterImmutableData,
                       With<TelekinesisImmutableData, NetworkData>>()) {
            auto& output = Output<ITelekinesisOutputComponent>(owner.Entity);
            output.Set<"IsActivated">(Entities().Has<AbilityActivatedTag>(ability));
            output.Set<"TargetNetworkId">(TargetNetworkId(data.TargetEntity));
        }
    }
};
REGISTER_SYSTEM(TelekinesisAbilityOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
