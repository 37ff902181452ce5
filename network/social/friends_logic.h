// The lobby's view of friends and their invites. They live in the player's state and change by its commands,
// so nothing is sent from here: this follows the state, loads the players, and raises notifications and
// badges.
#pragma once

#include "network/social/social_invites.h"
#include "network/social/users_logic.h"

namespace Quarvel {

class AlertService;

class FriendsLogic {
public:
    FriendsLogic(UsersLogic& users, const ServicesSettings& settings);
    /// Before any operation.
    void Init(Meta::ClientMetaFacade& facade, AlertService& alert);
    void Dispose();

    const Engine::ReactiveList<std::string>& ActualInvites() const { return _inviteLogic.ActualInvites(); }
    std::shared_ptr<SocialInvite> GetInvite(const std::string& playerId) const {
        return _inviteLogic.GetInvite(playerId);
    }
    const Engine::Observable<std::optional<SocialEvent>>& CurrentEvent() const { return _currentEvent; }
    const Engine::Observable<PlayerIds>& Collection() const { return _collection; }
    /// Those who are online first, then who has been so last.
    const Engine::Observable<PlayerIds>& OrderedCollection() const { return _orderedCollection; }
    /// All that are received and not answered, also those whose notification is gone.
    const Engine::Observable<PlayerIds>& Invites() const { return _invites; }

    void SendInvite(std::string playerId);
    void Remove(std::string playerId);
    /// Has ended, with true, when it returns.
    Engine::Signal<bool> RespondInvite(std::string playerId, bool accept);
    /// Gives whom it has answered.
    PlayerIds RespondAllInvites(bool accept);
    void RefreshInfo();

private:
    void FollowFriends();
    void FollowInvites();
    void FollowOnline(const PlayerIds& friends);
    Engine::Task<> Announce(std::string inviterId);
    Engine::Task<> OrderInNextFrame();
    void UpdateOrderedCollection();
    void Publish(SocialEventType type, std::string playerId) {
        _currentEvent.SetAndNotify(SocialEvent{type, std::move(playerId)});
    }

    UsersLogic& _users;
    const ServicesSettings& _settings;
    Meta::ClientMetaFacade* _facade = nullptr;
    AlertService* _alert = nullptr;
    InviteList _inviteLogic;
    Engine::Property<std::optional<SocialEvent>> _currentEvent;
    Engine::Property<PlayerIds> _collection, _orderedCollection, _invites;
    Engine::DisposableList _disposables, _onlineFlags;
    Engine::Task<> _ordering;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
