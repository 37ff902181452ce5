// The card of a quest, or of a hero whose career offers none just now.
#pragma once

#include "client/view_components/context_element.h"
#include "presentation/models/career_slot.h"

namespace Quarvel {

class LocaleComponent;
class ProgressBarComponent;
class RewardDescriptionView;

class QuestItemView final : public BaseContextElement {
public:
    void SetValue(QuestPtr quest);
    void SetSlotValue(const CareerSlot& slot);

private:
    Engine::Ref<ContentComponent> _cardContent;
    Engine::Ref<ContentComponent> _slotContent, _companionContent; ///< optional
    Engine::Ref<LocaleComponent> _locale;
    Engine::Ref<ProgressBarComponent> _progressBar;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<RewardDescriptionView> _rewardDescriptionView;
    FIELDS_OF(QuestItemView, BaseContextElement, _cardContent, _slotContent, _companionContent, _locale,
              _progressBar, _state, _rewardDescriptionView);
};

} // namespace Quarvel
