// Mines are thrown and armed later: a sticky one when it clings to something, those of a field after a while.
#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/launch_target_selection.h"
#include "simulation/abilities/linking.h"
#include "simulation/abilities/volley_ability_system.h"
#include "simulation/abilities/volley_schedule.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/logic_config.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/physics/sticky.h"
#include "simulation/physics/throw_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// The settings are only parked on the ability. ExplodableMineAbilityInitializationSystem hands
// them on to each mine of the pool and then removes them here.
class StickyMinesAbilityAuthoring : public BaseLogicAuthoring {
    ExplodableMineAbilityInitializationData _mineSettings;

    void Init(const NewEntity& ability) override { ability.Add(_mineSettings); }

    FIELDS(StickyMinesAbilityAuthoring, _mineSettings);
};
REGISTER_CONTENT(StickyMinesAbilityAuthoring);

class MineFieldAbilityAuthoring : public AbilityAuthoring {
    float _detectionRadius = 0;
    float _mineFlightTime = 0;

    void AddComponents(Baker& baker) override {
        // The second value is zero because mines of a field don't wait for something to stick to.
        // Their delay is the flight time below, which MineFieldAbilitySystem puts on each mine as
        // it is launched.
        baker.Add(ExplodableMineAbilityInitializationData{_detectionRadius, 0});
        // The launch data stays empty here. MineFieldAbilityInitializationSystem fills it in from
        // the ability's own MissileLaunchImmutableData.
        baker.Add(MineFieldAbilityData{{}, _mineFlightTime});
        AddJudgement(baker, {.IsWorthUsing = IsInRange, .Rank = 2});
    }

    FIELDS(MineFieldAbilityAuthoring, _detectionRadius, _mineFlightTime);
};
REGISTER_CONTENT(MineFieldAbilityAuthoring);

class ExplodableMineAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Disabled abilities are included, so their mines get the settings too.
        for (auto [ability, data] :
             Entities().Each<const ExplodableMineAbilityInitializationData, IncludeDisabled>()) {
            std::span<const Entity> mines = ConsumablesOf(Entities(), ability);
            // With an empty pool the loop below does nothing, but the component is still removed,
            // so the error is reported once and not again.
            if (mines.empty())
                Log::Error("{0} has ExplodableMineAbilityInitializationData but no consumables data!",
                           Entities().Name(ability));
            for (Entity mine : mines) {
                Entities().Add(
                    mine, ExplodableMineImmutableData{data.DetectionRadius, data.PostStickActivationTime});
            }
            // Without its data the ability no longer matches the query, which makes this a step
            // done once for each ability.
            Entities().Remove<ExplodableMineAbilityInitializationData>(ability);
        }
    }
};
REGISTER_SYSTEM(ExplodableMineAbilityInitializationSystem);

// Keeps an unturned copy of the slots, which must be taken before the first LayOut, because that
// overwrites the ability's own launch data with turned values. GetOrAdd leaves an activation delay
// that was baked before as it is.
class MineFieldAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [ability, launch] :
             Entities().Each<const MissileLaunchImmutableData, With<MineFieldAbilityTag>>())
            Entities().GetOrAdd<MineFieldAbilityData>(ability).OriginlLaunchData = launch;
    }
};
REGISTER_SYSTEM(MineFieldAbilityInitializationSystem);

class ExplodableMineTargetSelectionSystem : public LaunchTargetSelectionSystem<ExplodableMineAbilityTag> {};
REGISTER_SYSTEM(ExplodableMineTargetSelectionSystem);

