// How a level makes way for the player's hero, so that nothing hides him: its blocks open about him or sink,
// and what hangs in the air fades.
#pragma once

#include "engine/rendering/renderer.h"
#include "presentation/world/block_dresser.h"

namespace Quarvel {

/// How the camera sees him in this frame.
struct Sight {
    bool HasCamera = false;
    bool HasHero = false; ///< never without a camera
    glm::vec3 Eye{0}, Hero{0};
    bool IsDown = false; ///< he lies on the floor, knocked down or dead
    float Time = 0;      ///< seconds in which things make way

    /// Whether so much of him is behind the block that this must open.
    bool IsHiddenBy(const LevelBlock& block) const;
    /// The same for one that sinks, which does so sooner.
    bool IsHalfHiddenBy(const LevelBlock& block) const;
};

/// A block of the level.
struct Obstacle {
    static constexpr float WholeWindow = 12; ///< the shader's widest; nothing is left of the block

    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0;                           ///< where one can stand, which may be below its roof
    float Stooped = 0;                       ///< so far sunk, its roof is no higher than that
    bool IsPlainBorder = false;              ///< all of it may go
    bool IsLandmark = false;                 ///< too large to sink, so it opens
    std::vector<Engine::SceneObject*> Bones; ///< of what moves: landmarks, and all that sinks

    float Window = 0; ///< how far it is open, in metres about him
    float Sunk = 0;   ///< 1: altogether

    bool Moves() const { return !Bones.empty(); }
    void MakeWay(const Sight& sight);

private:
    bool GoesWhole(const Sight& sight) const;
    bool IsInTheWay(const Sight& sight) const;
    void Open(float window, float time);
    void Move() const;
};

/// What hangs in the air. A landmark fades as a whole, or opens a window if it has one; of a garland goes
/// what is in the way, and behind the hero all.
struct Garland {
    Garland(Engine::MeshRenderer& renderer, bool isLandmark);

    Engine::MeshRenderer* Renderer;
    bool IsLandmark;
    LevelBlock Place; ///< what it takes up, and the air above
    float Window = 0; ///< metres about the hero, or 0
    float Left = 1;   ///< down to -1 for a garland

    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
};

/// How far something sinks, before this is eased, until its roof is where one can stand.
float StoopedFor(float roof, float top);

} // namespace Quarvel
