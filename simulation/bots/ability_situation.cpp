#include "simulation/bots/ability_situation.h"

#include "simulation/abilities/launch_data.h"
#include "simulation/abilities/switch_ability_data.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/movement/blink_data.h"
#include "simulation/movement/force_wave_data.h"
#include "simulation/movement/gravity_lift_data.h"
#include "simulation/movement/invincibility_ability_data.h"
#include "simulation/movement/invisible_ability_data.h"
#include "simulation/movement/jetpack_data.h"
#include "simulation/movement/kinetic_pull_data.h"
#include "simulation/movement/turn_to_ball_data.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

AbilitySituation::AbilitySituation(const EntityManager& entities, Team team, const AIBaseKnowledgeData& own,
                                   const AIExtendedKnowledgeData& knowledge)
    : Own(own), Knowledge(knowledge), _entities(entities), _team(team) {
    const AICharacterData& selected = knowledge.SelectedTarget;
    if (selected.Entity && selected.IsVisible) {
        _angle = AngleTo(selected);
        _distance = selected.Distance;
    }
    const AICharacterData& potential = knowledge.PotentialTarget;
    if (potential.Entity && potential.IsVisible && AngleTo(potential) < _angle &&
        potential.Distance < _distance) {
        _angle = AngleTo(potential);
        _distance = potential.Distance;
    }
}

float AbilitySituation::AngleTo(const AICharacterData& character) const {
    return MathUtils::Angle(Own.Forward, character.Position - Own.Position);
}

bool AbilitySituation::IsBall() const {
    return std::any_of(Own.Abilities.begin(), Own.Abilities.end(), [&](Entity ability) {
        auto* ball = _entities.Find<TurnToBallAbilityDynamicData>(ability);
        return ball && ball->BallEntity;
    });
}

/// Who vanishes drops them, and near a barrier a jump may end in it.
bool AbilitySituation::WouldLoseGems(Entity ability) const {
    const GemModeInfo& gems = Knowledge.GemMode;
    if (gems.CharacterGemCount == 0 || _entities.Has<AbilityActivatedTag>(ability)) return false;
    if (_entities.Has<InvisibleAbilityImmutableData>(ability)) return true;
    bool isJump = _entities.Has<BlinkAbilityImmutableData>(ability) ||
                  _entities.Has<JetpackFlyImmutableData>(ability) ||
                  _entities.Has<JetpackSlideImmutableData>(ability) ||
                  _entities.Has<TurnToBallAbilityImmutableData>(ability);
    return isJump && gems.DistanceToClosestBarrier < LongestJump * LongestJump;
}

/// What an ability is decides how it is judged: the first kind that fits.
bool AbilitySituation::CanUseAbility(Entity ability, const AIAbilityUsageData& usage) const {
    if (WouldLoseGems(ability)) return false;
    if (usage.ForceUse || _entities.Has<KineticPullImmutableData>(ability)) return true;
    float weaponRange = Own.CurrentWeapon.WeaponRange;
    float weaponAngle = Own.CurrentWeapon.WeaponAngle;
    bool isInRange = _distance <= usage.AbilityRange;
    bool isActivated = _entities.Has<AbilityActivatedTag>(ability);

    if (auto* ball = _entities.Find<TurnToBallAbilityDynamicData>(ability))
        return !ball->BallEntity && _distance <= 3 * weaponRange;
    if (_entities.Has<MineFieldAbilityTag>(ability)) return isInRange;
    if (_entities.Has<WallAbilityTag>(ability))
        return !IsBall() && _angle <= weaponAngle && _distance <= weaponRange;
    auto* explosion = _entities.Find<ExplosionFromCharacterData>(ability);
    if (explosion && _entities.Has<ForceWaveAbilityImmutableData>(ability))
        return _distance <= explosion->Radius;
    auto* telekinesis = _entities.Find<TelekinesisDynamicData>(ability);
    if (telekinesis && !isActivated) return telekinesis->TargetEntity && isInRange;
    auto* blink = _entities.Find<BlinkAbilityImmutableData>(ability);
    auto* charges = _entities.Find<StackDynamicData>(ability);
    auto* allCharges = _entities.Find<StackImmutableData>(ability);
    if (blink && charges && allCharges) {
        return charges->CurrentStackCount >= allCharges->StackCount || _distance <= 3 * blink->BlinkDistance;
    }
    if (_entities.Has<InvisibleAbilityImmutableData>(ability)) {
        if (isActivated) return _distance <= weaponRange;
        return _distance > 2 * weaponRange || Own.HealthPercent <= 0.3f;
    }
    if (_entities.Has<SwitchAbilityImmutableData>(ability)) return isInRange;
    if (_entities.Has<GravityLiftAbilityImmutableData>(ability)) return _distance > 5 && isInRange;
    if (_entities.Has<InvincibilityAbilityData>(ability)) return isInRange;
    if (auto* launch = _entities.Find<MissileSmartLaunchData>(ability))
        return _angle <= weaponAngle && _distance <= launch->DefaultTargetDistance;
    if (auto* cone = _entities.Find<AimConeData>(ability)) return CanUseInCone(ability, *cone);
    return true;
}

bool AbilitySituation::CanUseInCone(Entity ability, const AimConeData& cone) const {
    auto isInside = [&](float angle, float distance) {
        return angle <= cone.AimParameters.HorizontalAngle && distance <= cone.AimParameters.Height;
    };
    if (!TeamTargetingUtils::ShouldTarget(cone.TargetingRules, _team, _team))
        return isInside(_angle, _distance);

    const AICharacterData& ally = Knowledge.ClosestAlly;
    bool isAllyInside = isInside(AngleTo(ally), ally.Distance);
    if (!_entities.Has<HealingGrenadeAbilityTag>(ability)) return isAllyInside;
    return Own.HealthPercent < 0.9f || (isAllyInside && ally.HealthPercent <= 0.9f);
}

} // namespace Quarvel::Gameplay::Core::Logic
