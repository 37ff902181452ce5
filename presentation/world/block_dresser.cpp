#include "presentation/world/block_dresser.h"

#include "engine/math/numbers.h"
#include "engine/random/random.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

namespace {

constexpr float PanelLength = 2.4f;    // of its model
constexpr float BuntingLength = 6.83f; // of its model
constexpr float PostHeight = 4.1f;
constexpr float RunnerLength = 0.25f; // of its model
constexpr float AboveSlope = 0.03f;   // a wedge isn't quite flat at its foot
constexpr float CapHeight = 0.32f;
constexpr float StepHeight = 0.2f;
constexpr float YardDepth = 8; // at both ends of the ground
constexpr float BorderDepth = 1;
constexpr float PennantHeight = 1.7f;
constexpr float Gap = 0.1f; // between blocks that touch, at most

int CountOf(float length, float piece) {
    return std::max(1, int(std::round(length / piece)));
}

/// Places are the block's own.
class BlockDresser {
public:
    BlockDresser(std::size_t number, const std::vector<LevelBlock>& blocks, const LevelStyle& style,
                 LevelModels& models)
        : _number(int(number)), _block(blocks[number]), _size(_block.Size), _blocks(blocks), _style(style),
          _wall(WallOf(_block, style)), _models(models),
          _walls(Sinks(_block) ? models.SinkingWalls[_block.Foot.x > 0] : models.Walls),
          _flags(Sinks(_block) ? models.Pennants : models.Garlands[_block.Foot.z > 0]) {}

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
            return DressRamp();
        case Stage:
            return DressStage();
        case Platform:
            DressWall();
            // First, so that no tile is worked out below it.
            if (Model* rug = _style.RugOn(_block)) AddModel(_models.Decks, *rug, {0, _size.y + 0.03f, 0});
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
    /// What lies outside or is walked on may differ from cover.
    static std::string WallOf(const LevelBlock& block, const LevelStyle& style) {
        const char* own = block.Is == Border ? "border" : block.Is == Stage ? "stage" : "wall";
        return style.Colors.contains(own) ? own : "wall";
    }
    bool IsAskew() const { return std::abs(std::remainder(_block.Yaw, 90.f)) > 1; }
    /// The two halves of a level differ in colour, so that one knows which way one faces.
    const char* CapAt(const glm::vec3& place) const { return _block.ToWorld(place).x < 0 ? "west" : "east"; }

    /// The ground, or what it stands on, covers its underside.
    ModelShape& Add(Model& model, Form form, glm::vec3 size, glm::vec3 place, const std::string& color,
                    float round = 0) {
        ModelShape& shape = model.Shapes.emplace_back();
        static_cast<Solid&>(shape) = {.Shape = form, .Size = size, .Round = round, .Ends = Ends::Top};
        shape.Position = _block.ToWorld(place);
        shape.Rotation.y = _block.Yaw;
        shape.Color = color;
        if (&model == &_walls || &model == &_models.Decks || &model == &_models.Stairs)
            shape.Number = _number;
        if (Sinks(_block) && (&model == &_walls || &model == &_flags)) shape.Bone = std::to_string(_number);
        return shape;
    }

    ModelShape& AddModel(Model& model, Model& part, glm::vec3 place) {
        ModelShape& shape = Add(model, Form::Box, glm::vec3(1), place, "wall");
        shape.Model = &part;
        shape.Colors["cap"] = _style.Colors.at(CapAt(place));
        return shape;
    }

    ModelShape& AddPart(Model& model, const std::string& name, glm::vec3 place) {
        return AddModel(model, Assets::Require<Model>(_style.Kit + "/" + name), place);
    }

    void Chequer(glm::vec2 area, float side,
                 FunctionRef<void(glm::vec3 place, glm::vec2 size, bool isDark)> add) const {
        const glm::ivec2 count(CountOf(area.x, side), CountOf(area.y, side));
        const glm::vec2 size = area / glm::vec2(count);
        for (int x = 0; x < count.x; x++) {
            for (int z = 0; z < count.y; z++) {
                const glm::vec2 middle = (glm::vec2(x, z) + 0.5f) * size - area / 2.f;
                add({middle.x, _size.y, middle.y}, size, (x + z) % 2);
            }
        }
    }

