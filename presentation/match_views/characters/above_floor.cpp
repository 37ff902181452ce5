/*
 * Lifts a posed body out of the floor: it measures how deep the solids of the bones are in it, and
 * corrects the pose by that much. KeepAboveFloor goes from the hips to the legs, the head and the
 * arms, and measures a part only after what bears it has moved, so the order matters.
 * KeepLooseAboveFloor turns sunken spring bones about their roots, and takes the height and
 * direction of the hips as they are by then.
 */
#include "presentation/match_views/characters/above_floor.h"

#include "engine/math/matrix.h"
#include "engine/math/rotation.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/world/level_dressing.h"
#include "simulation/animation/spring_bones.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// All that is drawn of a body, in its present pose.
class Shape {
public:
    Shape(const MeshRenderer& body, float hips, const LevelDressing& floors)
        : _body(body), _hips(hips), _floors(floors) {}

    struct Depth {
        float Metres = 0;
        glm::vec3 Place{0};
    };
    /// Of what is deepest in the floor.
    Depth DepthOf(std::initializer_list<std::string_view> bones) const {
        constexpr float step = 0.3f; // what is higher is beside him
        Depth deepest;
        const std::vector<Model::Bone>& all = _body.Model->Bones();
        for (std::size_t i = 0; i < all.size(); i++) {
            if (all[i].Solids.empty() || !std::ranges::count(bones, all[i].Name)) continue;
            const glm::mat4 bone = _body.BoneMatrix(i);
            for (const glm::mat4& solid : all[i].Solids) {
                const glm::mat4 ball = Math::Product(bone, solid);
                // A solid is a unit ball stretched by its matrix, so its lowest point lies against
                // the matrix's y row, brought to length 1. With a radius of 0.1 and its middle at
                // 0.05, that is -0.05, or 0.05 deep in a floor at 0.
                const glm::vec3 up(ball[0].y, ball[1].y, ball[2].y), middle = ball[3];
                const glm::vec3 lowest = middle - glm::mat3(ball) * glm::normalize(up);
                // The search begins above the middle, which may itself have sunk, or the floor
                // over it would be missed. Where no floor is found, the solid doesn't count.
                const auto floor = _floors.FloorBelow({lowest.x, std::max(middle.y + step, _hips), lowest.z});
                if (floor && *floor - lowest.y > deepest.Metres) deepest = {*floor - lowest.y, lowest};
            }
        }
        return deepest;
    }

private:
    const MeshRenderer& _body;
    const float _hips; // which are above the floor
    const LevelDressing& _floors;
};

const MeshRenderer* RendererOf(const CharacterRuntimeInfo& body) {
    const auto* renderer = dynamic_cast<const MeshRenderer*>(body.MainRenderers().at(0).Get());
    return renderer && renderer->Model ? renderer : nullptr;
}

} // namespace

