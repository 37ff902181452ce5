/*
 * Fills an ability's buffer of TargetWithDistance with the candidates it may aim at. Select takes
 * the ability's hero and its aim, which comes from telekinesis data or cone data, and builds a
 * TargetSelectionJob from them. Check puts a candidate through tests that go from tags and teams
 * over the cone to a ray for line of sight, and those that pass are sorted. The overload for
 * queries does this only while an entity with TargetSelectionJobData exists, which
 * TargetSelectionSystem creates.
 */
#include "simulation/abilities/target_selection.h"

#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// How an ability aims.
struct Aim {
    TargetingRulesData Rules;
    AimConeParameters Cone;
    CollisionFilter SightFilter;
    SortingMethod Sorting;
};

// Empty when the ability lacks the component for this way of aiming; Select then leaves it without
// targets. Weapon modifiers alter the ordinary cone but not the one for grabbing.
std::optional<Aim> FindAim(const EntityManager& entities, Entity ability, bool isGrab) {
    if (isGrab) {
        auto* grab = entities.Find<TelekinesisImmutableData>(ability);
        if (!grab) return {};
        return Aim{grab->TargetingRules, grab->GrabConeParameters, grab->GrabVisibilityFilter,
                   grab->GrabTargetsSortingMethod};
    }
    auto* data = entities.Find<AimConeData>(ability);
    if (!data) return {};
    Aim aim{data->TargetingRules, data->AimParameters, data->RaycastCollisionFilter,
            data->TargetsSortingMethod};
    if (auto* modifiers = entities.Find<WeaponModifiersData>(ability))
        aim.Cone = WeaponModifierUtils::GetAimData(aim.Cone, *modifiers, data->AimDistanceBuff);
    return aim;
}

/// One ability looking for its targets.
class TargetSelectionJob {
public:
    // Position, team and apex are taken once for all candidates. The offset turns with the hero,
    // so the apex keeps its place relative to him. The aim and the settings are held by reference
    // and have to outlive the job.
    TargetSelectionJob(EntityManager& entities, Entity owner, const Aim& aim,
                       const TargetSelectionSettings& settings)
        : _entities(entities), _physics(*entities.GetSingleton<PhysicsWorldSingleton>()), _owner(owner),
          _team(TeamUtils::GetTeam(entities, owner)),
          _place(QuarTransformAspect(entities, owner).WorldTransform()),
          _apex(_place.Position + _place.Rotation * settings.PositionOffset), _aim(aim), _settings(settings) {
    }

    std::optional<TargetWithDistance> Check(Entity candidate) const {
        // Comes before the test for the hero himself, so the filters apply to him as well, while
        // cone and line of sight don't.
        if (IsFilteredOut(candidate)) return {};
        if (candidate == _owner) {
            if (!TeamTargetingUtils::ShouldTargetSelf(_aim.Rules)) return {};
            return TargetWithDistance{candidate, glm::distance(_place.Position, _apex), 0};
        }
        Team team = TeamUtils::GetTeam(_entities, candidate);
        if (!TeamTargetingUtils::ShouldTarget(_aim.Rules, _team, team)) return {};
        if (Wants(FilterOptions::IgnoreFriendlyControllable) && team == _team &&
            _entities.Has<HeroControllableEntityTag>(candidate))
            return {};

        glm::vec3 point = AimTargetUtils::GetPoint(_entities, candidate);
        // Being at arm's length replaces the cone but not line of sight, which is tested
        // afterwards.
        if (!EllipticConeUtils::IsInside(_aim.Cone, _apex, _place.Rotation, point) &&
            !IsAtArmsLength(candidate, point))
            return {};
        if (Wants(FilterOptions::CheckLineOfSight) && !HasLineOfSight(candidate, point)) return {};

        // The distance is measured in space from the apex, the angle on the ground from the hero.
        // Without an offset, somebody 3 ahead and 4 up gets distance 5 and angle 0.
        glm::vec3 forward = _place.Rotation * Math::Forward;
        glm::vec3 way = point - _place.Position;
        return TargetWithDistance{candidate, glm::distance(point, _apex),
                                  MathUtils::Angle(MathUtils::OnGround(forward), MathUtils::OnGround(way))};
    }

private:
    static constexpr float ArmsLength = 0.6f; ///< metres from the hero's middle to the other's surface
    static constexpr float FrontAngle = 60;   ///< degrees to each side
    static constexpr float HeroHeight = 1;    ///< metres from his middle to his feet