    void AddTiles(Model& model, glm::vec2 area, const char* light, const char* dark) {
        // Askew platforms run into others that are as high, and end at the tiles of those.
        const glm::vec3 above(0, IsAskew() ? 0.008f : 0.015f, 0);
        if (_block.IsRound) {
            Add(model, Form::Cylinder, {area.x, 0.03f, area.x}, above + glm::vec3(0, _size.y - 0.015f, 0),
                light);
            return;
        }
        Chequer(area, _style.DeckTiles.Side, [&](glm::vec3 place, glm::vec2 size, bool isDark) {
            const FloorArea* area = _style.AreaAt(_block.ToWorld(place));
            Add(model, Form::Quad, {size.x, 0, size.y}, place + above,
                area     ? area->Color.c_str()
                : isDark ? dark
                         : light);
            if (isDark && _style.Inlay)
                AddModel(model, *_style.Inlay, place + 2.f * above).Scale = std::min(size.x, size.y);
        });
    }

    /// The highest floor there.
    std::optional<float> FloorAt(const glm::vec3& place) const {
        const glm::vec3 world = _block.ToWorld(place);
        return Quarvel::FloorAt(_blocks, {world.x, world.z});
    }

    /// Whether other blocks stand on all of a tile. They may look a little smaller than they are.
    bool IsCovered(const glm::vec3& place, const glm::vec2& size) const {
        constexpr int steps = 3;
        for (int x = 0; x <= steps; x++)
            for (int z = 0; z <= steps; z++) {
                const glm::vec2 way = (glm::vec2(x, z) / float(steps) - 0.5f) * (size + 2 * Gap);
                if (FloorAt(place + glm::vec3(way.x, 0, way.y)) <= _block.Top()) return false;
            }
        return true;
    }

    void DressGround() {
        Random::Xorshift chance(7);
        Chequer(_block.TopSize, _style.GroundTiles.Side, [&](glm::vec3 place, glm::vec2 size, bool isDark) {
            const bool isYard = std::abs(place.x) > _size.x / 2 - YardDepth;
            const char* yard = isDark ? "line" : place.x < 0 ? "westYard" : "eastYard";
            const FloorArea* area = _style.AreaAt(_block.ToWorld(place));
            const char* color = area ? area->Color.c_str() : isYard ? yard : isDark ? "lawnDark" : "lawn";
            AddGroundTile(IsCovered(place, size) ? _models.CoveredGround : _models.Ground, place, size,
                          color);
            if (!isYard && chance.NextFloat() < 0.12f && FloorAt(place) == _block.Top())
                AddPart(_models.Floors, "Flowers", place).Rotation.y = chance.NextFloat(0, 360);
        });
    }

