// What a level is built of, read from the shapes that stop heroes and shots.
#pragma once

#include <ranges>

#include "engine/rendering/bounds.h"
#include "engine/scenes/scene_object.h"

namespace Quarvel {

/// In degrees. Its sine and cosine are asked for far more often than it is set.
struct Heading {
    Heading(float degrees = 0);
    operator float() const { return Degrees; }

    float Degrees, Sine, Cosine;
};

/// An upright box, or a slope or something round within one.
struct LevelBlock {
    static constexpr float BorderHeight = 1.05f; ///< as far as it is shown
    static constexpr float BorderTop = 1.17f;    ///< with its cap

    enum class Kind {
        Ground,
        Border,   ///< far higher than anybody jumps; only its foot is shown
        Platform, ///< wide enough to fight on
        Wall,
        Pillar,
        Ramp,  ///< rises towards its +x
        Stage, ///< slopes up from all sides
    };

    Kind Is = Kind::Wall;
    glm::vec3 Foot{0}; ///< the middle of its underside
    glm::vec3 Size{1}; ///< walls and borders are longest in x
    Heading Yaw;
    glm::vec2 TopSize{1}; ///< in x and z
    bool IsRound = false; ///< seen from above
    std::string Name;     ///< of its object

    float Top() const { return Foot.y + Size.y; }
    /// Everybody is above it, so that it hides nobody and is in nobody's way.
    bool IsFloor() const { return Is == Kind::Ground || Is == Kind::Stage; }
    /// What stands on the floor becomes clear where it hides the player's hero.
    bool IsCover() const { return Is == Kind::Pillar || Is == Kind::Wall; }
    /// What stands in the way has no floor on it.
    bool IsWalkedOn() const { return Is != Kind::Border && !IsCover(); }
    Engine::Bounds Space() const;
    glm::vec3 ToWorld(const glm::vec3& local) const;
    /// In x and z from its middle, along its own axes.
    glm::vec2 ToLocal(glm::vec2 place) const;
    /// Seen from above; 0 inside.
    float DistanceTo(glm::vec2 place) const;
    /// Whether they stand side by side without a gap. Round ones count as boxes.
    bool Touches(const LevelBlock& other) const;
    /// The nearest place that is so far from it, seen from above.
    glm::vec2 Avoid(glm::vec2 place, float distance) const;
    /// Of its upper side; nothing beside it, and for what isn't walked on.
    std::optional<float> FloorAt(glm::vec2 place) const;
    /// Of its upper side where it is nearest to the place.
    float TopBeside(glm::vec2 place) const;
    /// The share of the way, seen from above, after which it is reached.
    std::optional<float> Entry(glm::vec2 from, glm::vec2 to) const;
    /// Whether any of the way is so near to it, seen from above.
    bool IsBeside(glm::vec2 from, glm::vec2 to, float distance) const;
    /// Whether it comes between the two.
    bool Hides(const glm::vec3& eye, const glm::vec3& place) const { return Hides(eye, place, Size.y); }
    /// The same if it were so high.
    bool Hides(const glm::vec3& eye, const glm::vec3& place, float height) const;
};

/// The solid shapes below the level that never move. Objects of the match have looks of their own and are
/// left out.
std::vector<LevelBlock> FindLevelBlocks(const Engine::SceneObject& level);

/// Of the highest floor there.
template<std::ranges::range Blocks>
std::optional<float> FloorAt(const Blocks& blocks, glm::vec2 place) {
    std::optional<float> highest;
    for (const auto& block : blocks)
        highest = std::max(highest, block.FloorAt(place));
    return highest;
}

} // namespace Quarvel
