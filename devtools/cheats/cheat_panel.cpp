/*
 * Builds a window with a tab and a page for each group of cheats. Injection runs Refresh, which
 * fills _commands, _keys and _pages; these share their indices, and Open relies on that to show
 * one page and mark its tab. The derived panels supply just the groups.
 */
#include "devtools/cheats/cheat_panel.h"

#include "client/services/input/input_service.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/states/state_component.h"
#include "devtools/cheats/cheat_tabs.h"
#include "engine/ui/label.h"

namespace Quarvel {

using namespace Engine;

void CheatPanelBase::SwitchEnabled(bool doHideOnCommand) {
    Object().SetActive(!Object().IsActive());
    _doHideOnCommand = doHideOnCommand;
}

void CheatPanelBase::OnEnable() {
    // The subscription is held while the panel is enabled, and OnDisable lets it go. Without an
    // input service it stays as it is.
    if (auto* input = TryUse<InputService>()) _freePointer = input->FreePointerWhileKept();
}

void CheatPanelBase::Refresh() {
    _commands = GetCommands();
    _keys.clear();
    _pages.clear();
    _tabButtons->SetData(_commands, [this](const Group& group, ItemView& view) {
        view.Object().Name = group.Name;
        view.GetItemComponent<Ui::Label>("./Label").SetText(group.Name);
        view.GetItemComponent<InputTapComponent>().SetTapListener(
            [this, index = _keys.size()] { Open(index); });
        _keys.push_back(&view.Object());
    });
    _panels->SetData(_commands, [this](const Group&, ItemView& view) {
        view.Object().SetActive(false);
        _pages.push_back(&view.Object());
    });
    Close();
    if (auto* controller = TryUse<DebugController>()) controller->SetCurrentCheat(&Object());
}

void CheatPanelBase::Open(std::size_t index) {
    for (std::size_t i = 0; i < _pages.size(); i++) {
        _pages[i]->SetActive(i == index);
        _keys[i]->Find<StateComponent>()->SetValue(i == index ? "Open" : "Closed");
    }
    // The page gets its lines when it is opened, not in Refresh. With no groups, at throws instead
    // of reading past the end.
    _pages.at(index)->Find<UniversalReflectionPanel>()->Init(_commands[index].Lines, [this] {
        // The flag is read when a command reports back, so the latest SwitchEnabled decides, even
        // for a page opened earlier.
        if (_doHideOnCommand) Close();
    });
}

class LobbyCheatPanel final : public CheatPanelBase {
    std::vector<Group> GetCommands() override {
        return {{"Meta", MetaCheats(Services())},
                {"Technical", TechnicalCheats(Services())},
                {"Commands", CommandCheats(Services())},
                {"Prototype", PrototypeCheats(Services(), Object())}};
    }
};
REGISTER_CONTENT(LobbyCheatPanel);

class LevelCheatPanel final : public CheatPanelBase {
    std::vector<Group> GetCommands() override { return {{"Core", CoreCheats()}}; }
};
REGISTER_CONTENT(LevelCheatPanel);

} // namespace Quarvel
