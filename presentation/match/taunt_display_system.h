// The taunt that each player shows, for three seconds after he has sent it.
#pragma once

#include "engine/core/event.h"
#include "foundation/contracts/watch.h"

namespace Quarvel {

class NetworkIdHelper;

class TauntDisplaySystem {
public:
    void Init(IPresentationOutput& output, const NetworkIdHelper& helper);

    /// 0 for none.
    int GetCurrent(int playerNetworkId) const;
    /// The handler gets the taunt's id, or 0 to hide it, and whether it pops in: one that is showing already
    /// comes at once, and doesn't. Null for an id that is no player's.
    [[nodiscard]] Engine::Subscription OnShowTaunt(int playerNetworkId,
                                                   std::function<void(int, bool)> handler) const;

    void Update();
    void Dispose() { _listeners.clear(); }

private:
    struct Listener {
        Watch<ITauntOutputComponent> Taunts;
        int TauntId = 0, CurrentTauntId = 0;
        double EndShowTime = 0;
        bool NeedToPop = false;
        Engine::Event<int, bool> Show;
    };

    std::map<int, Listener> _listeners;
};

} // namespace Quarvel
