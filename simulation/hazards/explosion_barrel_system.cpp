/*
 * Moves each barrel between resting, armed and lit, judged by its speed. Speed above the threshold
 * pushes ResetTime ahead, and only when that has passed is the barrel armed. The next push lights
 * it and fixes its owner, and after the delay it is activated where it then lies. ResetTime is
 * pushed on while it is lit, so it has to rest again before it can be armed anew.
 */
#include "engine/physics/body.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/match_log.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Arms barrels that stand still, and sets off the armed ones that get a push. They explode in the name of
/// whoever moved them last.
class ExplosionBarrelSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        double now = World().Time.ElapsedTime;
        for (auto [barrel, velocity, settings, state] :
             Entities()
                 .Each<const PhysicsVelocity, const ExplosionBarrelImmutableData,
                       ExplosionBarrelDynamicData>()) {
            if (state.NeedToExplode) {
                state.ResetTime = now + settings.ResetTime;
                if (now >= state.ExplosionTime) Explode(barrel, state);
                continue;
            }
            if (glm::length(velocity.Linear) > settings.VelocityThreshold) {
                if (state.CanExplode) {
                    state.NeedToExplode = true;
                    state.ExplosionTime = now + settings.Delay;
                    TakeOwner(barrel);
                }
                state.ResetTime = now + settings.ResetTime;
            }
            // With a reset time of 2, a last push at 10 arms the barrel in the first update after
            // 12.
            bool isCalm = state.ResetTime < now;
            auto* affection = Entities().Find<AffectionData>(barrel);
            // Old credit is wiped only in the step from resting to armed. Wiping it in every calm
            // update would also erase the credit of the push that is about to light the barrel,
            // before TakeOwner reads it.
            if (isCalm && !state.CanExplode && affection) *affection = {};
            state.CanExplode = isCalm;
        }
    }

    void Explode(Entity barrel, ExplosionBarrelDynamicData& state) {
        state.NeedToExplode = false;
        ExplosionUtils::TryActivate(Entities(), barrel, PositionOf(barrel));
    }

    void TakeOwner(Entity barrel) {
        auto* affection = Entities().Find<AffectionData>(barrel);
        auto* owner = Entities().Find<ForceExplosionOwner>(barrel);
        if (!affection || !owner) return;
        owner->Owner = affection->Affector;
        MatchLogInfoUtils::LogModifierUsage(Entities(), EnvironmentUtils::GetEnvironmentEntity(Entities()),
                                            owner->Owner);
    }
};
REGISTER_SYSTEM(ExplosionBarrelSystem);

} // namespace Quarvel::Gameplay::Core::Logic
