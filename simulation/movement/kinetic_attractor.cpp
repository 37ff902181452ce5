/*
 * Draws several bodies at once to points spread in a row before the hero. While an ability is
 * idle, its target buffer is kept filled; a use sorts those targets from left to right, works out
 * a point for each and puts a KineticAttractorData on the body, or on the parts of its ragdoll.
 * That component carries its own copy of the settings with the point, owner and time left, and the
 * last system moves the body by it, step by step, until it lets go. The ability's Targets list is
 * shared: a use fills it, and the last system strikes out whoever is no longer drawn.
 */
#include "simulation/movement/kinetic_attractor.h"

#include "simulation/abilities/ability_execution.h"
#include "simulation/abilities/target_selection.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/health.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

class KineticAttractorAbilityAuthoring : public AbilityAuthoring {
    KineticAttractorAbilityImmutableData _data;

    void AddComponents(Baker& baker) override {
        KineticAttractorAbilityImmutableData data = _data;
        // Pull divides by this factor. The negated test catches not-a-number as well as zero and
        // negative values, and only the baked copy is changed, not the authored field.
        if (!(data.DistanceDampeningFactor > 0)) data.DistanceDampeningFactor = 1;
        baker.Add(data);
        baker.Add<KineticAttractorAbilityDynamicData>();
        baker.AddBuffer<TargetWithDistance>();
    }

    FIELDS(KineticAttractorAbilityAuthoring, FIELD_AS(_data.Distance, "_distance"),
           FIELD_AS(_data.SpacingMultiplier, "_spacingMultiplier"), FIELD_AS(_data.Time, "_time"),
           FIELD_AS(_data.Force, "_force"), FIELD_AS(_data.Radius, "_attractorRadius"),
           FIELD_AS(_data.StopDistance, "_stopDistance"), FIELD_AS(_data.VerticalOffset, "_verticalOffset"),
           FIELD_AS(_data.DistanceDampeningFactor, "_distanceDampeningFactor"),
           FIELD_AS(_data.UseRelativePosition, "_useRelativeAttractorPosition"),
           FIELD_AS(_data.Maxtargets, "_maxTargetCount"));
};
REGISTER_CONTENT(KineticAttractorAbilityAuthoring);

// Both values are copied onto the body at the moment of use, so a later change on the ability does
// not reach bodies that are already being drawn.
PERK_SCALES(KineticAttractorDuration, KineticAttractorAbilityImmutableData, Time);
PERK_SCALES(KineticAttractorRadius, KineticAttractorAbilityImmutableData, Radius);

class KineticAttractorUseTargetSelectionSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // Abilities that are activated or have a use requested are left out, so that the list a
        // use is about to read is not selected anew under it.
        TargetSelectionUtils::Select(Entities(),
                                     Entities()
                                         .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData,
                                                    ActiveAbilityData, KineticAttractorAbilityImmutableData>,
                                               Without<AbilityActivatedTag, AbilityUseRequest>>(),
                                     Entities()
                                         .Each<With<PhysicsVelocity, PhysicsMass, PhysicsCollider>,
                                               Without<AimIgnoreTag, BlackholeIgnoreTag, StickyData>>(),
                                     {.Filter = FilterOptions::CheckLineOfSight |
                                                FilterOptions::IgnoreFriendlyControllable |
                                                FilterOptions::OnlyMovable});
    }
};
REGISTER_SYSTEM(KineticAttractorUseTargetSelectionSystem);

