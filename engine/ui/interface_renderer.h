// Draws the interface onto a display, as long as it lives.
#pragma once

#include "engine/ui/painter.h"
#include "engine/window/display.h"

namespace Engine::Ui {

class InterfaceRenderer {
public:
    explicit InterfaceRenderer(Display& display);

    /// On its own, for who needs its pixels.
    Picture Draw(Gpu& gpu, const Sprite& sprite, glm::ivec2 pixels);

private:
    void Paint(const Gpu& gpu);
    /// What the painter holds.
    void Draw(Gpu& gpu);
    void Draw(Gpu& gpu, const Painter::Batch& batch, int firstQuad, int endQuad);

    Painter _painter;
    Geometry _geometry;
    std::vector<std::uint32_t> _indices;
    std::vector<Subscription> _stages;
};

} // namespace Engine::Ui
