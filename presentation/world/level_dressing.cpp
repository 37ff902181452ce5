/*
 * Turns the blocks found in a level into models, renderers and lookup textures once, in OnCreate,
 * and from then on animates them in OnLateUpdate. Each block has a number, its index in the list
 * of blocks, and the obstacles, the footings, the model shapes and the texels of the block map are
 * all matched by it. In each frame the camera and the followed hero make a Sight. MakeWay turns
 * that into how far obstacles, landmarks, garlands and loose cover have cleared, and then the
 * shades, footprints and foam are laid. The const methods answer questions about sight, shots,
 * room and floors from the same obstacles.
 */
#include "presentation/world/level_dressing.h"

#include "engine/math/numbers.h"
#include "engine/math/steering.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"
#include "presentation/world/aim_cone_ends.h"
#include "presentation/world/floor_painting.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

REGISTER_CONTENT(LevelDressing);

namespace {

// DrawMaps also hands this to the shaders as the scale of the height map, so one texel is 25 cm
// wide on both sides.
constexpr float TexelsPerMetre = 4;
// One byte holds a height, so the map reaches up to 255 / 64, nearly 4 m. Higher floors are cut to
// that, and those below 0 to 0.
constexpr float HeightSteps = 64; // a metre
constexpr float SeamWidth = 0.04f;
// The width of the texture and the number of ends asked of AimConeEnds. The two must agree, as
// OnLateUpdate writes the whole row at once.
constexpr int AimRays = 64;
constexpr int MostBlocks = 256; // of which a vertex can say the number
constexpr float Cut = 1.5f;     // metres of the eye's way in a frame
constexpr float LongTime = 10;  // seconds in which everything has made way

/// The number of the nearest one to which a fixture may belong.
int BlockAt(const std::vector<LevelBlock>& blocks, const glm::vec3& place) {
    // Floors and cover count as infinitely far, which leaves borders, platforms and ramps. If
    // there are none of these, the first block wins.
    auto distance = [&](const LevelBlock& block) {
        if (block.IsFloor() || block.IsCover()) return std::numeric_limits<float>::max();
        // Zero between foot and top, otherwise how far the place is above or below. 1.5 m beside a
        // block and 2 m above its top gives 2.5 m.
        const float height = place.y - glm::clamp(place.y, block.Foot.y, block.Top());
        return glm::length(glm::vec2(block.DistanceTo({place.x, place.z}), height));
    };
    return int(std::ranges::min_element(blocks, {}, distance) - blocks.begin());
}

void Carve(MeshRenderer& floor, const TileRelief& tiles) {
    // The seam as a share of a tile's side: 0.04 m on tiles of 2 m is 0.02. Diagonal tiles get
    // 1.41 times as much.
    const float width = SeamWidth / tiles.Side * (tiles.IsDiagonal ? std::sqrt(2.f) : 1);
    floor.Overrides.SetVector("_Relief", {1, tiles.IsDiagonal, width / 2, tiles.Depth});
}

/// Around cover, with which it makes way. It ends where the floor does, or it would hang over the edge.
ContactShade FootingOf(const LevelBlock& block, const std::vector<LevelBlock>& blocks) {
    const glm::vec2 core = glm::vec2(block.Size.x, block.Size.z) / 2.f;
    // Feels its way out from the middle of one side in steps of 0.1 m and looks at the floor one
    // step ahead before it counts that step. If the floor drops 0.25 m from the block, the probes
    // at 0.1 and 0.2 pass and the one at 0.3 fails, so the shade reaches 0.2 m. Where there is no
    // floor at all, height 0 is assumed.
    auto reach = [&](glm::vec2 side) {
        constexpr float farthest = 0.6f, step = 0.1f;
        float reached = 0;
        for (; reached < farthest; reached += step) {
            const glm::vec2 way = side * (core + reached + step);
            const glm::vec3 place = block.ToWorld({way.x, 0, way.y});
            if (std::abs(FloorAt(blocks, {place.x, place.z}).value_or(0) - block.Foot.y) > step) break;
        }
        return reached;
    };
    // Pillars stop heroes as boxes, but some look round: corners would show beside them.
    const glm::vec2 round = block.Is == Pillar ? core : glm::vec2(0);
    // From and To reach outwards from the core. A pillar's core shrinks to a point and its half
    // size goes into the reach instead: one of 2 by 2 m with free floor around it gets a core of 0
    // and a reach of 1.6 m.
    return {.Foot = block.Foot,
            .Power = 0.6f, // softer than what moves, which is smaller
            .From = round + glm::vec2(reach({-1, 0}), reach({0, -1})),
            .To = round + glm::vec2(reach({1, 0}), reach({0, 1})),
            .Core = core - round,
            .Yaw = block.Yaw};
}

// One box for each three indices, in their order, so that a number from the grid made of them
// leads back to its triangle in ColorBelow.
std::vector<Bounds> SpacesOf(const MeshData& triangles) {
    std::vector<Bounds> spaces(triangles.Indices.size() / 3);
    for (std::size_t i = 0; i < 3 * spaces.size(); i++)
        spaces[i / 3].Add(triangles.Vertices[triangles.Indices[i]].Position);
    return spaces;
}

// The added half rounds to the nearest step instead of down: 0.5 becomes 128. Shares outside 0 to
// 1 are clamped first, since a cast of such a value could overflow the byte.
std::uint8_t ShareToByte(float share) {
    return static_cast<std::uint8_t>(255 * glm::clamp(share, 0.f, 1.f) + 0.5f);
}

// Asks for the texels row by row with x running fastest, the order in which the single Write takes
// them.
std::unique_ptr<Texture> DrawTexture(glm::ivec2 texels, FunctionRef<float(glm::ivec2 texel)> shareAt) {
    std::vector<std::uint8_t> bytes;
    for (int y = 0; y < texels.y; y++)
        for (int x = 0; x < texels.x; x++)
            bytes.push_back(ShareToByte(shareAt({x, y})));
    auto texture = std::make_unique<Texture>(texels, Texture::Format::Red);
    texture->Write({0, 0}, texels, bytes);
    return texture;
}

} // namespace

