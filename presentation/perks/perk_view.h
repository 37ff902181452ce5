// A perk as a small badge (Gui/Heroes/PerkBadge), and as a reward.
#pragma once

#include "client/view_components/context_element.h"

namespace Quarvel {

class LocaleComponent;
class MatchParamComponent;
class PerkModel;

/// Its states are the perk's index and the name of its type.
class PerkView final : public BaseContextElement {
public:
    void SetData(const PerkModel& perk);

private:
    Engine::Ref<StateComponent> _state;
    Engine::Ref<ContentComponent> _abilityContent;
    FIELDS_OF(PerkView, BaseContextElement, _state, _abilityContent);
};

class PerkRewardView final : public BaseElement {
public:
    void SetData(const PerkModel& perk);

private:
    std::vector<Engine::Ref<PerkView>> _perkViews;
    Engine::Ref<MatchParamComponent> _perkParams;
    Engine::Ref<ContentComponent> _heroContent, _abilityContent;
    Engine::Ref<StateComponent> _slotState; ///< "SlotOpen", or "SlotLocked" until the hero has that level
    Engine::Ref<LocaleComponent> _slotLevel;
    FIELDS(PerkRewardView, _perkViews, _perkParams, _heroContent, _abilityContent, _slotState, _slotLevel);
};

} // namespace Quarvel
