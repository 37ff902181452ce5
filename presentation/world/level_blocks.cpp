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

LevelBlock::Kind KindOfBox(const glm::vec3& size) {
    const auto [narrow, wide] = std::minmax(size.x, size.z);
    if (size.y > Vast) return Border;
    if (narrow > Vast) return Ground;
    if (narrow > WidestWall) return Platform;
    return wide < 1.3f * narrow && size.y > wide ? Pillar : Wall;
}

LevelBlock BlockOf(const PhysicsShapeAuthoring& shape) {
    const SceneObject& object = shape.Object();
    const bool isBox = shape.Shape == PhysicsShapeType::Box;
    Bounds whole = isBox ? Bounds::Around(shape.Center, shape.Size) : Bounds{}, top;
    for (const glm::vec3& corner : shape.Vertices)
        whole.Add(corner);
    for (const glm::vec3& corner : shape.Vertices) {
        if (corner.y == whole.Max.y) top.Add(corner);
    }
    const glm::vec3 size = whole.Size() * object.Scale(),
                    topSize = isBox ? size : top.Size() * object.Scale();
    LevelBlock block{isBox           ? KindOfBox(size)
                     : topSize.x > 0 ? Stage
                                     : Ramp,
                     // A border reaches into the ground, so that nothing small gets out below it.
                     object.WorldMatrix() *
                         glm::vec4(whole.Center().x, std::max(whole.Min.y, 0.f), whole.Center().z, 1),
                     size,
                     Math::ToEuler(object.Rotation()).y,
                     {topSize.x, topSize.z}};
    if (isBox && block.Is != Ground && size.z > size.x) {
        std::swap(block.Size.x, block.Size.z);
        std::swap(block.TopSize.x, block.TopSize.y);
        block.Yaw += 90;
    }
    return block;
}

} // namespace

glm::vec3 LevelBlock::ToWorld(const glm::vec3& local) const {
    return Foot + Math::FromEuler({0, Yaw, 0}) * local;
}

glm::vec2 LevelBlock::ToLocal(glm::vec2 place) const {
    const float sine = std::sin(glm::radians(Yaw)), cosine = std::cos(glm::radians(Yaw));
    const glm::vec2 way = place - glm::vec2(Foot.x, Foot.z);
    return {way.x * cosine - way.y * sine, way.x * sine + way.y * cosine};
}

float LevelBlock::DistanceTo(glm::vec2 place) const {
    return glm::length(glm::max(glm::abs(ToLocal(place)) - glm::vec2(Size.x, Size.z) / 2.f, 0.f));
}

std::optional<float> LevelBlock::FloorAt(glm::vec2 place) const {
    if (Is == Border || Is == Wall || Is == Pillar || DistanceTo(place) > 0) return {};
    const glm::vec2 local = ToLocal(place), size(Size.x, Size.z);
    if (Is == Ramp) return Foot.y + Size.y * (local.x / Size.x + 0.5f);
    if (Is != Stage) return Top();
    const glm::vec2 climbed = (size - 2.f * glm::abs(local)) / glm::max(size - TopSize, 1e-3f);
    return Foot.y + Size.y * std::min({climbed.x, climbed.y, 1.f});
}

bool LevelBlock::Hides(const glm::vec3& eye, const glm::vec3& place) const {
    const glm::vec2 from = ToLocal({eye.x, eye.z}), way = ToLocal({place.x, place.z}) - from;
    float enters = 0, leaves = 1; // shares of the way, seen from above
    for (int axis : {0, 1}) {
        const float half = (axis ? Size.z : Size.x) / 2, along = way[axis];
        if (std::abs(along) < 1e-5f) {
            if (std::abs(from[axis]) > half) return false;
            continue;
        }
        const float one = (-half - from[axis]) / along, other = (half - from[axis]) / along;
        enters = std::max(enters, std::min(one, other));
        leaves = std::min(leaves, std::max(one, other));
    }
    // Its top is even, so the way is lowest above it at one of the ends.
    auto isBelowTop = [&](float share) {
        const float slope = Is == Ramp ? (from.x + share * way.x) / Size.x + 0.5f : 1;
        return glm::mix(eye.y, place.y, share) < Foot.y + slope * (Is == Border ? BorderHeight : Size.y);
    };
    return enters < leaves && (isBelowTop(enters) || isBelowTop(leaves));
}

std::vector<LevelBlock> FindLevelBlocks(const SceneObject& level) {
    std::vector<LevelBlock> blocks;
    for (const auto* shape : level.FindAllInTree<PhysicsShapeAuthoring>(Inactive::SkipBelow)) {
        const CollisionResponse response = shape->Surface().Response;
        const bool isSolid = response == CollisionResponse::Collide ||
                             response == CollisionResponse::CollideRaiseCollisionEvents;
        if (!isSolid || shape->Object().FindInParents<SceneObjectConfig>()) continue;
        if (shape->Shape != PhysicsShapeType::Box && shape->Shape != PhysicsShapeType::ConvexHull)
            throw std::runtime_error(shape->Object().Path() +
                                     " can't be dressed: it is neither a box nor a slope");
        blocks.push_back(BlockOf(*shape));
    }
    return blocks;
}

} // namespace Quarvel
