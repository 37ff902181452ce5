// The player among others. A command changes only his own account, so friendship works in pairs: when the
// backend replays a Send, it leaves the matching Receive for the other player, whose client executes it.
#include <fmt/format.h>

#include "meta/commands/command_table.h"
#include "meta/mechanics/mechanics.h"

namespace Quarvel::Meta {

namespace {

/// False for a remote command older than the last one. Ids start at 0, so an equal one passes.
bool AcceptRemote(Mechanics& meta, int serverCommandId, const std::string& name, Arguments args) {
    auto& last = meta.State.TechnicalState.ServerCommandId;
    // After command 7, number 6 is refused and 7 or 8 pass. Gaps are allowed.
    if (serverCommandId < last.Get()) return false;
    last.Set(serverCommandId);
    // A refused command isn't confirmed. Without an Api the id is still stored, so the state
    // changes alike on both sides.
    if (meta.Api) meta.Api->ConfirmRemoteCommand(serverCommandId, name, std::move(args));
    return true;
}

} // namespace

void PlayerModule::ChangeName(Mechanics& meta, const std::string& newName) {
    meta.Player.ChangeName(newName);
}

void SocialNetworksModule::ClaimJoinReward(Mechanics& meta, int socialNetworkId) {
    const Design::SocialNetwork& network =
        meta.Static.SocialNetworkStatic.SocialNetworkCollection.at(socialNetworkId);
    // A reference into the state, so Set below marks the claim in the account itself.
    auto& isClaimed =
        meta.State.SocialNetworksState->SocialNetworkCollection.Ensure(socialNetworkId).JoinRewardClaimed;
    if (isClaimed.Get())
        throw std::runtime_error(
            fmt::format("Join reward for social network {0} is already claimed", socialNetworkId));
    // Marked also for a network without a reward, so a second claim throws there too.
    isClaimed.Set(true);
    if (network.JoinReward) meta.Rewards.GenerateAndApplyRewards(*network.JoinReward, AnalyticSource::Social);
}

bool FriendsModule::SendInviteRequest(Mechanics& meta, const std::string& playerId) {
    // If the other player has already invited this one, asking him amounts to accepting, so a
    // response goes out in place of a second invitation.
    if (meta.Friends.IsInviteReceived(playerId)) {
        SendInviteResponse(meta, playerId, true);
        return true;
    }
    if (!meta.Friends.SendInviteRequest(playerId)) return false;
    // The name must be that of a command, since it is looked up by name on the other side. The
    // argument is the sender's id, which the receiver sees as playerId.
    if (meta.Api)
        meta.Api->AddRemoteCommand(playerId, "ReceiveInviteRequest", MakeArguments(meta.PlayerId()));
    return true;
}

void FriendsModule::SendInviteResponse(Mechanics& meta, const std::string& playerId, bool success) {
    // The player's own friends are changed first, with or without an Api; without one, just the
    // messages are left out.
    if (!meta.Friends.SendInviteResponse(playerId, success) || !meta.Api) return;
    meta.Api->AddRemoteCommand(playerId, "ReceiveInviteResponse", MakeArguments(meta.PlayerId(), success));
    if (success) meta.Api->RequestRichStatus(playerId);
}

void FriendsModule::SendRemoveFriend(Mechanics& meta, const std::string& playerId) {
    // The removal stands first in the condition so that it happens even where there is no Api.
    if (meta.Friends.RemoveFriend(playerId) && meta.Api)
        meta.Api->AddRemoteCommand(playerId, "ReceiveRemoveFriend", MakeArguments(meta.PlayerId()));
}

// Two invitations may cross. If this player had already invited the sender, both want the
// friendship, and it is accepted at once.
void FriendsModule::ReceiveInviteRequest(Mechanics& meta, int serverCommandId, const std::string& playerId) {
    if (AcceptRemote(meta, serverCommandId, "ReceiveInviteRequest", MakeArguments(playerId)) &&
        meta.Friends.ReceiveInviteRequest(playerId) && meta.Friends.HasRequestInvite(playerId))
        SendInviteResponse(meta, playerId, true);
}

void FriendsModule::ReceiveInviteResponse(Mechanics& meta, int serverCommandId, const std::string& playerId,
                                          bool success) {
    if (!AcceptRemote(meta, serverCommandId, "ReceiveInviteResponse", MakeArguments(playerId, success)))
        return;
    // Asked for on acceptance only, and whatever the friends mechanic then makes of the response.
    if (success && meta.Api) meta.Api->RequestRichStatus(playerId);
    meta.Friends.ReceiveInviteResponse(playerId, success);
}

// Changes the friends directly and not through SendRemoveFriend, so the removal isn't sent back to
// the player it came from.
void FriendsModule::ReceiveRemoveFriend(Mechanics& meta, int serverCommandId, const std::string& playerId) {
    if (AcceptRemote(meta, serverCommandId, "ReceiveRemoveFriend", MakeArguments(playerId)))
        meta.Friends.RemoveFriend(playerId);
}

} // namespace Quarvel::Meta
