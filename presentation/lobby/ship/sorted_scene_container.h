// A scene container with a sorting group, which is drawn in the order of the window whose model it shows.
#pragma once

#include "client/gui/scene_container.h"
#include "engine/reactive/property.h"
#include "engine/rendering/sorting_group.h"

namespace Quarvel {

/// A T has an observable Order.
template<class T>
class SceneContainer : public BaseSceneContainer<T> {
public:
    const Engine::Observable<bool>& Binded() const { return _binded; }

protected:
    void OnBinding() override {
        _binded.Set(true);
        Engine::Ref group = this->Object().template Find<Engine::SortingGroup>();
        DisposableBind += this->Model()->Order.Subscribe([group](int order) { group->SortingOrder = order; });
    }

    bool OnUnbinding() override {
        bool wasBound = _binded.Peek();
        _binded.Set(false);
        DisposableBind.Dispose();
        return wasBound;
    }

    /// These end with the binding.
    Engine::DisposableList DisposableBind;

private:
    Engine::Property<bool> _binded;
};

} // namespace Quarvel
