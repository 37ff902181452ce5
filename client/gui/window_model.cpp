/*
 * Holds a model's close request and clean-up, and a registry that maps a model's type name to what
 * is needed to build its window.
 */
#include "client/gui/window_model.h"

namespace Quarvel {

namespace {

std::map<std::string, WindowKind>& WindowKinds() {
    // Built on first use, so registrations that run during static initialisation find it ready.
    static std::map<std::string, WindowKind> kinds;
    return kinds;
}

} // namespace

void BaseWindowModel::Dispose() {
    Tasks.Clear();
    Disposables.Dispose();
}

void BaseWindowModel::Close() const {
    // Runs a copy, since the callback may replace _callback while it runs.
    if (auto close = _callback) close();
}

void BaseWindowModel::AddWindow(std::function<void()> closeRequest) {
    _openWindows++;
    _callback = std::move(closeRequest);
}

bool ViewPaths::Add(const std::string& typeName, std::string path,
                    std::shared_ptr<BaseWindowModel> (*makeModel)()) {
    // "Game.ShopModel" gives "ShopModel"; without a dot, npos + 1 is 0 and the whole name stays.
    WindowKinds()[typeName] = {typeName.substr(typeName.rfind('.') + 1), std::move(path), makeModel};
    return true;
}

const WindowKind& ViewPaths::Get(const std::string& typeName) {
    auto found = WindowKinds().find(typeName);
    if (found == WindowKinds().end()) throw std::logic_error("Missing View Model Id " + typeName);
    return found->second;
}

std::vector<const WindowKind*> ViewPaths::All() {
    std::vector<const WindowKind*> all;
    for (const auto& [name, kind] : WindowKinds())
        all.push_back(&kind);
    return all;
}

} // namespace Quarvel