    bool Wants(FilterOptions option) const { return HasAny(_settings.Filter, option); }

    // The last test depends on no option: what the hero himself holds by telekinesis is left out
    // in any case.
    bool IsFilteredOut(Entity candidate) const {
        return (Wants(FilterOptions::IgnoreDisabledEntities) &&
                !QuarvelSystemBase::IsEntityEnabled(_entities, candidate)) ||
               (Wants(FilterOptions::RespectAimIgnoreTag) && _entities.Has<AimIgnoreTag>(candidate)) ||
               (Wants(FilterOptions::IgnoreIncapacitated) && _entities.Has<IncapacitatedTag>(candidate)) ||
               (Wants(FilterOptions::IgnoreInvisible) && _entities.Has<InvisibleTag>(candidate)) ||
               (Wants(FilterOptions::OnlyMovable) && !IsMovable(candidate)) ||
               TelekinesisUtils::IsHeldBy(_entities, candidate, _owner);
    }

    // An inverse mass of 0 stands for a body that can't be pushed. A consumable counts as thrown
    // unless it has HeroControllableEntityTag.
    bool IsMovable(Entity candidate) const {
        auto* mass = _entities.Find<PhysicsMass>(candidate);
        bool isThrown = _entities.Has<ConsumableImmutableData>(candidate) &&
                        !_entities.Has<HeroControllableEntityTag>(candidate);
        return mass && mass->InverseMass > 0 && !isThrown &&
               !_entities.Has<ControlledByTelekinesisTag>(candidate);
    }

    /// Whoever touches the hero's front can't be missed, however narrow the cone and wide the body.
    bool IsAtArmsLength(Entity candidate, const glm::vec3& point) const {
        // Looked up when the first candidate misses the cone and kept for the others, as _place is
        // the same for all of them.
        if (!_neighbours) {
            _neighbours =
                _physics.OverlapSphere(_place.Position, HeroHeight, CollisionFilter(), Triggers::Ignored);
        }
        return std::ranges::any_of(*_neighbours, [&](const DistanceHit& body) {
            if (!IsOneBody(body.Entity, candidate)) return false;
            // At distance 0 the hero's middle is inside the body, so its surface gives no
            // direction and just the aim point tells whether it is ahead. Otherwise height is left
            // out of the gap: a surface 0.5 ahead and 0.8 down is within the sphere of 1, and its
            // gap of 0.5 is below ArmsLength.
            bool isAround = body.Distance <= 0;
            glm::vec2 gap = MathUtils::OnGround(body.Position - _place.Position);
            return (isAround || glm::length(gap) < ArmsLength) &&
                   (IsAhead(point) || (!isAround && IsAhead(body.Position)));
        });
    }

    /// Of whoever lies only one part can be aimed at, but each can be touched.
    bool IsOneBody(Entity touched, Entity candidate) const {
        auto* part = _entities.Find<RagdollPartData>(touched);
        auto* aimed = _entities.Find<RagdollPartData>(candidate);
        return touched == candidate || (part && aimed && part->Root == aimed->Root);
    }

    bool IsAhead(const glm::vec3& point) const {
        glm::vec2 way = MathUtils::OnGround(point - _place.Position);
        glm::vec2 forward = MathUtils::OnGround(_place.Rotation * Math::Forward);
        // Straight above or below there is no direction to measure, so that isn't ahead. 1 ahead
        // and 1 aside makes 45 degrees and passes, 1 ahead and 2 aside makes 63 and doesn't.
        return way != glm::vec2(0) && MathUtils::Angle(forward, way) <= FrontAngle;
    }

