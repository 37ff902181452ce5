#include "presentation/world/level_dressing.h"

#include "engine/math/numbers.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"
#include "presentation/world/floor_painting.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

REGISTER_CONTENT(LevelDressing);

namespace {

constexpr float TexelsPerMetre = 4;
constexpr float HeightSteps = 64; // a metre
constexpr int AimRays = 64;
constexpr float SeamWidth = 0.04f;
constexpr int MostBlocks = 256; // of which a vertex can say the number
constexpr float OpeningTime = 0.15f;
constexpr float Window = 1.4f, // metres about the hero
    LandmarkWindow = 1.9f,     // or it would hide those around him, too
    WholeWindow = 12;          // the shader's widest; nothing is left of the block
constexpr float SinkingTime = 0.3f, FadingTime = 0.3f;
constexpr float Cut = 1.5f;                                 // metres of the eye's way in a frame
constexpr float Shrinking = 0.9f;                           // of what sinks
constexpr float LandmarkWidth = 3;                          // metres
constexpr float CrowdingDistance = 2, FarthestFading = 100; // metres from the camera
constexpr float LandmarkDistance = 2.6f;                    // metres before the hero
constexpr float LandmarkRoom = 5.5f;                        // metres before the eye, when it follows nobody
constexpr float CrowdingLandmark = 4;                       // metres before it, too, for what is solid
constexpr float RoofMiddle = 2.2f;                          // metres about it
constexpr float RoofRoom = 2.5f;                            // metres about the eye
constexpr float GarlandRoom = 3;                            // metres about the eye

/// To the right of who looks that way.
glm::vec3 Beside(const glm::vec3& look) {
    return glm::normalize(glm::vec3(look.z + 1e-4f, 0, -look.x));
}

/// A part of the hero, so many metres beside and above his middle, as it looks from behind.
glm::vec3 OnSight(const glm::vec3& eye, const glm::vec3& hero, glm::vec2 place) {
    const glm::vec3 look = hero - eye, beside = Beside(look),
                    part = hero + place.x * beside + glm::vec3(0, place.y, 0);
    return part + 0.4f * glm::normalize(eye - part);
}

/// Whether it is so near that it would fill much of the picture, even beside the hero.
bool Crowds(const LevelBlock& block, const glm::vec3& eye) {
    return block.Top() + 1 > eye.y && block.DistanceTo({eye.x, eye.z}) < CrowdingDistance;
}

/// Whether he has turned his back on it, so that its top would fill the foot of the picture. What is gone
/// stays so for some degrees more, or it would flicker.
bool LiesBehind(const LevelBlock& block, const glm::vec3& eye, const glm::vec3& hero, bool isGone) {
    const glm::vec2 from = block.ToLocal({eye.x, eye.z}), way = block.ToLocal({hero.x, hero.z}) - from;
    return from.y * (from.y + way.y) < 0 && std::abs(way.y) > (isGone ? 0.8f : 1) * std::abs(way.x);
}

/// Seen from above.
float DistanceToWay(const glm::vec3& place, const glm::vec3& from, const glm::vec3& to) {
    const glm::vec2 way(to.x - from.x, to.z - from.z), there(place.x - from.x, place.z - from.z);
    const float share = glm::dot(there, way) / std::max(glm::dot(way, way), 1e-5f);
    return glm::distance(there, glm::clamp(share, 0.f, 1.f) * way);
}

/// The number of the nearest one that opens.
int BlockAt(const std::vector<LevelBlock>& blocks, const glm::vec3& place) {
    auto distance = [&](const LevelBlock& block) {
        if (block.Is == Ground || block.Is == Stage || Sinks(block)) return std::numeric_limits<float>::max();
        const float height = place.y - glm::clamp(place.y, block.Foot.y, block.Top());
        return glm::length(glm::vec2(block.DistanceTo({place.x, place.z}), height));
    };
    return int(std::ranges::min_element(blocks, {}, distance) - blocks.begin());
}

/// How far something sinks, before this is eased, until its roof is where one can stand.
float StoopedFor(float roof, float top) {
    const float sunk = glm::max(1 - top / roof, 0.f) / (1 + Shrinking);
    return 0.5f - std::sin(std::asin(1 - 2 * sunk) / 3); // of smoothstep() the reverse
}

/// Where a block stands that moves by itself, as against its place. It shrinks as it sinks, or its top would
/// pass before the eye.
void Move(SceneObject& bone, const LevelBlock& block, const BlockMotion& motion, float phase, float sunk) {
    const double time = MainLoop().Clock.Time;
    const auto turn = float(std::fmod(motion.Turn * time, 360)),
               share = float(std::fmod(time / motion.Time, 1));
    bone.LocalRotation = glm::angleAxis(glm::radians(turn), glm::vec3(0, 1, 0));
    bone.LocalScale = glm::vec3(1 - Shrinking * sunk);
    bone.LocalPosition = block.Foot - bone.LocalScale * (bone.LocalRotation * block.Foot);
    bone.LocalPosition.y +=
        motion.Rise * std::sin(glm::two_pi<float>() * (share + phase)) - block.Size.y * sunk;
}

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

} // namespace

