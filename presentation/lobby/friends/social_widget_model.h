// What the lobby knows of friends and squad while no window of theirs is open: the invitations that wait, in
// the order of their arrival, and whether the player may have friends yet. It is a service:
// Use<SocialWidgetModel>().
#pragma once

#include "meta/logic/logic_observer_creator.h"
#include "network/social/social_service.h"

namespace Quarvel {

struct SharedModelsHelper;

inline constexpr std::size_t FullSquadSize = 3;

constexpr SquadSizeState SquadSizeOf(std::size_t members) {
    return members <= 1              ? SquadSizeState::Single
           : members < FullSquadSize ? SquadSizeState::HasSlot
                                     : SquadSizeState::Full;
}

/// These two read reactive values, so a Computed that asks follows the answer.
bool IsInSquad(SocialService& social, const std::string& playerId);
/// Those that are shown: three at most, whatever has arrived.
SquadUsers ShownMembers(SocialService& social);

class SocialWidgetModel {
public:
    SocialWidgetModel(SocialService& service, const SharedModelsHelper& helper);
    void Dispose() { _disposables.Dispose(); }

    /// The first that waits, or null.
    const Engine::Observable<std::shared_ptr<SocialInvite>>& CurrentInvite() const { return _currentInvite; }
    const Engine::Observable<bool>& AreFriendsAvailable() const { return *_areFriendsAvailable; }
    const Engine::Computed<SquadSizeState> SquadState;

    void RespondFriendInvite(const std::string& playerId, bool accept) {
        _service.Friends().RespondInvite(playerId, accept);
    }
    void SentFriendInvite(const std::string& playerId) { _service.Friends().SendInvite(playerId); }

private:
    template<class Logic>
    void FollowInvites(const Logic& logic, SocialInviteType type);
    void OfferFirst() { _currentInvite.Set(_invites.empty() ? nullptr : _invites.front()); }

    SocialService& _service;
    Meta::Watched<bool> _areFriendsAvailable;
    std::vector<std::shared_ptr<SocialInvite>> _invites;
    Engine::Property<std::shared_ptr<SocialInvite>> _currentInvite;
    Engine::DisposableList _disposables;
};

} // namespace Quarvel
