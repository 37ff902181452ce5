// How a level makes way for the player's hero and an enemy close before him: what stands on its floors sinks,
// and what hangs in the air fades. Floors and slopes stay; he is drawn over them.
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

    /// Of him, and not of a fight that is seen from afar.
    bool IsClose() const;

    explicit Sight(const glm::vec3& eye) : Eye(eye) {}
    /// `toEnemy` is 0 without one.
    Sight(const glm::vec3& eye, const glm::vec3& hero, const glm::vec3& toEnemy, bool isDown);
};

/// What hangs in the air, and fades.
struct Garland {
    enum Kind {
        Bunting,  ///< along an outer wall: of it goes what is in the way, and behind the hero all
        Landmark, ///< fades as a whole, as the next three do
        Arch,     ///< so slim that it frames who stands before it, and is gone for who stands below it
        Gate,     ///< an upright arch: of its legs only what is itself before him opens, with what they stand
                  ///< on, and its top fades while the eye is near
        Roof,     ///< of what stands on the floor
    };

    Garland(Engine::MeshRenderer& renderer, Kind kind);

    /// With what hangs on it, as the top of a gate; of a landmark, all with the same middle.
    std::vector<Engine::MeshRenderer*> Renderers;
    Kind Is;
    LevelBlock Place;               ///< what it takes up, and the air above
    float Left = 1;                 ///< down to -1 for bunting
    float Rest = 0;                 ///< seconds for which a landmark stays away yet
    float Room = 0;                 ///< metres about an arch: who is nearer stands below it, or fills his eye
    std::vector<glm::vec3> Surface; ///< of a gate, a place on each piece
    Engine::Renderer::MaterialList Whole, Opened; ///< of a gate
    const Garland* Bearer = nullptr;              ///< of an arch, the roof that carries it

    bool IsLandmark() const { return Is != Bunting; }
    /// As a landmark.
    bool HangsAbove(const glm::vec3& place) const;
    float Shown() const { return Bearer ? std::min(Left, Bearer->Left) : Left; }
    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
    /// Whether a piece of it may be before somebody, or so near that it would fill much of the picture.
    bool BarsSight(const Sight& sight) const;
};

/// A block of the level. A border sinks until a kerb is left.
struct Obstacle {
    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0;                           ///< where one can stand, which may be below its roof
    float Stooped = 0;                       ///< so far sunk, its roof is no higher than that
    const Garland* Roof = nullptr;           ///< of a landmark, which fades with it and doesn't sink
    bool BearsGate = false;                  ///< and stays with it
    std::vector<Engine::SceneObject*> Bones; ///< of what sinks, which may also turn or bob

    // 1: altogether
    float Sunk = 0, Faded = 0;

    bool IsBorder() const { return Block.Is == LevelBlock::Kind::Border; }
    float Lowered() const; ///< metres by which a border has sunk
    /// Where one can stand there.
    std::optional<float> FloorAt(glm::vec2 place) const;
    bool Sinks() const { return Block.Sinks() && !BearsGate; }
    void MakeWay(const Sight& sight);

private:
    bool IsInTheWay(const Sight& sight) const;
    bool CarriesHero(const Sight& sight) const;
    void Move() const;
};

/// How far something sinks, before this is eased, until its roof is where one can stand.
float StoopedFor(float roof, float top);

} // namespace Quarvel
