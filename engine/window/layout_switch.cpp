/*
 * Compares the keyboard group in each X11 key event with the one last seen and, when it differs,
 * sends that key's window a keyboard MappingNotify; without X11 it does nothing.
 */
#include "engine/window/layout_switch.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace Engine {

#ifdef SDL_VIDEO_DRIVER_X11

void NoticeLayoutSwitch(const SDL_Event& event, unsigned& group) {
    if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11) return;
    const XEvent& any = event.syswm.msg->msg.x11.event;
    if (any.type != KeyPress && any.type != KeyRelease) return;
    // Bits 13 and 14 hold the group, 0 to 3: a state of 0x4001 gives 2.
    const unsigned now = any.xkey.state >> 13 & 3;
    // Stores the new group even as it compares, so one switch gives one notice.
    if (std::exchange(group, now) == now) return;
    // At this notice SDL reads all labels again. It has loaded the library already.
    static const auto send = reinterpret_cast<decltype(&XSendEvent)>(
        SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XSendEvent"));
    XEvent notice{};
    notice.xmapping.type = MappingNotify;
    notice.xmapping.request = MappingKeyboard;
    if (send) send(any.xany.display, any.xany.window, 0, NoEventMask, &notice);
}

#else

void NoticeLayoutSwitch(const SDL_Event&, unsigned&) {}

#endif

} // namespace Engine
