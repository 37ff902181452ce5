/*
 * Keeps the squad's member list in step with the squads that come in, and settles clashes over
 * heroes. Init must run first: it puts the local member at the front, where Clear leaves him and
 * TryUpdateLocalHeroId expects him. A remote member's hero follows his state in _users, the local
 * one's a computed value over the facade. In JoinSquad the local player makes way; a newcomer
 * added with isJoin false does so himself.
 */
#include "network/social/squad_users_logic.h"

#include "foundation/logging/module_logs.h"
#include "meta/logic/client_meta_facade.h"
#include "network/social/shown_counter.h"

namespace Quarvel {

namespace {

// A shown counter goes before the value from mechanics. No hero under that id gives nullopt, a
// missing skin counter 0.
std::optional<SquadHeroData> LocalHero(const Meta::ClientMetaFacade& facade) {
    const Meta::MetaQueries& mechanics = facade.Mechanics();
    int lastPlayed = mechanics.GetCounterId(CounterLabelType::LastPlayedHero);
    int heroId = ShownCounter(*facade.State().CountersState, lastPlayed)
                     .value_or(static_cast<int>(mechanics.GetValue(lastPlayed)));
    const auto& hero = facade.State().HeroesState->HeroCollection.GetProperty(heroId).Get();
    if (!hero) return std::nullopt;
    auto worn = [&](CounterLabelType label) {
        return static_cast<int>(ShownCounter(*hero, mechanics.GetCounterId(label)).value_or(0));
    };
    return SquadHeroData{heroId, worn(CounterLabelType::HeroSkin), worn(CounterLabelType::HeroWeaponSkin)};
}

} // namespace

std::string SquadUser::ToString() const {
    return fmt::format("{0}: {1}: {2}", PlayerId, IsMy ? "True" : "False", IsReady.Peek() ? "True" : "False");
}

void SquadUsersLogic::Init(Meta::ClientMetaFacade& facade) {
    _facade = &facade;
    // The lambdas below hold a plain reference to this member. The list stores pointers, so its
    // growth doesn't move him.
    SquadUser& me = *_members.emplace_back(std::make_shared<SquadUser>());
    me.PlayerId = facade.State().TechnicalState.Id;
    me.IsMy = true;
    auto hero = std::make_shared<Engine::Computed<std::optional<SquadHeroData>>>(
        [&facade] { return LocalHero(facade); });
    me.Disposables += hero->Subscribe([&me](const std::optional<SquadHeroData>& data) {
        if (data) me.HeroData.Set(data);
    });
    me.Disposables += hero;
}

void SquadUsersLogic::Dispose() {
    for (auto& member : _members)
        member->Disposables.Dispose();
}

SquadUser* SquadUsersLogic::Find(const std::string& playerId) const {
    auto found =
        std::ranges::find_if(_members, [&](const auto& member) { return member->PlayerId == playerId; });
    return found == _members.end() ? nullptr : found->get();
}

void SquadUsersLogic::Clear() {
    // Ended by hand, since a view may still hold the member. The states in _users stay, because
    // JoinSquad clears after they have been loaded.
    for (; _members.size() > 1; _members.pop_back())
        _members.back()->Disposables.Dispose();
}

void SquadUsersLogic::JoinSquad(const Protocol::Squad& squad) {
    Clear();
    // Contains passes over the local player and an id that comes twice.
    for (const Protocol::SquadMember& member : squad.Members)
        if (!Contains(member.PlayerId)) AddRemoteUser(member, true);
    TryUpdateLocalHeroId();
}

std::vector<SocialEvent> SquadUsersLogic::OnSquadMembersChanged(const Protocol::Squad& squad, bool isJoin) {
    ClientHandlerUtility::Trace("OnSquadMembersChanged", ClientLogType::SocialService);
    std::vector<SocialEvent> events;
    // Leavers go first, so that their heroes are free for newcomers. With B and C present, a squad
    // of C and D gives SquadPlayerLeft for B, then SquadPlayerJoined for D.
    std::erase_if(_members, [&](const auto& user) {
        if (user->IsMy || std::ranges::count(squad.Members, user->PlayerId, &Protocol::SquadMember::PlayerId))
            return false;
        events.push_back({SocialEventType::SquadPlayerLeft, user->PlayerId});
        // Must precede RemoveState, which destroys the state that the subscription listens to.
        user->Disposables.Dispose();
        _users.RemoveState(user->PlayerId);
        return true;
    });
    for (const Protocol::SquadMember& member : squad.Members) {
        SquadUser* user = Find(member.PlayerId);
        if (!user) {
            AddRemoteUser(member, isJoin);
            events.push_back({SocialEventType::SquadPlayerJoined, member.PlayerId});
        } else if (user->IsReady.Peek() != member.Ready) {
            // The local player's own change is stored, but makes no event.
            if (!user->IsMy)
                events.push_back(
                    {member.Ready ? SocialEventType::SquadPlayerReady : SocialEventType::SquadPlayerNotReady,
                     member.PlayerId});
            user->IsReady.Set(member.Ready);
        }
    }
    return events;
}

// Somebody whose state hasn't come is a member without a hero.
void SquadUsersLogic::AddRemoteUser(const Protocol::SquadMember& member, bool isJoin) {
    auto user = std::make_shared<SquadUser>();
    user->PlayerId = member.PlayerId;
    user->IsReady.Set(member.Ready);
    if (ServerFullState* state = _users.TryGetFullState(member.PlayerId)) {
        std::vector<int> busy = ShownHeroes(true);
        const auto& shown = state->SquadHeroData.Peek();
        // With 3 and 5 busy, a newcomer who shows 5 and has 3, 5 and 7 gets 7. This precedes the
        // subscription, so the busy hero isn't passed on.
        if (!isJoin && (!shown || std::ranges::count(busy, shown->HeroId))) state->SetFreeHero(busy);
        // Bound to the object, because the pointer is moved away below.
        user->Disposables +=
            state->SquadHeroData.Subscribe([&user = *user](const auto& data) { user.HeroData.Set(data); });
    } else {
        ClientHandlerUtility::Error("No cached state for player " + member.PlayerId,
                                    ClientLogType::SocialService);
    }
    _members.push_back(std::move(user));
}

std::vector<int> SquadUsersLogic::ShownHeroes(bool withLocal) const {
    std::vector<int> heroIds;
    for (const auto& member : _members)
        if (const auto& hero = member->HeroData.Peek(); hero && (withLocal || !member->IsMy))
            heroIds.push_back(hero->HeroId);
    return heroIds;
}

void SquadUsersLogic::TryUpdateLocalHeroId() {
    std::vector<int> busy = ShownHeroes(false);
    const auto& mine = _members.front()->HeroData.Peek();
    if (!mine || std::ranges::count(busy, mine->HeroId) == 0) return;
    // With 2 and 4 busy and 3 locked, keys 2, 3, 4, 6 give 6. If nothing is free, the clash stays.
    // HeroData isn't set here; it follows through Init's subscription.
    for (int heroId : _facade->State().HeroesState->HeroCollection.OrderedKeys()) {
        if (!_facade->Mechanics().IsHeroUnlocked(heroId) || std::ranges::count(busy, heroId)) continue;
        _facade->Commands().SetLastPlayedHero(heroId);
        return;
    }
}

} // namespace Quarvel
