#include "presentation/world/making_way.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float SinkingTime = 0.3f, FadingTime = 0.2f, ShrinkingTime = 0.1f, Patience = 0.3f; // seconds
constexpr float Hesitation = 0.6f;     // seconds: he may only run past it, and is seen through it meanwhile
constexpr float FootHesitation = 0.2f; // nothing is seen through what fills the picture's foot
constexpr float KerbHeight = 0.04f;    // of what a border leaves: nobody seems to stand on that
constexpr float LookedOver = 1.1f;     // above his middle: what is lower hides little else
constexpr float FarthestFading = 100;  // metres from the eye

constexpr float BuntingRoom = 3; // metres about the eye

glm::vec2 OnGround(const glm::vec3& place) {
    return {place.x, place.z};
}

/// Whether it stands right before the eye, so that it would fill the middle of the picture. What is beside
/// the way to the hero may stay, however near.
bool FillsMiddle(const LevelBlock& block, const Sight& sight) {
    return std::ranges::any_of(std::array{0.f, 0.12f, 0.24f}, [&](float share) {
        const glm::vec3 place = glm::mix(sight.Eye, sight.Hero.value_or(sight.Eye), share);
        return block.Top() > place.y && block.DistanceTo(OnGround(place)) < 0.6f;
    });
}

/// Whether he has turned his back on it, so that its top would fill the foot of the picture. One that he
/// stands at hides his feet however he looks over it, and he would seem to stand on it.
bool LiesBehind(const LevelBlock& block, const Sight& sight) {
    if (!sight.Hero) return false;
    const glm::vec2 from = block.ToLocal(OnGround(sight.Eye)), to = block.ToLocal(OnGround(*sight.Hero)),
                    way = glm::abs(to - from);
    const bool standsAtIt = std::abs(to.y) < 1.8f;
    return from.y * to.y < 0 && (standsAtIt || way.y > way.x);
}

HiddenFoot FootBehind(const LevelBlock& block, const Sight& sight) {
    HiddenFoot parts;
    if (sight.Foot.empty() || block.DistanceTo(OnGround(sight.Eye)) > glm::distance(sight.Eye, sight.Foot[0]))
        return parts;
    for (std::size_t i = 0; i < sight.Foot.size(); i++)
        parts[i] = block.Hides(sight.Eye, sight.Foot[i]);
    return parts;
}

/// Long and of the height of a chest: railings are lower, and dividers higher.
bool IsBaseWall(const LevelBlock& block) {
    return std::max(block.Size.x, block.Size.z) > 5.5f && std::abs(block.Size.y - 1.5f) < 0.3f;
}

/// Whether it hides some of the ring around his feet, which is behind his back, so that he would seem to
/// stand on it. Other wide cover stays, since one fights around it.
bool StandsOnRing(const LevelBlock& block, const Sight& sight) {
    constexpr float widest = 3, near = 1.2f, radius = 0.8f; // metres
    const bool mayGo = std::max(block.Size.x, block.Size.z) <= widest || IsBaseWall(block);
    if (!sight.Hero || !mayGo || block.DistanceTo(OnGround(*sight.Hero)) > near) return false;
    const glm::vec2 toEye = OnGround(sight.Eye - *sight.Hero);
    return std::ranges::any_of(std::array{-35, 0, 35}, [&](int degrees) {
        const float angle = std::atan2(toEye.y, toEye.x) + glm::radians(float(degrees));
        const glm::vec3 part(radius * std::cos(angle), -0.85f, radius * std::sin(angle));
        return block.Hides(sight.Eye, *sight.Hero + part);
    });
}

/// Of what isn't built of blocks. The bounds of what is round are wider than itself, but who stands at its
/// rim isn't a point either.
LevelBlock SpaceOf(const Bounds& bounds, float width, float height) {
    LevelBlock space;
    space.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    space.Size = bounds.Size() * glm::vec3(width, height, width);
    space.IsRound = true;
    return space;
}

