// Whether a hero stands, lies as a ragdoll or gets up. Here others ask for a change; the systems of the body
// states carry it out.
#pragma once

#include "foundation/contracts/match_states.h"
#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A change to come after some seconds; none without a state.
struct BodyStateAutomaticSwitchInfo {
    EBodyState NewState = EBodyState::None;
    float Timer = 0;
    bool IsSeamless = false;
};

struct BodyStateData {
    EBodyState CurrentState = EBodyState::Default;
    EBodyState TargetState = EBodyState::Default; ///< None when no change is asked for
    bool SwitchSeamlessly = false;                ///< blend from the present pose
    bool IsCapsuleEnabled = false;                ///< the hero's own collider touches things
    BodyStateAutomaticSwitchInfo AutomaticSwitchSettings;
};

struct FallParameters {
    float VelocityTransferMultiplier = 0;
};
/// Times in seconds since the hero began to get up.
struct StandupParameters {
    float LerpToAnimationPoseDuration = 0;
    SampledAnimationCurve LerpToAnimationPoseCurve;
    float AnimationStartDelay = 0;
    float CapsuleEnableDelay = 0;
    float ControlsRestorationDelay = 0;
    float VelocityTransferMultiplier = 0;
};
struct BodyStateSwitchImmutableData {
    Logic::FallParameters FallParameters;
    Logic::StandupParameters StandupParameters;
};
/// How far getting up has come.
struct BodyStateSwitchDynamicData {
    bool IsStandingUp = false;
    float StandUpTimer = 0;
    float StandUpTotalTime = 0;
    bool IsAnimationStarted = false;
};

/// On a hero that is down.
struct IncapacitatedTag {};

namespace BodyStateUtils {

/// Alive and on its feet. Who has neither health nor a body state always is.
bool CanAct(const EntityManager& entities, Entity hero);

void SwitchState(BodyStateData& state, EBodyState target, bool seamlessly,
                 const BodyStateAutomaticSwitchInfo& next = {});
/// Nothing happens to an entity without body states.
void TrySwitchState(EntityManager& entities, Entity entity, EBodyState target, bool seamlessly);

/// The hero stays down for so many seconds; without an end when they aren't above 0 or are infinite. While it
/// is already down for a time, further timed falls change nothing. False when nothing changed.
bool TryFall(BodyStateData& state, float downedTime);
/// Heroes that can't be knocked over fall only by force.
bool TryFall(EntityManager& entities, Entity entity, float downedTime, bool force = false);

/// False when the hero isn't lying.
bool TryStandUp(BodyStateData& state, bool seamlessly);
bool TryStandUp(EntityManager& entities, Entity entity, bool seamlessly);

} // namespace BodyStateUtils

} // namespace Quarvel::Gameplay::Core::Logic
