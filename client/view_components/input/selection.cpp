/*
 * Keeps one entry of several chosen and shows which. At the start the selector and the tab
 * container draw entry 0 as selected, without telling anyone, and give the entries tap listeners
 * that lead back to SetIndex. From there a choice goes to the container's own state, to the
 * entries and to the listeners. The tab container also plays states on the page that is left and
 * the page that comes.
 */
#include "client/view_components/input/selection.h"

#include "client/view_components/input/tap_component.h"
#include "engine/core/log.h"
#include "engine/core/parse_number.h"
#include "foundation/analytics/analytic_event.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(SelectionComponent);
REGISTER_CONTENT(SelectorComponent);
REGISTER_CONTENT(TabContainerComponent);

namespace {

/// False when the entry has nothing to draw it with.
bool DrawEntry(const Ref<SceneObject>& item, bool selected, bool force) {
    auto* selection = item ? item->Find<SelectionComponent>() : nullptr;
    if (selection) selection->SetData(selected, force);
    return selection != nullptr;
}

// An entry without a SelectionComponent gets no tap listener either, so it can't be chosen by a
// tap.
void InitEntry(const Ref<SceneObject>& item, int index, std::function<void()> onTap) {
    if (!DrawEntry(item, index == 0, true)) return;
    if (auto* tap = item->Find<InputTapComponent>()) tap->SetTapListener(std::move(onTap));
}

void PlayPage(const TabContainerComponent::Element& tab, const std::string& state) {
    if (tab._state) tab._state->PlayState(state);
}

// The name that was set comes first, then the name of the page's object, and "None" for a tab that
// has neither.
std::string AnalyticName(const TabContainerComponent::Element& tab) {
    return !tab._analyticNameTab.empty() ? tab._analyticNameTab
           : tab._state                  ? tab._state->Object().Name
                                         : "None";
}

} // namespace

// ---- one entry

void SelectionComponent::SetData(bool selected, bool force) {
    // Forced and not selected, for example, gives "Force" + "NoSelect".
    _state->SetValue(std::string(force ? "Force" : "") + (selected ? "Select" : "NoSelect"));
}

void SelectionComponent::SetData(const Observable<bool>& select) {
    // Ends the following of an earlier value, or both would go on setting the state.
    Disposables.Dispose();
    Disposables += select.Subscribe([this](bool selected) { SetData(selected, false); });
}

void SelectionComponent::SetData(int id, const Observable<int>& select) {
    Disposables.Dispose();
    Disposables += select.Subscribe([this, id](int chosen) { SetData(chosen == id, false); });
}

void SelectionComponent::SetData(int id, const Observable<std::optional<int>>& select) {
    Disposables.Dispose();
    // An empty choice equals no id, so the entry is then drawn as not selected.
    Disposables += select.Subscribe([this, id](std::optional<int> chosen) { SetData(chosen == id, false); });
}

// ---- the selector

void SelectorComponent::OnIniting() {
    _currentIndex = 0;
    for (int i = 0; i < std::ssize(_elements); i++) {
        InitEntry(_elements[i]._item, i, [self = Ref(this), i] {
            self->SetIndex(i);
            if (!self->_sendClickAnalytics) return;
            AnalyticHandler::Send(
                AnalyticEvent(AnalyticEventType::Click)
                    .AddParam(AnalyticDynamicParamObject::Name, self->_elements[i]._analyticName));
        });
    }
}

// Runs in full even for the current index, so a second tap on an entry calls _onChangeTab again.
// An index that fits no entry leaves them all unselected.
void SelectorComponent::Change(int index, bool force) {
    TrySet(_state, index);
    _currentIndex = index;
    for (int i = 0; i < std::ssize(_elements); i++)
        DrawEntry(_elements[i]._item, i == index, force);
    Invoke(_onChangeTab, Json::Write(index));
}

void SelectorComponent::DeselectAll() {
    for (const Element& element : _elements)
        DrawEntry(element._item, false, true);
}

// ---- tabs

void TabContainerComponent::OnIniting() {
    _currentIndex = 0;
    for (int i = 0; i < std::ssize(_elements); i++) {
        InitEntry(_elements[i]._item, i, [self = Ref(this), i] { self->SetIndex(i); });
        PlayPage(_elements[i], i == 0 ? "Active" : "Inactive");
    }
}

// From tab 0 to tab 2, page 0 plays "Hide_Next" and page 2 "Show_Next"; on the way back they are
// "Show_Previous" and "Hide_Previous". If the index is the current one, the same page gets both
// states, the showing one last. Both indices are looked up first, so one out of range throws
// before anything changes.
void TabContainerComponent::ChangeContainer(int index, bool isSilent, bool force) {
    const Element &from = _elements.at(_currentIndex), &to = _elements.at(index);
    std::string direction = _currentIndex < index ? "Next" : "Previous";
    PlayPage(from, force ? "Inactive" : "Hide_" + direction);
    PlayPage(to, force ? "Active" : "Show_" + direction);
    TrySet(_state, index);

    if (std::exchange(_currentIndex, index) != index) {
        if (_sendNavigationAnalytics) {
            AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::Navigation)
                                      .AddParam(AnalyticDynamicParamObject::FromTab, AnalyticName(from))
                                      .AddParam(AnalyticDynamicParamObject::ToTab, AnalyticName(to)));
        }
        // Force applies to the chosen entry alone; the others get the plain "NoSelect".
        for (int i = 0; i < std::ssize(_elements); i++)
            DrawEntry(_elements[i]._item, i == index, force && i == index);
    }
    // A silent change is drawn and sent to analytics like any other; only the listeners are not
    // told.
    if (isSilent) return;
    Invoke(_onChangeTab, Json::Write(index));
    OnChangeTab(index);
}

void TabContainerComponent::DeselectAll() {
    for (const Element& element : _elements)
        DrawEntry(element._item, false, true);
}

// "2" forces tab 2. Text that is no number is logged and changes nothing, while a number out of
// range throws in ChangeContainer.
void TabContainerComponent::CustomSignal(const std::string& signalName) {
    auto index = ParseNumber<int>(signalName);
    if (!index) return Log::Error("No parse signal {0}", signalName);
    SetForceIndex(*index);
}

} // namespace Quarvel
