/*
 * Makes a blink out of a very short flight. Use picks a landing place with casts, hides the hero
 * and takes his collisions away; OnUpdate then slides him from start to target over BlinkTime, and
 * End gives back what Use took. BlinkAbilityDynamicData carries the blink between these steps, and
 * its IsActive decides whether the hero is moved, whether the ability may be used again and what
 * the output shows. The hero's collision filter has to be stored before the first use, since Use
 * overwrites it. The authoring class bakes the settings and judges for bots when a charge is well
 * spent.
 */
#include "simulation/movement/blink.h"

#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/output_system.h"
#include "simulation/framework/perks.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/movement/invisibility.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

class BlinkAbilityAuthoring : public AbilityAuthoring {
    BlinkAbilityImmutableData _data{.BlinkMaxHeight = 10};
    Ref<CollisionFilterPreset> _staticFilterPreset; ///< without one, everything is ground

    void AddComponents(Baker& baker) override {
        _data.LayersFilter = CollisionFilterUtils::ToCollisionFilterOrDefault(_staticFilterPreset);
        baker.Add(_data);
        // The filter is only a placeholder until InitializeInternal copies that of the owner.
        baker.Add(BlinkAbilityDynamicData{.CollisionFilter = CollisionFilter::Zero()});
        AddJudgement(baker, {.IsWorthUsing = IsWorthUsing, .Reach = LongestLeap, .Rank = 6});
    }

    /// The last charge is kept for when it counts.
    static bool IsWorthUsing(const AbilityOccasion& now) {
        auto* settings = now.Find<BlinkAbilityImmutableData>();
        auto* charges = now.Find<StackDynamicData>();
        auto* allCharges = now.Find<StackImmutableData>();
        if (!charges || !allCharges) return IsAimed(now);
        // With a blink of 5 metres and one of two charges left, an enemy 15 metres away is still
        // near enough and one at 16 is not. With both charges there, distance doesn't matter.
        return charges->CurrentStackCount >= allCharges->StackCount ||
               now.Enemy.Distance <= 3 * settings->BlinkDistance;
    }

    FIELDS(BlinkAbilityAuthoring, FIELD_AS(_data.BlinkTime, "_blinkTime"),
           FIELD_AS(_data.BlinkDistance, "_blinkDistance"), FIELD_AS(_data.BlinkMaxHeight, "_blinkMaxHeight"),
           FIELD_AS(_data.ControlsLossDuration, "_controlsLossDuration"), _staticFilterPreset);
};
REGISTER_CONTENT(BlinkAbilityAuthoring);

PERK_SCALES(BlinkTime, BlinkAbilityImmutableData, BlinkTime);
PERK_SCALES(BlinkDistance, BlinkAbilityImmutableData, BlinkDistance);

/// Moves the hero to the ground ahead of him, in so short a time that nobody sees or touches him on the way.
class BlinkAbilitySystem : public UsedAbilitySystem<BlinkAbilityImmutableData, BlinkAbilityDynamicData> {
    static constexpr float MaxDrop = 20; ///< metres; no ability brings a hero higher

    void InitializeInternal() override {
        // Disabled abilities are included, or End would later give their heroes the baked zero
        // filter, and they would collide with nothing.
        for (auto [ability, owner, state] :
             Entities().Each<const OwnerCharacterImmutableData, BlinkAbilityDynamicData, IncludeDisabled>()) {
            auto* collider = Entities().Find<PhysicsCollider>(owner.Entity);
            state.CollisionFilter = collider ? collider->Filter : CollisionFilter::Zero();
        }
    }

    void OnUpdate() override {
        UsedAbilitySystem::OnUpdate();
        for (auto [ability, settings, owner, state] :
             Entities()
                 .Each<const BlinkAbilityImmutableData, const OwnerCharacterImmutableData,
                       BlinkAbilityDynamicData, With<ActiveAbilityData, AbilityImmutableData>>()) {
            if (!state.IsActive) continue;
            // Stopping at zero makes the last step end exactly on the target. With a BlinkTime of
            // 0.2 and 0.05 left, Progress is 0.75.
            state.RemainBlinkTime = Math::Max(state.RemainBlinkTime - DeltaTime(), 0);
            state.Progress = 1 - state.RemainBlinkTime / settings.BlinkTime;
            QuarTransformAspect(Entities(), owner.Entity)
                .SetWorldPosition(
                    glm::mix(state.StartPosition, state.TargetPosition, Math::Clamp01(state.Progress)));
            auto& body = Entities().Get<BodyStateData>(owner.Entity);
            // Checked after the move, so a blink that runs out has reached its target first. A
            // body state other than Default ends it early, and the hero stays at the point he has
            // got to.
            if (state.RemainBlinkTime <= 0 || body.CurrentState != EBodyState::Default)
                End(ability, owner.Entity, state);
        }
    }

