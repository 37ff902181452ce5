// One reward that the player has just received. A template holds the widgets of every kind; the view fills
// those of the reward's kind and plays the state of that name. Gui/Rewards/Card is the small one,
// Gui/Rewards/Showcase the large one. Whatever a template leaves out is passed over.
#pragma once

#include "client/elements/base_element.h"
#include "design_data/runtime/results.h"

namespace Quarvel {

class ContentComponent;
class EntityToStateMappingSettings;
class LoadedObjectComponent;
class LocaleComponent;
class PerkRewardView;
class ProgressBarComponent;
class StateComponent;

class RewardItemView final : public BaseElement {
public:
    enum class State {
        HeroCards,
        Currency,
        Hero,
        Perk,
        Empty,
        Avatar,
        Background,
        HeroSkin,
        VictoryPose,
        SpecialCurrency,
        Common,
        Rare,
        HeroWeaponSkin
    };
    friend ENUM_NAMES(State, HeroCards, Currency, Hero, Perk, Empty, Avatar, Background, HeroSkin,
                      VictoryPose, SpecialCurrency, Common, Rare, HeroWeaponSkin);

    struct Data {
        RewardItemView::State State = RewardItemView::State::Empty;
        std::optional<RewardResult> Reward;
        bool IsSpecial = false;

        bool IsEmpty() const { return State == RewardItemView::State::Empty; }
        /// Null when the reward is of another kind.
        template<class Kind>
        const Kind* As() const {
            return Reward ? std::get_if<Kind>(&*Reward) : nullptr;
        }
        bool operator==(const Data&) const = default;
    };

    void SetReward(const Data& data);
    void Dispose() override;

private:
    /// The models of earlier rewards would stand on the same stages as the next.
    void ClearStages();
    void ShowCurrency(const CurrencyRewardResult& reward);
    void ShowHeroCards(int heroId, const CurrencyRewardResult& reward);
    void ShowHero(int heroId);
    void ShowPerk(int perkId);
    void ShowCosmetics(int itemId);

    Engine::Ref<ContentComponent> _currencyContent, _specialCurrencyContent;
    Engine::Ref<LocaleComponent> _currencyCount, _specialCurrencyCount;
    Engine::Ref<EntityToStateMappingSettings> _entityToState;
    Engine::Ref<ContentComponent> _heroCardsContent;
    Engine::Ref<LocaleComponent> _heroCardsCount;
    Engine::Ref<ProgressBarComponent> _heroCardsProgressBar;
    std::vector<Engine::Ref<ContentComponent>> _heroContents;
    Engine::Ref<StateComponent> _heroState;
    Engine::Ref<PerkRewardView> _perkView;
    Engine::Ref<ContentComponent> _perkContent;
    Engine::Ref<ContentComponent> _cosmeticsGeneralContent, _rarityContent, _avatarContent,
        _cardBackgroundContent, _heroContent, _heroViewCosmeticsContent, _weaponCosmeticsContent;
    Engine::Ref<StateComponent> _rarityState;
    Engine::Ref<LoadedObjectComponent> _heroContainer, _weaponContainer;
    Engine::Ref<StateComponent> _state;
    FIELDS(RewardItemView, _currencyContent, _currencyCount, _specialCurrencyContent, _specialCurrencyCount,
           _entityToState, _heroCardsContent, _heroCardsCount, _heroCardsProgressBar, _heroContents,
           _heroState, _perkView, _perkContent, _cosmeticsGeneralContent, _rarityContent, _rarityState,
           _avatarContent, _cardBackgroundContent, _heroContent, _heroViewCosmeticsContent, _heroContainer,
           _weaponCosmeticsContent, _weaponContainer, _state);

    /// Dresses the model of the reward that is shown, and must not dress that of the next.
    Engine::Subscription _dressing;
};

/// The kind under which a reward is shown. Throws for a currency that has no kind.
RewardItemView::State GetRewardState(const Design::StaticData& design,
                                     const std::optional<RewardResult>& reward);

} // namespace Quarvel
