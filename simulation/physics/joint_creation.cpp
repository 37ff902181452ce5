/*
 * Makes an entity for each joint between two bodies and then tells these entities of one another,
 * with components and companions going through the command buffer.
 */
#include "simulation/physics/joint_creation.h"

#include "simulation/basics/entity_creation.h"
#include "simulation/physics/joint_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

void JointCreationUtils::CreateJointEntities(EntityManager& entities, CommandBuffer& commands, Entity owner,
                                             const ConstrainedBodyPair& bodies,
                                             std::span<const PhysicsJoint> joints) {
    FixedString64 name = JointUtils::GetJointName(entities, bodies.EntityA, bodies.EntityB);
    auto* scene = entities.Find<SceneTag>(owner);
    std::vector<Entity> created;
    for (const PhysicsJoint& joint : joints) {
        // An owner without a scene is no error; the null entity is passed on instead.
        Entity entity = EntityCreationUtils::CreateEntity(scene ? scene->Scene : Entity(), commands);
        commands.Add(entity, bodies);
        commands.Add(entity, joint);
        entities.SetName(entity, name);
        created.push_back(entity);
    }
    // A second pass, because the companions can be named only once all entities are made. Three
    // joints get two companions each, a single joint none.
    for (Entity entity : created) {
        for (Entity other : created) {
            if (other != entity) commands.Append(entity, JointCompanion{other});
        }
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