    bool CanUse(Entity ability, Entity hero, EAbilityUsagePhase) override {
        // He may have died since he asked.
        if (!HpDataUtils::IsAlive(Entities(), hero)) return false;
        // A second use during a blink would take a point on the way as its start.
        // ControlledHeroData is required because FindTarget reads the input from it.
        bool isActive = Entities().Get<BlinkAbilityDynamicData>(ability).IsActive;
        bool isControlled = Entities().Has<ControlledHeroData>(hero);
        if (isActive)
            Log::Error("Blink ability is active yet!");
        else if (!isControlled)
            Log::Error("{0} has no ControlledHeroData present!", EntityUtils::GetDebugName(Entities(), hero));
        return !isActive && isControlled;
    }

    void Use(Entity ability, Entity hero) override {
        auto& settings = Entities().Get<BlinkAbilityImmutableData>(ability);
        auto& state = Entities().Get<BlinkAbilityDynamicData>(ability);
        state.IsActive = true;
        state.RemainBlinkTime = settings.BlinkTime;
        // End must undo each of these: it removes two of the tags itself and leaves the
        // invisibility to Reveal. The block on movement has its own duration and isn't lifted by
        // End, so it may outlast the blink.
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add<InvisibleTag>(hero);
        commands.Add<ImmortalHeroTag>(hero);
        commands.Add<NoPhysicalHeroTag>(hero);
        Entities().Get<PhysicsCollider>(hero).Filter = CollisionFilter::Zero();
        MarkTeleporting(hero);
        CharacterMovementAspect(Entities(), hero).BlockMovement(settings.ControlsLossDuration);

        state.StartPosition = PositionOf(hero);
        std::optional<glm::vec3> target = FindTarget(settings, hero, state.StartPosition);
        // Without a target the hero spends the whole blink on the spot, unseen and immortal all
        // the same.
        state.TargetPosition = target.value_or(state.StartPosition);
        // Start and target are equal when there is no target, and the share of the way would be a
        // division by zero.
        state.ThrowGemsProgress =
            target ? FindGemBarrier(state.StartPosition, *target) : std::optional<float>();
    }

    /// The farthest place that has ground, one metre after the other, and deep below only where there is none
    /// at his height. None when he can only stay.
    std::optional<glm::vec3> FindTarget(const BlinkAbilityImmutableData& settings, Entity hero,
                                        const glm::vec3& start) const {
        glm::vec2 input = Entities().Get<ControlledHeroData>(hero).InputData.Movement;
        // Without a real input he blinks the way he faces. The negated comparison also catches an
        // input that is not a number.
        if (!(glm::length(input) > 0.01f)) input.y = 1;
        // The direction isn't normalised: an input of length 0.5 halves each distance tried below.
        glm::vec3 direction =
            QuarTransformAspect(Entities(), hero).WorldRotation() * glm::vec3(input.x, 0, input.y);
        float radius = 0.8f * ColliderUtils::GetCapsuleRadius(Entities().Get<PhysicsCollider>(hero));
        auto& soaring = Entities().Get<SoaringImmutableData>(hero);
        // Added to a ground position, this gives the height at which the hero floats above it.
        glm::vec3 hover(0, soaring.Height - soaring.RaycastOffset.y, 0);
        // A lift doesn't bring him onto roofs.
        glm::vec3 from = start;
        // With ground at 0, a hover of 1 and a hero lifted to 9, the search starts from 1. If
        // there is no ground within MaxDrop, his own height is kept.
        if (auto below = FindGround(settings, start, MaxDrop, radius))
            from.y = Math::Min(start.y, below->Position.y + hover.y);

        float height = settings.BlinkMaxHeight + 0.1f;
        int attempts = Math::ToInt(std::floor(settings.BlinkDistance));
        // With a BlinkMaxHeight of 10, casts start 10.1 above the search height. The first pass
        // reaches 10.1 below it, the second 20. All distances are tried in the first pass before
        // the second begins, so a short leap on level ground beats a long one into a pit.
        for (float depth : {height, MaxDrop}) {
            // A distance of 5.5 gives five attempts, from 5.5 down to 1.5. Below 1 there are none,
            // and the hero stays.
            for (int i = 0; i < attempts; i++) {
                glm::vec3 way = direction * (settings.BlinkDistance - static_cast<float>(i));
                if (LeavesWorld(settings, start, start + way)) continue;
                glm::vec3 place = from + way + height * Math::Up;
                // A cast that begins within a wall would find the ground below it.
                if (!Physics().OverlapSphere(place, radius, settings.LayersFilter, Triggers::Ignored).empty())
                    continue;
                auto ground = FindGround(settings, place, height + depth, radius);
                // Landing on top of the border is refused as well; the next shorter distance gets
                // its turn.
                if (ground && !Entities().Has<WorldBorderTag>(ground->Entity))
                    return ground->Position + hover;
            }
        }
        return {};
    }

