// A ragdoll: the bodies that take a hero's place while it lies on the ground. Its root is the main part.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct BodyPartData {
    int BoneId = 0;
    bool IsMainPart = false;
    Engine::Entity Entity;
    Engine::Entity AttachedTo; ///< the part that this one hangs from
    Engine::Entity Joint;
    int SyncId = 0; ///< the part's place among the replicated bones
};
/// On the root: all parts, itself included.
using RagdollChildEntityData = Buffer<BodyPartData>;

struct RagdollImmutableData {
    Entity MainPart;
    float ExplosionIncrementalMultiplier = 0;
};

/// On every part.
struct RagdollPartData {
    Entity Root;
    Entity AttachedTo;
};

/// On the hero.
struct RagdollEntityData {
    Engine::Entity Entity;
};

/// On the root: the hero that it stands for. A ball and the body of a wall have it, too.
struct LinkToTargetData {
    int NetworkId = NetworkData::NO_NETWORK_ID;
};

/// On the template; an element of a buffer. Entities are parts of the template.
struct RagdollPartInitializationData {
    FixedString64 Name;
    int BoneId = 0;
    bool IsMainPart = false;
    Engine::Entity Entity;
    Engine::Entity AttachedTo;
    int SyncId = 0;
};
/// On the root as it is spawned, until the first step has put the ragdoll together.
struct RagdollInitializationData {
    int ParentNetworkId = NetworkData::NO_NETWORK_ID; ///< the hero's
    float ExplosionIncrementalMultiplier = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