void LevelDressing::OnCreate() {
    const std::vector<LevelBlock> blocks = FindLevelBlocks(*Level);
    // The number of a block is its x in the block map, which is MostBlocks wide. More blocks would
    // be written past its end.
    if (blocks.size() > MostBlocks)
        throw std::runtime_error(fmt::format("{0} has more than {1} blocks", Level->Path(), MostBlocks));
    DressBlocks(blocks);
    JoinCover(blocks);
    // Has to come before the garlands are shown below. It recognises landmarks by the garlands'
    // material, and those made here would be taken for landmarks too.
    FindLandmarks();

    const std::string grain = IsGrainy ? "Grainy" : "";
    MeshRenderer &ground = Show(_models.Ground, grain + "Ground", Shadows::Off),
                 &decks = Show(_models.Decks, grain + "Decks", Shadows::Off),
                 &walls = Show(_models.Walls, "Walls", Shadows::On),
                 &shadowless = Show(_models.Shadowless, "Walls", Shadows::Off),
                 &westCover = Show(_models.Cover[0], "Walls", Shadows::On),
                 &eastCover = Show(_models.Cover[1], "Walls", Shadows::On),
                 &floors = Show(_models.Floors, grain + "Floors", Shadows::Off);
    // A garland model without any shapes has empty bounds, and there is nothing in it that could
    // make way.
    for (Model& garland : _models.Garlands)
        if (MeshRenderer& shown = Show(garland, "Garlands", Shadows::Off); !shown.WorldBounds().IsEmpty())
            _garlands.emplace_back(shown);
    Show(_scenery, "Scenery", Shadows::Off);
    _shades = &Object().AddChild("Contact shades").Add<ContactShades>();
    _footprints = &Object().AddChild("Footprints").Add<Footprints>();
    _shades->Object().Layer = _footprints->Object().Layer = Object().Layer;

    if (GroundMaterial) ground.Materials = {GroundMaterial};
    Carve(ground, GroundTiles);
    Carve(decks, DeckTiles);
    if (Grain)
        for (MeshRenderer* renderer : {&decks, &floors})
            renderer->Overrides.SetTexture("_Grain", Grain.Get());
    std::vector<MeshRenderer*> parts{&walls, &shadowless, &westCover, &eastCover};
    // Comes before DrawMaps, so that the mirror image gets the lamplight and the extent of the
    // arena like the other parts.
    if (const auto* water = Object().FindInTree<OpenWater>())
        parts.push_back(&ShowInWater(blocks, water->Object().Position().y));
    // The order of the floors matters: with water, DrawMaps moves the first two of them to its
    // surface and leaves the decks where they are.
    DrawMaps(blocks, {&ground, &floors, &decks}, parts);
    // Joins only now because decks are lit by the painting, as floors are. Among the parts above
    // they would have been given the lamplight in its place. They still need the block map.
    parts.push_back(&decks);

    // Each block of cover gets a child named after its number, below the renderer for its half of
    // the level. Cover at x = 0 belongs to the west.
    for (Obstacle& obstacle : _obstacles)
        if (obstacle.Block.IsCover())
            obstacle.Bone = &(obstacle.Block.Foot.x > 0 ? eastCover : westCover)
                                 .Object()
                                 .AddChild(std::to_string(obstacle.Number));
    // The first byte starts at 0 and is kept up to date by MakeWay. The others stay as they are
    // and span 4 m: a foot at 0 gives 255, one at 1 m gives 191, and a ramp 2 m high gives 128.
    for (const LevelBlock& block : blocks)
        _blocks.push_back({0, ShareToByte(1 - block.Foot.y / 4),
                           ShareToByte(block.Is == Ramp ? block.Size.y / 4 : 0), 0});
    // One texel for each block, so that a block that moves costs a write of one texel and not of
    // the whole map.
    _blockMap = std::make_unique<Texture>(glm::ivec2(MostBlocks, 1), Texture::Format::Rgba);
    for (int i = 0; i < int(_blocks.size()); i++)
        _blockMap->Write({i, 0}, {1, 1}, _blocks[i]);
    for (MeshRenderer* renderer : parts)
        renderer->Overrides.SetTexture("_Blocks", _blockMap.get());
    _aimEnds = std::make_unique<Texture>(glm::ivec2(AimRays, 1), Texture::Format::Red);
    MainStage().Globals.SetTexture("AimConeEnds", _aimEnds.get());
}

