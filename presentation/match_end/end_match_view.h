// The card at a stand at the end of a match: who stands there, whether he was the best, and a key that
// asks him to be a friend.
#pragma once

#include "client/elements/base_element.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/start_data.h"

namespace Quarvel {

class OtherPlayerView;
class StateComponent;

/// The one he has played last, or else his first; null if the start record doesn't know him.
const StartHeroData* LastHero(const StartData& start, const ResultData::PlayerResultData& result);

class EndMatchViewComponent final : public BaseElement {
public:
    /// Own is the player's team, himself included.
    void SetData(const ResultData::PlayerResultData& player, bool isOwn, bool isMvp);

private:
    bool IsLocal(const ResultData::PlayerResultData& player) const;
    bool CanBeInvited(const ResultData::PlayerResultData& player) const;

    Engine::Ref<OtherPlayerView> _playerView;
    Engine::Ref<StateComponent> _state;
    FIELDS(EndMatchViewComponent, _playerView, _state);
};

} // namespace Quarvel
