// A scene container with a canvas, which is drawn in the order of the window whose model it shows.
#pragma once

#include "client/gui/scene_container.h"
#include "engine/reactive/property.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

/// A T has an observable Order.
template<class T>
class SceneContainer : public BaseSceneContainer<T> {
public:
    const Engine::Observable<bool>& Binded() const { return _binded; }

protected:
    void OnBinding() override {
        _binded.Set(true);
        Engine::Ref canvas = this->Object().template Find<Engine::Ui::Canvas>();
        DisposableBind +=
            this->Model()->Order.Subscribe([canvas](int order) { canvas->SortingOrder = order; });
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
