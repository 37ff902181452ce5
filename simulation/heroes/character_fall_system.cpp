/*
 * Carries out requests to turn a hero into a ragdoll. The ragdoll is placed if needed, its parts
 * are readied and enabled, and the hero's own body is stopped. The state then changes to Ragdoll,
 * and the next update clears the request. A living hero's fall is also recorded as a knockout.
 */
#include "engine/physics/body.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/match_log.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Puts the ragdoll in the place of a hero that is to lie down.
class CharacterFallSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [hero, hp, state, progress, velocity, collider] :
             Entities()
                 .Each<const HpData, BodyStateData, BodyStateSwitchDynamicData, PhysicsVelocity,
                       PhysicsCollider, With<BodyStateSwitchImmutableData, LocalTransform>>()) {
            if (state.TargetState != EBodyState::Ragdoll) continue;
            progress.IsStandingUp = false;
            // The target outlives the update of the fall and is cleared one update later. This
            // branch also keeps a hero who is already lying from being logged or switched twice.
            if (state.CurrentState == EBodyState::Ragdoll) {
                // It fell in the last step, or was lying already.
                state.TargetState = EBodyState::None;
                continue;
            }
            if (auto* ragdoll = Entities().Find<RagdollEntityData>(hero)) {
                // Must come before CurrentState is changed below, because the placement depends on
                // the state the hero is falling from.
                SwitchStateToRagdoll(hero, ragdoll->Entity, state);
                velocity = {};
                collider.Filter = CollisionFilter::Zero();
            }
            // A hero who is already dead gets no knockout record. One without a ragdoll still
            // does, and its state changes as well.
            if (HpDataUtils::IsAlive(hp)) LogCharacterKnockout(hero, hp);
            state.IsCapsuleEnabled = false;
            state.CurrentState = EBodyState::Ragdoll;
        }
    }

    void SwitchStateToRagdoll(Entity hero, Entity ragdoll, const BodyStateData& state) {
        // Only a hero in the default state with a seamless switch has its ragdoll moved to it;
        // otherwise the parts start from where they are. Placing comes before enabling, so the
        // parts don't become active in the old place.
        if (state.CurrentState == EBodyState::Default && state.SwitchSeamlessly)
            TeleportRagdollToCharacter(hero, ragdoll);
        auto& parts = Entities().Get<RagdollChildEntityData>(ragdoll);
        RagdollUtils::ActualizeHealth(Entities(), parts, true);
        for (const BodyPartData& part : parts)
            ColliderUtils::TryApplyDefaultCollisionFilter(Entities(), part.Entity);
        SetEnabled(ragdoll, parts, true);
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add<IncapacitatedTag>(hero);
        commands.Add<AimIgnoreTag>(hero);
    }

    // Prefers the animated pose, part by part, so that the fall continues from what the hero was
    // doing. Without a bone collection or with an empty one, the whole ragdoll is shifted instead.
    void TeleportRagdollToCharacter(Entity hero, Entity ragdoll) {
        auto& parts = Entities().Get<RagdollChildEntityData>(ragdoll);
        Entity mainPart = Entities().Get<RagdollImmutableData>(ragdoll).MainPart;
        MarkTeleporting(mainPart);

        auto* keeper = Entities().Find<BoneKeeperEntityData>(hero);
        auto* bones = keeper ? Entities().Find<BonesCollectionData>(keeper->Entity) : nullptr;
        if (bones && !bones->Bones.empty()) {
            for (const BodyPartData& part : parts) {
                auto pose = BonesUtils::GetRagdollPose(Entities(), *bones, part.BoneId);
                // A part without a matching bone stays where it was, while the others move.
                if (!pose) continue;
                QuarTransformAspect transform(Entities(), part.Entity);
                transform.SetWorldPosition(pose->Position);
                transform.SetWorldRotation(pose->Rotation);
            }
            return;
        }
        // Without bones it comes as it lay the last time.
        QuarTransformAspect target(Entities(), hero), main(Entities(), mainPart);
        // Only the main part is turned to face as the hero does; the other parts keep their world
        // rotation.
        main.SetWorldRotation(target.WorldRotation());
        // Measured once before the loop, since moving the main part would change it. With the main
        // part at the origin and the hero at (5, 1, 0), a part at (0, 0.5, 0) goes to (5, 1.5, 0),
        // so the distances between parts are kept.
        glm::vec3 way = target.WorldPosition() - main.WorldPosition();
        for (const BodyPartData& part : parts) {
            QuarTransformAspect transform(Entities(), part.Entity);
            transform.SetWorldPosition(transform.WorldPosition() + way);
        }
    }

    /// Whoever hit the hero last is credited.
    void LogCharacterKnockout(Entity hero, const HpData& hp) {
        Entity level = EnvironmentUtils::GetEnvironmentEntity(Entities());
        DamageData hit = HpDataUtils::GetLastRecordedDamageData(Entities(), hp);
        MatchLogInfoUtils::AddKnockoutRecord(Entities(), level, hit.DamageDealerEntity, hero, hit.Ability,
                                             hit.ImpactSource, 1);
    }
};
REGISTER_SYSTEM(CharacterFallSystem);

} // namespace Quarvel::Gameplay::Core::Logic
