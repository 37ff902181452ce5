// Makes a control known to the tutorial, whose slides point at it by number.
#pragma once

#include "client/elements/base_element.h"
#include "client/elements/bind_elements_service.h"
#include "client/elements/context.h"

namespace Quarvel {

/// A button on the same object counts as its click by itself; others call Click.
class ControlId final : public BaseElement, public IBaseWidget, public IControlId {
public:
    void Click();
    /// For one in the world: the rectangle that follows it on the screen.
    void BindRectTransform(Engine::SceneObject& rect) { _bindTransform = &rect; }

    int Id() const override { return _id; }
    Engine::SceneObject& RTransform() const override;
    bool IsCircle() const override { return _isCircle; }
    bool UseSafeArea() const override { return _useSafeArea; }
    bool GetEnabled(std::optional<int> context) const override;
    void AddCallback(std::function<void()> callback) override { _callbacks.push_back(std::move(callback)); }
    void ClearCallbacks() override { _callbacks.clear(); }

    int Order() const override { return 0; }
    void InitWidget() override;

private:
    int _id = 0;
    Engine::Ref<IContext> _context; ///< tells it from others of that number
    bool _isCircle = false;
    bool _useSafeArea = false;
    std::vector<std::function<void()>> _callbacks;
    Engine::Ref<Engine::SceneObject> _bindTransform;
    FIELDS(ControlId, _id, _context, _isCircle, _useSafeArea);
    ACTIONS(ControlId, Click);
};

} // namespace Quarvel
