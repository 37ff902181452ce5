/*
 * Carries out requests to bring a hero back to the default body state. OnUpdate picks heroes whose
 * TargetState is Default and either finishes the change in one step or advances it by one. A
 * gradual stand-up leaves TargetState alone until it is done, and that is what brings the hero
 * back here each step; its timer and flags live in BodyStateSwitchDynamicData. Along the way the
 * hidden body follows the ragdoll, takes over its velocity and collision, and the ragdoll's parts
 * are blended towards the animated bones.
 */
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Lets heroes get up from their ragdolls: at once, or over some steps in which the ragdoll blends into the
/// animation while the hero's hidden body follows it.
class CharacterStandUpSystem : public QuarvelSystemBase {
    // Built anew for each hero in each update. Whatever must last until the next step has to be
    // stored in a component, such as Progress.
    struct Hero {
        Engine::Entity Entity;
        const StandupParameters& Settings;
        BodyStateData& State;
        BodyStateSwitchDynamicData& Progress;
        PhysicsVelocity& Velocity;
        const BonesCollectionData& Bones;
        Engine::Entity Ragdoll; ///< null when it has none
        // Stays null when there is no ragdoll, so users have to check it.
        Engine::Entity MainPart;
    };

    void OnUpdate() override {
        for (auto [entity, settings, state, progress, velocity, keeper] :
             Entities()
                 .Each<const BodyStateSwitchImmutableData, BodyStateData, BodyStateSwitchDynamicData,
                       PhysicsVelocity, const BoneKeeperEntityData,
                       With<PhysicsCollider, LocalTransform, ActiveHeroTag>, IncludeDisabled>()) {
            if (state.TargetState != EBodyState::Default) continue;
            if (state.CurrentState != EBodyState::Default) {
                auto& bones = Entities().Get<BonesCollectionData>(keeper.Entity);
                Hero hero{entity, settings.StandupParameters, state, progress, velocity, bones};
                if (auto* ragdoll = Entities().Find<RagdollEntityData>(entity)) {
                    hero.Ragdoll = ragdoll->Entity;
                    hero.MainPart = Entities().Get<RagdollImmutableData>(ragdoll->Entity).MainPart;
                }
                if (!state.SwitchSeamlessly)
                    StandupImmediately(hero);
                else if (!StandupSeamlessly(hero))
                    continue;
            }
            // Reached when the hero stands, also when it was in the default state already. Setting
            // TargetState to None closes the request; clearing IsStandingUp makes the next
            // stand-up start from its beginning.
            progress.IsStandingUp = false;
            state.CurrentState = EBodyState::Default;
            state.TargetState = EBodyState::None;
        }
    }

    /// It stays where it was held while it lay: whoever asked for this moves it.
    void StandupImmediately(Hero& hero) {
        QuarvelAnimationParameterUtils::SetTrigger(Entities(), hero.Entity, EAnimationParameter::Reset);
        DisableRagdoll(hero);
        EnableCapsule(hero);
        Clear<IncapacitatedTag>(hero);
    }

    /// True when the hero stands.
    bool StandupSeamlessly(Hero& hero) {
        const StandupParameters& settings = hero.Settings;
        BodyStateSwitchDynamicData& progress = hero.Progress;
        if (!progress.IsStandingUp) {
            // Replaces the whole record, so the timer and IsAnimationStarted go back to their
            // initial values too. The total is the longest of the four times: 0.5, 0.2, 0.3 and
            // 1.2 give 1.2.
            progress = {.IsStandingUp = true,
                        .StandUpTotalTime =
                            std::max({settings.LerpToAnimationPoseDuration, settings.AnimationStartDelay,
                                      settings.CapsuleEnableDelay, settings.ControlsRestorationDelay})};
            StartAnimation(hero);
            hero.State.CurrentState = EBodyState::StandingUp;
            // The first step only prepares; the timer starts to run with the next one.
            return false;
        }

        progress.StandUpTimer += DeltaTime();
        // Until its capsule is on, the hero is moved to the ragdoll at every step. EnableCapsule
        // sets the flag, so the handover below happens once.
        if (!hero.State.IsCapsuleEnabled) {
            TeleportCharacterToRagdoll(hero);
            if (progress.StandUpTimer >= settings.CapsuleEnableDelay) {
                // This has to come before DisableRagdoll, which sets the velocity of the ragdoll's
                // parts to zero.
                TransferVelocity(hero);
                DisableRagdoll(hero);
                EnableCapsule(hero);
            }
        }
        // The pose may go on changing after the ragdoll is gone: it will fall from there the next time.
        if (progress.StandUpTimer < settings.LerpToAnimationPoseDuration) LerpRagdollToBones(hero);
        // Runs on its own delay, apart from the capsule and the pose; the flag keeps the trigger
        // from being set again at each later step.
        if (!progress.IsAnimationStarted && progress.StandUpTimer >= settings.AnimationStartDelay) {
            QuarvelAnimationParameterUtils::SetTrigger(Entities(), hero.Entity, EAnimationParameter::Standup);
            progress.IsAnimationStarted = true;
        }
        // The total is no shorter than any single delay, so by now the capsule is on and the
        // animation has started. Only then does the hero lose its IncapacitatedTag, which kept it
        // from walking.
        if (progress.StandUpTimer < progress.StandUpTotalTime) return false;
        Clear<IncapacitatedTag>(hero);
        return true;
    }

