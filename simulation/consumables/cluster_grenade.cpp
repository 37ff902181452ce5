/*
 * Makes an exploded grenade throw its fragments outward in a ring, each with an explosion of its
 * own. The settings are baked on the ability, and the initialization system passes them on to its
 * grenades, which must happen before the first blast. PostExplosionClusterActiveData on the
 * grenade is the signal: it is baked switched off, carries the place and the owner of the blast
 * while it is on, and is switched off again once the fragments are on their way.
 */
#include "simulation/consumables/cluster_grenade.h"

#include "engine/physics/body.h"
#include "foundation/configs/player_configs.h"
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/linking.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/ability_explosion_authoring.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/throw_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Each grenade splits into fragments that explode in turn.
class ClusterGrenadeAbilityAuthoring : public AbilityAuthoring,
                                       public ISubConsumablesDataProvider,
                                       public IMatchAbilityParamProvider {
public:
    // The ring itself goes by the fragments that the grenade really has, not by this number.
    int ChildrenAmount() const override { return _clusterFragmentationSettings.PartsCount; }
    MatchParamType Type() const override { return _type; }
    // Uses the same perk as the data baked in AddComponents; if the two differed, the damage
    // reported here wouldn't match that of the fragments.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        return _clusterFragmentExplosionParams.GetDamage(hero, level,
                                                         PerkModifierType::ClusterGrenadeFragmentsDamage);
    }

private:
    struct ClusterFragmentationSettings {
        int PartsCount = 0;
        glm::vec2 StartOffsetFromExplosion{0}; ///< metres outward and up
        float LaunchDistance = 0;
        glm::vec3 LaunchDirection{0};
        float ExplosionDelay = 0;
        FIELDS(ClusterFragmentationSettings, PartsCount, StartOffsetFromExplosion, LaunchDistance,
               LaunchDirection, ExplosionDelay);
    };
    ClusterFragmentationSettings _clusterFragmentationSettings;
    AbilityExplosionParams _clusterFragmentExplosionParams;
    MatchParamType _type = MatchParamType::Damage;

    void AddComponents(Baker& baker) override {
        const auto& [parts, offset, distance, direction, delay] = _clusterFragmentationSettings;
        // Worked out for a single fragment that flies Forward. Only the length is kept, because
        // Throw gives each fragment a direction of its own.
        glm::vec3 velocity = PhysicsUtils::CalculateThrowForce(offset.y, distance, direction + Math::Forward);
        baker.Add(ClusterGrenadeFragmentationData{offset, direction, glm::length(velocity), delay});
        // Waits in a container on the ability until HandOver passes it on; SetupExplosion later
        // reads it from the grenade.
        baker.Add(ComponentDataContainer<ExplosionFromCharacterData>{
            _clusterFragmentExplosionParams.ToData(PerkModifierType::ClusterGrenadeFragmentsDamage)});
    }

    FIELDS(ClusterGrenadeAbilityAuthoring, _clusterFragmentationSettings, _clusterFragmentExplosionParams,
           _type);
};
REGISTER_CONTENT(ClusterGrenadeAbilityAuthoring);

class ClusterGrenadeConsumableAuthoring : public BakedAuthoring {
    void AddComponents(Baker& baker) override {
        baker.Add(PostExplosionImmutableData{PostExplosionBehaviour::Cluster});
        // Switched off, so that ClusterGrenadeAbilitySystem doesn't find the grenade before it has
        // exploded.
        EntityCreationUtils::AddSwitchedOff<PostExplosionClusterActiveData>(baker.Entities, baker.Self());
    }
};
REGISTER_CONTENT(ClusterGrenadeConsumableAuthoring);

class ClusterGrenadeAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Abilities that are switched off are included, so that their grenades are ready before
        // they come into play.
        for (auto [ability, data] :
             Entities().Each<const ClusterGrenadeFragmentationData, IncludeDisabled>()) {
            std::span<const Entity> grenades = ConsumablesOf(Entities(), ability);
            if (grenades.empty())
                Log::Error("Entity {0} has cluster grenades data, but no consumables!",
                           Entities().Name(ability));
            for (Entity grenade : grenades)
                Entities().Add(grenade, data);
            // This is the explosion of the fragments.
            HandOver<ExplosionFromCharacterData>(Entities(), ability);
            // The grenades have their copies now. Without the component the ability isn't found
            // again, and nothing is handed over twice.
            Entities().Remove<ClusterGrenadeFragmentationData>(ability);
        }
    }
};
REGISTER_SYSTEM(ClusterGrenadeAbilityInitializationSystem);