/// Grabs the bodies that were selected in the last step, and gives each its point in a row before the hero.
class KineticAttractorAbilitySystem
    : public UsedAbilitySystem<KineticAttractorAbilityImmutableData, KineticAttractorAbilityDynamicData,
                               AimConeData, Buffer<TargetWithDistance>, Buffer<AbilityUsageTrigger>> {
    struct EntityWithPosition {
        Engine::Entity Entity;
        glm::vec3 Position; ///< in the hero's frame
    };

    void OnUpdate() override {
        for (auto [ability, cooldown, targets, state] :
             Entities()
                 .Each<const AbilityCooldownData, const Buffer<TargetWithDistance>,
                       KineticAttractorAbilityDynamicData, With<KineticAttractorAbilityImmutableData>>()) {
            // Worked out before the base class updates, and for idle abilities too, so the flag
            // tells what a use would catch now. On cooldown it is false whatever the buffer holds.
            state.HasHero = !cooldown.IsActive && std::any_of(targets.begin(), targets.end(),
                                                              [this](const TargetWithDistance& target) {
                                                                  return IsHero(target.Target);
                                                              });
        }
        UsedAbilitySystem::OnUpdate();
    }

    // A ragdoll part counts only if it also has a master entity; a loose part without one is
    // treated like any other object.
    bool IsHero(Entity body) const {
        return Entities().Has<CharacterTag>(body) || Entities().Has<HeroControllableEntityTag>(body) ||
               (Entities().Has<RagdollPartData>(body) && Entities().Has<MasterEntityData>(body));
    }

    void Use(Entity ability, Entity hero) override {
        // Reported before the check for targets, so a use that catches nothing still triggers. In
        // that case Targets keeps the entries of an earlier use, whose bodies may still be on
        // their way.
        Entities().Get<Buffer<AbilityUsageTrigger>>(ability).push_back({EAbilityUsageTrigger::Triggered});
        if (Entities().Get<Buffer<TargetWithDistance>>(ability).empty()) return;

        auto& settings = Entities().Get<KineticAttractorAbilityImmutableData>(ability);
        auto& targets = Entities().Get<KineticAttractorAbilityDynamicData>(ability).Targets;
        targets = {};
        std::vector<EntityWithPosition> bodies = FindBodies(ability, hero);
        // Targets holds 15 entries at most, hence the upper bound; a negative setting becomes 0.
        // The bodies are already sorted here, so the cut takes away those farthest to the right.
        auto most = static_cast<std::size_t>(std::clamp(settings.Maxtargets, 0, 15));
        if (bodies.size() > most) bodies.resize(most);
        float angle = Entities().Get<AimConeData>(ability).AimParameters.HorizontalAngle;
        float halfWidth =
            settings.Distance * std::cos(angle * Math::DegreesToRadians) * settings.SpacingMultiplier;
        // One gap more than there are bodies, which keeps both ends of the row empty. With a
        // halfWidth of 3 and two bodies the spacing is 2 and the points lie at x = -1 and 1; a
        // single body gets the middle.
        float spacing = 2 * halfWidth / static_cast<float>(bodies.size() + 1);
        glm::vec3 point(-halfWidth, settings.VerticalOffset, settings.Distance);
        for (const EntityWithPosition& body : bodies) {
            point.x += spacing;
            // His point stays free.
            if (Entities().Has<HeroImmutableData>(body.Entity) &&
                Entities().Has<NoPhysicalHeroTag>(body.Entity))
                continue;
            // A relative point stays in the hero's frame and Pull converts it in each step.
            // Otherwise it is fixed in place once, here, and does not follow the hero.
            glm::vec3 place = point;
            if (!settings.UseRelativePosition)
                place = QuarTransformAspect(Entities(), hero).LocalMatrix() * glm::vec4(point, 1);
            // ForgetReleased compares Targets with the result of this same call, so the character
            // has to be stored and not the body that was selected.
            Entity target = RagdollUtils::GetCharacter(Entities(), body.Entity);
            TakeFromOthers(target, ability);
            targets.Add(target);
            Execute(ability, body.Entity);
            Attract(body.Entity, {settings, ability, hero, settings.Time, place});
        }
    }

    /// From the hero's left to his right.
    std::vector<EntityWithPosition> FindBodies(Entity ability, Entity hero) const {
        glm::mat4 toHero = QuarTransformAspect(Entities(), hero).InverseLocalMatrix();
        std::vector<EntityWithPosition> bodies;
        for (const TargetWithDistance& target : Entities().Get<Buffer<TargetWithDistance>>(ability)) {
            // It may be gone since it was selected.
            if (auto place = QuarTransformAspect::Find(Entities(), target.Target))
                bodies.push_back({target.Target, toHero * glm::vec4(place->WorldPosition(), 1)});
        }
        // Stable, so bodies with the same x keep their order in the buffer and do not swap points
        // by chance.
        std::ranges::stable_sort(bodies, {}, [](const EntityWithPosition& body) { return body.Position.x; });
        return bodies;
    }

    /// A body is drawn to one point only, to that of the last use.
    void TakeFromOthers(Entity target, Entity ability) {
        // Only the lists are changed here; the new point itself comes with the data that Attract
        // puts on the body. Disabled abilities are searched too, since their lists may still name
        // the target.
        for (auto [other, state] : Entities().Each<KineticAttractorAbilityDynamicData, IncludeDisabled>())
            if (other != ability) state.Targets.RemoveIf([=](Entity each) { return each == target; });
    }

    // Finds the hero behind a body: the body itself, or a hero among the masters of something
    // controllable. For a plain object the entity stays empty and nothing is checked.
    void Execute(Entity ability, Entity body) {
        Entity hero = Entities().Has<HeroImmutableData>(body) ? body : Entity();
        if (!hero && Entities().Has<HeroControllableEntityTag>(body)) {
            hero = DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(
                Entities(), body);
        }
        if (hero) AbilityExecutionDataUtils::CheckExecution(Entities(), CreateCommandBuffer(), hero, ability);
    }

    /// A ragdoll as a whole, and its hero with it.
    void Attract(Entity body, const KineticAttractorData& attractor) {
        CommandBuffer& commands = CreateCommandBuffer();
        // Returns false when the root has no list of parts, which lets the caller fall through to
        // the next case.
        auto attractParts = [&](Entity root) {
            auto* parts = Entities().Find<RagdollChildEntityData>(root);
            if (!parts) return false;
            for (const BodyPartData& part : *parts)
                commands.Add(part.Entity, attractor);
            return true;
        };
        auto* ragdoll = Entities().Find<RagdollEntityData>(body);
        auto* part = Entities().Find<RagdollPartData>(body);
        // Three cases: a body that has a ragdoll is drawn along with its parts; a selected part
        // brings in all the parts of its root; anything else, including a ragdoll without a list
        // of parts, is drawn alone.
        if (ragdoll && attractParts(ragdoll->Entity)) {
            commands.Add(body, attractor);
        } else if (part && attractParts(part->Root)) {
            auto* hero = Entities().Find<MasterEntityData>(part->Root);
            // The parts have been given their data by now, so the ragdoll of a dead hero is still
            // drawn, but the hero entity is not.
            if (!hero || !HpDataUtils::IsAlive(Entities(), part->Root)) return;
            commands.Add(hero->Entity, attractor);
            AbilityExecutionDataUtils::CheckExecution(Entities(), commands, hero->Entity, attractor.Ability);
        } else {
            commands.Add(body, attractor);
            AffectionUtils::TryRefreshAffectionData(Entities(), attractor.Owner, attractor.Ability, body,
                                                    World().Time.ElapsedTime);
        }
    }
};
REGISTER_SYSTEM(KineticAttractorAbilitySystem);

