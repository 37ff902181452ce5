// Makes the look of a level from its collision shapes, so that what is seen is what blocks. It stands at the
// world's origin. content/Looks/Moods has one for each mood.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/rendering/models/model.h"
#include "engine/rendering/renderer.h"
#include "presentation/world/level_blocks.h"

namespace Quarvel {

class LevelDressing : public Engine::SceneComponent {
public:
    Engine::Ref<Engine::SceneObject> Level;
    Engine::Ref<Engine::Model> Scenery; ///< what lies beyond
    Engine::Palette Colors;             ///< for both
    FIELDS(LevelDressing, Level, Scenery, Colors);

    /// Where a block is open, so that the player's hero is seen behind it.
    struct Window {
        float Size = 0; ///< about him, from 0 to 1
        float End = 0;  ///< -1 or 1: all to the left or right of him is open, too
        bool operator==(const Window&) const = default;
    };

private:
    void OnCreate() override;
    void OnLateUpdate() override;

    /// Sinks into the ground while it would hide the player's hero.
    struct SinkingBlock {
        LevelBlock Block;                        ///< up to the tip of its pennant, if it has one
        std::vector<Engine::SceneObject*> Bones; ///< of its walls, and of its pennant
        float Sunk = 0;                          ///< 1: altogether
    };

    std::vector<LevelBlock> _blocks;
    std::vector<Window> _windows; ///< of each block
    std::vector<SinkingBlock> _sinking;
    Engine::Model _floors, _decks, _walls, _flags, _scenery; ///< decks are what platforms have on top
    Engine::Model _sinkingWalls, _pennants;                  ///< one for all, with a bone for each block
    std::unique_ptr<Engine::Texture> _openness, _heights, _windowsShown;
};

} // namespace Quarvel
