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
            for (auto [body] : stimuli)
                Protect(commands, RagdollUtils::GetCharacter(Entities(), body), data.InvincibilityTime);
        }
    }

    /// Abilities may protect him for longer. One that only keeps him on his feet goes on when he has left.
    void Protect(CommandBuffer& commands, Entity entity, float time) {
        if (HpDataUtils::IsDead(Entities(), entity)) return;
        InvincibilityData protection{true, true, time};
        if (auto* others = Entities().Find<InvincibilityData>(entity)) {
            if (others->NoDamage && others->Time > time) return;
            if (others->NoFall) protection.TimeOnFeet = std::max(others->Time, others->TimeOnFeet);
        }
        commands.Add(entity, protection);
    }
};
REGISTER_SYSTEM(SafeZoneSystem);

} // namespace Quarvel::Gameplay::Core::Logic