// Takes a sticky mine from the throw to the live detector. TakeVolley resets a mine and requests
// its launch, MissileLaunchSystem brings it into play, and ArmStuckMines makes it active once it
// clings to something. The state WaitingForActivation links these steps: it is set before the
// launch and left only when the mine is armed.
class ExplodableMineAbilitySystem
    : public VolleyAbilitySystem<ExplodableMineAbilityTag, ExplosionFromCharacterData,
                                 Buffer<TargetWithDistance>> {
    void OnUpdate() override {
        VolleyAbilitySystem::OnUpdate();
        ArmStuckMines();
        // This comes last so that a mine switched off for a new throw during the base's update can
        // lose its old joint in the same step, before it is launched again.
        FreeDisabledObjects();
    }

    /// Each use throws one mine.
    MissileLaunchRequest TakeVolley(Entity ability, const MissileLaunchImmutableData& launch,
                                    ConsumableEntitiesData& pool) override {
        MissileLaunchUtils::AimAtBestTarget(Entities(), ability);
        Entity mine = ChooseMine(pool);
        // This must be checked before PrepareForLaunch, which takes the mine out of play. With no
        // slot to launch from, a mine that still lies somewhere stays there untouched.
        if (!mine || launch.LaunchParams.empty()) return {};
        PrepareForLaunch(mine);
        // Only the first slot is used, however many there are. The false keeps the detector off
        // during the flight, as ArmStuckMines switches it on later.
        return {false, {{mine, launch.LaunchParams[0]}}};
    }

    /// One that is not in play, or else the one whose fuse is nearest to its end.
    Entity ChooseMine(const ConsumableEntitiesData& pool) const {
        // Stays null for an empty pool, or when no mine has a timer component.
        Entity chosen;
        float shortestFuse = std::numeric_limits<float>::infinity();
        for (Entity mine : pool.Entities) {
            auto* fuse = Entities().Find<ExplosionTimerDynamicData>(mine);
            if (!fuse) continue;
            // A mine out of play ends the search at once, even if one in play was chosen before
            // it.
            if (!IsEntityEnabled(mine)) return mine;
            // Of equal fuses the first in the pool wins. With all mines in play and fuses of 5, 2
            // and 2 seconds, the second is taken.
            if (fuse->Value >= shortestFuse) continue;
            chosen = mine;
            shortestFuse = fuse->Value;
        }
        return chosen;
    }

    // Clears what the last use left on the mine, since ChooseMine may have picked one that is
    // still lying armed.
    void PrepareForLaunch(Entity mine) {
        CommandBuffer& commands = CreateCommandBuffer();
        // It stays out of play until MissileLaunchSystem has moved it to its start and switches it
        // on again.
        SetEntityEnabled(mine, false);
        StickyObjectUtils::PrepareForLaunch(Entities(), commands, mine);
        // ArmStuckMines takes this marker away when it first sees the mine stuck, and so knows
        // that the delay hasn't been started yet.
        commands.Add<WaitingForStickyData>(mine);
        // A delay left from the last throw would keep the mine out of the query in ArmStuckMines.
        commands.Remove<DelayedActivationData>(mine);
        commands.Remove<IgnoreCollisionEvents>(mine);
        TryChangeDetectorActiveState(mine, false, false);
        ConsumableUtils::TrySetConsumableTrigger(Entities(), mine, EConsumableTrigger::Launch);
        // MissileLaunchSystem turns only the state None into Active, so this one outlasts the
        // launch and ArmStuckMines can find it.
        ConsumableUtils::TrySetConsumableState(Entities(), mine, EConsumableState::WaitingForActivation);
    }

    // A mine with a delay passes here twice. With 1.5 seconds, the first pass removes the marker
    // and adds the delay, which hides the mine from the query; once the delay is gone, there is no
    // marker left to remove and the mine becomes active. With a delay of zero it is armed in the
    // first pass.
    void ArmStuckMines() {
        for (auto [mine, settings, state] :
             Entities()
                 .Each<const ExplodableMineImmutableData, ConsumableDynamicData, With<StickyData>,
                       Without<DelayedActivationData>>()) {
            // Mines that are active already are passed over, or their detector would be started
            // anew in each update.
            if (state.CurrentState != EConsumableState::WaitingForActivation) continue;
            // Remove has to stand first in the condition, so that the marker goes even when there
            // is no delay.
            if (Entities().Remove<WaitingForStickyData>(mine) && settings.PostStickActivationTime > 0) {
                CreateCommandBuffer().Add(mine, DelayedActivationData{settings.PostStickActivationTime});
                continue;
            }
            state.CurrentState = EConsumableState::Active;
            TryActivateDetector(mine, settings.DetectionRadius, true);
        }
    }

    /// Whatever sticks, not only mines.
    void FreeDisabledObjects() {
        // IncludeDisabled is essential, as the bodies wanted here are just the disabled ones.
        for (auto [body, sticky] : Entities().Each<const StickyData, IncludeDisabled>()) {
            if (IsEntityEnabled(body)) continue;
            Entities().SetEnabled<StickyData>(body, false);
            TryChangeDetectorActiveState(body, false, false);
            JointUtils::BreakJoint(CreateCommandBuffer(), sticky.JointEntity);
        }
    }
};
REGISTER_SYSTEM(ExplodableMineAbilitySystem);

