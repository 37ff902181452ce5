// Who aims at whom, by the network ids of heroes and of what they aim at.
#pragma once

#include <set>

#include "engine/core/event.h"
#include "foundation/contracts/watch.h"

namespace Quarvel {

class AimTargetSystem {
public:
    void Init(IPresentationOutput& output, const std::vector<int>& playerIds);

    // These two handlers get what is known at once, if anything is, and then each change.
    [[nodiscard]] Engine::Subscription OnTargets(int attacker,
                                                 std::function<void(const std::vector<int>&)> handler);
    [[nodiscard]] Engine::Subscription OnAttackers(int target,
                                                   std::function<void(const std::set<int>&)> handler);
    /// Called in each frame in which the local player's hero aims at the entity. Nothing says when he stops.
    [[nodiscard]] Engine::Subscription OnWeaponTarget(int target, std::function<void()> handler);

    /// Whether the local player's hero aims at something.
    bool IsAiming() const;

    void Update();
    void Dispose() { _listeners.clear(); }

private:
    struct Listener {
        Watch<ICurrentHeroOutputComponent> Hero;
        Watch<ICurrentTargetsOutputComponent> Targets;
        int LastHeroNetworkId = 0;
    };
    struct Entity {
        std::optional<std::vector<int>> Targets;
        std::optional<std::set<int>> Attackers;
        Engine::Event<const std::vector<int>&> TargetsChanged;
        Engine::Event<const std::set<int>&> AttackersChanged;
        Engine::Event<> AimedAt;
    };

    void ChangeHero(IPresentationOutput& output, Listener& listener, int hero);
    void SetTargets(int attacker, const std::vector<int>& targets);

    std::map<int, Listener> _listeners;
    std::map<int, Entity> _entities;
    const Listener* _myListener = nullptr;
};

} // namespace Quarvel
