/*
 * Keeps two views of the same aiming in step, the targets of each attacker and the attackers of
 * each target, and tells subscribers when they change. Init watches which hero each player has,
 * ChangeHero moves the watch on targets along with him, and SetTargets updates both views. Update
 * repeats a signal for whatever the local player aims at.
 */
#include "presentation/match/aim_target_system.h"

#include "foundation/contracts/presentation_handler.h"

namespace Quarvel {

using Engine::Subscription;

void AimTargetSystem::Init(IPresentationOutput& output, const std::vector<int>& playerIds) {
    for (int player : playerIds) {
        // Handlers and _myListener keep this address; entries of a std::map stay in place as
        // others are added.
        Listener& listener = _listeners[player];
        if (player == output.PlayerNetworkId()) _myListener = &listener;
        listener.Hero.On<"HeroNetworkId">(
            [this, &output, &listener](int hero) { ChangeHero(output, listener, hero); });
        listener.Targets.On<"TargetNetworkIds">(
            [this, &listener](const std::optional<std::vector<int>>& targets) {
                SetTargets(listener.LastHeroNetworkId, targets.value_or(std::vector<int>()));
            });
        output.Bind(player, &listener.Hero);
    }
}

void AimTargetSystem::ChangeHero(IPresentationOutput& output, Listener& listener, int hero) {
    if (listener.LastHeroNetworkId > 0) {
        // This must run before the id is replaced, or the old hero would remain among the
        // attackers of his targets.
        SetTargets(listener.LastHeroNetworkId, {});
        output.Unbind(listener.LastHeroNetworkId, &listener.Targets);
    }
    listener.LastHeroNetworkId = hero;
    if (hero > 0) output.Bind(hero, &listener.Targets);
}

void AimTargetSystem::SetTargets(int attacker, const std::vector<int>& targets) {
    Entity& hero = _entities[attacker];
    // When attacker 7 goes from {1, 2} to {2, 3}, first 1 and 2 lose him, then 2 and 3 gain him.
    // Subscribers of 2 are thus called twice, first without him.
    for (int id : std::exchange(hero.Targets, targets).value_or(std::vector<int>())) {
        Entity& target = _entities[id];
        target.Attackers->erase(attacker);
        target.AttackersChanged(*target.Attackers);
    }
    for (int id : targets) {
        Entity& target = _entities[id];
        if (!target.Attackers) target.Attackers.emplace();
        target.Attackers->insert(attacker);
        target.AttackersChanged(*target.Attackers);
    }
    hero.TargetsChanged(targets);
}

Subscription AimTargetSystem::OnTargets(int attacker, std::function<void(const std::vector<int>&)> handler) {
    // An empty list that was set is still passed on; only an attacker never heard of skips this
    // call.
    if (const auto& targets = _entities[attacker].Targets) handler(*targets);
    return _entities[attacker].TargetsChanged.Subscribe(std::move(handler));
}

Subscription AimTargetSystem::OnAttackers(int target, std::function<void(const std::set<int>&)> handler) {
    if (const auto& attackers = _entities[target].Attackers) handler(*attackers);
    return _entities[target].AttackersChanged.Subscribe(std::move(handler));
}

Subscription AimTargetSystem::OnWeaponTarget(int target, std::function<void()> handler) {
    return _entities[target].AimedAt.Subscribe(std::move(handler));
}

bool AimTargetSystem::IsAiming() const {
    // Dispose clears the listeners but leaves _myListener as it was, so the emptiness has to be
    // tested before the pointer is used.
    if (_listeners.empty() || _myListener == nullptr) return false;
    const auto& targets = _myListener->Targets.Last<"TargetNetworkIds">();
    return targets && !targets->empty();
}

void AimTargetSystem::Update() {
    if (!IsAiming()) return;
    for (int id : *_myListener->Targets.Last<"TargetNetworkIds">())
        _entities[id].AimedAt();
}

} // namespace Quarvel
