#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Finds out each step which heroes are in a barrier. Who is immortal keeps what he is: he blinks.
class CharacterGemBarrierTriggerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [hero] : Entities().Each<With<HeroInBarriers>, Without<ImmortalHeroTag>>())
            Entities().SetEnabled<HeroInBarriers>(hero, false);
        for (auto [a, b] : Physics().TriggerEvents()) {
            TryProcess(a, b);
            TryProcess(b, a);
        }
    }

    void TryProcess(Entity body, Entity barrier) {
        if (!Entities().Has<GemBarrierTag>(barrier)) return;
        auto* owner = Entities().Find<OwnerCharacterImmutableData>(body);
        if (owner && Entities().Has<HeroControllableEntityTag>(body)) body = owner->Entity;
        Entities().SetEnabled<HeroInBarriers>(RagdollUtils::GetCharacter(Entities(), body), true);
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
        for (auto [a, b] : Physics().TriggerEvents()) {
            TryProcess(a, b);
            TryProcess(b, a);
        }
        for (auto [gem, data, velocity] : Entities().Each<GemData, PhysicsVelocity, With<LocalTransform>>()) {
            data.InBarriersTime = data.IsInBarriers ? data.InBarriersTime + DeltaTime() : 0;
            if (!data.IsInBarriers || data.InBarriersTime < rules->GemInBarriersDestroyTime) continue;
            velocity = {};
            QuarTransformAspect(Entities(), gem).SetWorldPosition(data.SpawnPosition);
        }
    }

    void TryProcess(Entity gem, Entity barrier) {
        if (!Entities().Has<GemBarrierTag>(barrier)) return;
        if (auto* data = Entities().Find<GemData>(gem)) data->IsInBarriers = true;
    }
};
REGISTER_SYSTEM(GemInBarrierTriggerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
