// Rows of figures of a hero, an ability or a perk, read from the templates that the match is made of. A row
// shows what the next level adds when that can be bought, and holds an upgrade's numbers back until they are
// played. What the perks in use add in a match stands beside the figure, from the moment they are chosen.
#pragma once

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"

namespace Quarvel {

class HeroModel;
class PerkModel;

namespace MatchParams {

/// The least and the most.
using Range = std::pair<int, int>;

Range ToIntTuple(std::pair<float, float> range);
Range SubtractValues(Range a, Range b);
/// One number where the ends agree.
LocaleArgument CombineValue(Range range);
/// In per cent, without its sign, to three decimals.
double GetViewModifierValue(float value);
float GetDiff(float current, float next);

/// None for an ability that the hero doesn't show.
std::vector<MatchParamData> OfAbility(const ContentService& content, const HeroModel& hero, int abilityId);

} // namespace MatchParams

/// Its states are "Init", "In" and "Out".
class MatchParamComponent final : public BaseElement {
public:
    using Params = std::vector<MatchParamData>;

    /// With `awaitAnimation` the hero has just been upgraded, and the rows show the level before until Play.
    void SetHeroValue(const HeroModel& hero, const Params& matchParams, bool awaitAnimation);
    void SetAbilityValue(const HeroModel& hero, int abilityId, const Params& matchParams,
                         bool awaitAnimation);
    /// Always keeps the next level's numbers ready for Play.
    void SetPerkValue(const PerkModel& perk);

    Engine::Task<> Play();
    void ApplyValues(bool readyForUpgrade);

private:
    struct Data {
        Engine::Ref<ContentComponent> Content; ///< its object is the row
        Engine::Ref<LocaleComponent> Value, NextValue, Title, PerkGain;
        FIELDS(Data, Content, Value, NextValue, Title, PerkGain);

        void SetActive(bool isActive) const;

        LocaleArgument NewValue, NewNextValue;
    };
    /// The least and the most at a level.
    using Figure = std::function<std::pair<float, float>(const IMatchHeroParamProvider& hero, int level)>;

    /// A row without a figure keeps its labels.
    void SetRows(const HeroModel& hero, std::optional<int> abilityId, const Params& matchParams,
                 bool awaitAnimation, Engine::FunctionRef<Figure(MatchParamType)> figureOf);

    Engine::Ref<ContentComponent> _content;
    std::vector<Data> _params;
    Engine::Ref<StateComponent> _state;
    float _tailDelayTime = 0;
    FIELDS(MatchParamComponent, _content, _params, _state, _tailDelayTime);

    std::function<bool()> _isReadyForUpgrade = [] { return false; };
};

} // namespace Quarvel