    /// At the rim it goes on below the border, which may open. Seams of longer tiles would bend.
    void AddGroundTile(Model& ground, const glm::vec3& place, glm::vec2 size, const char* color) {
        const glm::vec2 middle(place.x, place.z),
            outwards = glm::sign(middle),
            more = BorderDepth * glm::step(_block.TopSize / 2.f - size, glm::abs(middle));
        auto add = [&](glm::vec2 at, glm::vec2 part) {
            // They overlap a little, or the sky would sparkle through the seams.
            Add(ground, Form::Quad, {part.x + 0.004f, 0, part.y + 0.004f}, {at.x, place.y, at.y}, color);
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
        for (int i = 0; i < count; i++)
            AddPart(_walls, "Trim", {from + piece * (float(i) + 0.5f), height, 0}).Scale =
                piece / PanelLength;
    }

    /// In sections, which hang from post to post where there is bunting.
    void DressBorder() {
        constexpr float round = 0.09f;
        Add(_walls, Form::Box, {_size.x, 2.1f, _size.z}, {0, -0.05f, 0}, _wall, 0.1f).Bottom = _wall + "Foot";
        const int count = CountOf(_size.x, BuntingLength);
        const float length = (_size.x - _size.z) / float(count), end = length * float(count) / 2;
        const bool hasBunting = !IsBareBorder(_block, _style);
        const float width = _size.z + 0.15f, corner = hasBunting ? 0 : width / 2;
        // Askew walls run into others, and lie upon the caps of those.
        const float top = LevelBlock::BorderHeight + (IsAskew() ? 0.02f : 0);
        for (int i = 0; i < count; i++) {
            const float start = length * (float(i) - float(count) / 2);
            const glm::vec3 middle(start + length / 2, top, 0);
            // Its cap reaches into the next, or a crack would show between their round ends.
            const char* cap = CapAt(middle);
            const bool goesOn = cap == CapAt(middle + glm::vec3(length, 0, 0));
            const float back = i == 0 ? corner : 0, ahead = i + 1 == count ? corner : goesOn ? 2 * round : 0;
            Add(_walls, Form::Box, {length + back + ahead, 0.24f, width},
                middle + glm::vec3((ahead - back) / 2, 0, 0), cap, round);
            AddTrims(start, length, top + 0.12f);
            AddBorderPanels(start, length, i % 2);
            if (hasBunting) AddBunting(start, length);
        }
        if (hasBunting) return AddPost(end);
        // Where walls meet without a post, a stone covers both. It is within that of a wall with posts, or
        // the two would flicker while one of them has sunk.
        if (std::abs(_block.ToWorld({1, 0, 0}).z - _block.Foot.z) > 0.99f)
            for (float place : {-end, end})
                AddStone(place, 1.28f);
    }

    /// With plain places between.
    void AddBorderPanels(float start, float length, int first) {
        const float inside = glm::sign(_block.ToLocal({0, 0}).y);
        const int count = CountOf(length, PanelLength);
        for (int i = first; i < count; i += 2)
            AddPanel({start + length * (float(i) + 0.5f) / float(count), 0.48f, inside * _size.z / 2},
                     length / float(count), inside < 0 ? 0 : 180);
    }

    void AddStone(float x, float width = 1.3f) {
        // Hardly higher than the wall, or it would hide a hero for whom that needn't open.
        Add(_walls, Form::Box, {width, 2.31f, width}, {x, 0.055f, 0}, _wall, 0.13f).Bottom = _wall + "Foot";
        Add(_walls, Form::Box, {width + 0.14f, 0.2f, width + 0.14f}, {x, 1.25f, 0}, CapAt({x, 0, 0}), 0.05f);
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
        if (_style.PanelsAtEnds && _block.Is == Platform && _size.y > _style.PanelsAbove) AddEndPanels();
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

    void AddEndPanels() {
        const int count = CountOf(_size.z, PanelLength);
        const float length = _size.z / float(count);
        for (int i = 0; i < count; i++) {
            const float z = length * (float(i) + 0.5f) - _size.z / 2;
            for (float side : {-1.f, 1.f})
                if (!IsHidden(side * (_size.x / 2 + Gap), z))
                    AddPanel({side * _size.x / 2, _size.y / 2 - 0.04f, z}, length, side < 0 ? 90 : -90);
        }
    }

    void DressDrum() {
        ModelShape& body = Add(_walls, Form::Cylinder, _size, {0, _size.y / 2, 0}, "wall");
        body.Bottom = "wallFoot";
        body.Ends = Ends::None;
        Add(_walls, Form::Cylinder, {_size.x + 0.14f, CapHeight, _size.x + 0.14f},
            {0, _size.y - CapHeight / 2, 0}, CapAt({}), 0.11f);
    }

    void DressRamp() {
        const float slope = glm::degrees(std::atan2(_size.y, _size.x)), length = std::hypot(_size.x, _size.y);
        if (_block.Name.find("tairs") != std::string::npos) // Stairs, Pool stairs
            return DressStairs(length, slope);
        AddRails(_walls, {length, 0.14f, 0.3f}, 0.1f, slope, CapAt({}));
        Add(_walls, Form::Wedge, _size, {0, _size.y / 2, 0}, "slope").Bottom = "slopeFoot";
        // Where the slope runs out on the floor, its edge would be ragged.
        Add(_walls, Form::Box, {0.24f, 0.16f, _size.z + 0.1f}, {0.06f - _size.x / 2, 0, 0}, CapAt({}), 0.05f)
            .Rotation.z = slope;
        if (_style.Runner) return AddRunner(length, slope);
        for (float share : {-0.25f, 0.f, 0.25f})
            Add(_walls, Form::Quad, {0.16f, 0, _size.z - 1},
                {share * _size.x, (share + 0.5f) * _size.y + AboveSlope, 0}, "line")
                .Rotation.z = slope;
    }

    /// Along both sides, and so far within them.
    void AddRails(Model& model, glm::vec3 size, float within, float slope, const std::string& color,
                  float unlit = 0) {
        for (float side : {-1.f, 1.f}) {
            ModelShape& rail = Add(model, Form::Box, size,
                                   {0, _size.y / 2 - 0.03f, side * (_size.z / 2 - within)}, color, 0.05f);
            rail.Rotation.z = slope;
            rail.Unlit = unlit;
        }
    }

    void AddRunner(float length, float slope) {
        const float width = _size.z - 0.6f; // between the rails
        const int count = CountOf(length, RunnerLength * width);
        for (int i = 0; i < count; i++) {
            const float share = (float(i) + 0.5f) / float(count);
            ModelShape& piece =
                AddModel(_walls, *_style.Runner, {(share - 0.5f) * _size.x, share * _size.y + AboveSlope, 0});
            piece.Scale = width;
            piece.Rotation.z = slope;
        }
    }

    /// Feet walk on the slope, which crosses each step in its middle.
    void DressStairs(float length, float slope) {
        Model& stairs = _models.Stairs;
        AddRails(stairs, {length, 0.14f + StepHeight, 0.3f}, 0.1f, slope, CapAt({}));
        // Steps end at boards of their own colour, bright also in the shade, or the rails would look like
        // saws.
        AddRails(stairs, {length, 0.08f + StepHeight, 0.2f}, 0.25f, slope, "slope", 0.35f);
        // Throws the shadow of all, from below the steps.
        Add(_walls, Form::Wedge, _size - glm::vec3(0, 0, 0.2f), {0, _size.y / 2 - StepHeight, 0}, "slope");

        const int count = CountOf(_size.y, StepHeight);
        const float depth = _size.x / float(count);
        for (int i = 0; i < count; i++) {
            const float share = (float(i) + 0.5f) / float(count), height = share * _size.y;
            const float x = (share - 0.5f) * _size.x;
            Add(stairs, Form::Box, {depth, height, _size.z - 0.1f}, {x, height / 2, 0}, "slope").Bottom =
                "slopeFoot";
            // From above, steps would run into one another.
            Add(stairs, Form::Quad, {0.09f, 0, _size.z - 0.1f}, {x - depth / 2 + 0.05f, height + 0.01f, 0},
                "slopeFoot");
        }
    }

    /// Along an edge of the stage.
    void AddRod(glm::vec3 from, glm::vec3 to, float width) {
        constexpr float round = 0.035f;
        const glm::vec3 way = to - from;
        ModelShape& rod = Add(_models.Floors, Form::Box, {width, 0.08f, glm::length(way) + 2 * round},
                              (from + to) / 2.f, "line", round);
        rod.Bottom = "line";
        rod.Unlit = 0.5f; // or its thin sides would flicker
        rod.Rotation +=
            glm::degrees(glm::vec3(-std::asin(way.y / glm::length(way)), std::atan2(way.x, way.z), 0));
    }

    /// Across a slope of the stage, and flush with it, or it would stick out where the slope itself is
    /// hidden.
    void AddLane(glm::vec3 from, glm::vec3 to) {
        const glm::vec3 middle = (from + to) / 2.f;
        const glm::vec2 run = (glm::vec2(_size.x, _size.z) - _block.TopSize) / 2.f;
        const bool isAlongX = std::abs(middle.z) > std::abs(middle.x);
        const float slope = std::atan2(_size.y, isAlongX ? run.y : run.x),
                    yaw = std::atan2(-middle.z, middle.x);
        Add(_models.Floors, Form::Quad, {0.1f, 0, glm::distance(from, to)}, middle + glm::vec3(0, 0.02f, 0),
            "line")
            .Rotation += glm::degrees(glm::vec3(0, yaw, -slope));
    }

    void DressStage() {
        const glm::vec2 foot(_size.x, _size.z);
        const Form form = _block.IsRound ? Form::Cylinder : Form::Box;
        ModelShape& slopes = Add(_models.Floors, form, _size, {0, _size.y / 2, 0}, "slope");
        slopes.Bottom = "slopeFoot";
        slopes.Taper.Scale = _block.TopSize / foot;
        Add(_models.Floors, form, {foot.x + 1.4f, 0.09f, foot.y + 1.4f}, {}, _wall, 0.02f).Bottom = _wall;
        AddTiles(_models.Floors, _block.TopSize, "tile", "tileDark");
        if (_block.IsRound) return;
        for (float side : {-0.5f, 0.5f}) {
            const glm::vec2 hem = foot + 1.2f;
            Add(_models.Floors, Form::Quad, {hem.x + 0.1f, 0, 0.1f}, {0, 0.055f, side * hem.y}, "line");
            Add(_models.Floors, Form::Quad, {0.1f, 0, hem.y}, {side * hem.x, 0.055f, 0}, "line");
        }

        auto corner = [&](int index, float climbed) {
            const glm::vec2 half = glm::mix(foot, _block.TopSize, climbed) / 2.f;
            return glm::vec3(index & 2 ? -half.x : half.x, climbed * _size.y,
                             (index + 1) & 2 ? -half.y : half.y);
        };
        for (int i = 0; i < 4; i++) {
            AddRod(corner(i, 1), corner(i + 1, 1), 0.24f);
            AddRod(corner(i, 0.03f), corner(i, 1), 0.1f);
            for (float lane : {0.33f, 0.67f})
                AddLane(corner(i, lane), corner(i + 1, lane));
        }
    }

    const int _number;
    const LevelBlock& _block;
    const glm::vec3 _size;
    const std::vector<LevelBlock>& _blocks;
    const LevelStyle& _style;
    const std::string _wall; ///< the role of its colour
    LevelModels& _models;
    Model& _walls;
    Model& _flags;
};

} // namespace

template<class T>
static T ByName(const std::map<std::string, T>& all, const LevelBlock& block) {
    T found{};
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
        return glm::all(glm::lessThan(area.From, at)) && glm::all(glm::lessThan(at, area.To));
    });
    return area == Areas.end() ? nullptr : &*area;
}

