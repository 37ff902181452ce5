// Abilities that launch consumables: what the consumables are to do, and for how long.
#include "simulation/consumables/black_hole_data.h"
#include "simulation/consumables/cluster_grenade_data.h"
#include "simulation/consumables/healing_grenade_data.h"
#include "simulation/consumables/homing_missile_data.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/physics/forces.h"
#include "simulation/setup/authoring/ability_explosion_authoring.h"
#include "simulation/setup/logic_config.h"
#include "simulation/setup/presets/collision_filter_preset.h"

#include "foundation/characters/weapon.h"
#include "foundation/configs/player_configs.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Each grenade splits into fragments that explode in turn.
class ClusterGrenadeAbilityAuthoring : public AbilityAuthoring,
                                       public ISubConsumablesDataProvider,
                                       public IMatchAbilityParamProvider {
public:
    // The number of fragments is available through this method; the fragmentation component baked
    // below doesn't carry it.
    int ChildrenAmount() const override { return _clusterFragmentationSettings.PartsCount; }
    MatchParamType Type() const override { return _type; }
    // The range covers the fragments alone and comes from the same parameters that are baked for
    // their explosion, so the number shown and the one in play share a source.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        return _clusterFragmentExplosionParams.GetDamage(hero, level);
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
        // The names bind by position, not by name. Reordering the members of
        // ClusterFragmentationSettings would swap values here, and between members of the same
        // type the compiler would not notice.
        const auto& [parts, offset, distance, direction, delay] = _clusterFragmentationSettings;
        // Adding Forward gives the throw a direction even where none is authored: a zero
        // LaunchDirection throws straight ahead, and an upward unit vector throws halfway between
        // up and ahead. The upward part of the start offset goes in as the height.
        glm::vec3 velocity = PhysicsUtils::CalculateThrowForce(offset.y, distance, direction + Math::Forward);
        // Only the speed of the computed throw is kept, for example 5 for a velocity of (0, 3, 4).
        // The direction is stored as authored, without the Forward added above.
        baker.Add(ClusterGrenadeFragmentationData{offset, direction, glm::length(velocity), delay});
        // The container makes this a component type of its own, distinct from a plain
        // ExplosionFromCharacterData, so the fragments' explosion can't be mistaken for one that
        // belongs to the ability. The modifier type ties it to the perk for fragment damage.
        baker.Add(ComponentDataContainer<ExplosionFromCharacterData>{
            _clusterFragmentExplosionParams.ToData(PerkModifierType::ClusterGrenadeFragmentsDamage)});
    }

    FIELDS(ClusterGrenadeAbilityAuthoring, _clusterFragmentationSettings, _clusterFragmentExplosionParams,
           _type);
};
REGISTER_CONTENT(ClusterGrenadeAbilityAuthoring);

// Holds how a missile flies, climbs and picks a new target. HomingMissilesAbilityAuthoring depends
// on it and adds only the settings of the ability as a whole.
class HomingMissileContainerAuthoring : public BakedAuthoring {
    struct MovementSettings {
        float MaxMovementSpeed = 0;
        float RotationSpeed = 0;
        float AccelerationXZ = 0;
        float AccelerationY = 0;
        float AccelerationMaxDegradationMultiplier = 0;
        float AccelerationDegradationTime = 0;
        FIELDS(MovementSettings, MaxMovementSpeed, RotationSpeed, AccelerationXZ, AccelerationY,
               AccelerationMaxDegradationMultiplier, AccelerationDegradationTime);
    };
    struct HeightAddSettings {
        float Scale = 0;
        float MaxDistance = 0;
        Engine::Curve Curve;
        FIELDS(HeightAddSettings, Scale, MaxDistance, Curve);
    };
    struct RetargetingSettings {
        bool CanRetarget = false;
        float NewTargetSeekRadius = 0;
        Ref<CollisionFilterPreset> TargetsCollisionFilterPreset;
        FIELDS(RetargetingSettings, CanRetarget, NewTargetSeekRadius, TargetsCollisionFilterPreset);
    };
    MovementSettings _movementSettings;
    HeightAddSettings _heightAddParams;
    RetargetingSettings _retargetingSettings;

    void AddComponents(Baker& baker) override {
        const MovementSettings& movement = _movementSettings;
        // Members not named here keep their defaults, among them CanRetarget and
        // NewTargetSeekRadius, which are set further down only if retargeting is on. The target
        // filter begins as what the conversion yields without a preset.
        HomingMissileImmutableData missile{
            .AccelerationXZ = movement.AccelerationXZ,
            .AccelerationY = movement.AccelerationY,
            .MovementSpeed = movement.MaxMovementSpeed,
            .RotationSpeed = movement.RotationSpeed,
            .TargetsCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero({}),
            .HeightAddParams = {_heightAddParams.Scale, _heightAddParams.MaxDistance,
                                SampledAnimationCurve(_heightAddParams.Curve)},
            .AccelerationDegradationParams = {movement.AccelerationMaxDegradationMultiplier,
                                              movement.AccelerationDegradationTime}};
        // With CanRetarget off, the authored radius and preset are ignored, so a radius of 20 left
        // over in the content never reaches the missile. The names bind in the order in which
        // RetargetingSettings declares its members.
        if (const auto& [canRetarget, radius, filter] = _retargetingSettings; canRetarget) {
            missile.CanRetarget = true;
            missile.NewTargetSeekRadius = radius;
            missile.TargetsCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero(filter);
        }
        // Wrapped, since the data describes the missiles to be launched and not the entity that
        // carries it.
        baker.Add(ComponentDataContainer<HomingMissileImmutableData>{missile});
    }

