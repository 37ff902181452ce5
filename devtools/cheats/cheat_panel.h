// The window of the cheats: a tab for each group of lines. The debug panel shows and hides it.
#pragma once

#include "devtools/overlay/debug_controller.h"
#include "devtools/panels/reflection_panel.h"

namespace Quarvel {

class CheatPanelBase : public Engine::SceneComponent, public Injectable, public ICheatPanel {
public:
    void SwitchEnabled(bool doHideOnCommand) override;
    /// Makes all tabs anew, and so reads their lists again. It ends hidden, with no tab open.
    void Refresh();
    void Close() { Object().SetActive(false); }
    ACTIONS(CheatPanelBase, Refresh, Close);

protected:
    struct Group {
        std::string Name;
        OperationList Lines;
    };

    virtual std::vector<Group> GetCommands() = 0;
    void OnInject() override { Refresh(); }

private:
    void OnStart() override { Open(0); }
    void OnEnable() override;
    void OnDisable() override { _freePointer.reset(); }
    void Open(std::size_t index);

    std::vector<Group> _commands;
    Engine::Subscription _freePointer;
    bool _doHideOnCommand = false;
    std::vector<Engine::Ref<Engine::SceneObject>> _keys, _pages;

    Engine::Ref<ContainerComponent> _tabButtons, _panels;
    FIELDS(CheatPanelBase, _tabButtons, _panels);
};

} // namespace Quarvel