void LevelDressing::OnCreate() {
    const std::vector<LevelBlock> blocks = FindLevelBlocks(*Level);
    if (blocks.size() > MostBlocks)
        throw std::runtime_error(fmt::format("{0} has more than {1} blocks", Level->Path(), MostBlocks));
    for (std::size_t i = 0; i < blocks.size(); i++) {
        DressBlock(i, blocks, *this, _models);
        Obstacle& obstacle = _obstacles.emplace_back(SeenBlock(blocks[i], *this), MotionOf(blocks[i]));
        obstacle.Top = blocks[i].Top();
        if (LookOf(blocks[i])) obstacle.Stooped = StoopedFor(obstacle.Block.Size.y, blocks[i].Size.y);
    }
    for (const ModelShape& fixture : Fixtures)
        _models.Walls.Shapes.emplace_back(fixture).Number = BlockAt(blocks, fixture.Position);
    for (MeshRenderer* renderer : Object().FindAllInTree<MeshRenderer>(Inactive::Include))
        if (renderer->SharedMaterial() == Assets::Load<Material>("Materials/Garlands")) Hang(*renderer, true);
    if (Floor) _models.Floors.Shapes.emplace_back().Model = Floor;
    if (Scenery) _scenery.Shapes.emplace_back().Model = Scenery;

    MeshRenderer &ground = Show(_models.Ground, "Ground", Shadows::Off),
                 &coveredGround = Show(_models.CoveredGround, "Ground", Shadows::Off);
    if (GroundMaterial) ground.Materials = {GroundMaterial};
    coveredGround.Materials = {nullptr};
    MeshRenderer &decks = Show(_models.Decks, "Decks", Shadows::Off),
                 &walls = Show(_models.Walls, "Walls", Shadows::On),
                 &westWalls = Show(_models.SinkingWalls[0], "Walls", Shadows::On),
                 &eastWalls = Show(_models.SinkingWalls[1], "Walls", Shadows::On),
                 &pennants = Show(_models.Pennants, "Scenery", Shadows::On);
    auto carve = [](MeshRenderer& floor, const TileRelief& tiles) {
        const float width = SeamWidth * tiles.Parts / tiles.Side * (tiles.IsDiagonal ? std::sqrt(2.f) : 1);
        floor.Overrides.SetVector("_Relief", {tiles.Parts, tiles.IsDiagonal, width / 2, tiles.Depth});
    };
    carve(ground, GroundTiles);
    carve(coveredGround, GroundTiles);
    carve(decks, DeckTiles);
    MeshRenderer& floors = Show(_models.Floors, "Floors", Shadows::Off);
    _floors = {&ground, &coveredGround, &floors, &decks};
    for (Model& garland : _models.Garlands)
        Hang(Show(garland, "Garlands", Shadows::Off), false); // seen from above they hide nothing
    Show(_scenery, "Scenery", Shadows::Off);

    pennants.Overrides.SetFloat("ClearTo", 0.1f); // they sink instead
    for (std::size_t i = 0; i < blocks.size(); i++) {
        if (!Sinks(blocks[i])) continue;
        Obstacle& obstacle = _obstacles[i];
        obstacle.Opens = std::min(blocks[i].Size.x, blocks[i].Size.z) > LandmarkWidth; // a landmark stays
        for (MeshRenderer* renderer : {blocks[i].Foot.x > 0 ? &eastWalls : &westWalls, &pennants})
            obstacle.Bones.push_back(&renderer->Object().AddChild(std::to_string(i)));
    }
    _aimEnds = std::make_unique<Texture>(glm::ivec2(AimRays, 1), Texture::Format::Red);
    MainStage().Globals.SetTexture("AimConeEnds", _aimEnds.get());
    _windows = std::make_unique<Texture>(glm::ivec2(MostBlocks, 1), Texture::Format::Red);
    std::array<std::uint8_t, MostBlocks> feet{};
    for (std::size_t i = 0; i < blocks.size(); i++)
        feet[i] = static_cast<std::uint8_t>(255 * glm::clamp(1 - blocks[i].Foot.y / 4, 0.f, 1.f) + 0.5f);
    _feet = std::make_unique<Texture>(glm::ivec2(MostBlocks, 1), Texture::Format::Red);
    _feet->Write({0, 0}, {MostBlocks, 1}, feet);
    for (MeshRenderer* renderer : {&walls, &westWalls, &eastWalls, &decks}) {
        renderer->Overrides.SetTexture("_Windows", _windows.get());
        renderer->Overrides.SetTexture("_Feet", _feet.get());
    }
    const auto openWalls = Assets::Load<Material>("Materials/OpenWalls");
    _opening = {{&walls, openWalls},
                {&westWalls, openWalls},
                {&eastWalls, openWalls},
                {&decks, Assets::Load<Material>("Materials/OpenDecks")},
                {&coveredGround, ground.Materials.front()}};
    DrawMaps(blocks);
}