void LevelDressing::DressBlocks(const std::vector<LevelBlock>& blocks) {
    for (std::size_t i = 0; i < blocks.size(); i++) {
        const LevelBlock& block = blocks[i];
        DressBlock(i, blocks, *this, _models);
        // Obstacles are added in the order of the blocks, so the index of each is its number.
        // Later code relies on that when it looks them up by number.
        Obstacle& obstacle = _obstacles.emplace_back(Seen(block), MotionOf(block), int(i));
        // Taken from the block itself and not from what Seen made of it. AreInSight measures up to
        // this height.
        obstacle.Top = block.Top();
        // Each obstacle begins as a piece of its own, until JoinCover and FindLandmarks merge
        // some.
        obstacle.Piece = obstacle.Number;
        const bool hangs = obstacle.Motion.Rise > 0; // on a pole, with only its shadow on the floor
        if (block.IsCover() && !hangs) _footings[obstacle.Number] = FootingOf(obstacle.Block, blocks);
    }
    std::vector<Bounds> floors;
    // What can't be walked on adds empty bounds instead of being skipped. Otherwise the numbers in
    // the grid would no longer be those of the obstacles.
    for (const Obstacle& obstacle : _obstacles)
        floors.push_back(obstacle.Block.IsWalkedOn() ? obstacle.Block.Space() : Bounds());
    _floors = GroundGrid(floors);
    for (const ModelShape& fixture : Fixtures)
        _models.Walls.Shapes.emplace_back(fixture).Number = BlockAt(blocks, fixture.Position);
    if (Floor) _models.Floors.Shapes.emplace_back().Model = Floor;
    if (Scenery) _scenery.Shapes.emplace_back().Model = Scenery;
}

// The renderer keeps a pointer to the model, which therefore has to live as long as it does. That
// is why the models are members.
MeshRenderer& LevelDressing::Show(Model& model, const std::string& material, Shadows shadows) {
    model.Colors = Colors;
    model.Finishes = Finishes;
    auto& renderer = Object().AddChild(material).Add<MeshRenderer>();
    renderer.Object().Layer = Object().Layer;
    renderer.Model = &model;
    renderer.Materials = {Assets::Load<Material>("Materials/" + material)};
    renderer.Shadows = shadows;
    return renderer;
}

