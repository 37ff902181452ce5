/*
 * Publishes a player's hero id once he is live, taking an id that came earlier from the watch at
 * that moment, and announces a respawn after the id is up to date.
 */
#include "presentation/match/change_hero_system.h"

namespace Quarvel {

ChangeHeroSystem::Listener::Listener() {
    Hero.On<"HeroNetworkId">([this](int hero) {
        if (State == PlayerState::Live) CurrentId.Set(hero);
    });
    Player.On<"State">([this](PlayerState state) { SetState(state); });
}

void ChangeHeroSystem::Listener::SetState(PlayerState state) {
    // The old state decides whether going live counts as a spawn. If 5 is published and 9 arrives
    // during Respawn, CurrentId stays 5 until Live, then becomes 9, and Respawned(9) follows.
    PlayerState before = std::exchange(State, state);
    if (state != PlayerState::Live) return;
    CurrentId.Set(Hero.Last<"HeroNetworkId">());
    if (before == PlayerState::FirstSpawn || before == PlayerState::Respawn) Respawned(CurrentId.Get());
}

void ChangeHeroSystem::Init(IPresentationOutput& output, const std::vector<int>& playerIds) {
    // Indexing creates the listener in its map node, which doesn't move, so the `this` its
    // handlers captured stays valid.
    for (int player : playerIds)
        _listeners[player].Bind(output, player);
}

int ChangeHeroSystem::GetCurrentHeroId(int playerNetworkId) const {
    auto found = _listeners.find(playerNetworkId);
    return found == _listeners.end() ? 0 : found->second.CurrentId.Get();
}

Engine::Subscription ChangeHeroSystem::OnChangeHero(int playerNetworkId,
                                                    std::function<void(int)> handler) const {
    auto found = _listeners.find(playerNetworkId);
    return found == _listeners.end() ? nullptr : found->second.CurrentId.Subscribe(std::move(handler));
}

Engine::Subscription ChangeHeroSystem::OnHeroRespawn(int playerNetworkId,
                                                     std::function<void(int)> handler) const {
    auto found = _listeners.find(playerNetworkId);
    return found == _listeners.end() ? nullptr : found->second.Respawned.Subscribe(std::move(handler));
}

} // namespace Quarvel
