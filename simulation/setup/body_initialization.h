// What content says of bodies and the first step of a match carries out. None of these is left after it.
#pragma once

#include "engine/physics/body.h"
#include "engine/physics/joint.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct CenterOfMassInitializationData {
    glm::vec3 Value{0}; ///< in the body's own space
};

/// An element of a buffer: how the body is joined to another one.
struct QuarvelJointInitializationData {
    Entity AttachedTo;                     ///< null: to the world
    FixedList<PhysicsJoint, 2> JointsData; ///< a limb takes two
    ConstrainedBodyPair BodyPair;
};

/// The entity follows one that it wasn't placed under.
struct ForcedChildEntityData {
    Entity Parent;
};

} // namespace Quarvel::Gameplay::Core::Logic
