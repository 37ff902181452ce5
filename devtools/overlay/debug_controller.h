// The root of "Debug/DebugPanel", which lies over everything and outlives the scenes. The scenes' panels
// register here to be shown.
#pragma once

#include "client/elements/dependency_manager.h"
#include "devtools/overlay/network_statistics.h"

namespace Quarvel {

class ExceptionCatcher;

class ICheatPanel {
public:
    virtual ~ICheatPanel() = default;
    /// Shows it if it is hidden, else hides it.
    virtual void SwitchEnabled(bool doHideOnCommand) = 0;
};

class DebugController final : public Engine::SceneComponent {
public:
    /// Makes the panel, and binds it in the container, with which it ends. It needs none of its services.
    static DebugController& Load(DependencyManager& services, int priority, ExceptionCatcher& errors);

    // Each is hidden at once, and forgotten when it is destroyed.
    void SetCurrentCheat(Engine::SceneObject* cheat);
    void SetCurrentReplay(Engine::SceneObject* replay);

    void Show();
    void SwitchReplay(bool active);
    void ToggleReplay() { SwitchReplay(_replay && !_replay->IsActiveSelf()); }
    void SetShowsCones(bool shows) { ShowsCones = shows; }
    void SetShowsGrid(bool shows) { ShowsGrid = shows; }
    ACTIONS(DebugController, Show, SwitchReplay, ToggleReplay, SetShowsCones, SetShowsGrid);

    NetworkStatistics Statistics;
    bool ShowsCones = false, ShowsGrid = false; ///< in a match
    bool IsHudShown = false;                    ///< what the key P has last made of it

private:
    DependencyManager _ownServices;
    Engine::Ref<Engine::SceneObject> _currentCheat, _replay;
};

} // namespace Quarvel
