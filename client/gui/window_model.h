// What a window knows and can do, without its looks. A model is injected each time its window is asked for.
// By default there is one of each type, which is disposed after each hiding and then used again.
#pragma once

#include "client/elements/dependency_manager.h"
#include "engine/reactive/property.h"

namespace Quarvel {

class BaseWindowModel : public Injectable, public IDisposable {
public:
    /// The sorting order that its layer has given the window.
    Engine::Property<int> Order;
    /// The tab or page that a screen returns to.
    int ContainerIndex = 0;

    /// At the start of each showing, before the view is bound, and of each hiding.
    virtual void Show() {}
    virtual void Hide() {}
    void Dispose() override;
    /// Asks for the window to be hidden.
    void Close() const;

    // A window that replaces one of its own kind shares its model.

    void AddWindow(std::function<void()> closeRequest);
    void RemoveWindow() { _openWindows--; }
    bool HasWindows() const { return _openWindows > 0; }

protected:
    Engine::DisposableList Disposables;
    Engine::TaskScope Tasks;

private:
    std::function<void()> _callback;
    int _openWindows = 0;
};

struct WindowKind {
    std::string Name; ///< of the model's class, without its namespace
    std::string Path; ///< of the view's template
    std::shared_ptr<BaseWindowModel> (*MakeModel)();
};

namespace ViewPaths {

bool Add(const std::string& typeName, std::string path, std::shared_ptr<BaseWindowModel> (*makeModel)());
/// Throws for a model that no window was registered for.
const WindowKind& Get(const std::string& typeName);
std::vector<const WindowKind*> All();

} // namespace ViewPaths

/// Stands once in the .cpp of a window: REGISTER_WINDOW(ShopScreenModel, "Gui/Screens/ShopScreen").
#define REGISTER_WINDOW(Model, Path)                                                                         \
    [[maybe_unused]] static const bool Model##IsWindow = ::Quarvel::ViewPaths::Add(                          \
        ::Engine::TypeName<Model>(), Path,                                                                   \
        []() -> std::shared_ptr<::Quarvel::BaseWindowModel> { return std::make_shared<Model>(); })

} // namespace Quarvel
