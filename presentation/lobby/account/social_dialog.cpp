/*
 * Shows the ways to the game's pages, where a widget knows its network by an id and looks up the
 * rest in the model. On initialising it draws the reward for joining, if that is of a kind it can
 * draw, and follows whether it has been claimed. A click claims the reward, reports the event and
 * opens the page. The dialog itself adds no behaviour to its base.
 */
#include "presentation/lobby/account/social_dialog.h"

#include "client/gui/gui_service.h"
#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/states/state_component.h"
#include "foundation/analytics/analytic_event.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

class SocialDialog final : public BaseDialog<SocialDialogModel> {};
REGISTER_CONTENT(SocialDialog);
REGISTER_WINDOW(SocialDialogModel, "Gui/Dialogs/SocialDialog");

/// The way to one of the game's pages, with a gift for the first visit.
class SocialNetworkWidget final : public BaseWidget {
public:
    void OnClick() {
        // The claim is sent only while the flag is down. Later clicks still report the event and
        // open the page.
        if (!Network().Claimed.Peek()) Use<Meta::ClientMetaFacade>().Commands().ClaimJoinReward(NetworkId());
        AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::SocialNetworkClick)
                                  .AddParam(AnalyticDynamicParamEntity::Name, NetworkId()));
        OpenPage(Use<GuiService>(), Network().Static.Url);
    }
    ACTIONS(SocialNetworkWidget, OnClick);

private:
    // Read from the link component at each use, so there is no second copy of the id to keep in
    // step.
    int NetworkId() const { return _socialNetworkLink->EntityId(); }
    const SocialNetworkModel& Network() const { return Use<SocialNetworksModel>().Get(NetworkId()); }

    void OnIniting() override {
        using enum RewardDescriptionType;
        _content->SetValue(NetworkId());
        const auto& reward = Network().Static.JoinReward;
        // The reward is tested before its type, which is read through it.
        bool canBeShown =
            reward && (reward->Type == RewardGeneratorLink || reward->Type == LinkRewardDescription ||
                       reward->Type == CurrencyRewardDescription);
        // Leaves before the subscription, so a widget without a drawable reward stays "Claimed"
        // whatever the flag says, and its reward view is not initialised.
        if (!canBeShown) return _state->SetValue("Claimed");
        _rewardDescriptionView->Init(*reward);
        Disposables += Network().Claimed.Subscribe(
            [this](bool isClaimed) { _state->SetValue(isClaimed ? "Claimed" : "NotClaimed"); });
    }

    Ref<LinkIdComponent> _socialNetworkLink;
    Ref<ContentComponent> _content;
    Ref<RewardDescriptionView> _rewardDescriptionView;
    Ref<StateComponent> _state;
    FIELDS(SocialNetworkWidget, _socialNetworkLink, _content, _rewardDescriptionView, _state);
};
REGISTER_CONTENT(SocialNetworkWidget);

} // namespace Quarvel
