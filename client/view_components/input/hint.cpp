// What explains something while it is pointed at: its state is "HintOn" or "HintOff". A finger can't hover,
// and hides what is below it, so after a tap the hint stays until the next touch, or Escape.
#include "client/view_components/input/escape.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"

namespace Quarvel {

using namespace Engine;

class Hint final : public SceneComponent, public Ui::IHoverHandler {
    void OnPointerEnter(const Ui::PointerEvent& event) override {
        if (!event.IsMouse() || event.Delta != glm::vec2(0)) return Begin(event);
        // It slid below a mouse that rests, and waits until that moves.
        _mouseMoves = MainLoop().On(Phase::Update, [this, &event] {
            if (event.Delta != glm::vec2(0)) Begin(event);
        });
    }
    void OnPointerExit(const Ui::PointerEvent& event) override {
        if (event.IsMouse()) return End();
        _nextTouch = Ui::MainInterface().Pointers.Pressed.Subscribe([this](SceneObject*) { End(); });
    }
    void OnDisable() override { End(); }
    void Begin(const Ui::PointerEvent& event) {
        _mouseMoves = {};
        _state->SetValue("HintOn");
        if (_takesEscape || !event.IsMouse()) _escape = TakeEscape([this] { End(); });
    }
    void End() {
        _nextTouch = _escape = _mouseMoves = {};
        _state->SetValue("HintOff");
    }
    ACTIONS(Hint, End);

    Ref<StateComponent> _state;
    /// Also while a mouse only rests on it. That is for the bare ship: a window goes with its hints.
    bool _takesEscape = false;
    FIELDS(Hint, _state, _takesEscape);
    Subscription _nextTouch, _escape, _mouseMoves;
};
REGISTER_CONTENT(Hint);

} // namespace Quarvel
