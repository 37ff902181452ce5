// What the lobby is told about friends and squads.
#pragma once

#include "engine/core/fields.h"
#include "engine/reactive/property.h"

namespace Quarvel {

enum class SocialEventType {
    RequestSent,
    RequestAlreadySent,
    SomethingWentWrong,
    PlayerBecameFriend,
    FriendRemoved,
    FriendInvitesDeclined,
    SquadKickedLocal,
    SquadPlayerJoined,
    SquadPlayerJoinedLocal,
    SquadPlayerLeft,
    SquadPlayerLeftLocal,
    SquadPlayerReady,
    SquadPlayerNotReady,
    SquadDisbanded,
    SquadIsFull,
    SquadInviterShouldUpdate,
    SquadInviteeShouldUpdate,
    InviteExpired
};
ENUM_NAMES(SocialEventType, RequestSent, RequestAlreadySent, SomethingWentWrong, PlayerBecameFriend,
           FriendRemoved, FriendInvitesDeclined, SquadKickedLocal, SquadPlayerJoined, SquadPlayerJoinedLocal,
           SquadPlayerLeft, SquadPlayerLeftLocal, SquadPlayerReady, SquadPlayerNotReady, SquadDisbanded,
           SquadIsFull, SquadInviterShouldUpdate, SquadInviteeShouldUpdate, InviteExpired);

/// It has no equality, so that the same thing twice is told twice.
struct SocialEvent {
    SocialEventType Type;
    std::string PlayerId;

    std::string ToString() const { return PlayerId + ": " + Engine::EnumText(Type); }
};

using PlayerIds = std::vector<std::string>;

} // namespace Quarvel
