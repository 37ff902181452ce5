/*
 * Lets a hero roll as a ball for a while and then turns him back. A use takes a free ball from the
 * ability's pool, takes the hero's body out of collisions and aiming, and launches the ball; a use
 * while it is active reverses this. The ability's dynamic data ties the systems together: the
 * ability system stores the player's input and the hero's collision filter there, and the movement
 * system reads both to steer the ball and to test the ground. The ball's LifeTime, counted by the
 * deploy system, governs its growth and its end.
 */
#include "simulation/movement/turn_to_ball.h"

#include "foundation/configs/player_configs.h"
#include "foundation/contracts/match_params.h"
#include "simulation/abilities/ability_execution.h"
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/consumables.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/invincibility.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/logic_config.h"
#include "simulation/framework/output_system.h"
#include "simulation/framework/perks.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/physics_material.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/hero_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

class TurnToBallAbilityAuthoring : public BakedAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Damage; }
    /// From the lightest hit to the heaviest. Nothing without presets.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        if (!_generalDamagePreset || !_ballCustomPhysicsMaterialPreset) return {0, 0};
        const CollisionIncomingImpactSettings& impacts = _generalDamagePreset->Settings;
        const CustomPhysicsMaterialSettings& material = _ballCustomPhysicsMaterialPreset->Settings;
        // A light ball still does at least MinCollisionDamage, whatever the curve gives for its
        // mass.
        float damage = std::max(impacts.MassDamageCurve.Evaluate(_abilitySettings.Mass),
                                static_cast<float>(impacts.MinCollisionDamage));
        // The level adds a share to the factor 1: with 0.05 per level, level 10 gives 1.5.
        damage *= hero.BaseDamagePerLevel() * static_cast<float>(level) + 1;
        damage *= hero.PerkFactor(PerkModifierType::BallDamage);
        if (material.UseOutgoingCollisionDamageModifiers)
            damage *= material.OutgoingCollisionSettings.DamageMultiplier;
        // Only the factor for speed differs between the two ends: a damage of 100 with factors of
        // 0.5 and 2 gives 50 and 200 before rounding.
        auto [slow, fast] = GetPositiveKeyRange(impacts.VelocityMultCurve);
        return {static_cast<float>(HeroUtils::GetRoundedValue(slow * damage)),
                static_cast<float>(HeroUtils::GetRoundedValue(fast * damage))};
    }

private:
    TurnToBallAbilityImmutableData _abilitySettings;
    BallConsumableImmutableData _ballSettings;
    // For the lobby
    Ref<CollisionDamagePreset> _generalDamagePreset;
    Ref<CustomPhysicsMaterialPreset> _ballCustomPhysicsMaterialPreset;

    void AddComponents(Baker& baker) override {
        TurnToBallAbilityImmutableData settings = _abilitySettings;
        settings.CollisionDamageMult = 1; // only perks change it
        baker.Add(settings);
        baker.Add(ComponentDataContainer<BallConsumableImmutableData>{_ballSettings});
        // No filter is saved yet; TurnToBall puts the hero's real one here.
        baker.Add(TurnToBallAbilityDynamicData{.HeroCollisionFilter = CollisionFilter::Zero()});
        AddJudgement(baker,
                     {.IsWorthUsing = IsWorthUsing, .UseAgain = UseAgain, .Reach = LongestLeap, .Rank = 1});
    }

    // The occasion must belong to an ability that carries TurnToBallAbilityDynamicData, which
    // AddComponents gives it.
    static bool HasBall(const AbilityOccasion& now) {
        return static_cast<bool>(now.Find<TurnToBallAbilityDynamicData>()->BallEntity);
    }
    static bool IsWorthUsing(const AbilityOccasion& now) {
        // With a weapon range of 10, an enemy at up to 30 is near enough. While a ball is out, a
        // use would turn the hero back, so it doesn't count as worth using.
        return !HasBall(now) && now.Enemy.Distance <= 3 * now.WeaponRange;
    }
    static PriorityAbilityUseResult UseAgain(const AbilityOccasion& now) {
        using enum PriorityAbilityUseResult;
        if (!HasBall(now)) return Reset;
        // Use turns the hero back, as a use of an active ability does. At a med kit he changes
        // back with 70 percent of his health, but waits with 90.
        return now.IsAtMedKit && now.HealthPercent < 0.8f ? Use : Wait;
    }

    FIELDS(TurnToBallAbilityAuthoring, _abilitySettings, _ballSettings, _generalDamagePreset,
           _ballCustomPhysicsMaterialPreset);
};
REGISTER_CONTENT(TurnToBallAbilityAuthoring);

