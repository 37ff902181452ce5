/*
 * Fills one player's card and hands the keys on it their player. SetData leads through Follow to
 * the profile's subscription, and each profile that arrives goes to SetCardData and then, if there
 * is a binder, to BindActions. SetCardDataWithLogic takes the same two steps once, with a profile
 * it is given. The online status runs apart from this: its subscriptions have a list of their own,
 * so that SetRichStatus can replace them and leave the card's alone.
 */
#include "presentation/lobby/friends/other_player_view.h"

#include "client/services/locale/localization_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "client/view_components/tooltips/tooltip_component.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/lobby/player_card/player_card_view.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(OtherPlayerView);

std::string ShownName(const ILocalizationService& texts, const std::string& name) {
    return name.empty() ? texts.Get("friends_nameless") : name;
}

void OtherPlayerView::Follow(const std::string& playerId, Binder binder) {
    Disposables += Use<SocialService>().Users().GetPlayer(playerId).Profile.Subscribe(
        [this, playerId, binder = std::move(binder)](const std::optional<PlayerProfileData>& profile) {
            // The keys are left as they were; they are bound only once there is a name to give
            // them.
            if (!profile) return _state->SetValue("Loading");
            SetCardData(*profile);
            // The binder is empty when SetData was called without a model: a card without keys.
            if (binder) BindActions(playerId, profile->Name, binder);
        });
}

void OtherPlayerView::SetDataFromWidget(const std::string& playerId) {
    SetData(playerId, Use<SocialWidgetModel>());
}

void OtherPlayerView::SetName(const std::string& name) {
    _playerCard->SetName(ShownName(Use<ILocalizationService>(), name));
}

void OtherPlayerView::SetCardData(const PlayerProfileData& data) {
    _state->SetValue("ShowCard");
    SetName(data.Name);
    _playerCard->SetLevel(data.Level);
    _playerCard->SetIsLocal(false);
    _playerCard->SetAvatar(data.Avatar);
    _playerCard->SetBackground(data.Background);
    _playerCard->SetRating(data.Rating);
    _playerCard->SetOnlineStatus(true); // whether he is, the status says
}

void OtherPlayerView::SetCardDataWithLogic(const PlayerProfileData& data, const std::string& playerId) {
    SetCardData(data);
    // The data is a single snapshot, so the player's own name is followed separately. A later
    // change reaches the card, while the keys below keep data.Name.
    if (Use<SocialService>().Users().IsLocal(playerId))
        Disposables += Use<PlayerModel>().Name.Subscribe([this](const std::string& name) { SetName(name); });
    BindActions(playerId, data.Name, BinderOf(Use<SocialWidgetModel>()));
}

void OtherPlayerView::BindActions(const std::string& playerId, const std::string& name,
                                  const Binder& binder) {
    // OnClick stays empty for static keys; only the tooltip has something to do after an action.
    ActionsTarget target{playerId, ShownName(Use<ILocalizationService>(), name), {}};
    switch (_type) {
    case LogicViewType::None:
        return;
    case LogicViewType::Static:
        return binder(*_logicView, target);
    case LogicViewType::Tooltip:
        target.OnClick = [tooltip = _tooltip] {
            if (tooltip) tooltip->Hide();
        };
        // Both captures are copies, because the target is a local and the tooltip may call back
        // after this method has returned.
        return _tooltip->SetDataWithContainer(
            [binder, target](ItemView& content) { binder(content.Object(), target); });
    }
    // Reached only if _type holds a value outside the enum.
    throw std::out_of_range(Object().Path() + ": no such place for a player's actions");
}

void OtherPlayerView::SetIsReady(const Observable<bool>& isReady) {
    Disposables += isReady.Subscribe([this](bool is) { _statusState->SetValue(is ? "Ready" : "NotReady"); });
}

void OtherPlayerView::SetRichStatus(const std::string& playerId) {
    auto& social = Use<SocialService>();
    const PlayerInfoData& player = social.Users().GetPlayer(playerId);
    auto show = [this](auto nameState) {
        _statusDisposables += Following(nameState, [this](auto state) { _statusState->SetValue(state); });
    };
    // Must come before the new followings, or those of the earlier player would go on writing to
    // the same _statusState.
    _statusDisposables.Dispose();
    // Offline with a timestamp of 0 gives NoStatus; offline with any other timestamp, or online,
    // gives HasStatus. The lambdas hold the player by reference, so his data must outlive these
    // subscriptions.
    show([&player] {
        return player.Online.Get() || player.LastOnlineTimestamp.Get() != 0 ? "HasStatus" : "NoStatus";
    });
    show([&player] { return player.Online.Get() ? "Online" : "Offline"; });
    show([&player] { return player.State.Get(); });
    show([&player] { return player.SquadSize.Get(); });
    show([&social, playerId] { return IsInSquad(social, playerId) ? "SquadMember" : "NotSquadMember"; });
    _statusDisposables += player.LastOnlineTimestamp.Subscribe([this](int timestamp) {
        if (_lastOnlineTime) _lastOnlineTime->SetTimestamp(timestamp, true);
    });
}

// The base class doesn't know the status list, so it is emptied here.
void OtherPlayerView::Dispose() {
    BaseElement::Dispose();
    _statusDisposables.Dispose();
}

} // namespace Quarvel
