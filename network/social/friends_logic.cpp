/*
 * Mirrors the friend and invite collections of the player's state into observable lists, and
 * answers their changes with events, badges and loaded profiles. The operations issue commands
 * through the facade, and what these change in the state comes back through the subscriptions made
 * in Init. A new list of friends goes into _collection, from there to the subscriptions for online
 * flags, and a change of a flag asks for a new order. _disposables lasts from Init to Dispose,
 * while _onlineFlags is rebuilt with the list.
 */
#include "network/social/friends_logic.h"

#include "client/services/alerts/alert_service.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

namespace {

// Handlers don't keep the badge: whoever clears it asks for it again with the same type and player
// id.
AlertObject Badge(AlertService& alert, AlertType type, const std::string& playerId) {
    return alert.Create(RoomType::Friends, type, playerId);
}

} // namespace

// An answer given on a notification comes back through this callback, so it sends the same command
// as any other answer. The lambda holds `this`, so the object must stay where it is.
FriendsLogic::FriendsLogic(UsersLogic& users, const ServicesSettings& settings)
    : _users(users), _settings(settings), _inviteLogic([this](const std::string& playerId, bool accept) {
          return RespondInvite(playerId, accept);
      }) {}

void FriendsLogic::Init(Meta::ClientMetaFacade& facade, AlertService& alert) {
    _facade = &facade;
    _alert = &alert;
    FollowFriends();
    FollowInvites();
    const Meta::FriendsState& state = *facade.State().FriendsState;
    const auto& sent = state.SentInviteCollection.Shown();
    _disposables +=
        sent.Count().SubscribeToChanges([this, &sent](int) { _users.LoadPlayers(sent.Items(), false); });
    _disposables += _collection.Subscribe([this](const PlayerIds& friends) { FollowOnline(friends); });

    PlayerIds everybody;
    for (const auto* list :
         {&state.FriendCollection, &state.ReceivedInviteCollection, &state.SentInviteCollection})
        std::ranges::copy(list->Shown(), std::back_inserter(everybody));
    _users.LoadPlayers(std::move(everybody), false);
}

void FriendsLogic::Dispose() {
    _disposables.Dispose();
    _onlineFlags.Dispose();
    // The ordering is held outside _tasks and needs its own drop, or one still waiting could
    // resume after Dispose.
    _ordering.Drop();
    _tasks.Clear();
    _inviteLogic.Dispose();
}

void FriendsLogic::FollowFriends() {
    const auto& friends = _facade->State().FriendsState->FriendCollection.Shown();
    _collection.Set(friends.Items());
    _disposables += friends.Count().SubscribeToChanges([this](int) {
        // This comes first, because the sorting reads _collection, which RefreshInfo replaces.
        RefreshInfo();
        UpdateOrderedCollection();
    });
    _disposables += friends.OnAdd.Subscribe([this](int, const std::string& id) {
        Publish(SocialEventType::PlayerBecameFriend, id);
        // The new friend may have an invite on show, which has no more to ask.
        _inviteLogic.Remove(id);
    });
    _disposables += friends.OnRemove.Subscribe(
        [this](int, const std::string& id) { Badge(*_alert, AlertType::Online, id).Clear(); });
}

void FriendsLogic::FollowInvites() {
    const auto& received = _facade->State().FriendsState->ReceivedInviteCollection.Shown();
    // Invites that are there at the start get a badge and a place in the list, but no
    // notification. Only later ones pass through Announce.
    _invites.Set(received.Items());
    for (const std::string& id : received)
        Badge(*_alert, AlertType::Invites, id).Set(AlertPriority::None);
    _disposables +=
        received.OnAdd.Subscribe([this](int, const std::string& id) { _tasks.Start(Announce(id)); });
    _disposables += received.OnRemove.Subscribe([this, &received](int, const std::string& id) {
        Badge(*_alert, AlertType::Invites, id).Clear();
        _invites.Set(received.Items());
    });
}

