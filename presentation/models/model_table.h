// Models by id, in the order in which they were added. Each stays at its address.
#pragma once

#include <memory>
#include <ranges>

#include "engine/core/ordered_map.h"

namespace Quarvel {

template<class Model>
class ModelTable {
public:
    /// An id that comes again keeps its first model.
    template<class... Args>
    const Model& Add(int id, Args&&... args) {
        if (!_byId.contains(id)) {
            auto model = std::make_unique<Model>(std::forward<Args>(args)...);
            _all.push_back(model.get());
            _byId[id] = std::move(model);
        }
        return At(id);
    }

    const std::vector<const Model*>& All() const { return _all; }
    std::vector<int> Ids() const {
        auto ids = _byId | std::views::keys;
        return {ids.begin(), ids.end()};
    }
    /// Throws when there is none.
    const Model& At(int id) const { return *_byId.at(id); }
    Model& At(int id) { return *_byId.at(id); }
    const Model* Find(int id) const { return _byId.contains(id) ? &At(id) : nullptr; }

private:
    Engine::OrderedMap<int, std::unique_ptr<Model>> _byId;
    std::vector<const Model*> _all;
};

} // namespace Quarvel
