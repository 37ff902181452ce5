// A reward that is still to be earned: a box, an amount, an avatar or a background. The template
// Gui/Rewards/Description fills the rectangle that it is given.
#pragma once

#include "client/elements/base_element.h"

namespace Quarvel {

namespace Design {
struct RewardDescription;
}
class ContentComponent;
class LocaleComponent;
class StateComponent;

class RewardDescriptionView final : public BaseElement {
public:
    /// Throws for a hero's cosmetics, which only boxes give.
    void Init(const Design::RewardDescription& reward);

private:
    /// What is paid besides, if it is given and has a view.
    void ShowSecond(const Design::RewardItem* item);
    /// Gives the state that shows what it has filled in.
    const char* Fill(const Design::RewardDescription& reward);
    void ShowAmount(int entityId, int amount);
    void ShowItem(const Design::RewardItem& item);

    Engine::Ref<StateComponent> _state, _heroItemState;
    Engine::Ref<ContentComponent> _linkIconComponent, _currencyIconComponent, _avatarContent,
        _cardBackgroundContent;
    Engine::Ref<ContentComponent> _heroContent; ///< whose cards they are
    Engine::Ref<LocaleComponent> _currencyAmountLabel, _heroCardsAmountLabel;
    Engine::Ref<RewardDescriptionView> _second;
    FIELDS(RewardDescriptionView, _state, _heroItemState, _linkIconComponent, _currencyIconComponent,
           _avatarContent, _cardBackgroundContent, _heroContent, _currencyAmountLabel, _heroCardsAmountLabel,
           _second);
};

} // namespace Quarvel
