#include "presentation/world/level_dressing.h"

#include "engine/math/numbers.h"
#include "engine/random/random.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

REGISTER_CONTENT(LevelDressing);

namespace {

constexpr float TileSide = 2;
constexpr float PanelLength = 2.4f;
constexpr float CapHeight = 0.32f;
constexpr float BuntingLength = 6.83f; // of its model
constexpr float YardDepth = 8;         // at both ends of the ground
constexpr float BorderDepth = 1;
constexpr float NookReach = 1.3f;
constexpr float TexelsPerMetre = 4;
constexpr float HeightSteps = 64; // a metre
constexpr int MostWindows = 256;
constexpr float OpeningTime = 0.25f; // of the largest
constexpr float OpeningSize = 1.4f;  // metres about him
constexpr float LargestOpening = 2.5f;
constexpr float PennantHeight = 1.7f;
constexpr float SinkingTime = 0.3f;
constexpr float ShortestOpening = 3;

/// What levels are built of is matt, so a vertex has the number of its window in place of gloss.
float GlossFor(std::size_t window) {
    return float(window) / (MostWindows - 1);
}

int CountOf(float length, float piece) {
    return std::max(1, int(std::round(length / piece)));
}

/// Pillars and short walls sink, since a window would leave slivers of them.
bool Sinks(const LevelBlock& block) {
    return block.Is == Pillar || (block.Is == Wall && block.Size.x < ShortestOpening);
}

/// A block opens about him in the picture. If one of its ends is near, all on that side of him goes, or
/// scraps of it would hang in the air.
LevelDressing::Window WindowFor(const LevelBlock& block, const glm::vec3& eye, const glm::vec3& hero) {
    const glm::vec3 look = hero - eye, beside = glm::normalize(glm::vec3(look.z + 1e-4f, 0, -look.x));
    float left = 0, right = 0; // metres from him to its ends
    for (int corner = 0; corner < 8; corner++) {
        const glm::vec3 side(corner & 1 ? 0.5f : -0.5f, corner & 2 ? 1 : 0, corner & 4 ? 0.5f : -0.5f);
        const float height = block.Is == Border ? LevelBlock::BorderHeight : block.Size.y;
        const glm::vec3 way = block.ToWorld(side * glm::vec3(block.Size.x, height, block.Size.z)) - eye;
        const float x = glm::dot(way, beside) * glm::dot(look, look) / std::max(glm::dot(way, look), 0.01f);
        left = std::max(left, -x);
        right = std::max(right, x);
    }
    const float nearer = std::min(left, right), farther = std::max(left, right);
    LevelDressing::Window window{farther < LargestOpening ? 1 : OpeningSize / LargestOpening};
    if (nearer < LargestOpening) window.End = left < right ? -1 : 1;
    return window;
}

std::optional<float> FloorAt(const std::vector<LevelBlock>& blocks, glm::vec2 place) {
    std::optional<float> highest;
    for (const LevelBlock& block : blocks)
        highest = std::max(highest, block.FloorAt(place));
    return highest;
}

/// Puts the shapes of one block into the level's models. Places are the block's own.
class Dresser {
public:
    Dresser(const LevelBlock& block, const std::vector<LevelBlock>& all, const Palette& colors, Model& floors,
            Model& decks, Model& walls, Model& flags)
        : _block(block), _size(block.Size), _all(all), _colors(colors), _floors(floors), _decks(decks),
          _walls(walls), _flags(flags) {}

    void Dress() {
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
            return AddTiles(_decks, _block.TopSize - 0.7f);
        case Wall:
            return DressWall();
        case Pillar:
            DressWall();
            AddModel(_walls, "Lamps", {0, 0.62f * _size.y, 0}).Scale = _size.x;
            AddModel(_flags, "Pennant", {0, _size.y, 0});
        }
    }

private:
    /// The two halves of a level differ in colour, so that one knows which way one faces.
    const char* CapAt(const glm::vec3& place) const { return _block.ToWorld(place).x < 0 ? "west" : "east"; }