void LevelDressing::Hang(MeshRenderer& renderer, bool isLandmark) {
    const Bounds bounds = renderer.WorldBounds();
    if (bounds.IsEmpty()) return;
    // Like a gate or a roof, a little wider than it is, and higher than any eye.
    glm::vec3 size = bounds.Size() + glm::vec3(0, 20, 0);
    auto [narrow, wide] = size.x < size.z ? std::tie(size.x, size.z) : std::tie(size.z, size.x);
    const bool isRound = narrow > 0.9f * wide;
    wide += 1;
    narrow = isRound ? wide : std::max(narrow / 2, 1.f);
    Garland& garland = _garlands.emplace_back();
    garland.Renderer = &renderer;
    garland.Place.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    garland.Place.Size = size;
    garland.Place.IsRound = isRound;
    garland.IsLandmark = isLandmark;
    garland.Window = renderer.Overrides.GetFloat("_Window");
}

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

void LevelDressing::DrawMaps(const std::vector<LevelBlock>& blocks) {
    Bounds ground;
    for (const LevelBlock& block : blocks)
        if (block.Is == Ground) ground.Add(Bounds::Around(block.Foot, block.Size));
    if (ground.IsEmpty()) throw std::runtime_error(Level->Path() + " has no ground");
    const glm::vec2 corner(ground.Min.x, ground.Min.z);
    const glm::vec2 size(ground.Size().x, ground.Size().z);
    _paint = std::make_unique<Texture>(PaintFloors(blocks, *this, corner, size));
    _heights = DrawMap(corner, size * TexelsPerMetre, [&](glm::vec2 place) {
        return FloorAt(blocks, place).value_or(0) * HeightSteps / 255;
    });
    ShaderValues& globals = MainStage().Globals;
    globals.SetTexture("FloorHeights", _heights.get());
    globals.SetTextureScale("FloorHeights", glm::vec2(TexelsPerMetre));
    globals.SetTextureOffset("FloorHeights", -corner * TexelsPerMetre);
    for (MeshRenderer* renderer : Object().FindAllInTree<MeshRenderer>(Inactive::Include))
        renderer->Overrides.SetVector("_Arena", {corner, ground.Max.x, ground.Max.z});
    for (MeshRenderer* renderer : _floors) {
        renderer->Overrides.SetTexture("_Paint", _paint.get());
        renderer->Overrides.SetTextureScale("_Paint", 1.f / size);
        renderer->Overrides.SetTextureOffset("_Paint", -corner / size);
    }
}

