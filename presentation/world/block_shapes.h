// Puts shapes where a block of a level is. Places are the block's own.
#pragma once

#include "presentation/world/block_dresser.h"

namespace Quarvel {

class BlockShapes {
public:
    BlockShapes(std::size_t number, const std::vector<LevelBlock>& blocks, const LevelStyle& style,
                LevelModels& models);

protected:
    using Model = Engine::Model;

    /// How many pieces of about that length.
    static int CountOf(float length, float piece) { return std::max(1, int(std::round(length / piece))); }

    /// It isn't along an axis of the level.
    bool IsAskew() const { return std::abs(std::remainder(_block.Yaw, 90.f)) > 1; }
    /// The two halves of a level differ in colour, so that one knows which way one faces. The rims of what is
    /// walked on may be like its floors instead, or those would end in stripes.
    const char* CapAt(const glm::vec3& place) const;

    /// The ground, or what it stands on, covers its underside.
    Engine::ModelShape& Add(Model& model, Engine::Form form, glm::vec3 size, glm::vec3 place,
                            const std::string& color, float round = 0);
    Engine::ModelShape& AddModel(Model& model, Model& part, glm::vec3 place);
    /// One of the level's kit.
    Engine::ModelShape& AddPart(Model& model, const std::string& name, glm::vec3 place);
    /// Along the top.
    void AddTiles(Model& model, glm::vec2 area, const char* light, const char* dark);
    void Chequer(glm::vec2 area, float side,
                 Engine::FunctionRef<void(glm::vec3 place, glm::vec2 size, bool isDark)> add) const;

    const int _number;
    const LevelBlock& _block;
    const glm::vec3 _size;
    const std::vector<LevelBlock>& _blocks;
    const LevelStyle& _style;
    const std::string _wall; ///< the role of its colour
    LevelModels& _models;
    Model& _walls;
    Model& _flags;
};

} // namespace Quarvel
