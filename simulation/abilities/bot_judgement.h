// When bots use an ability. Each kind judges that itself; its authoring bakes how:
//
//     AddJudgement(baker, {[](const AbilityOccasion& now) { return now.Enemy.Distance < 5; }});
#pragma once

#include <cfloat>

#include "engine/scenes/baker.h"
#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What a bot knows when it thinks of an ability. Metres and degrees.
struct AbilityOccasion {
    /// Without one, he is as far away as can be.
    struct Hero {
        float Angle = 180; ///< from where the bot's hero looks
        float Distance = FLT_MAX;
        float HealthPercent = 0; ///< 0 to 1
    };

    const EntityManager& Entities;
    Entity Ability;
    bool IsActivated = false; ///< using it again ends it
    float Range = 0;          ///< as authored for bots

    Quarvel::Team Team = Quarvel::Team::Unknown;
    float HealthPercent = 0; ///< 0 to 1
    float WeaponRange = 0;
    float WeaponAngle = 0;
    bool IsBall = false; ///< it rolls instead of walking
    bool IsAtMedKit = false;
    Hero Enemy;  ///< whom it sees
    Hero Target; ///< whom it fights, seen or not
    Hero Ally;   ///< the nearest

    template<class T>
    const T* Find() const {
        return Entities.Find<T>(Ability);
    }
};

inline bool IsInRange(const AbilityOccasion& now) {
    return now.Enemy.Distance <= now.Range;
}
/// Whether somebody is where the ability aims; yes for one that doesn't aim.
bool IsAimed(const AbilityOccasion& now);
/// Whether it is meant for the bot's own side.
bool AimsAtAllies(const AbilityOccasion& now);

/// Metres; most of what takes a hero off his feet ends sooner.
inline constexpr float LongestLeap = 17;

/// What becomes of an ability that a bot has begun: it is forgotten, thought of again soon, or used again.
enum class PriorityAbilityUseResult { Reset, Wait, Use };

/// On an ability. Without one it only has to be aimed.
struct BotJudgement {
    bool (*IsWorthUsing)(const AbilityOccasion& now) = &IsAimed;
    /// Only for abilities that go on until they are used again.
    PriorityAbilityUseResult (*UseAgain)(const AbilityOccasion& now) = nullptr;
    float Reach = 0; ///< so far it may carry its hero, in metres: with gems, he keeps off barriers
    bool DropsGems = false;
    float Price = 0; ///< what it takes of its hero's health, 0 to 1: he doesn't die of it
    int Rank = 100;  ///< an ability of several kinds is judged by the one with the lowest
};

void AddJudgement(Baker& baker, const BotJudgement& judgement);

} // namespace Quarvel::Gameplay::Core::Logic