void LevelDressing::OnLateUpdate() {
    const ShaderValues& globals = MainStage().Globals;
    const Camera* camera = Camera::Main();
    const bool hasHero = camera && globals.Has("LocalCharacterPos");
    const glm::vec3 eye = camera ? camera->Object().Position() : glm::vec3(0),
                    hero = hasHero ? glm::vec3(globals.GetVector("LocalCharacterPos")) : glm::vec3(0);
    const float sight = glm::distance(glm::vec2(eye.x, eye.z), glm::vec2(hero.x, hero.z));
    // In a new picture, what is in the way has long made way.
    const float time = glm::distance(eye, std::exchange(_eye, eye)) > Cut ? 1 : FrameTime();
    const bool isDown = hasHero && IsDown(hero);
    // Head and shins, seen from behind. Lower ones would lie in the ground, and for an arm alone a wall would
    // open by a sliver; what sinks makes way for half of him. While he is down, he is as wide as he is long.
    const std::array parts =
        isDown ? std::array{OnSight(eye, hero, {0.8f, 0.2f}), OnSight(eye, hero, {-0.8f, 0.2f})}
               : std::array{OnSight(eye, hero, {0, 0.8f}), OnSight(eye, hero, {0, -0.7f})};
    const std::array halves{OnSight(eye, hero, {0.15f, 0}), OnSight(eye, hero, {-0.15f, 0})};
    auto isInTheWay = [&](const Garland& garland) {
        if (!camera || !(hasHero || garland.IsLandmark)) return false;
        const float more = garland.Left < 1 ? 0.3f : 0; // or it would flicker
        auto isNear = [&](float room) { return garland.Place.DistanceTo({eye.x, eye.z}) < room + more; };
        // Of a roof, a window is enough unless one looks through its middle.
        if (garland.Window > 0)
            return isNear(RoofRoom) ||
                   (hasHero && DistanceToWay(garland.Place.Foot, eye, hero) < RoofMiddle + more);
        if (!hasHero) return isNear(LandmarkRoom);
        return garland.Place.Hides(eye, hero) ||
               isNear(garland.IsLandmark ? sight - LandmarkDistance : GarlandRoom);
    };
    for (Garland& garland : _garlands) {
        // Behind him all of it goes, as its border does.
        const bool isBehind =
            hasHero && !garland.IsLandmark && LiesBehind(garland.Place, eye, hero, garland.Left < 0);
        const float left = isBehind ? -1.f : isInTheWay(garland) ? 0.f : 1.f;
        garland.Left = Math::MoveTowards(garland.Left, left, time / FadingTime);
        garland.Renderer->Overrides.SetFloat("_Left", garland.Left);
        // A picture costs more while anything in it fades. Pieces of a garland may also do so once it has
        // made way.
        const bool hasWindow =
            hasHero && garland.Window > 0 && garland.Place.DistanceTo({hero.x, hero.z}) < garland.Window;
        const bool isFading = (garland.Left < 1 || hasWindow) && garland.Left > (garland.IsLandmark ? 0 : -1);
        garland.Renderer->Overrides.SetFloat("ClearTo", isFading ? FarthestFading : 0);
    }
    auto hidesHero = [&](const Obstacle& obstacle) {
        const LevelBlock& block = obstacle.Block;
        auto hides = [&](const glm::vec3& part) { return block.Hides(eye, part); };
        // Who stands before a landmark may be below its eaves.
        if (obstacle.Opens && !obstacle.Bones.empty() &&
            glm::dot((hero - block.Foot) * glm::vec3(1, 0, 1), eye - hero) > 0)
            return false;
        return hasHero && block.Is != Ground && block.Is != Stage &&
               (std::ranges::any_of(parts, hides) || (!obstacle.Opens && std::ranges::any_of(halves, hides)));
    };
    auto goesWhole = [&](const Obstacle& obstacle) {
        const LevelBlock& block = obstacle.Block;
        const bool isGone = obstacle.Window > LandmarkWindow;
        if (hasHero) return block.Is == Border && !LookOf(block) && LiesBehind(block, eye, hero, isGone);
        return camera && obstacle.Opens && !obstacle.Bones.empty() &&
               block.DistanceTo({eye.x, eye.z}) < CrowdingLandmark + 0.5f * isGone;
    };
    for (std::size_t i = 0; i < _obstacles.size(); i++) {
        Obstacle& obstacle = _obstacles[i];
        const bool hasMadeWay = obstacle.Sunk > 0 || obstacle.Window > 0;
        bool isInTheWay = hidesHero(obstacle) || (isDown && hasMadeWay); // he may roll a little
        // Windows are about him, so there are none without him.
        if (!obstacle.Bones.empty() && camera && (hasHero || !obstacle.Opens))
            isInTheWay |= Crowds(obstacle.Block, eye);
        if (goesWhole(obstacle))
            Open(obstacle, i, WholeWindow, time);
        else if (obstacle.Opens)
            Open(obstacle, i, !isInTheWay ? 0 : obstacle.Bones.empty() ? Window : LandmarkWindow, time);
        if (obstacle.Bones.empty()) continue;
        const bool carriesHero =
            hasHero && hero.y > obstacle.Top && obstacle.Block.DistanceTo({hero.x, hero.z}) == 0;
        const float sunk = carriesHero ? obstacle.Stooped : isInTheWay && !obstacle.Opens;
        obstacle.Sunk = Math::MoveTowards(obstacle.Sunk, sunk, time / SinkingTime);
        for (SceneObject* bone : obstacle.Bones)
            Move(*bone, obstacle.Block, obstacle.Motion, 0.37f * float(i),
                 glm::smoothstep(0.f, 1.f, obstacle.Sunk));
    }
    EndAimCone();
    for (const auto& [renderer, material] : _opening) {
        renderer->Materials.resize(1);
        const bool moves = !renderer->Object().Children().empty();
        if (std::ranges::any_of(_obstacles, [&](const Obstacle& obstacle) {
                return obstacle.Window > 0 && obstacle.Window < WholeWindow &&
                       moves == !obstacle.Bones.empty();
            }))
            renderer->Materials.push_back(material);
    }
}

