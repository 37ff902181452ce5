// The blows of a match, for the views that show them, and what the local player has done so far. Ids are
// those of players, not of their heroes; in the tutorial also of its dummies.
#pragma once

#include <array>
#include <map>

#include "engine/core/event.h"
#include "engine/scenes/scene_object.h"
#include "foundation/contracts/match_states.h"

namespace Quarvel {

class MatchEventSystem {
public:
    /// An event that needs the place of a player who has no view is left out.
    struct PlayerEvents {
        // What happens to him: how much, by whom, and where that one stands
        Engine::Event<int, int, const glm::vec3&> Hit, Heal;
        /// Each hit that is seen, also those between others, of which a player isn't told.
        Engine::Event<int, int, const glm::vec3&> SeenHit;
        Engine::Event<const glm::vec3&> FinalHit; ///< the way from his killer to him
        Engine::Event<> Death;

        // What he does
        /// How much, to whom, his view, whether it was the last.
        Engine::Event<int, int, Engine::SceneObject&, bool> Damage;
        Engine::Event<int> Elimination, LastHit; ///< of whom
        Engine::Event<int> AbilityUse;           ///< its network id
    };

    const PlayerEvents& Of(int playerNetworkId) { return _players[playerNetworkId].Events; }
    Engine::Event<int, const glm::vec3&> ExplosionEvent;           ///< its network id, and where
    Engine::Event<int, EConsumableTrigger> ConsumableTriggerEvent; ///< its network id

    /// The view that stands for the player: that of his hero in play, or null.
    void BindTargetEntity(int playerNetworkId, Engine::SceneObject* view) {
        _players[playerNetworkId].View = view;
    }
    void UnbindTargetEntity(int playerNetworkId) { BindTargetEntity(playerNetworkId, nullptr); }

    void DamageEvent(int ownerId, int targetId, int damage, bool finalHit);
    void SeenHitEvent(int ownerId, int targetId, int damage);
    void HealEvent(int ownerId, int targetId, int amount);
    void EliminationEvent(int ownerId, int targetId);
    void LastHitEvent(int ownerId, int targetId);
    void MedkitHealEvent(int ownerId) { MedkitUsage += ownerId == _myPlayer; }
    void UseAbilityEvent(int ownerId, int abilityNetworkId);

    // The local player

    void SetMyPlayer(int playerNetworkId) { _myPlayer = playerNetworkId; }
    /// He has chosen a hero, which counts once he enters play with it.
    void SetHero(int ownerId, int heroId);
    /// He enters play.
    void SetPeek();

    std::array<int, 6> EmoteUsages{};
    int CountMyEliminations = 0;
    int CountMyDeath = 0;
    int CurrentHero = 0; ///< as the design knows him
    int CountRepick = 0;
    int MedkitUsage = 0;

private:
    struct Player {
        PlayerEvents Events;
        Engine::Ref<Engine::SceneObject> View;
    };

    std::map<int, Player> _players;
    std::optional<int> _myPlayer;
    int _changeHero = 0;
};

} // namespace Quarvel
