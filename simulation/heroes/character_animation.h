// The simulation animates its characters itself: falling and getting up start from the pose in which a hero
// really was.
#pragma once

#include <optional>

#include "engine/ecs/transform.h"
#include "simulation/basics/animation_requests.h"

namespace Quarvel::Gameplay::Core::Logic {

/// How what a character does becomes parameters of its animation. Angles in degrees.
struct AnimationImmutableData {
    // The speeds that the movement animations are made for
    float ForwardMovementSpeed = 0;
    float BackMovementSpeed = 0;
    float SideMovementSpeed = 0;
    float TurnSpeed = 180;

    // Aiming at the largest angle gives the largest value
    float HorizontalAimMaxAngle = 0;
    float HorizontalAimMaxParameterValue = 0;
    glm::vec3 AimStartPointOffset{0}; ///< in the character's frame
    float VerticalAimMaxAngle = 0;
    float VerticalAimMaxParameterValue = 0;

    // Values of StandupState
    int StandupFaceUpState = 0;
    int StandupFaceDownState = 0;

    float GroundingTriggerVerticalVelocityTreshold = 0; ///< who lands with a lower velocity plays the landing
    AnimationData DefaultAnimationParameters;
};

struct AnimationDynamicData {
    bool IsResetRequested = false; ///< back to the default parameters, and whatever is asked for now is void
};

/// The players' views get the parameters.
struct SyncAnimationParametersTag {};

/// On a character: the entity that knows its bones.
struct BoneKeeperEntityData {
    Engine::Entity Entity;
};

struct BoneData {
    bool IsSyncable = false;
    int BoneId = 0;
    Engine::Entity Entity;                    ///< has the bone's place
    glm::quat RotationAdjustment{1, 0, 0, 0}; ///< from the axes of the ragdoll's part to those of the bone
};

struct BonesCollectionData {
    Entity MainEntity; ///< the character
    bool UseRotationAdjustment = false;
    glm::vec3 PositionOffset{0}; ///< moves the root bone
    Entity RootBone;
    Entity MainBone;
    FixedList<BoneData, 127> Bones; ///< by ascending ids
};

namespace BonesUtils {

/// Where the part of a ragdoll must be to lie like the animated bone. Nothing when there is no such bone.
std::optional<LocalTransform> GetRagdollPose(const EntityManager& entities, const BonesCollectionData& bones,
                                             int boneId);

} // namespace BonesUtils

} // namespace Quarvel::Gameplay::Core::Logic
