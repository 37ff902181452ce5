// The wind that blows over a level in waves.
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/forces.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/wind_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Hands the rules of the match to the level's own wind. A level without one stays calm.
class WindInitializeSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        Entity modifier = Entities().SingletonEntity<WindModifierStaticData>();
        if (!modifier) return;
        auto& settings = Entities().Get<WindModifierStaticData>(modifier);
        if (Entity wind = SceneObjectUtils::GetLinkEntity(Entities(), settings.LinkId)) {
            Entities().Add(wind, Entities().Get<WindModifierDynamicData>(modifier));
            Entities().Add(wind, settings);
        }
        Entities().Destroy(modifier);
    }
};
REGISTER_SYSTEM(WindInitializeSystem);

/// Waves and calm take turns. A wave pushes all bodies the same way; only gems stay where they are.
class WindsMatchModifierSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        if (Entities().SingletonEntity<FirstHeroesSpawnDelay>()) return;
        for (auto [entity, settings, wind] :
             Entities().Each<const WindModifierStaticData, WindModifierDynamicData>()) {
            if (wind.Angles.empty()) continue;
            wind.RemainingTime -= DeltaTime();
            wind.TimeFromStart += DeltaTime();
            if (wind.RemainingTime <= 0) {
                if (wind.IsInWave)
                    BeginCalm(settings, wind);
                else
                    BeginWave(settings, wind);
            }
            if (wind.IsInWave) PushBodies(entity, settings, wind.Force * GetStrength(settings, wind));
        }
    }

    /// The force is already that of the next wave.
    static void BeginCalm(const WindModifierStaticData& settings, WindModifierDynamicData& wind) {
        wind.IsInWave = false;
        wind.RemainingTime = wind.WasFirstWave ? settings.Timeout.GetRandomValue() : settings.FirstWaveTime;
        wind.WasFirstWave = true;
        wind.TimeFromStart = 0;
        float angle = wind.Angles[wind.CurrentForceIndex++];
        wind.Force = glm::vec3(std::cos(angle), 0, std::sin(angle)) * settings.Force.GetRandomValue();
    }

    /// Once all directions have had their turn, they come in another order.
    static void BeginWave(const WindModifierStaticData& settings, WindModifierDynamicData& wind) {
        wind.CurrentForceIndex %= static_cast<int>(wind.Angles.size());
        if (wind.CurrentForceIndex == 0) Random::Shuffle(wind.Angles);
        wind.IsInWave = true;
        wind.RemainingTime = settings.Duration.GetRandomValue();
        wind.TimeFromStart = 0;
    }

    /// A wave rises and falls. Without a time to do so it is there at once.
    static float GetStrength(const WindModifierStaticData& settings, const WindModifierDynamicData& wind) {
        float strength =
            Math::Min(wind.TimeFromStart / settings.FadeInTime, wind.RemainingTime / settings.FadeOutTime);
        return Math::Min(Math::Max(strength, 0), 1);
    }

    void PushBodies(Entity wind, const WindModifierStaticData& settings, const glm::vec3& force) {
        for (auto [body, collider, velocity, mass] :
             Entities().Each<const PhysicsCollider, PhysicsVelocity, const PhysicsMass, Without<GemData>>()) {
            if (collider.Filter == CollisionFilter::Zero()) continue;
            // Not a number without a force: then nobody is too fast.
            glm::vec3 along = force * (glm::dot(velocity.Linear, force) / glm::dot(force, force));
            if (glm::length(along) > settings.MaxSpeed) continue;
            if (auto* affection = Entities().Find<AffectionData>(body))
                AffectionUtils::SetAffector(*affection, wind, {}, World().Time.ElapsedTime, 0, true);
            float share = GetAirFactor(settings, body) *
                          PhysicsForceUtils::CollectForceMultipliers(Entities(), body, ImpactSource::Wind);
            LocalTransform place = QuarTransformAspect(Entities(), body).WorldTransform();
            PhysicsForceUtils::AddImpulse(velocity, mass, place, force * share * DeltaTime(), place.Position);
        }
    }

    /// How much more the wind does to those who don't stand on the ground.
    float GetAirFactor(const WindModifierStaticData& settings, Entity body) const {
        if (Entities().Has<CharacterTag>(body)) {
            bool isGrounded = Entities().Get<CharacterMovementDynamicData>(body).IsGrounded;
            return isGrounded ? 1 : settings.UngroundedCharactersMultiplier;
        }
        auto* part = Entities().Find<RagdollPartData>(body);
        auto* ground = part ? Entities().Find<GroundedSyncData>(part->Root) : nullptr;
        return !ground || ground->IsGrounded ? 1 : settings.UngroundedRagdollsMultiplier;
    }
};
REGISTER_SYSTEM(WindsMatchModifierSystem);

} // namespace Quarvel::Gameplay::Core::Logic
