/*
 * Moves players between three sets: invitations sent, invitations received and friends. The
 * request methods add to one of the first two, and the response methods take the player out of
 * both through TryAddFriend, which makes a friend if the answer was yes. Each checks the sets
 * first and changes nothing when it gives false.
 */
#include "meta/accessors/friends_accessor.h"

namespace Quarvel::Meta {

FriendsAccessor::FriendsAccessor(Container& rules) : _rules(rules), _state(*rules.State.FriendsState) {
    rules.Analytic.Track(AnalyticStaticParam::FriendsCount,
                         [this] { return _state.FriendCollection.Count(); });
}

bool FriendsAccessor::SendInviteRequest(const std::string& playerId) {
    if (IsInviteSent(playerId)) return false;
    _state.SentInviteCollection.Add(playerId);
    Report("Sent", playerId);
    return true;
}

bool FriendsAccessor::SendInviteResponse(const std::string& playerId, bool accept) {
    if (IsFriend(playerId) || !IsInviteReceived(playerId)) return false;
    TryAddFriend(playerId, accept);
    // A refusal also gives true, but isn't reported.
    if (accept) Report("Accepted", playerId);
    return true;
}

bool FriendsAccessor::ReceiveInviteRequest(const std::string& playerId) {
    if (IsFriend(playerId) || IsInviteReceived(playerId)) return false;
    _state.ReceivedInviteCollection.Add(playerId);
    return true;
}

bool FriendsAccessor::ReceiveInviteResponse(const std::string& playerId, bool accept) {
    if (IsFriend(playerId) || !HasRequestInvite(playerId)) return false;
    TryAddFriend(playerId, accept);
    return true;
}

// Two players may have invited each other, so one answer settles both invitations. A refusal
// clears them too, which lets either side invite again.
void FriendsAccessor::TryAddFriend(const std::string& playerId, bool accept) {
    _state.SentInviteCollection.Remove(playerId);
    _state.ReceivedInviteCollection.Remove(playerId);
    if (accept) _state.FriendCollection.Add(playerId);
}

void FriendsAccessor::Report(const char* type, const std::string& playerId) {
    _rules.Analytic.Send(AnalyticEvent(AnalyticEventType::FriendInvite)
                             .AddParam(AnalyticDynamicParamObject::Type, type)
                             .AddParam(AnalyticDynamicParamObject::PlayerId, playerId));
}

} // namespace Quarvel::Meta
