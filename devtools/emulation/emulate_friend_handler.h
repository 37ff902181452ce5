// The other players of the emulated backend: invented on request, and they answer whatever is sent to them as
// they would an invite to be friends.
#pragma once

#include <set>

#include "devtools/emulation/emulate_account_handler.h"

namespace Quarvel {

class EmulateFriendHandler {
public:
    EmulateFriendHandler(EmulateConnectionSystem& connection, const EmulateAccountHandler& account,
                         const EmulateSettings& settings, const Design::StaticData& staticData);

    /// Once the client can run remote commands: answers what is left of the last run, and invites, if the
    /// settings say so.
    void Init();
    void Dispose();

private:
    void AnswerOutgoing();
    Engine::Task<> SendAfter(float seconds, Protocol::RemoteCommand command);

    EmulateConnectionSystem& _connection;
    const EmulateAccountHandler& _account;
    const EmulateSettings& _settings;
    std::set<int> _sendInvites; // remote commands that have been answered
    Engine::Subscription _batches;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
