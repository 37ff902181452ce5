/*
 * Turns the states written in content into a StateController, and enters them for code, content
 * and the tutorial. The controller is built once, when first needed, while Check reads the same
 * content again just to report mistakes. SetValue goes straight to the controller; the other ways
 * in also tell the tutorial's trigger. LockTrigger names the state to wait for, entering it sets
 * the trigger to Locked, and an awaited entry then lasts until the tutorial lets go.
 */
#include "client/view_components/states/state_component.h"

#include <sstream>

#include "client/view_components/states/state_lines.h"
#include "engine/core/log.h"
#include "engine/scenes/authoring.h"
#include "engine/time/frame_loop.h"

// The form is raw JSON. A bare true goes through the bool constructor and becomes "True", as it
// does from code; a quoted text loses its quotes, and a number such as 3 stays "3".
void Engine::WrittenAs<Quarvel::StateId>::Load(const JsonText& form, Quarvel::StateId& id) {
    if (form.Text == "true" || form.Text == "false")
        id = form.Text == "true";
    else
        id = form.Text.starts_with('"') ? Json::Read<std::string>(form.Text) : form.Text;
}

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT_AS(StateComponent, "States");

namespace {

struct StateKey {
    std::string Group;
    std::vector<std::string> Ids;

    explicit StateKey(const std::string& key) {
        size_t slash = key.find('/');
        if (slash != key.npos) Group = key.substr(0, slash);
        // Without a slash, npos + 1 wraps to 0 and the whole key is the list. "Page/One|Two" gives
        // the group "Page" with the ids "One" and "Two".
        std::istringstream ids(key.substr(slash + 1));
        for (std::string id; std::getline(ids, id, '|');)
            Ids.push_back(id);
    }
};

} // namespace

// The flag must fall first: resetting the controller and clearing the tasks let holds go, which
// runs the callbacks from Enter. The tasks are cleared here because they belong to a base, which
// would outlive the members that they use.
StateComponent::~StateComponent() {
    *_isAlive = false;
    _controller.reset();
    _registration = {};
    Tasks.Clear();
}

// ---- reading

std::vector<VisualState> StateComponent::ReadStates(Reporter report) {
    StateLines lines(*this);
    std::vector<VisualState> states;
    for (const auto& [text, json] : _states) {
        StateKey key(text);
        for (const std::string& id : key.Ids) {
            if (std::ranges::count(states, id, &VisualState::Id)) report("there are two states " + id);
            // Each id of a key gets a state of its own and the lines are read anew for it, since a
            // transition has one owner. A duplicate is added too, but lookups find the first.
            states.push_back({id, key.Group});
            lines.Read(json, states.back(), report);
        }
    }
    lines.CompleteSwitches(states, report);
    return states;
}

void StateComponent::Check(Reporter report) {
    ReadStates(report);
}

void StateComponent::CheckArgument(std::string_view, std::string_view argument) const {
    if (StateId id = Json::Read<StateId>(argument); !Has(id))
        throw std::runtime_error(Object().Name + " has no state " + id.Text);
}

// The controller exists only after ReadStates has returned. Whatever is called while the lines are
// read must not come here, or the reading would start over without end.
StateController& StateComponent::Controller() {
    if (_controller) return *_controller;
    // Mistakes were reported when the content was read.
    _controller.emplace(ReadStates([](const std::string&) {}), Object().Name);
    if (!OnStateChanged.empty())
        _listening =
            _controller->StateActivated.Subscribe([this](const VisualState&) { Invoke(OnStateChanged); });
    return *_controller;
}

bool StateComponent::Has(const StateId& value) const {
    return std::ranges::any_of(_states, [&](const auto& state) {
        return std::ranges::count(StateKey(state.first).Ids, value.Text);
    });
}

// ---- entering

void StateComponent::SetValue(StateId value) {
    // Once destruction has reset the controller, Controller() would build a new one; the flag
    // prevents that.
    if (*_isAlive) Controller().SetState(value.Text, {}, true, true);
}

void StateComponent::PlayState(StateId value) {
    Enter(value.Text, {}, false, false);
}

void StateComponent::SetValueAsync(StateId value, std::function<void()> callback, bool force) {
    Enter(value.Text, std::move(callback), true, force);
}

Task<> StateComponent::SetValueAsync(StateId value, bool force) {
    return EnterAndWait(this, std::move(value.Text), force);
}

void StateComponent::Enter(const std::string& id, std::function<void()> callback, bool skipAlreadyUse,
                           bool force) {
    Lock(id);
    // Locks a second time when the state is reached, in case the tutorial began to wait for it
    // after it was entered. The flag is asked twice because the callback may destroy this
    // component.
    auto reached = [=, this, isAlive = _isAlive] {
        if (*isAlive && callback) callback();
        if (*isAlive) Lock(id);
    };
    Controller().SetState(id, reached, skipAlreadyUse, force);
}

// Static and with a Ref, because the component may be destroyed between two frames. Its destructor
// lets the holds go, so the first loop ends even then. The flag is shared since the callback can
// outlive this task.
Task<> StateComponent::EnterAndWait(Ref<StateComponent> self, std::string id, bool force) {
    auto isReached = std::make_shared<bool>(false);
    self->Lock(id);
    self->Controller().SetState(
        id, [isReached] { *isReached = true; }, false, force);
    do
        co_await MainLoop().NextFrame();
    while (!*isReached);

    if (!self || !self->Lock(id)) co_return;
    // Ends when the component is gone, when the trigger is unlocked, or when the tutorial no
    // longer waits for this state, as after UnlockTrigger or Dispose.
    while (self && self->_triggerState == id && self->_trigger.Peek() != TutorialTriggerState::Unlocked)
        co_await MainLoop().NextFrame();
}

// ---- the tutorial

bool StateComponent::Lock(const std::string& id) {
    if (_triggerState != id) return false;
    _trigger.Set(TutorialTriggerState::Locked);
    return true;
}

Property<TutorialTriggerState>& StateComponent::LockTrigger(const std::string& state) {
    _triggerState = state;
    _trigger.Set(TutorialTriggerState::Wait);
    return _trigger;
}

void StateComponent::InitWidget() {
    // InitWidget may come again without registering twice. Dispose drops the registration, so the
    // next one registers anew.
    if (_tutorialState && !_registration) _registration = Use<BindElementsService>().Register(*this);
}

void StateComponent::Dispose() {
    BaseElement::Dispose();
    if (_controller) _controller->Dispose();
    _triggerState.reset();
    _registration = {};
}

// ---- helpers

Task<> TrySetAsync(Ref<StateComponent> state, StateId value) {
    if (!state) co_return;
    Task<> entering = state->SetValueAsync(std::move(value));
    co_await entering;
}

// The ids "A", "A", "A", "B" give "First", "Second", "Last", "Single". There must be a link for
// each id, or at() throws.
void SetLinks(const std::vector<std::string>& squadIds, const std::vector<Ref<StateComponent>>& links) {
    std::string previous = "None";
    for (size_t i = 0; i < squadIds.size(); i++) {
        const std::string& id = squadIds[i];
        bool follows = !id.empty() && id == previous;
        bool leads = !id.empty() && i + 1 < squadIds.size() && squadIds[i + 1] == id;
        TrySet(links.at(i), leads ? (follows ? "Second" : "First") : (follows ? "Last" : "Single"));
        if (!id.empty()) previous = id;
    }
}

} // namespace Quarvel
