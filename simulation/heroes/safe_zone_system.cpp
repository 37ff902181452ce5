#include "simulation/combat/health.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Whoever stands or lies in a safe zone can't be hurt or knocked over, and for some time after.
class SafeZoneSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [zone, data, stimuli] :
             Entities().Each<const SafeZoneData, const Buffer<DetectionTriggerStimulus>>()) {
            for (auto [body] : stimuli) {
                Entity entity = RagdollUtils::GetCharacter(Entities(), body);
                if (MayProtect(entity, data.InvincibilityTime))
                    commands.Add(entity, InvincibilityData{true, true, data.InvincibilityTime});
            }
        }
    }

    /// Abilities may protect him for longer, but one that only keeps him on his feet isn't enough here.
    bool MayProtect(Entity entity, float time) const {
        if (HpDataUtils::IsDead(Entities(), entity)) return false;
        auto* invincibility = Entities().Find<InvincibilityData>(entity);
        return !invincibility || !invincibility->NoDamage || invincibility->Time <= time;
    }
};
REGISTER_SYSTEM(SafeZoneSystem);

} // namespace Quarvel::Gameplay::Core::Logic
