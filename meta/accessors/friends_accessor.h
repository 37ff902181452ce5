// The player's friends and the invitations under way. An operation that doesn't apply gives false.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class FriendsAccessor {
public:
    explicit FriendsAccessor(Container& rules);

    /// This player has invited that one, who hasn't answered.
    bool HasRequestInvite(const std::string& playerId) const {
        return _state.SentInviteCollection.Contains(playerId);
    }
    /// Or they are friends already.
    bool IsInviteSent(const std::string& playerId) const {
        return IsFriend(playerId) || HasRequestInvite(playerId);
    }
    bool IsInviteReceived(const std::string& playerId) const {
        return _state.ReceivedInviteCollection.Contains(playerId);
    }

    bool SendInviteRequest(const std::string& playerId);
    bool SendInviteResponse(const std::string& playerId, bool accept);
    bool ReceiveInviteRequest(const std::string& playerId);
    bool ReceiveInviteResponse(const std::string& playerId, bool accept);
    bool RemoveFriend(const std::string& playerId) {
        return IsFriend(playerId) && _state.FriendCollection.Remove(playerId); // which journals either way
    }

private:
    bool IsFriend(const std::string& playerId) const { return _state.FriendCollection.Contains(playerId); }
    void TryAddFriend(const std::string& playerId, bool accept);
    void Report(const char* type, const std::string& playerId);

    Container& _rules;
    FriendsState& _state;
};

} // namespace Quarvel::Meta
