/*
 * Fills one player's card at the end of a match. Team, best player and local player are three
 * independent states on the same component, set before the profile data goes to the nested player
 * view; the invite is switched off last, for whoever can't be invited. LastHero shares no state
 * with the card and also serves the statistics dialog, which picks each player's look by it.
 */
#include "presentation/match_end/end_match_view.h"

#include "client/view_components/states/state_component.h"
#include "meta/logic/client_meta_facade.h"
#include "network/social/users_logic.h"
#include "presentation/lobby/friends/other_player_view.h"

namespace Quarvel {

REGISTER_CONTENT(EndMatchViewComponent);

// A LastUsedHeroId of 0 gives the first hero listed, while an id that isn't among his heroes gives
// null. The result points into start, so it is valid only as long as that is.
const StartHeroData* LastHero(const StartData& start, const ResultData::PlayerResultData& result) {
    for (const StartPlayerData& player : start.Players)
        for (const StartHeroData& hero : player.Heroes)
            if (player.PlayerId == result.PlayerId &&
                (result.LastUsedHeroId == 0 || hero.Id == result.LastUsedHeroId))
                return &hero;
    return nullptr;
}

void EndMatchViewComponent::SetData(const ResultData::PlayerResultData& player, bool isOwn, bool isMvp) {
    _state->SetValue(isOwn ? "Ally" : "Enemy");
    _state->SetValue(isMvp ? "Mvp" : "NotMvp");
    _state->SetValue(IsLocal(player) ? "LocalPlayer" : "NonLocalPlayer");
    PlayerProfileData card = UsersLogic::CreatePlayerData(player);
    if (player.IsBot)
        _playerView->SetCardData(card);
    else
        _playerView->SetCardDataWithLogic(card, player.PlayerId);
    if (!CanBeInvited(player)) _state->PlayState("ForceDisableInvite");
}

bool EndMatchViewComponent::IsLocal(const ResultData::PlayerResultData& player) const {
    return player.PlayerId == Use<Meta::ClientMetaFacade>().State().TechnicalState.Id;
}

bool EndMatchViewComponent::CanBeInvited(const ResultData::PlayerResultData& player) const {
    const Meta::StateData& state = Use<Meta::ClientMetaFacade>().State();
    return !player.IsBot && !IsLocal(player) &&
           !state.FriendsState->FriendCollection.Contains(player.PlayerId) &&
           !state.FriendsState->SentInviteCollection.Contains(player.PlayerId);
}

} // namespace Quarvel
