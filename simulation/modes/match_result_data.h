// What the result of a match needs to know of its beginning.
#pragma once

#include "foundation/contracts/start_data.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the level's entity.
struct MatchResultData {
    // The capacity of PlayerResults, which the whole roster has to fit into, bots included.
    static constexpr std::size_t MaxPlayers = 18;

    struct Player {
        // CollectPlayers compares it with the MetaId of the player entities; who matches none is
        // missing from the result.
        FixedString64 PlayerId;
        Quarvel::Team Team = Quarvel::Team::Unknown;
        bool IsBot = false;
        FixedString64 Name;
        int AvatarId = 0;
        int BackgroundId = 0;
        int Rating = 0;
        int Level = 0;
        FixedString64 SquadId;
    };

    FixedString64 MatchId;
    int LevelPresetId = 0;
    int LevelId = 0;
    MatchModifierType ModifierType = MatchModifierType::None;
    Quarvel::GameModeType GameModeType = Quarvel::GameModeType::None;
    int TutorialId = 0; ///< 0 for none
    FixedList<Player, MaxPlayers> PlayerResults;

    MatchResultData() = default;
    // Copies what the result needs, so that StartData isn't read again at the end of the match.
    explicit MatchResultData(const StartData& start)
        : MatchId(start.MatchId), LevelPresetId(start.LevelPresetId), LevelId(start.LevelId),
          ModifierType(start.ModifierType()), GameModeType(start.GameModeType),
          TutorialId(start.TutorialId.value_or(0)) {
        for (const StartPlayerData& player : start.Players) {
            // The values go by position, so their order must be that of the fields in Player.
            // Swapping two of the integers, such as AvatarId and BackgroundId, would still
            // compile.
            PlayerResults.Add({player.PlayerId, player.Team, player.IsBot, player.Name, player.AvatarId,
                               player.BackgroundId, player.Rating, player.Level, player.SquadId});
        }
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
