#include "presentation/world/floor_painting.h"

#include <future>

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

namespace {

constexpr float NookReach = 1.3f;
constexpr int LooksPerMetre = 4; // at the blocks, which is dear
constexpr int TexelsPerLook = 4;

/// In [0, 1), and always the same there.
float Chance(glm::ivec2 place, unsigned salt) {
    unsigned mixed = unsigned(place.x) * 0x8DA6B343u + unsigned(place.y) * 0xD8163841u + salt * 0xCB1AB31Fu;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    return float((mixed ^ mixed >> 15) & 0xFFFFFF) / float(0x1000000);
}

/// Soft spots a metre wide, from -1 to 1.
float Spots(glm::vec2 at, unsigned salt) {
    const glm::vec2 cell = glm::floor(at), within = at - cell, share = within * within * (3.f - 2.f * within);
    const glm::ivec2 corner(cell);
    const float near = glm::mix(Chance(corner, salt), Chance(corner + glm::ivec2(1, 0), salt), share.x),
                far = glm::mix(Chance(corner + glm::ivec2(0, 1), salt), Chance(corner + 1, salt), share.x);
    return 2 * glm::mix(near, far, share.y) - 1;
}

float OpennessAt(const std::vector<LevelBlock>& blocks, glm::vec2 place) {
    std::optional<float> floor;
    float nearest = NookReach;
    for (const LevelBlock& block : blocks) {
        if (block.Is == Ground || block.Is == Stage || block.Is == Ramp) continue;
        // Where a block has sunk, an even shade tells that it stands there.
        const float distance = std::max(block.DistanceTo(place), Sinks(block) ? 0.3f : 0);
        if (distance >= nearest) continue;
        if (!floor) floor = FloorAt(blocks, place).value_or(0);
        if (block.Top() > *floor + 0.4f && block.Foot.y < *floor + 0.5f) nearest = distance;
    }
    const float closeness = 1 - nearest / NookReach;
    return 1 - 0.5f * closeness * closeness - 0.3f * std::pow(closeness, 8.f);
}

/// Ramps have paint of their own.
const LevelBlock* HighestTiles(const std::vector<LevelBlock>& blocks, glm::vec2 place) {
    const LevelBlock* found = nullptr;
    for (const LevelBlock& block : blocks)
        if (block.Is != Ramp && block.FloorAt(place) && (!found || block.Top() > found->Top()))
            found = &block;
    return found;
}

/// How much paler people have walked it; below 0, darker.
float WearAt(glm::vec2 place) {
    return Spots(place * 0.23f, 6) + 0.5f * Spots(place * 0.9f, 7);
}

float LamplightAt(const std::vector<glm::vec3>& lamps, glm::vec2 place) {
    float light = 0;
    for (const glm::vec3& lamp : lamps)
        light += glm::smoothstep(0.f, 0.8f, 1 - glm::distance(place, glm::vec2(lamp)) / lamp.z);
    return light;
}

const TileRelief& TilesOf(const LevelBlock& block, const LevelStyle& style) {
    return block.Is == Ground ? style.GroundTiles : style.DeckTiles;
}

/// How stones, boards or cloth differ from their colour, and where brushes have left strokes.
glm::vec4 PaintAt(const LevelBlock& block, const LevelStyle& style, glm::vec2 place, float worn) {
    const TileRelief& tiles = TilesOf(block, style);
    const glm::vec2 local = block.ToLocal(place), area = TiledSize(block),
                    count = glm::max(glm::round(area / tiles.Side), 1.f),
                    tile = (local / area + 0.5f) * count * tiles.Parts;
    const glm::vec2 onStones = tiles.IsDiagonal ? glm::vec2(tile.x + tile.y, tile.x - tile.y) : tile;
    glm::vec2 stone = glm::floor(onStones);
    const glm::vec2 within = onStones - stone, fromEdge = 0.5f - glm::abs(within - 0.5f);
    // Seams go on below what is painted on the tiles, so these only hint at them; pieces have no others.
    float edge = glm::min(fromEdge.x, fromEdge.y), cut = 1;
    const float split = Chance(glm::ivec2(stone), 1) / glm::max(tiles.Split, 1e-3f);
    for (int axis : {0, 1}) { // along one of them, or both
        if (split >= 1 || std::abs(split - (axis ? 0.85f : 0.15f)) < 0.15f) continue;
        const float beyond = within[axis] - (Chance(glm::ivec2(stone), 2 + axis) < 0.5f ? 0.5f : 0.36f);
        cut = std::min(cut, std::abs(beyond));
        if (beyond > 0) stone[axis] += 0.5f;
    }
    const glm::ivec2 piece(2.f * stone);
    const float uneven = Spots(place * 2.7f, 5),
                grain = Spots(local / tiles.Grain + 31.f * Chance(piece, 8), 9);
    float light = 1 + tiles.Tones * (2 * Chance(piece, 3) - 1) +
                  tiles.Wear * glm::clamp(1.6f * worn + 0.3f * uneven, -1.f, 1.f);
    auto joint = [&](float distance) { // a hand wide, and frayed
        return tiles.Depth *
               glm::clamp(1.5f - distance * tiles.Side / tiles.Parts / (0.05f + 0.02f * uneven), 0.f, 1.f);
    };
    light *= 1 - std::max(0.6f * joint(edge), 1.5f * joint(cut));
    const float warmth = 0.5f * tiles.Tones * (2 * Chance(piece, 4) - 1) + 0.25f * tiles.Wear * worn;
    return {light * glm::vec3(1 + warmth, 1, 1 - warmth), 0.7f + 0.5f * grain};
}

/// Calls `paint` with each place and its number, on some cores at once.
void PaintRows(glm::ivec2 size, const auto& paint) {
    constexpr int painters = 4;
    std::vector<std::future<void>> parts;
    for (int part = 0; part < painters; part++)
        parts.push_back(std::async(std::launch::async, [=, &paint] {
            for (int y = part; y < size.y; y += painters)
                for (int x = 0; x < size.x; x++)
                    paint(glm::ivec2(x, y), y * size.x + x);
        }));
    for (std::future<void>& part : parts)
        part.get();
}

} // namespace

