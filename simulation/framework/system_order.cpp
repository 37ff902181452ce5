#include "simulation/framework/system_order.h"

namespace Quarvel::Gameplay::Core::Logic {

using Engine::Place;

// Members run as they stand here. Move one only with its neighbours in mind: the tests hold the order that is
// known to matter, but not every reason for it.
const Engine::SystemOrder SystemOrder = {
    "Quarvel.Gameplay.Core.Logic",
    {
        {"FixedStepGroup",
         {"StartCycleGroup", "LogicInitGroup", "InputGroup", Place("PostInputGroup").Before("PhysicsGroup"),
          "PostLogicPhysicsGroup", "PreLogicGroup", "LogicGroup", "PostLogicGroup", "OutputGroup",
          "EndCycleGroup"}},

        {"StartCycleGroup", {"StartCycleSystem"}},

        // The first step of a match links its entities; each system here works once, but for the respawn.
        {"LogicInitGroup",
         {"PerkInitializationSystem", "RagdollInitializationSystem", "DataInitializationSystem",
          // who belongs to whom
          "CharacterOwnershipInitializationSystem", "AbilityOwnershipInitializationSystem",
          "ConsumableRelationsInitializationSystem", "WallConsumableInitSystem",
          "GameplayTagInitializationSystem", "ExplosionInitializationSystem",
          "AbilityConsumablesInitializationSystem",
          // abilities
          "AbilityBuffInitializationSystem", "ClusterGrenadeAbilityInitializationSystem",
          "ExplodableMineAbilityInitializationSystem", "HomingMissilesAbilityInitializationSystem",
          "JumpPadAbilityInitializationSystem", "MineFieldAbilityInitializationSystem",
          "MissileAbilityInitializationSystem", "SwitchAbilityInitializationSystem",
          "WeaponAbilityInitializationSystem", "ExplosionTimerInitializationSystem",
          // teams follow the owners, network ids the finished entities
          "DynamicOwnerInitializationSystem", "TeamsInitializationSystem",
          "NetworkEntitiesInitializationSystem", "EffectsInitializationSystem",
          // bodies and the level
          "CollisionFilterInitializationSystem", "CenterOfMassInitializationSystem",
          "PhysicsAffectionInitializationSystem", "JointInitializationSystem",
          "ForcedChildInitializationSystem", "BreakableObjectInitializationSystem",
          "MechanicObjectInitSystem", "ExplosiveBarrelsInitSystem", "GemGrabInitializeSystem",
          "WindInitializeSystem", "PlayerRespawnTimeOverrideInitializationSystem",
          "TutorialInitializationSystem", "DetectionTriggerInitializationSystem",
          "EntityNamesInitializationSystem",
          // the start of the game
          "GameStartRespawnSystem", "GameStartAIInputDelayInitSystem", "GameStartCapturePointSystem",
          "FirstSpawnDelaySystemSystem", "AITautUsageGameStartSystem", "RespawnSystem",
          "AIInitializationSystem"}},

        {"InputGroup",
         {"TechnicalSystem", "MoveInputSystem", "RotationInputSystem", "AbilityInputSystem",
          "ChangeHeroInputSystem", "RespawnInputSystem", "TauntInputSystem", "TutorialInputSystem",
          "CheatSystem", "DevKeyActionsSystem", "RandomPathRequestsSystem"}},
        {"PostInputGroup", {"PlayerControllableInputSystem"}},

        // The engine's: its simulation, then these two. The systems of the first row hook into the
        // simulation.
        {"PhysicsSimulationGroup",
         {"ConsumableCollisionModificationSystem", "ContactFlagsSystem", "ContactsSystem"}},
        {"PhysicsGroup", {"EarlyLogicPhysicsGroup", "LogicPhysicsGroup"}},
        {"EarlyLogicPhysicsGroup",
         {"CharacterMovementAnimationSystem", "CollisionDamageSystem", "StrayObjectSystem",
          "InitialVelocityTransferSystem"}},
        {"LogicPhysicsGroup",
         {"GridModificationSystem",
          // what touched what
          "DetectionTriggerSystem", "StickOnImpactSystem", "JointsCreationSystem", "ExplodeOnImpactSystem",
          "ExplosionTriggerSystem", "ExplosionBarrelSystem", "ExplosionSystem", "BreakableObjectSystem",
          "BlackholeActivateOnImpactSystem",
          // how characters stand and move
          "CharacterMovementControllerSystem", "CharacterSoaringSystem", "RagdollBlobSystem",
          "CharacterVerticalStabilizationSystem", "CharacterFallSystem", "KnockedCharacterSystem",
          "CharacterStandUpSystem",
          // abilities that push and pull
          "JetpackFlyAbilitySystem", "JetpackSlideAbilitySystem", "KineticAttractorSystem",
          "KineticAttractorAbilitySystem", "KineticPullAbilitySystem", "TurnToBallAbilitySystem",
          "RollingBallDeploySystem", "RollingBallMovementSystem", "GravityLiftSystem",
          "BlackholeAbilitySystem", "BlackHoleSystem",
          // A launch takes its request away before the next volley may write a new one.
          "PlaceConsumableAbilitySystem", "WallConsumableSetupLogicSystem", "MissileLaunchSystem",
          "HomingMissileSystem", "HomingMissilesAbilitySystem", "PhysicsThrowSystem",
          // gems
          "CharacterCollectGemSystem", "CharacterGemBarrierTriggerSystem", "GemInBarrierTriggerSystem"}},

        // Bots see, decide and steer.
        {"PostLogicPhysicsGroup",
         {"VelocityLimitSystem", "InfluenceMapSystem", "PathfindingSystem", "PathFollowSystem",
          "AIUpdateBaseKnownledgeSystem", "AIDifficultySystem", "AIManagmentAgentSystem",
          "AIUpdateExtendendKnowledgeSystem", "AISelectionCurrentActionSystem", "AIActionPathfindingSystem",
          "AIConsiderationInputCleanupSystem", "AILookDirectionSystem", "AIAbilityUsageSystem",
          "AITauntUsageSystem", "AIInputResultSystem", "AIChangeHeroSystem",
          "AIFirstSpawnAutoChangeHeroSystem"}},

        // Whom each ability can aim at. The last system selects nobody: the others work while it runs.
        {"PreLogicGroup",
         {"KineticSaturationSelectionSystem", "TelekinesisSelectionGrabbableSystem",
          "AimTargetSelectionSystem", "ExplodableMineTargetSelectionSystem",
          "HealingGrenadeTargetSelectionSystem", "KineticAttractorUseTargetSelectionSystem",
          "MissileTargetSelectionSystem", "TelekinesisUseTargetSelectionSystem", "TargetSelectionSystem"}},

        {"LogicGroup",
         {// what runs out
          "DurationSystem", "ActiveTimerSystem", "BodyStateTimerSystem", "MovementBlockTimerSystem",
          "UngroundedByForceTimerSystem", "PhysicsThrowTimerSystem", "InvincibilityTimerSystem",
          "DelayedActivationSystem", "FirstSpawnActivationDelaySystem", "BuffSystem", "BuffDisposeSystem",
          // heroes and their places
          "ChangePlayerHeroSystem", "ActualizeCharacterAbilitiesSystem", "MoveSystem", "SpawnPointSystem",
          "SafeZoneSystem",
          // abilities
          "AutomaticAbilityUseSystem", "SwitchAbilitySystem", "BlackHoleLaunchAbilitySystem",
          "BlinkAbilitySystem", "ClusterGrenadeAbilitySystem", "DamageSelfAbilitySystem",
          "ExplodableMineAbilitySystem", "ForceWaveAbilitySystem", "GravityLiftAbilitySystem1",
          "InvincibilityAbilitySystem", "InvisibleAbilitySystem", "JumpPadAbilitySystem", "JumpPadSystem",
          "KineticSaturationObjectSelectionSystem", "KineticSaturationApplySystem",
          "KineticSaturationConsumableSystem", "MineFieldAbilitySystem", "MissileAbilitySystem",
          "RocketLauncherAbilitySystem", "AbilityGroup",
          // weapons
          "WeaponModifierSystem", "WeaponAimSystem", "WeaponAbilityAnimationSystem", "WeaponAbilitySystem",
          "MeleeWeaponAbilitySystem",
          // dangers of the level
          "LaserSystem", "LaserAffectSystem", "WindsMatchModifierSystem", "CapsuleApplySystem",
          "ExplosionTimerSystem", "StyckyEntityJointWatchSystem", "DynamicBodyThrowerSystem",
          // health, once all damage of the step is known
          "HpSystem", "MasterHpSystem", "ExplosionOnDeathStartTimerSystem", "ExplosionOnDeathSystem",
          // gems
          "GemGrabSpawnSystem", "GemAttractionSystem", "CharacterThrowGemsSystem", "GemLifeTimeSystem",
          "GemGrabScoreUpdateSystem", "GemGrabWinTimerSystem",
          // capture points
          "CapturePointActivationDelaySystem", "CapturePointActivationSystem", "CapturePointMoveSystem",
          "CapturePointContestersSystem", "CapturePointContestTimeLoggingSystem", "CapturePointSystem",
          "CapturePointOvertimeSystem", "CapturePointScoreSystem", "CapturePointFinishSystem",
          "FlashPointSystem",
          // the match
          "FinishBattleSystem", "BattleTimerSystem", "MasterBattleSystem", "ForceSetPositionSystem"}},
        {"AbilityGroup",
         {"HealingGrenadeSystem", "TelekinesisAbilityGrabbableSelectionSystem",
          "TelekinesisAbilityCarrySystem1", "TelekinesisUseAbilitySystem"}},

        {"PostLogicGroup",
         {"VelocityChangeTransferSystem", "WorldBoundsSystem",
          // abilities
          "ActionsBlockSystem", "AbilityUpdateStateSystem", "AbilityUsageCharacterMarkerSystem",
          "LogAbilityExecuteSystem", "InvisibleAbilityDeactivationTrackingSystem",
          "TelekinesisDisruptAbilitySystem1", "ExplodableConsumableTriggerSystem",
          "ExplodableConsumableBackupExplosionSystem", "ExplosionTriggerDisableSystem",
          "PlacedConsumableLifetimeLogicSystem",
          // Ability animations ask for parameters too, so they come before these are applied.
          "AbilityAnimationSystem", "CharacterAnimationParametersApplicationSystem",
          "CharacterAnimationSystem",
          // the match
          "HeroLifetimeLogSystem", "CharacterDeactivationSystem", "TutorialActiveSystem",
          "TutorialLogicSystem",
          // what all of this did to entities and places
          "EnabledStateActualizationSystem", "PairedTransformSystem", "CustomLocalToWorldSystem"}},

        {"OutputGroup",
         {"TeleportationOutputSystem", "ForEachOutputGroup", "WriteBufferOutputGroup", "BufferOutputGroup",
          "ReadBufferOutputGroup", "AbilityOutputGroup", "AbilityTriggerOutputSystem",
          "CharacterAnimationOutputSystem", "CharacterGemsOutputSystem", "ExplosiveBarrelOutputSystem",
          "KineticSaturationTargetOutputSystem", "TauntOutputSystem", "TutorialOutputSystem",
          "ModifiersDebugOutputSystem", "CapturePointOutputSystem", "GemGrabModeOutputSystem",
          "LaserOutputSystem", "WindOutputSystem",
          // The result of a match takes in what the modes above have reported.
          "MatchLogOutputSystem"}},
        {"ForEachOutputGroup", {"ForEachOutputSystem", "PlayerOutputSystem", "RespawnOutputSystem"}},
        {"WriteBufferOutputGroup", {"EffectOutputSystem"}},
        {"BufferOutputGroup",
         {"AimReadBufferOutputSystem", "BodyStateReadBufferOutputSystem",
          "EnabledStateReadBufferOutputSystem", "GroundedReadBufferOutputSystem",
          "HpReadBufferOutputSystem"}},
        {"ReadBufferOutputGroup", {"TeamReadBufferOutputSystem", "TransformReadBufferOutputSystem"}},
        {"AbilityOutputGroup",
         {"AbilityStateOutputSystem", "BallAbilityOutputSystem", "BlinkAbilityOutputSystem",
          "CharacterAbilityOutputSystem", "HeroAbilityDurationOutputSystem", "InvisibleAbilityOutputSystem",
          "TelekinesisAbilityOutputSystem"}},

        {"EndCycleGroup",
         {"AbilityUsageCleanupSystem", "AnimationRequestCleanupSystem", "DetectionTriggerCleanupSystem",
          "ExplodableTriggerRequestCleanupSystem", "MatchModifierCleanupSystem",
          "TeleportationTagCleanupSystem", "EndCycleSystem"}},

        // Runs once a frame, outside the steps.
        {"InitializationGroup", {"InitializationSystem"}},
    }};

} // namespace Quarvel::Gameplay::Core::Logic
