/*
 * Once a cluster grenade has exploded, its fragments are spread evenly around the blast, given a
 * timer and the grenade's owner, and switched on. The blast arrives as an enabled
 * PostExplosionClusterActiveData on the grenade, which carries the centre and the owner of the
 * explosion; the step that handles it disables it again. Positions and states are written
 * directly, while the throw and the immutable owner go through a command buffer.
 */
#include "engine/physics/body.h"
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/consumables.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/consumables/cluster_grenade_data.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/throw_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Throws the fragments of grenades that have exploded in this step, in a ring around the blast.
class ClusterGrenadeAbilitySystem : public AbilitySystemBase {
    void OnUpdate() override {
        // IncludeDisabled lets a grenade match that is itself a disabled entity.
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
                    glm::vec3 direction = Math::FromEuler({0, angle, 0}) * Math::Forward;
                    Throw(fragment, direction, settings, blast.Position);
                    SetupExplosion(fragment, grenade, blast.ExplosionOwner, settings.ExplosionDelay);
                    ChangeOwner(fragment, grenade);
                    ConsumableUtils::TrySetConsumableState(Entities(), fragment, EConsumableState::Active);
                    SetEntityEnabled(fragment, true);
                    // Four fragments leave at 0, 90, 180 and 270 degrees about the vertical axis.
                    // The size is at least 1 here, since an empty list took the branch above.
                    angle += 360 / static_cast<float>(fragments->Entities.size());
                }
            }
            // Also reached after the error, so a grenade without fragments logs once per explosion
            // and not in every step.
            Entities().SetEnabled<PostExplosionClusterActiveData>(grenade, false);
        }
    }

    void Throw(Entity fragment, const glm::vec3& direction, const ClusterGrenadeFragmentationData& settings,
               const glm::vec3& center) {
        const glm::vec2& offset = settings.StartOffsetFromExplosion;
        QuarTransformAspect(Entities(), fragment)
            .SetWorldPosition(center + direction * offset.x + Math::Up * offset.y);
        // It is simulated once before it is thrown; not with the velocity of its last flight.
        if (auto* body = Entities().Find<PhysicsVelocity>(fragment)) *body = {};
        // The sum is not normalised, so LaunchDirection changes the speed too: with (0, 1, 0) and
        // a LaunchVelocity of 10 a fragment gets 10 outward and 10 up, about 14.1 in total.
        glm::vec3 velocity = (direction + settings.LaunchDirection) * settings.LaunchVelocity;
        CreateCommandBuffer().Add(fragment, PhysicsThrowData{.LinearVelocity = velocity});
    }

    /// As strong as the hero, if the grenade was anybody's.
    void SetupExplosion(Entity fragment, Entity grenade, Entity hero, float delay) {
        auto* explosion = Entities().Find<ExplosionEntityData>(fragment);
        if (!explosion) return;
        // Started before the hero is looked at, so the fragments of an ownerless grenade still get
        // their timer.
        if (delay > 0) ExplosionTimerUtils::StartTimer(Entities(), fragment, {false, delay});
        if (!hero) return;
        ExplosionUtils::SetupExplosion(Entities(), hero, explosion->Entity,
                                       Entities().Get<ExplosionFromCharacterData>(grenade));
    }

    // The query in OnUpdate demands both owner components on the grenade, so Get needs no check
    // here.
    void ChangeOwner(Entity fragment, Entity grenade) {
        CreateCommandBuffer().Add(fragment, Entities().Get<OwnerCharacterImmutableData>(grenade));
        DynamicOwnershipUtils::ChangeDynamicOwner(Entities(), fragment,
                                                  Entities().Get<OwnerCharacterDynamicData>(grenade).Entity);
    }
};
REGISTER_SYSTEM(ClusterGrenadeAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
