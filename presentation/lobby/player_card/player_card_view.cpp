/*
 * Fills a player's card by handing each value to the label, content or state component that shows
 * it. The values come either all at once from the data of a match's start, or from subscriptions
 * to the local player's model. Both ways go through the same setters, so a change to how a value
 * is shown belongs there.
 */
#include "presentation/lobby/player_card/player_card_view.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "foundation/contracts/start_data.h"
#include "meta/logic/client_meta_facade.h"
#include "meta/mechanics/leagues.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

REGISTER_CONTENT(OnlineIndicator);
REGISTER_CONTENT(PlayerCardView);

void OnlineIndicator::SetData(bool isOnline) {
    _state->SetValue(isOnline ? "Online" : "Offline");
}

void PlayerCardView::SetData(const StartPlayerData& data, bool isLocal) {
    SetName(data.Name);
    SetLevel(data.Level);
    SetIsLocal(isLocal);
    SetAvatar(data.AvatarId);
    SetBackground(data.BackgroundId);
    SetRating(data.Rating);
    SetOnlineStatus(true);
}

// Avatar, background, local state and online mark aren't followed, so the caller sets them
// separately. The callbacks hold this card, so the subscription must be released before the card
// goes.
Engine::Subscription PlayerCardView::FollowLocalPlayer() {
    const auto& player = Use<PlayerModel>();
    std::array following{
        player.Name.Subscribe([this](const std::string& name) { SetName(name); }),
        player.AccountLevel.Subscribe([this](int level) { SetLevel(level); }),
        player.GetCounterValue(CounterLabelType::Rating).Subscribe([this](std::int64_t rating) {
            SetRating(static_cast<int>(rating));
        })};
    // The empty lambda is there for its capture: it keeps the three subscriptions alive until the
    // returned one is released.
    return Engine::OnRelease([following] {});
}

void PlayerCardView::SetName(const std::string& name) {
    _nameLabel->SetValue(name);
}

void PlayerCardView::SetLevel(int level) {
    _levelLabel->SetValue(level);
}

void PlayerCardView::SetIsLocal(bool isLocal) {
    _state->SetValue(isLocal ? "PlayerLocal" : "PlayerNonLocal");
}

void PlayerCardView::SetAvatar(int avatarId) {
    _avatarContent->SetValue(avatarId);
}

void PlayerCardView::SetBackground(int backgroundId) {
    _backgroundContent->SetValue(backgroundId);
}

// The league is worked out from the rating, as the data carries no league id.
void PlayerCardView::SetRating(int rating) {
    if (const Design::League* league = FindLeagueByRating(rating)) _leagueContent->SetValue(league->Id);
}

void PlayerCardView::SetOnlineStatus(bool isOnline) {
    if (_onlineIndicator) _onlineIndicator->SetData(isOnline);
}

const Design::League* PlayerCardView::FindLeagueByRating(int rating) const {
    return Meta::LeagueMechanic::TryFindLeagueByRating(Use<Meta::ClientMetaFacade>().Static().LeaguesStatic,
                                                       rating);
}

} // namespace Quarvel
