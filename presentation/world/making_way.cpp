#include "presentation/world/making_way.h"

#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float SinkingTime = 0.3f;   // seconds
constexpr float FadingTime = 0.2f;    // in which one hardly sees the layers of a landmark through each other
constexpr float KerbHeight = 0.3f;    // of what a border leaves
constexpr float Shrinking = 0.9f;     // of what sinks
constexpr float FarthestFading = 100; // metres from the eye

// Room about the eye, in metres
constexpr float BlockRoom = 2, GarlandRoom = 3;
constexpr float RoofRoom = 8;        // of which its wider frame takes some
constexpr float LandmarkRoom = 5.5f; // when it follows nobody
constexpr float GateRoom = 11.5f;    // for its top: who stands below it looks from as far away

constexpr float LandmarkDistance = 2.6f; // metres before the hero
constexpr float FarLook = 11;            // metres to him, seen from above
constexpr float BeforeRoof = 0.9f;       // metres from there to its middle
constexpr float SameMiddle = 0.5f;       // metres between what belongs together
constexpr float PieceSize = 0.4f;        // metres, of a gate's surface
constexpr float Opening = 2;             // metres about him, and a little more

glm::vec2 OnGround(const glm::vec3& place) {
    return {place.x, place.z};
}

bool HidesAny(const LevelBlock& block, const glm::vec3& eye, const std::vector<glm::vec3>& places) {
    return std::ranges::any_of(places, [&](const glm::vec3& place) { return block.Hides(eye, place); });
}

/// Whether it is so near that it would fill much of the picture, even beside the hero.
bool Crowds(const LevelBlock& block, const glm::vec3& eye) {
    return block.Top() + 1 > eye.y && block.DistanceTo(OnGround(eye)) < BlockRoom;
}

/// Whether he has turned his back on it, so that its top would fill the foot of the picture. One that he
/// stands at also hides his feet when he looks half along it. What is gone stays so a little longer, or it
/// would flicker.
bool LiesBehind(const LevelBlock& block, const Sight& sight, bool isGone) {
    if (sight.Heroes.empty()) return false;
    const glm::vec2 from = block.ToLocal(OnGround(sight.Eye)),
                    to = block.ToLocal(OnGround(sight.Heroes.front())), way = glm::abs(to - from);
    const bool standsAtIt = std::abs(to.y) < (isGone ? 2.5f : 1.8f);
    return from.y * to.y < 0 && way.y > (isGone ? 0.8f : 1) * (standsAtIt ? 0.45f : 1) * way.x;
}

/// A place on each piece of it.
std::vector<glm::vec3> SurfaceOf(const MeshRenderer& renderer) {
    std::vector<glm::vec3> places;
    for (const MeshVertex& vertex : renderer.Model->Triangles().Vertices) {
        const glm::vec3 place = renderer.Object().WorldMatrix() * glm::vec4(vertex.Position, 1);
        auto isNear = [&](const glm::vec3& other) { return glm::distance(place, other) < PieceSize; };
        if (std::ranges::none_of(places, isNear)) places.push_back(place);
    }
    return places;
}

} // namespace

Sight::Sight(const glm::vec3& eye, const glm::vec3& hero, const glm::vec3& toEnemy, bool isDown)
    : Eye(eye), Heroes{hero}, IsDown(isDown) {
    const glm::vec3 look = hero - eye, beside = glm::normalize(glm::vec3(look.z + 1e-4f, 0, -look.x));
    auto part = [&](const glm::vec3& middle, float aside, float above) {
        const glm::vec3 place = middle + aside * beside + glm::vec3(0, above, 0);
        return place + 0.4f * glm::normalize(eye - place);
    };
    // Before his legs things stay, as he is drawn over them. While he is down, he is as wide as he is long.
    Parts = {part(hero, 0.15f, 0), part(hero, -0.15f, 0)};
    if (isDown)
        Parts.insert(Parts.end(), {part(hero, 0.8f, 0.2f), part(hero, -0.8f, 0.2f)});
    else
        Parts.push_back(part(hero, 0, 0.8f));
    if (toEnemy == glm::vec3(0)) return;
    Heroes.push_back(hero + toEnemy);
    for (float above : {0.8f, 0.2f}) // he may lie on the floor
        Parts.push_back(part(Heroes.back(), 0, above));
}

