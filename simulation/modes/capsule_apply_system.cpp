/*
 * Checks each capsule whose waiting time is over against the bodies that its trigger has found.
 * The capsule's own components decide what it gives: health or a full ultimate. Both ways first
 * lead from the body to the character behind it and report whether he could use the gift. Only
 * then does the capsule begin to wait again.
 */
#include "simulation/combat/health.h"
#include "simulation/combat/match_log.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Gives what lies in a capsule to the first one there who can use it.
class CapsuleApplySystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [capsule, stimuli, container, duration] :
             Entities()
                 .Each<const Buffer<DetectionTriggerStimulus>, const CapsuleContainerData, DurationData>()) {
            if (duration.RemainingDuration > 0) continue;
            // The gift is handed over inside the test, and any_of stops at the first success. So
            // at most one body gets it, and the order of the stimuli decides which.
            bool isApplied =
                std::any_of(stimuli.begin(), stimuli.end(), [&, capsule = capsule](const auto& found) {
                    return TryApplyCapsule(capsule, found.Entity);
                });
            // Sets the whole and the remaining duration alike. If nobody could use the capsule, it
            // stays ready for the next step.
            if (isApplied) duration = {container.Timeout, container.Timeout};
        }
    }

    bool TryApplyCapsule(Entity capsule, Entity body) {
        // A capsule with MedKitData only heals, even if it has UltimateChargeData too.
        if (auto* medKit = Entities().Find<MedKitData>(capsule)) return TryHeal(*medKit, body);
        return Entities().Has<UltimateChargeData>(capsule) && TryUseUltimateCharge(body);
    }

    bool TryHeal(const MedKitData& medKit, Entity body) {
        Entity receiver = RagdollUtils::GetCharacter(Entities(), body);
        auto* hp = Entities().Find<HpData>(receiver);
        if (!hp || !Entities().Has<CharacterTag>(receiver)) return false;
        // The dead and those in full health don't use up the capsule, which is then offered to the
        // next body.
        if (!HpDataUtils::IsAlive(*hp) || hp->Hp >= hp->MaxHp) return false;
        int amount = GetAmount(medKit, hp->MaxHp);
        if (amount < 1) return false;
        HpDataUtils::AddHealing(Entities(), receiver, receiver, {}, amount, HealSource::MedkitHeal);
        return true;
    }

    static int GetAmount(const MedKitData& medKit, int maxHp) {
        switch (medKit.Type) {
        case HealType::Percent:
            // With a HealPercent of 25 and 4000 as the most health, 1000 is given.
            return Math::ToInt(medKit.HealPercent / 100 * static_cast<float>(maxHp));
        case HealType::HpValue:
            return medKit.HealHpValue;
        }
        // Any other type heals nothing, and TryHeal refuses amounts below 1.
        return 0;
    }

    /// What acts for a hero takes the charge for him.
    bool TryUseUltimateCharge(Entity body) {
        Entity character = RagdollUtils::GetPlayedCharacter(Entities(), body);
        auto* abilities = Entities().Find<CharacterAbilitiesCollectionData>(character);
        if (!abilities || !Entities().Has<CharacterTag>(character)) return false;
        for (Entity ability : abilities->Abilities) {
            auto* ultimate = Entities().Find<UltimateAbilityDynamicData>(ability);
            // From 0.999 on a charge counts as full, which allows for rounding. The first ultimate
            // below that is filled and the search ends, so one capsule never fills two.
            if (!ultimate || !(ultimate->ChargeProgress < 0.999f)) continue;
            ultimate->ChargeProgress = 1;
            MatchLogInfoUtils::AddUltimateChargeCollectRecord(
                Entities(), EnvironmentUtils::GetEnvironmentEntity(Entities()), character);
            return true;
        }
        return false;
    }
};
REGISTER_SYSTEM(CapsuleApplySystem);

} // namespace Quarvel::Gameplay::Core::Logic
