/*
 * Looks up what a mood's tables hold for a block, by how its name begins, or for a place on the
 * floors, and derives from the look it finds how large a block appears.
 */
#include "presentation/world/level_style.h"

namespace Quarvel {

using namespace Engine;

template<class T>
static T ByName(const std::map<std::string, T>& all, const LevelBlock& block) {
    T found{};
    // A map runs in sorted order, so "Wall" comes before "WallLow" and the last match is the
    // longest; without a match, found stays a default value.
    for (const auto& [name, value] : all) // longer names come later
        if (block.Name.starts_with(name)) found = value;
    return found;
}

Model* LevelStyle::LookOf(const LevelBlock& block) const {
    return ByName(Looks, block).Get();
}

BlockMotion LevelStyle::MotionOf(const LevelBlock& block) const {
    return ByName(Motions, block);
}

Model* LevelStyle::RugOn(const LevelBlock& block) const {
    return ByName(Rugs, block).Get();
}

const FloorArea* LevelStyle::AreaAt(const glm::vec3& place) const {
    const glm::vec2 at(place.x, place.z);
    const auto area = std::ranges::find_if(Areas, [&](const FloorArea& area) {
        return place.y > area.Above && glm::all(glm::lessThan(area.From, at)) &&
               glm::all(glm::lessThan(at, area.To));
    });
    return area == Areas.end() ? nullptr : &*area;
}

LevelBlock LevelStyle::Seen(const LevelBlock& block) const {
    LevelBlock seen = block;
    if (const Model* look = LookOf(block)) {
        if (block.IsCover()) seen.Size.y = 0; // its look may be lower than what stops heroes
        for (const Model::Bone& part : look->Bones()) {
            // The size lies evenly about the foot, so the farther side counts twice: x from -1 to
            // 2 makes a width of 4.
            const glm::vec3 reach = glm::max(-part.Bounds.Min, part.Bounds.Max);
            seen.Size = glm::max(seen.Size, reach * glm::vec3(2, 1, 2));
        }
    } else if (block.Is == LevelBlock::Kind::Pillar) {
        seen.Size.y += 1.7f; // its pennant
    }
    return seen;
}

} // namespace Quarvel
