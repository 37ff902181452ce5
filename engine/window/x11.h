// What SDL leaves out on X11. Elsewhere nothing of it is needed.
#pragma once

#include <bitset>

struct SDL_Window;
union SDL_Event;

namespace Engine::X11 {

/// A program maximises a window by asking the window manager. Where none runs, nobody answers.
bool HasWindowManager(SDL_Window& window);

/// The player has asked his desktop for a larger or clearer pointer than the usual one.
bool HasPointerWishes(SDL_Window& window);

/// To be told of every event of that window.
class Keyboard {
public:
    ~Keyboard();
    void Begin(SDL_Window& window);
    void Notice(const SDL_Event& event);

private:
    unsigned long _window = 0;
    int _extensionEvent = 0; ///< its number; 0 without the extension
    unsigned _layout = 0;    ///< at the last key
    std::bitset<256> _held;  ///< by X's numbers of keys, as this window was told
};

} // namespace Engine::X11