void LevelDressing::EndAimCone() {
    const ShaderValues& globals = MainStage().Globals;
    const glm::vec4 size = globals.GetVector("AimConeSize"), middle = globals.GetVector("AimConePosition");
    if (globals.GetFloat("AimConeEnabled") == 0 || size.y <= 0) return;
    const float reach = size.y, opening = std::min(15 * size.x / reach, 180.f),
                yaw = globals.GetFloat("AimConeRotation") + 180, muzzle = middle.y + 0.2f;
    auto ahead = [&](float turn) {
        return glm::vec2(std::sin(glm::radians(yaw + turn)), std::cos(glm::radians(yaw + turn)));
    };
    const glm::vec2 tip = glm::vec2(middle.x, middle.z) - reach / 2 * ahead(0);
    std::vector<const LevelBlock*> walls, ramps;
    for (const Obstacle& obstacle : _obstacles) {
        const LevelBlock& block = obstacle.Block;
        if (block.Is == Ground || block.Is == Stage || block.DistanceTo(tip) > reach) continue;
        if (block.Is == Ramp)
            ramps.push_back(&block);
        else if (block.Foot.y < muzzle && obstacle.Top > muzzle)
            walls.push_back(&block);
    }
    std::array<std::uint8_t, AimRays> ends{};
    for (int i = 0; i < AimRays; i++) {
        const glm::vec2 end = tip + reach * ahead(opening * (2 * (float(i) + 0.5f) / AimRays - 1));
        auto entry = [&](const LevelBlock* block) { return block->Entry(tip, end).value_or(1); };
        float left = 1, up = 1;
        for (const LevelBlock* ramp : ramps)
            up = std::min(up, entry(ramp));
        for (const LevelBlock* wall : walls) // but a platform may be where a ramp leads to
            if (const float share = entry(wall); wall->Is != Platform || share < up)
                left = std::min(left, share);
        ends[i] = static_cast<std::uint8_t>(255 * left + 0.5f);
    }
    _aimEnds->Write({0, 0}, {AimRays, 1}, ends);
}

