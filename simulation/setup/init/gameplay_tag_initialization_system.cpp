/*
 * Turns the list of gameplay tags authored on an entity into marker components, which other
 * systems can then query for. MarkersOf leads from a tag to an instance of Mark; the system calls
 * the function it finds for each tag in the list and removes the list at the end. Disabled
 * entities are handled too.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// A marker that is there stays as it is, switched off or on.
template<class... Markers>
void Mark(EntityManager& entities, Entity entity) {
    ((entities.Has<Markers>(entity) ? void() : entities.Add<Markers>(entity)), ...);
}

using enum EGameplayTag;
// Each entry names the function that adds its markers, so a new tag needs a line here to have an
// effect in this system. One tag can bring several: SyncEnabledState adds SyncEnabledStateTag and
// EnabledStateTag. The names needn't agree, as Team leads to SyncTeamTag.
const std::map<EGameplayTag, void (*)(EntityManager&, Entity)> MarkersOf = {
    {WorldBorder, Mark<WorldBorderTag>},
    {GemBarrier, Mark<GemBarrierTag>},
    {BlackHoleConsumable, Mark<BlackHoleConsumableTag>},
    {GravityLiftConsumable, Mark<GravityLiftConsumableTag>},
    {MineFieldConsumable, Mark<MineFieldConsumableTag>},
    {JumpPadConsumable, Mark<JumpPadConsumableTag>},
    {HealingGrenadeConsumable, Mark<HealingGrenadeConsumableTag>},
    {WallConsumable, Mark<WallConsumableTag>},
    {JumpPadIgnore, Mark<JumpPadIgnoreTag>},
    {ExplodableMineAbility, Mark<ExplodableMineAbilityTag>},
    {BlackHoleAbility, Mark<BlackHoleAbilityTag>},
    {KeepInvisibilityOnActivation, Mark<KeepInvisibilityOnActivationTag>},
    {BasicMissileAbility, Mark<BasicMissileAbilityTag>},
    {HealingGrenadeAbility, Mark<HealingGrenadeAbilityTag>},
    {HomingMissilesAbility, Mark<HomingMissilesAbilityTag>},
    {JumpPadAbility, Mark<JumpPadAbilityTag>},
    {MineFieldAbility, Mark<MineFieldAbilityTag>},
    {RocketLauncherAbility, Mark<RocketLauncherAbilityTag>},
    {WallAbility, Mark<WallAbilityTag>},
    {ExplosionTrigger, Mark<ExplosionTriggerTag>},
    {BlackHoleTrigger, Mark<BlackholeTriggerTag>},
    {GravityLiftIgnore, Mark<GravityLiftIgnoreTag>},
    {TelekinesisIgnore, Mark<TelekinesisIgnoreTag>},
    {BlackHoleIgnore, Mark<BlackholeIgnoreTag>},
    {ExplodableTriggerCustomLogic, Mark<ExplodableTriggerCustomLogicTag>},
    {ActivationFromExplosionIgnore, Mark<ActivationFromExplosionIgnoreTag>},
    {ConsumableCollisionModificationIgnore, Mark<ConsumableCollisionModificationIgnoreTag>},
    {HealingIgnore, Mark<HealingIgnoreTag>},
    {KineticSaturationIgnore, Mark<KineticSaturationIgnoreTag>},
    {SyncPosition, Mark<SyncPositionTag>},
    {SyncRotation, Mark<SyncRotationTag>},
    {SyncEnabledState, Mark<SyncEnabledStateTag, EnabledStateTag>},
    {WeaponTarget, Mark<WeaponTargetTag>},
    {AbilityTarget, Mark<AbilityTargetTag>},
    {Team, Mark<SyncTeamTag>},
    {HeroControlllableEntityTag, Mark<HeroControllableEntityTag>},
};

} // namespace

class GameplayTagInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [entity, data] : Entities().Each<const GameplayTagInitializationData, IncludeDisabled>()) {
            for (EGameplayTag tag : data.Tags) {
                // A tag without an entry is logged and skipped, and the rest of the list is still
                // applied. Repeats change nothing: for {Team, Team} the second call finds
                // SyncTeamTag and adds nothing.
                if (auto markers = MarkersOf.find(tag); markers != MarkersOf.end())
                    markers->second(Entities(), entity);
                else
                    Log::Error("Failed to add authoring for {0} tag", EnumText(tag));
            }
            // The list is removed only after the loop, which reads from it. With it gone, a later
            // run doesn't touch the entity, so a marker taken off in the meantime isn't put back.
            Entities().Remove<GameplayTagInitializationData>(entity);
        }
    }
};
REGISTER_SYSTEM(GameplayTagInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
