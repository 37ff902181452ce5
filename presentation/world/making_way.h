// How a level makes way for the player's hero and an enemy close before him: of what stands on its floors a
// low foot is left, landmarks shrink into theirs, and bunting goes. Floors and slopes stay; he is drawn over
// them.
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

/// How far something has made way. It waits before it comes back, or it would flicker while he fights.
struct Retreat {
    float Share = 0;
    float Idle = 0; ///< seconds for which it could have come back

    void Follow(float wanted, float time, float duration);
};

/// What is high enough to fill the picture from close by.
struct Garland {
    enum Kind {
        Bunting,  ///< along an outer wall: of it goes what is in the way, and behind the hero all
        Landmark, ///< shrinks to where it stands; he is drawn over it
    };

    Garland(Engine::MeshRenderer& renderer, Kind kind);

    Engine::MeshRenderer* Renderer;
    Kind Is;
    LevelBlock Space; ///< what it takes up; of bunting also the air above
    glm::vec3 Scale;  ///< when it is whole
    Retreat Gone;     ///< up to 2 for bunting

    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
};

/// A block of the level. What makes way is as low as a kerb then, which shows what one would run into.
struct Obstacle {
    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0;                           ///< where one can stand, which may be below its roof
    float Stooped = 0;                       ///< so far gone, its roof is no higher than that
    bool BearsLandmark = false;              ///< and stays below it
    std::vector<Engine::SceneObject*> Bones; ///< of what sinks, which may also turn or bob

    Retreat Gone;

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

/// How far something has to go until its roof is where one can stand.
float StoopedFor(float roof, float top);

} // namespace Quarvel
