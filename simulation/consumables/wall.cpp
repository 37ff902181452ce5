/*
 * Gives walls their health and makes them grow when placed. The ability holds the health and the
 * consumable the collider and size; at initialization these become two separate bodies, a solid
 * one that takes the hits and a thin one that pushes. Since they are bodies of their own, the wall
 * doesn't carry them along: each update switches them with the wall, puts them where it was placed
 * and lets them rise. The bodies have to exist before their colliders are first resized.
 */
#include "simulation/consumables/wall.h"

#include "engine/physics/body.h"
#include "engine/physics/physics_authoring.h"
#include "foundation/contracts/match_params.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/hero_utils.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

class WallAbilityAuthoring : public BakedAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Hp; }
    // Both ends of the range are the same. With a base of 1000, 50 for each level, level 4 and a
    // perk factor of 1.1 it is 1320 before rounding. This has to agree with SetOwner, which works
    // out the health in the match.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        auto hp = static_cast<float>(
            HeroUtils::GetRoundedValue(static_cast<float>(_wallBaseHp + level * _wallHpPerLevel) *
                                       hero.PerkFactor(PerkModifierType::WallHp)));
        return {hp, hp};
    }

private:
    int _wallBaseHp = 0;
    int _wallHpPerLevel = 0;

    void AddComponents(Baker& baker) override {
        baker.Add(
            WallAbilityImmutableData{static_cast<float>(_wallBaseHp), static_cast<float>(_wallHpPerLevel)});
        AddJudgement(baker, {.IsWorthUsing = IsWorthUsing, .Rank = 3});
    }

    /// It stops whoever would be shot at.
    static bool IsWorthUsing(const AbilityOccasion& now) {
        // The limits themselves still count: an enemy exactly at the weapon's range is worth a
        // wall.
        return !now.IsBall && now.Enemy.Angle <= now.WeaponAngle && now.Enemy.Distance <= now.WeaponRange;
    }

    FIELDS(WallAbilityAuthoring, _wallBaseHp, _wallHpPerLevel);
};
REGISTER_CONTENT(WallAbilityAuthoring);

// Both parts are scaled, which equals scaling their sum at any level: 1100 + 4 * 55 is the same
// 1320 that GetValue gets from 1.1 * 1200.
PERK_CHANGES(WallHp, WallAbilityImmutableData, (it->Hp *= value, it->HpPerLevel *= value));

class WallConsumableAuthoring : public BakedAuthoring {
    Ref<PhysicsShapeAuthoring> _wallCollider; ///< on a child
    WallDeployData _wallSize;

    void AddComponents(Baker& baker) override {
        baker.Add(WallConsumableInitData{baker.GetEntity(_wallCollider, Placement::Dynamic)});
        // The two bodies are left empty here and are filled in by WallConsumableInitSystem.
        baker.Add(WallConsumableImmutableData{{}, {}, _wallSize});
    }

    FIELDS(WallConsumableAuthoring, _wallCollider, _wallSize);
};
REGISTER_CONTENT(WallConsumableAuthoring);

/// Makes the bodies of each wall. Whoever hits the one in the way hurts the wall, and whoever is pushed by
/// the other is pushed by the wall's hero.
class WallConsumableInitSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Walls that are out of play are included, as they need their bodies before they are first
        // placed.
        for (auto [wall, initial, data] :
             Entities().Each<const WallConsumableInitData, WallConsumableImmutableData, IncludeDisabled>()) {
            data.ColliderEntity = CreateBody(initial.ColliderEntity, wall, "_WallCollider");
            data.PushColliderEntity = CreateBody(initial.ColliderEntity, wall, "_WallCollider_Pusher");
            // It would be switched on with the wall, and stand somewhere else.
            Entities().Destroy(initial.ColliderEntity);
            Entities().Add<WallColliderTag>(data.ColliderEntity);
            Entities().Add(data.ColliderEntity,
                           LinkToTargetData{NetworkDataUtils::TryGetNetworkId(Entities(), wall)});
            // Only now do the bodies exist that get the health and the affection.
            SetOwner(wall, data);
            Entities().Remove<WallConsumableInitData>(wall);
        }
    }

    Entity CreateBody(Entity original, Entity wall, const char* suffix) {
        Entity body = Entities().Instantiate(original);
        // Both bodies start switched off. WallConsumableSetupLogicSystem switches them on when the
        // wall stands.
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(Entities(), body);
        Entities().SetName(body, Entities().Name(wall).ToString() + suffix);
        return body;
    }

    void SetOwner(Entity wall, const WallConsumableImmutableData& data) {
        auto* master = Entities().Find<MasterEntityData>(wall);
        auto* ability = master ? Entities().Find<WallAbilityImmutableData>(master->Entity) : nullptr;
        auto* owner = master ? Entities().Find<OwnerCharacterImmutableData>(master->Entity) : nullptr;
        // A wall without a master, or whose master is no wall ability with an owner, keeps its
        // bodies but gets neither health nor an affector.
        if (!ability || !owner) return;

        int level = Entities().Get<HeroImmutableData>(owner->Entity).Level;
        // Perks aren't applied here, as they change the ability's values themselves.
        int hp = HeroUtils::GetRoundedValue(ability->Hp + ability->HpPerLevel * static_cast<float>(level));
        AddHealth(wall, {.Hp = hp, .MaxHp = hp});
        // The solid body needs health of its own to be hit at all, and its dependency passes the
        // hits on to the wall.
        AddHealth(data.ColliderEntity,
                  {.Hp = hp, .MaxHp = hp, .DependentEntity = {HpDependencyType::RetargetCompletely, wall}});
        Entities().Add(data.PushColliderEntity, AffectionData{.Affector = owner->Entity,
                                                              .AffectorAbility = master->Entity,
                                                              .IsPersistent = true});
    }

    void AddHealth(Entity entity, const HpData& hp) {
        Entities().Add(entity, hp);
        HpDataUtils::Init(Entities(), entity);
    }
};
REGISTER_SYSTEM(WallConsumableInitSystem);