// Mines of a field are armed by time alone. Prepare gives each a delay, and the first loop arms
// those whose delay is gone. The other two loops start a volley on use and carry on one that is
// spread over time.
class MineFieldAbilitySystem : public ScheduledVolleySystemBase {
    void OnUpdate() override {
        for (auto [mine, settings, state] :
             Entities()
                 .Each<const ExplodableMineImmutableData, ConsumableDynamicData, With<MineFieldConsumableTag>,
                       Without<DelayedActivationData>>()) {
            if (state.CurrentState != EConsumableState::WaitingForActivation) continue;
            state.CurrentState = EConsumableState::Active;
            TryActivateDetector(mine, settings.DetectionRadius, true);
        }
        for (auto [ability, settings, launch, owner, restriction] :
             Entities()
                 .Each<const MineFieldAbilityData, MissileLaunchImmutableData,
                       const OwnerCharacterImmutableData, const AbilityUsageRestrictionData,
                       With<AbilityUseRequest, ActiveAbilityData, ConsumableEntitiesData,
                            MineFieldAbilityTag>>()) {
            if (AbilityUsageRestrictionUtils::IsRestricted(restriction)) continue;
            // The slots must be turned before the volley is started from them.
            LayOut(settings.OriginlLaunchData, owner.Entity, launch);
            StartVolley(ability, [&](Entity mine) { Prepare(mine, settings.MissileActivationDelay); });
        }
        for (auto [ability, settings, launch, owner, schedule] :
             Entities()
                 .Each<const MineFieldAbilityData, MissileLaunchImmutableData,
                       const OwnerCharacterImmutableData, const MissileDelayedLaunchData,
                       With<MineFieldAbilityTag>>()) {
            // Until the first mine leaves, the field turns with the hero.
            if (schedule.LaunchQueue[0].LaunchIndex == 0)
                LayOut(settings.OriginlLaunchData, owner.Entity, launch);
            // Once the first mine has left, the layout is no longer renewed, so the rest follow
            // the same pattern even if the hero turns away.
            ContinueVolley(ability, [&](Entity mine) { Prepare(mine, settings.MissileActivationDelay); });
        }
    }

    /// Ahead of the hero, as he stands now.
    void LayOut(const MissileLaunchImmutableData& original, Entity owner, MissileLaunchImmutableData& field) {
        glm::quat rotation = QuarTransformAspect(Entities(), owner).WorldRotation();
        // Each call starts from the unturned slots. Turning the field in place would add up: a
        // hero facing 90° would have it at 180° after two calls.
        field = original;
        for (MissileLaunchParams& slot : field.LaunchParams) {
            // For a hero turned 90° about the vertical axis, an offset of (0, 0, 2) becomes (2, 0,
            // 0).
            slot.Offset = rotation * slot.Offset;
            slot.LinearVelocity = rotation * slot.LinearVelocity;
            // The offset is in world axes now, and MissileLaunchSystem would otherwise turn it a
            // second time.
            slot.IgnoreOwnerRotation = true;
        }
    }

    void Prepare(Entity mine, float activationDelay) {
        SetEntityEnabled(mine, false);
        // While the mine has this component, the arming loop in OnUpdate leaves it alone.
        CreateCommandBuffer().Add(mine, DelayedActivationData{activationDelay});
        TryChangeDetectorActiveState(mine, false, false);
        ConsumableUtils::TrySetConsumableTrigger(Entities(), mine, EConsumableTrigger::Launch);
        ConsumableUtils::TrySetConsumableState(Entities(), mine, EConsumableState::WaitingForActivation);
    }
};
REGISTER_SYSTEM(MineFieldAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
