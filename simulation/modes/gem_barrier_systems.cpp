#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/touches.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Finds out each step which heroes are in a barrier. Who is immortal keeps what he is: he blinks.
class CharacterGemBarrierTriggerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [hero] : Entities().Each<With<HeroInBarriers>, Without<ImmortalHeroTag>>())
            Entities().SetEnabled<HeroInBarriers>(hero, false);
        for (auto [barrier, body] : TouchesOf<GemBarrierTag>(Entities()))
            Entities().SetEnabled<HeroInBarriers>(RagdollUtils::GetPlayedCharacter(Entities(), body), true);
    }
};
REGISTER_SYSTEM(CharacterGemBarrierTriggerSystem);

/// A gem that lies in a barrier for too long goes back to where it came from.
class GemInBarrierTriggerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        if (!rules) return;
        for (auto [gem, data] : Entities().Each<GemData>())
            data.IsInBarriers = false;
        for (auto [barrier, body] : TouchesOf<GemBarrierTag>(Entities()))
            if (auto* gem = Entities().Find<GemData>(body)) gem->IsInBarriers = true;
        for (auto [gem, data, velocity] : Entities().Each<GemData, PhysicsVelocity, With<LocalTransform>>()) {
            data.InBarriersTime = data.IsInBarriers ? data.InBarriersTime + DeltaTime() : 0;
            if (!data.IsInBarriers || data.InBarriersTime < rules->GemInBarriersDestroyTime) continue;
            velocity = {};
            QuarTransformAspect(Entities(), gem).SetWorldPosition(data.SpawnPosition);
        }
    }
};
REGISTER_SYSTEM(GemInBarrierTriggerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
