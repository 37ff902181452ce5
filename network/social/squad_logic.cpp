/*
 * Mirrors the squad that the backend reports and turns its changes into events and an observable
 * member list. Answers and change events pass through UpdateSquadIfNotOutdated, which drops older
 * records and starts UpdateSquad; that one loads unknown members, updates _members and publishes.
 * Loading suspends, so _updates marks which update is the latest and _isJoining carries a join
 * over to it. Clear is the common way back to being alone. Operations need the facade from Init,
 * while backend events may come earlier.
 */
#include "network/social/squad_logic.h"

#include "foundation/analytics/analytic_event.h"
#include "foundation/logging/module_logs.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using Engine::Task;
using namespace Protocol;

namespace {

constexpr int DefaultInviteTime = 600; // seconds, for an invite that names no end

void TraceSquad(std::string_view line) {
    ClientHandlerUtility::Trace(line, ClientLogType::SocialService);
}

void TellAnalysts(const char* what, const std::string& playerId) {
    AnalyticEvent event(AnalyticEventType::SquadInvite);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::Type, what)
                              .AddParam(AnalyticDynamicParamObject::PlayerId, playerId));
}

PlayerIds IdsOf(const Squad& squad) {
    PlayerIds ids;
    for (const SquadMember& member : squad.Members)
        ids.push_back(member.PlayerId);
    return ids;
}

std::optional<std::string> IdOf(const std::optional<Squad>& squad) {
    return squad ? std::optional(squad->SquadId) : std::nullopt;
}

} // namespace

SquadLogic::SquadLogic(TcpNetworkProvider& network, UsersLogic& users, const ServicesSettings& settings)
    : _network(network), _users(users), _settings(settings),
      _invites([this](const std::string& playerId, bool accept) { return RespondInvite(playerId, accept); }),
      _members(users) {
    // This event needs no queue: before Init the record is only stored in _serverSquad, and
    // UpdateSquad returns early. Init then catches up from there.
    _disposables += network.AddEventHandler<SquadChangedEvent>(
        [this](auto& event) { OnSquadChangedEvent(event.SquadWithMembershipVersion); });
    _disposables += network.AddEventHandler<InvitedToSquadEvent>([this](auto& event) {
        _facade ? _tasks.Start(OnInvitedToSquadEvent(event)) : _invitedToSquadMessages.push_back(event);
    });
    _disposables += network.AddEventHandler<KickedFromSquadEvent>([this](auto& event) {
        _facade ? OnKickedFromSquadEvent(event) : _kickedFromSquadMessages.push_back(event);
    });
    _disposables += network.AddEventHandler<SquadInviteCanceledEvent>(
        [this](auto& event) { OnSquadInviteCanceledEvent(event.InviterId); });
}

void SquadLogic::Init(Meta::ClientMetaFacade& facade) {
    _facade = &facade;
    _members.Init(facade);
    // Publishes a first member list at once, before any squad has been loaded.
    UpdateCurrentSquad();
    if (_serverSquad)
        _tasks.Start(UpdateSquad(0, false));
    else
        TraceSquad("Init. Server squad = null");
    // The queues are emptied by the exchange, so each event is handled once. Kicks come first and
    // are still checked against the membership version, so one that is older than the stored
    // record has no effect.
    for (const auto& event : std::exchange(_kickedFromSquadMessages, {}))
        OnKickedFromSquadEvent(event);
    for (const auto& event : std::exchange(_invitedToSquadMessages, {}))
        _tasks.Start(OnInvitedToSquadEvent(event));
}

void SquadLogic::Dispose() {
    // The handlers go first, so that no event starts a task after _tasks has been cleared.
    _disposables.Dispose();
    _tasks.Clear();
    _invites.Dispose();
    _members.Dispose();
}

const std::string& SquadLogic::LocalId() const {
    return _facade->State().TechnicalState.Id;
}

void SquadLogic::Publish(SocialEvent event) {
    TraceSquad("New squad event = " + event.ToString());
    _currentEvent.SetAndNotify(std::move(event));
}

void SquadLogic::OnError(const IError& error) {
    ClientHandlerUtility::Error(error, ClientLogType::SocialService);
    Publish({SocialEventType::SomethingWentWrong, LocalId()});
}

