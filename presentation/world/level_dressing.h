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

private:
    void OnCreate() override;
    void OnLateUpdate() override;
    bool HidesHero() const;

    std::vector<LevelBlock> _blocks;
    std::vector<Engine::MeshRenderer*> _opening; ///< what can hide a hero
    float _window = 0;                           ///< how far these are open about him, in metres
    Engine::Model _floors, _decks, _walls, _flags, _scenery; ///< decks are what platforms have on top
    std::unique_ptr<Engine::Texture> _openness;
};

} // namespace Quarvel
