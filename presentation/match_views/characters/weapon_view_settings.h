// What a weapon's model says of itself, in a match and outside.
#pragma once

#include "engine/rendering/renderer.h"
#include "foundation/characters/bone_data.h"

namespace Quarvel {

class WeaponViewSettings final : public Engine::SceneComponent {
public:
    Engine::Ref<Engine::SceneObject> BulletStartPoint; ///< the muzzle
    Engine::Ref<Engine::SceneObject> SecondGrip;       ///< for the left hand; none on a weapon for one
    float Kick = 0;                                    ///< of a shot; 1 is an ordinary rifle's
    bool IsBeam = false; ///< one that kicks ten times a second, as long as it burns
    Quarvel::SkeletonSlot SkeletonSlot = Quarvel::SkeletonSlot::ItemRight;
    bool HideWhenInactive = false;
    Engine::Ref<Engine::MeshRenderer> Renderer;
    FIELDS(WeaponViewSettings, BulletStartPoint, SecondGrip, Kick, IsBeam, SkeletonSlot, HideWhenInactive,
           Renderer);
};

} // namespace Quarvel
