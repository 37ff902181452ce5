/*
 * Carries out what the two panels ask of the social service, with a question to the player first
 * where a step is hard to take back. The questions are free coroutines that get the services and
 * copies of their arguments but no model, and they run in the services' Tasks; so a panel may go
 * while its question is still open. Invitations to the squad are also noted in the model, which is
 * how IsNeedShowInvite turns false before any answer comes.
 */
#include "presentation/lobby/friends/panel_models.h"

#include "client/gui/gui_service.h"
#include "client/services/locale/localization_service.h"
#include "engine/text/format.h"
#include "engine/text/literal.h"
#include "presentation/lobby/dialogs/confirm_action_dialog.h"
#include "presentation/lobby/friends/social_widget_model.h"

namespace Quarvel {

using namespace Engine;

namespace {

// The strings are taken by value, since the caller's references may be gone when the answer comes.
Task<> RemoveFriendIfConfirmed(DependencyManager& services, std::string playerId, std::string playerName) {
    // Literal keeps a name that contains markup from being read as such in the question.
    std::string question =
        Text::Format(services.Resolve<ILocalizationService>().Get("friends_remove_question"),
                     std::vector<Text::Argument>{Text::Literal(playerName)});
    Task<bool> asking = AskToConfirm(services.Resolve<GuiService>(), question);
    bool isConfirmed = co_await asking;
    if (isConfirmed) services.Resolve<SocialService>().Friends().Remove(playerId);
}

// The operation is a member of SquadLogic, called only after a yes. A no gives false without
// touching the squad; otherwise the result is the squad's own answer.
Task<bool> TellSquadIfConfirmed(DependencyManager& services, std::string questionKey,
                                Signal<bool> (SquadLogic::*operation)()) {
    Task<bool> asking = AskToConfirm(services.Resolve<GuiService>(),
                                     services.Resolve<ILocalizationService>().Get(questionKey));
    bool isConfirmed = co_await asking;
    if (!isConfirmed) co_return false;
    Signal<bool> answer = (services.Resolve<SocialService>().Squad().*operation)();
    co_return co_await answer;
}

} // namespace

// ---- friends

FriendsPanelModel::FriendsPanelModel(DependencyManager& services)
    : Friends([this] {
          // A copy, since it is reordered here. The partition is stable: of a, b, c, d with only c
          // in the squad it makes c, a, b, d.
          PlayerIds friends = _social.Friends().OrderedCollection().Get();
          std::ranges::stable_partition(friends,
                                        [this](const std::string& id) { return IsInSquad(_social, id); });
          return friends;
      }),
      _services(services), _social(services.Resolve<SocialService>()) {}

Signal<bool> FriendsPanelModel::InviteToSquad(std::string playerId) {
    // Noted before sending, so the key changes at once and a second click finds no offer.
    _sentSquadInvites.Add(playerId);
    return _social.Squad().SendInvite(playerId);
}

bool FriendsPanelModel::IsNeedShowInvite(const std::string& playerId) const {
    // All four must hold. A squad of 2 still has room, one of 3 doesn't.
    return _social.Users().GetPlayer(playerId).Online.Get() && !IsInSquad(_social, playerId) &&
           _social.Squad().CurrentSquad().Get().size() < FullSquadSize &&
           !_sentSquadInvites.Contains(playerId);
}

void FriendsPanelModel::RemoveFriend(const std::string& playerId, const std::string& playerName) {
    _services.Tasks.Start(RemoveFriendIfConfirmed(_services, playerId, playerName));
}

Task<PlayerIds> FriendsPanelModel::SearchPlayers(std::string text) const {
    SocialService& social = _social; // this may be gone after the wait
    Signal<PlayerIds> search = social.Users().FindPlayers(std::move(text));
    PlayerIds found = co_await search;
    // Tuples compare from the left, and the greater comes first. A friend who is offline (true,
    // false, 100) stands before a stranger who is online (false, true, 200). Equal ones keep the
    // order in which the search gave them.
    std::ranges::stable_sort(found, std::greater(), [&social](const std::string& id) {
        const PlayerInfoData& player = social.Users().GetPlayer(id);
        return std::tuple(std::ranges::count(social.Friends().Collection().Peek(), id) > 0,
                          player.Online.Peek(), player.LastOnlineTimestamp.Peek());
    });
    co_return found;
}

// ---- the squad

SquadPanelModel::SquadPanelModel(DependencyManager& services)
    : _services(services), _social(services.Resolve<SocialService>()) {}

Signal<bool> SquadPanelModel::Leave() {
    // The task belongs to the services, and the caller gets its result as a signal.
    return StartIn(_services.Tasks,
                   TellSquadIfConfirmed(_services, "squad_leave_question", &SquadLogic::Leave));
}

Signal<bool> SquadPanelModel::CancelAllInvites() {
    return StartIn(_services.Tasks,
                   TellSquadIfConfirmed(_services, "squad_cancel_question", &SquadLogic::CancelAllInvites));
}

} // namespace Quarvel
