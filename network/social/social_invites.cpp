/*
 * Keeps at most one pending invite per inviter and ends invites by timers. InviteList holds them
 * by inviter, beside an observable order of arrival; a SocialInvite points back to its list and
 * owns one timer, which SetActive and SetAside replace. A viewer can hold an invite that has left
 * the list, so these two and Remove check IsListed first.
 */
#include "network/social/social_invites.h"

#include <fmt/format.h>

#include "engine/time/frame_loop.h"

namespace Quarvel {

float SocialInvite::SetActive() {
    // With 10 seconds to show it and 4 left until its end, it gets 4.
    float lifeTime = TimeLeft && _list ? std::min(ClientDeltaTime, TimeLeft()) : ClientDeltaTime;
    Active = true;
    if (IsListed()) _timer = EndAfter(lifeTime, Type == SocialInviteType::SquadInvite);
    return lifeTime;
}

void SocialInvite::SetAside() {
    Active = false;
    if (IsListed()) _timer = TimeLeft ? EndAfter(TimeLeft(), false) : Engine::Task<>();
}

// Never inside the call that starts it.
Engine::Task<> SocialInvite::EndAfter(float seconds, bool declines) {
    Engine::Signal<> end = seconds > 0 ? Engine::MainLoop().After(seconds) : Engine::MainLoop().NextFrame();
    co_await end;
    if (declines)
        Success(false);
    else
        Remove();
}

Engine::Signal<bool> SocialInvite::Success(bool accept) {
    return _list->_respond(std::string(PlayerId), accept); // a copy, since this may be gone meanwhile
}

void SocialInvite::Remove() {
    if (IsListed()) _list->Remove(PlayerId);
}

// Compares the object, not only the inviter: an invite that was replaced must not remove its
// successor.
bool SocialInvite::IsListed() const {
    return _list && _list->GetInvite(PlayerId).get() == this;
}

std::string SocialInvite::ToString() const {
    if (Type == SocialInviteType::FriendInvite)
        return fmt::format("Invite: {0}, {1}", Engine::EnumText(Type), PlayerId);
    return fmt::format("Invite: {0} : {1} : {2}", Engine::EnumText(Type), PlayerId,
                       fmt::join(PlayerIds, ","));
}

std::shared_ptr<SocialInvite> InviteList::GetInvite(const std::string& playerId) const {
    auto found = _invites.find(playerId);
    return found == _invites.end() ? nullptr : found->second;
}

void InviteList::AddInvite(SocialInvite invite) {
    Remove(invite.PlayerId);
    auto added = std::make_shared<SocialInvite>(std::move(invite));
    added->_list = this;
    if (added->TimeLeft) added->_timer = added->EndAfter(added->TimeLeft(), false);
    _invites[added->PlayerId] = added;
    _actualInvites.Add(added->PlayerId);
}

// Taken by value: the caller's string may belong to the invite that is destroyed here, yet
// _actualInvites needs it afterwards.
void InviteList::Remove(std::string playerId) {
    if (auto removed = _invites.extract(playerId)) removed.mapped()->_timer.Drop();
    _actualInvites.Remove(playerId);
}

void InviteList::Dispose() {
    for (auto& [playerId, invite] : std::exchange(_invites, {}))
        invite->_timer.Drop();
}

} // namespace Quarvel