// Samples the ground for places under water, takes the blocks near them as banks and shows copies
// of their shapes upside down.
MeshRenderer& LevelDressing::ShowInWater(const std::vector<LevelBlock>& blocks, float surface) {
    constexpr float step = 1; // shorter than a canal is wide
    std::vector<bool> isBank(blocks.size());
    for (const LevelBlock& ground : blocks) {
        if (ground.Is != Ground) continue;
        const glm::vec3 half = ground.Size / 2.f;
        // Samples the middles of cells of 1 m: ground 4 m wide is tested at -1.5, -0.5, 0.5 and
        // 1.5.
        for (float x = step / 2 - half.x; x < half.x; x += step)
            for (float z = step / 2 - half.z; z < half.z; z += step) {
                const glm::vec3 place = ground.ToWorld({x, 0, z});
                // Where there is no floor, the surface itself stands in for it, so that the place
                // counts as dry.
                if (FloorAt(blocks, {place.x, place.z}).value_or(surface) >= surface) continue;
                for (std::size_t i = 0; i < blocks.size(); i++)
                    if (!blocks[i].IsCover() && blocks[i].DistanceTo({place.x, place.z}) < step)
                        isBank[i] = true;
            }
    }
    auto isSeen = [&](const ModelShape& shape) {
        const bool isOnTop = shape.Model && shape.Position.y > surface + 1.4f, // such as plants
            isPaint = shape.Model && std::ranges::all_of(shape.Model->Shapes, [](const ModelShape&part) {
                          return part.Shape == Form::Quad && !part.Model;
                      }); // waves leave none of the stones of a wall
        // The number is tested before it is used as an index, since a shape that belongs to no
        // block has a negative one.
        return shape.Number >= 0 && isBank[shape.Number] && !isOnTop && !isPaint;
    };
    for (const Model* model : {&_models.Walls, &_models.Shadowless})
        std::ranges::copy_if(model->Shapes, std::back_inserter(_mirrored.Shapes), isSeen);
    // These are copies, so the walls above the water keep their round edges.
    for (ModelShape& shape : _mirrored.Shapes)
        shape.Round = 0; // small waves leave no round edges
    _mirrored.Detail = 3;
    MeshRenderer& image = Show(_mirrored, "InWater", Shadows::Off);
    // With the scale of -1 this takes a height y to 2 * surface - y. With the surface at -0.3, a
    // bank's top at 0.5 lands at -1.1, as far below the water as it was above.
    image.Object().SetPosition({0, 2 * surface, 0});
    image.Object().LocalScale.y = -1;
    return image;
}

void LevelDressing::JoinCover(const std::vector<LevelBlock>& blocks) {
    // Touching carries over. If 1 touches 2 and 2 touches 3, 2 first joins piece 1, and then 3
    // joins the piece that 2 is in by now, so all three are piece 1.
    for (const Obstacle& one : _obstacles)
        for (const Obstacle& other : _obstacles)
            if (one.Block.IsCover() && other.Block.IsCover() &&
                blocks[one.Number].Touches(blocks[other.Number]))
                Join(one.Piece, other.Piece);
}

// Takes both numbers by value: callers pass the Piece of obstacles, which the loop overwrites
// while it still compares with it.
void LevelDressing::Join(int piece, int other) {
    for (Obstacle& obstacle : _obstacles)
        if (obstacle.Piece == other) obstacle.Piece = piece;
}