/// On the ball. The ability fills in its health and how it knocks others down.
class BallConsumableAuthoring : public BaseLogicAuthoring {
    void Bake(Baker& baker) override {
        if (!IsEnabled()) return;
        baker.Use(Placement::Dynamic);
        baker.Add<HpData>();
        baker.Add<ForceCollisionKnockdownData>();
    }
    void Init(const NewEntity& ball) override {
        auto* config = Object().Find<BaseLogicConfig<ConsumableConfig::InitData>>();
        // The config says which hero the ball is linked to, so a ball without one can't be set up.
        if (!config) throw std::logic_error(Object().Path() + " has no ConsumableLogicConfig");
        ball.Add(LinkToTargetData{config->Data().HeroNetworkId});
    }
};
REGISTER_CONTENT(BallConsumableAuthoring);

PERK_SCALES(BallHp, TurnToBallAbilityImmutableData, BallBaseHpMultiplier);
// CollisionDamageMult is baked as 1, so after scaling it is the perk's share alone, which InitMass
// passes on to the ball's material.
PERK_SCALES(BallDamage, TurnToBallAbilityImmutableData, CollisionDamageMult);

/// The hero leaves his body, and a ball rolls in his place: until he wants his body back, one of the two
/// falls, or its time is over.
class TurnToBallAbilitySystem : public AbilitySystemBase {
    void InitializeInternal() override {
        // Disabled abilities are included, so the balls of one that is enabled later are prepared
        // too.
        for (auto [ability, settings, owner, pool, ballSettings] :
             Entities()
                 .Each<const TurnToBallAbilityImmutableData, const OwnerCharacterImmutableData,
                       const ConsumableEntitiesData,
                       const ComponentDataContainer<BallConsumableImmutableData>, IncludeDisabled>()) {
            int maxHp = Entities().Get<HpData>(owner.Entity).MaxHp;
            for (Entity ball : pool.Entities) {
                // FollowBall and the systems for growth and movement read these settings from the
                // ball itself.
                Entities().Add(ball, ballSettings.Data);
                auto* hp = Entities().Find<HpData>(ball);
                // The ball's health is a share of the hero's maximum: 0.5 of 2000 gives 1000. With
                // a multiplier of zero or less, the ball keeps the health it was made with.
                if (hp && settings.BallBaseHpMultiplier > 0)
                    hp->Hp = hp->MaxHp =
                        Math::ToInt(settings.BallBaseHpMultiplier * static_cast<float>(maxHp));
                InitMass(ball, settings);
            }
        }
    }

