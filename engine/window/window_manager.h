// On X11 a program maximises a window by asking the window manager. Where none runs, nobody answers.
#pragma once

struct SDL_Window;

namespace Engine {

bool HasWindowManager(SDL_Window& window);

} // namespace Engine
