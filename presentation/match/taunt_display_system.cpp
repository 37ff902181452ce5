/*
 * Times the taunts of the players and tells listeners when one appears or goes. A slot that
 * arrives through the binding only sets the taunt and its end time; Update compares these with the
 * clock and raises Show. Init needs the helper's players to be bound already, since only they get
 * a listener.
 */
#include "presentation/match/taunt_display_system.h"

#include "engine/time/frame_loop.h"
#include "foundation/contracts/presentation_handler.h"
#include "presentation/match/network_id_helper.h"

namespace Quarvel {

namespace {
constexpr double TAUNT_SHOW_TIME = 3;
}

void TauntDisplaySystem::Init(IPresentationOutput& output, const NetworkIdHelper& helper) {
    for (int player : helper.PlayerIds()) {
        Listener& listener = _listeners[player];
        // Capturing the listener by reference works because a std::map never moves its elements;
        // it holds until Dispose clears them.
        listener.Taunts.On<"TauntId">([&listener, &helper](int slot) {
            bool isKnown = helper.TauntSlots.contains(slot);
            // An unknown slot ends a showing taunt at the next Update.
            listener.TauntId = isKnown ? helper.TauntSlots.at(slot) : 0;
            if (!isKnown) return;
            listener.NeedToPop = true;
            listener.EndShowTime = Engine::MainLoop().Clock.Time + TAUNT_SHOW_TIME;
        });
        output.Bind(player, &listener.Taunts);
    }
}

int TauntDisplaySystem::GetCurrent(int playerNetworkId) const {
    return _listeners.contains(playerNetworkId) ? _listeners.at(playerNetworkId).CurrentTauntId : 0;
}

Engine::Subscription TauntDisplaySystem::OnShowTaunt(int playerNetworkId,
                                                     std::function<void(int, bool)> handler) const {
    if (!_listeners.contains(playerNetworkId)) return nullptr;
    if (int taunt = GetCurrent(playerNetworkId); taunt > 0) handler(taunt, false);
    return _listeners.at(playerNetworkId).Show.Subscribe(std::move(handler));
}

void TauntDisplaySystem::Update() {
    for (auto& [player, listener] : _listeners) {
        int taunt = listener.EndShowTime > Engine::MainLoop().Clock.Time ? listener.TauntId : 0;
        // A taunt sent again while it shows has the same id, so only NeedToPop makes it pop once
        // more. When time runs out, 0 goes out once, and then nothing until the next taunt.
        if (std::exchange(listener.NeedToPop, false) || taunt != listener.CurrentTauntId)
            listener.Show(listener.CurrentTauntId = taunt, true);
    }
}

} // namespace Quarvel
