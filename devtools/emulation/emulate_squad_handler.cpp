/*
 * Keeps the player's squad and answers the requests that change it. Handlers and developer calls
 * alter _squad through Join, EmulateMemberLeave and BeAlone, and return or send a fresh record of
 * it; a change event sent from a handler reaches the client behind the response. An invitation
 * from others is kept in _newSquadMembers until Respond takes it up or declines it.
 */
#include "devtools/emulation/emulate_squad_handler.h"

#include "engine/random/guid.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Protocol;

EmulateSquadHandler::EmulateSquadHandler(EmulateConnectionSystem& connection,
                                         const EmulateAccountHandler& account,
                                         const EmulateSettings& settings)
    : _connection(connection), _settings(settings) {
    _signIns = account.OnSignedIn.Subscribe([this](const std::string& playerId) {
        // The same player signing in again keeps his squad; another id begins a new one.
        if (std::exchange(_playerId, playerId) != playerId) BeAlone();
    });
    connection.Register<InviteToSquadRequest>([this](auto& request) {
        // The player counts as a member, so two others fill the squad.
        if (_squad.Members.size() >= MaxMembers)
            return InviteToSquadResponse{JsonInviteResult::SquadIsFull, Record()};
        // Whoever accepts joins at once and ready. If the settings say no, the answer is still
        // Success, but the record in it shows nobody new.
        if (_settings.ResponseInviteSquadSuccess) Join({request.PlayerId, true});
        return InviteToSquadResponse{JsonInviteResult::Success, Record()};
    });
    connection.Register<KickFromSquadRequest>([this](auto& request) {
        EmulateMemberLeave(request.PlayerId);
        return KickFromSquadResponse{Record()};
    });
    connection.Register<LeaveSquadRequest>([this](auto&) {
        // No event is sent here: the response already carries the new squad.
        BeAlone();
        return LeaveSquadResponse{Record()};
    });
    connection.Register<UpdateReadyStatusRequest>([this](auto& request) {
        Join({_playerId, request.Ready});
        return UpdateReadyStatusResponse{Record()};
    });
    connection.Register<RespondToSquadInviteRequest>(
        [this](auto& request) { return Respond(request.Accept); });
    if (settings.RequestSquadInviteOnStart) _invitation = InviteLater();
}

void EmulateSquadHandler::BeAlone() {
    _squad = {.SquadId = Engine::Random::NewGuid(), .Members = {{_playerId}}};
}

/// Who is a member already takes his new readiness.
void EmulateSquadHandler::Join(const SquadMember& member) {
    // The limit isn't looked at here; the invite handler and Respond check it before they call.
    auto known = std::ranges::find(_squad.Members, member.PlayerId, &SquadMember::PlayerId);
    if (known == _squad.Members.end())
        _squad.Members.push_back(member);
    else
        *known = member;
    SquadChanged();
}

void EmulateSquadHandler::EmulateMemberLeave(const std::string& id) {
    std::erase_if(_squad.Members, [&](const SquadMember& member) { return member.PlayerId == id; });
    SquadChanged();
}

void EmulateSquadHandler::SendInvite(const std::string& squadId, const std::vector<std::string>& ids) {
    // A new invitation replaces one that hasn't been answered.
    _newSquadMembers.clear();
    for (const std::string& id : ids)
        _newSquadMembers.push_back({id});
    _connection.SendEvent(InvitedToSquadEvent{ids.empty() ? "" : ids.front(),
                                              {.SquadId = squadId, .Members = _newSquadMembers}});
}

Engine::Task<> EmulateSquadHandler::InviteLater() {
    co_await Engine::MainLoop().NextFrame();
    co_await Engine::MainLoop().After(_settings.RequestSquadInviteTimeout);
    SendInvite(Engine::Random::NewGuid(), {"test"});
}

RespondToSquadInviteResponse EmulateSquadHandler::Respond(bool accept) {
    // The player needs a seat himself: an inviting squad of two takes him as the third, one of
    // three is full. A full squad leaves the invitation standing.
    if (accept && _newSquadMembers.size() >= MaxMembers) return {JsonRespondResult::SquadIsFull, Record()};
    if (accept) {
        // His readiness is read before _squad is replaced, because it is carried over into the new
        // squad. Join then adds him and sends the one change event.
        auto me = std::ranges::find(_squad.Members, _playerId, &SquadMember::PlayerId);
        SquadMember member{_playerId, me != _squad.Members.end() && me->Ready};
        _squad = {.SquadId = Engine::Random::NewGuid(), .Members = _newSquadMembers};
        Join(member);
    }
    // Declining gets here directly, so his own squad stays as it was.
    _newSquadMembers.clear();
    return {JsonRespondResult::Success, Record()};
}

} // namespace Quarvel