void KeepAboveFloor(const CharacterRuntimeInfo& body, const LevelDressing& floors) {
    using enum SkeletonSlot;
    const MeshRenderer* renderer = RendererOf(body);
    if (!renderer) return;
    SceneObject& hips = *body.TryGetTransform(Pelvis);
    // It takes a new Shape for each measurement, because a Shape keeps the height of the hips, and
    // raise changes that.
    auto depthOf = [&](std::initializer_list<std::string_view> bones) {
        return Shape(*renderer, hips.Position().y, floors).DepthOf(bones);
    };
    std::array<Limb, 2> legs = Legs(body);
    for (Limb& leg : legs)
        leg.IsLeg = false; // a lying foot points anywhere, so knees stay on their side
    // Kept before the hips move, so that raise can hold the feet here. The loop below lifts them,
    // and the second raise then holds the lifted places.
    std::array<BonePose, 2> feet;
    for (std::size_t i = 0; i < 2; i++)
        feet[i] = {legs[i].End.Position(), legs[i].End.Rotation()};
    auto raise = [&](float metres) {
        if (metres == 0) return;
        constexpr float most = 0.7f;
        hips.SetPosition(hips.Position() + std::min(metres, most) * Math::Up);
        for (std::size_t i = 0; i < 2; i++)
            legs[i].Reach({hips.Position(), hips.Rotation()}, feet[i]);
    };
    raise(depthOf({"Pelvis", "Belt", "Spine", "Chest", "Jetpack", "BackPlate", "RumpPlate", "ThighLeft",
                   "ThighRight"})
              .Metres);
    // When he lies on his back his front points up, and then no knee may lift the hips.
    const bool mayKneel = (hips.Rotation() * Math::Forward).y < 0.2f;
    float kneels = 0;
    for (std::size_t i = 0; i < 2; i++) {
        const Limb& leg = legs[i];
        const auto deep = i == 0 ? depthOf({"ShinLeft", "FootLeft"}) : depthOf({"ShinRight", "FootRight"});
        if (deep.Metres == 0) continue;
        constexpr float thick = 0.12f; // of a knee
        // The deepest point is nearer to the knee than to the ankle, so he kneels on it. If it is
        // 0.2 deep, the foot still rises by 0.2, but the hips by 0.12.
        if (mayKneel &&
            glm::distance(deep.Place, leg.Lower.Position()) < glm::distance(deep.Place, leg.End.Position()))
            kneels = std::max(kneels, std::min(deep.Metres, thick));
        feet[i].Place += deep.Metres * Math::Up;
        leg.Reach({hips.Position(), hips.Rotation()}, feet[i]);
    }
    raise(kneels);

    SceneObject& head = *body.TryGetTransform(Head);
    const auto sunk = depthOf({"Head", "Hair"});
    const glm::vec3 way = (sunk.Place - head.Position()) * glm::vec3(1, 0, 1);
    if (sunk.Metres > 0 && glm::length(way) > 0.01f) {
        // Depth over distance gives the angle: 0.05 deep at 0.25 from the head's joint turns it by
        // 0.2.
        const float up = std::min(sunk.Metres / std::max(glm::length(way), 0.2f), 0.8f); // in radians
        head.SetRotation(glm::angleAxis(up, glm::cross(glm::normalize(way), Math::Up)) * head.Rotation());
    }

    for (bool isLeft : {true, false}) {
        const Limb arm = isLeft ? Arm(body, ShoulderLeft, ElbowLeft, HandLeft)
                                : Arm(body, ShoulderRight, ElbowRight, HandRight);
        const SceneObject& shoulder = *arm.Upper.Parent();
        // The hand rises by the depth of whatever is deepest, which may be the elbow, so the arm
        // is measured again after a reach.
        for (int tries = 0; tries < 3; tries++) { // a shield is wide
            const float deep =
                (isLeft ? depthOf({"ElbowLeft", "HandLeft"}) : depthOf({"ElbowRight", "HandRight"})).Metres;
            if (deep < 0.01f) break;
            arm.Reach({shoulder.Position(), shoulder.Rotation()},
                      {arm.End.Position() + deep * Math::Up, arm.End.Rotation()});
        }
    }
}

void KeepLooseAboveFloor(const CharacterRuntimeInfo& body, const LevelDressing& floors) {
    constexpr float upright = 0.3f;
    const MeshRenderer* renderer = RendererOf(body);
    auto* springs = renderer ? Gameplay::Core::Logic::SpringManager::Of(body) : nullptr;
    if (!springs) return;
    const glm::quat hips = body.MainBone->Rotation();
    const bool lies = (hips * Math::Up).y < upright;
    const Shape shape(*renderer, body.MainBone->Position().y, floors);
    for (const auto& spring : springs->Bones) {
        // He lies on what hangs on his back.
        if (!spring.Transform || spring.IsSkirt || (spring.IsOnBack && lies)) continue;
        SceneObject& part = *spring.Transform;
        const auto deep = shape.DepthOf({part.Name});
        if (deep.Metres == 0) continue;
        const glm::vec3 root = part.WorldMatrix() * glm::vec4(spring.Root, 1), way = deep.Place - root;
        glm::vec3 level(way.x, 0, way.z);
        const float along = glm::length(level), far = glm::length(way);
        // What hangs straight down has no direction in which to rise, so it swings out behind him.
        if (along < 0.05f) level = hips * -Math::Forward * glm::vec3(1, 0, 1);
        if (far < 0.05f || glm::length(level) < 0.01f) continue;
        // The angle that brings the deepest point up to the floor at the same distance from the
        // root. If it is 0.5 from the root, 0.4 below it and 0.1 deep, it goes from -53 to -37
        // degrees, so it turns by 16. The clamp keeps asin defined where the floor is out of
        // reach.
        const float up =
            std::asin(glm::clamp((way.y + deep.Metres) / far, -1.f, 1.f)) - std::atan2(way.y, along);
        const glm::quat turn = glm::angleAxis(up, glm::cross(glm::normalize(level), Math::Up));
        // The spring's root need not be the part's origin, so the position turns about it too.
        part.SetPosition(root + turn * (part.Position() - root));
        part.SetRotation(turn * part.Rotation());
    }
}

} // namespace Quarvel
