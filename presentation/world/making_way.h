// How a level makes way for the player's hero and an enemy close before him: what stands on its floors sinks,
// and bunting and landmarks fade. Floors and slopes stay; he is drawn over them.
#pragma once

#include "engine/rendering/renderer.h"
#include "presentation/world/level_style.h"

namespace Quarvel {

/// What the camera must see in this frame: the player's hero, and an enemy close before him.
struct Sight {
    glm::vec3 Eye{0};
    std::vector<glm::vec3> Heroes; ///< their middles, his first; nobody in pictures of something else
    std::vector<glm::vec3> Parts;  ///< of them: where one is hidden, blocks sink
    bool IsDown = false;           ///< he lies on the floor, knocked down or dead
    float Time = 0;                ///< seconds in which things make way

    explicit Sight(const glm::vec3& eye) : Eye(eye) {}
    /// `toEnemy` is 0 without one.
    Sight(const glm::vec3& eye, const glm::vec3& hero, const glm::vec3& toEnemy, bool isDown);
};

/// What is high enough to fill the picture from close by, and fades.
struct Garland {
    enum Kind {
        Bunting,  ///< along an outer wall: of it goes what is in the way, and behind the hero all
        Landmark, ///< fades as a whole; he is drawn over it
    };

    Garland(Engine::MeshRenderer& renderer, Kind kind);

    std::vector<Engine::MeshRenderer*> Renderers; ///< with the glow of a lantern
    Kind Is;
    LevelBlock Space; ///< what it takes up; of bunting also the air above
    float Left = 1;   ///< down to -1 for bunting

    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
};

/// A block of the level. A border sinks until a kerb is left.
struct Obstacle {
    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0;                           ///< where one can stand, which may be below its roof
    float Stooped = 0;                       ///< so far sunk, its roof is no higher than that
    bool BearsLandmark = false;              ///< and stays below it
    std::vector<Engine::SceneObject*> Bones; ///< of what sinks, which may also turn or bob

    float Sunk = 0; ///< 1: altogether

    bool IsBorder() const { return Block.Is == LevelBlock::Kind::Border; }
    float Lowered() const; ///< metres by which a border has sunk
    /// Where one can stand there.
    std::optional<float> FloorAt(glm::vec2 place) const;
    bool Sinks() const { return Block.Sinks() && !BearsLandmark; }
    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
    bool CarriesHero(const Sight& sight) const;
    void Move() const;
};

/// How far something sinks, before this is eased, until its roof is where one can stand.
float StoopedFor(float roof, float top);

} // namespace Quarvel
