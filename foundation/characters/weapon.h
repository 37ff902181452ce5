// What the views ask the template of a weapon or an ability.
#pragma once

#include "foundation/characters/character_settings.h"

namespace Quarvel {

enum class WeaponType { None, BulletWeapon, LaserWeapon, MeleeWeapon };
ENUM_NAMES(WeaponType, None, BulletWeapon, LaserWeapon, MeleeWeapon);

class IWeaponAuthoring {
public:
    virtual ~IWeaponAuthoring() = default;
    virtual Quarvel::WeaponType WeaponType() const = 0;
    virtual const LaserWeaponVisualSettings& LaserPresentation() const = 0;
};

/// On an ability that can't be used while nothing that it acts on is in reach.
class ITargetedAbility {
public:
    virtual ~ITargetedAbility() = default;
};

} // namespace Quarvel
