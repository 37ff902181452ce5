// The statistics of a finished match: the scores, and both teams player by player.
#pragma once

#include "client/gui/window_model.h"
#include "network/match/match_meta_provider.h"

namespace Quarvel {

class MatchResultDialogModel final : public BaseWindowModel {
public:
    using Player = ResultData::PlayerResultData;

    void Init(const ResultContainer& data);
    void SendFriendInvite(const std::string& playerId);

    BattleResultType Type{};
    Quarvel::GameModeType GameModeType{};
    std::string MyPlayer, MVPPlayer;
    std::vector<Player> Allies, Enemies; ///< in the result's order; he is one of his allies
    std::map<std::string, int> Looks;    ///< of the hero that each has played last
    int AllyScores = 0, EnemyScores = 0;
};

} // namespace Quarvel
