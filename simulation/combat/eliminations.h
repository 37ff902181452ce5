// Credits heroes with the enemies they bring down, and counts how many in a row.
#pragma once

#include "engine/core/ordered_map.h"
#include "simulation/combat/health_data.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class Eliminations {
public:
    /// Begins a match. Heroes that come later are never credited.
    void Start(EntityManager& entities, const EliminationSettings& settings);

    /// Credits whoever dealt the last hit, and all who dealt enough of the damage before it: each player
    /// once, as one hero.
    void LogCharacterDeath(EntityManager& entities, Entity environment, Entity victim, const HpData& hp,
                           const DamageData& lastHit, double time);
    /// Tells combos that have grown. A hero that was brought down itself starts anew: only now, so that two
    /// heroes who bring each other down both have their due.
    void EndStep(EntityManager& entities, Entity environment);

private:
    struct Combo {
        int Count = 0;
        double LastTime = 0; ///< seconds of the match
        bool IsNew = false;  ///< nobody was told yet
    };
    struct Record {
        int KillStreak = 0; ///< since the hero was brought down itself
        Logic::Eliminations::Combo Combo;
    };

    void LogElimination(EntityManager& entities, Entity environment, Entity victim, Entity eliminator,
                        std::span<const Entity> abilities, double time);

    EliminationSettings _settings;
    OrderedMap<Entity, Record> _heroes;
    std::vector<Entity> _currentVictims;
};

} // namespace Quarvel::Gameplay::Core::Logic
