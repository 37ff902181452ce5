// How a level makes way for the camera. Whatever hides the player's hero stays, as he is seen through it;
// only what is so near to the eye that it would fill the picture sinks into the ground.
#pragma once

#include "engine/rendering/renderer.h"
#include "presentation/world/level_style.h"

namespace Quarvel {

/// Of this frame.
struct Sight {
    glm::vec3 Eye{0};
    std::optional<glm::vec3> Hero; ///< the middle of the player's; none in pictures of something else
    float Time = 0;                ///< seconds in which things make way
};

/// How far something has made way. It waits before it comes back, or it would bob up and down in a fight.
struct Retreat {
    float Way = 0;
    float Idle = 0; ///< seconds for which it could have come back

    void Follow(float wanted, float time, float speed);
};

/// What is high enough to fill the picture from close by.
struct Garland {
    enum Kind {
        Bunting,  ///< along an outer wall: of it goes what is at the eye, and behind the hero all
        Landmark, ///< sinks where it hides him
    };

    Garland(Engine::MeshRenderer& renderer, Kind kind);

    Engine::MeshRenderer* Renderer;
    Kind Is;
    LevelBlock Space; ///< what it takes up; of bunting also the air above
    glm::vec3 Place;  ///< where it stands
    Retreat Gone;     ///< up to 2 for bunting, and metres for a landmark

    void MakeWay(const Sight& sight);
};

/// A block of the level.
struct Obstacle {
    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0;                           ///< where one can stand, which may be below its roof
    bool HasRoof = false;                    ///< which goes down to there when somebody does
    bool BearsLandmark = false;              ///< and stays below it
    std::vector<Engine::SceneObject*> Bones; ///< of what sinks, which may also turn or bob

    Retreat Sunk; ///< in metres

    bool IsBorder() const { return Block.Is == LevelBlock::Kind::Border; }
    /// Where one can stand there.
    std::optional<float> FloorAt(glm::vec2 place) const;
    bool Sinks() const { return Block.Sinks() && !BearsLandmark; }
    void MakeWay(const Sight& sight);

private:
    bool CarriesHero(const Sight& sight) const;
    void Move() const;
};

} // namespace Quarvel
