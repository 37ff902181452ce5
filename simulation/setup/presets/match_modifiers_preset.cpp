/*
 * Sets up the one modifier a match can have. The first Initialize reads its type from the start
 * record and keeps it in _matchModifierType; the second makes entities according to that type, so
 * it has to run after the first. Wind, laser and explosions on death get their rules on an entity
 * of their own, while explosive barrels only pass an object id back through the start record.
 */
#include "foundation/configs/level_storage.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/match_modifier_data.h"
#include "simulation/shared/wind_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// As LaserStaticData says.
struct LaserPreset {
    float Duration = 0;
    float FirstSpawnTime = 0;
    float Cooldown = 0;
    float Speed = 0;
    float RaycastGroundRadius = 0;
    int BaseDamagePerSecond = 0;
    float MinRadiusAroundPlayers = 0;
    float MaxRadiusAroundPlayers = 0;
    LaserForceType ForceType = LaserForceType::Down;
    bool IsMassDepended = false;
    float Force = 0;
    float Acceleration = 0;
    Ref<CollisionFilterPreset> GroundFilterPreset;
    FIELDS(LaserPreset, Duration, FirstSpawnTime, Cooldown, Speed, RaycastGroundRadius, BaseDamagePerSecond,
           FIELD_WAS(MinRadiusAroundPlayers, "BanRadiusAroundPlayers"), MaxRadiusAroundPlayers, ForceType,
           IsMassDepended, Force, Acceleration, GroundFilterPreset);

    // The values go by position and many neighbours are floats, so two that are swapped would
    // still compile. Keep the order of LaserStaticData.
    LaserStaticData ToData() const {
        return {Duration,
                FirstSpawnTime,
                Cooldown,
                Speed,
                RaycastGroundRadius,
                BaseDamagePerSecond,
                MinRadiusAroundPlayers,
                MaxRadiusAroundPlayers,
                ForceType,
                IsMassDepended,
                Force,
                Acceleration,
                CollisionFilterUtils::ToCollisionFilterOrDefault(GroundFilterPreset)};
    }
};

/// The rules of all match modifiers. The start record says which of them the match has.
class MatchModifiersPreset : public Asset, public ISharedLevelPreset, public ILogicLevelPreset {
    WindModifierStaticData _windModifierStaticData;
    LaserPreset _laserPreset;
    // The member has the name of its type, so the type needs the namespace in front. Further down,
    // the plain name means the member.
    Logic::ExplosionOnDeathStaticData ExplosionOnDeathStaticData;
    MatchModifierType _matchModifierType = MatchModifierType::None; ///< of the match that is being made
    int _explosiveBarrelMechanicObjectId = 0;

    void Initialize(StartData& data) override {
        // Set even when the type is None, so that no type from an earlier use or from the saved
        // fields remains.
        _matchModifierType = data.ModifierType();
        if (_matchModifierType == MatchModifierType::ExplosiveBarrels)
            data.ModifierData.MechanicsObjectId = _explosiveBarrelMechanicObjectId;
    }

    void Initialize(const NewEntity& level) override {
        CommandBuffer& commands = *level.Buffer;
        // Each call makes one new entity and adds all its arguments to it as components.
        auto create = [&](auto... rules) {
            Entity modifier = EntityCreationUtils::CreateEntity(level.Scene(), commands);
            (commands.Add(modifier, rules), ...);
        };
        if (_matchModifierType == MatchModifierType::Laser) create(_laserPreset.ToData(), LaserDynamicData{});
        if (_matchModifierType == MatchModifierType::ExplosionOnDeath) create(ExplosionOnDeathStaticData);
        if (_matchModifierType == MatchModifierType::Winds) create(_windModifierStaticData, CalmWind());
        // Comes on top of the rules: a laser match gets two entities, one with explosive barrels
        // just this one, and a match without a modifier none.
        if (_matchModifierType != MatchModifierType::None)
            create(CommonMatchModifiersData{_matchModifierType});
    }

    // Spreads the angles evenly over a circle, in radians: a count of 4 gives about 0, 1.57, 3.14
    // and 4.71. The full turn is left out, as it would repeat 0. With a count of 0 the loop
    // doesn't run, so nothing is divided by it.
    WindModifierDynamicData CalmWind() const {
        WindModifierDynamicData wind;
        int count = _windModifierStaticData.AnglesCount;
        for (int i = 0; i < count; i++) {
            // Stops once the list takes no more. The casts keep the division from being one of
            // integers, which would make every angle 0.
            if (!wind.Angles.Add(static_cast<float>(i) / static_cast<float>(count) * 3.1415927f * 2)) break;
        }
        return wind;
    }

    FIELDS(MatchModifiersPreset, FIELD_WAS(_windModifierStaticData, "WindModifierStaticData"), _laserPreset,
           ExplosionOnDeathStaticData, _matchModifierType, _explosiveBarrelMechanicObjectId);
};
REGISTER_CONTENT(MatchModifiersPreset);

} // namespace Quarvel::Gameplay::Core::Logic