bool Sight::IsClose() const {
    return !Heroes.empty() && glm::distance(OnGround(Eye), OnGround(Heroes.front())) < FarLook;
}

void Obstacle::MakeWay(const Sight& sight) {
    auto sink = [&](float share) { Sunk = Math::MoveTowards(Sunk, share, sight.Time / SinkingTime); };
    if (IsBorder()) sink(LiesBehind(Block, sight, Sunk > 0));
    if (!Sinks()) return;
    if (Roof) Faded = 1 - Roof->Left;
    sink(CarriesHero(sight) ? Stooped : !Roof && IsInTheWay(sight));
    Move();
}

bool Obstacle::CarriesHero(const Sight& sight) const {
    return !sight.Heroes.empty() && sight.Heroes.front().y > Top &&
           Block.DistanceTo(OnGround(sight.Heroes.front())) == 0;
}

bool Obstacle::IsInTheWay(const Sight& sight) const {
    if (sight.IsDown && Sunk > 0) return true; // he may roll a little
    return HidesAny(Block, sight.Eye, sight.Parts) || Crowds(Block, sight.Eye);
}

float Obstacle::Lowered() const {
    return IsBorder() ? glm::smoothstep(0.f, 1.f, Sunk) * (LevelBlock::BorderTop - KerbHeight) : 0;
}

std::optional<float> Obstacle::FloorAt(glm::vec2 place) const {
    const std::optional<float> seen = Block.FloorAt(place);
    return seen ? std::optional(std::min(*seen, Top)) : std::nullopt;
}

/// To where it is at this moment, as against its place. It shrinks as it sinks, or its top would pass before
/// the eye.
void Obstacle::Move() const {
    const double time = MainLoop().Clock.Time;
    const auto turn = float(std::fmod(Motion.Turn * time, 360)),
               share = float(std::fmod(time / Motion.Time, 1));
    const float phase = 0.37f * float(Number), sunk = glm::smoothstep(0.f, 1.f, Sunk);
    for (SceneObject* bone : Bones) {
        bone->LocalRotation = glm::angleAxis(glm::radians(turn), glm::vec3(0, 1, 0));
        bone->LocalScale = glm::vec3(Faded == 1 ? 0 : 1 - Shrinking * sunk); // its shadow goes, too
        bone->LocalPosition = Block.Foot - bone->LocalScale * (bone->LocalRotation * Block.Foot);
        bone->LocalPosition.y +=
            Motion.Rise * std::sin(glm::two_pi<float>() * (share + phase)) - Block.Size.y * sunk;
    }
}

Garland::Garland(MeshRenderer& renderer, Kind kind)
    : Renderers(renderer.Object().FindAllInTree<MeshRenderer>(Inactive::Include)), Is(kind),
      Room(renderer.Overrides.GetFloat("_GoneWithin")) {
    const Bounds bounds = renderer.WorldBounds();
    // Like a gate or a roof, a little wider than it is, and higher than any eye.
    glm::vec3 size = bounds.Size() + glm::vec3(0, 20, 0);
    auto [narrow, wide] = size.x < size.z ? std::tie(size.x, size.z) : std::tie(size.z, size.x);
    const bool isRound = narrow > 0.9f * wide,
               isUpright = narrow < 0.5f * wide; // a lantern on its crook isn't, however it is turned
    wide += 1;
    narrow = isRound ? wide : std::max(narrow / 2, 1.f);
    if (Is == Arch && isUpright) {
        Is = Gate;
        Surface = SurfaceOf(renderer);
        renderer.Overrides.SetFloat("Opacity", 1); // or it would fade as a whole where the eye is below it
        Whole = renderer.Materials;
        Opened = {Assets::Load<Material>("Materials/OpenGarlands"),
                  Assets::Load<Material>("Materials/GlassGarlands")};
    }
    Place.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    Place.Size = size;
    Place.IsRound = isRound;
}

bool Garland::HangsAbove(const glm::vec3& place) const {
    return IsLandmark() && glm::distance(OnGround(Place.Foot), OnGround(place)) < SameMiddle;
}

