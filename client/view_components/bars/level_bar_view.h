// A row of pips, one for each level.
#pragma once

#include "client/view_components/states/state_component.h"

namespace Quarvel {

/// Its states are "Init", "ShowFX" and the names of State.
class LevelBarElementView final : public Engine::SceneComponent {
public:
    enum class State { NotObtained, Obtained, Next };
    friend ENUM_NAMES(State, NotObtained, Obtained, Next);

    void Init() { _state->SetValue("Init"); }
    void SetData(State state) { _state->SetValue(_currentState = state); }
    /// The pip that is being gained sparkles.
    void TrySpecial();

private:
    Engine::Ref<StateComponent> _state;
    State _currentState = State::NotObtained;
    FIELDS(LevelBarElementView, _state);
};

/// Its states are "Init", "Play", "Maxed" and "NotMaxed".
class LevelBarView final : public Engine::SceneComponent {
public:
    void Init();
    /// With `awaitAnimation` the last level is shown as the next one, until Play.
    void SetData(int level, bool awaitAnimation, std::function<bool()> isReadyForUpgrade);
    void Play();

private:
    std::vector<LevelBarElementView*> Elements() const;
    void UpdateBar(bool readyForUpgrade);

    Engine::Ref<StateComponent> _state;
    std::vector<Engine::Ref<LevelBarElementView>> _elements; ///< else all that are below it
    int _level = 0;
    std::function<bool()> _isReadyForUpgrade;
    FIELDS(LevelBarView, _state, _elements);
};

} // namespace Quarvel