// The badge appears at once, the notification only when the player has been loaded. The id is
// taken by value, since the coroutine outlives the event that passed it.
Engine::Task<> FriendsLogic::Announce(std::string inviterId) {
    Badge(*_alert, AlertType::Invites, inviterId).Set(AlertPriority::None);
    Engine::Signal<> loading = _users.LoadPlayers({inviterId}, false);
    co_await loading;
    const auto& received = _facade->State().FriendsState->ReceivedInviteCollection.Shown();
    if (!received.Contains(inviterId)) co_return; // answered meanwhile
    SocialInvite invite;
    invite.PlayerId = inviterId;
    invite.ClientDeltaTime = _settings.InviteDeltaTime;
    _inviteLogic.AddInvite(std::move(invite));
    _invites.Set(received.Items());
}

void FriendsLogic::FollowOnline(const PlayerIds& friends) {
    // The old subscriptions go first, so a friend who stays isn't followed twice and one who has
    // left no longer causes sorting.
    _onlineFlags.Dispose();
    for (const std::string& id : friends)
        _onlineFlags += _users.GetPlayer(id).Online.Subscribe([this, id](bool isOnline) {
            Badge(*_alert, AlertType::Online, id).Change(isOnline, AlertPriority::Online);
            // Replaces an ordering that is still waiting, so ten statuses in one frame lead to one
            // sort in the next.
            _ordering = OrderInNextFrame();
        });
}

// Statuses come in bunches, and one's time after its flag.
Engine::Task<> FriendsLogic::OrderInNextFrame() {
    co_await Engine::MainLoop().NextFrame();
    UpdateOrderedCollection();
}

void FriendsLogic::UpdateOrderedCollection() {
    PlayerIds ordered = _collection.Peek();
    // Pairs compare the flag first and then the time, both descending: online with time 100 stands
    // before offline with 900, and that before offline with 500. Equal ones keep the order of
    // _collection.
    std::ranges::stable_sort(ordered, std::greater(), [this](const std::string& id) {
        const PlayerInfoData& player = _users.GetPlayer(id);
        return std::pair(player.Online.Peek(), player.LastOnlineTimestamp.Peek());
    });
    _orderedCollection.SetAndNotify(std::move(ordered));
}

void FriendsLogic::RefreshInfo() {
    _collection.SetAndNotify(_facade->State().FriendsState->FriendCollection.Shown().Items());
    _users.LoadPlayers(_collection.Peek(), false);
}

void FriendsLogic::SendInvite(std::string playerId) {
    bool isSent = _facade->Commands().SendInviteRequest(playerId);
    Publish(isSent ? SocialEventType::RequestSent : SocialEventType::RequestAlreadySent, playerId);
}

void FriendsLogic::Remove(std::string playerId) {
    _facade->Commands().SendRemoveFriend(playerId);
    Publish(SocialEventType::FriendRemoved, playerId);
}

// The id is a copy, so it stays good even if the command removes the entry that the caller took it
// from.
Engine::Signal<bool> FriendsLogic::RespondInvite(std::string playerId, bool accept) {
    _facade->Commands().SendInviteResponse(playerId, accept);
    _inviteLogic.Remove(playerId);
    return Engine::Signal<bool>::Completed(true);
}

PlayerIds FriendsLogic::RespondAllInvites(bool accept) {
    // A copy, since an answer that takes an invite out of the state sets _invites anew through
    // OnRemove while this loop runs.
    PlayerIds answered = _invites.Peek();
    for (const std::string& id : answered)
        RespondInvite(id, accept);
    // One event stands for the whole refusal and carries the player's own id, as no single inviter
    // is meant. Accepting publishes nothing here: friends who are added raise their own events in
    // FollowFriends.
    if (!answered.empty() && !accept)
        Publish(SocialEventType::FriendInvitesDeclined, _facade->State().TechnicalState.Id);
    return answered;
}

} // namespace Quarvel