/// Draws each body to its point until it is there, its time is over or it has got away.
class KineticAttractorSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [body, attractor] : Entities().Each<KineticAttractorData, IncludeDisabled>()) {
            // Taken before the time is reduced, so the step that uses up the rest still pulls.
            // With 0.5 s and steps of 0.2 s, a body is pulled three times and let go in the fourth
            // step; with a time of 0 it is never pulled.
            bool isOver = attractor.TimeLeft <= 0;
            attractor.TimeLeft -= DeltaTime();
            auto* mass = Entities().Find<PhysicsMass>(body);
            auto* velocity = Entities().Find<PhysicsVelocity>(body); // a gem that is collected loses it
            // Pull has to stay last: it needs the mass and velocity tested before it, and it
            // changes the velocity.
            if (!isOver && mass && velocity && !Entities().Has<NoPhysicalHeroTag>(body) &&
                IsEntityEnabled(body) && Pull(attractor, body, *mass, velocity->Linear))
                continue;
            // Switched off directly, because the removal is only recorded in the command buffer.
            Entities().SetEnabled<KineticAttractorData>(body, false);
            CreateCommandBuffer().Remove<KineticAttractorData>(body);
        }
        ForgetReleased();
    }

    /// The parts of a ragdoll stand for its hero, who may be back before their time is over.
    void ForgetReleased() {
        // Pairs of ability and character. A ragdoll hero stays listed while at least one of his
        // parts is drawn by that ability, and a body taken over by another ability no longer
        // counts for the first.
        std::vector<std::pair<Entity, Entity>> drawn;
        for (auto [body, attractor] : Entities().Each<const KineticAttractorData, IncludeDisabled>())
            drawn.emplace_back(attractor.Ability, RagdollUtils::GetCharacter(Entities(), body));
        for (auto [ability, state] : Entities().Each<KineticAttractorAbilityDynamicData, IncludeDisabled>())
            state.Targets.RemoveIf([&, by = ability](Entity target) {
                return !std::ranges::count(drawn, std::pair(by, target));
            });
    }

    /// False when the body is to be let go.
    bool Pull(const KineticAttractorData& attractor, Entity body, const PhysicsMass& mass,
              glm::vec3& velocity) {
        const KineticAttractorAbilityImmutableData& settings = attractor.ImmutableData;
        glm::vec3 point = attractor.AttractPosition;
        if (settings.UseRelativePosition)
            point = QuarTransformAspect(Entities(), attractor.Owner).WorldMatrix() * glm::vec4(point, 1);
        // Distances are measured from the center of mass, which may lie well away from the body's
        // origin.
        glm::vec3 center =
            QuarTransformAspect(Entities(), body).WorldMatrix() * glm::vec4(mass.CenterOfMass, 1);
        glm::vec3 way = point - center;
        float distance = glm::length(way);
        // Beyond the radius a body keeps its speed when let go; at the point it is stopped dead.
        // With the default settings that means farther than 5 m and within 1 m.
        if (distance > settings.Radius) return false;
        if (distance <= settings.StopDistance) {
            velocity = glm::vec3(0);
            return false;
        }
        // An inverse mass of 0 means that the body can't be moved. It stays held until its time is
        // over.
        if (mass.InverseMass == 0) return true;

        // Three steps ahead, so that the timer does not run out between two pulls; a longer time
        // that is already set is kept.
        if (auto* movement = Entities().Find<CharacterMovementDynamicData>(body))
            movement->UngroundedByForceTimer = Math::Max(movement->UngroundedByForceTimer, 3 * DeltaTime());
        AffectionUtils::TryRefreshAffectionData(Entities(), attractor.Owner, attractor.Ability, body,
                                                World().Time.ElapsedTime);
        // Force limits an acceleration, and the mass does not enter. For a way of 4 m and steps of
        // 0.02 s, way / DeltaTime() is 200; below the limit this adds 4 m/s, while a Force of 100
        // would allow only 2 m/s, before the multipliers.
        velocity += MathUtils::ClampMagnitude(way / DeltaTime(), settings.Force) * DeltaTime() *
                    PhysicsForceUtils::CollectForceMultipliers(Entities(), body, ImpactSource::None);
        // Slows the whole velocity, not just the part added above, and does so again in each step.
        // With a factor of 2, a body 1.5 m away keeps three quarters per step; from 2 m on nothing
        // is lost.
        velocity *= Math::Clamp01(distance / settings.DistanceDampeningFactor);
        return true;
    }
};
REGISTER_SYSTEM(KineticAttractorSystem);

} // namespace Quarvel::Gameplay::Core::Logic
