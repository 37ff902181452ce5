/*
 * Drives state components from outside: by an animator's callbacks, by a formula of the design,
 * and by being disposed. A converter acts at one of three moments, chosen by its event: on
 * entering, after a delay, or on leaving. An external converter needs its component from the
 * content object that loads it, before the animator reaches that moment. The entity mapping only
 * looks names up and leaves entering to its caller.
 */
#include "client/view_components/states/state_drivers.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/logic_observer_creator.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(AnimationToStateConverter);
REGISTER_CONTENT(ContentObjectAnimationToStateConverter);
REGISTER_CONTENT(LogicStateWidget);
REGISTER_CONTENT(StateStarterByEvent);
REGISTER_CONTENT(EntityToStateMappingSettings);

// ---- by an animator

void AnimationToStateConverter::SetStateComponent(StateComponent* stateComponent) {
    if (_affectedStateComponent == AffectedStateComponent::External) _stateComponent = stateComponent;
}

void AnimationToStateConverter::OnStateEnter(const std::string& animatorState) {
    if (animatorState != _animatorState) return;
    _countdown = _delay;
    if (_stateEvent == StateEvent::Enter) SetState();
}

void AnimationToStateConverter::OnStateUpdate(const std::string& animatorState) {
    if (animatorState != _animatorState || _stateEvent != StateEvent::Delay) return;
    // With a delay of 0.5 and frames of 0.2 this goes 0.3, 0.1, -0.1, so the time is up at the
    // third update.
    _countdown -= MainLoop().Clock.DeltaTime;
    if (_countdown <= 0 && !std::exchange(_isTimeUp, true)) SetState();
}

void AnimationToStateConverter::OnStateExit(const std::string& animatorState) {
    if (animatorState == _animatorState && _stateEvent == StateEvent::Exit) SetState();
}

void AnimationToStateConverter::SetState() {
    // A name that is empty or blank means that there is nothing to set, and isn't an error.
    if (_state.find_first_not_of(" \t\r\n") == _state.npos) return;
    if (_affectedStateComponent == AffectedStateComponent::Internal) {
        _stateComponent = Object().Find<StateComponent>();
        if (!_stateComponent) return Log::Error("There is no Animator component on {0}", Object().Name);
    }
    if (!_stateComponent)
        return Log::Error("There is no ContentObjectAnimationToStateConverter component on view");
    // PlayState starts the state again even when it is active, and keeps its delays. SetValue does
    // nothing then, and otherwise skips the delays.
    _setForce ? _stateComponent->PlayState(_state) : _stateComponent->SetValue(_state);
}

void ContentObjectAnimationToStateConverter::OnLoad(SceneObject& loaded) {
    for (AnimationToStateConverter* converter : loaded.FindAll<AnimationToStateConverter>())
        converter->SetStateComponent(_stateComponent.Get());
}

// ---- by the design, and by its own switch

void LogicStateWidget::OnIniting() {
    auto* element = Use<Meta::ClientMetaFacade>().Static().ClientElementStatic.ClientStateElements.Find(_id);
    if (!element) return;
    Meta::Watched<double> formula = Use<Meta::LogicObserverCreator>().GetReactiveFormula(element->StateId);
    // The number is turned into a ClientState, and StateId makes the enum's name the name of the
    // state.
    Disposables +=
        formula->Subscribe([this](double value) { _state->SetValue(ClientState(Math::ToInt(value))); });
    Disposables += formula;
}

void StateStarterByEvent::Dispose() {
    BaseWidget::Dispose();
    State().SetValue(_stopStateName);
}

// ---- by entity

std::optional<std::string> EntityToStateMappingSettings::TryGetState(int entityId) const {
    std::optional<std::string> state;
    for (const Data& entry : _map) {
        // The exchange stores this entry and hands back the one before, so a second match shows up
        // as a value that was already there. That is why the loop goes through the whole list
        // instead of returning at the first match.
        if (entry.EntityId == entityId && std::exchange(state, entry.State))
            throw std::runtime_error(fmt::format("{0} lists the entity {1} twice", Path, entityId));
    }
    return state;
}

// Zero and negative ids stand for no entity and never reach the map. A positive id that isn't
// listed throws here, while TryGetState returns nothing for it.
std::string EntityToStateMappingSettings::GetState(int entityId) const {
    if (entityId <= 0) return "Empty";
    if (auto state = TryGetState(entityId)) return *state;
    throw std::out_of_range(fmt::format("{0} has no state for the entity {1}", Path, entityId));
}

} // namespace Quarvel
