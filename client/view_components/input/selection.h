// The choice of one among several: a row of buttons, or of tabs with their pages.
#pragma once

#include "client/elements/base_element.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_component.h"
#include "engine/reactive/property.h"
#include "engine/scenes/call.h"

namespace Quarvel {

/// Sets "Select" or "NoSelect"; where it is forced, "ForceSelect" or "ForceNoSelect".
class SelectionComponent final : public BaseElement {
public:
    void SetData(bool selected, bool force);
    // These follow a value, until another one is given or the element is disposed.
    void SetData(const Engine::Observable<bool>& select);
    void SetData(int id, const Engine::Observable<int>& select);
    void SetData(int id, const Engine::Observable<std::optional<int>>& select);

private:
    Engine::Ref<StateComponent> _state;
    FIELDS(SelectionComponent, _state);
};

/// Each entry is an object with a SelectionComponent and a tap element. Its own state is the chosen index.
class SelectorComponent final : public BaseElement {
public:
    struct Element {
        Engine::Ref<Engine::SceneObject> _item;
        std::string _analyticName;
        FIELDS(Element, _item, _analyticName);
    };

    void SetIndex(int index) { Change(index, false); }
    void SetForceIndex(int index) { Change(index, true); }
    int CurrentIndex() const { return _currentIndex; }
    Engine::SceneObject& GetSelectorByIndex(int index) const { return *_elements.at(index)._item; }
    void DeselectAll();

private:
    void OnIniting() override;
    void Change(int index, bool force);

    std::vector<Engine::Call> _onChangeTab;
    std::vector<Element> _elements;
    Engine::Ref<StateComponent> _state;
    bool _sendClickAnalytics = false;
    int _currentIndex = 0;
    FIELDS(SelectorComponent, _onChangeTab, _elements, _state, _sendClickAnalytics);
    ACTIONS(SelectorComponent, SetIndex, SetForceIndex, DeselectAll);
};

/// The same with pages, which play "Show_Next", "Hide_Next", "Show_Previous" and "Hide_Previous"; at the
/// start, and where it is forced, "Active" and "Inactive".
class TabContainerComponent final : public BaseElement, public ICustomSignalReceiver {
public:
    struct Element {
        Engine::Ref<Engine::SceneObject> _item;
        Engine::Ref<StateComponent> _state; ///< of its page
        std::string _analyticNameTab;
        FIELDS(Element, _item, _state, _analyticNameTab);
    };

    void SetIndex(int index, bool isSilent = false) { ChangeContainer(index, isSilent, false); }
    void SetForceIndex(int index, bool isSilent = false) { ChangeContainer(index, isSilent, true); }
    int CurrentIndex() const { return _currentIndex; }
    Engine::SceneObject& GetSelectorByIndex(int index) const { return *_elements.at(index)._item; }
    void DeselectAll();
    /// The name is the index of a tab, which is forced.
    void CustomSignal(const std::string& signalName) override;

    Engine::Event<int> OnChangeTab;

private:
    void OnIniting() override;
    void ChangeContainer(int index, bool isSilent, bool force);

    std::vector<Engine::Call> _onChangeTab;
    std::vector<Element> _elements;
    Engine::Ref<StateComponent> _state;
    bool _sendNavigationAnalytics = false;
    int _currentIndex = 0;
    FIELDS(TabContainerComponent, FIELD_AS(_onChangeTab, "OnChangeTab"), _elements, _state,
           _sendNavigationAnalytics);
};

} // namespace Quarvel
