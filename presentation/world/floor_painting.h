// What a level's floors are laid of and how they have worn, painted once, so that no frame pays for it.
#pragma once

#include "engine/graphics/picture.h"
#include "presentation/world/block_dresser.h"

namespace Quarvel {

/// Seen from above, a corner first. What is drawn there is multiplied with its colour and BrightestPaint;
/// alpha is over 0.5 where a stroke of the brush is light, so that its edge is sharp however close one comes.
/// Where nothing has strokes, it tells how much of the sky is seen, which is less at the foot of walls.
Engine::Picture PaintFloors(const std::vector<LevelBlock>& blocks, const LevelStyle& style, glm::vec2 corner,
                            glm::vec2 size);

constexpr float BrightestPaint = 1.25f; // as the shader Ground has it

} // namespace Quarvel
