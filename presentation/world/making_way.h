// How a level makes way for the player's hero and an enemy close before him, so that nothing hides them: its
// blocks open about them or sink, and what hangs in the air fades.
#pragma once

#include "engine/rendering/renderer.h"
#include "presentation/world/block_dresser.h"

namespace Quarvel {

/// How the camera sees him in this frame.
struct Sight {
    bool HasCamera = false;
    bool HasHero = false; ///< never without a camera
    glm::vec3 Eye{0}, Hero{0};
    glm::vec3 Enemy{0};  ///< close before the hero, whom the camera looks over; otherwise the hero's place
    bool IsDown = false; ///< he lies on the floor, knocked down or dead
    float Time = 0;      ///< seconds in which things make way

    /// Whether so much of them is behind the block that this must open.
    bool IsHiddenBy(const LevelBlock& block) const;
    /// The same for one that sinks, which does so sooner.
    bool IsHalfHiddenBy(const LevelBlock& block) const;
};

/// What hangs in the air. A landmark fades as a whole; of a garland goes what is in the way, and behind the
/// hero all.
struct Garland {
    Garland(Engine::MeshRenderer& renderer, bool isLandmark);

    std::vector<Engine::MeshRenderer*>
        Renderers; ///< with what hangs on it; of a landmark, all with the same middle
    bool IsLandmark;
    bool Opens;          ///< a slim landmark, about the hero and only from near by: it hides little
    bool IsRoof = false; ///< of what stands on the floor
    LevelBlock Place;    ///< what it takes up, and the air above
    float Left = 1;      ///< down to -1 for a garland
    float Rest = 0;      ///< seconds for which a landmark stays away yet

    /// As a landmark.
    bool HangsAbove(const glm::vec3& place) const;
    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
    bool IsOpenAbout(const Sight& sight) const;
};

/// A block of the level. A border sinks until a kerb is left.
struct Obstacle {
    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0;                           ///< where one can stand, which may be below its roof
    float Stooped = 0;                       ///< so far sunk, its roof is no higher than that
    const Garland* Roof = nullptr;           ///< of a landmark, which fades with it and doesn't sink
    std::vector<Engine::SceneObject*> Bones; ///< of what moves: landmarks, and all that sinks

    float Window = 0; ///< how far it is open, in metres about him
    float Sunk = 0;   ///< 1: altogether
    float Faded = 0;  ///< 1: altogether

    bool Moves() const { return !Bones.empty(); }
    bool IsBorder() const { return Block.Is == LevelBlock::Kind::Border; }
    float Lowered() const; ///< metres by which a border has sunk
    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
    void Open(bool isOpen, float time);
    void Move() const;
};

/// How far something sinks, before this is eased, until its roof is where one can stand.
float StoopedFor(float roof, float top);

} // namespace Quarvel