    void InitMass(Entity ball, const TurnToBallAbilityImmutableData& settings) {
        if (auto* mass = Entities().Find<PhysicsMass>(ball)) {
            // The negated test refuses NaN as well as zero and negative values; the ball then
            // keeps the mass it was made with.
            if (!(settings.Mass > 0)) {
                Log::Error("Ball mass is invalid: {0}. Using default consumable mass {1}", settings.Mass,
                           1 / mass->InverseMass);
                return;
            }
            mass->InverseMass = 1 / settings.Mass;
        }
        // Multiplies the value the ball already has, so it must run just once for each ball, or
        // the factor would count twice.
        if (auto* material = Entities().Find<OutgoingCollisionReactionMaterialData>(ball))
            material->DamageMultiplier *= settings.CollisionDamageMult;
    }

    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [ability, data, owner, request, cooldown, pool, state] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, AbilityUseRequest,
                       AbilityCooldownData, ConsumableEntitiesData, TurnToBallAbilityDynamicData,
                       With<ActiveAbilityData, TurnToBallAbilityImmutableData>>()) {
            // A request works as a switch: it ends an active ability and begins an inactive one.
            if (IsAbilityActive(ability)) {
                request.Phase = EAbilityUsagePhase::End;
                StartCooldown(cooldown, data.Cooldown);
                TurnBack(commands, ability, owner.Entity, state);
            } else if (Entity ball = ConsumableUtils::GetNextFreeConsumable(pool)) {
                request.Phase = EAbilityUsagePhase::Start;
                // Must be set before TurnToBall, since LaunchBall takes the ball from the state.
                state.BallEntity = ball;
                TurnToBall(commands, ability, owner.Entity, state);
            }
        }
        // An ability that was used just now isn't activated yet.
        for (auto [ability, settings, owner, state] :
             Entities()
                 .Each<const TurnToBallAbilityImmutableData, const OwnerCharacterImmutableData,
                       TurnToBallAbilityDynamicData, With<ActiveAbilityData, AbilityActivatedTag>>()) {
            Entity ball = state.BallEntity;
            // TurnBack empties the ball at once but removes the tag through the command buffer, so
            // an ability can be met here with the tag and no ball.
            if (!ball) continue;
            // LaunchBall adds this component through the same command buffer that sets the
            // activation tag, so the ball of an activated ability has it.
            float lifeTime = Entities().Get<BallConsumableDynamicData>(ball).LifeTime;
            // When one of these fails, the hero isn't turned back here. A use request is added
            // instead, and the loop above ends the ability when it meets it, cooldown included.
            if (BodyStateUtils::CanAct(Entities(), owner.Entity) &&
                BodyStateUtils::CanAct(Entities(), ball) && lifeTime < settings.Duration)
                FollowBall(owner.Entity, lifeTime, state);
            else
                commands.Add(ability, AbilityUseRequest{false, EAbilityUsagePhase::End});
        }
    }

    void TurnToBall(CommandBuffer& commands, Entity ability, Entity hero,
                    TurnToBallAbilityDynamicData& state) {
        commands.Add<AbilityActivatedTag>(ability);
        LaunchBall(commands, ability, hero, state);

        CollisionFilter& filter = Entities().Get<PhysicsCollider>(hero).Filter;
        // With the zero filter the hero's body collides with nothing while the ball rolls. The
        // saved one is needed by TurnBack and, until then, by the ball's ground test.
        state.HeroCollisionFilter = std::exchange(filter, CollisionFilter::Zero());
        commands.Add<NoPhysicalHeroTag>(hero);
        commands.Add<AimIgnoreTag>(hero);
        commands.SetEnabled<HealthRegenerationData>(hero, false);
        SetWeaponsEnable(commands, hero, false);

        auto* hp = Entities().Find<HpData>(hero);
        // Only a hero with less than half of his health is checked: 400 of 1000 counts, 500
        // doesn't.
        if (hp && HpDataUtils::GetShare(*hp) < 0.5f)
            AbilityExecutionDataUtils::CheckExecution(Entities(), commands, hero, ability);
    }

    /// As fast as the hero is; ahead when his player wants nothing.
    void LaunchBall(CommandBuffer& commands, Entity ability, Entity hero,
                    TurnToBallAbilityDynamicData& state) {
        Entity ball = state.BallEntity;
        QuarTransformAspect heroPlace(Entities(), hero), place(Entities(), ball);
        glm::vec3 velocity = Entities().Get<PhysicsVelocity>(hero).Linear;
        state.Input = GetInput(hero);
        // Without a direction from the player, the hero's own velocity could be zero and the ball
        // would lie still. It starts at a speed of 1 the way he faces instead, with forward as its
        // input.
        if (state.Input.Movement == glm::vec2(0)) {
            velocity = heroPlace.Forward();
            state.Input.Movement = {0, 1};
        }
        // The ball is moved while it is still disabled, so it isn't met at the place where its
        // last use ended.
        place.SetWorldPosition(heroPlace.WorldPosition());
        place.SetWorldRotation(Math::Identity);
        MarkTeleporting(ball);
        SetEntityEnabled(ball, true);
        commands.Add(ball, PhysicsVelocity{velocity});

        // Balls are used again, and this one may still have the wounds of its last use.
        if (auto* hp = Entities().Find<HpData>(ball)) {
            hp->Hp = hp->MaxHp;
            // It may have been hit once more when it was gone already.
            HpDataUtils::ClearBuffers(Entities(), *hp);
        }
        auto& settings = Entities().Get<TurnToBallAbilityImmutableData>(ability);
        commands.Add(ball, ForceCollisionKnockdownData{settings.KnockdownDuration});
        // Added anew at each launch, so that LifeTime doesn't run on from the last use; it decides
        // both the growth and the end.
        commands.Add<BallConsumableDynamicData>(ball);
        commands.Remove<InvincibilityData>(ball); // of his last way through the base
        for (Entity entity : {ability, ball})
            commands.Add(entity, DurationData{settings.Duration, settings.Duration});

        // What the ball does, the hero does.
        auto* data = Entities().Find<HeroImmutableData>(hero);
        // The bonus for the level is passed as a share without the 1: level 10 at 0.05 gives 0.5.
        // A hero without HeroImmutableData gives 0.
        AffectionData affection;
        AffectionUtils::SetPersistentAffector(
            affection, hero, ability, data ? static_cast<float>(data->Level) * data->BaseDamagePerLevel : 0,
            false);
        commands.Add(ball, affection);
    }

    void FollowBall(Entity hero, float lifeTime, TurnToBallAbilityDynamicData& state) {
        Entity ball = state.BallEntity;
        // RollingBallMovementSystem steers by this copy, so it must be refreshed for as long as
        // the ball rolls.
        state.Input = GetInput(hero);
        QuarTransformAspect place(Entities(), hero);
        // The hero is carried along with the ball, so he is already in the right place when he
        // turns back.
        place.SetWorldPosition(PositionOf(ball));
        // While the ball still grows, the hero faces the way it rolls; afterwards he turns as the
        // input says.
        if (lifeTime > Entities().Get<BallConsumableImmutableData>(ball).TotalDeployTime) {
            place.SetWorldRotation(InputCommandUtils::GetRotation(state.Input));
            return;
        }
        glm::vec3 way = Entities().Get<PhysicsVelocity>(ball).Linear;
        // A ball that doesn't move across the ground gives no direction to look in, so the hero
        // keeps his own.
        if (way.x == 0 && way.z == 0) way = place.Forward();
        place.SetWorldRotation(Math::LookRotation(MathUtils::Flat(way)));
    }

    void TurnBack(CommandBuffer& commands, Entity ability, Entity hero, TurnToBallAbilityDynamicData& state) {
        // From here on the ability counts as having no ball, for HasBall and the output alike; the
        // local copy is still needed below.
        Entity ball = std::exchange(state.BallEntity, {});
        // Who lies as a ragdoll gets his own body back when he stands up.
        auto* body = Entities().Find<BodyStateData>(hero);
        if (!body || body->IsCapsuleEnabled)
            Entities().Get<PhysicsCollider>(hero).Filter = state.HeroCollisionFilter;
        commands.Remove<NoPhysicalHeroTag>(hero);
        // A hero who isn't in the default body state keeps the tag here and still can't be aimed
        // at.
        if (!body || body->CurrentState == EBodyState::Default) commands.Remove<AimIgnoreTag>(hero);
        commands.SetEnabled<HealthRegenerationData>(hero, true);
        SetWeaponsEnable(commands, hero, true);

        // The hero goes on with the speed of the ball instead of stopping dead.
        commands.Add(hero, Entities().Get<PhysicsVelocity>(ball));
        SetEntityEnabled(ball, false);
        commands.Remove<AbilityActivatedTag>(ability);
        // Replaces the running time that LaunchBall set with a default one.
        commands.Add<DurationData>(ability);
    }

    void SetWeaponsEnable(CommandBuffer& commands, Entity hero, bool enabled) {
        for (Entity ability : Entities().Get<CharacterAbilitiesCollectionData>(hero).Abilities) {
            // Only weapons are switched; the hero's other abilities are left as they are.
            if (Entities().Get<AbilityImmutableData>(ability).IsWeapon) SetEntityEnabled(ability, enabled);
        }
        commands.Add<ActualizeCharacterAbilitiesRequest>(hero);
    }

    InputCommandData GetInput(Entity hero) const {
        auto* controls = Entities().Find<ControlledHeroData>(hero);
        return controls ? controls->InputData : InputCommandData();
    }
};
REGISTER_SYSTEM(TurnToBallAbilitySystem);

