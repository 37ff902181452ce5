/*
 * Fills one tooltip with a text or with borrowed content, places it beside its target and closes
 * it again. Both ways of filling end in Show, which needs the final content because it measures
 * the tooltip. Closing can come from the escape handling, from a hider inside the content, from
 * TooltipLogic or from the owner, and all of these meet in Close, which takes effect once.
 */
#include "client/view_components/tooltips/tooltip_base.h"

#include "client/view_components/input/escape.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/states/state_component.h"
#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/scenes/scene.h"
#include "engine/ui/label.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(TooltipBase);
REGISTER_CONTENT(TooltipHideData);

void TooltipBase::InitWithText(const std::string& text, int textWidth, const Setting& setting) {
    _textContainer->SetActive(true);
    _text->SetText(text);
    if (textWidth != 0) _text->GetRect().SetSize(Ui::X, static_cast<float>(textWidth));
    Show(setting);
}

void TooltipBase::InitWithTemplate(SceneObject& content, const Setting& setting) {
    _textContainer->SetActive(false);
    _templateObject = &content;
    // Read before the move, since afterwards the parent would be this tooltip.
    _templateHome = content.Parent();
    content.MoveTo(Object(), Keep::Local);
    content.SetActive(true);
    for (TooltipHideData* hider : content.FindAllInTree<TooltipHideData>(Inactive::Include)) {
        // The content goes back home when the tooltip closes, so a hider in it can keep this
        // function longer than the tooltip lives. Hence the check.
        hider->Init([self = Ref(this)] {
            if (self) self->Close();
        });
    }
    _escape = TakeEscape([this] { Close(); });
    Show(setting);
}

void TooltipBase::Show(const Setting& setting) {
    Ui::Rect &rect = Ui::Rect::Of(Object()), &canvas = rect.Root();
    // The text or content has just changed, so layouts are brought up to date before any size is
    // read.
    Ui::Rect::UpdateLayouts();
    rect.RebuildLayout();
    // PlacementUtility counts from the canvas's lower left corner, so the local minimum is taken
    // off here and added again when the position is set.
    glm::vec2 corner = canvas.ScreenToLocal(setting.Target.WorldCorners()[0]) - canvas.LocalBox().Min;
    Ui::Box target{corner, corner + setting.Target.Size()};

    TooltipPlacement placement =
        PlacementUtility::SetPosition(rect.Size(), target, canvas.Size(), setting.Placement);
    // Must come before the correction, which needs the size of the tail chosen here.
    UpdatePlace(placement.Place);
    if (_tail) {
        PlacementUtility::CorrectPosition(placement, rect.Size(), canvas.Size(), _tail->SizeDelta());
        _tail->SetShift(placement.TailShift);
    }
    // By way of the screen, since it may have been moved to another parent.
    rect.SetPivot(placement.Pivot);
    Object().SetPosition({canvas.ToScreen()(canvas.LocalBox().Min + placement.Position), 0});

    _state->SetValue(setting.VisualType);
    _state->SetValue("Show");
}

void TooltipBase::UpdatePlace(Place place) {
    Place side = place == Place::TopRight ? Place::Left : PlacementUtility::GetTailPlace(place);
    // The tail sits on the edge opposite to the side: a tooltip above its target shows the bottom
    // one. TopRight counts as Left here and shows the right one.
    _tail = side == Place::Top      ? _tailBottom
            : side == Place::Right  ? _tailLeft
            : side == Place::Bottom ? _tailTop
                                    : _tailRight;
    for (const RectRef& tail : {_tailBottom, _tailLeft, _tailRight, _tailTop}) {
        if (tail) tail->Object().SetActive(tail == _tail);
    }
}

void TooltipBase::Close() {
    // The flag is set before anything else, so a call that comes back in while closing ends here.
    if (std::exchange(_isClosed, true)) return;
    _escape = {};
    // The content must leave before the tooltip is destroyed, or it would go with it and couldn't
    // be lent again.
    if (_templateObject && _templateHome) {
        _templateObject->SetActive(false);
        _templateObject->MoveTo(*_templateHome, Keep::Local);
    }
    Object().SetActive(false);
    Destroy(Object());
    if (_callbackClose) _callbackClose();
}

// ---- one at a time

void TooltipLogic::Bind(SceneObject& tooltip) {
    UnbindCurrent();
    _currentTooltip = tooltip.Find<TooltipBase>();
    if (!_currentTooltip) Log::Error("No {0} attached to {1}", "TooltipBase", tooltip.Name);
}

void TooltipLogic::UnbindCurrent() {
    // Emptied before the call, so that nothing run by Close finds the old tooltip still current.
    if (TooltipBase* current = std::exchange(_currentTooltip, {}).Get()) current->Close();
}

// ---- hiding

void TooltipHideData::Init(std::function<void()> close) {
    _close = std::move(close);
    // Only Hide watches the input, and only HideOutside switches the outer area on. With NoHide, a
    // call to Close is still obeyed.
    _isUpdate = _mode == Mode::Hide;
    if (_outside) _outside->Object().SetActive(_mode == Mode::HideOutside);
}

void TooltipHideData::OnUpdate() {
    if (_isUpdate && MainInput().IsAnythingHeld()) Close();
}

void TooltipHideData::Close() {
    Invoke(OnClose);
    // Taken out before it is called, so it runs once for each Init, while OnClose is invoked at
    // every Close.
    if (auto close = std::exchange(_close, {})) close();
}

} // namespace Quarvel
