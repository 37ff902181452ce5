// Abilities that change their own hero.
#include "simulation/movement/invincibility_ability_data.h"
#include "simulation/setup/authoring/baked_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

class InvincibilityAbilityAuthoring : public BakedAuthoring {
    float _invincibilityTime = 0;
    float _addHpPercent = 0.3f;
    bool _fulInvincibility = false;

    void AddComponents(Engine::Baker& baker) override {
        baker.Add(InvincibilityAbilityData{.InvincibilityTime = _invincibilityTime,
                                           .AddedHpPercent = _addHpPercent,
                                           .FullInvincibility = _fulInvincibility});
    }

    FIELDS(InvincibilityAbilityAuthoring, _invincibilityTime, _addHpPercent, _fulInvincibility);
};
REGISTER_CONTENT(InvincibilityAbilityAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