    FIELDS(HomingMissileContainerAuthoring, _movementSettings, _heightAddParams, _retargetingSettings);
};
REGISTER_CONTENT(HomingMissileContainerAuthoring);

class HomingMissilesAbilityAuthoring : public AbilityAuthoring, public ITargetedAbility {
    float _abilityActivationRadius = 0;
    float _missileActivationDelay = 0;

    void AddComponents(Baker& baker) override {
        // The flight settings of the missiles live in the other component; without it this ability
        // would bake a radius and a delay but nothing that says how its missiles move.
        Require<HomingMissileContainerAuthoring>();
        baker.Add(HomingMissilesAbilityData{_abilityActivationRadius, _missileActivationDelay});
    }

    FIELDS(HomingMissilesAbilityAuthoring, _abilityActivationRadius, _missileActivationDelay);
};
REGISTER_CONTENT(HomingMissilesAbilityAuthoring);

class MineFieldAbilityAuthoring : public AbilityAuthoring {
    float _detectionRadius = 0;
    float _mineFlightTime = 0;

    void AddComponents(Baker& baker) override {
        // Shares its component type with StickyMinesAbilityAuthoring. Here only the detection
        // radius is authored and the second value is fixed at 0, whereas there the whole struct
        // is.
        baker.Add(ExplodableMineAbilityInitializationData{_detectionRadius, 0});
        // The empty braces leave the first member at its default, so that the flight time lands in
        // the second. The order must follow the declaration of MineFieldAbilityData.
        baker.Add(MineFieldAbilityData{{}, _mineFlightTime});
    }

    FIELDS(MineFieldAbilityAuthoring, _detectionRadius, _mineFlightTime);
};
REGISTER_CONTENT(MineFieldAbilityAuthoring);

class StickyMinesAbilityAuthoring : public BaseLogicAuthoring {
    ExplodableMineAbilityInitializationData _mineSettings;

    // The settings are added when the entity is set up, not through a Baker as in the other
    // abilities here, so they need no conversion step.
    void Init(const NewEntity& ability) override { ability.Add(_mineSettings); }

    FIELDS(StickyMinesAbilityAuthoring, _mineSettings);
};
REGISTER_CONTENT(StickyMinesAbilityAuthoring);

class HealingGrenadeImmutableDataAuthoring : public AbilityAuthoring {
    float SelfTargetExplodeTime = 0.05f;
    glm::vec3 Direction{0};
    float Force = 0;

    void AddComponents(Baker& baker) override {
        float length = glm::length(Direction);
        // Scales the direction to the length of Force, so the authored vector need not be
        // normalized: (0, 3, 4) with a force of 10 gives (0, 6, 8). A direction of practically no
        // length gives zero velocity, which avoids a division by zero.
        glm::vec3 velocity = length > 1e-5f ? Direction * (Force / length) : glm::vec3(0);
        baker.Add(HealingGrenadeImmutableData{SelfTargetExplodeTime, velocity});
    }

    FIELDS(HealingGrenadeImmutableDataAuthoring, SelfTargetExplodeTime, Direction, Force);
};
REGISTER_CONTENT(HealingGrenadeImmutableDataAuthoring);

class BlackholeAbilityAuthoring : public AbilityAuthoring {
    float Duration = 0;
    Curve ForceCurve;
    float ForceCurveMult = 0;
    float AttractionVelocity = 0;
    float MaxAcceleration = 0;
    float MinimumDistanceFromGround = 0;
    Ref<CollisionFilterPreset> GroundCheckFilterPreset; ///< a black hole can't do without
    float AdditionalVelocityDampeningMult = 1;

    void AddComponents(Baker& baker) override {
        // The values fill the struct by position, and several neighbours are floats, so a swapped
        // pair would still compile. The dampening multiplier is held at 0 or above: -0.5 is baked
        // as 0, and the default 1 passes unchanged.
        baker.Add(BlackholeImmutableData{Duration, SampledAnimationCurve(ForceCurve), ForceCurveMult,
                                         AttractionVelocity, MaxAcceleration, MinimumDistanceFromGround,
                                         GroundCheckFilterPreset->Settings.ToCollisionFilter(),
                                         Math::Max(AdditionalVelocityDampeningMult, 0)});
        // Starts with default values; the tuning above stays apart from what changes while the
        // black hole lives.
        baker.Add<BlackholeDynamicData>();
    }

    FIELDS(BlackholeAbilityAuthoring, Duration, ForceCurve, ForceCurveMult, AttractionVelocity,
           MaxAcceleration, MinimumDistanceFromGround, GroundCheckFilterPreset,
           AdditionalVelocityDampeningMult);
};
REGISTER_CONTENT(BlackholeAbilityAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
