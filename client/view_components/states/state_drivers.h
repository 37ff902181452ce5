// What sets states without a view's code: an animator, a formula of the design, being switched on. And the
// table from entities to states.
#pragma once

#include "client/services/content/load_handlers.h"
#include "client/view_components/states/state_component.h"
#include "design_data/storage/content_names.h"
#include "engine/motion/animator.h"

namespace Quarvel {

/// Stands beside an animator, and sets a visual state at a moment of one of the animator's.
class AnimationToStateConverter final : public Engine::SceneComponent, public Engine::IAnimatorBehaviour {
public:
    /// That of its own object, or that of the view which has loaded the object.
    enum class AffectedStateComponent { Internal, External };
    /// A delayed state is set only once in its life.
    enum class StateEvent { Enter, Delay, Exit };
    friend ENUM_NAMES(AffectedStateComponent, Internal, External);
    friend ENUM_NAMES(StateEvent, Enter, Delay, Exit);

    /// An internal one takes no notice.
    void SetStateComponent(StateComponent* stateComponent);

    void OnStateEnter(const std::string& animatorState) override;
    void OnStateUpdate(const std::string& animatorState) override;
    void OnStateExit(const std::string& animatorState) override;

private:
    void SetState();

    std::string _animatorState;
    AffectedStateComponent _affectedStateComponent = AffectedStateComponent::Internal;
    StateEvent _stateEvent = StateEvent::Enter;
    float _delay = 0;
    std::string _state;
    bool _setForce = false; ///< it is played, not set

    Engine::Ref<StateComponent> _stateComponent;
    bool _isTimeUp = false;
    double _countdown = 0;

    FIELDS(AnimationToStateConverter, _animatorState, _affectedStateComponent, _stateEvent, _delay, _state,
           _setForce);
};

/// Hands its state element to the external converters of a loaded object.
class ContentObjectAnimationToStateConverter final : public BaseElement, public ILoadObjectHandler {
public:
    void OnLoad(Engine::SceneObject& loaded) override;

private:
    Engine::Ref<StateComponent> _stateComponent;
    FIELDS(ContentObjectAnimationToStateConverter, _stateComponent);
};

/// Keeps a state element in the ClientState that a formula of the design yields.
class LogicStateWidget final : public BaseWidget {
    void OnIniting() override;

    NamedId _id; ///< of a client state element
    Engine::Ref<StateComponent> _state;
    FIELDS(LogicStateWidget, _id, _state);
};

/// Sets one state of its own object while it runs, and another otherwise.
class StateStarterByEvent final : public BaseWidget {
public:
    StateComponent& State() const { return *Engine::Ref(Object().Find<StateComponent>()); }
    void Dispose() override;

private:
    void OnEnabled() override { State().SetValue(_runStateName); }
    void OnDisabled() override { State().SetValue(_stopStateName); }

    std::string _runStateName, _stopStateName;
    FIELDS(StateStarterByEvent, _runStateName, _stopStateName);
};

class EntityToStateMappingSettings final : public Engine::Asset {
public:
    struct Data {
        NamedId EntityId;
        std::string State;
        FIELDS(Data, EntityId, State);
    };

    /// Both throw for an entity that is listed twice.
    std::optional<std::string> TryGetState(int entityId) const;
    /// "Empty" for no entity. Throws for one that isn't listed.
    std::string GetState(int entityId) const;

    std::vector<Data> _map;
    FIELDS(EntityToStateMappingSettings, _map);
};

} // namespace Quarvel
