// The looks of an element, by name. Code says which one it is in; content says what that looks like:
//
//     "States": {"Locked": ["on ./Padlock", ". Grey 1"], "Open": ". Grey to 0 in 0.2"}
//
// README.md has all the lines.
#pragma once

#include "client/elements/base_element.h"
#include "client/elements/bind_elements_service.h"
#include "client/view_components/states/state_controller.h"
#include "engine/scenes/call.h"
#include "engine/scenes/checked.h"

namespace Quarvel {

/// The name of a state, made of a text, a number, an enum's value or a truth ("True").
struct StateId {
    std::string Text;

    StateId() = default;
    StateId(std::string text) : Text(std::move(text)) {}
    StateId(std::string_view text) : Text(text) {}
    StateId(const char* text) : Text(text) {}
    template<std::integral Number>
    StateId(Number number)
        : Text(std::is_same_v<Number, bool> ? (number ? "True" : "False") : std::to_string(number)) {}
    template<class Enum>
    requires std::is_enum_v<Enum> StateId(Enum value) : Text(Engine::EnumText(value)) {}
};

} // namespace Quarvel

template<>
struct Engine::WrittenAs<Quarvel::StateId> {
    using Form = JsonText;
    static JsonText Save(const Quarvel::StateId& id) { return {Json::Write(id.Text)}; }
    static void Load(const JsonText& form, Quarvel::StateId& id);
};

namespace Quarvel {

/// It works on inactive objects too, and before it is injected.
class StateComponent final : public BaseElement,
                             public IBaseWidget,
                             public ITutorialStateElement,
                             public Engine::IChecked {
public:
    ~StateComponent() override;

    /// Nothing happens when it is in that state. Delays are skipped; tweens still take their time.
    void SetValue(StateId value);
    /// Also when it is in that state.
    void PlayState(StateId value);
    /// The same, until the state is reached or left, and the tutorial lets it go. That is a frame at least.
    Engine::Task<> SetValueAsync(StateId value, bool force = false);
    /// Calls back when the state is reached or left; at once when it is in it.
    void SetValueAsync(StateId value, std::function<void()> callback, bool force = false);
    ACTIONS(StateComponent, SetValue, PlayState);

    bool Has(const StateId& value) const;
    bool IsIn(const StateId& value) const { return _controller && _controller->IsActive(value.Text); }

    void InitWidget() override;
    void Dispose() override;
    void Check(Reporter report) override;
    void CheckArgument(std::string_view action, std::string_view argument) const override;

    int Id() const override { return _id; }
    void SetState(const std::string& state) override { SetValue(state); }
    Engine::Property<TutorialTriggerState>& LockTrigger(const std::string& state) override;
    void UnlockTrigger() override {
        _trigger.Set(TutorialTriggerState::Unlocked);
        _triggerState.reset();
    }

private:
    friend class StateLines;

    /// The paths in the lines are followed before anybody moves the objects.
    void OnCreate() override { Controller(); }
    StateController& Controller();
    std::vector<VisualState> ReadStates(Reporter report);
    void Enter(const std::string& id, std::function<void()> callback, bool skipAlreadyUse, bool force);
    /// Tells the tutorial when this is the state that it waits for.
    bool Lock(const std::string& id);
    static Engine::Task<> EnterAndWait(Engine::Ref<StateComponent> self, std::string id, bool force);

    /// By "Name" or "Group/Name"; "One|Other" for two that are alike.
    Engine::OrderedMap<std::string, Engine::JsonText> _states;
    bool _tutorialState = false;
    int _id = 0;
    std::vector<Engine::Call> OnStateChanged;

    /// Those who wait aren't called back from the destructor.
    std::shared_ptr<bool> _isAlive = std::make_shared<bool>(true);
    std::optional<StateController> _controller;
    std::optional<std::string> _triggerState;
    Engine::Property<TutorialTriggerState> _trigger;
    Engine::Subscription _listening, _registration;

    FIELDS(StateComponent, FIELD_AS(_states, "*"), _tutorialState, _id, OnStateChanged);
};

// For elements that a template may leave out.

inline void TrySet(const Engine::Ref<StateComponent>& state, StateId value) {
    if (state) state->SetValue(std::move(value));
}
Engine::Task<> TrySetAsync(Engine::Ref<StateComponent> state, StateId value);

/// For a list of players: joins neighbours of one squad by the states "First", "Second" and "Last"; the
/// others are "Single".
void SetLinks(const std::vector<std::string>& squadIds,
              const std::vector<Engine::Ref<StateComponent>>& links);

} // namespace Quarvel