void LevelDressing::FindLandmarks() {
    for (MeshRenderer* renderer : Object().FindAllInTree<MeshRenderer>(Inactive::Include)) {
        if (renderer->SharedMaterial() != Assets::Load<Material>("Materials/Garlands")) continue;
        Landmark& landmark = _landmarks.emplace_back(*renderer);
        const Bounds bounds = renderer->WorldBounds();
        for (Obstacle& obstacle : _obstacles) {
            const glm::vec3& foot = obstacle.Block.Foot;
            // The height of the foot is replaced by that of the middle of the bounds, so cover
            // belongs to a landmark if it stands within it as seen from above.
            if (!obstacle.Block.IsCover() || !bounds.Contains({foot.x, bounds.Center().y, foot.z})) continue;
            // An arch on two posts makes one piece of them. With posts in pieces 3 and 7, the
            // landmark first takes 3, then everything in 3 becomes 7 and so does the landmark.
            if (landmark.Piece >= 0) Join(obstacle.Piece, landmark.Piece);
            landmark.Piece = obstacle.Piece;
            obstacle.HasLandmark = true;
        }
    }
    std::map<int, float> feet; // of the pieces: what lies on another stays on it while both shrink
    for (const Obstacle& obstacle : _obstacles) {
        // try_emplace leaves an entry that is already there alone, so the first obstacle of a
        // piece sets the height and the others can only lower it. This has to wait until no more
        // pieces are joined.
        float& lowest = feet.try_emplace(obstacle.Piece, obstacle.Foot).first->second;
        lowest = std::min(lowest, obstacle.Foot);
    }
    for (Obstacle& obstacle : _obstacles)
        obstacle.Foot = feet[obstacle.Piece];
    for (Landmark& landmark : _landmarks)
        if (landmark.Piece >= 0) landmark.Foot = feet[landmark.Piece];
}

void LevelDressing::DrawMaps(const std::vector<LevelBlock>& blocks, const std::vector<MeshRenderer*>& floors,
                             const std::vector<MeshRenderer*>& walls) {
    Bounds ground;
    for (const LevelBlock& block : blocks)
        if (block.Is == Ground) ground.Add(Bounds::Around(block.Foot, block.Size));
    if (ground.IsEmpty()) throw std::runtime_error(Level->Path() + " has no ground");
    const glm::vec2 corner(ground.Min.x, ground.Min.z);
    const glm::vec2 size(ground.Size().x, ground.Size().z);
    // Reaches the renderers that exist by now, so whatever needs the extent of the arena has to be
    // shown before.
    for (MeshRenderer* renderer : Object().FindAllInTree<MeshRenderer>(Inactive::Include))
        renderer->Overrides.SetVector("_Arena", {corner, ground.Max.x, ground.Max.z});

    _water = Object().FindInTree<OpenWater>();
    const float surface = _water ? _water->Object().Position().y : 0;
    // The texture calls this when it paints, so the blocks are captured as a copy. The original
    // list is gone once OnCreate returns.
    _paint =
        std::make_unique<Texture>([=, this] { return PaintFloors(blocks, *this, corner, size, surface); });
    _paint->Size(); // paints it now, or the first frame would take long
    _lamplight = std::make_unique<Texture>(PaintLamplight(*this, corner, size));
    // Maps the ground to 0 to 1. With a corner at -20 and a size of 40, the scale is 0.025 and the
    // offset 0.5, so that x = 10 falls on 0.75.
    auto paint = [&](const std::vector<MeshRenderer*>& renderers, const Texture& painting) {
        for (MeshRenderer* renderer : renderers) {
            renderer->Overrides.SetTexture("_Paint", &painting);
            renderer->Overrides.SetTextureScale("_Paint", 1.f / size);
            renderer->Overrides.SetTextureOffset("_Paint", -corner / size);
        }
    };
    paint(floors, *_paint);
    paint(walls, *_lamplight);

    _heights = DrawTexture(size * TexelsPerMetre, [&](glm::ivec2 texel) {
        const glm::vec2 place = corner + (glm::vec2(texel) + 0.5f) / TexelsPerMetre;
        // ShareToByte multiplies by 255 again, which leaves 64 steps a metre: a floor at 1.5 m is
        // stored as 96. Water hides what lies below it, so its surface is the least height.
        return std::max(FloorAt(blocks, place).value_or(0), surface) * HeightSteps / 255;
    });
    if (_water) {
        for (MeshRenderer* afloat : {floors[0], floors[1]})
            afloat->Object().SetPosition({0, surface, 0});
        // Water fills the places where the highest floor isn't above the surface. Where there is
        // no floor, 1 m is assumed, which keeps water at a lower level out.
        _water->Fill(corner, size,
                     [&](glm::vec2 place) { return FloorAt(blocks, place).value_or(1) <= surface; });
    }

    ShaderValues& globals = MainStage().Globals;
    globals.SetTexture("FloorHeights", _heights.get());
    // Unlike the painting, this map is addressed in texels: with a corner at -20, x = -18 gives 8.
    globals.SetTextureScale("FloorHeights", glm::vec2(TexelsPerMetre));
    globals.SetTextureOffset("FloorHeights", -corner * TexelsPerMetre);
}

