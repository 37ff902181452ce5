#include "presentation/world/making_way.h"

#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float SinkingTime = 0.3f, FadingTime = 0.2f, Patience = 0.5f; // seconds
constexpr float KerbHeight = 0.3f;                                      // of what a block leaves
constexpr float FarthestFading = 100;                                   // metres from the eye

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
/// stands at also hides his feet when he looks half along it.
bool LiesBehind(const LevelBlock& block, const Sight& sight) {
    if (sight.Heroes.empty()) return false;
    const glm::vec2 from = block.ToLocal(OnGround(sight.Eye)),
                    to = block.ToLocal(OnGround(sight.Heroes.front())), way = glm::abs(to - from);
    const bool standsAtIt = std::abs(to.y) < 1.8f;
    return from.y * to.y < 0 && way.y > (standsAtIt ? 0.45f : 1) * way.x;
}

/// Of a block, when it has gone so far.
float HeightLeft(float height, float gone) {
    return glm::mix(height, std::min(height, KerbHeight), glm::smoothstep(0.f, 1.f, gone));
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

void Retreat::Follow(float wanted, float time, float duration) {
    Idle = wanted < Share ? Idle + time : 0;
    if (wanted > Share || Idle > Patience) Share = Math::MoveTowards(Share, wanted, time / duration);
}

void Obstacle::MakeWay(const Sight& sight) {
    auto sink = [&](float share) { Gone.Follow(share, sight.Time, SinkingTime); };
    if (IsBorder()) sink(LiesBehind(Block, sight));
    if (!Sinks()) return;
    sink(CarriesHero(sight) ? Stooped : IsInTheWay(sight));
    Move();
}

bool Obstacle::CarriesHero(const Sight& sight) const {
    return !sight.Heroes.empty() && sight.Heroes.front().y > Top &&
           Block.DistanceTo(OnGround(sight.Heroes.front())) == 0;
}

bool Obstacle::IsInTheWay(const Sight& sight) const {
    if (sight.IsDown && Gone.Share > 0) return true; // he may roll a little
    return HidesAny(Block, sight.Eye, sight.Parts) || Crowds(Block, sight.Eye);
}

float Obstacle::Lowered() const {
    return IsBorder() ? LevelBlock::BorderTop - HeightLeft(LevelBlock::BorderTop, Gone.Share) : 0;
}

std::optional<float> Obstacle::FloorAt(glm::vec2 place) const {
    const std::optional<float> seen = Block.FloorAt(place);
    return seen ? std::optional(std::min(*seen, Top)) : std::nullopt;
}

/// To where it is at this moment, as against its place. It is pressed flat rather than lowered, so that its
/// foot stays as wide as its shade, and a pennant goes with it.
void Obstacle::Move() const {
    const double time = MainLoop().Clock.Time;
    const auto turn = float(std::fmod(Motion.Turn * time, 360)),
               share = float(std::fmod(time / Motion.Time, 1));
    const float phase = 0.37f * float(Number), left = HeightLeft(Block.Size.y, Gone.Share) / Block.Size.y;
    for (SceneObject* bone : Bones) {
        bone->LocalRotation = glm::angleAxis(glm::radians(turn), glm::vec3(0, 1, 0));
        bone->LocalScale = {1, left, 1};
        bone->LocalPosition = Block.Foot - bone->LocalScale * (bone->LocalRotation * Block.Foot);
        bone->LocalPosition.y += left * Motion.Rise * std::sin(glm::two_pi<float>() * (share + phase));
    }
}

Garland::Garland(MeshRenderer& renderer, Kind kind)
    : Renderer(&renderer), Is(kind), Scale(renderer.Object().LocalScale) {
    const Bounds bounds = renderer.WorldBounds();
    Space.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    Space.Size = bounds.Size();
    if (Is == Landmark) return;
    Space.Size.y += 20; // higher than any eye
    float& depth = Space.Size.x < Space.Size.z ? Space.Size.x : Space.Size.z;
    depth = std::max(depth / 2, 1.f);
}

void Garland::MakeWay(const Sight& sight) {
    const bool isBehind = Is == Bunting && LiesBehind(Space, sight); // as its border
    Gone.Follow(isBehind ? 2 : IsInTheWay(sight), sight.Time, FadingTime);
    const float left = 1 - Gone.Share;
    if (Is == Landmark) {
        Renderer->Object().LocalScale = glm::smoothstep(0.f, 1.f, left) * Scale;
        Renderer->Object().SetActive(left > 0);
        return;
    }
    Renderer->Overrides.SetFloat("_Left", left);
    // A picture costs more while anything in it loses points.
    Renderer->Overrides.SetFloat("ClearTo", left < 1 && left > -1 ? FarthestFading : 0);
}

bool Garland::IsInTheWay(const Sight& sight) const {
    auto isNear = [&](float room) { return Space.DistanceTo(OnGround(sight.Eye)) < room; };
    if (Is == Landmark) return isNear(LandmarkRoom);
    return !sight.Heroes.empty() && (isNear(BuntingRoom) || HidesAny(Space, sight.Eye, sight.Heroes));
}

float StoopedFor(float roof, float top) {
    const float gone = glm::clamp((roof - top) / (roof - KerbHeight), 0.f, 1.f);
    return 0.5f - std::sin(std::asin(1 - 2 * gone) / 3); // of smoothstep() the reverse
}

} // namespace Quarvel
