// Volleys whose consumables leave all at once or, when their slots have delays, one after the other. Until
// the last one is out the ability can't be used again; then it cools down.
#pragma once

#include <functional>

#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/launch_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class ScheduledVolleySystemBase : public AbilitySystemBase {
protected:
    using PrepareConsumable = std::function<void(Entity consumable)>;

    /// For an ability that is used and not restricted. True when the volley takes its time.
    bool StartVolley(Entity ability, const PrepareConsumable& prepare);
    /// For an ability with MissileDelayedLaunchData: launches what is due. Nothing more leaves a dead hero.
    void ContinueVolley(Entity ability, const PrepareConsumable& prepare);

private:
    void Launch(Entity ability, int firstSlot, int count, const PrepareConsumable& prepare);
};

} // namespace Quarvel::Gameplay::Core::Logic