void LevelDressing::OnLateUpdate() {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    Sight sight = LookFrom(camera->Object().Position());
    if (sight.Hero) sight.Foot = PlacesAtFoot(camera->View(), *sight.Hero);
    // Comes before the shades, the footprints and the aim cone, which all go by how far the
    // obstacles have cleared in this frame.
    MakeWay(sight);
    for (const auto& [number, footing] : _footings) {
        ContactShade shade = footing;
        // The shade fades along with its cover: halfway cleared, 0.6 becomes 0.3.
        shade.Power *= 1 - _obstacles[number].Clear.Way;
        if (!_water || !_water->Holds(shade.Foot)) _shades->Add(shade);
    }
    if (_water) SurroundWithFoam();
    ShowFootprints();
    std::vector<std::uint8_t> ends;
    std::ranges::transform(AimConeEnds(_obstacles, AimRays), std::back_inserter(ends), ShareToByte);
    if (!ends.empty()) _aimEnds->Write({0, 0}, {AimRays, 1}, ends);
}

void LevelDressing::MakeWay(const Sight& sight) {
    for (Garland& garland : _garlands)
        garland.MakeWay(sight);
    // Loose cover may have been destroyed since the last frame. It has to go first, because the
    // loops below, MayHide and ShowFootprints use the renderer without asking whether it is still
    // there.
    std::erase_if(_looseCover, [](const LooseCover& cover) { return !cover.Renderer; });
    for (LooseCover& cover : _looseCover)
        cover.MakeWay(sight);
    // Everything is asked before any cover moves, and the answers are merged for each piece. One
    // hidden view thus clears the whole piece at once, and not just the block that is in the way.
    std::map<int, Hiding> hiding; // by the piece of cover
    for (const Landmark& landmark : _landmarks)
        hiding[landmark.Piece] |= Hiding(landmark.Space, sight);
    for (const Obstacle& obstacle : _obstacles)
        hiding[obstacle.Piece] |= obstacle.Hides(sight);
    for (Landmark& landmark : _landmarks) {
        landmark.MakeWay(hiding[landmark.Piece], sight.Time);
    }
    for (Obstacle& obstacle : _obstacles) {
        obstacle.MakeWay(hiding[obstacle.Piece], sight);
        const std::uint8_t sunk = ShareToByte(obstacle.ShareSunk());
        auto& shown = _blocks[obstacle.Number];
        // The texture is written only if the byte has changed. Cover that stands still, or moves
        // by less than one step in 255, costs no upload.
        if (std::exchange(shown[0], sunk) != sunk) _blockMap->Write({obstacle.Number, 0}, {1, 1}, shown);
    }
    MainStage().Globals.SetFloat("Covered", MayHide(sight));
}

bool LevelDressing::MayHide(const Sight& sight) const {
    auto isBefore = [&](const LevelBlock& space) { return IsBefore(space, sight); };
    return std::ranges::any_of(_obstacles, isBefore, &Obstacle::Block) ||
           std::ranges::any_of(_landmarks, isBefore, &Landmark::Space) ||
           std::ranges::any_of(_looseCover, [&](const LooseCover& cover) {
               return cover.Renderer->IsRunning() && isBefore(cover.Space());
           });
}

void LevelDressing::ShowFootprints() {
    std::vector<std::pair<LevelBlock, float>> standing;
    auto show = [&](const LevelBlock& block, float gone) {
        constexpr float step = 0.4f; // what is higher above the floor lies on other cover, or flies
        if (gone == 0 || (_water && _water->Holds(block.Foot))) return;
        // Looks for a floor from 0.4 m above the foot down to 0.4 m below it. Cover with its foot
        // at 0.1 on a floor at 0 leaves a footprint; a crate at 1 m above the same floor doesn't.
        // Without any floor the comparison is false.
        if (FloorBelow(block.Foot + step * Math::Up) > block.Foot.y - step)
            standing.emplace_back(block, gone);
    };
    for (const Obstacle& obstacle : _obstacles)
        show(obstacle.Block, obstacle.Clear.Way);
    for (const LooseCover& cover : _looseCover)
        if (cover.Clear.Way > 0) show(cover.Space(), cover.Clear.Way);
    _footprints->Show(standing);
}

