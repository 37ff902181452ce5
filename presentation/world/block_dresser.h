// Puts together what is seen of each block of a level.
#pragma once

#include "presentation/world/level_style.h"

namespace Quarvel {

/// The shapes of a level, by how they are drawn.
struct LevelModels {
    Engine::Model Ground;
    Engine::Model Floors; ///< what else always stays
    Engine::Model Decks;  ///< what platforms have on top
    Engine::Model Walls;
    Engine::Model Shadowless;              ///< as Walls, but throws none
    std::array<Engine::Model, 2> Garlands; ///< on the outer walls, south and north
    /// With a bone for each block, called by its number.
    std::array<Engine::Model, 2> Cover; ///< west and east, or they would have too many
};

/// How much of its top has tiles, in x and z.
glm::vec2 TiledSize(const LevelBlock& block);

/// All shapes that may make way have the block's number for the shader.
void DressBlock(std::size_t number, const std::vector<LevelBlock>& blocks, const LevelStyle& style,
                LevelModels& models);

} // namespace Quarvel
