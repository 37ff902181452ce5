/*
 * Shows one player's taunts while it is active: SetViewActive makes and drops the subscription,
 * and ShowTaunt turns each id into a state and a content. Init must come first, as the
 * subscription needs its facade and player id.
 */
#include "presentation/match_views/hud/taunt_view.h"

#include "presentation/match/match_facade.h"

namespace Quarvel {

REGISTER_CONTENT(MatchTauntViewComponent);

void MatchTauntViewComponent::Init(const MatchFacade& facade, int playerNetworkId) {
    _facade = &facade;
    _playerNetworkId = playerNetworkId;
    SetViewActive(false);
}

void MatchTauntViewComponent::SetViewActive(bool flag) {
    // Repeating the current flag does nothing, so a second subscription is never added.
    if (std::exchange(_isActive, flag) == flag) return;
    Disposables.Dispose();
    _state->SetValue(flag ? "MainActive" : "MainInactive");
    if (!flag) return;
    ShowTaunt(0, false); // one that is running comes with the subscription
    Disposables +=
        _facade->Taunts.OnShowTaunt(_playerNetworkId, [this](int taunt, bool pop) { ShowTaunt(taunt, pop); });
}

void MatchTauntViewComponent::ShowTaunt(int tauntId, bool pop) {
    _state->PlayState(tauntId < 1 ? "HideTaunt" : pop ? "ShowTaunt" : "ShowInstant");
    // Hiding leaves the last content in place.
    if (tauntId > 0) _content->SetValue(tauntId);
}

} // namespace Quarvel
