// The view that most abilities have: an effect for each moment of their use, and for a while a glow on the
// hero.
#pragma once

#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/effects/effect_prefix.h"

namespace Quarvel {

class BaseAbilityWithEffectViewComponent : public BaseAbilityViewComponent {
protected:
    void Init() override;
    void ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) override;

private:
    EffectPrefix _activatedEffect, _deactivatedEffect, _triggeredEffect;
    Engine::Color _glow;
    float _glowSeconds = 0; ///< from its activation

    float _glowsFor = 0;

public:
    FIELDS_OF(BaseAbilityWithEffectViewComponent, BaseAbilityViewComponent, _activatedEffect,
              _deactivatedEffect, _triggeredEffect, _glow, _glowSeconds);
};

} // namespace Quarvel
