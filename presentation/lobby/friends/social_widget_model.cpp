/*
 * Gathers the invitations of squad and friends into one queue and offers its first. Both sources
 * pass through FollowInvites, which takes what is already there, then follows what is added and
 * removed; after each change OfferFirst sets the current invitation anew. An answer therefore
 * doesn't touch the queue directly: the next one moves up when the source reports the removal.
 */
#include "presentation/lobby/friends/social_widget_model.h"

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

bool IsInSquad(SocialService& social, const std::string& playerId) {
    return std::ranges::any_of(social.Squad().CurrentSquad().Get(),
                               [&](const auto& member) { return member->PlayerId == playerId; });
}

SquadUsers ShownMembers(SocialService& social) {
    SquadUsers members = social.Squad().CurrentSquad().Get();
    // Only ever shortens: two members stay two, four become three.
    members.resize(std::min(members.size(), FullSquadSize));
    return members;
}

template<class Logic>
void SocialWidgetModel::FollowInvites(const Logic& logic, SocialInviteType type) {
    auto add = [this, &logic](int, const std::string& inviterId) {
        // An invitation that can't be found any more is passed over.
        if (auto invite = logic.GetInvite(inviterId)) _invites.push_back(invite);
        OfferFirst();
    };
    for (const std::string& inviterId : logic.ActualInvites()) // these have come during the start
        add(0, inviterId);
    _disposables += logic.ActualInvites().OnAdd.Subscribe(add);
    _disposables += logic.ActualInvites().OnRemove.Subscribe([this, type](int, const std::string& inviterId) {
        // The type counts too, since one player may have sent both a friend's request and an
        // invitation to his squad.
        std::erase_if(_invites, [&](const auto& invite) {
            return invite->Type == type && invite->PlayerId == inviterId;
        });
        OfferFirst();
    });
}

SocialWidgetModel::SocialWidgetModel(SocialService& service, const SharedModelsHelper& helper)
    : SquadState([&service] { return SquadSizeOf(service.Squad().CurrentSquad().Get().size()); }),
      _service(service), _areFriendsAvailable(helper.Reactive.GetReactiveCondition(
                             helper.Static.PlayerStatic.Settings->AreFriendsAvailable)) {
    FollowInvites(service.Squad(), SocialInviteType::SquadInvite);
    FollowInvites(service.Friends(), SocialInviteType::FriendInvite);
}

} // namespace Quarvel