    /// There may be ground behind the border, too.
    bool LeavesWorld(const BlinkAbilityImmutableData& settings, const glm::vec3& from,
                     const glm::vec3& to) const {
        // All hits are needed, since a wall in front of the border would hide it from a cast that
        // stops at the first. The border is found only if LayersFilter includes its layer.
        auto hits = Physics().CastAll({.From = from, .To = to, .Filter = settings.LayersFilter});
        return std::ranges::any_of(
            hits, [this](const CastHit& hit) { return Entities().Has<WorldBorderTag>(hit.Entity); });
    }

    std::optional<CastHit> FindGround(const BlinkAbilityImmutableData& settings, const glm::vec3& from,
                                      float depth, float radius) const {
        // A sphere instead of a ray, so that a gap narrower than the sphere doesn't count as a
        // hole. Trigger volumes are no ground to stand on.
        return Physics().Cast({.From = from,
                               .To = from - depth * Math::Up,
                               .Filter = settings.LayersFilter,
                               .TriggerParts = Triggers::Ignored,
                               .Radius = radius});
    }

    /// The share of the way after which a barrier takes the hero's gems from him.
    std::optional<float> FindGemBarrier(const glm::vec3& start, const glm::vec3& target) const {
        auto* mode = Entities().FindSingleton<GemGrabModeStaticData>();
        if (!mode) return {};
        auto barrier = Physics().Cast({.From = start,
                                       .To = target,
                                       .Filter = mode->GemBarrierFilter,
                                       .Radius = mode->GroundCastRadius});
        if (!barrier) return {};
        // On the same scale as Progress: a barrier met after 3 of 5 metres gives 0.6.
        return glm::distance(barrier->Position, start) / glm::distance(target, start);
    }

    void End(Entity ability, Entity hero, BlinkAbilityDynamicData& state) {
        state.IsActive = false;
        // An interrupted blink still has time left here.
        state.RemainBlinkTime = 0;
        // Who lies as a ragdoll gets his own body back when he stands up.
        if (Entities().Get<BodyStateData>(hero).IsCapsuleEnabled)
            Entities().Get<PhysicsCollider>(hero).Filter = state.CollisionFilter;
        // Speed from before the blink would otherwise carry him on from the landing place.
        Entities().Get<PhysicsVelocity>(hero) = {};
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Remove<NoPhysicalHeroTag>(hero);
        commands.Remove<ImmortalHeroTag>(hero);
        InvisibilityUtils::Reveal(Entities(), commands, hero, ability);
    }
};
REGISTER_SYSTEM(BlinkAbilitySystem);

class BlinkAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        // Written at each update, whether he blinks or not, so the flag falls back without End
        // having to report it.
        for (auto [ability, data, owner] :
             Entities().Each<const BlinkAbilityDynamicData, const OwnerCharacterImmutableData>())
            Output<IBlinkAbilityOutputComponent>(owner.Entity).Set<"IsActivated">(data.IsActive);
    }
};
REGISTER_SYSTEM(BlinkAbilityOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
