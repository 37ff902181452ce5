/*
 * Runs the speech bubble through its states while its text is typed out. Show is a coroutine that
 * can be overtaken at its waits: SkipText completes the text and sets ShowForce, and Show looks
 * for that state before it starts typing and before it pauses.
 */
#include "client/view_components/tutorial/message_cloud_view.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/image.h"
#include "engine/ui/typewriter.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(MessageCloudView);
REGISTER_CONTENT(SelectionIconView);

Task<> MessageCloudView::Show(int id, bool hasTapToContinue, bool newText,
                              std::optional<bool> leftOrientation) {
    _content->SetValue(id);
    // Hidden before the cloud appears, so the new text isn't seen whole before it is typed.
    _typewriter->HideAll();
    // Kept for SkipText, which can come while Show is still waiting.
    _hasTapToContinue = hasTapToContinue;
    if (leftOrientation) _state->SetValue(*leftOrientation ? "LeftOriented" : "RightOriented");
    _state->SetValue(hasTapToContinue ? "HasTapToContinue" : "HasNoTapToContinue");
    _state->SetValue("HideText");
    // A cloud that is already there only plays the change; otherwise its appearance is awaited
    // before any typing.
    if (newText)
        _state->PlayState("NewText");
    else
        co_await _state->SetValueAsync("Show");
    co_await MainLoop().After(0.1);

    _state->SetValue("ShowText");
    if (!_typewriter->IsRunning()) co_return;
    // It may have been skipped meanwhile.
    if (!_state->IsIn("ShowForce")) _typewriter->Start();
    // SkipText ends this wait too, by showing all the letters.
    while (_typewriter->IsTyping())
        co_await MainLoop().NextFrame();
    if (!hasTapToContinue) co_return;
    // A click that was meant for the last letters doesn't pass over them all.
    if (!_state->IsIn("ShowForce")) co_await MainLoop().After(0.4);
    _state->SetValue("ShowTapToContinue");
}

void MessageCloudView::SkipText() {
    _typewriter->ShowAll();
    _state->SetValue("ShowForce");
    _state->SetValue("ShowText");
    if (_hasTapToContinue) _state->SetValue("ShowTapToContinue");
}

void MessageCloudView::Hide() {
    _state->PlayState("Hide");
    _typewriter->HideAll();
}

void SelectionIconView::SetData(Ui::Sprite* icon, const std::string& text, const std::string& state) {
    _state->SetValue(state);
    _iconElement->Sprite = icon;
    _top->SetValue(text);
}

} // namespace Quarvel