/// What he has before him comes back at once.
bool LiesAhead(const LevelBlock& block, const Sight& sight) {
    return sight.Hero &&
           glm::distance(OnGround(sight.Eye), OnGround(*sight.Hero)) < block.DistanceTo(OnGround(sight.Eye));
}

/// Whether any of it is before him, who faces where the eye looks: a corner is enough, also beside that,
/// where his weapon would still find somebody.
bool StopsShots(const LevelBlock& block, const Sight& sight) {
    constexpr float reach = 2; // metres
    if (!sight.Hero || block.DistanceTo(OnGround(*sight.Hero)) > reach) return false;
    const glm::vec2 way = OnGround(*sight.Hero - sight.Eye);
    return std::ranges::any_of(std::array{-20, 0, 20}, [&](int degrees) {
        const float angle = std::atan2(way.y, way.x) + glm::radians(float(degrees));
        return block.Hides(*sight.Hero, *sight.Hero + reach * glm::vec3(std::cos(angle), 0, std::sin(angle)));
    });
}

} // namespace

HiddenParts PartsBehind(const LevelBlock& block, const glm::vec3& eye, const std::optional<glm::vec3>& hero) {
    constexpr float side = 0.25f;
    HiddenParts parts;
    if (!hero || !block.IsBeside(OnGround(eye), OnGround(*hero), side)) return parts;
    const glm::vec2 toEye = OnGround(eye - *hero);
    const glm::vec3 aside = glm::vec3(-toEye.y, 0, toEye.x) / std::max(glm::length(toEye), 0.1f);
    for (int i = 0; i < int(parts.size()); i++) {
        const glm::vec3 up = (0.25f * float(i / 3) - 0.8f) * Math::Up; // from his shins to his forehead
        parts[i] = block.Hides(eye, *hero + up + side * float(i % 3 - 1) * aside);
    }
    return parts;
}

std::vector<glm::vec3> PlacesAtFoot(const View& view, const glm::vec3& hero) {
    constexpr float height = 0.45f, share = 0.8f; // of the picture, and of the way to him
    const float away = share * glm::distance(view.Position, hero);
    std::vector<glm::vec3> places;
    for (int row = 0; row < FootRows; row++)
        for (int column = 0; column < FootColumns; column++) {
            const glm::vec2 part((column + 0.5f) / FootColumns, height * (row + 0.5f) / FootRows);
            places.push_back(view.RayThrough(part).At(away));
        }
    return places;
}

bool IsBefore(const LevelBlock& space, const Sight& sight) {
    constexpr float reach = 1.2f; // of arms, wings and weapons from his middle
    if (!sight.Hero || space.IsFloor() || !space.IsBeside(OnGround(sight.Eye), OnGround(*sight.Hero), reach))
        return false;
    LevelBlock wider = space;
    wider.Size += glm::vec3(2 * reach, 0, 2 * reach);
    return std::ranges::any_of(std::array{-0.9f, 0.f, 1.1f},
                               [&](float up) { return wider.Hides(sight.Eye, *sight.Hero + up * Math::Up); });
}

Hiding::Hiding(const LevelBlock& block, const Sight& sight)
    : Hero(PartsBehind(block, sight.Eye, sight.Hero)), Foot(FootBehind(block, sight)),
      IsHigh(Hero.any() && block.Top() > sight.Hero->y + LookedOver), IsAtEye(FillsMiddle(block, sight)),
      IsInAim(StopsShots(block, sight)) {}

Hiding& Hiding::operator|=(const Hiding& other) {
    Hero |= other.Hero;
    Foot |= other.Foot;
    IsHigh |= other.IsHigh;
    IsAtEye |= other.IsAtEye;
    IsInAim |= other.IsInAim;
    return *this;
}

bool Hiding::FillsFoot(std::size_t most) const {
    const HiddenFoot lowest((1u << FootColumns) - 1);
    return !IsInAim && Foot.count() > most && (Foot & lowest).any();
}

