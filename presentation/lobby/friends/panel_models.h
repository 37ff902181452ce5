// The two sides of the friends' screen. What they ask the player and then do goes on without the screen.
#pragma once

#include "client/elements/dependency_manager.h"
#include "network/social/social_service.h"

namespace Quarvel {

/// Which list of friends is shown: the plain one, or that from which the squad is filled.
enum class FriendsPanelState { Default, InviteToSquad };
ENUM_NAMES(FriendsPanelState, Default, InviteToSquad);

class FriendsPanelModel {
public:
    explicit FriendsPanelModel(DependencyManager& services);

    Engine::Property<FriendsPanelState> State;
    /// Those in the squad first.
    const Engine::Computed<PlayerIds> Friends;

    /// He isn't offered again before ClearSentInvites, whatever comes of it.
    Engine::Signal<bool> InviteToSquad(std::string playerId);
    /// A Computed that asks follows the answer.
    bool IsNeedShowInvite(const std::string& playerId) const;
    void ClearSentInvites() { _sentSquadInvites.Clear(); }

    void InviteFriend(const std::string& playerId) { _social.Friends().SendInvite(playerId); }
    /// After a question.
    void RemoveFriend(const std::string& playerId, const std::string& playerName);
    void RespondAllFriendInvites(bool accept) { _social.Friends().RespondAllInvites(accept); }
    /// Friends first, then who is online, then who has been so last.
    Engine::Task<PlayerIds> SearchPlayers(std::string text) const;

private:
    DependencyManager& _services;
    SocialService& _social;
    Engine::ReactiveList<std::string> _sentSquadInvites;
};

class SquadPanelModel {
public:
    explicit SquadPanelModel(DependencyManager& services);

    /// These two ask first, and end with false on a no.
    Engine::Signal<bool> Leave();
    Engine::Signal<bool> CancelAllInvites();
    Engine::Signal<bool> Kick(const std::string& playerId) { return _social.Squad().KickPlayer(playerId); }
    void InviteFriend(const std::string& playerId) { _social.Friends().SendInvite(playerId); }

private:
    DependencyManager& _services;
    SocialService& _social;
};

} // namespace Quarvel