bool Sinks(const LevelBlock& block) {
    return block.Is == Pillar || block.Is == Wall;
}

bool IsBareBorder(const LevelBlock& block, const LevelStyle& style) {
    return block.Is == Border && !style.LookOf(block) && std::abs(block.Foot.z) <= std::abs(block.Foot.x);
}

glm::vec2 TiledSize(const LevelBlock& block) {
    return block.TopSize - (block.Is == Platform ? 0.7f : 0);
}

LevelBlock SeenBlock(const LevelBlock& block, const LevelStyle& style) {
    LevelBlock seen = block;
    if (const Model* look = style.LookOf(block)) {
        if (Sinks(block)) seen.Size.y = 0; // its look may be lower than what stops heroes
        for (const Model::Bone& part : look->Bones()) {
            const glm::vec3 reach = glm::max(-part.Bounds.Min, part.Bounds.Max);
            seen.Size = glm::max(seen.Size, reach * glm::vec3(2, 1, 2));
        }
    } else if (block.Is == Pillar) {
        seen.Size.y += PennantHeight;
    }
    return seen;
}

void DressBlock(std::size_t number, const std::vector<LevelBlock>& blocks, const LevelStyle& style,
                LevelModels& models) {
    BlockDresser(number, blocks, style, models).Dress();
}

} // namespace Quarvel
