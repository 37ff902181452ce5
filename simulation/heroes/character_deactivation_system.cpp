#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes who died in this step are out of play from the next one on.
class CharacterDeactivationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [hero, hp] :
             Entities().Each<const HpData, With<CharacterTag, ActiveHeroTag>, IncludeDisabled>()) {
            if (!HpDataUtils::IsAlive(hp)) commands.SetEnabled<ActiveHeroTag>(hero, false);
        }
    }
};
REGISTER_SYSTEM(CharacterDeactivationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
