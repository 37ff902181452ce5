// A packaged hero with his weapon in hand. He stands on the floor, until a test moves him.
#pragma once

#include "foundation/characters/animation_controller.h"
#include "foundation/characters/character.h"
#include "presentation/match_views/characters/weapon_view_settings.h"

namespace Tests {

inline const std::vector<std::string> HeroNames{"Bulwark",  "Corona", "Kestrel", "Lynx", "Magpie",
                                                "Pangolin", "Shrike", "Willow",  "Wisp"};

struct ArmedHero {
    Quarvel::BaseCharacterInfo& Info;
    Quarvel::WeaponViewSettings& Weapon;
    std::unique_ptr<Quarvel::IAnimationRuntimeController> Animation;

    explicit ArmedHero(const std::string& name);

    const Quarvel::CharacterRuntimeInfo& Body() const { return *Info.RuntimeInfo(); }
    Engine::SceneObject& Bone(Quarvel::SkeletonSlot slot) const { return *Body().TryGetTransform(slot); }
    /// As his animation has him after that time; or just now, without what has been added since.
    void Pose(float seconds = 0);
};

} // namespace Tests