// True means that the backend took the request, even if the squad in its answer turned out to be
// outdated. A failure is published here, so callers need not report it.
template<class TRequest>
Task<bool> SquadLogic::Ask(TRequest request) {
    auto result = co_await _network.SendAsync(request);
    if (result.Error)
        OnError(*result.Error);
    else
        UpdateSquadIfNotOutdated(result.Response->SquadWithMembershipVersion, false);
    co_return !result.Error;
}

Engine::Signal<bool> SquadLogic::KickPlayer(std::string playerId) {
    return StartIn(_tasks, Ask(KickFromSquadRequest{SquadId(), std::move(playerId)}));
}

// Handed out as a bare task, not started in _tasks as KickPlayer is, so Dispose does not reach it
// through _tasks.Clear().
Task<bool> SquadLogic::SetReady(bool ready) {
    return Ask(UpdateReadyStatusRequest{SquadId(), ready});
}

Task<bool> SquadLogic::CancelInvites() {
    Task<bool> asking = Ask(CancelSquadInvitesRequest());
    bool hasCanceled = co_await asking;
    if (hasCanceled) co_return true;
    Publish({SocialEventType::SomethingWentWrong, LocalId()});
    co_return false;
}

Task<bool> SquadLogic::Invite(std::string playerId) {
    InviteToSquadRequest request{playerId};
    auto result = co_await _network.SendAsync(request);
    if (result.Error) {
        OnError(*result.Error);
        co_return false;
    }
    // The squad is taken over before the outcome is looked at, since a refusal carries a record
    // too.
    UpdateSquadIfNotOutdated(result.Response->SquadWithMembershipVersion, false);
    static constexpr std::pair<JsonInviteResult, SocialEventType> Told[]{
        {JsonInviteResult::Success, SocialEventType::RequestSent},
        {JsonInviteResult::SquadIsFull, SocialEventType::SquadIsFull},
        {JsonInviteResult::AlreadySent, SocialEventType::RequestAlreadySent},
        {JsonInviteResult::InviterShouldUpdate, SocialEventType::SquadInviterShouldUpdate},
        {JsonInviteResult::InviteeShouldUpdate, SocialEventType::SquadInviteeShouldUpdate}};
    JsonInviteResult outcome = result.Response->InviteResult;
    // An outcome without a row in the table is only traced, and the player is told nothing.
    if (auto* told = std::ranges::find(Told, outcome, [](auto& row) { return row.first; });
        told != std::end(Told))
        Publish({told->second, playerId});
    else
        TraceSquad(Engine::EnumText(outcome) + " is not implemented.");
    if (outcome == JsonInviteResult::Success) TellAnalysts("Sent", playerId);
    co_return outcome == JsonInviteResult::Success;
}

Task<bool> SquadLogic::Respond(std::string playerId, bool accept) {
    // A refusal takes effect at once: the invite goes before the request is sent, and the answer
    // is ignored, even an error. An accepted invite stays until the backend has answered, so after
    // a network error it can be tried again while it lasts.
    if (!accept) _invites.Remove(playerId);
    RespondToSquadInviteRequest request{playerId, accept};
    auto result = co_await _network.SendAsync(request);
    if (!accept) co_return true;
    if (result.Error) {
        OnError(*result.Error);
        co_return false;
    }
    _invites.Remove(playerId);
    const SquadWithMembershipVersion& record = result.Response->SquadWithMembershipVersion;
    JsonRespondResult outcome = result.Response->RespondResult;
    if (outcome == JsonRespondResult::Success) {
        // The ids are compared before the record replaces _serverSquad. If the change event has
        // already brought the new squad, they are equal and the join is not announced a second
        // time.
        UpdateSquadIfNotOutdated(record, IdOf(record.Squad) != SquadId());
        TellAnalysts("Accepted", playerId);
        co_return true;
    }
    if (outcome == JsonRespondResult::SquadIsFull)
        Publish({SocialEventType::SquadIsFull, LocalId()});
    else if (outcome == JsonRespondResult::InviteExpired)
        Publish({SocialEventType::InviteExpired, LocalId()});
    else
        TraceSquad(Engine::EnumText(outcome) + " is not implemented.");
    UpdateSquadIfNotOutdated(record, false);
    // True says that the backend answered, not that he is in the squad: a full squad or an expired
    // invite ends here too.
    co_return true;
}

