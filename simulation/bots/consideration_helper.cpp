/*
 * Turns one fact of a bot's knowledge into a number, which the consideration's curve then maps to
 * its part of an action's score. It keeps no state and reads what the two knowledge systems have
 * filled in before. Distances are scaled so that near is 0 and far is 1, and gems, pickups and
 * lasers that aren't there count as far.
 */
#include "simulation/bots/consideration_helper.h"

#include <stdexcept>

namespace Quarvel::Gameplay::Core::Logic::AIConsiderationHelper {

namespace {

// Everything from SCAN_RADIUS on is 1, including the FLT_MAX of a base that wasn't found.
float NormalizeDistance(float distance) {
    return Math::Clamp01(distance / SCAN_RADIUS);
}
float NormalizeTeam(int count) {
    return Math::Clamp01(static_cast<float>(count) / TEAM_SiZE);
}
float NormalizeBool(bool value) {
    return value ? 1 : 0;
}
// Measured against the weapon and not SCAN_RADIUS: where twice the range exceeds MIN_NORMAL_RANGE,
// an enemy at the edge of the range gives 0.5, and one at twice the range or beyond gives 1. A
// positive minimum also prevents a division by zero when the weapon range is 0.
float DistanceToTarget(const AIBaseKnowledgeData& own, float distance) {
    return Math::Clamp01(distance / std::max(2 * own.CurrentWeapon.WeaponRange, MIN_NORMAL_RANGE));
}
// There is one PoiInfo with one type, so at most one of the two pickup distances can be below 1.
float DistanceToPickup(const PoiInfo& pickup, MatchModifierType type) {
    bool isThere = pickup.IsActive && pickup.ModifierType == type;
    return isThere ? NormalizeDistance(pickup.DistanceToClosestPoi) : 1;
}

} // namespace

float CalculateConsiderationInput(AIConsiderationType type, const AIBaseKnowledgeData& own,
                                  const AIExtendedKnowledgeData& knowledge, float random) {
    const AICharacterData& selected = knowledge.SelectedTarget;
    const AICharacterData& potential = knowledge.PotentialTarget;
    const ObjectiveInfo& objective = knowledge.Objective;
    const GemModeInfo& gems = knowledge.GemMode;
    float weaponRange = own.CurrentWeapon.WeaponRange;

    using enum AIConsiderationType;
    switch (type) {
    case HeroHealth:
        // Health, charge and the random number pass through unclamped, so whoever fills them has
        // to keep them within 0 to 1.
        return own.HealthPercent;
    case HasPath:
        return NormalizeBool(own.HasPath);
    case HasAttackTarget:
        return NormalizeBool(bool(knowledge.AttackTarget));
    case UltimateCharge:
        return own.UltimateCharge;
    case SelectedEnemyHealth:
        return selected.HealthPercent;
    case DistanceToSelectedEnemy:
        return DistanceToTarget(own, selected.Distance);
    case SelectedEnemyIsVisible:
        return NormalizeBool(selected.IsVisible);
    case SelectedEnemyInEffectiveWeaponRange:
        return NormalizeBool(selected.Distance <= weaponRange);
    case PotentialEnemyHealth:
        return potential.HealthPercent;
    case DistanceToPotentialEnemy:
        return DistanceToTarget(own, potential.Distance);
    case PotentialEnemyIsVisible:
        return NormalizeBool(potential.IsVisible);
    case PotentialEnemyInEffectiveWeaponRange:
        return NormalizeBool(potential.Distance < weaponRange);
    case DistanceToEnemyBase:
        return NormalizeDistance(knowledge.DistanceToEnemyBase);
    case AlliesAlive:
        return NormalizeTeam(knowledge.AllyTeamCount);
    case EnemiesAlive:
        return NormalizeTeam(knowledge.EnemyTeamCount);
    case Random:
        return random;
    case DistanceToAllyBase:
        Log::Plain("dist to base {0}", knowledge.DistanceToAllyBase);
        return NormalizeDistance(knowledge.DistanceToAllyBase);
    case DistanceToClosestAlly:
        return NormalizeDistance(knowledge.ClosestAlly.Distance);
    case DistanceToObjective:
        // An invalid objective gives 0, the same as standing on it, so a curve can't tell these
        // two apart.
        return objective.IsValid ? NormalizeDistance(objective.Distance) : 0;
    case ObjectiveUnderControl:
        return NormalizeBool(objective.IsValid && objective.IsUnderControl);
    case ObjectiveUnderAttack:
        // An objective that isn't under control counts too, attacked or not. Only an invalid one,
        // or one that is held and left alone, gives 0.
        return NormalizeBool(objective.IsValid && (!objective.IsUnderControl || objective.IsUnderAttack));
    case AlliesOnObjective:
        return NormalizeTeam(objective.AlliesCount);
    case EnemiesOnObjective:
        return NormalizeTeam(objective.EnemyCount);
    case DistanceToNearestGem:
        // For an invisible hero, gems on the ground count as absent.
        return gems.HasGemsOnGround && !own.IsInvisible ? NormalizeDistance(gems.GemDistance) : 1;
    case IsEnemyGemsOvertime:
        return NormalizeBool(gems.IsGemMode && gems.IsEnemyOvertime);
    case IsAllyGemsOvertime:
        return NormalizeBool(gems.IsGemMode && gems.IsAllyOvertime);
    case CharacterHasGems:
        return NormalizeBool(gems.CharacterGemCount >= 1);
    case DistanceToClosestBarrier:
        return NormalizeDistance(gems.DistanceToClosestBarrier);
    case DistanceToMedKit:
        return DistanceToPickup(knowledge.PoiInfo, MatchModifierType::MedKits);
    case DistanceToUltimateCharge:
        return DistanceToPickup(knowledge.PoiInfo, MatchModifierType::UltimateCharges);
    case DistanceToLaser:
        return knowledge.LaserInfo.IsActive ? NormalizeDistance(knowledge.LaserInfo.Distance) : 1;
    case GuardsGemLead:
        return NormalizeBool(gems.GuardsLead);
    case HasObjective:
        break;
    }
    // Cases with a value return inside the switch. A type without one, or a number outside the
    // enum, ends here, and the exception leaves CalculateInputs before a made-up value can enter a
    // score.
    throw std::logic_error(fmt::format("Consideration result for {0} not implemented.", EnumText(type)));
}

} // namespace Quarvel::Gameplay::Core::Logic::AIConsiderationHelper
