#include "presentation/world/making_way.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float SinkingTime = 0.3f, FadingTime = 0.2f, Patience = 1.5f; // seconds
constexpr float KerbHeight = 0.3f;    // of what a border leaves, which shows where it ends
constexpr float PennantHeight = 1.7f; // of what may stand on a block, and sinks with it
constexpr float FarthestFading = 100; // metres from the eye

// Room about the eye, in metres
constexpr float BlockRoom = 2, BuntingRoom = 3, LandmarkRoom = 4;

glm::vec2 OnGround(const glm::vec3& place) {
    return {place.x, place.z};
}

/// Whether it is so near that it would fill much of the picture.
bool Crowds(const LevelBlock& block, const glm::vec3& eye, float room) {
    return block.Top() + 1 > eye.y && block.DistanceTo(OnGround(eye)) < room;
}

/// Whether he has turned his back on it, so that its top would fill the foot of the picture. One that he
/// stands at also hides his feet when he looks half along it.
bool LiesBehind(const LevelBlock& block, const Sight& sight) {
    if (!sight.Hero) return false;
    const glm::vec2 from = block.ToLocal(OnGround(sight.Eye)), to = block.ToLocal(OnGround(*sight.Hero)),
                    way = glm::abs(to - from);
    const bool standsAtIt = std::abs(to.y) < 1.8f;
    return from.y * to.y < 0 && way.y > (standsAtIt ? 0.45f : 1) * way.x;
}

} // namespace

void Retreat::Follow(float wanted, float time, float speed) {
    Idle = wanted < Way ? Idle + time : 0;
    if (wanted > Way || Idle > Patience) Way = Math::MoveTowards(Way, wanted, time * speed);
}

void Obstacle::MakeWay(const Sight& sight) {
    auto sink = [&](bool isInTheWay, float depth) {
        Sunk.Follow(isInTheWay ? depth : 0, sight.Time, depth / SinkingTime);
    };
    if (IsBorder()) sink(LiesBehind(Block, sight), LevelBlock::BorderTop - KerbHeight);
    if (!Sinks()) return;
    if (HasRoof && CarriesHero(sight))
        sink(true, Block.Top() - Top);
    else
        sink(Crowds(Block, sight.Eye, BlockRoom), Block.Size.y + PennantHeight);
    Move();
}

bool Obstacle::CarriesHero(const Sight& sight) const {
    return sight.Hero && sight.Hero->y > Top && Block.DistanceTo(OnGround(*sight.Hero)) == 0;
}

std::optional<float> Obstacle::FloorAt(glm::vec2 place) const {
    const std::optional<float> seen = Block.FloorAt(place);
    return seen ? std::optional(std::min(*seen, Top)) : std::nullopt;
}

/// To where it is at this moment, as against its place.
void Obstacle::Move() const {
    const double time = MainLoop().Clock.Time;
    const auto turn = float(std::fmod(Motion.Turn * time, 360)),
               share = float(std::fmod(time / Motion.Time, 1));
    const float phase = 0.37f * float(Number);
    for (SceneObject* bone : Bones) {
        bone->LocalRotation = glm::angleAxis(glm::radians(turn), glm::vec3(0, 1, 0));
        bone->LocalPosition = Block.Foot - bone->LocalRotation * Block.Foot;
        bone->LocalPosition.y += Motion.Rise * std::sin(glm::two_pi<float>() * (share + phase)) - Sunk.Way;
    }
}

Garland::Garland(MeshRenderer& renderer, Kind kind)
    : Renderer(&renderer), Is(kind), Place(renderer.Object().LocalPosition) {
    const Bounds bounds = renderer.WorldBounds();
    Space.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    Space.Size = bounds.Size();
    if (Is == Landmark) {
        Space.Size *= glm::vec3(0.5f, 1, 0.5f); // behind its edge he is seen well enough
        return;
    }
    Space.Size.y += 20; // higher than any eye
    float& depth = Space.Size.x < Space.Size.z ? Space.Size.x : Space.Size.z;
    depth = std::max(depth / 2, 1.f);
}

void Garland::MakeWay(const Sight& sight) {
    if (Is == Landmark) {
        const bool isInTheWay = sight.Hero && Space.Hides(sight.Eye, *sight.Hero) &&
                                Space.DistanceTo(OnGround(sight.Eye)) < LandmarkRoom;
        const float depth = Space.Size.y;
        Gone.Follow(isInTheWay ? depth : 0, sight.Time, depth / SinkingTime);
        Renderer->Object().LocalPosition = Place - Gone.Way * Math::Up;
        Renderer->Object().SetActive(Gone.Way < depth);
        return;
    }
    const bool isBehind = LiesBehind(Space, sight), // as its border
        isNear = sight.Hero && Crowds(Space, sight.Eye, BuntingRoom);
    Gone.Follow(isBehind ? 2 : isNear, sight.Time, 1 / FadingTime);
    const float left = 1 - Gone.Way;
    Renderer->Overrides.SetFloat("_Left", left);
    // A picture costs more while anything in it loses points.
    Renderer->Overrides.SetFloat("ClearTo", left < 1 && left > -1 ? FarthestFading : 0);
}

} // namespace Quarvel
