// A hero's level and figures. From PreInit to PostInit it keeps those from before an upgrade, for the show.
#pragma once

#include "client/view_components/bars/level_bar_view.h"
#include "presentation/perks/match_param_component.h"

namespace Quarvel {

/// Its states are the names of the hero's unlock and upgrade states.
class HeroStatsView final : public BaseElement {
public:
    void SetData(int heroId);
    void PreInit() { _awaitAnimation = true; }
    void PostInit();
    void UpdateLevelLabel();

private:
    void OnIniting() override { _levelBarView->Init(); }
    void UpdateParams();
    void SetLevelBarData();

    std::vector<Engine::Ref<LocaleComponent>> _levelLocales;
    Engine::Ref<LocaleComponent> _maxLevelLocale;
    Engine::Ref<LevelBarView> _levelBarView;
    std::vector<Engine::Ref<MatchParamComponent>> _paramComponents; ///< one for each of his own figures
    Engine::Ref<MatchParamComponent> _dpsParamComponent;            ///< for his first ability that has some
    Engine::Ref<StateComponent> _state;
    FIELDS(HeroStatsView, _levelLocales, _maxLevelLocale, _levelBarView, _paramComponents, _dpsParamComponent,
           _state);

    const HeroModel* _heroModel = nullptr;
    bool _awaitAnimation = false;
};

} // namespace Quarvel