/// A ball begins small and grows.
class RollingBallDeploySystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [ball, settings, collider, state] :
             Entities()
                 .Each<const BallConsumableImmutableData, PhysicsCollider, BallConsumableDynamicData>()) {
            if (state.LifeTime <= settings.TotalDeployTime) {
                // A deploy time of zero can't be divided by, so the ball has its full size at
                // once. Otherwise the radius grows evenly: 0.1 of 0.4 seconds, between radii of
                // 0.2 and 1, gives 0.4.
                float progress = settings.TotalDeployTime <= 0
                                     ? 1
                                     : Math::Clamp01(state.LifeTime / settings.TotalDeployTime);
                ColliderUtils::SetSphereRadius(
                    collider, glm::mix(settings.StartRadius, settings.FinalRadius, progress));
            }
            // Goes on counting when the growth is over, because the ability compares it with its
            // Duration.
            state.LifeTime += DeltaTime();
        }
    }
};
REGISTER_SYSTEM(RollingBallDeploySystem);

/// Balls roll to where the players of their heroes want to go.
class RollingBallMovementSystem : public QuarvelSystemBase {
    static constexpr float GroundDistance = 0.2f; ///< below a ball of full size
    static constexpr float FastSpeed = 3;         ///< from here on it can be seen and heard to roll

