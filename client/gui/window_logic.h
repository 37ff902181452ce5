// The order of the open windows. Each lies in one of six layers, which decides whom it replaces, who comes
// back when it goes, and where it is drawn:
//
//     cheats 600, debug 500, loading 400   one window each; a new one replaces the old
//     dialogs from 300                     pile up, 20 apart, over a fade
//     environment 200                      the lobby's or the match's own controls
//     screens 100                          one is seen; those that it covers wait on a stack
#pragma once

#include "client/gui/gui_container.h"
#include "client/gui/window.h"
#include "foundation/analytics/analytic_tracker.h"

namespace Quarvel {

class WindowLogic final : public IAnalyticTracker {
public:
    using WindowPtr = std::shared_ptr<Window>;
    static constexpr int FlowLock = 0, UsersLock = 1; ///< of the windows' own motions, and of all others

    explicit WindowLogic(GuiLogicContainer& container);

    const Engine::Observable<WindowPtr>& CurrentScreen() const { return _screen; }
    /// The one that has last finished showing, or is current after a hiding.
    const Engine::Observable<WindowPtr>& WindowShowed() const { return _windowShowed; }
    /// The one that is about to show, or becomes current as a hiding starts.
    const Engine::Observable<WindowPtr>& WindowStartShow() const { return _windowStartShow; }
    /// The top dialog, else the screen, else none.
    WindowPtr CurrentWindow() const;
    /// A layer that is named twice is counted twice.
    int GetCountWindows(const std::vector<WindowType>& types) const;

    /// From a Block(true) to the next Block(false), whichever lock they name.
    bool Blocked() const { return _isProgress; }
    void Block(bool isBlock, int lock = UsersLock);
    [[nodiscard]] Engine::Subscription BlockWhileKept(int lock = UsersLock);

    /// Hides the current window, unless it may not be dismissed or goes on in itself. Gives whether it goes.
    bool CloseCurrent();
    /// These two run no close callbacks and take no lock.
    Engine::Task<> CloseAllDialogs(bool waitAnimation);
    Engine::Task<> CloseAll(bool exceptEnvironment, bool waitAnimation);

    Engine::SceneObject& ParticleContainer() const { return *_container->_particleContainer; }
    /// Moves the overlay below the root and switches it off.
    void SetTutorial(Engine::SceneObject& tutorial);

    Values TrackValues() override;
    std::string ToString() const;

    // The steps of the windows' flows

    /// In its layer, and not covered.
    bool IsOpen(const Window& window) const;
    /// Gives the window that it replaces, if any.
    WindowPtr StartShow(const WindowPtr& window);
    void FinishShow(const WindowPtr& window);
    /// Takes back the StartShow of a window that couldn't be shown.
    void Withdraw(const WindowPtr& window, const WindowPtr& replaced);
    /// Gives the screen that comes back, if any.
    WindowPtr StartHide(Window& window);
    void FinishHide();
    /// Lets go of all windows, without hiding them.
    void Dispose();

private:
    /// Of the layers that hold just one window; null for the others.
    WindowPtr* SingleLayer(WindowType type);
    WindowPtr PopScreen();
    int NextDialogOrder() const;
    WindowPtr CurrentOrEnvironment() const;
    void SendNavigation(const std::string& from, const WindowPtr& to);
    void ShowFade(int order);
    /// To the next dialog that has one. It also keeps pointers from what lies below.
    void LowerFade();
    Engine::Task<> FadeOut();
    void SwitchFadeOff();

    Engine::Ref<GuiLogicContainer> _container;
    WindowPtr _cheats, _debug, _loading, _environment;
    std::vector<WindowPtr> _dialogs, _stack;
    Engine::Property<WindowPtr> _screen, _windowShowed, _windowStartShow;
    std::string _last; ///< where the last navigation led
    bool _isProgress = false;
    Engine::Task<> _fading;
    std::shared_ptr<WindowLogic*> _self = std::make_shared<WindowLogic*>(this); ///< for locks that outlive it
};

} // namespace Quarvel