Task<bool> SquadLogic::LeaveSquad() {
    LeaveSquadRequest request{SquadId()};
    auto result = co_await _network.SendAsync(request);
    // The local squad goes even if the request failed. The request was built earlier because
    // SquadId() is empty from here on.
    Clear();
    if (result.Error) {
        OnError(*result.Error);
        co_return false;
    }
    const SquadWithMembershipVersion& record = result.Response->SquadWithMembershipVersion;
    if (UpdateSquadIfNotOutdated(record, false)) {
        // A record with other members still in it means that he is in a squad after all, so no
        // departure is told.
        if (!record.Squad || record.Squad->Members.size() <= 1)
            Publish({SocialEventType::SquadPlayerLeftLocal, LocalId()});
        _users.ClearStates();
    }
    co_return true;
}

// One new face is somebody who joins the player; more of them, in another squad, are those whom he has
// joined.
void SquadLogic::OnSquadChangedEvent(const SquadWithMembershipVersion& record) {
    // Alone as A, a record with A and B leaves one newcomer, so B has joined him. With A, B and C
    // there are two, so he has joined them. Before Init nobody is known and both cases count as a
    // join, but UpdateSquad returns before it uses that.
    PlayerIds known = _serverSquad ? IdsOf(*_serverSquad) : _facade ? PlayerIds{LocalId()} : PlayerIds();
    PlayerIds newcomers = record.Squad ? IdsOf(*record.Squad) : PlayerIds();
    std::erase_if(newcomers, [&](const std::string& id) { return std::ranges::count(known, id); });
    UpdateSquadIfNotOutdated(record, IdOf(record.Squad) != SquadId() && newcomers.size() > 1);
}

Task<> SquadLogic::OnInvitedToSquadEvent(InvitedToSquadEvent event) {
    if (GetInvite(event.InviterId)) co_return;
    Engine::Signal<> loading = _users.LoadPlayers(IdsOf(event.Squad), true);
    co_await loading;
    // Checked again because another event of the same inviter may have been handled during the
    // load. The invite already listed wins, and this one is dropped.
    if (GetInvite(event.InviterId)) co_return;

    const Meta::ITimeProvider& time = _facade->Time();
    // Ttl is a point in time on the clock of TimeNow(), not a duration. Without it, at 1000 the
    // end is 1600, and 45 seconds later TimeLeft gives 555. The default is counted from here,
    // after the load.
    std::int64_t finishTime = event.Ttl ? event.Ttl : time.TimeNow() + DefaultInviteTime;
    SocialInvite invite;
    invite.Type = SocialInviteType::SquadInvite;
    invite.PlayerId = event.InviterId;
    invite.PlayerIds = IdsOf(event.Squad);
    invite.ClientDeltaTime = _settings.InviteDeltaTime;
    // Keeps a reference to the facade's time, so the facade has to outlive the invite's timers.
    invite.TimeLeft = [&time, finishTime] { return static_cast<float>(finishTime - time.TimeNow()); };
    TraceSquad("New squad invite = " + invite.ToString());
    _invites.AddInvite(std::move(invite));
}

void SquadLogic::OnKickedFromSquadEvent(const KickedFromSquadEvent& event) {
    // An equal version still counts as a kick; only a lower one is left over from an earlier
    // membership.
    if (event.MembershipVersion < _membershipVersion) return;
    _serverSquad.reset();
    _membershipVersion = event.MembershipVersion;
    // Published before Clear, so listeners still see the old members in CurrentSquad.
    Publish({SocialEventType::SquadKickedLocal, event.KickerPlayerId});
    _users.ClearStates();
    Clear();
}

// While one is on the screen, the list stays as it is.
void SquadLogic::OnSquadInviteCanceledEvent(const std::string& inviterId) {
    // Only the oldest invite is looked at. A cancellation that comes while it is Active is not
    // kept for later, so the invite then stays until it is answered or its timer ends it.
    if (ActualInvites().empty()) return;
    auto first = GetInvite(ActualInvites()[0]);
    if (!first || !first->Active) _invites.Remove(inviterId);
}