void LevelDressing::SurroundWithFoam() {
    for (const Obstacle& obstacle : _obstacles) {
        const LevelBlock& block = obstacle.Block;
        if (!block.IsCover() || !_water->Holds(block.Foot)) continue;
        // What lies there are boats, which are narrower at the water and have no corners: more foam would
        // look like a plate that they stand on.
        const glm::vec2 half = 0.4f * glm::vec2(block.Size.x, block.Size.z);
        // The shorter half becomes the radius, which leaves a line with round ends. A boat of 2 by
        // 5 m has halves of 0.8 and 2, so the radius is 0.8 and the line reaches 1.2 m to each
        // side.
        const float radius = std::min(half.x, half.y);
        _water->Surround(
            {{block.Foot.x, block.Foot.z}, half - radius, glm::radians(block.Yaw.Degrees), radius});
    }
}

// Call it once a frame: it also stores the eye, and a second call would find no way between the
// two and miss the cut. The stored eye starts at the origin, so the first frame usually counts as
// a cut.
Sight LevelDressing::LookFrom(const glm::vec3& eye) {
    // In a new picture, what is in the way has long made way.
    const bool isCut = glm::distance(eye, std::exchange(_eye, eye)) > Cut;
    return {eye, FollowedPlace(), isCut ? LongTime : FrameTime()};
}

void LevelDressing::Add(MeshRenderer& looseCover) {
    // Adding the same renderer again changes nothing, so callers needn't remember whether they
    // have done so.
    if (!std::ranges::count(_looseCover, &looseCover, &LooseCover::Renderer))
        _looseCover.push_back({&looseCover});
}

bool LevelDressing::StandsBetween(const glm::vec3& eye, const glm::vec3& place) const {
    return std::ranges::any_of(_obstacles, [&](const Obstacle& obstacle) {
        return !obstacle.Block.IsFloor() && obstacle.Block.Hides(eye, place);
    });
}

bool LevelDressing::CoverHides(const glm::vec3& eye, const glm::vec3& hero) const {
    auto hides = [&](const LevelBlock& space) { return PartsBehind(space, eye, hero).any(); };
    return std::ranges::any_of(
               _obstacles,
               [&](const Obstacle& obstacle) { return obstacle.Block.IsCover() && hides(obstacle.Block); }) ||
           std::ranges::any_of(_landmarks, hides, &Landmark::Space) ||
           std::ranges::any_of(_looseCover, [&](const LooseCover& cover) {
               return cover.Renderer && cover.Renderer->IsRunning() && hides(cover.Space());
           });
}

bool LevelDressing::AreInSight(const glm::vec3& hero, const glm::vec3& other) const {
    // Both ends are raised by this much. For heroes whose middles are at 1 m the line runs at 1.8
    // m, and cover 1.2 m high passes below it.
    const glm::vec3 head = 0.8f * Math::Up;
    return std::ranges::none_of(_obstacles, [&](const Obstacle& obstacle) {
        const LevelBlock& block = obstacle.Block;
        return !block.IsFloor() && block.Hides(hero + head, other + head, obstacle.Top - block.Foot.y);
    });
}

bool LevelDressing::StopsShot(const glm::vec3& from, const glm::vec3& end) const {
    constexpr float reach = 0.3f;
    // At most 0.3 m along the shot. A way of 6 m is scaled by 0.05, while a shorter way than 0.3 m
    // is used whole, and one of no length doesn't divide by zero.
    const glm::vec3 way = end - from, step = way * (reach / std::max(glm::length(way), reach));
    // Tests a short piece of the way on both sides of the end, since a shot may end just before
    // the surface that stopped it.
    auto isThere = [&](const LevelBlock& block) { return block.Hides(end - step, end + step); };
    return std::ranges::any_of(_obstacles, isThere, &Obstacle::Block) ||
           std::ranges::any_of(_looseCover, [&](const LooseCover& cover) {
               return cover.Renderer && isThere(cover.Space());
           });
}

bool LevelDressing::HidesLegs(const glm::vec3& eye, const glm::vec3& hero) const {
    return std::ranges::any_of(_obstacles, [&](const Obstacle& obstacle) {
        return obstacle.IsLookedOver(hero) &&
               obstacle.Block.Hides(eye, obstacle.Beside(hero) - 0.4f * Math::Up);
    });
}