void Garland::MakeWay(const Sight& sight) {
    if (Is == Gate) {
        const bool isClose = sight.IsClose();
        Renderers.front()->Materials = isClose && BarsSight(sight) ? Opened : Whole;
        Left = Math::MoveTowards(Left, !isClose || !IsInTheWay(sight), sight.Time / FadingTime);
        for (MeshRenderer* top : Renderers | std::views::drop(1))
            top->Overrides.SetFloat("Opacity", Left);
        return;
    }
    const bool isInTheWay = IsInTheWay(sight);
    // A landmark that has begun to fade is gone before it comes back.
    Rest = isInTheWay ? (IsLandmark() ? FadingTime : 0) : std::max(Rest - sight.Time, 0.f);
    float left = isInTheWay || Rest > 0 ? 0 : 1;
    if (!IsLandmark() && LiesBehind(Place, sight, Left < 0)) left = -1; // as its border
    Left = Math::MoveTowards(Left, left, sight.Time / FadingTime);
    // A picture costs more while anything in it loses points, as only pieces of bunting do.
    const bool isFading = !IsLandmark() && Left < 1 && Left > -1;
    for (MeshRenderer* renderer : Renderers) {
        renderer->Overrides.SetFloat("_Left", Shown());
        // Others just get thinner.
        if (renderer->SharedMaterial()->Order >= Material::FirstTranslucentOrder) continue;
        renderer->Overrides.SetFloat("ClearTo", isFading ? FarthestFading : 0);
        renderer->Overrides.SetFloat("Opacity", IsLandmark() ? Shown() : 1);
    }
}

bool Garland::IsInTheWay(const Sight& sight) const {
    const float more = Left < 1 ? 0.3f : 0; // or it would flicker
    auto isNear = [&](float room) { return Place.DistanceTo(OnGround(sight.Eye)) < room + more; };
    if (sight.Heroes.empty()) return IsLandmark() && isNear(LandmarkRoom);
    const glm::vec3& hero = sight.Heroes.front();
    const float toHero = glm::distance(OnGround(sight.Eye), OnGround(hero));
    switch (Is) {
    case Bunting:
        return isNear(GarlandRoom) || HidesAny(Place, sight.Eye, sight.Heroes);
    case Arch:
        // It changes with where he is, and hardly with where he looks, or it would blink.
        if (sight.IsClose())
            return isNear(Room) || HidesAny(Place, sight.Eye, sight.Heroes) ||
                   Place.DistanceTo(OnGround(hero)) < Room + 3 * more;
        [[fallthrough]];
    case Landmark:
        return isNear(toHero - LandmarkDistance) || HidesAny(Place, sight.Eye, sight.Heroes);
    case Gate: // its top, which is a landmark for who runs towards it
        return isNear(GateRoom + 2 * more);
    case Roof:
        break;
    }
    // It is seen whole only by who stands before it: beside him and at his back it would lie across the
    // picture. Below its eaves he is seen, so only the look above them counts.
    const float beyondHero = glm::dot(OnGround(Place.Foot - hero), OnGround(hero - sight.Eye)) / toHero;
    return (isNear(RoofRoom) && beyondHero < BeforeRoof + more) ||
           std::ranges::any_of(sight.Heroes, [&](const glm::vec3& place) {
               const float aboveEaves = (sight.Eye.y - Place.Foot.y) / (sight.Eye.y - place.y);
               return Place.Hides(sight.Eye, glm::mix(sight.Eye, place, glm::clamp(aboveEaves, 0.f, 1.f)));
           });
}

bool Garland::BarsSight(const Sight& sight) const {
    return std::ranges::any_of(Surface, [&](const glm::vec3& place) {
        auto isBefore = [&](const glm::vec3& hero) {
            const glm::vec3 way = hero - sight.Eye;
            const float share = glm::dot(place - sight.Eye, way) / glm::dot(way, way);
            return share > 0 && share < 1 && glm::distance(place, sight.Eye + share * way) < share * Opening;
        };
        return glm::distance(place, sight.Eye) < Room || std::ranges::any_of(sight.Heroes, isBefore);
    });
}

float StoopedFor(float roof, float top) {
    const float sunk = glm::max(1 - top / roof, 0.f) / (1 + Shrinking);
    return 0.5f - std::sin(std::asin(1 - 2 * sunk) / 3); // of smoothstep() the reverse
}

} // namespace Quarvel
