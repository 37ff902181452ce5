#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The rules of the match for gems go to the object of the level that they name, and all gems into the pool.
class GemGrabInitializeSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        Entity rules = Entities().SingletonEntity<GemGrabModeStaticData>();
        if (!rules) return;
        auto settings = Entities().Get<GemGrabModeStaticData>(rules);
        auto state = Entities().Get<GemGrabModeDynamicData>(rules);
        Entities().Destroy(rules);

        for (auto [gem] : Entities().Each<With<GemData>>())
            SetEntityEnabled(gem, false);
        Entity mode = SceneObjectUtils::GetLinkEntity(Entities(), settings.LinkObjectId);
        if (!mode) return;
        for (auto [gem] : Entities().Each<With<GemData>>()) {
            if (!settings.AllGems.Add(gem)) break;
        }
        Entities().Add(mode, settings);
        Entities().Add(mode, state);
    }
};
REGISTER_SYSTEM(GemGrabInitializeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
