// What a level changes about its players before they are made: their sides, their first heroes, and how hard
// bots hit.
#include "foundation/configs/level_storage.h"
#include "foundation/contracts/first_heroes.h"
#include "foundation/contracts/team_helper.h"

namespace Quarvel::Gameplay::Core::Logic {

using Engine::Asset;

namespace {

std::vector<StartPlayerData*> Humans(StartData& data) {
    std::vector<StartPlayerData*> humans;
    for (StartPlayerData& player : data.Players) {
        if (!player.IsBot) humans.push_back(&player);
    }
    return humans;
}

} // namespace

/// The first human player begins on this side; whoever else is there changes sides with him.
class SpawnLevelPreset : public Asset, public ISharedLevelPreset {
    Team SpawnSide = Team::Unknown;

    void Initialize(StartData& data) override {
        auto humans = Humans(data);
        if (SpawnSide == Team::Unknown || humans.empty() || humans.front()->Team == SpawnSide) return;
        for (StartPlayerData& player : data.Players)
            player.Team = TeamHelper::GetEnemyTeam(player.Team);
    }

    FIELDS(SpawnLevelPreset, SpawnSide);
};
REGISTER_CONTENT(SpawnLevelPreset);

/// The better the human players are, the harder bots hit; but not those who only help them.
class DamageMultiplayerPreset : public Asset, public ISharedLevelPreset {
public:
    struct Data {
        int Rating = 0; ///< the mean of the human players, from which it holds
        float Multiplayer = 0;
        FIELDS(Data, Rating, Multiplayer);
    };

    void Initialize(StartData& data) override {
        auto humans = Humans(data);
        float botMultiplier = _setCustom && !humans.empty() ? MultiplierAgainst(humans) : 1;
        std::set<Team> humanTeams;
        for (const StartPlayerData* human : humans)
            humanTeams.insert(human->Team);
        for (StartPlayerData& player : data.Players) {
            bool helpsHumans = humanTeams.size() == 1 && humanTeams.contains(player.Team);
            player.DamageMultiplier = player.IsBot && !helpsHumans ? botMultiplier : 1;
        }
    }

private:
    float MultiplierAgainst(const std::vector<StartPlayerData*>& humans) const {
        double rating = 0;
        for (const StartPlayerData* human : humans)
            rating += human->Rating;
        rating /= static_cast<double>(humans.size());
        for (const Data& row : _botDamageMultipliers) {
            if (rating >= row.Rating) return row.Multiplayer;
        }
        return 1;
    }

    bool _setCustom = false;
    std::vector<Data> _botDamageMultipliers; ///< the first that holds counts: the highest rating first
    FIELDS(DamageMultiplayerPreset, _setCustom, _botDamageMultipliers);
};
REGISTER_CONTENT(DamageMultiplayerPreset);

class FirstPeekHeroPreset : public Asset, public ISharedLevelPreset {
    void Initialize(StartData& data) override { ChooseFirstHeroes(data); }
};
REGISTER_CONTENT(FirstPeekHeroPreset);

} // namespace Quarvel::Gameplay::Core::Logic