/// Walls grow out of the ground: a slab rises and lifts whoever stands there, and the wall fills the space
/// below it.
class WallConsumableSetupLogicSystem : public QuarvelSystemBase {
    // The thickness of the slab, and also how deep it starts below the wall's position, so that
    // its top is level with the ground at first.
    static constexpr float PusherHeight = 0.1f;

    void InitializeInternal() override {
        for (auto [wall, data] : Entities().Each<const WallConsumableImmutableData, IncludeDisabled>()) {
            ResizeCollider(data.ColliderEntity, data.WallData.Size, 0);
            ResizeCollider(data.PushColliderEntity, data.WallData.Size, PusherHeight);
        }
    }

    void OnUpdate() override {
        for (auto [wall, data] : Entities().Each<const WallConsumableImmutableData, IncludeDisabled>()) {
            auto* placement = Entities().Find<ConsumablePlacementDynamicData>(wall);
            // A wall without placement data counts as standing, because it is in play one step
            // before its timers arrive.
            bool isStanding = IsEntityEnabled(wall) && (!placement || placement->RemainLifetime > 0);
            // Both bodies are switched together, so the state of one tells that of the other.
            if (isStanding != IsEntityEnabled(data.ColliderEntity)) {
                SetEntityEnabled(data.ColliderEntity, isStanding);
                SetEntityEnabled(data.PushColliderEntity, isStanding);
            }
            if (!isStanding) continue;
            // It is placed a step before it has its timers. The bodies may not wait for these, or they would
            // stand where the wall was last.
            if (Entities().IsEnabled<TeleportationTag>(wall) || (placement && placement->JustPlaced))
                Begin(wall, data);
            else if (placement)
                Grow(wall, data, *placement);
        }
    }

    void Begin(Entity wall, const WallConsumableImmutableData& data) {
        QuarTransformAspect place(Entities(), wall);
        auto move = [&](Entity body, float depth) {
            QuarTransformAspect bodyPlace(Entities(), body);
            bodyPlace.SetWorldPosition(place.WorldPosition() - Math::Up * depth);
            bodyPlace.SetWorldRotation(place.WorldRotation());
            // The slab may still have the speed of an earlier rise.
            SetVelocity(body, {});
        };
        move(data.ColliderEntity, 0);
        move(data.PushColliderEntity, PusherHeight);
        // A wall that is placed again has to grow from nothing, not from its former height.
        ResizeCollider(data.ColliderEntity, data.WallData.Size, 0);
    }

    void Grow(Entity wall, const WallConsumableImmutableData& data,
              const ConsumablePlacementDynamicData& placement) {
        BoxShape* box = FindBox(data.ColliderEntity);
        if (!box) return;
        const glm::vec3& size = data.WallData.Size;
        // The space between the wall's foot and the underside of the slab. If the slab has risen
        // by 1.5, this is 1.4, as it started 0.1 below.
        float height = PositionOf(data.PushColliderEntity).y - PositionOf(wall).y;
        // The box only grows. At the start the height is -0.1, which is less than the box's 0, so
        // nothing happens until the slab's underside is above the foot.
        if (box->Size.y < height) ResizeCollider(data.ColliderEntity, size, height);
        SetVelocity(data.ColliderEntity, {});
        bool isRising = placement.RemainDeployTime > 0;
        // The slab covers the wall's full height in the deploy time: 3 high in 0.5 seconds gives a
        // speed of 6, and its top ends about level with the wall's. With a deploy time of zero the
        // division isn't reached, because nothing is rising then.
        SetVelocity(data.PushColliderEntity,
                    isRising ? Math::Up * (size.y / placement.TotalDeployTime) : glm::vec3(0));
    }

    void SetVelocity(Entity body, const glm::vec3& velocity) {
        // Any spin is cleared along with setting the speed.
        if (auto* data = Entities().Find<PhysicsVelocity>(body)) *data = {velocity, {}};
    }

    /// The bottom stays where it is.
    void ResizeCollider(Entity body, const glm::vec3& size, float height) {
        BoxShape* box = FindBox(body);
        if (!box) return;
        box->Size = {size.x, height, size.z};
        // The box reaches half its height to either side of its center, so a height of 3 needs a
        // center at 1.5 to span 0 to 3.
        box->Center.y = height / 2;
    }

    // Null when the body has no collider or the collider no box, so callers have to check.
    BoxShape* FindBox(Entity body) {
        auto* collider = Entities().Find<PhysicsCollider>(body);
        auto* part = collider ? collider->Find<BoxShape>() : nullptr;
        return part ? part->As<BoxShape>() : nullptr;
    }
};
REGISTER_SYSTEM(WallConsumableSetupLogicSystem);

} // namespace Quarvel::Gameplay::Core::Logic