void Retreat::Follow(float wanted, float time, float speed) {
    Idle = wanted < Way ? Idle + time : 0;
    if (wanted > Way || Idle > Patience) Way = Math::MoveTowards(Way, wanted, time * speed);
}

void Retreat::Shrink(bool isInTheWay, float time) {
    Follow(isInTheWay, time, 1 / ShrinkingTime);
}

void Retreat::MakeWay(const Hiding& hiding, float time) {
    // What has made way stays away until he has come out.
    const std::size_t most = HiddenParts().size() / (Way > 0 ? 3 : 2);
    const bool fillsFoot = hiding.FillsFoot(Way > 0 ? 3 : 6),
               isInTheWay = (hiding.IsHigh && hiding.Hero.count() > most) || fillsFoot;
    Hidden = isInTheWay ? Hidden + time : 0;
    Shrink(hiding.IsAtEye || hiding.IsOnRing ||
               (isInTheWay && (Way > 0 || Hidden > (fillsFoot ? FootHesitation : Hesitation))),
           time);
}

Hiding Obstacle::Hides(const Sight& sight) const {
    if (Block.IsFloor()) return {};
    if (!sight.Hero) return Hiding(Block, sight);
    const glm::vec3 hero = Beside(*sight.Hero);
    if (Motion.Rise > 0 && Carries(hero)) return {};
    if (hero == *sight.Hero) return Hiding(Block, sight);
    Sight toBeside = sight;
    toBeside.Hero = hero;
    return Hiding(Block, toBeside);
}

void Obstacle::MakeWay(const Hiding& hiding, const Sight& sight) {
    if (Block.Is == LevelBlock::Kind::Border) {
        const float depth = LevelBlock::BorderTop - KerbHeight;
        Sunk.Follow(LiesBehind(Block, sight) ? depth : 0, sight.Time, depth / SinkingTime);
    }
    if (!Block.IsCover()) return;
    if (LiesAhead(Block, sight)) Clear.Idle = Patience;
    Hiding all = hiding;
    all.IsOnRing = !HasLandmark && StandsOnRing(Block, sight); // of many pearls only one may
    Clear.MakeWay(all, sight.Time);
    Move();
}

std::optional<float> Obstacle::FloorAt(glm::vec2 place) const {
    const std::optional<float> seen = Block.FloorAt(place);
    return seen ? std::optional(std::min(*seen, Top)) : std::nullopt;
}

bool Obstacle::Carries(const glm::vec3& hero) const {
    return hero.y > Top && Block.DistanceTo(OnGround(hero)) == 0;
}

glm::vec3 Obstacle::Beside(glm::vec3 hero) const {
    if (!Block.IsCover() || Carries(hero)) return hero;
    const glm::vec2 beside = Block.Avoid(OnGround(hero), 0.01f);
    return {beside.x, hero.y, beside.y};
}

bool Obstacle::IsLookedOver(const glm::vec3& hero) const {
    if (Block.IsFloor() || Block.Is == LevelBlock::Kind::Border) return false;
    const bool isBelowRoof = HasLandmark || Carries(hero);
    return !Block.IsCover() || (!isBelowRoof && Block.Top() < hero.y + LookedOver);
}

/// To where it is at this moment.
void Obstacle::Move() const {
    const bool isGone = Clear.Way == 1;
    Bone->SetActive(!isGone); // or it would still throw a shadow
    const double time = MainLoop().Clock.Time;
    const auto turn = float(std::fmod(Motion.Turn * time, 360)),
               share = float(std::fmod(time / Motion.Time, 1));
    const float phase = glm::two_pi<float>() * (share + 0.37f * float(Number));
    const glm::vec3 across = Math::FromEuler({0, Block.Yaw, 0}) * glm::vec3(0, 0, 1);
    Bone->LocalRotation = glm::angleAxis(glm::radians(Motion.Rock) * std::cos(phase), across) *
                          glm::angleAxis(glm::radians(turn), Math::Up);
    Bone->LocalScale = SunkenSize(isGone ? 1 : Clear.SizeLeft());
    const glm::vec3 foot(Block.Foot.x, Foot, Block.Foot.z);
    Bone->LocalPosition = foot - Bone->LocalRotation * (Bone->LocalScale * foot);
    Bone->LocalPosition.y += Motion.Rise * std::sin(phase);
}

