// How a level makes way for the camera. Cover goes that hides more than half of the player's hero and is
// higher than he is, and so does what is so near to the eye that it would fill the picture, and what stands
// on his ring and is small or a base's wall. It shrinks into its foot within a few frames, and leaves a light
// shade on the floor: nothing is ever half there. The outer walls behind him sink to a kerb.
#pragma once

#include <bitset>

#include "engine/rendering/renderer.h"
#include "presentation/world/level_style.h"

namespace Quarvel {

/// Of this frame.
struct Sight {
    glm::vec3 Eye{0};
    std::optional<glm::vec3> Hero; ///< the middle of the player's; none in pictures of something else
    float Time = 0;                ///< seconds in which things make way
    std::vector<glm::vec3> Foot;   ///< places in the lower part of the picture
};

/// Of a picture's foot, rows of parts. Each is 0.75 % of the picture.
constexpr int FootColumns = 12, FootRows = 5;
using HiddenFoot = std::bitset<FootColumns * FootRows>;

/// What is seen there before the player's hero.
std::vector<glm::vec3> PlacesAtFoot(const Engine::View& view, const glm::vec3& hero);

/// Of a hero: rows of three, from his shins up.
using HiddenParts = std::bitset<21>;

/// Of the hero around that middle.
HiddenParts PartsBehind(const LevelBlock& block, const glm::vec3& eye, const std::optional<glm::vec3>& hero);

/// What something hides.
struct Hiding {
    HiddenParts Hero;
    HiddenFoot Foot;
    bool IsHigh = false;   ///< higher than the hero behind it, so that all around him is hidden, too
    bool IsAtEye = false;  ///< where it would fill the picture
    bool IsOnRing = false; ///< of the player's hero; each thing for itself
    bool IsInAim = false;  ///< before his face, so that it stops his shots

    Hiding() = default;
    Hiding(const LevelBlock& block, const Sight& sight);
    Hiding& operator|=(const Hiding& other);
    /// Whether the picture's lower edge cuts it, and it covers more parts there than these. What stops his
    /// shots may, or he would see nothing that does.
    bool FillsFoot(std::size_t most) const;
};

/// Whether it could hide any of the hero, with all that he holds.
bool IsBefore(const LevelBlock& space, const Sight& sight);

/// How far something has made way. It waits before it comes back, or it would come and go in a fight.
struct Retreat {
    float Way = 0;
    float Idle = 0;   ///< seconds for which it could have come back
    float Hidden = 0; ///< seconds for which it has been in the way

    void MakeWay(const Hiding& hiding, float time);
    void Follow(float wanted, float time, float speed);
    /// Goes, or comes back, within a few frames.
    void Shrink(bool isInTheWay, float time);
    /// 1 while it is whole.
    float SizeLeft() const { return 1 - Way * Way; }
};

/// Bunting along an outer wall. Of it goes what is at the eye, and behind the hero all.
struct Garland {
    explicit Garland(Engine::MeshRenderer& renderer);

    Engine::MeshRenderer* Renderer;
    LevelBlock Space; ///< what it takes up, with the air above
    Retreat Gone;     ///< up to 2

    void MakeWay(const Sight& sight);
};

/// What stands on cover, such as a roof, and goes together with it.
struct Landmark {
    explicit Landmark(Engine::MeshRenderer& renderer);

    Engine::MeshRenderer* Renderer;
    Engine::Shadows Own; ///< while it is there
    LevelBlock Space;    ///< what it takes up
    int Piece = -1;      ///< that of its cover
    float Foot;          ///< where that stands
    float Height;        ///< of the object, while it is whole
    glm::vec3 Scale;     ///< of that, too
    Retreat Clear;

    void MakeWay(const Hiding& hiding, float time);
};

/// What heroes push about or put up, such as a barrel: cover that is no block of the level.
struct LooseCover {
    Engine::Ref<Engine::MeshRenderer> Renderer;
    Retreat Clear;

    LevelBlock Space() const; ///< what it takes up
    void MakeWay(const Sight& sight);
};

/// A block of the level.
struct Obstacle {
    LevelBlock Block; ///< as large as it looks
    BlockMotion Motion;
    int Number = 0;
    float Top = 0; ///< where one can stand, which may be below its roof
    int Piece = 0; ///< all cover of one number is one thing to a player, and becomes clear as one
    bool HasLandmark = false;
    float Foot = Block.Foot.y;           ///< where its piece stands
    Engine::SceneObject* Bone = nullptr; ///< of cover, which may move

    Retreat Sunk;  ///< in metres, of a border
    Retreat Clear; ///< of cover, from whole to gone

    /// Where one can stand there.
    std::optional<float> FloorAt(glm::vec2 place) const;
    /// The hero, who may stand at what its look reaches out over, such as an awning: nobody is within it.
    glm::vec3 Beside(glm::vec3 hero) const;
    /// Whether it is so low that the camera rises.
    bool IsLookedOver(const glm::vec3& hero) const;
    Hiding Hides(const Sight& sight) const;
    /// By what all of its piece hides.
    void MakeWay(const Hiding& hiding, const Sight& sight);
    /// Of the eight metres that anything can sink; with all of them it is gone.
    float ShareSunk() const { return Clear.Way == 1 ? 1 : Sunk.Way / 8; }

private:
    bool Carries(const glm::vec3& hero) const;
    void Move() const;
};

} // namespace Quarvel
