// What an ability gives to its hero, and what its explosions do to others.
#include "simulation/combat/buff_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/component_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

// This and the other ComponentAuthoring classes here are empty because the template argument alone
// tells which data they bake; the separate class gives content a type to register.
class HeroSpeedBuffAuthoring : public ComponentAuthoring<HeroSpeedBuffImmutableData> {};
REGISTER_CONTENT(HeroSpeedBuffAuthoring);

class HeroAimSpeedBuffAuthoring : public ComponentAuthoring<HeroAimSpeedBuffImmutableData> {};
REGISTER_CONTENT(HeroAimSpeedBuffAuthoring);

class AttackRangeBuffAuthoring : public ComponentAuthoring<AttackRangeBuffImmutableData> {};
REGISTER_CONTENT(AttackRangeBuffAuthoring);

// The settings are authored as a plain BuffImmutableData and wrapped in
// RegenSpeedBuffImmutableData while baking, so the entity gets a component type of its own.
class RegenSpeedBuffAuthoring : public SceneComponent {
    BuffImmutableData _data;

    void Bake(Baker& baker) override {
        // When switched off, it adds no component at all, rather than one with zero values.
        if (IsEnabled()) baker.Add(RegenSpeedBuffImmutableData{_data});
    }

    FIELDS(RegenSpeedBuffAuthoring, _data);
};
REGISTER_CONTENT(RegenSpeedBuffAuthoring);

class AbilityExplosionKnockdownAuthoring : public ComponentAuthoring<AbilityExplosionKnockdownData> {};
REGISTER_CONTENT(AbilityExplosionKnockdownAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
