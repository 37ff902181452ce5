/*
 * Checks the order in which the logic systems run, as it stands in SystemOrder. Places sorts each
 * group and gives every system its group and its number there; both tests work on that map. One
 * test goes through the registered systems and demands a place for each, the other reads the table
 * of pairs and compares the numbers. Numbers start again in each group, so two systems can be
 * compared only if their groups are the same.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "simulation/framework/system_order.h"

using Engine::SystemRegistry::Entry;
namespace Logic = Quarvel::Gameplay::Core::Logic;

namespace {

/// Each line: a system, and those that it must follow.
constexpr const char* MustFollow = R"(
AbilityConsumablesInitializationSystem ConsumableRelationsInitializationSystem ExplosionInitializationSystem
AbilityOwnershipInitializationSystem CharacterOwnershipInitializationSystem
BreakableObjectInitializationSystem GameplayTagInitializationSystem
ClusterGrenadeAbilityInitializationSystem ConsumableRelationsInitializationSystem
ConsumableRelationsInitializationSystem AbilityOwnershipInitializationSystem
DynamicOwnerInitializationSystem ExplosionInitializationSystem
EntityNamesInitializationSystem AbilityOwnershipInitializationSystem CharacterOwnershipInitializationSystem
EntityNamesInitializationSystem ConsumableRelationsInitializationSystem JointInitializationSystem
ExplodableMineAbilityInitializationSystem ConsumableRelationsInitializationSystem
ExplosionInitializationSystem ConsumableRelationsInitializationSystem GameplayTagInitializationSystem
ExplosionTimerInitializationSystem AbilityConsumablesInitializationSystem
ExplosiveBarrelsInitSystem GameplayTagInitializationSystem
GameStartAIInputDelayInitSystem GameStartRespawnSystem
GemGrabInitializeSystem GameplayTagInitializationSystem
HomingMissilesAbilityInitializationSystem ConsumableRelationsInitializationSystem GameplayTagInitializationSystem
JumpPadAbilityInitializationSystem ConsumableRelationsInitializationSystem GameplayTagInitializationSystem
MechanicObjectInitSystem GameplayTagInitializationSystem
MineFieldAbilityInitializationSystem GameplayTagInitializationSystem
MissileAbilityInitializationSystem AbilityOwnershipInitializationSystem ConsumableRelationsInitializationSystem
DataInitializationSystem RagdollInitializationSystem
TeamsInitializationSystem RagdollInitializationSystem DynamicOwnerInitializationSystem
SwitchAbilityInitializationSystem AbilityOwnershipInitializationSystem
TutorialInitializationSystem GameplayTagInitializationSystem
DetectionTriggerInitializationSystem TutorialInitializationSystem
GameplayTagInitializationSystem WallConsumableInitSystem
NetworkEntitiesInitializationSystem RagdollInitializationSystem TeamsInitializationSystem
WallConsumableInitSystem ConsumableRelationsInitializationSystem

BlackHoleSystem DetectionTriggerSystem ExplosionSystem KineticPullAbilitySystem RollingBallMovementSystem
CharacterFallSystem ExplosionSystem
InitialVelocityTransferSystem CollisionDamageSystem
CharacterSoaringSystem CharacterMovementControllerSystem
CharacterVerticalStabilizationSystem CharacterMovementControllerSystem RagdollBlobSystem
ExplosionSystem ExplosionBarrelSystem
ExplosionTriggerSystem DetectionTriggerSystem
KineticAttractorSystem JetpackSlideAbilitySystem
PhysicsThrowSystem MissileLaunchSystem
RagdollBlobSystem CharacterSoaringSystem
JointsCreationSystem StickOnImpactSystem
GravityLiftSystem TurnToBallAbilitySystem
HomingMissileSystem MissileLaunchSystem
HomingMissilesAbilitySystem HomingMissileSystem

AIAbilityUsageSystem AIUpdateExtendendKnowledgeSystem
AIActionPathfindingSystem AISelectionCurrentActionSystem
AIConsiderationInputCleanupSystem AISelectionCurrentActionSystem
AIUpdateExtendendKnowledgeSystem AIDifficultySystem AIManagmentAgentSystem
AIInputResultSystem AIAbilityUsageSystem AILookDirectionSystem PathFollowSystem AIActionPathfindingSystem
AILookDirectionSystem AISelectionCurrentActionSystem
AIManagmentAgentSystem AIUpdateBaseKnownledgeSystem
AISelectionCurrentActionSystem AIUpdateExtendendKnowledgeSystem
AITauntUsageSystem AIUpdateExtendendKnowledgeSystem
AIUpdateBaseKnownledgeSystem PathFollowSystem
PathFollowSystem PathfindingSystem

TargetSelectionSystem AimTargetSelectionSystem ExplodableMineTargetSelectionSystem
TargetSelectionSystem HealingGrenadeTargetSelectionSystem KineticAttractorUseTargetSelectionSystem
TargetSelectionSystem MissileTargetSelectionSystem TelekinesisUseTargetSelectionSystem
AimTargetSelectionSystem KineticSaturationSelectionSystem TelekinesisSelectionGrabbableSystem

CapturePointActivationSystem CapturePointActivationDelaySystem
CapturePointContestTimeLoggingSystem CapturePointContestersSystem
CapturePointSystem CapturePointContestersSystem
CapturePointFinishSystem CapturePointScoreSystem
CapturePointOvertimeSystem CapturePointSystem
CapturePointScoreSystem CapturePointOvertimeSystem
BattleTimerSystem FinishBattleSystem
FlashPointSystem CapturePointScoreSystem
AbilityGroup GravityLiftAbilitySystem1
MeleeWeaponAbilitySystem WeaponAimSystem
WeaponAbilityAnimationSystem WeaponAimSystem
WeaponAbilitySystem WeaponAimSystem
HpSystem MeleeWeaponAbilitySystem WeaponAbilitySystem
TelekinesisAbilityCarrySystem1 TelekinesisAbilityGrabbableSelectionSystem
TelekinesisUseAbilitySystem TelekinesisAbilityCarrySystem1

CharacterAnimationParametersApplicationSystem AbilityAnimationSystem
CharacterAnimationSystem AbilityAnimationSystem CharacterAnimationParametersApplicationSystem
ExplodableConsumableBackupExplosionSystem ExplodableConsumableTriggerSystem
TutorialLogicSystem TutorialActiveSystem

MatchLogOutputSystem CapturePointOutputSystem GemGrabModeOutputSystem LaserOutputSystem WindOutputSystem
WriteBufferOutputGroup ForEachOutputGroup
BufferOutputGroup WriteBufferOutputGroup
ReadBufferOutputGroup BufferOutputGroup
AbilityOutputGroup ReadBufferOutputGroup
)";

/// Group and place of each system.
std::map<std::string_view, std::pair<std::string_view, int>> Places() {
    // The key is the name of a system alone, without its group. One name can therefore have a
    // single place in the whole order.
    std::map<std::string_view, std::pair<std::string_view, int>> places;
    for (const auto& [group, members] : Logic::SystemOrder.Groups) {
        // Counting starts again for each group, and therefore the first system of a group has
        // place 0.
        int at = 0;
        // Places are counted in the sorted list, so the tests judge the order that comes out and
        // not the order in which the members were written down.
        for (const Engine::Place& place : Engine::Sort(members)) {
            // emplace keeps the first place when a name comes up again and reports the repetition
            // in its second result. The number moves on either way.
            bool isNew = places.emplace(place.Name, std::pair(group, at++)).second;
            // This does not stop the count, so a single run names all systems that stand twice.
            EXPECT_TRUE(isNew) << place.Name << " stands twice";
        }
    }
    return places;
}

} // namespace

TEST(SystemOrder, EverySystemHasItsPlace) {
    auto places = Places();
    // Goes from the registry to the order. A newly registered system that nobody put into a group
    // is found here by name.
    for (const Entry& entry : Engine::SystemRegistry::All()) {
        // The engine's own systems may be registered too, and they need no place in this order.
        // The dot at the end keeps out namespaces that merely begin with the same letters.
        if (entry.Namespace.starts_with("Quarvel.")) {
            EXPECT_TRUE(places.contains(entry.Name)) << entry.Name;
        }
    }
}

TEST(SystemOrder, SystemsFollowThoseTheyBuildOn) {
    auto places = Places();
    // The text begins with a line break and has blank lines between its blocks. Those lines hold
    // no words, so they pass through the loop without a check.
    std::istringstream lines(MustFollow);
    int checked = 0;
    // A system may begin several lines when it has many predecessors, as TargetSelectionSystem
    // does. Each line is judged alone, so the lines can stand in any order.
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string later, earlier;
        // The first word is the system that runs later; all words after it must run earlier. In
        // "CharacterFallSystem ExplosionSystem" the fall comes after the explosion.
        words >> later;
        // Takes one predecessor per round, so checked counts pairs and not lines. A line with
        // three predecessors adds 3.
        for (; words >> earlier; checked++) {
            // Has to come before the lookups below. The index operator of a map would add an
            // unknown name with an empty group and place 0, and the comparisons would then speak
            // about a system that does not exist. A misspelt or removed name ends the test here
            // and shows its line.
            ASSERT_TRUE(places.contains(later) && places.contains(earlier)) << line;
            // Without a common group the next comparison would mean nothing, because place 5 in
            // one group says nothing about place 3 in another.
            EXPECT_EQ(places[later].first, places[earlier].first) << line;
            // Later is enough, directly after is not asked for. Other systems may stand between
            // the two.
            EXPECT_GT(places[later].second, places[earlier].second) << later << " after " << earlier;
        }
    }
    // Guards against a table that was not read. With no pairs the loop would pass without having
    // compared anything.
    EXPECT_GT(checked, 100);
    // This system has to open its group; others rely on no line of the table for that.
    EXPECT_EQ(places["PerkInitializationSystem"].second, 0);
    // This one has to close its group. No pair in the table says so, therefore it is compared with
    // all members below.
    const auto last = places["AIInitializationSystem"];
    for (const auto& [name, place] : places) {
        // Systems of other groups are left out, since their numbers are counted separately.
        if (place.first == last.first) {
            // Equality is allowed because the loop also meets the system itself.
            EXPECT_LE(place.second, last.second) << name;
        }
    }
}