// Holding membership 5 and squad version 12, it refuses 4 with 20 and 5 with 11, but takes 5 with
// 12 and 6 with 1. A record without a squad counts as version 0, so it needs a higher membership
// version to displace a squad whose version is above 0.
bool SquadLogic::UpdateSquadIfNotOutdated(const SquadWithMembershipVersion& record, bool isJoin) {
    int version = record.Squad ? record.Squad->Version : 0,
        current = _serverSquad ? _serverSquad->Version : 0;
    if (record.MembershipVersion < _membershipVersion) {
        TraceSquad(fmt::format("UpdateSquadIfNotOutdated. Outdated membership version {0} but current is {1}",
                               record.MembershipVersion, _membershipVersion));
        return false;
    }
    if (record.MembershipVersion == _membershipVersion && version < current) {
        TraceSquad(fmt::format("UpdateSquadIfNotOutdated. Outdated squad version {0} but current is {1}",
                               version, current));
        return false;
    }
    TraceSquad(fmt::format("UpdateSquadIfNotOutdated. Not outdated. HasSquad = {0}",
                           record.Squad ? "True" : "False"));
    // Read before the record is replaced; UpdateSquad needs it to tell whether he leaves others
    // behind.
    std::size_t oldSize = _serverSquad ? _serverSquad->Members.size() : 0;
    _membershipVersion = record.MembershipVersion;
    _serverSquad = record.Squad;
    _tasks.Start(UpdateSquad(oldSize, isJoin));
    return true;
}

Task<> SquadLogic::UpdateSquad(std::size_t oldSize, bool isJoin) {
    if (!_facade) co_return TraceSquad("UpdateSquad: _myUser is null, return");
    if (!_serverSquad) {
        TraceSquad("UpdateSquad: Squad is null, return");
        co_return Clear();
    }
    TraceSquad("UpdateSquad");
    // A copy, since _serverSquad may be replaced or reset during the wait below.
    Squad squad = *_serverSquad;
    int update = ++_updates;
    // Only ever set here, not cleared: if update 1 is a join and update 2 overtakes it, update 1
    // gives up after its load and update 2 still finds the flag and does the join.
    _isJoining |= isJoin;
    PlayerIds unknown;
    for (const SquadMember& member : squad.Members) {
        // Whoever is in the squad with him has no use for an open invite any more.
        _invites.Remove(member.PlayerId);
        // On a join all members are loaded, also those already held; otherwise only the new ones.
        if (_isJoining || !_members.Contains(member.PlayerId)) unknown.push_back(member.PlayerId);
    }
    // With a former size of 2 or more there were others to leave, so the departure is told before
    // the new squad appears.
    if (isJoin && oldSize >= 2) Publish({SocialEventType::SquadPlayerLeftLocal, LocalId()});
    Engine::Signal<> loading = _users.LoadPlayers(unknown, true);
    co_await loading;
    // Clear raises the counter too, so leaving or being kicked during the load also ends this
    // update.
    if (update != _updates) co_return;

    bool hasJoined = std::exchange(_isJoining, false);
    if (hasJoined) {
        TraceSquad("JoinSquad");
        _members.JoinSquad(squad);
    }
    for (const SocialEvent& event : _members.OnSquadMembersChanged(squad, hasJoined))
        Publish(event);
    _sentInvitesCount.Set(squad.Invites == SquadInvites::TwoOrMore ? 2
                          : squad.Invites == SquadInvites::One     ? 1
                                                                   : 0);
    // Alone but with an invite out, the squad is kept, since its id is still needed for the one
    // who may come. Alone without any, it is treated as no squad.
    if (squad.Members.size() > 1 || _sentInvitesCount.Peek() > 0)
        UpdateCurrentSquad();
    else
        Clear();
}

void SquadLogic::UpdateCurrentSquad() {
    const SquadUsers& before = _currentSquad.Peek();
    SquadUsers members = _members.SquadMembers();
    // Sorts by the former place. With A, B, C before and A, C, D, B now, the places are 0, 2, 3,
    // 1, which gives A, B, C, D. Newcomers all get the place behind the last, and the stable sort
    // keeps them in the order of _members.
    std::ranges::stable_sort(members, {}, [&](const auto& member) {
        return std::ranges::find(before, member->PlayerId, &SquadUser::PlayerId) - before.begin();
    });
    _currentSquad.SetAndNotify(std::move(members));
}

// _membershipVersion is left alone on purpose of the version check: records of an earlier
// membership must still be refused afterwards. UpdateCurrentSquad comes last, as it publishes what
// _members holds by then.
void SquadLogic::Clear() {
    _updates++;
    _isJoining = false;
    _serverSquad.reset();
    _members.Clear();
    _sentInvitesCount.Set(0);
    UpdateCurrentSquad();
}

} // namespace Quarvel
