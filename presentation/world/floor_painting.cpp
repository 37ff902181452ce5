#include "presentation/world/floor_painting.h"

#include <future>
#include <optional>

#include <glm/gtx/rotate_vector.hpp>

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

namespace {

constexpr float NookReach = 1.3f;
constexpr float OnBank = 0.2f;             // how open water is where it ends
constexpr int LooksPerMetre = 4;           // at the blocks, which is dear
constexpr int MinTexelsPerLook = 4;        // more if the picture of the ground has them
constexpr float Unpainted = 255.f / 128;   // makes one of the grey of the ground's picture
const glm::vec3 Nook(0.66f, 0.57f, 0.72f); // as the shaders have it

/// In [0, 1), and always the same there.
float Chance(glm::ivec2 place, unsigned salt) {
    unsigned mixed = unsigned(place.x) * 0x8DA6B343u + unsigned(place.y) * 0xD8163841u + salt * 0xCB1AB31Fu;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    return float((mixed ^ mixed >> 15) & 0xFFFFFF) / float(0x1000000);
}

/// What water leaves of it.
LevelBlock AboveWater(LevelBlock block, float surface) {
    if (block.Is != Ramp) return block;
    const float wet = glm::clamp((surface - block.Foot.y) / block.Size.y, 0.f, 1.f) * block.Size.x;
    block.Foot = block.ToWorld({wet / 2, 0, 0});
    block.Size.x -= wet;
    return block;
}

/// On the floor there, or on the water, if it is that.
float OpennessAt(const std::vector<LevelBlock>& blocks, glm::vec2 place, std::optional<float> water) {
    std::optional<float> floor = water;
    float nearest = NookReach;
    for (const LevelBlock& block : blocks) {
        // Cover may make way, and its shade with it. Foam is along banks, stairs' too.
        if (block.IsFloor() || block.IsCover() || (!water && block.Is == Ramp)) continue;
        const float distance = block.DistanceTo(place);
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

glm::vec3 LamplightAt(const std::vector<FloorLamp>& lamps, glm::vec2 place) {
    glm::vec3 light(0);
    for (const FloorLamp& lamp : lamps) {
        const glm::vec2 way = glm::abs(glm::rotate(place - lamp.Place, glm::radians(lamp.Turn)));
        const float away = glm::length(glm::max(way - lamp.Size / 2.f, 0.f));
        light += lamp.Light * glm::smoothstep(0.f, 0.8f, 1 - away / lamp.Reach);
    }
    return light;
}

/// How much lighter or darker than others a tile is, from -1 to 1.
float ToneAt(const LevelBlock& block, const TileRelief& tiles, glm::vec2 place) {
    const glm::vec2 area = TiledSize(block), count = glm::max(glm::round(area / tiles.Side), 1.f),
                    at = (block.ToLocal(place) / area + 0.5f) * count;
    const glm::ivec2 tile(glm::floor(tiles.IsDiagonal ? glm::vec2(at.x + at.y, at.x - at.y) : at));
    return 2 * Chance(tile, 3) - 1;
}

/// Stages are bright on top and darken towards their foot, from where their shade runs out on the ground, or
/// one would take them for pits.
glm::vec3 StageShade(const LevelBlock& stage, glm::vec2 place) {
    constexpr float reach = 1.8f;
    const glm::vec3 atFoot(0.8f, 0.72f, 0.84f);
    const std::optional<float> floor = stage.FloorAt(place);
    const float away = 1 - std::min(stage.DistanceTo(place) / reach, 1.f),
                share = floor ? (stage.Top() - *floor) / stage.Size.y : away * away;
    return glm::mix(glm::vec3(1), atFoot, share);
}

/// Plain grey if there is no such file.
Picture PictureOf(const std::string& file) {
    return file.empty() ? Picture({1, 1}, Color::Hex(0x808080)) : Picture::LoadPng(Assets::Root() / file);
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

/// Water has the colours of its banks where it ends, or these would have a bright line along their edges.
Picture WithBanks(const Picture& picture, const auto& isWater) {
    Picture banked = picture;
    PaintRows(picture.Size, [&](glm::ivec2 texel, int i) {
        if (!isWater(texel)) return;
        for (int side = 0; side < 9; side++) {
            const glm::ivec2 beside =
                glm::clamp(texel + glm::ivec2(side % 3, side / 3) - 1, {}, picture.Size - 1);
            if (isWater(beside)) continue;
            const Color bank = picture.At(beside.x, beside.y);
            banked.Pixels[i] = Color(bank.R, bank.G, bank.B, picture.At(texel.x, texel.y).A).Packed();
            return;
        }
    });
    return banked;
}

} // namespace

Picture PaintLamplight(const LevelStyle& style, glm::vec2 corner, glm::vec2 size) {
    constexpr float texelsPerMetre = 2;
    Picture picture(style.LightsWalls ? glm::ivec2(size * texelsPerMetre) : glm::ivec2(1),
                    Color::Hex(0x808080));
    if (style.LightsWalls)
        PaintRows(picture.Size, [&](glm::ivec2 texel, int i) {
            const glm::vec2 place = corner + (glm::vec2(texel) + 0.5f) / texelsPerMetre;
            picture.Pixels[i] =
                Color(glm::vec4((1.f + LamplightAt(style.Lamplight, place)) / Unpainted, 1)).Packed();
        });
    return picture;
}

Picture PaintFloors(const std::vector<LevelBlock>& blocks, const LevelStyle& style, glm::vec2 corner,
                    glm::vec2 size, float waterHeight) {
    const Picture ground = PictureOf(style.GroundPicture);
    std::optional<Picture> ofDecks; // which may be the same
    if (style.DeckPicture != style.GroundPicture) ofDecks = PictureOf(style.DeckPicture);
    const Picture& decks = ofDecks ? *ofDecks : ground;
    const glm::ivec2 looks = size * float(LooksPerMetre);
    const int texelsPerLook = std::max(MinTexelsPerLook, std::max(ground.Size.x, decks.Size.x) / looks.x);
    const glm::ivec2 texels = looks * texelsPerLook;
    std::vector<glm::vec4> soft(looks.x * looks.y); // the lamplight of places, and how open they are
    std::vector<const LevelBlock*> floors(soft.size());
    auto isWater = [&](int i) {
        return floors[i] && floors[i]->Is == Ground && style.GroundTiles.Tones == 0;
    };
    std::vector<LevelBlock> banks;
    for (const LevelBlock& block : blocks)
        banks.push_back(AboveWater(block, waterHeight));
    PaintRows(looks, [&](glm::ivec2 look, int i) {
        const glm::vec2 place = corner + (glm::vec2(look) + 0.5f) / float(LooksPerMetre);
        floors[i] = HighestTiles(blocks, place);
        soft[i] = {LamplightAt(style.Lamplight, place),
                   isWater(i) ? OpennessAt(banks, place, waterHeight) : OpennessAt(blocks, place, {})};
    });
    std::vector<const LevelBlock*> stages;
    for (const LevelBlock& block : blocks)
        if (block.Is == Stage) stages.push_back(&block);
    Picture picture(texels, Color::White);
    PaintRows(texels, [&](glm::ivec2 texel, int i) {
        const glm::vec2 looked = (glm::vec2(texel) + 0.5f) / float(texelsPerLook) - 0.5f;
        const glm::ivec2 from = glm::clamp(glm::ivec2(looked), glm::ivec2(0), looks - 2);
        const glm::vec2 share = glm::clamp(looked - glm::vec2(from), 0.f, 1.f);
        const int at = texel.y / texelsPerLook * looks.x + texel.x / texelsPerLook;
        // Open floors beside water are its banks, or foam would end before it reaches them.
        auto near = [&](int x, int y) {
            const int i = (from.y + y) * looks.x + from.x + x;
            return isWater(at) && !isWater(i) ? glm::vec4(glm::vec3(soft[i]), OnBank) : soft[i];
        };
        const glm::vec4 here = glm::mix(glm::mix(near(0, 0), near(1, 0), share.x),
                                        glm::mix(near(0, 1), near(1, 1), share.x), share.y);
        // Only what is bright is seen in water, and what floats there has its own.
        const glm::vec3 light = glm::max(glm::vec3(here), isWater(at) ? 0.f : -1.f);
        glm::vec3 paint = glm::mix(Nook, glm::vec3(1), here.w) * (1.f + light);
        // Floors are as banks are, or the last line of the water beside them would be dotted.
        float alpha = waterHeight == 0 || isWater(at) ? here.w : OnBank;
        if (const LevelBlock* floor = floors[at]) {
            const TileRelief& tiles = floor->Is == Ground ? style.GroundTiles : style.DeckTiles;
            const glm::vec2 place = corner + (looked + 0.5f) / float(LooksPerMetre);
            if (tiles.Tones > 0) alpha = 0.8f + 2 * tiles.Tones * ToneAt(*floor, tiles, place);
            const Picture& painted = floor->Is == Ground ? ground : decks;
            const glm::ivec2 there = texel * painted.Size / texels;
            const Color color = painted.At(there.x, there.y);
            paint *= Unpainted * color.Rgb();
            alpha *= color.A;
            for (const LevelBlock* stage : stages)
                if (floor == stage || floor->Is == Ground) paint *= StageShade(*stage, place);
        }
        picture.Pixels[i] = Color(glm::vec4(paint / BrightestPaint, alpha)).Packed();
    });
    if (waterHeight == 0) return picture;
    return WithBanks(picture, [&](glm::ivec2 texel) {
        const glm::ivec2 look = texel / texelsPerLook;
        return isWater(look.y * looks.x + look.x);
    });
}

} // namespace Quarvel