    void OnUpdate() override {
        for (auto [ball, ballSettings, master, mass, velocity] :
             Entities()
                 .Each<const BallConsumableImmutableData, const MasterEntityData, const PhysicsMass,
                       PhysicsVelocity>()) {
            // The master of a ball is the ability, not the hero, so both settings and state are
            // found there.
            auto& settings = Entities().Get<TurnToBallAbilityImmutableData>(master.Entity);
            auto& state = Entities().Get<TurnToBallAbilityDynamicData>(master.Entity);
            glm::vec3 force =
                settings.SpeedGain * MathUtils::Normalize(InputCommandUtils::GetInputDirection(state.Input)) -
                settings.DownForce * Math::Up;
            float share =
                PhysicsForceUtils::CollectForceMultipliers(Entities(), ball, ImpactSource::PhysicsCollision);
            glm::vec3& speed = velocity.Linear;
            // With a share of 1, a force of 500 on a mass of 50 adds 0.2 to the speed in 0.02
            // seconds.
            speed += force * DeltaTime() * share * mass.InverseMass;
            // DragXZ is a factor for each step: 0.9 turns a speed of 10 into 9. Drag and MaxSpeed
            // act only across the ground, so a fall isn't braked. The z part is held in y here,
            // which is why ground.y goes back into z.
            glm::vec2 ground = MathUtils::ClampMagnitude(settings.DragXZ * glm::vec3(speed.x, speed.z, 0),
                                                         settings.MaxSpeed);
            speed = {ground.x, speed.y, ground.y};

            // What the hero would collide with counts as ground. The full radius is used even
            // while the ball is still growing.
            state.IsGrounded =
                CheckGrounded(ball, ballSettings.FinalRadius + GroundDistance, state.HeroCollisionFilter);
            bool rolls = state.IsGrounded && glm::length(speed) > FastSpeed;
            ConsumableUtils::TrySetConsumableTrigger(
                Entities(), ball, rolls ? EConsumableTrigger::Trigger : EConsumableTrigger::None);
        }
    }

    bool CheckGrounded(Entity ball, float distance, const CollisionFilter& filter) const {
        glm::vec3 position = PositionOf(ball);
        // The ray starts at the centre of the ball and may hit the ball itself, so all hits are
        // gathered and one on something else is looked for.
        auto hits =
            Physics().CastAll({.From = position, .To = position - distance * Math::Up, .Filter = filter});
        return std::any_of(hits.begin(), hits.end(), [&](const CastHit& hit) { return hit.Entity != ball; });
    }
};
REGISTER_SYSTEM(RollingBallMovementSystem);

// Writes to the outputs of the hero, not of the ability. Whether the ability is activated is
// written in each update, the movement only while a ball with a velocity is found.
class BallAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities()
                 .Each<const TurnToBallAbilityDynamicData, const OwnerCharacterImmutableData,
                       With<NetworkData>>()) {
            Output<IBallAbilityOutputComponent>(owner.Entity)
                .Set<"IsActivated">(Entities().Has<AbilityActivatedTag>(ability));
            auto* velocity = Entities().Find<PhysicsVelocity>(data.BallEntity);
            if (!velocity) continue;
            // Height is left out, so a ball that falls straight down reports no speed.
            glm::vec2 ground = MathUtils::OnGround(velocity->Linear);
            auto& output = Output<IBallAbilityParamsOutputComponent>(owner.Entity);
            output.Set<"Value">(std::min(glm::length(ground), 20.0f)); // the fastest that travels
            output.Set<"Direction">(MathUtils::Normalize(ground));
            output.Set<"IsGrounded">(data.IsGrounded);
        }
    }
};
REGISTER_SYSTEM(BallAbilityOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
