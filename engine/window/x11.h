// What SDL leaves out on X11. Elsewhere nothing of it is needed.
#pragma once

struct SDL_Window;
union SDL_Event;

namespace Engine::X11 {

/// A program maximises a window by asking the window manager. Where none runs, nobody answers.
bool HasWindowManager(SDL_Window& window);

/// The player has asked his desktop for a larger or clearer pointer than the usual one.
bool HasPointerWishes(SDL_Window& window);

/// SDL hears when the keyboard's layouts are set up anew, but not when the player switches between them. To
/// be told of every event. `group` is the layout in use, as this has last seen it.
void NoticeLayoutSwitch(const SDL_Event& event, unsigned& group);

} // namespace Engine::X11
