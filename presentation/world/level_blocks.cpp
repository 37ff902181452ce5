#include "presentation/world/level_blocks.h"

#include "engine/math/rotation.h"
#include "engine/physics/physics_authoring.h"
#include "engine/rendering/bounds.h"
#include "foundation/configs/level_configs.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

namespace {

constexpr float Vast = 20;
constexpr float WidestWall = 3;
constexpr std::size_t BoxCorners = 8; // what has more is round

LevelBlock::Kind KindOfBox(const glm::vec3& size) {
    const auto [narrow, wide] = std::minmax(size.x, size.z);
    if (size.y > Vast) return Border;
    if (narrow > Vast) return Ground;
    if (narrow > WidestWall || narrow > 1.5f * size.y) return Platform;
    return wide < 1.3f * narrow && size.y > wide ? Pillar : Wall;
}

LevelBlock::Kind KindOfCylinder(const glm::vec3& size) {
    return size.y < size.x / 2 ? Platform : Pillar;
}

LevelBlock BlockOf(const PhysicsShapeAuthoring& shape) {
    const SceneObject& object = shape.Object();
    const bool isBox = shape.Shape == PhysicsShapeType::Box,
               isCylinder = shape.Shape == PhysicsShapeType::Cylinder, isHull = !isBox && !isCylinder;
    Bounds whole, top;
    if (isBox) whole = Bounds::Around(shape.Center, shape.Size);
    if (isCylinder) whole = Bounds::Around(shape.Center, {2 * shape.Radius, shape.Height, 2 * shape.Radius});
    for (const glm::vec3& corner : shape.Vertices)
        whole.Add(corner);
    for (const glm::vec3& corner : shape.Vertices) {
        if (corner.y == whole.Max.y) top.Add(corner);
    }
    const glm::vec3 size = whole.Size() * object.Scale(),
                    topSize = isHull ? top.Size() * object.Scale() : size;
    LevelBlock block{isBox           ? KindOfBox(size)
                     : isCylinder    ? KindOfCylinder(size)
                     : topSize.x > 0 ? Stage
                                     : Ramp,
                     // A border reaches into the ground, so that nothing small gets out below it.
                     object.WorldMatrix() *
                         glm::vec4(whole.Center().x, std::max(whole.Min.y, 0.f), whole.Center().z, 1),
                     size,
                     Math::ToEuler(object.Rotation()).y,
                     {topSize.x, topSize.z},
                     isCylinder || shape.Vertices.size() > BoxCorners,
                     object.Name};
    if (block.Is == Ramp && top.Center().x < whole.Center().x) block.Yaw = block.Yaw + 180;
    if (isBox && block.Is != Ground && size.z > size.x) {
        std::swap(block.Size.x, block.Size.z);
        std::swap(block.TopSize.x, block.TopSize.y);
        block.Yaw = block.Yaw + 90;
    }
    return block;
}

/// Between which shares of the way something is crossed. It isn't unless the first is smaller.
using Crossing = std::pair<float, float>;

Crossing CrossBox(const glm::vec2& size, const glm::vec2& from, const glm::vec2& way) {
    Crossing crossing{0, 1};
    for (int axis : {0, 1}) {
        const float half = size[axis] / 2, along = way[axis];
        if (std::abs(along) < 1e-5f) {
            if (std::abs(from[axis]) > half) return {1, 0};
            continue;
        }
        const float one = (-half - from[axis]) / along, other = (half - from[axis]) / along;
        crossing.first = std::max(crossing.first, std::min(one, other));
        crossing.second = std::min(crossing.second, std::max(one, other));
    }
    return crossing;
}

Crossing CrossCircle(float radius, const glm::vec2& from, const glm::vec2& way) {
    const float length = std::max(glm::length(way), 1e-5f), nearest = -glm::dot(from, way) / length;
    const float half2 = radius * radius - glm::dot(from, from) + nearest * nearest;
    if (half2 <= 0) return {1, 0};
    const float half = std::sqrt(half2);
    return {std::max((nearest - half) / length, 0.f), std::min((nearest + half) / length, 1.f)};
}

Crossing Cross(const LevelBlock& block, const glm::vec2& from, const glm::vec2& way, float beside = 0) {
    return block.IsRound ? CrossCircle(block.Size.x / 2 + beside, from, way)
                         : CrossBox(glm::vec2(block.Size.x, block.Size.z) + 2 * beside, from, way);
}

} // namespace

Heading::Heading(float degrees)
    : Degrees(degrees), Sine(std::sin(glm::radians(degrees))), Cosine(std::cos(glm::radians(degrees))) {}

Bounds LevelBlock::Space() const {
    const glm::vec3 size(Size.x, Size.y, IsRound ? Size.x : Size.z);
    return Bounds::Around({0, Size.y / 2, 0}, size)
        .Moved(glm::translate(glm::mat4(1), Foot) * glm::mat4_cast(Math::FromEuler({0, Yaw, 0})));
}

glm::vec3 LevelBlock::ToWorld(const glm::vec3& local) const {
    return Foot + Math::FromEuler({0, Yaw, 0}) * local;
}

glm::vec2 LevelBlock::ToLocal(glm::vec2 place) const {
    const glm::vec2 way = place - glm::vec2(Foot.x, Foot.z);
    if (Yaw == 0) return way; // as most, and floors are painted by asking millions of times
    return {way.x * Yaw.Cosine - way.y * Yaw.Sine, way.x * Yaw.Sine + way.y * Yaw.Cosine};
}