    ModelShape& Add(Model& model, Form form, glm::vec3 size, glm::vec3 place, const char* color,
                    float round = 0) {
        ModelShape& shape = model.Shapes.emplace_back();
        static_cast<Solid&>(shape) = {form, size, round};
        shape.Position = _block.ToWorld(place);
        shape.Rotation.y = _block.Yaw;
        shape.Color = color;
        shape.Gloss = GlossFor(std::size_t(&_block - _all.data()));
        return shape;
    }

    ModelShape& AddModel(Model& model, const std::string& name, glm::vec3 place) {
        ModelShape& shape = Add(model, Form::Box, glm::vec3(1), place, "wall");
        shape.Model = Assets::Load<Model>("Models/Park/" + name);
        shape.Colors["cap"] = _colors.at(CapAt(place));
        return shape;
    }

    void Chequer(glm::vec2 area, FunctionRef<void(glm::vec3 place, glm::vec2 size, bool isDark)> add) const {
        const glm::ivec2 count(CountOf(area.x, TileSide), CountOf(area.y, TileSide));
        const glm::vec2 size = area / glm::vec2(count);
        for (int x = 0; x < count.x; x++) {
            for (int z = 0; z < count.y; z++) {
                const glm::vec2 middle = (glm::vec2(x, z) + 0.5f) * size - area / 2.f;
                add({middle.x, _size.y, middle.y}, size, (x + z) % 2);
            }
        }
    }

    void AddTiles(Model& model, glm::vec2 area) {
        Chequer(area, [&](glm::vec3 place, glm::vec2 size, bool isDark) {
            Add(model, Form::Quad, {size.x, 0, size.y}, place + glm::vec3(0, 0.015f, 0),
                isDark ? "tileDark" : "tile");
        });
    }

    void DressGround() {
        Random::Xorshift chance(7);
        Chequer(_block.TopSize, [&](glm::vec3 place, glm::vec2 size, bool isDark) {
            auto isCovered = [&](float x, float z) {
                const glm::vec3 corner = _block.ToWorld(place + glm::vec3(x * size.x, 0, z * size.y));
                return std::ranges::any_of(_all, [&](const LevelBlock& block) {
                    // A platform may open, and show what is below.
                    return block.Is != Platform && block.FloorAt({corner.x, corner.z}) > _block.Top();
                });
            };
            if (isCovered(-0.5f, -0.5f) && isCovered(0.5f, -0.5f) && isCovered(-0.5f, 0.5f) &&
                isCovered(0.5f, 0.5f))
                return;
            const bool isYard = std::abs(place.x) > _size.x / 2 - YardDepth;
            const char* yard = isDark ? "line" : place.x < 0 ? "westYard" : "eastYard";
            // The outermost go on below the border, which may open.
            const glm::vec2 middle(place.x, place.z),
                more = BorderDepth * glm::step(_block.TopSize / 2.f - size, glm::abs(middle)),
                outwards = glm::sign(middle) * more / 2.f;
            // They overlap a little, or the sky would sparkle through the seams.
            Add(_floors, Form::Quad, {size.x + more.x + 0.004f, 0, size.y + more.y + 0.004f},
                place + glm::vec3(outwards.x, 0, outwards.y),
                isYard   ? yard
                : isDark ? "lawnDark"
                         : "lawn");
            if (!isYard && chance.NextFloat() < 0.12f)
                AddModel(_floors, "Flowers", place).Rotation.y = chance.NextFloat(0, 360);
        });
    }

    void DressBorder() {
        Add(_walls, Form::Box, {_size.x, 2.1f, _size.z}, {0, -0.05f, 0}, "wall", 0.1f).Bottom = "wallFoot";
        const int count = CountOf(_size.x, BuntingLength);
        const float length = (_size.x - _size.z) / float(count);
        // Behind a base it would hang between the camera and a hero who has just spawned.
        const glm::vec3 centre = _block.ToWorld({});
        const bool hasBunting = std::abs(centre.z) > std::abs(centre.x);
        auto addPost = [&](float x) {
            // Hardly higher than the wall, or it would hide a hero for whom that needn't open.
            Add(_walls, Form::Box, {1.3f, 1.4f, 1.3f}, {x, 0.65f, 0}, "wall", 0.15f).Bottom = "wallFoot";
            AddModel(_flags, "Post", {x, 0, 0});
        };
        for (int i = 0; i < count; i++) {
            const float start = length * (float(i) - float(count) / 2);
            const glm::vec3 middle(start + length / 2, LevelBlock::BorderHeight, 0);
            Add(_walls, Form::Box, {length, 0.24f, _size.z + 0.15f}, middle, CapAt(middle), 0.09f);
            if (!hasBunting) continue;
            addPost(start);
            AddModel(_flags, "Bunting", {start, 0, 0}).Scale = length / BuntingLength;
        }
        if (hasBunting) addPost(length * float(count) / 2);
    }

