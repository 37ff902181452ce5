/*
 * Builds the root of all windows from a template, makes windows on request, and lets a coroutine
 * wait until one has closed. The window storage and the window logic both work on that one root,
 * so it is made before them and torn down after them. Failures while making a window are reported
 * and become null, whereas waiting for a null window throws. Once disposed, the service makes no
 * more windows.
 */
#include "client/gui/gui_service.h"

#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

namespace {

GuiLogicContainer& InstantiateContainer(const SceneObject& original) {
    auto* container = original.Find<GuiLogicContainer>();
    if (container == nullptr)
        throw std::runtime_error("Invalid type for gui container. Should be " +
                                 TypeName<GuiLogicContainer>());
    GuiLogicContainer& made = Instantiate(*container);
    Scenes::KeepAcrossLoads(made.Object());
    return made;
}

} // namespace

// The member order in the class matters: Root() reads _container, which therefore has to be set
// before _views and _logic are built.
GuiService::GuiService(DependencyManager& services, const ServicesSettings& settings)
    : _services(services), _container(&InstantiateContainer(*settings.WindowContainer)),
      _views(services, settings, Root()), _logic(*_container) {
    services.SetInjectSceneObject(Root());
    BaseWidgetUtility::InitWidgets(Root());
    _fadeTaps = _container->FadeTapped.Subscribe([this] {
        // Or a slow double click would close the window that it has opened.
        if (Ui::MainInterface().Pointers.Row.IsTargetKnown()) Back();
    });
}

std::shared_ptr<Window> GuiService::Make(const std::string& typeName) {
    try {
        return Make(ViewPaths::Get(typeName));
    } catch (const std::exception& exception) {
        ClientHandlerUtility::Error(exception, ClientLogType::GuiService);
        return nullptr;
    }
}

std::shared_ptr<Window> GuiService::Make(const WindowKind& kind) {
    if (_isDisposed) return nullptr;
    try {
        auto window = std::make_shared<Window>(*this, kind);
        _services.SetInject(*window->WindowModel());
        return window;
    } catch (const std::exception& exception) {
        ClientHandlerUtility::Error(exception, ClientLogType::GuiService);
        return nullptr;
    }
}

Task<> GuiService::WaitWindowClose(AnyWindowHandle window, WindowPhase phase, std::function<void()> shown) {
    if (!window) throw std::logic_error("there is no window to wait for");
    Signal<> closed;
    // Both actions are added before the showing starts, so a close during it isn't missed. When
    // waiting for HideStart, whichever phase comes first ends the wait.
    for (WindowPhase at : {phase, WindowPhase::HideFinish})
        window.Get()->AddAction(at, [closed] { closed.Complete(); });
    co_await window.Get()->ShowAsync();
    if (shown) shown();
    co_await closed;
    co_await MainLoop().NextFrame(); // out of the window's own flow
}

Task<> GuiService::WaitWindowCloseFinish(AnyWindowHandle window, std::function<void()> shown) {
    // A throw from `shown` is caught here, because it would otherwise end the task before the
    // window has closed.
    return WaitWindowClose(std::move(window), WindowPhase::HideFinish, [shown = std::move(shown)] {
        try {
            if (shown) shown();
        } catch (const std::exception& exception) {
            ClientHandlerUtility::Error(exception, ClientLogType::GuiService);
        }
    });
}

Task<> GuiService::WaitWindowCloseStart(AnyWindowHandle window, std::function<void()> shown) {
    return WaitWindowClose(std::move(window), WindowPhase::HideStart, std::move(shown));
}

void GuiService::Dispose() {
    // The destructor calls this too, so a second call has to do nothing. Flows end first, so that
    // none goes on with windows whose views are already being destroyed.
    if (std::exchange(_isDisposed, true)) return;
    _flows.Clear();
    _logic.Dispose();
    _views.Dispose();
    if (_container) Destroy(Root());
}

} // namespace Quarvel
