/*
 * Runs one speaker's line from start to finish and reports both ends by events. SetData prepares
 * the slide and the emoji; Show starts the typing as a task held in `_showing`, which Skip, Hide
 * or another Show drops.
 */
#include "presentation/lobby/ship/dialog_cloud.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(EmojiView);
REGISTER_CONTENT(DialogMessageCloudView);

void EmojiView::SetData(int emojiId) {
    // With id 0 the content stays as it was, yet the state is looked up all the same.
    if (emojiId != 0) _content->SetValue(emojiId);
    _stateName = _settings->GetState(emojiId);
}

void EmojiView::Show() {
    _state->PlayState(_stateName);
}

void EmojiView::SetOrientation(bool left) {
    _state->SetValue(left ? "LeftOriented" : "RightOriented");
}

void DialogMessageCloudView::SetData(int slideId, int emojiId) {
    _slideId = slideId;
    _emojiView->SetData(emojiId);
}

void DialogMessageCloudView::SetOrientation(bool left) {
    _leftOrientation = left;
    _state->SetValue(left ? "LeftOriented" : "RightOriented");
    _emojiView->SetOrientation(false); // faces aren't mirrored
}

void DialogMessageCloudView::Show(bool newText) {
    _state->SetValue("Show");
    _showing.Drop();
    _showing = Type(newText);
}

Task<> DialogMessageCloudView::Type(bool newText) {
    OnShowStart();
    _emojiView->Show();
    co_await _messageCloudView->Show(_slideId, true, newText, _leftOrientation);
    OnShowFinish();
}

void DialogMessageCloudView::Skip() {
    // Dropped first, so that Type can't raise OnShowFinish as well once the text stands.
    _showing.Drop();
    _messageCloudView->SkipText();
    OnShowFinish();
}

void DialogMessageCloudView::Hide(bool immediately) {
    _state->SetValue(immediately ? "HideForce" : "Hide");
    // Unlike Skip, this raises no OnShowFinish.
    _showing.Drop();
}

} // namespace Quarvel