    void DressWall() {
        const char* cap = CapAt({});
        const float height = _size.y - CapHeight / 2;
        // The plinth stays where a block sinks.
        Add(Sinks(_block) ? _floors : _walls, Form::Box, {_size.x + 0.1f, 0.26f, _size.z + 0.1f},
            {0, 0.11f, 0}, "plinth", 0.06f);
        Add(_walls, Form::Box, {_size.x + 0.14f, CapHeight, _size.z + 0.14f}, {0, height, 0}, cap, 0.11f);
        const int count = CountOf(_size.x, PanelLength);
        const float length = _size.x / float(count);
        for (int i = 0; i < count; i++) {
            const float x = length * (float(i) + 0.5f) - _size.x / 2;
            Add(_walls, Form::Box, {length, height, _size.z}, {x, height / 2, 0}, "wall", 0.09f).Bottom =
                "wallFoot";
            if (_block.Is != Pillar && _size.y > 1.2f)
                Add(_walls, Form::Box, {0.62f * length, 0.26f, _size.z + 0.07f}, {x, 0.54f * _size.y, 0}, cap,
                    0.03f);
        }
    }

    void DressRamp() {
        Add(_walls, Form::Wedge, _size, {0, _size.y / 2, 0}, "slope").Bottom = "slopeFoot";
        const float slope = glm::degrees(std::atan2(_size.y, _size.x)), length = std::hypot(_size.x, _size.y);
        for (float side : {-1.f, 1.f})
            Add(_walls, Form::Box, {length, 0.14f, 0.3f},
                {0, _size.y / 2 - 0.03f, side * (_size.z / 2 - 0.1f)}, CapAt({}), 0.05f)
                .Rotation.z = slope;
        for (float share : {-0.25f, 0.f, 0.25f})
            Add(_walls, Form::Quad, {0.16f, 0, _size.z - 1},
                {share * _size.x, (share + 0.5f) * _size.y + 0.015f, 0}, "line")
                .Rotation.z = slope;
    }

    void AddRod(glm::vec3 from, glm::vec3 to, glm::vec2 section, float round) {
        const glm::vec3 way = to - from;
        ModelShape& rod = Add(_floors, Form::Box, {section, glm::length(way) + 2 * round}, (from + to) / 2.f,
                              "line", round);
        rod.Bottom = "line";
        rod.Unlit = 0.5f; // or its thin sides would flicker
        rod.Rotation +=
            glm::degrees(glm::vec3(-std::asin(way.y / glm::length(way)), std::atan2(way.x, way.z), 0));
    }

    void DressStage() {
        const glm::vec2 foot(_size.x, _size.z);
        ModelShape& slopes = Add(_floors, Form::Box, _size, {0, _size.y / 2, 0}, "slope");
        slopes.Bottom = "slopeFoot";
        slopes.Taper.Scale = _block.TopSize / foot;
        Add(_floors, Form::Box, {foot.x + 1.4f, 0.06f, foot.y + 1.4f}, {}, "wall", 0.02f).Bottom = "wall";
        AddTiles(_floors, _block.TopSize);

        auto corner = [&](int index, float climbed) {
            const glm::vec2 half = glm::mix(foot, _block.TopSize, climbed) / 2.f;
            return glm::vec3(index & 2 ? -half.x : half.x, climbed * _size.y,
                             (index + 1) & 2 ? -half.y : half.y);
        };
        for (int i = 0; i < 4; i++) {
            AddRod(corner(i, 1), corner(i + 1, 1), {0.3f, 0.08f}, 0.035f);
            AddRod(corner(i, 0), corner(i, 1), {0.3f, 0.08f}, 0.035f);
            for (float lane : {0.33f, 0.67f})
                AddRod(corner(i, lane), corner(i + 1, lane), {0.1f, 0.04f}, 0);
        }
    }