bool LevelDressing::IsDown(const glm::vec3& hero) const {
    constexpr float lowestStance = 0.6f; // of his middle
    const auto floor = FloorAt(_obstacles | std::views::transform(&Obstacle::Block), {hero.x, hero.z});
    return std::abs(hero.y - floor.value_or(0)) < lowestStance;
}

bool LevelDressing::StandsBetween(const glm::vec3& eye, const glm::vec3& place) const {
    return std::ranges::any_of(_obstacles, [&](const Obstacle& obstacle) {
        const LevelBlock& block = obstacle.Block;
        return block.Is != Ground && block.Is != Stage && block.Hides(eye, place);
    });
}

bool LevelDressing::LeadsThroughLandmark(const glm::vec3& eye, const glm::vec3& place) const {
    return std::ranges::any_of(_garlands, [&](const Garland& garland) {
        return garland.IsLandmark && garland.Place.Hides(eye, place);
    });
}

glm::vec3 LevelDressing::AwayFromWalls(glm::vec3 place, float room) const {
    for (bool isRamp : {true, false}) { // where there isn't room for both, he may lie on the ramp
        for (const Obstacle& obstacle : _obstacles) {
            const LevelBlock& block = obstacle.Block;
            const bool isWall = block.Is != Ground && block.Is != Stage;
            if (!isWall || (block.Is == Ramp) != isRamp || block.Foot.y > place.y) continue;
            // Who comes down beside it isn't thrown back at once.
            const float top = block.TopBeside({place.x, place.z}),
                        share = glm::clamp(2 * (top - place.y) / room, 0.f, 1.f);
            const glm::vec2 clear = block.Avoid({place.x, place.z}, share * room);
            if (share > 0) place = {clear.x, place.y, clear.y};
        }
    }
    return place;
}

std::optional<float> LevelDressing::FloorBelow(const glm::vec3& place) const {
    std::optional<float> highest;
    for (const Obstacle& obstacle : _obstacles) {
        const std::optional<float> floor = obstacle.Block.FloorAt({place.x, place.z});
        if (floor && *floor <= place.y) highest = std::max(highest, floor);
    }
    return highest;
}

void LevelDressing::Open(Obstacle& obstacle, std::size_t number, float window, float time) {
    const float speed = std::max({window, obstacle.Window, Window}) / OpeningTime;
    const float before =
        std::exchange(obstacle.Window, Math::MoveTowards(obstacle.Window, window, speed * time));
    if (obstacle.Window == before) return;
    _windows->Write({number, 0}, {1, 1},
                    std::array{static_cast<std::uint8_t>(255 * obstacle.Window / WholeWindow + 0.5f)});
}

} // namespace Quarvel
