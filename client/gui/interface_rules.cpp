/*
 * Answers the design's questions about the interface and says when to ask them again. A checker
 * reads the current state whenever a condition is evaluated; an observer listens to a source and
 * calls `recheck` when it changes, without handing over the new value. Both sides pick the window
 * source by the same kind of flag, so a condition on the start of showing should be paired with a
 * refresh on the start. The lambdas hold references to the services, which must therefore outlive
 * them.
 */
#include "client/gui/interface_rules.h"

#include "client/gui/window.h"

namespace Quarvel {

namespace {

using Checker = Meta::MetaQueries::ConditionProvider;

const Engine::Observable<WindowLogic::WindowPtr>& WatchedWindow(const WindowLogic& windows,
                                                                bool onShowingStart) {
    return onShowingStart ? windows.WindowStartShow() : windows.WindowShowed();
}

Checker WindowChecker(const WindowLogic& windows) {
    return [&windows](const Design::ConditionNode& node, const ControllersContext& context) {
        // Without parameters the node's number is the window's id itself. With parameters it is a
        // position in them, counted from 1: for Params {42, 7} a WindowId of 2 gives window 7.
        int id = context.Params.empty() ? node.WindowId.Id : context.Params.at(node.WindowId - 1);
        const WindowLogic::WindowPtr& window = WatchedWindow(windows, node.OnShowStart).Peek();
        // Id 0 accepts whatever is shown, even no window; another id needs a window with exactly
        // that id.
        return id == 0 || (window && window->Context().WindowId == id);
    };
}

Checker ControlChecker(const BindElementsService& elements) {
    return [&elements](const Design::ConditionNode& node, const ControllersContext&) {
        // Stays empty when the node has no context or its type is None, and the control is then
        // looked up by its id alone. Otherwise an entity's id goes before the plain value.
        std::optional<int> context;
        if (node.Context && node.Context->Type != TutorialContextType::None)
            context = node.Context->Entity ? node.Context->Entity->EntityId : node.Context->Value;
        const IControlId* control = elements.TryGet(node.ControlId, context);
        // A control that isn't registered counts as not visible, just like one that is inactive.
        return control && control->RTransform().IsActive();
    };
}

Checker SceneChecker(const SceneService& scenes) {
    return [&scenes](const Design::ConditionNode& node, const ControllersContext&) {
        // A node without a scene name holds in every scene.
        return node.SceneId.empty() || node.SceneId == scenes.LoadedScene().Peek();
    };
}

template<class T>
Engine::Subscription Recheck(const Engine::Observable<T>& source, std::function<void()> recheck) {
    // The value is dropped because the checkers read the source themselves.
    return source.Subscribe([recheck = std::move(recheck)](const T&) { recheck(); });
}

class WindowObserver final : public Meta::IRefreshObserver {
public:
    explicit WindowObserver(const WindowLogic& windows) : _windows(windows) {}

    Engine::Subscription Observe(const Design::RefreshedValue& value, const ControllersContext&,
                                 std::function<void()> recheck, bool test) override {
        const auto& window = WatchedWindow(_windows, value.OnShowingStart);
        if (!test) return Recheck(window, std::move(recheck));
        // With `test` set, two trace lines go out before each recheck; the recheck itself is the
        // same.
        return Recheck(window, [recheck = std::move(recheck)] {
            for (const char* line : {"UpdateData ConditionWindowObserver", "Update ConditionWindowObserver"})
                ClientHandlerUtility::Trace(line, ClientLogType::SharedModels);
            recheck();
        });
    }

private:
    const WindowLogic& _windows;
};

} // namespace

Checker DialogChecker(const TransitionService& transitions) {
    return [&transitions](const Design::ConditionNode&, const ControllersContext&) {
        return !transitions.IsDialogShown.Peek();
    };
}

Engine::Subscription RegisterInterfaceRules(Meta::MetaQueries& mechanics,
                                            Meta::LogicObserverCreator& reactive, const WindowLogic& windows,
                                            const BindElementsService& elements, const SceneService& scenes,
                                            const TransitionService& transitions) {
    using Value = const Design::RefreshedValue&;
    using Call = std::function<void()>;
    // There is no observer for controls here: a control that appears doesn't cause a recheck by
    // itself, so its condition is answered anew only when something else asks.
    reactive.AddObserver(RefreshType::Window, std::make_shared<WindowObserver>(windows));
    reactive.AddObserver(RefreshType::Scene,
                         [&scenes](Value, Call call) { return Recheck(scenes.LoadedScene(), call); });
    reactive.AddObserver(RefreshType::Dialog, [&transitions](Value, Call call) {
        return Recheck(transitions.IsDialogShown, call);
    });

    std::array providers{
        mechanics.RegisterProvider(ConditionTemplate::ConditionWindow, WindowChecker(windows)),
        mechanics.RegisterProvider(ConditionTemplate::ConditionControl, ControlChecker(elements)),
        mechanics.RegisterProvider(ConditionTemplate::ConditionScene, SceneChecker(scenes))};
    // The function does nothing when it is called; what counts is its capture, which keeps the
    // three registrations for as long as the returned subscription lives.
    return Engine::OnRelease([providers] {});
}

} // namespace Quarvel
