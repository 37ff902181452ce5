// The client's copy of the player's squad, and the only one who talks to the backend about squads. Two
// version numbers tell whether a record from there is newer than the one it holds: first that of his
// membership, then the squad's own.
#pragma once

#include "network/social/social_invites.h"
#include "network/social/squad_users_logic.h"

namespace Quarvel {

class SquadLogic final : public ISquadListener {
public:
    SquadLogic(TcpNetworkProvider& network, UsersLogic& users, const ServicesSettings& settings);
    /// Before any operation. Until then, kicks and invites wait.
    void Init(Meta::ClientMetaFacade& facade);
    void Dispose();

    const Engine::ReactiveList<std::string>& ActualInvites() const { return _invites.ActualInvites(); }
    std::shared_ptr<SocialInvite> GetInvite(const std::string& playerId) const {
        return _invites.GetInvite(playerId);
    }
    const Engine::Observable<std::optional<SocialEvent>>& CurrentEvent() const { return _currentEvent; }
    /// The local player first, also when he is alone; the others keep their places.
    const Engine::Observable<SquadUsers>& CurrentSquad() const { return _currentSquad; }
    /// 2 stands for two or more.
    const Engine::Observable<int>& SentInvitesCount() const { return _sentInvitesCount; }
    /// "None" while he is alone.
    std::string CurrentSquadId() const { return IsSquad() ? SquadId().value_or("") : "None"; }
    /// Also while its members are being loaded.
    bool IsSquad() const override {
        return _currentSquad.Get().size() > 1 || (_serverSquad && _serverSquad->Members.size() > 1);
    }

    // Each goes on without a waiter. Why one fails is told as an event.
    Engine::Signal<bool> SendInvite(std::string playerId) {
        return StartIn(_tasks, Invite(std::move(playerId)));
    }
    Engine::Signal<bool> RespondInvite(std::string playerId, bool accept) {
        return StartIn(_tasks, Respond(std::move(playerId), accept));
    }
    Engine::Signal<bool> Leave() { return StartIn(_tasks, LeaveSquad()); }
    Engine::Signal<bool> KickPlayer(std::string playerId);
    Engine::Signal<bool> CancelAllInvites() { return StartIn(_tasks, CancelInvites()); }
    Engine::Task<bool> SetReady(bool ready) override;

private:
    Engine::Task<bool> Invite(std::string playerId);
    Engine::Task<bool> Respond(std::string playerId, bool accept);
    Engine::Task<bool> LeaveSquad();
    Engine::Task<bool> CancelInvites();
    /// For a request whose answer is only the squad.
    template<class TRequest>
    Engine::Task<bool> Ask(TRequest request);

    void OnSquadChangedEvent(const Protocol::SquadWithMembershipVersion& record);
    Engine::Task<> OnInvitedToSquadEvent(Protocol::InvitedToSquadEvent event);
    void OnKickedFromSquadEvent(const Protocol::KickedFromSquadEvent& event);
    void OnSquadInviteCanceledEvent(const std::string& inviterId);

    bool UpdateSquadIfNotOutdated(const Protocol::SquadWithMembershipVersion& record, bool isJoin);
    Engine::Task<> UpdateSquad(std::size_t oldSize, bool isJoin);
    void UpdateCurrentSquad();
    void Clear();
    std::optional<std::string> SquadId() const {
        return _serverSquad ? std::optional(_serverSquad->SquadId) : std::nullopt;
    }
    const std::string& LocalId() const;
    void Publish(SocialEvent event);
    void OnError(const IError& error);

    TcpNetworkProvider& _network;
    UsersLogic& _users;
    const ServicesSettings& _settings;
    Meta::ClientMetaFacade* _facade = nullptr;
    InviteList _invites;
    SquadUsersLogic _members;

    int _membershipVersion = 0;
    std::optional<Protocol::Squad> _serverSquad;
    int _updates = 0;        // counts them, so that one that has waited for its members knows of a later one
    bool _isJoining = false; // an update that was overtaken has left this to the later one
    std::vector<Protocol::KickedFromSquadEvent> _kickedFromSquadMessages;
    std::vector<Protocol::InvitedToSquadEvent> _invitedToSquadMessages;

    Engine::Property<SquadUsers> _currentSquad;
    Engine::Property<std::optional<SocialEvent>> _currentEvent;
    Engine::Property<int> _sentInvitesCount;
    Engine::DisposableList _disposables;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
