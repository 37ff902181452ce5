#include "engine/window/window_manager.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace Engine {

bool HasWindowManager(SDL_Window& window) {
#ifdef SDL_VIDEO_DRIVER_X11
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(&window, &info) || info.subsystem != SDL_SYSWM_X11) return true;
    // Only one program at a time may decide on others' windows. SDL has loaded the library already.
    static const auto describe = reinterpret_cast<decltype(&XGetWindowAttributes)>(
        SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XGetWindowAttributes"));
    auto* const display = info.info.x11.display;
    XWindowAttributes root;
    return !describe || !describe(display, DefaultRootWindow(display), &root) ||
           root.all_event_masks & SubstructureRedirectMask;
#else
    return true;
#endif
}

} // namespace Engine
