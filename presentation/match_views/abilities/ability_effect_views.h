// The view that most abilities have: an effect for each moment of their use.
#pragma once

#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/effects/effect_prefix.h"

namespace Quarvel {

class BaseAbilityWithEffectViewComponent : public BaseAbilityViewComponent {
protected:
    void ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) override;

private:
    EffectPrefix _activatedEffect, _deactivatedEffect, _triggeredEffect;

public:
    FIELDS_OF(BaseAbilityWithEffectViewComponent, BaseAbilityViewComponent, _activatedEffect,
              _deactivatedEffect, _triggeredEffect);
};

} // namespace Quarvel