Garland::Garland(MeshRenderer& renderer) : Renderer(&renderer) {
    const Bounds bounds = renderer.WorldBounds();
    Space.Foot = {bounds.Center().x, bounds.Min.y, bounds.Center().z};
    Space.Size = bounds.Size();
    Space.Size.y += 20; // higher than any eye
    float& depth = Space.Size.x < Space.Size.z ? Space.Size.x : Space.Size.z;
    depth = std::max(depth / 2, 1.f);
}

void Garland::MakeWay(const Sight& sight) {
    const bool isBehind = LiesBehind(Space, sight), // as its border
        isNear = sight.Hero && Space.DistanceTo(OnGround(sight.Eye)) < BuntingRoom;
    Gone.Follow(isBehind ? 2 : isNear, sight.Time, 1 / FadingTime);
    const float left = 1 - Gone.Way;
    Renderer->Overrides.SetFloat("_Left", left);
    // A picture costs more while anything in it loses points.
    Renderer->Overrides.SetFloat("ClearTo", left < 1 && left > -1 ? FarthestFading : 0);
}

Landmark::Landmark(MeshRenderer& renderer)
    : Renderer(&renderer), Own(renderer.Shadows),
      Space(SpaceOf(renderer.WorldBounds(), 0.78f, 0.75f)), // a tent or a lantern ends in a point
      Foot(renderer.WorldBounds().Min.y), Height(renderer.Object().LocalPosition.y),
      Scale(renderer.Object().LocalScale) {}

void Landmark::MakeWay(const Hiding& hiding, float time) {
    Clear.MakeWay(hiding, time);
    const bool isGone = Clear.Way == 1;
    Renderer->Object().LocalPosition.y = glm::mix(Foot, Height, Clear.SizeLeft());
    Renderer->Object().LocalScale = SunkenSize(Clear.SizeLeft()) * Scale;
    Renderer->Overrides.SetFloat("_Left", !isGone);
    Renderer->Shadows = isGone ? Shadows::Off : Own;
}

LevelBlock LooseCover::Space() const {
    const Bounds body = Renderer->Model->Bones().front().Bounds;
    if (body.Size().x < 2 * body.Size().z) return SpaceOf(Renderer->WorldBounds(), 0.88f, 1);
    const SceneObject& object = Renderer->Object(); // a wall that somebody has put up
    return {.Foot = object.WorldMatrix() * glm::vec4(body.Center().x, body.Min.y, body.Center().z, 1),
            .Size = body.Size() * object.Scale(),
            .Yaw = Math::ToEuler(object.Rotation()).y};
}

void LooseCover::MakeWay(const Sight& sight) {
    if (!Renderer->IsRunning()) { // it will rise out of the floor
        Clear = {.Way = 1, .Idle = Patience};
        Renderer->SizeLeft = 0;
        return;
    }
    // All of it goes at once where bodies begin to.
    const bool isAtEye =
        ShareLeft(Renderer->WorldBounds(), sight.Eye, MainStage().Globals.GetFloat("ClearTo")) < 1;
    const LevelBlock space = Space();
    if (LiesAhead(space, sight)) Clear.Idle = Patience;
    Hiding hiding(space, sight);
    hiding.IsAtEye |= isAtEye;
    hiding.IsOnRing = StandsOnRing(space, sight);
    Clear.MakeWay(hiding, sight.Time);
    Renderer->SizeLeft = Clear.SizeLeft();
}

} // namespace Quarvel
