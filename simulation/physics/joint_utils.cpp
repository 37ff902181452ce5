/*
 * Makes, breaks and names joints between two bodies. CreateJoint reads the poses of both bodies at
 * the time of the call but records the joint's components in the command buffer. The entity it
 * returns is what BreakJoint takes later, either at once through the entity manager or with a
 * command buffer.
 */
#include "simulation/physics/joint_utils.h"

#include "engine/physics/joint.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/quar_transform_aspect.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

Entity CreateStickyJoint(EntityManager& entities, CommandBuffer& commands, Entity entityA, Entity entityB) {
    LocalTransform a = QuarTransformAspect(entities, entityA).WorldTransform();
    LocalTransform b = QuarTransformAspect(entities, entityB).WorldTransform();
    glm::quat toB = glm::inverse(b.Rotation);
    // The pose of A as seen from B, so that the joint keeps the bodies as they stand: A at (3, 0,
    // 0) and an unturned B at (1, 0, 0) give the position (2, 0, 0).
    JointFrame frameB{toB * (a.Position - b.Position), toB * a.Rotation};

    auto* scene = entities.Find<SceneTag>(entityA);
    Entity joint = EntityCreationUtils::CreateEntity(scene ? scene->Scene : Entity{}, commands);
    entities.SetName(joint, JointUtils::GetJointName(entities, entityA, entityB));
    commands.Add(joint, PhysicsJoint::Fixed({}, frameB));
    commands.Add(joint, ConstrainedBodyPair{entityA, entityB, false});
    return joint;
}

/// Breaks it where the target says: at once or when the buffer is played.
template<class Target>
void Break(Target& target, Entity joint) {
    if (joint)
        target.Destroy(joint);
    else
        Log::Error("Joint break failed: entity is NULL");
}

} // namespace

Entity JointUtils::CreateJoint(EntityManager& entities, CommandBuffer& commands, Entity entityA,
                               Entity entityB, CustomJointType jointType) {
    if (jointType == CustomJointType::Sticky) return CreateStickyJoint(entities, commands, entityA, entityB);
    if (jointType == CustomJointType::CollisionDisable) {
        Log::Error("Joints for collisions disabling are not used anymore. Please use another method. \n "
                   "entityA: {0}, entityB: {1}",
                   EntityUtils::GetDebugName(entities, entityA),
                   EntityUtils::GetDebugName(entities, entityB));
    }
    // None gets here in silence, CollisionDisable after its error. Passing this null entity on to
    // BreakJoint logs an error, so callers should check the result first.
    return {};
}

void JointUtils::BreakJoint(EntityManager& entities, Entity joint) {
    Break(entities, joint);
}

void JointUtils::BreakJoint(CommandBuffer& commands, Entity joint) {
    Break(commands, joint);
}

// Seven characters of each name keep the result to 21 at most, short enough for the fixed string:
// "Character" and "Platform" give "joint:Charact+Platfor".
FixedString64 JointUtils::GetJointName(const EntityManager& entities, Entity entityA, Entity entityB) {
    auto start = [&](Entity entity) {
        return std::string(EntityUtils::FirstCharacters(NameUtils::GetNameForEntity(entities, entity), 7));
    };
    return "joint:" + start(entityA) + "+" + start(entityB);
}

} // namespace Quarvel::Gameplay::Core::Logic
