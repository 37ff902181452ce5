// What a shot does to a weapon and to the arm and shoulder behind it. It has no time to swing: it drives them
// back along the barrel at once, lifts the muzzle, and lets them settle before the next one. It changes what
// is drawn, and nothing else.
#pragma once

#include "presentation/match_views/characters/weapon_view_settings.h"

namespace Quarvel {

class Recoil {
public:
    /// By so many kicks of an ordinary rifle.
    void Shoot(float kicks);
    /// Once all else has posed him. The weapon is in line with its target when the shot leaves; by a share,
    /// if he has it up at all.
    void Apply(const CharacterRuntimeInfo& body, const WeaponViewSettings& weapon, const glm::vec3& target,
               float share, bool isBurning, float deltaTime);

private:
    float _kicks = 0, _since = 10; // of the last shot, and seconds
};

} // namespace Quarvel
