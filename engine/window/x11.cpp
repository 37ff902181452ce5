#include "engine/window/x11.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace Engine::X11 {

#ifdef SDL_VIDEO_DRIVER_X11

/// A function of the library, which SDL has loaded already; null if it has not.
#define X11_FUNCTION(Name)                                                                                   \
    reinterpret_cast<decltype(&Name)>(SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), #Name))

bool HasWindowManager(SDL_Window& window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(&window, &info) || info.subsystem != SDL_SYSWM_X11) return true;
    // Only one program at a time may decide on others' windows.
    static const auto describe = X11_FUNCTION(XGetWindowAttributes);
    auto* const display = info.info.x11.display;
    XWindowAttributes root;
    return !describe || !describe(display, DefaultRootWindow(display), &root) ||
           root.all_event_masks & SubstructureRedirectMask;
}

bool HasPointerWishes(SDL_Window& window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    const bool isHere = SDL_GetWindowWMInfo(&window, &info) && info.subsystem == SDL_SYSWM_X11;
    static const auto read = X11_FUNCTION(XGetDefault);
    auto wish = [&](const char* variable, const char* resource) -> std::string_view {
        const char* text = std::getenv(variable);
        if (!text && isHere && read) text = read(info.info.x11.display, "Xcursor", resource);
        return text ? text : "";
    };
    constexpr int Usual = 32;
    const std::string_view theme = wish("XCURSOR_THEME", "theme");
    return std::atoi(wish("XCURSOR_SIZE", "size").data()) > Usual || theme.find("ontrast") != theme.npos;
}

void NoticeLayoutSwitch(const SDL_Event& event, unsigned& group) {
    if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11) return;
    const XEvent& any = event.syswm.msg->msg.x11.event;
    if (any.type != KeyPress && any.type != KeyRelease) return;
    const unsigned now = any.xkey.state >> 13 & 3;
    if (std::exchange(group, now) == now) return;
    // At this notice SDL reads all labels again.
    static const auto send = X11_FUNCTION(XSendEvent);
    XEvent notice{};
    notice.xmapping.type = MappingNotify;
    notice.xmapping.request = MappingKeyboard;
    if (send) send(any.xany.display, any.xany.window, 0, NoEventMask, &notice);
}

#else

bool HasWindowManager(SDL_Window&) {
    return true;
}
bool HasPointerWishes(SDL_Window&) {
    return false;
}
void NoticeLayoutSwitch(const SDL_Event&, unsigned&) {}

#endif

} // namespace Engine::X11
