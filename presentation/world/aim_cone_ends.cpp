/*
 * Casts rays over the aim cone that the shader's globals describe, and measures how far each gets.
 * Obstacles are first sorted into walls and ramps, since a ramp that a ray meets first lets it
 * pass the platforms behind.
 */
#include "presentation/world/aim_cone_ends.h"

#include "engine/rendering/stage.h"

namespace Quarvel {

using enum LevelBlock::Kind;

namespace {
constexpr float HighestStep = 0.4f;
}

std::vector<float> AimConeEnds(const std::vector<Obstacle>& obstacles, int rays) {
    const Engine::ShaderValues& globals = Engine::MainStage().Globals;
    const glm::vec4 size = globals.GetVector("AimConeSize"), middle = globals.GetVector("AimConePosition");
    // Without a reach there is no cone, and the division below would fail.
    if (globals.GetFloat("AimConeEnabled") == 0 || size.y <= 0) return {};
    // Degrees to either side of the middle: a size of 4 by 10 opens 6 each way, and 180 is a full
    // circle.
    const float reach = size.y, opening = std::min(15 * size.x / reach, 180.f),
                yaw = globals.GetFloat("AimConeRotation") + 180, muzzle = middle.y + 0.2f;
    auto ahead = [&](float turn) {
        return glm::vec2(std::sin(glm::radians(yaw + turn)), std::cos(glm::radians(yaw + turn)));
    };
    // The position is the cone's middle, so its tip lies half the reach behind.
    const glm::vec2 tip = glm::vec2(middle.x, middle.z) - reach / 2 * ahead(0);
    std::vector<const LevelBlock*> walls, ramps;
    for (const Obstacle& obstacle : obstacles) {
        const LevelBlock& block = obstacle.Block;
        if (block.IsFloor() || block.DistanceTo(tip) > reach) continue;
        // Ramps are kept whatever their height; others only if the muzzle's height lies between
        // their foot and top.
        if (block.Is == Ramp)
            ramps.push_back(&block);
        else if (block.Foot.y < muzzle && obstacle.Top > muzzle)
            walls.push_back(&block);
    }
    std::vector<float> ends;
    for (int i = 0; i < rays; i++) {
        // Each ray runs through the middle of its slice: four rays turn by -0.75, -0.25, 0.25 and
        // 0.75 of the opening.
        const glm::vec2 end = tip + reach * ahead(opening * (2 * (float(i) + 0.5f) / float(rays) - 1));
        auto entry = [&](const LevelBlock* block) { return block->Entry(tip, end).value_or(1); };
        float left = 1, up = 1;
        for (const LevelBlock* ramp : ramps) // but from its side it leads nowhere
            if (const float share = entry(ramp);
                ramp->TopBeside(glm::mix(tip, end, share)) < middle.y - 1 + HighestStep)
                up = std::min(up, share);
        for (const LevelBlock* wall : walls) // but a platform may be where a ramp leads to
            if (const float share = entry(wall); wall->Is != Platform || share < up)
                left = std::min(left, share);
        ends.push_back(left);
    }
    return ends;
}

} // namespace Quarvel
