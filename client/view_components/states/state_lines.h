// Makes transitions of the lines in which content describes a state.
#pragma once

#include "client/view_components/states/state_component.h"
#include "engine/motion/words.h"

namespace Quarvel {

/// The transitions belong to the component: paths start at its object, and what they wait for ends with it.
class StateLines {
public:
    using Reporter = Engine::IChecked::Reporter;

    explicit StateLines(StateComponent& owner) : _owner(owner), _here(owner.Object()) {}

    /// A line or a list of lines, which may hold lists again. A wrong line is reported and left out.
    void Read(const Engine::JsonText& lines, VisualState& state, Reporter report);
    /// Has every state of a group switch what any of them switches: the other way, unless it says so itself.
    void CompleteSwitches(std::vector<VisualState>& states, Reporter report);

private:
    class Switches;
    class Steps;

    void ReadLine(Engine::Words& words);
    void Add(std::function<void()> action);

    // What is seen (value_lines.cpp)
    void ReadValue(Engine::Words& words);
    void ReadSwitch(Engine::Words& words, bool isInput, bool isOn);
    void ReadText(Engine::Words& words);
    void ReadRect(Engine::Words& words);

    // What is heard, and what others do (flow_lines.cpp)
    void ReadPlay(Engine::Words& words);
    void ReadFarLink(Engine::Words& words, std::function<StateComponent*()> find);
    void ReadCamera(Engine::Words& words);
    void ReadVisualizer(Engine::Words& words);
    void ReadSignal(Engine::Words& words);
    void ReadAwait(Engine::Words& words);
    void ReadSound(Engine::Words& words);
    void ReadMusic(Engine::Words& words);
    void ReadCall(Engine::Words& words);
    /// The steps of one kind in one state follow each other.
    void AddStep(std::string_view kind, std::function<Engine::Task<>(bool force)> step);

    /// That of the object at the path. Empty for an optional path that leads nowhere.
    template<class T>
    Engine::Ref<T> ComponentAt(Engine::Words& words) {
        Engine::SceneObject* object = words.Object(_here);
        T* component = object ? object->Find<T>() : nullptr;
        if (object && !component) throw std::runtime_error(object->Name + " has no " + Engine::TypeName<T>());
        return component;
    }

    StateComponent& _owner;
    Engine::SceneObject& _here;
    VisualState* _state = nullptr;
};

/// The state's transition of that class which fits, or null.
template<class T>
T* FindTransition(const VisualState& state, auto fits) {
    for (const auto& transition : state.Transitions) {
        if (auto* found = dynamic_cast<T*>(transition.get()); found && fits(*found)) return found;
    }
    return nullptr;
}

} // namespace Quarvel
