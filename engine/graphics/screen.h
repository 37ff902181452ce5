// The surface that the program shows itself on. It has a size without a display too, so that layout and
// cameras work wherever scenes are loaded.
#pragma once

#include <glm/vec2.hpp>

#include "engine/core/event.h"

namespace Engine {

/// Places on it are pixels from the bottom left corner.
class Screen {
public:
    static constexpr glm::ivec2 UsualSize{1280, 720};

    glm::ivec2 Size() const { return _size; }
    float Aspect() const { return float(_size.x) / float(_size.y); }
    /// For the display, and for tests without one.
    void SetSize(glm::ivec2 size);
    Event<> OnResize;

    float Density = 1;    ///< pixels to one point of the window system, in which it tells of the pointer
    float Dpi = 96;       ///< pixels an inch
    int RefreshRate = 60; ///< 60 too when it is unknown

private:
    glm::ivec2 _size = UsualSize;
};

/// The process's one screen.
Screen& MainScreen();

} // namespace Engine
