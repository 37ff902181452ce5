// The client's one way to windows:
//
//     gui.Get<AdviceDialogModel>().Show([&](AdviceDialogModel& advice) { advice.Text = text; });
//     co_await gui.WaitWindowCloseFinish(gui.Get<ChangeNameDialogModel>());
#pragma once

#include "client/gui/views_storage.h"
#include "client/gui/window_logic.h"

namespace Quarvel {

class GuiService final : public Engine::Referable {
public:
    /// Makes the root of all windows from the settings' template; it outlives the scenes.
    GuiService(DependencyManager& services, const ServicesSettings& settings);
    ~GuiService() override { Dispose(); }

    /// A new window, with its model injected. It never throws: a failure is reported.
    template<class Model>
    WindowHandle<Model> Get() {
        std::shared_ptr<Window> window = Make(Engine::TypeName<Model>());
        return {window, window ? window->WindowModel() : std::make_shared<Model>()};
    }
    /// Null, after a report, when it can't be made.
    std::shared_ptr<Window> Make(const WindowKind& kind);

    WindowLogic& Logic() { return _logic; }
    ViewsStorage& Views() { return _views; }
    /// Until the disposal; afterwards there are no flows any more.
    void RunFlow(Engine::Task<> flow) { _flows.Start(std::move(flow)); }
    bool IsDisposed() const { return _isDisposed; }
    bool Back() { return _logic.CloseCurrent(); }

    /// Shows the window, then calls `shown`, and ends a frame after the window has been hidden or covered.
    Engine::Task<> WaitWindowCloseFinish(AnyWindowHandle window, std::function<void()> shown = {});
    /// The same, but it ends as the hiding begins; and a failure of `shown` is the task's.
    Engine::Task<> WaitWindowCloseStart(AnyWindowHandle window, std::function<void()> shown = {});

    /// Makes a view ahead of time.
    template<class Model>
    void CacheView() {
        _views.CacheView(ViewPaths::Get(Engine::TypeName<Model>()));
    }
    void ClearCache() { _views.Clear(); }

    Engine::SceneObject& Root() const { return _container->Object(); }
    Engine::SceneObject& ParticleContainer() const { return _logic.ParticleContainer(); }

    /// Ends all flows where they stand and destroys the root with every view.
    void Dispose();

private:
    std::shared_ptr<Window> Make(const std::string& typeName);
    static Engine::Task<> WaitWindowClose(AnyWindowHandle window, WindowPhase phase,
                                          std::function<void()> shown);

    DependencyManager& _services;
    bool _isDisposed = false;
    Engine::Ref<GuiLogicContainer> _container;
    ViewsStorage _views;
    WindowLogic _logic;
    Engine::Subscription _fadeTaps;
    Engine::TaskScope _flows;
};

} // namespace Quarvel