bool LevelDressing::LeadsThroughLandmark(const glm::vec3& eye, const glm::vec3& place) const {
    return std::ranges::any_of(_landmarks,
                               [&](const Landmark& landmark) { return landmark.Space.Hides(eye, place); });
}

glm::vec3 LevelDressing::AwayFromWalls(glm::vec3 place, float room) const {
    for (bool isRamp : {true, false}) { // where there isn't room for both, he may lie on the ramp
        // Each block pushes on from where the one before has left the place. Ramps therefore come
        // first, and walls have the last word.
        for (const Obstacle& obstacle : _obstacles) {
            const LevelBlock& block = obstacle.Block;
            if (block.IsFloor() || (block.Is == Ramp) != isRamp || block.Foot.y > place.y) continue;
            // Who comes down beside it isn't thrown back at once.
            const float top = block.TopBeside({place.x, place.z}),
                        share = glm::clamp(2 * (top - place.y) / room, 0.f, 1.f);
            // The room grows with how far the block rises above the place. With a room of 0.5 m, a
            // top 0.1 m higher keeps 0.2 m clear, and from 0.25 m on it is the full room. The room
            // must be above zero, as it divides.
            const glm::vec2 clear = block.Avoid({place.x, place.z}, share * room);
            if (share > 0) place = {clear.x, place.y, clear.y};
        }
    }
    return place;
}

std::optional<float> LevelDressing::FloorBelow(const glm::vec3& place) const {
    std::optional<float> highest;
    for (int i : _floors.At(place)) {
        const std::optional<float> floor = _obstacles[std::size_t(i)].FloorAt({place.x, place.z});
        // Floors above the place are passed over, so that under a deck the ground is found. An
        // empty optional is less than any height, so the first floor found replaces it.
        if (floor && *floor <= place.y) highest = std::max(highest, floor);
    }
    return highest;
}

std::optional<Color> LevelDressing::ColorBelow(const glm::vec3& place) const {
    constexpr float reach = 0.55f;
    // Built at the first question and kept, as sorting the triangles into grids is needed only if
    // somebody asks for a colour.
    if (_colors.empty())
        for (const Model* floors : {&_models.Ground, &_models.Decks, &_models.Floors})
            _colors.emplace_back(&floors->Triangles(), SpacesOf(floors->Triangles()));
    std::optional<Color> found;
    // Triangles have to beat this height, so a floor 0.55 m or more below the place gives no
    // colour.
    float highest = place.y - reach;
    for (const auto& [mesh, triangles] : _colors) {
        for (int triangle : triangles.At(place)) {
            const auto corner = mesh->Indices.begin() + 3 * triangle;
            const MeshVertex& first = mesh->Vertices[corner[0]];
            const glm::vec3 &a = first.Position, &b = mesh->Vertices[corner[1]].Position,
                            &c = mesh->Vertices[corner[2]].Position;
            // Twice the area of the triangle between an edge and the place, seen from above. Its
            // sign tells on which side of the edge the place lies.
            auto side = [&](const glm::vec3& from, const glm::vec3& to) {
                return (to.x - from.x) * (place.z - from.z) - (to.z - from.z) * (place.x - from.x);
            };
            const float ab = side(a, b), bc = side(b, c), ca = side(c, a), whole = ab + bc + ca;
            // Inside, all three have the same sign. Which sign that is depends on the winding, so
            // triangles of either winding are found.
            const bool isInside = (ab > 0) == (bc > 0) && (bc > 0) == (ca > 0);
            // A triangle that is upright or has no area covers nothing from above, and its height
            // would be a division by almost zero.
            if (!isInside || std::abs(whole) < 1e-6f) continue;
            // Each corner weighs as much as the area opposite it. With a at (0, 0), b at (1, 0)
            // and c at (0, 1) in x and z, the place (0.25, 0.25) has bc = 0.5 and ab = ca = 0.25.
            // If only b is 1 m high, the height there is 0.25 m.
            const float height = (bc * a.y + ca * b.y + ab * c.y) / whole;
            if (height > place.y || height <= highest) continue;
            highest = height;
            // The colour of the first corner stands for the whole triangle; nothing is blended
            // between corners.
            found = Color::Unpack(first.Color);
        }
    }
    return found;
}

} // namespace Quarvel