    void StartAnimation(const Hero& hero) {
        auto* animation = Entities().Find<AnimationImmutableData>(hero.Entity);
        if (!animation) return;
        // The ragdoll lies face up when its main part's forward axis points above the horizon.
        // Without a main part the face-down state is taken.
        bool isFaceUp = hero.MainPart && QuarTransformAspect(Entities(), hero.MainPart).Forward().y > 0;
        QuarvelAnimationParameterUtils::SetTrigger(Entities(), hero.Entity, EAnimationParameter::StandupLoop);
        QuarvelAnimationParameterUtils::SetInt(Entities(), hero.Entity, EAnimationParameter::StandupState,
                                               isFaceUp ? animation->StandupFaceUpState
                                                        : animation->StandupFaceDownState);
    }

    /// To where it would stand with its main bone in the ragdoll's main part, but not in the ground.
    void TeleportCharacterToRagdoll(Hero& hero) {
        if (!hero.MainPart) return;
        QuarTransformAspect transform(Entities(), hero.Entity);
        glm::vec3 position = PositionOf(hero.MainPart);
        if (hero.Bones.MainBone) {
            glm::mat4 bone = Transforms::ComputeWorldMatrix(Entities(), hero.Bones.MainBone);
            // Lowers the hero by the height of its main bone above its origin: with the bone 1
            // above and the ragdoll part at 1.3, the hero goes to 0.3. Sideways it takes the
            // part's position unchanged.
            position.y -= bone[3].y - transform.WorldPosition().y;
        }
        if (auto* soaring = Entities().Find<SoaringImmutableData>(hero.Entity)) {
            glm::vec3 from = position + soaring->RaycastOffset;
            auto ground = Entities().GetSingleton<PhysicsWorldSingleton>()->Cast(
                {.From = from,
                 .To = from - glm::vec3(0, soaring->RaycastDistance, 0),
                 .Filter = soaring->CollisionFilter,
                 .TriggerParts = Triggers::Ignored,
                 .Radius = soaring->RaycastSphereRadius});
            // Ground counts only when it is near enough to the start of the cast. The hero is then
            // raised to its soaring height and never pulled down: from 0.3 over ground at 0 with
            // Height 1 it goes to 1, but from 1.2 it stays.
            float reach = soaring->Height + soaring->GroundedDetectionTreshold;
            if (ground && glm::distance(from, ground->Position) <= reach)
                position.y = std::max(position.y, ground->Position.y + soaring->Height);
        }
        transform.SetWorldPosition(position);
    }

    void TransferVelocity(Hero& hero) {
        // Only linear motion is handed over, scaled: a multiplier of 0.5 turns 4 into 2. The spin
        // is dropped, since the hero is to stand upright.
        if (auto* velocity = Entities().Find<PhysicsVelocity>(hero.MainPart))
            hero.Velocity = {velocity->Linear * hero.Settings.VelocityTransferMultiplier, glm::vec3(0)};
    }

    void DisableRagdoll(const Hero& hero) {
        if (!hero.Ragdoll) return;
        auto& parts = Entities().Get<RagdollChildEntityData>(hero.Ragdoll);
        for (const BodyPartData& part : parts) {
            // The parts are stopped before they are switched off, so they don't keep the speed of
            // this fall.
            if (auto* velocity = Entities().Find<PhysicsVelocity>(part.Entity)) *velocity = {};
        }
        SetEnabled(hero.Ragdoll, parts, false);
    }

    void EnableCapsule(Hero& hero) {
        ColliderUtils::TryApplyDefaultCollisionFilter(Entities(), hero.Entity);
        // The movement controller checks this flag as well: without it the hero can't walk.
        hero.State.IsCapsuleEnabled = true;
        Clear<AimIgnoreTag>(hero);
    }

    void LerpRagdollToBones(const Hero& hero) {
        if (!hero.Ragdoll) return;
        // StandupSeamlessly calls this only while the timer is below the duration, so the ratio
        // stays under 1: 0.2 of 0.5 s reads the curve at 0.4.
        float weight = hero.Settings.LerpToAnimationPoseCurve.Evaluate(
            hero.Progress.StandUpTimer / hero.Settings.LerpToAnimationPoseDuration);
        // Without bones all parts go to the hero.
        std::optional target = QuarTransformAspect(Entities(), hero.Entity).WorldTransform();
        bool hasBones = !hero.Bones.Bones.empty();
        if (hasBones) weight = Math::Clamp01(weight);
        for (const BodyPartData& part : Entities().Get<RagdollChildEntityData>(hero.Ragdoll)) {
            if (hasBones) target = BonesUtils::GetRagdollPose(Entities(), hero.Bones, part.BoneId);
            // A part for which the bones give no pose stays as it is.
            if (!target) continue;
            QuarTransformAspect transform(Entities(), part.Entity);
            // The blend starts from where the part is now, not from where it lay at first, so the
            // steps add up: two steps with a weight of 0.5 leave a quarter of the distance.
            transform.SetWorldPosition(glm::mix(transform.WorldPosition(), target->Position, weight));
            transform.SetWorldRotation(Math::Nlerp(transform.WorldRotation(), target->Rotation, weight));
        }
    }

    template<class TTag>
    void Clear(const Hero& hero) {
        // The removal is recorded in a command buffer instead of being done in the middle of the
        // entity loop.
        if (Entities().Has<TTag>(hero.Entity)) CreateCommandBuffer().Remove<TTag>(hero.Entity);
    }
};
REGISTER_SYSTEM(CharacterStandUpSystem);

} // namespace Quarvel::Gameplay::Core::Logic
