#include "presentation/world/block_dresser.h"

#include "engine/random/random.h"
#include "presentation/world/platform_edges.h"
#include "presentation/world/slopes.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

namespace {

constexpr float PanelLength = 2.4f;    // of its model
constexpr float BuntingLength = 6.83f; // of its model
constexpr float PostHeight = 4.1f;
constexpr float StoneWidth = 1.3f; // below the cap of its model
constexpr float CapHeight = 0.32f;
constexpr float YardDepth = 8; // at both ends of the ground
constexpr float BorderDepth = 1;
constexpr float Gap = 0.1f; // between blocks that touch, at most

class BlockDresser : BlockShapes {
public:
    using BlockShapes::BlockShapes;

    void Dress() {
        if (Model* look = _style.LookOf(_block)) {
            AddModel(_walls, *look, {});
            return;
        }
        switch (_block.Is) {
        case Ground:
            return DressGround();
        case Border:
            return DressBorder();
        case Ramp:
        case Stage:
            return DressSlope(*this);
        case Platform:
            DressWall();
            if (_style.Colors.contains("edge") && !_block.IsRound && !IsAskew()) DressEdges(*this);
            // First, so that no tile is worked out below it.
            if (Model* rug = _style.RugOn(_block))
                AddModel(_models.Decks, *rug, {0, _size.y + 0.03f, 0}).On = "deck";
            return AddTiles(_models.Decks, TiledSize(_block), "deck", "deckDark");
        case Wall:
            return DressWall();
        case Pillar:
            DressWall();
            AddPart(_walls, "Lamps", {0, 0.62f * _size.y, 0}).Scale = _size.x;
            AddPart(_flags, "Pennant", {0, _size.y, 0});
        }
    }

private:
    /// The highest floor there.
    std::optional<float> FloorAt(const glm::vec3& place) const {
        const glm::vec3 world = _block.ToWorld(place);
        return Quarvel::FloorAt(_blocks, {world.x, world.z});
    }

    void DressGround() {
        Random::Xorshift chance(7);
        Chequer(_block.TopSize, _style.GroundTiles.Side, [&](glm::vec3 place, glm::vec2 size, bool isDark) {
            const bool isYard = std::abs(place.x) > _size.x / 2 - YardDepth;
            const char* yard = isDark ? "line" : place.x < 0 ? "westYard" : "eastYard";
            const FloorArea* area = _style.AreaAt(_block.ToWorld(place));
            const char* color = area ? area->Color.c_str() : isYard ? yard : isDark ? "lawnDark" : "lawn";
            AddGroundTile(place, size, color); // also below platforms, through which one may see
            if (!isYard && chance.NextFloat() < 0.12f && FloorAt(place) == _block.Top())
                AddPart(_models.Floors, "Flowers", place).Rotation.y = chance.NextFloat(0, 360);
        });
    }

    /// At the rim it goes on below the border, which may sink. Seams of longer tiles would bend.
    void AddGroundTile(const glm::vec3& place, glm::vec2 size, const char* color) {
        const glm::vec2 middle(place.x, place.z),
            outwards = glm::sign(middle),
            more = BorderDepth * glm::step(_block.TopSize / 2.f - size, glm::abs(middle));
        auto add = [&](glm::vec2 at, glm::vec2 part) {
            // They overlap a little, or the sky would sparkle through the seams.
            Add(_models.Ground, Form::Quad, {part.x + 0.004f, 0, part.y + 0.004f}, {at.x, place.y, at.y},
                color);
        };
        add(middle, size);
        if (more.x > 0)
            add(middle + outwards * glm::vec2(size.x + more.x, more.y) / 2.f, {more.x, size.y + more.y});
        if (more.y > 0) add(middle + outwards * glm::vec2(0, size.y + more.y) / 2.f, {size.x, more.y});
    }

