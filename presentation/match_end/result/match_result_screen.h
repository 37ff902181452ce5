// The window over the end scene of a match: first the outcome above both teams, then what the player has
// earned, block by block.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/match_end/result/reward_block_models.h"

namespace Quarvel {

struct ResultContainer;

class MatchResultScreenModel final : public BaseWindowModel {
public:
    /// Before each showing. `leaveLineUp` moves the scene on to the player's own team. Throws for a reward
    /// whose type is unknown.
    void Init(std::shared_ptr<const ResultContainer> result, std::function<Engine::Task<>()> leaveLineUp);
    Engine::Task<> Continue();
    void ShowMatchStats();
    void Dispose() override;

    std::string Outcome; ///< "Victory", "Defeat" or, if nobody has won, "Draw"
    bool SkipTeamsShowing = false;
    RatingViewModel Rating;
    SeasonTokensViewModel SeasonTokens;
    QuestsProgressViewModel QuestsProgress;
    MatchRewards OtherRewards; ///< what has no block of its own: a sum for each thing

private:
    std::shared_ptr<const ResultContainer> _result;
    std::function<Engine::Task<>()> _leaveLineUp;
};

} // namespace Quarvel
