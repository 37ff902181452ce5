/*
 * Judges for a bot whether an ability is worth using right now. The constructor gathers what holds
 * for all abilities into _now, and each question takes a copy with the details of one ability
 * added. The thresholds and conditions come from the BotJudgement found on the ability. Gems and
 * health can forbid a use before its worth is asked.
 */
#include "simulation/bots/ability_situation.h"

#include "simulation/basics/math_utils.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// LookAt reads Own while _now is being built, so Own has to be initialised before _now.
AbilitySituation::AbilitySituation(const EntityManager& entities, Team team, const AIBaseKnowledgeData& own,
                                   const AIExtendedKnowledgeData& knowledge)
    : Own(own), _gems(knowledge.GemMode), _now{.Entities = entities,
                                               .Team = team,
                                               .HealthPercent = own.HealthPercent,
                                               .WeaponRange = own.CurrentWeapon.WeaponRange,
                                               .WeaponAngle = own.CurrentWeapon.WeaponAngle,
                                               .Target = LookAt(knowledge.SelectedTarget),
                                               .Ally = LookAt(knowledge.ClosestAlly)} {
    // Set only now because IsBall searches through _now.Entities.
    _now.IsBall = IsBall();
    const PoiInfo& pickup = knowledge.PoiInfo;
    _now.IsAtMedKit = pickup.IsActive && pickup.ModifierType == MatchModifierType::MedKits &&
                      pickup.DistanceToClosestPoi <= 2;
    auto sees = [](const AICharacterData& enemy) { return enemy.Entity && enemy.IsVisible; };
    // Target is filled in even when the bot can't see it, but Enemy only takes somebody visible.
    if (sees(knowledge.SelectedTarget)) _now.Enemy = _now.Target;
    if (!sees(knowledge.PotentialTarget)) return;
    AbilityOccasion::Hero other = LookAt(knowledge.PotentialTarget);
    // The other one must be better in both respects: at 10 degrees and distance 9 it doesn't
    // replace an enemy at 20 degrees and distance 8.
    if (other.Angle < _now.Enemy.Angle && other.Distance < _now.Enemy.Distance) _now.Enemy = other;
}

AbilityOccasion::Hero AbilitySituation::LookAt(const AICharacterData& character) const {
    // The angle is in degrees and includes height; it is 0 for somebody at the very same position.
    return {MathUtils::Angle(Own.Forward, character.Position - Own.Position), character.Distance,
            character.HealthPercent};
}

bool AbilitySituation::IsBall() const {
    return std::any_of(Own.Abilities.begin(), Own.Abilities.end(), [&](Entity ability) {
        auto* ball = _now.Entities.Find<TurnToBallAbilityDynamicData>(ability);
        return ball && ball->BallEntity;
    });
}

BotJudgement AbilitySituation::Judgement(Entity ability) const {
    auto* found = _now.Entities.Find<BotJudgement>(ability);
    // An ability without a judgement gets the default one.
    return found ? *found : BotJudgement();
}

AbilityOccasion AbilitySituation::Occasion(Entity ability, const AIAbilityUsageData& usage) const {
    // A copy, so that the details of one ability don't leak into the next question.
    AbilityOccasion now = _now;
    now.Ability = ability;
    now.IsActivated = _now.Entities.Has<AbilityActivatedTag>(ability);
    now.Range = usage.AbilityRange;
    return now;
}

bool AbilitySituation::WouldLoseGems(const BotJudgement& ability) const {
    auto* hero = _now.Entities.Find<HeroGemsData>(Own.CharacterEntity);
    // A gem that is still being attracted counts as one the hero has.
    bool hasSome = _gems.CharacterGemCount > 0 || (hero && hero->AttractionGemEntity);
    if (hasSome && ability.DropsGems) return true;
    bool findsSome = _gems.HasGemsOnGround && _gems.GemDistance < GemsOnTheWay;
    // The barrier distance is compared with the square of the reach: a reach of 5 covers values
    // below 25.
    return (hasSome || findsSome) && _gems.DistanceToClosestBarrier < ability.Reach * ability.Reach;
}

bool AbilitySituation::CanUseAbility(Entity ability, const AIAbilityUsageData& usage) const {
    BotJudgement judgement = Judgement(ability);
    AbilityOccasion now = Occasion(ability, usage);
    // An ability that is already activated skips both tests. Health equal to the price is not
    // enough: 20 percent can't pay a price of 20.
    if (!now.IsActivated && (WouldLoseGems(judgement) || _now.HealthPercent <= judgement.Price)) return false;
    // ForceUse replaces only the question of worth; the gem and price test above still applies.
    return usage.ForceUse || judgement.IsWorthUsing(now);
}

bool AbilitySituation::IsPriorityAbility(Entity ability) const {
    // UseAgain is only tested for being set here, not called.
    return !_now.Entities.Has<AbilityActivatedTag>(ability) && Judgement(ability).UseAgain;
}

PriorityAbilityUseResult AbilitySituation::CanUsePriorityAbility(Entity ability) const {
    BotJudgement judgement = Judgement(ability);
    if (WouldLoseGems(judgement)) return PriorityAbilityUseResult::Use; // found on the way
    auto* found = _now.Entities.Find<AIAbilityUsageData>(ability);
    // Calls UseAgain, so the ability should have passed IsPriorityAbility first. Without usage
    // data, the range is that of a default AIAbilityUsageData.
    return judgement.UseAgain(Occasion(ability, found ? *found : AIAbilityUsageData()));
}

} // namespace Quarvel::Gameplay::Core::Logic
