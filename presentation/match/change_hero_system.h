// Which hero each player has in play. A change that arrives while he waits to spawn is held back until he is
// on the field, so that no view turns to a hero who isn't there yet.
#pragma once

#include "engine/reactive/property.h"
#include "foundation/contracts/watch.h"

namespace Quarvel {

class ChangeHeroSystem {
public:
    void Init(IPresentationOutput& output, const std::vector<int>& playerIds);

    /// 0 before his first spawn, and for an id that is no player's.
    int GetCurrentHeroId(int playerNetworkId) const;
    /// The handler gets the hero's network id at once and at each change. Null for an id that is no player's.
    [[nodiscard]] Engine::Subscription OnChangeHero(int playerNetworkId,
                                                    std::function<void(int)> handler) const;
    /// Each time his hero has spawned, after the change.
    [[nodiscard]] Engine::Subscription OnHeroRespawn(int playerNetworkId,
                                                     std::function<void(int)> handler) const;

    void Dispose() { _listeners.clear(); }

private:
    struct Listener : Watches {
        Listener();
        void SetState(PlayerState state);

        Watch<ICurrentHeroOutputComponent> Hero{*this};
        Watch<IPlayerOutputComponent> Player{*this};
        PlayerState State = PlayerState::Wait;
        Engine::Property<int> CurrentId;
        Engine::Event<int> Respawned;
    };

    std::map<int, Listener> _listeners;
};

} // namespace Quarvel