float LevelBlock::DistanceTo(glm::vec2 place) const {
    if (IsRound) return std::max(glm::length(ToLocal(place)) - Size.x / 2, 0.f);
    return glm::length(glm::max(glm::abs(ToLocal(place)) - glm::vec2(Size.x, Size.z) / 2.f, 0.f));
}

bool LevelBlock::Touches(const LevelBlock& other) const {
    constexpr float gap = 0.05f;
    // Two boxes are apart if one lies wholly beyond a side of the other.
    auto isBeyondSide = [](const LevelBlock& block, const LevelBlock& of) {
        Bounds seen;
        for (const glm::vec2& side : {glm::vec2(-0.5f, -0.5f), {-0.5f, 0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}}) {
            const glm::vec3 corner = block.ToWorld(block.Size * glm::vec3(side.x, 0, side.y));
            const glm::vec2 local = of.ToLocal({corner.x, corner.z});
            seen.Add({local.x, 0, local.y});
        }
        const glm::vec3 reach = of.Size / 2.f + gap;
        return seen.Min.x > reach.x || seen.Max.x < -reach.x || seen.Min.z > reach.z || seen.Max.z < -reach.z;
    };
    return Foot.y < other.Top() && other.Foot.y < Top() && !isBeyondSide(*this, other) &&
           !isBeyondSide(other, *this);
}

glm::vec2 LevelBlock::Avoid(glm::vec2 place, float distance) const {
    const glm::vec2 local = ToLocal(place), half = glm::vec2(Size.x, Size.z) / 2.f,
                    nearest = IsRound ? glm::vec2(0) : glm::clamp(local, -half, half), way = local - nearest;
    const float away = glm::length(way), wanted = IsRound ? half.x + distance : distance;
    if (away >= wanted) return place;
    glm::vec2 clear = nearest + way * (wanted / std::max(away, 1e-5f));
    if (away == 0) { // out through its nearest side
        const glm::vec2 depth = half - glm::abs(local);
        const int axis = depth.x > depth.y;
        clear[axis] = std::copysign(half[axis] + distance, local[axis]);
    }
    const glm::vec3 world = ToWorld({clear.x, 0, clear.y});
    return {world.x, world.z};
}

std::optional<float> LevelBlock::FloorAt(glm::vec2 place) const {
    if (!IsWalkedOn() || DistanceTo(place) > 0) return {};
    const glm::vec2 local = ToLocal(place), size(Size.x, Size.z),
                    outwards = IsRound ? glm::vec2(glm::length(local)) : glm::abs(local);
    if (Is == Ramp) return TopBeside(place);
    if (Is != Stage) return Top();
    const glm::vec2 climbed = (size - 2.f * outwards) / glm::max(size - TopSize, 1e-3f);
    return Foot.y + Size.y * std::min({climbed.x, climbed.y, 1.f});
}

float LevelBlock::TopBeside(glm::vec2 place) const {
    return Is == Ramp ? Foot.y + Size.y * glm::clamp(ToLocal(place).x / Size.x + 0.5f, 0.f, 1.f) : Top();
}

std::optional<float> LevelBlock::Entry(glm::vec2 from, glm::vec2 to) const {
    const glm::vec2 start = ToLocal(from);
    const auto [enters, leaves] = Cross(*this, start, ToLocal(to) - start);
    return enters < leaves ? std::optional(enters) : std::nullopt;
}

bool LevelBlock::IsBeside(glm::vec2 from, glm::vec2 to, float distance) const {
    const glm::vec2 start = ToLocal(from);
    const auto [enters, leaves] = Cross(*this, start, ToLocal(to) - start, distance);
    return enters < leaves;
}

bool LevelBlock::Hides(const glm::vec3& eye, const glm::vec3& place, float height) const {
    const glm::vec2 from = ToLocal({eye.x, eye.z}), way = ToLocal({place.x, place.z}) - from;
    const auto [enters, leaves] = Cross(*this, from, way);
    // Its top is even, so the way is lowest above it at one of the ends.
    auto heightAt = [&](float share) { return glm::mix(eye.y, place.y, share); };
    auto isBelowTop = [&](float share) {
        const float slope = Is == Ramp ? (from.x + share * way.x) / Size.x + 0.5f : 1;
        return heightAt(share) < Foot.y + slope * (Is == Border ? BorderHeight : height);
    };
    return enters < leaves && std::max(heightAt(enters), heightAt(leaves)) > Foot.y &&
           (isBelowTop(enters) || isBelowTop(leaves));
}

std::vector<LevelBlock> FindLevelBlocks(const SceneObject& level) {
    std::vector<LevelBlock> blocks;
    for (const auto* shape : level.FindAllInTree<PhysicsShapeAuthoring>(Inactive::SkipBelow)) {
        const CollisionResponse response = shape->Surface().Response;
        const bool isSolid = response == CollisionResponse::Collide ||
                             response == CollisionResponse::CollideRaiseCollisionEvents;
        if (!isSolid || shape->Object().FindInParents<SceneObjectConfig>()) continue;
        constexpr std::array dressed{PhysicsShapeType::Box, PhysicsShapeType::Cylinder,
                                     PhysicsShapeType::ConvexHull};
        if (std::ranges::find(dressed, shape->Shape) == dressed.end())
            throw std::runtime_error(shape->Object().Path() +
                                     " can't be dressed: it is neither a box, a cylinder nor a slope");
        blocks.push_back(BlockOf(*shape));
    }
    return blocks;
}

} // namespace Quarvel
