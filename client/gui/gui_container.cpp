/*
 * Runs the countdown of an input lock: callers add time, each frame takes some away, and the
 * object is active just while the rest is above zero.
 */
#include "client/gui/gui_container.h"

#include "engine/time/frame_loop.h"

namespace Quarvel {

REGISTER_CONTENT(LockGuiObject);
REGISTER_CONTENT(GuiLogicContainer);

void LockGuiObject::SetTimer(float time) {
    _time += time;
    Object().SetActive(_time > 0);
}

void LockGuiObject::ResetTimer() {
    _time = 0;
    Object().SetActive(false);
}

void LockGuiObject::OnUpdate() {
    SetTimer(-Engine::FrameTime());
}

} // namespace Quarvel