    const LevelBlock& _block;
    const glm::vec3 _size;
    const std::vector<LevelBlock>& _all;
    const Palette& _colors;
    Model& _floors;
    Model& _decks;
    Model& _walls;
    Model& _flags;
};

/// A map of the level from above.
std::unique_ptr<Texture> DrawMap(glm::vec2 corner, glm::ivec2 texels,
                                 FunctionRef<float(glm::vec2 place)> valueAt) {
    std::vector<std::uint8_t> bytes;
    for (int i = 0; i < texels.x * texels.y; i++) {
        const glm::vec2 place = corner + (glm::vec2(i % texels.x, i / texels.x) + 0.5f) / TexelsPerMetre;
        bytes.push_back(static_cast<std::uint8_t>(255 * glm::clamp(valueAt(place), 0.f, 1.f) + 0.5f));
    }
    auto texture = std::make_unique<Texture>(texels, Texture::Format::Red);
    texture->Write({0, 0}, texels, bytes);
    return texture;
}

/// How much of the sky a place on the floors sees: less at the foot of walls.
float OpennessAt(const std::vector<LevelBlock>& blocks, glm::vec2 place) {
    std::optional<float> floor;
    float nearest = NookReach;
    for (const LevelBlock& block : blocks) {
        if (block.Is == Ground || block.Is == Stage || block.Is == Ramp) continue;
        const float distance = block.DistanceTo(place);
        if (distance >= nearest) continue;
        if (!floor) floor = FloorAt(blocks, place).value_or(0);
        if (block.Top() > *floor + 0.4f && block.Foot.y < *floor + 0.5f) nearest = distance;
    }
    const float closeness = 1 - nearest / NookReach;
    return 1 - 0.6f * closeness * closeness;
}

} // namespace

