// The bubble in which a player's taunt shows, on his bar or on his marker.
#pragma once

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"

namespace Quarvel {

class MatchFacade;

/// Its states are "MainActive" or "MainInactive", and "ShowTaunt", "ShowInstant" or "HideTaunt".
class MatchTauntViewComponent final : public BaseElement {
public:
    /// It starts inactive.
    void Init(const MatchFacade& facade, int playerNetworkId);
    /// It hears of taunts only while it is active.
    void SetViewActive(bool flag);

private:
    void ShowTaunt(int tauntId, bool pop);

    Engine::Ref<StateComponent> _state;
    Engine::Ref<ContentComponent> _content;
    FIELDS(MatchTauntViewComponent, _state, _content);

    const MatchFacade* _facade = nullptr;
    int _playerNetworkId = 0;
    bool _isActive = false;
};

} // namespace Quarvel
