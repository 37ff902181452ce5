// Areas that pass on what a pointer does in them.
#pragma once

#include "engine/scenes/call.h"
#include "engine/ui/pointers.h"
#include "engine/ui/rect.h"

namespace Quarvel {

class InputTouchRegion final : public Engine::SceneComponent, public Engine::Ui::IPressHandler {
public:
    enum class Axis { X, Y, Both };
    friend ENUM_NAMES(Axis, X, Y, Both);

    Engine::Ui::Rect& RectTransform() const { return Engine::Ui::Rect::Of(Object()); }

    /// Each frame while it is pressed: how many pixels the pointer has moved.
    Engine::Event<glm::vec2> onDrag;
    Engine::Event<> onPointerDown, onPointerUp;
    /// A short press that stayed in place.
    Engine::Event<glm::vec2> OnClick;

    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;
    void OnPointerClick(const Engine::Ui::PointerEvent& event) override;

private:
    void OnUpdate() override;
    void OnDisable() override { _pointer = nullptr; }

    Axis _axis = Axis::X;
    float _onClickThreshold = 0; ///< in pixels
    float _onClickTimeThreshold = 0.25f;
    std::vector<Engine::Call> _onClick;
    const Engine::Ui::PointerEvent* _pointer = nullptr; ///< while it is down
    double _pointerDownTime = 0;
    FIELDS(InputTouchRegion, _axis, _onClickThreshold, _onClickTimeThreshold, FIELD_AS(_onClick, "OnClick"));
};

class IEventSystemObserver {
public:
    virtual ~IEventSystemObserver() = default;
    virtual void Select(int id, glm::vec2 position) = 0;
    virtual void Unselect(int id, glm::vec2 position) = 0;
    virtual void UpdatePosition(glm::vec2 position) = 0;
};

class EventSystemListener final : public Engine::SceneComponent,
                                  public Engine::Ui::IPressHandler,
                                  public Engine::Ui::IDragHandler {
public:
    /// The observer must stay until another one, or none, is set.
    void SetData(int id, IEventSystemObserver* observer);

    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;
    void OnDrag(const Engine::Ui::PointerEvent& event) override;

private:
    int _id = 0;
    IEventSystemObserver* _observer = nullptr;
};

} // namespace Quarvel
