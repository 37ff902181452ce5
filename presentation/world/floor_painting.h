// The tones of a level's tiles, the shade at the foot of its walls and the light of its lamps: painted once,
// so that no frame pays for them.
#pragma once

#include "engine/graphics/picture.h"
#include "presentation/world/block_dresser.h"

namespace Quarvel {

/// Seen from above, a corner first. What is drawn there is multiplied with its colour and BrightestPaint.
/// Alpha is 0.8 for tiles of the usual tone, and more for lighter ones. Where tiles have no tones, as on
/// water, it tells how open the place is: less at the foot of walls.
Engine::Picture PaintFloors(const std::vector<LevelBlock>& blocks, const LevelStyle& style, glm::vec2 corner,
                            glm::vec2 size, float waterHeight = 0);

/// What walls get of it, where #808080 leaves them as they are.
Engine::Picture PaintLamplight(const LevelStyle& style, glm::vec2 corner, glm::vec2 size);

constexpr float BrightestPaint = 2; // as the shader Ground has it

} // namespace Quarvel