void LevelDressing::OnCreate() {
    _blocks = FindLevelBlocks(*Level);
    Bounds ground;
    auto addSinking = [&](const LevelBlock& block) {
        for (Model* model : {&_sinkingWalls, &_pennants}) {
            for (ModelShape& shape : model->Shapes)
                if (shape.Bone.empty()) shape.Bone = std::to_string(_sinking.size());
        }
        _sinking.push_back({block});
        if (block.Is == Pillar) _sinking.back().Block.Size.y += PennantHeight;
    };
    for (const LevelBlock& block : _blocks) {
        const bool sinks = Sinks(block);
        Dresser(block, _blocks, Colors, _floors, _decks, sinks ? _sinkingWalls : _walls,
                sinks ? _pennants : _flags)
            .Dress();
        if (sinks) addSinking(block);
        if (block.Is == Ground) ground.Add(Bounds::Around(block.Foot, block.Size));
    }
    if (ground.IsEmpty()) throw std::runtime_error(Level->Path() + " has no ground");
    if (Scenery) _scenery.Shapes.emplace_back().Model = Scenery;

    auto show = [&](const std::string& material, Model& model, Shadows shadows) -> MeshRenderer& {
        model.Colors = Colors;
        auto& renderer = Object().AddChild(material).Add<MeshRenderer>();
        renderer.Object().Layer = Object().Layer;
        renderer.Model = &model;
        renderer.Materials = {Assets::Load<Material>("Materials/" + material)};
        renderer.Shadows = shadows;
        return renderer;
    };
    MeshRenderer &walls = show("Walls", _walls, Shadows::On),
                 &sinkingWalls = show("Walls", _sinkingWalls, Shadows::On);
    show("Scenery", _flags, Shadows::On);
    show("Scenery", _scenery, Shadows::Off);
    const std::array floors{&show("Ground", _floors, Shadows::Off), &show("Decks", _decks, Shadows::Off)};

    _windowsShown = std::make_unique<Texture>(glm::ivec2(MostWindows, 2), Texture::Format::Red);
    for (MeshRenderer* renderer : {&walls, &sinkingWalls, floors[1]})
        renderer->Overrides.SetTexture("_Windows", _windowsShown.get());
    MeshRenderer& pennants = show("Scenery", _pennants, Shadows::On);
    pennants.Overrides.SetFloat("ClearTo", 3); // they sink before they hide him
    for (MeshRenderer* renderer : {&sinkingWalls, &pennants}) {
        for (std::size_t i = 0; i < _sinking.size(); i++)
            _sinking[i].Bones.push_back(&renderer->Object().AddChild(std::to_string(i)));
    }

    const glm::vec2 corner(ground.Min.x, ground.Min.z);
    const glm::ivec2 texels = glm::vec2(ground.Size().x, ground.Size().z) * TexelsPerMetre;
    const glm::vec2 scale = TexelsPerMetre / glm::vec2(texels);
    _openness = DrawMap(corner, texels, [&](glm::vec2 place) { return OpennessAt(_blocks, place); });
    _heights = DrawMap(corner, texels, [&](glm::vec2 place) {
        return FloorAt(_blocks, place).value_or(0) * HeightSteps / 255;
    });
    ShaderValues& globals = MainStage().Globals;
    globals.SetTexture("FloorHeights", _heights.get());
    globals.SetTextureScale("FloorHeights", glm::vec2(TexelsPerMetre));
    globals.SetTextureOffset("FloorHeights", -corner * TexelsPerMetre);
    for (MeshRenderer* renderer : floors) {
        renderer->Overrides.SetTexture("_Openness", _openness.get());
        renderer->Overrides.SetTextureScale("_Openness", scale);
        renderer->Overrides.SetTextureOffset("_Openness", -corner * scale);
    }

    _windows.resize(std::min<std::size_t>(_blocks.size(), MostWindows));
}

void LevelDressing::OnLateUpdate() {
    const ShaderValues& globals = MainStage().Globals;
    const Camera* camera = Camera::Main();
    const bool hasHero = camera && globals.Has("LocalCharacterPos");
    const glm::vec3 eye = camera ? camera->Object().Position() : glm::vec3(0),
                    hero = hasHero ? glm::vec3(globals.GetVector("LocalCharacterPos")) : glm::vec3(0);
    // Head and hips, seen from behind. Lower ones would lie in the ground while he is down, and for an arm
    // alone a wall beside him would open by a sliver.
    auto hidesHero = [&](const LevelBlock& block) {
        return hasHero && std::ranges::any_of(std::array{0.8f, -0.3f}, [&](float height) {
                   const glm::vec3 part = hero + glm::vec3(0, height, 0);
                   return block.Hides(eye, part + 0.4f * glm::normalize(eye - part));
               });
    };
    for (std::size_t i = 0; i < _windows.size(); i++) {
        const LevelBlock& block = _blocks[i];
        const bool opens = block.Is != Ground && block.Is != Stage && !Sinks(block) && hidesHero(block);
        const Window target = opens ? WindowFor(block, eye, hero) : Window{}, before = _windows[i];
        const float step = FrameTime() / OpeningTime;
        _windows[i] = {Math::MoveTowards(before.Size, target.Size, step),
                       Math::MoveTowards(before.End, target.End, 2 * step)};
        if (_windows[i] == before) continue;
        const std::array shown{static_cast<std::uint8_t>(255 * _windows[i].Size),
                               static_cast<std::uint8_t>(static_cast<std::int8_t>(127 * _windows[i].End))};
        _windowsShown->Write({i, 0}, {1, 2}, shown);
    }
    for (SinkingBlock& sinking : _sinking) {
        sinking.Sunk = Math::MoveTowards(sinking.Sunk, hidesHero(sinking.Block), FrameTime() / SinkingTime);
        for (SceneObject* bone : sinking.Bones)
            bone->LocalPosition.y = -sinking.Block.Size.y * glm::smoothstep(0.f, 1.f, sinking.Sunk);
    }
}

} // namespace Quarvel
