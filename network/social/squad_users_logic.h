// The members of the player's squad, each with his readiness and his hero. No two show the same hero: who
// joins makes way.
#pragma once

#include "network/social/users_logic.h"

namespace Quarvel {

struct SquadUser {
    std::string PlayerId;
    bool IsMy = false;
    Engine::Property<bool> IsReady;
    Engine::Property<std::optional<SquadHeroData>> HeroData; // none until he has a hero
    Engine::DisposableList Disposables;                      // what his hero follows

    std::string ToString() const;
};

using SquadUsers = std::vector<std::shared_ptr<const SquadUser>>;

/// Its callers load the members with their heroes first.
class SquadUsersLogic {
public:
    explicit SquadUsersLogic(UsersLogic& users) : _users(users) {}
    /// Makes the local member.
    void Init(Meta::ClientMetaFacade& facade);
    void Dispose();

    /// From Init on. The local player first, then in the order in which they came.
    SquadUsers SquadMembers() const { return {_members.begin(), _members.end()}; }
    bool Contains(const std::string& playerId) const { return Find(playerId) != nullptr; }

    /// The player has come into this squad.
    void JoinSquad(const Protocol::Squad& squad);
    /// Gives what has happened to the others.
    std::vector<SocialEvent> OnSquadMembersChanged(const Protocol::Squad& squad, bool isJoin);
    /// Back to the local member alone.
    void Clear();

private:
    SquadUser* Find(const std::string& playerId) const;
    void AddRemoteUser(const Protocol::SquadMember& member, bool isJoin);
    std::vector<int> ShownHeroes(bool withLocal) const;
    void TryUpdateLocalHeroId();

    UsersLogic& _users;
    Meta::ClientMetaFacade* _facade = nullptr;
    std::vector<std::shared_ptr<SquadUser>> _members;
};

} // namespace Quarvel
