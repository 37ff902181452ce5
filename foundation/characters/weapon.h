// What the views ask the template of a weapon.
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

} // namespace Quarvel
