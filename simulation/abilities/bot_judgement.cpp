/*
 * Merges the judgements of an ability's kinds into one at baking, and tells whether a target lies
 * where the ability aims.
 */
#include "simulation/abilities/bot_judgement.h"

#include "simulation/abilities/launch_data.h"
#include "simulation/combat/aim_data.h"

namespace Quarvel::Gameplay::Core::Logic {

bool IsAimed(const AbilityOccasion& now) {
    // A smart launch is judged by the weapon's angle and its own default distance; a cone is then
    // not looked at.
    if (auto* launch = now.Find<MissileSmartLaunchData>())
        return now.Enemy.Angle <= now.WeaponAngle && now.Enemy.Distance <= launch->DefaultTargetDistance;
    auto* cone = now.Find<AimConeData>();
    if (!cone) return true;
    const AbilityOccasion::Hero& target = AimsAtAllies(now) ? now.Ally : now.Enemy;
    return target.Angle <= cone->AimParameters.HorizontalAngle &&
           target.Distance <= cone->AimParameters.Height;
}

bool AimsAtAllies(const AbilityOccasion& now) {
    auto* cone = now.Find<AimConeData>();
    // The bot's team stands on both sides of the question: may it target its own?
    return cone && TeamTargetingUtils::ShouldTarget(cone->TargetingRules, now.Team, now.Team);
}

void AddJudgement(Baker& baker, const BotJudgement& judgement) {
    auto& kept = baker.Entities.GetOrAdd<BotJudgement>(baker.Self());
    // On equal ranks the judgement already there stays, unless it only has the default IsAimed.
    const bool isFirst =
        judgement.Rank < kept.Rank || kept.IsWorthUsing == &IsAimed; // no judgement of its own
    BotJudgement other = std::exchange(kept, isFirst ? judgement : kept);
    // The one that was not chosen still counts from here on: reaches of 4 and 9 leave 9, whatever
    // the ranks.
    if (!kept.UseAgain) kept.UseAgain = other.UseAgain ? other.UseAgain : judgement.UseAgain;
    kept.Reach = std::max({kept.Reach, other.Reach, judgement.Reach});
    kept.DropsGems |= other.DropsGems || judgement.DropsGems;
    kept.Price = std::max({kept.Price, other.Price, judgement.Price});
}

} // namespace Quarvel::Gameplay::Core::Logic
