/*
 * Shows a hero's level, level bar and figures, and follows his unlock state, level and upgrade
 * state. While _awaitAnimation is set, the label waits, and the bar and figures are told of the
 * wait through a flag. PostInit lifts it and brings everything up to date.
 */
#include "presentation/lobby/heroes/hero_stats_view.h"

#include "presentation/models/heroes_model.h"

namespace Quarvel {

REGISTER_CONTENT(HeroStatsView);

void HeroStatsView::SetData(int heroId) {
    Disposables.Dispose();
    // A show begun for the previous hero must not hold back the figures of this one.
    _awaitAnimation = false;
    _heroModel = Use<HeroesModel>().Get(heroId);
    if (_heroModel == nullptr) return;
    _maxLevelLocale->SetValue(_heroModel->MaxLevel());

    Disposables += _heroModel->UnlockState.Subscribe([this](HeroUnlockState state) {
        SetLevelBarData();
        if (_awaitAnimation) return;
        _state->SetValue(state);
        UpdateLevelLabel();
    });
    Disposables += _heroModel->Level.Subscribe([this](int) {
        SetLevelBarData();
        if (!_awaitAnimation) UpdateLevelLabel();
        UpdateParams();
    });
    Disposables += _heroModel->UpgradeState.Subscribe([this](HeroUpgradeState state) {
        if (!_awaitAnimation) {
            SetLevelBarData();
            UpdateParams();
        }
        _state->SetValue(state);
    });
}

// The flag has to fall first, as the calls after it read it.
void HeroStatsView::PostInit() {
    _awaitAnimation = false;
    UpdateParams();
    SetLevelBarData();
    UpdateLevelLabel();
    _state->SetValue(_heroModel->UnlockState.Peek()); // it may have been the last upgrade
}

void HeroStatsView::SetLevelBarData() {
    _levelBarView->SetData(_heroModel->Level.Peek(), _awaitAnimation, [hero = _heroModel] {
        return hero->UpgradeState.Peek() == HeroUpgradeState::Ready;
    });
}

// For a locked hero the labels keep their text.
void HeroStatsView::UpdateLevelLabel() {
    if (_heroModel->UnlockState.Peek() == HeroUnlockState::Locked) return;
    for (const auto& label : _levelLocales)
        label->SetValue(_heroModel->Level.Peek());
}

void HeroStatsView::UpdateParams() {
    const auto& content = Use<ContentService>();
    const MatchParamContainer own = content.GetParamContainer(_heroModel->Id);
    // The shorter list decides: 4 values and 3 components fill 3, and the fourth value is not
    // shown.
    for (std::size_t i = 0; i < std::min(own.Values.size(), _paramComponents.size()); i++)
        _paramComponents[i]->SetHeroValue(*_heroModel, {own.Values[i]}, _awaitAnimation);

    // The first ability with values ends the search. If none has any, the component is left alone.
    for (int abilityId : _heroModel->ViewAbilities()) {
        const MatchParamContainer params = content.GetParamContainer(abilityId);
        if (params.Values.empty()) continue;
        return _dpsParamComponent->SetAbilityValue(*_heroModel, abilityId, params.Values, _awaitAnimation);
    }
}

} // namespace Quarvel
