// Detectors and what they set off.
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/aim_target.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Tells each detector which bodies are inside it.
class DetectionTriggerSystem : public QuarvelSystemBase {
    // Collects what DetectionTriggerCleanupSystem later empties, so whoever reads the stimuli has
    // to run between the two.
    void OnUpdate() override {
        for (auto [a, b] : Physics().TriggerEvents()) {
            // The mark on either body drops the event for both directions.
            if (Entities().Has<IgnoreTriggerEvents>(a) || Entities().Has<IgnoreTriggerEvents>(b)) continue;
            // The event does not tell which of the two is the detector, so both are tried. Two
            // detectors can find each other.
            TryActivate(a, b);
            TryActivate(b, a);
        }
    }

    void TryActivate(Entity detector, Entity body) {
        auto* rules = Entities().Find<TargetingRulesData>(detector);
        auto* stimuli = Entities().Find<Buffer<DetectionTriggerStimulus>>(detector);
        if (!rules || !stimuli || !Entities().Has<DetectionTriggerData>(detector)) return;
        if (!IsTarget(detector, *rules, body)) return;
        // A body with several colliders can cause several events, but is listed once. The request
        // is enabled for a known body too.
        bool isKnown =
            std::any_of(stimuli->begin(), stimuli->end(),
                        [&](const DetectionTriggerStimulus& known) { return known.Entity == body; });
        if (!isKnown) stimuli->push_back({body});
        Entities().SetEnabled<DetectionTriggerActivationRequest>(detector, true);
    }

    bool IsTarget(Entity detector, const TargetingRulesData& rules, Entity body) const {
        auto* master = Entities().Find<MasterEntityData>(detector);
        // Self means the consumable or other master behind the detector. Master and owner are
        // judged by their own rules and return before the teams are compared, so being on the same
        // team neither spares nor condemns them.
        if (master && master->Entity == body) return TeamTargetingUtils::ShouldTargetSelf(rules);
        auto* owner = master ? Entities().Find<OwnerCharacterDynamicData>(master->Entity) : nullptr;
        if (owner && owner->Entity == body) return TeamTargetingUtils::ShouldTargetOwner(rules);
        Team team = TeamUtils::GetTeam(Entities(), detector);
        // A detector without a team accepts every body that gets this far.
        return team == Team::Unknown ||
               TeamTargetingUtils::ShouldTarget(rules, team, TeamUtils::GetTeam(Entities(), body));
    }
};
REGISTER_SYSTEM(DetectionTriggerSystem);

/// Sets off consumables whose detector has found somebody, each once.
class ExplosionTriggerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [detector, master, stimuli] :
             Entities()
                 .Each<
                     const MasterEntityData, const Buffer<DetectionTriggerStimulus>,
                     With<DetectionTriggerData, DetectionTriggerActivationRequest, ExplosionTriggerTag>>()) {
            // The detector is left on here, as nothing has been set off.
            if (!IsEntityEnabled(master.Entity)) continue;
            // One suitable body in the list is enough. An empty list also ends here, because
            // none_of is true for it, and the detector stays on for later.
            if (std::none_of(stimuli.begin(), stimuli.end(), [&](const DetectionTriggerStimulus& stimulus) {
                    return AimTargetUtils::MaySpringTrap(Entities(), stimulus.Entity);
                }))
                continue;
            if (Entities().Has<ExplosionEntityData>(master.Entity)) SetOff(master.Entity);
            // This is what makes it happen once: the disabled detector is not visited again.
            SetEntityEnabled(detector, false);
        }
    }

    void SetOff(Entity consumable) {
        // The timer comes first, because ExplodableConsumableTriggerSystem checks whether the mine
        // has one enabled and lets the mine explode at once if not.
        if (auto* delay = Entities().Find<ExplosionDelayImmutableData>(consumable))
            ExplosionTimerUtils::StartTimer(Entities(), consumable, *delay);
        ExplosionUtils::RequestConsumableExplosion(Entities(), CreateCommandBuffer(), consumable,
                                                   EExplodableTriggerRequestSource::Trigger);
    }
};
REGISTER_SYSTEM(ExplosionTriggerSystem);

/// A consumable that is out of play detects nothing.
class ExplosionTriggerDisableSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [detector, master] : Entities().Each<const MasterEntityData, With<ExplosionTriggerTag>>()) {
            // Takes the consumable and not the detector, as in ExplodableConsumableTriggerSystem.
            if (!IsEntityEnabled(master.Entity)) TryChangeDetectorActiveState(master.Entity, false, false);
        }
    }
};
REGISTER_SYSTEM(ExplosionTriggerDisableSystem);

// Ends the life of the stimuli and the request. It has to run after ExplosionTriggerSystem, which
// would otherwise find empty lists. Disabled detectors are included because that system switches
// them off with their stimuli still in place; left there, these could set the consumable off when
// the detector is enabled again.
class DetectionTriggerCleanupSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [detector, stimuli] :
             Entities()
                 .Each<Buffer<DetectionTriggerStimulus>, With<DetectionTriggerActivationRequest>,
                       IncludeDisabled>()) {
            stimuli.clear();
            Entities().SetEnabled<DetectionTriggerActivationRequest>(detector, false);
        }
    }
};
REGISTER_SYSTEM(DetectionTriggerCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
