/*
 * Passes the blows and deeds of a match on to the events of the players concerned, and keeps the
 * local player's counters. A player's entry is made when an id is first looked up. An event whose
 * required view isn't bound is dropped, while the counters go on regardless.
 */
#include "presentation/match/match_event_system.h"

namespace Quarvel {

void MatchEventSystem::DamageEvent(int ownerId, int targetId, int damage, bool finalHit) {
    Player &owner = _players[ownerId], &target = _players[targetId];
    if (owner.View) target.Events.Hit(damage, ownerId, owner.View->Position());
    SeenHitEvent(ownerId, targetId, damage);
    // The local player's death is counted here, by the final hit, and not in EliminationEvent.
    // While no local player is set, the comparison fails for every id.
    if (finalHit && targetId == _myPlayer) CountMyDeath++;
    if (target.View) owner.Events.Damage(damage, targetId, *target.View, finalHit);
    if (finalHit && owner.View && target.View)
        target.Events.FinalHit(target.View->Position() - owner.View->Position());
}

void MatchEventSystem::SeenHitEvent(int ownerId, int targetId, int damage) {
    if (Player& owner = _players[ownerId]; owner.View)
        _players[targetId].Events.SeenHit(damage, ownerId, owner.View->Position());
}

void MatchEventSystem::HealEvent(int ownerId, int targetId, int amount) {
    if (Player& owner = _players[ownerId]; owner.View)
        _players[targetId].Events.Heal(amount, ownerId, owner.View->Position());
}

void MatchEventSystem::EliminationEvent(int ownerId, int targetId) {
    if (ownerId == _myPlayer) CountMyEliminations++;
    if (Player& owner = _players[ownerId]; owner.View) owner.Events.Elimination(targetId);
    if (Player& target = _players[targetId]; target.View) target.Events.Death();
}

void MatchEventSystem::LastHitEvent(int ownerId, int targetId) {
    if (Player& owner = _players[ownerId]; owner.View) owner.Events.LastHit(targetId);
}

void MatchEventSystem::UseAbilityEvent(int ownerId, int abilityNetworkId) {
    if (Player& owner = _players[ownerId]; owner.View) owner.Events.AbilityUse(abilityNetworkId);
}

void MatchEventSystem::SetHero(int ownerId, int heroId) {
    if (ownerId != _myPlayer || heroId <= 0) return;
    _changeHero = heroId;
    if (CurrentHero == 0) CurrentHero = heroId;
}

// The first choice fills CurrentHero at once, so entering play with it is no repick. After
// choosing 5 and entering, a choice of 7 leaves CurrentHero at 5 until this call, which sees 5
// against 7 and counts one.
void MatchEventSystem::SetPeek() {
    if (std::exchange(CurrentHero, _changeHero) != _changeHero) CountRepick++;
}

} // namespace Quarvel