/// Throws the fragments of grenades that have exploded in this step, in a ring around the blast.
class ClusterGrenadeAbilitySystem : public AbilitySystemBase {
    void OnUpdate() override {
        // Switched-off grenades are included, since one that has exploded may already be out of
        // play. Both owner components are required because ChangeOwner reads them without a test.
        for (auto [grenade, settings, blast] :
             Entities()
                 .Each<const ClusterGrenadeFragmentationData, const PostExplosionClusterActiveData,
                       With<OwnerCharacterImmutableData, OwnerCharacterDynamicData>, IncludeDisabled>()) {
            auto* fragments = Entities().Find<ConsumableEntitiesData>(grenade);
            if (!fragments || fragments->Entities.empty()) {
                Log::Error("Failed to activate cluster parts at {0}: no cluster parts found",
                           Entities().Name(grenade));
            } else {
                float angle = 0;
                for (Entity fragment : fragments->Entities) {
                    // A turn about the vertical axis, so the ring lies flat; height comes from the
                    // offset and from LaunchDirection in Throw.
                    glm::vec3 direction = Math::FromEuler({0, angle, 0}) * Math::Forward;
                    Throw(fragment, direction, settings, blast.Position);
                    SetupExplosion(fragment, grenade, blast.ExplosionOwner, settings.ExplosionDelay);
                    ChangeOwner(fragment, grenade);
                    ConsumableUtils::TrySetConsumableState(Entities(), fragment, EConsumableState::Active);
                    // Comes last, when place, explosion, owner and state are set, so that the
                    // fragment doesn't enter play with those of its last use.
                    SetEntityEnabled(fragment, true);
                    // Five fragments leave at 0, 72, 144, 216 and 288 degrees. The division is
                    // done in floats: with seven, whole degrees would give 51 and leave a wider
                    // gap at the end.
                    angle += 360 / static_cast<float>(fragments->Entities.size());
                }
            }
            // Also after an error, so that one blast is handled, or reported, once and not in each
            // step.
            Entities().SetEnabled<PostExplosionClusterActiveData>(grenade, false);
        }
    }

    void Throw(Entity fragment, const glm::vec3& direction, const ClusterGrenadeFragmentationData& settings,
               const glm::vec3& center) {
        const glm::vec2& offset = settings.StartOffsetFromExplosion;
        // An offset of (0.5, 1) starts the fragment half a metre out along its own direction and
        // one metre above the blast, apart from the others.
        QuarTransformAspect(Entities(), fragment)
            .SetWorldPosition(center + direction * offset.x + Math::Up * offset.y);
        // It is simulated once before it is thrown; not with the velocity of its last flight.
        if (auto* body = Entities().Find<PhysicsVelocity>(fragment)) *body = {};
        // LaunchDirection is the same for the whole ring and is added to the fragment's own
        // direction. One that points straight up with length 1 makes each fragment leave at 45
        // degrees.
        glm::vec3 velocity = (direction + settings.LaunchDirection) * settings.LaunchVelocity;
        CreateCommandBuffer().Add(fragment, PhysicsThrowData{.LinearVelocity = velocity});
    }

    /// As strong as the hero, if the grenade was anybody's.
    void SetupExplosion(Entity fragment, Entity grenade, Entity hero, float delay) {
        auto* explosion = Entities().Find<ExplosionEntityData>(fragment);
        if (!explosion) return;
        // Started before the test for a hero, so fragments of a grenade without an owner still get
        // their timer. With a delay of 0 no timer is started here.
        if (delay > 0) ExplosionTimerUtils::StartTimer(Entities(), fragment, {false, delay});
        // Without a hero there is nobody to take the strength from, and the explosion keeps the
        // settings it has.
        if (!hero) return;
        ExplosionUtils::SetupExplosion(Entities(), hero, explosion->Entity,
                                       Entities().Get<ExplosionFromCharacterData>(grenade));
    }

    // The fragment takes both owners of the grenade, which may differ. The first is written
    // through the command buffer and the second by a direct call, so don't count on both being in
    // place right after this.
    void ChangeOwner(Entity fragment, Entity grenade) {
        CreateCommandBuffer().Add(fragment, Entities().Get<OwnerCharacterImmutableData>(grenade));
        DynamicOwnershipUtils::ChangeDynamicOwner(Entities(), fragment,
                                                  Entities().Get<OwnerCharacterDynamicData>(grenade).Entity);
    }
};
REGISTER_SYSTEM(ClusterGrenadeAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