    /// Along the top of a wall.
    void AddTrims(float from, float length, float height) {
        const int count = CountOf(length, PanelLength);
        const float piece = length / float(count);
        for (int i = 0; i < count; i++) {
            ModelShape& trim = AddPart(_walls, "Trim", {from + piece * (float(i) + 0.5f), height, 0});
            trim.Scale = piece / PanelLength;
            trim.Rotation.y += i % 2 * 180.f; // or what grows there would repeat itself
        }
    }

    /// In sections, with bunting from post to post. Behind a base that would hang between the camera and a
    /// hero who has just spawned.
    void DressBorder() {
        constexpr float round = 0.09f;
        Add(_walls, Form::Box, {_size.x, 2.1f, _size.z}, {0, -0.05f, 0}, _wall, 0.1f).Bottom = _wall + "Foot";
        const int count = CountOf(_size.x, BuntingLength);
        const float length = (_size.x - _size.z) / float(count), end = length * float(count) / 2;
        const bool hasBunting = std::abs(_block.Foot.z) > std::abs(_block.Foot.x);
        const float width = _size.z + 0.15f, corner = hasBunting ? 0 : width / 2;
        // Askew walls run into others, and lie upon the caps of those.
        const float top = LevelBlock::BorderHeight + (IsAskew() ? 0.02f : 0);
        for (int i = 0; i < count; i++) {
            const float start = length * (float(i) - float(count) / 2);
            const glm::vec3 middle(start + length / 2, top, 0);
            // Its cap reaches into the next, or a crack would show between their round ends.
            const char* cap = CapAt(middle);
            const bool goesOn = cap == CapAt(middle + glm::vec3(length, 0, 0));
            const float back = i == 0 ? corner : 0, ahead = i + 1 == count ? corner : 0;
            const float more = ahead == 0 && goesOn ? 2 * round : ahead;
            Add(_walls, Form::Box, {length + back + more, 0.24f, width},
                middle + glm::vec3((more - back) / 2, 0, 0), cap, round);
            AddTrims(start - back, length + back + ahead, top + 0.12f);
            AddBorderPanels(start, length, i % _style.PanelEvery);
            if (hasBunting) AddBunting(start, length);
        }
        if (hasBunting) return AddPost(end);
        // Where walls meet without a post, a stone covers both. It is within that of a wall with posts, or
        // the two would flicker while one of them has sunk.
        if (std::abs(_block.ToWorld({1, 0, 0}).z - _block.Foot.z) > 0.99f)
            for (float place : {-end, end})
                AddStone(place, 1.28f);
    }

    void AddBorderPanels(float start, float length, int first) {
        const float inside = glm::sign(_block.ToLocal({0, 0}).y);
        const int count = CountOf(length, PanelLength);
        for (int i = first; i < count; i += _style.PanelEvery)
            AddPanel({start + length * (float(i) + 0.5f) / float(count), 0.48f, inside * _size.z / 2},
                     length / float(count), inside < 0 ? 0 : 180);
    }

    /// It sinks with this wall, while another that ends below it may stay: its shadow would be dirt on that
    /// one's cap.
    void AddStone(float x, float width = StoneWidth) {
        Model& stones = _models.Shadowless;
        // Hardly higher than the wall, or it would hide a hero for whom that needn't open.
        Add(stones, Form::Box, {width, 2.31f, width}, {x, 0.055f, 0}, _wall, 0.13f).Bottom = _wall + "Foot";
        AddPart(stones, "StoneCap", {x, 1.25f, 0}).Scale = width / StoneWidth;
    }

    void AddPost(float x) {
        AddStone(x);
        AddPart(_flags, "Post", {x, 0, 0}).Number = 20;
    }

    void AddBunting(float start, float length) {
        AddPost(start);
        const float scale = length / BuntingLength; // its ends stay at the tops of the posts
        ModelShape& bunting = AddPart(_flags, "Bunting", {start + length / 2, (1 - scale) * PostHeight, 0});
        bunting.Scale = scale;
        bunting.Number = 57; // to beyond its ends, so that none hangs from a post that has made way
    }

