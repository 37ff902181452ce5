// The start record of a match that no backend has arranged: the local player, bots with nicknames and levels
// near his, and sides drawn by lot. Who loses again and again gets stronger allies.
#pragma once

#include "engine/random/random.h"
#include "foundation/settings/load_scene_settings.h"
#include "foundation/settings/meta_settings.h"

namespace Quarvel {

namespace Design {
struct StaticData;
}
namespace Meta {
class ClientMetaFacade;
}

class StartDataCreator {
public:
    static constexpr int LocalPlayerMatchId = 1;

    /// Throws when the bots' names are not packaged.
    explicit StartDataCreator(Engine::Random::Generator random = {});

    /// The player's next match, as the meta game has it.
    StartData CreateData(const MetaSettings& settings, const Meta::ClientMetaFacade& facade);
    /// For a scene that is started directly. With `levelId` 0 the settings say the level.
    StartData CreateData(const LoadSceneSettings& settings, const Design::StaticData& staticData,
                         int levelId);
    /// The same without design data, so nobody is dressed.
    StartData CreateData(const LoadSceneSettings& settings, int levelId);

private:
    struct Roster {
        std::span<const PlayerSpawner> Allies, Enemies;
        std::vector<int> HeroIds;
        int HeroLevelsCount;
    };

    static Roster RosterOf(std::span<const PlayerSpawner> allies, std::span<const PlayerSpawner> enemies,
                           const Design::StaticData& staticData);
    StartData ForScene(const LoadSceneSettings& settings, const Roster& roster, int levelId);
    void AddBots(StartData& data, const Roster& roster);
    std::vector<std::string> ChooseBotNames(std::size_t count);
    void RandomizeTeams(StartData& data);

    Engine::Random::Generator _rnd;
    std::vector<std::string> _botNames;
};

} // namespace Quarvel
