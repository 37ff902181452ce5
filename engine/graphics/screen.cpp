/*
 * Keeps a screen's size at 1 by 1 or more and reports changes.
 */
#include "engine/graphics/screen.h"

namespace Engine {

void Screen::SetSize(glm::ivec2 size) {
    size = glm::max(size, 1);
    if (std::exchange(_size, size) != size) OnResize();
}

Screen& MainScreen() {
    // Never destroyed, so other statics can still use it at exit.
    static Screen& screen = *new Screen;
    return screen;
}

} // namespace Engine
