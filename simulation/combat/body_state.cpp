/*
 * Writes requests to change a body state, while the guards read CurrentState, which is never set
 * here. Until a request has been carried out, the guards therefore still judge by the old state.
 * Each request goes through SwitchState, and the overloads that take an entity do nothing when it
 * has no body state.
 */
#include "simulation/combat/body_state.h"

#include <cfloat>

#include "simulation/combat/health.h"
#include "simulation/combat/invincibility.h"

namespace Quarvel::Gameplay::Core::Logic {

bool BodyStateUtils::CanAct(const EntityManager& entities, Entity hero) {
    auto* state = entities.Find<BodyStateData>(hero);
    return !HpDataUtils::IsDead(entities, hero) && (!state || state->CurrentState == EBodyState::Default);
}

void BodyStateUtils::SwitchState(BodyStateData& state, EBodyState target, bool seamlessly,
                                 const BodyStateAutomaticSwitchInfo& next) {
    state.TargetState = target;
    state.SwitchSeamlessly = seamlessly;
    // Leaving out next also cancels an automatic change that was still waiting.
    state.AutomaticSwitchSettings = next;
}

void BodyStateUtils::TrySwitchState(EntityManager& entities, Entity entity, EBodyState target,
                                    bool seamlessly) {
    if (auto* state = entities.Find<BodyStateData>(entity)) SwitchState(*state, target, seamlessly);
}

bool BodyStateUtils::TryFall(BodyStateData& state, float downedTime) {
    bool isTimed = downedTime > 0 && downedTime < FLT_MAX;
    bool isDown = state.CurrentState == EBodyState::Ragdoll || state.CurrentState == EBodyState::StandingUp;
    // After a fall of 3 seconds, another of 2 leaves the first timer running once the hero is
    // down. A fall without an end gets past this and cancels the planned rise; a timed fall in
    // turn gives an end to one that had none.
    if (isTimed && isDown && state.AutomaticSwitchSettings.NewState == EBodyState::Default) return false;
    SwitchState(state, EBodyState::Ragdoll, true,
                {isTimed ? EBodyState::Default : EBodyState::None, downedTime, true});
    return true;
}

bool BodyStateUtils::TryFall(EntityManager& entities, Entity entity, float downedTime, bool force) {
    // Force skips only the invincibility; the rule about repeated timed falls still holds.
    if (!force && InvincibilityDataUtils::IsFallInvincible(entities, entity)) return false;
    auto* state = entities.Find<BodyStateData>(entity);
    return state && TryFall(*state, downedTime);
}

bool BodyStateUtils::TryStandUp(BodyStateData& state, bool seamlessly) {
    // A hero that is already getting up is refused as well, so its rise isn't asked for again.
    if (state.CurrentState != EBodyState::Ragdoll) return false;
    SwitchState(state, EBodyState::Default, seamlessly);
    return true;
}

bool BodyStateUtils::TryStandUp(EntityManager& entities, Entity entity, bool seamlessly) {
    auto* state = entities.Find<BodyStateData>(entity);
    return state && TryStandUp(*state, seamlessly);
}

} // namespace Quarvel::Gameplay::Core::Logic