    void AddPlinth() {
        Add(_walls, Form::Box, {_size.x + 0.1f, 0.26f, _size.z + 0.1f}, {0, 0.11f, 0}, "plinth");
    }

    /// Whether another block, as high as this one, stands there beside it.
    bool IsHidden(float x, float z) const {
        const glm::vec3 place = _block.ToWorld({x, 0, z});
        return std::ranges::any_of(_blocks, [&](const LevelBlock& other) {
            return other.Foot.y < _block.Foot.y + Gap &&
                   other.FloorAt({place.x, place.z}) > _block.Top() - Gap;
        });
    }

    bool IsHiddenAlong(float from, float to, float side) const {
        return std::ranges::all_of(std::array{0.02f, 0.5f, 0.98f}, [&](float share) {
            return IsHidden(glm::mix(from, to, share), side * (_size.z / 2 + Gap));
        });
    }

    /// Whether other blocks stand against all of a piece of this one, which reaches from one x to the other.
    bool IsBuiltIn(float from, float to) const {
        return IsHiddenAlong(from, to, -1) && IsHiddenAlong(from, to, 1) &&
               (from > Gap - _size.x / 2 || IsHidden(from - Gap, 0)) &&
               (to < _size.x / 2 - Gap || IsHidden(to + Gap, 0));
    }

    void DressWall() {
        if (_block.IsRound) return DressDrum();
        const char* cap = CapAt({});
        const float height = _size.y - CapHeight / 2;
        Add(_walls, Form::Box, {_size.x + 0.14f, CapHeight, _size.z + 0.14f}, {0, height, 0}, cap, 0.11f);
        if (_block.Is == Wall) AddTrims(-_size.x / 2, _size.x, _size.y);
        bool hasSides = false;
        const int count = CountOf(_size.x, PanelLength);
        const float length = _size.x / float(count);
        for (int i = 0; i < count; i++) {
            const float x = length * (float(i) + 0.5f) - _size.x / 2;
            if (_block.Is == Platform && IsBuiltIn(x - length / 2, x + length / 2)) continue;
            hasSides = true;
            ModelShape& body =
                Add(_walls, Form::Box, {length, height, _size.z}, {x, height / 2, 0}, "wall", 0.09f);
            body.Bottom = "wallFoot";
            body.Ends = Ends::None; // the cap and the plinth hide them
            if (_block.Is == Pillar || _size.y <= _style.PanelsAbove) continue;
            for (float side : {-1.f, 1.f}) {
                if (IsHiddenAlong(x - length / 2, x + length / 2, side)) continue;
                AddPanel({x, _size.y / 2 - 0.04f, side * _size.z / 2}, length, side < 0 ? 0 : 180);
            }
        }
        if (hasSides) AddPlinth();
    }

    void AddPanel(glm::vec3 place, float length, float yaw) {
        ModelShape& panel = AddPart(_walls, "Panel", place);
        panel.Scale = length / PanelLength;
        panel.Rotation.y += yaw;
        if (_wall == "wall") return;
        panel.Colors["wall"] = panel.Colors["pad"] = _style.Colors.at(_wall);
        panel.Colors["wallFoot"] = _style.Colors.at(_wall + "Foot");
    }

    void DressDrum() {
        ModelShape& body = Add(_walls, Form::Cylinder, _size, {0, _size.y / 2, 0}, "wall");
        body.Bottom = "wallFoot";
        body.Ends = Ends::None;
        Add(_walls, Form::Cylinder, {_size.x + 0.14f, CapHeight, _size.x + 0.14f},
            {0, _size.y - CapHeight / 2, 0}, CapAt({}), 0.11f);
    }
};

} // namespace

glm::vec2 TiledSize(const LevelBlock& block) {
    return block.TopSize - (block.Is == Platform ? 0.7f : 0);
}

void DressBlock(std::size_t number, const std::vector<LevelBlock>& blocks, const LevelStyle& style,
                LevelModels& models) {
    BlockDresser(number, blocks, style, models).Dress();
}

} // namespace Quarvel