Picture PaintFloors(const std::vector<LevelBlock>& blocks, const LevelStyle& style, glm::vec2 corner,
                    glm::vec2 size) {
    const glm::ivec2 looks = size * float(LooksPerMetre), texels = looks * TexelsPerLook;
    std::vector<glm::vec3> soft(looks.x * looks.y); // how open, worn and lit places are
    std::vector<const LevelBlock*> floors(soft.size());
    PaintRows(looks, [&](glm::ivec2 look, int i) {
        const glm::vec2 place = corner + (glm::vec2(look) + 0.5f) / float(LooksPerMetre);
        soft[i] = {OpennessAt(blocks, place), WearAt(place), LamplightAt(style.Lamplight, place)};
        floors[i] = HighestTiles(blocks, place);
    });
    Picture picture(texels, Color::White);
    PaintRows(texels, [&](glm::ivec2 texel, int i) {
        const glm::vec2 looked = (glm::vec2(texel) + 0.5f) / float(TexelsPerLook) - 0.5f;
        const glm::ivec2 from = glm::clamp(glm::ivec2(looked), glm::ivec2(0), looks - 2);
        const glm::vec2 share = glm::clamp(looked - glm::vec2(from), 0.f, 1.f);
        const glm::vec3* near = &soft[from.y * looks.x + from.x];
        const glm::vec3 here = glm::mix(glm::mix(near[0], near[1], share.x),
                                        glm::mix(near[looks.x], near[looks.x + 1], share.x), share.y);
        const LevelBlock* floor = floors[texel.y / TexelsPerLook * looks.x + texel.x / TexelsPerLook];
        glm::vec3 paint =
            glm::mix(glm::vec3(0.52f, 0.5f, 0.72f), glm::vec3(1), here.x); // as Nook() of the shaders
        paint *= 1.f + here.z * glm::vec3(0.24f, 0.1f, -0.14f);
        float alpha = here.x;
        if (floor) {
            const glm::vec2 place = corner + (looked + 0.5f) / float(LooksPerMetre);
            const glm::vec4 own = PaintAt(*floor, style, place, here.y);
            paint *= glm::vec3(own);
            if (TilesOf(*floor, style).Strokes > 0) alpha = own.a;
        }
        picture.Pixels[i] = Color(glm::vec4(paint / BrightestPaint, alpha)).Packed();
    });
    return picture;
}

} // namespace Quarvel
