#include "presentation/world/making_way.h"

#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float SinkingTime = 0.3f, FadingTime = 0.2f; // seconds
constexpr float KerbHeight = 0.3f;    // of what a border leaves
constexpr float Shrinking = 0.9f;     // of what sinks
constexpr float FarthestFading = 100; // metres from the eye

// Room about the eye, in metres
constexpr float BlockRoom = 2, BuntingRoom = 3, LandmarkRoom = 4.5f;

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

void Obstacle::MakeWay(const Sight& sight) {
    auto sink = [&](float share) { Sunk = Math::MoveTowards(Sunk, share, sight.Time / SinkingTime); };
    if (IsBorder()) sink(LiesBehind(Block, sight, Sunk > 0));
    if (!Sinks()) return;
    sink(CarriesHero(sight) ? Stooped : IsInTheWay(sight));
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
        bone->LocalScale = glm::vec3(1 - Shrinking * sunk);
        bone->LocalPosition = Block.Foot - bone->LocalScale * (bone->LocalRotation * Block.Foot);
        bone->LocalPosition.y +=
            Motion.Rise * std::sin(glm::two_pi<float>() * (share + phase)) - Block.Size.y * sunk;
    }
}

Garland::Garland(MeshRenderer& renderer, Kind kind)
    : Renderers(renderer.Object().FindAllInTree<MeshRenderer>(Inactive::Include)), Is(kind) {
    const Bounds bounds = renderer.WorldBounds();
    Space.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    Space.Size = bounds.Size();
    if (Is == Landmark) return;
    Space.Size.y += 20; // higher than any eye
    float& depth = Space.Size.x < Space.Size.z ? Space.Size.x : Space.Size.z;
    depth = std::max(depth / 2, 1.f);
}

void Garland::MakeWay(const Sight& sight) {
    float left = !IsInTheWay(sight);
    if (Is == Bunting && LiesBehind(Space, sight, Left < 0)) left = -1; // as its border
    Left = Math::MoveTowards(Left, left, sight.Time / FadingTime);
    // A picture costs more while anything in it loses points, as only pieces of bunting do.
    const bool losesPoints = Is == Bunting && Left < 1 && Left > -1;
    for (MeshRenderer* renderer : Renderers) {
        renderer->Overrides.SetFloat("_Left", Left);
        renderer->Overrides.SetFloat("ClearTo", losesPoints ? FarthestFading : 0);
        renderer->Overrides.SetFloat("Opacity", Is == Landmark ? Left : 1);
    }
}

bool Garland::IsInTheWay(const Sight& sight) const {
    const float more = Left < 1 ? 0.3f : 0; // or it would flicker
    auto isNear = [&](float room) { return Space.DistanceTo(OnGround(sight.Eye)) < room + more; };
    if (Is == Landmark) return isNear(LandmarkRoom);
    return !sight.Heroes.empty() && (isNear(BuntingRoom) || HidesAny(Space, sight.Eye, sight.Heroes));
}

float StoopedFor(float roof, float top) {
    const float sunk = glm::max(1 - top / roof, 0.f) / (1 + Shrinking);
    return 0.5f - std::sin(std::asin(1 - 2 * sunk) / 3); // of smoothstep() the reverse
}

} // namespace Quarvel
