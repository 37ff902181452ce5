#include "engine/window/x11.h"

#include <optional>

#include "engine/input/input.h" // before the macros of X

#include <SDL.h>
#include <SDL_syswm.h>
#ifdef SDL_VIDEO_DRIVER_X11
#include <X11/XKBlib.h>
#include <xkbcommon/xkbcommon.h>
#endif

namespace Engine::X11 {

#ifdef SDL_VIDEO_DRIVER_X11

/// A function of the library, which SDL has loaded already; null if it has not.
#define FUNCTION_OF(Library, Name)                                                                           \
    reinterpret_cast<decltype(&Name)>(SDL_LoadFunction(SDL_LoadObject(Library), #Name))
#define X11_FUNCTION(Name) FUNCTION_OF("libX11.so.6", Name)

/// Nothing for a window that is shown by something else.
static std::optional<SDL_SysWMinfo> InfoOf(SDL_Window& window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(&window, &info) || info.subsystem != SDL_SYSWM_X11) return {};
    return info;
}

bool HasWindowManager(SDL_Window& window) {
    const std::optional<SDL_SysWMinfo> info = InfoOf(window);
    if (!info) return true;
    // Only one program at a time may decide on others' windows.
    static const auto describe = X11_FUNCTION(XGetWindowAttributes);
    auto* const display = info->info.x11.display;
    XWindowAttributes root;
    return !describe || !describe(display, DefaultRootWindow(display), &root) ||
           root.all_event_masks & SubstructureRedirectMask;
}

bool HasPointerWishes(SDL_Window& window) {
    const std::optional<SDL_SysWMinfo> info = InfoOf(window);
    static const auto read = X11_FUNCTION(XGetDefault);
    auto wish = [&](const char* variable, const char* resource) -> std::string_view {
        const char* text = std::getenv(variable);
        if (!text && info && read) text = read(info->info.x11.display, "Xcursor", resource);
        return text ? text : "";
    };
    constexpr int Usual = 32;
    const std::string_view theme = wish("XCURSOR_THEME", "theme");
    return std::atoi(wish("XCURSOR_SIZE", "size").data()) > Usual || theme.find("ontrast") != theme.npos;
}

/// SDL tells only of the layout in use. Without that one of his, there are no characters.
static int CharacterIn(::Display* display, int layout, int scanCode) {
    static const auto read = X11_FUNCTION(XkbKeycodeToKeysym);
    static const auto decode = FUNCTION_OF("libxkbcommon.so.0", xkb_keysym_to_utf32);
    constexpr std::string_view Keys =
        "1234567890-=\b\tqwertyuiop[]\r asdfghjkl;'` \\zxcvbnm"; // by X's numbers, from 10 on
    const size_t place = Keys.find(static_cast<char>(KeyOfScanCode(scanCode)));
    if (!read || !decode || place == Keys.npos) return 0;
    return static_cast<int>(decode(read(display, static_cast<::KeyCode>(10 + place), layout, 0)));
}

void Keyboard::Begin(SDL_Window& window) {
    const std::optional<SDL_SysWMinfo> info = InfoOf(window);
    if (!info) return;
    static const auto find = X11_FUNCTION(XkbQueryExtension);
    static const auto listen = X11_FUNCTION(XkbSelectEventDetails);
    auto* const display = info->info.x11.display;
    _window = info->info.x11.window;
    if (find && listen && find(display, nullptr, &_extensionEvent, nullptr, nullptr, nullptr))
        listen(display, XkbUseCoreKbd, XkbStateNotify, XkbGroupStateMask, XkbGroupStateMask);
    for (int layout = 0; layout < XkbNumKbdGroups; layout++)
        MainInput().Layouts.push_back([=](int scanCode) { return CharacterIn(display, layout, scanCode); });
}

Keyboard::~Keyboard() {
    MainInput().Layouts.resize(1);
}

void Keyboard::Notice(const SDL_Event& event) {
    if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11) return;
    static const auto send = X11_FUNCTION(XSendEvent);
    static const auto ask = X11_FUNCTION(XQueryKeymap);
    if (!send || !ask) return;
    XEvent any = event.syswm.msg->msg.x11.event;
    auto tell = [&](XEvent notice) { send(any.xany.display, _window, 0, NoEventMask, &notice); };

    // The system repeats only the key that was pressed last. Of all others that have stayed down, nobody
    // would hear again.
    if (any.type == FocusIn) {
        char keys[32];
        ask(any.xany.display, keys);
        for (unsigned key = 0; key < _held.size(); key++) {
            if (!_held[key]) continue;
            _held[key] = keys[key / 8] >> key % 8 & 1;
            if (_held[key])
                tell({.xkey = {.type = KeyPress, .window = _window, .state = _layout << 13, .keycode = key}});
        }
    }

    // SDL hears when the layouts are set up anew, but not when the player switches between them. At this
    // notice it reads all labels again.
    if (_extensionEvent != 0 && any.type == _extensionEvent)
        tell({.xmapping = {.type = MappingNotify, .request = MappingKeyboard}});

    if (any.type != KeyPress && any.type != KeyRelease) return;
    _held[any.xkey.keycode] = any.type == KeyPress;
    _layout = any.xkey.state >> 13 & 3;
}

#else

bool HasWindowManager(SDL_Window&) {
    return true;
}
bool HasPointerWishes(SDL_Window&) {
    return false;
}
Keyboard::~Keyboard() = default;
void Keyboard::Begin(SDL_Window&) {}
void Keyboard::Notice(const SDL_Event&) {}

#endif

} // namespace Engine::X11
