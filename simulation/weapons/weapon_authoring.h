// A weapon as content defines it. It needs both of these components, and an AimConeAuthoring.
#pragma once

#include "foundation/characters/weapon.h"
#include "foundation/contracts/match_params.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/baked_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class ModifiersEnum {
    AimSectorHeight,
    AimSectorTruncationRate,
    AimSectorHorizontalAngle,
    AimSectorVerticalAngle,
    DamageFraction,
    FireRate,
    CameraHeight
};
ENUM_NAMES(ModifiersEnum, AimSectorHeight, AimSectorTruncationRate, AimSectorHorizontalAngle,
           AimSectorVerticalAngle, DamageFraction, FireRate, CameraHeight);

struct ModifierItem {
    ModifiersEnum Type = ModifiersEnum::AimSectorHeight;
    float Value = 0; ///< what the weapon's own value is multiplied by
    FIELDS(ModifierItem, Type, Value);
};

/// What changes while the weapon goes on firing.
class WeaponModifiersAuthoring : public BakedAuthoring, public Authored {
public:
    float FireStateEnableTime = 1; ///< seconds until the changes are complete
    float FireStateDisableTime = 1;
    bool ShowAimGizmosWithMultipliers = false;
    std::vector<ModifierItem> FireStateModifiers;
    FIELDS(WeaponModifiersAuthoring, FireStateEnableTime, FireStateDisableTime, ShowAimGizmosWithMultipliers,
           FireStateModifiers);

    /// Of several for one value the first counts.
    ModifierCollection GetModifiers() const;
    /// For a view of the aim cone.
    ModifierCollection GetModifiersForGizmo(bool forceOne) const;
    /// All for one value together, for the figures in the lobby.
    float GetProduct(ModifiersEnum type) const;

protected:
    void AddComponents(Baker& baker) override;
};

/// Times in seconds.
class WeaponAuthoring : public BakedAuthoring,
                        public Authored,
                        public IWeaponAuthoring,
                        public IMatchAbilityParamProvider {
public:
    MatchParamType Param = MatchParamType::Damage;
    Quarvel::WeaponType Kind = Quarvel::WeaponType::BulletWeapon;
    LaserWeaponVisualSettings Laser;
    float ShotDelay = 0; ///< of a melee weapon: from the swing to the hit
    float BaseDamageMultiplier = 2.5f;
    bool CalculateDamageAsDPS = false;
    float FireRate = 0; ///< shots a second
    int FireRoundCount = 1;
    float FireRoundInterval = 0;
    float AimTime = 1;
    float AimStayTime = 0.2f;
    float ResidualFireTime = 1;
    float ResidualFireMaxAngle = 22.5f; ///< degrees
    float PushForce = 0;
    float MeleeRange = 1;
    FIELDS(WeaponAuthoring, FIELD_AS(Param, "_type"), FIELD_AS(Kind, "_weaponType"),
           FIELD_AS(Laser, "_laserPresentation"), ShotDelay,
           // The multiplier has had two other names.
           FIELD_WAS(BaseDamageMultiplier, "_damageFraction"),
           FIELD_AS(BaseDamageMultiplier, "_damagePercentage"), CalculateDamageAsDPS, FireRate,
           FireRoundCount, FireRoundInterval, AimTime, FIELD_AS(AimStayTime, "AimStayTime"), ResidualFireTime,
           FIELD_AS(ResidualFireMaxAngle, "ResidualFireMaxAngle"), FIELD_WAS(PushForce, "_pushForse"),
           MeleeRange);

    Quarvel::WeaponType WeaponType() const override { return Kind; }
    const LaserWeaponVisualSettings& LaserPresentation() const override { return Laser; }

    MatchParamType Type() const override { return Param; }
    /// The damage of a second, at first and after the weapon has fired for a while.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override;

protected:
    void AddComponents(Baker& baker) override;

private:
    const WeaponModifiersAuthoring& Modifiers() const;
    /// From the first shot of a round to the first of the next.
    float CalculateFireCycleTime(float fireRate) const;
};

} // namespace Quarvel::Gameplay::Core::Logic
