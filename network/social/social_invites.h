// The invites that the lobby shows as notifications, one for each inviter: to be friends, or into a squad.
#pragma once

#include "engine/core/ref.h"
#include "engine/reactive/collections.h"
#include "engine/tasks/task.h"
#include "network/social/social_event.h"

namespace Quarvel {

enum class SocialInviteType { SquadInvite, FriendInvite };
ENUM_NAMES(SocialInviteType, SquadInvite, FriendInvite);

class InviteList;

/// Whoever shows it may keep it after it has left its list.
class SocialInvite {
public:
    SocialInviteType Type = SocialInviteType::FriendInvite;
    std::string PlayerId;            // the inviter
    Quarvel::PlayerIds PlayerIds;    // the members of his squad
    float ClientDeltaTime = 0;       // seconds for which it is shown at most
    std::function<float()> TimeLeft; // seconds until it ends, shown or not; only a squad's has an end
    bool Active = false;             // it is being shown

    /// It is shown from now on, for as many seconds as this says. Then a squad's is declined, and a friend's
    /// only leaves the list.
    float SetActive();
    /// It waits to be shown again, and only its own end counts until then.
    void SetAside();
    Engine::Signal<bool> Success(bool accept);
    /// Dismisses it without an answer.
    void Remove();
    std::string ToString() const;

private:
    friend InviteList;

    bool IsListed() const;
    Engine::Task<> EndAfter(float seconds, bool declines);

    Engine::Ref<InviteList> _list;
    Engine::Task<> _timer;
};

class InviteList final : public Engine::Referable {
public:
    using Respond = std::function<Engine::Signal<bool>(const std::string& playerId, bool accept)>;

    explicit InviteList(Respond respond) : _respond(std::move(respond)) {}
    ~InviteList() override { Dispose(); }

    /// The inviters, in the order of their arrival.
    const Engine::ReactiveList<std::string>& ActualInvites() const { return _actualInvites; }
    /// Null when there is none.
    std::shared_ptr<SocialInvite> GetInvite(const std::string& playerId) const;

    /// Takes the place of an earlier one of the inviter.
    void AddInvite(SocialInvite invite);
    void Remove(std::string playerId);
    /// Stops all timers.
    void Dispose();

private:
    friend SocialInvite;

    Respond _respond;
    std::map<std::string, std::shared_ptr<SocialInvite>> _invites;
    Engine::ReactiveList<std::string> _actualInvites;
};

} // namespace Quarvel