    /// Only what the ability could aim at as well stands in its way. Enemies are all who aren't allies, so
    /// for them this includes walls.
    bool HasLineOfSight(Entity candidate, const glm::vec3& point) const {
        // The predicate picks the bodies that block. Those with AimIgnoreTag or InvisibleTag let
        // the ray through whatever filter options are set.
        return !_physics.IsBlocked(
            {.From = _apex, .To = point, .Filter = _aim.SightFilter}, [&](Entity body) {
                return body != _owner && body != candidate && !_entities.Has<AimIgnoreTag>(body) &&
                       !_entities.Has<InvisibleTag>(body) &&
                       !TelekinesisUtils::IsHeldBy(_entities, body, _owner) &&
                       TeamTargetingUtils::ShouldTarget(_aim.Rules, _team,
                                                        TeamUtils::GetTeam(_entities, body));
            });
    }

    const EntityManager& _entities;
    const PhysicsWorld& _physics;
    const Entity _owner;
    const Team _team;
    const LocalTransform _place;
    // Computed from _place, so it has to be declared after it: members are initialised in the
    // order of their declaration.
    const glm::vec3 _apex;
    const Aim& _aim;
    const TargetSelectionSettings& _settings;
    mutable std::optional<std::vector<DistanceHit>> _neighbours; ///< once somebody isn't in the cone
};

// A method other than None and SortByAngle sorts by distance. The stable sort keeps candidates
// with equal keys in the order in which they came.
void Sort(Buffer<TargetWithDistance>& targets, SortingMethod method) {
    if (method == SortingMethod::None) return;
    float TargetWithDistance::*key =
        method == SortingMethod::SortByAngle ? &TargetWithDistance::Angle : &TargetWithDistance::Distance;
    std::stable_sort(
        targets.begin(), targets.end(),
        [key](const TargetWithDistance& a, const TargetWithDistance& b) { return a.*key < b.*key; });
}

} // namespace

void TargetSelectionUtils::Select(EntityManager& entities, const QueryPassBase& abilities,
                                  const QueryPassBase& targets, const TargetSelectionSettings& settings) {
    // Without that entity the buffers keep what they held. The overload for lists doesn't ask for
    // it.
    if (entities.SingletonEntity<TargetSelectionJobData>() && !abilities.IsEmpty())
        Select(entities, abilities.ToList(), targets.ToList(), settings);
}

void TargetSelectionUtils::Select(EntityManager& entities, const std::vector<Entity>& abilities,
                                  const std::vector<Entity>& targets,
                                  const TargetSelectionSettings& settings) {
    for (Entity ability : abilities) {
        auto* selected = entities.Find<Buffer<TargetWithDistance>>(ability);
        if (!selected) continue;
        // Comes before the checks for owner and aim, so that an ability failing them has no
        // targets instead of those from an earlier call.
        selected->clear();
        auto* owner = entities.Find<OwnerCharacterImmutableData>(ability);
        std::optional<Aim> aim = FindAim(entities, ability, settings.IsGrab);
        if (!owner || !aim) continue;

        TargetSelectionJob job(entities, owner->Entity, *aim, settings);
        for (Entity target : targets) {
            if (auto found = job.Check(target)) selected->push_back(*found);
        }
        Sort(*selected, aim->Sorting);
    }
}

/// While it runs, the systems before it select targets: from the second step of a match on.
class TargetSelectionSystem : public QuarvelSystemBase {
    // Creating this entity is the system's whole work, as the Select for queries tests whether it
    // exists.
    void InitializeInternal() override { AddMatchBuffer(Entities().Create(TargetSelectionJobData{})); }
    void OnUpdate() override {}
};
REGISTER_SYSTEM(TargetSelectionSystem);

} // namespace Quarvel::Gameplay::Core::Logic
