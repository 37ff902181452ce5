// The one squad of the emulated backend, around the local player. It is kept in memory only.
#pragma once

#include "devtools/emulation/emulate_account_handler.h"
#include "network/backend/protocol/social_messages.h"

namespace Quarvel {

class EmulateSquadHandler {
public:
    EmulateSquadHandler(EmulateConnectionSystem& connection, const EmulateAccountHandler& account,
                        const EmulateSettings& settings);
    void Dispose() { _invitation.Drop(); }

    // For developers: what other players would do.
    void AddMember(const std::string& id) { Join({id}); }
    void EmulateMemberLeave(const std::string& id);
    /// The first of them invites.
    void SendInvite(const std::string& squadId, const std::vector<std::string>& ids);

private:
    static constexpr std::size_t MaxMembers = 3;

    void BeAlone();
    void Join(const Protocol::SquadMember& member);
    Protocol::RespondToSquadInviteResponse Respond(bool accept);
    Engine::Task<> InviteLater();
    Protocol::SquadWithMembershipVersion Record() const { return {_squad}; }
    void SquadChanged() { _connection.SendEvent(Protocol::SquadChangedEvent{Record()}); }

    EmulateConnectionSystem& _connection;
    const EmulateSettings& _settings;
    std::string _playerId;
    Protocol::Squad _squad;
    std::vector<Protocol::SquadMember> _newSquadMembers; // of the squad that invites the player
    Engine::Subscription _signIns;
    Engine::Task<> _invitation;
};

} // namespace Quarvel
