/*
 * Shows the player's friends, the requests he has received, a search for other players, and his
 * squad. The screen's model makes one model for each panel in Show, and the view hands them on in
 * OnIniting, so Show has to run first. From then on the panels follow the social service and their
 * models, and fill their lists anew at each change. The state of the friends' model decides which
 * of two lists shows the friends, and whether Back leaves the screen or only returns to the plain
 * list.
 */
#include "presentation/lobby/friends/friends_screen.h"

#include "client/gui/window_view.h"
#include "client/view_components/input/field_component.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/texts/locale_component.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/friends/other_player_view.h"
#include "presentation/lobby/friends/panel_models.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/models/following.h"

namespace Quarvel {

using namespace Engine;

// Empty while the state holds no public id. The screen then shows "NoId" and fills the search with
// everybody.
std::string FriendsScreenModel::PlayerId() const {
    return Use<Meta::ClientMetaFacade>().State().TechnicalState.PublicId;
}

// Both are made anew at each showing, so a friends' list left in another state doesn't come back
// in it.
void FriendsScreenModel::Show() {
    FriendsModel = std::make_shared<FriendsPanelModel>(Services());
    SquadModel = std::make_shared<SquadPanelModel>(Services());
}

void FriendsScreenModel::Dispose() {
    BaseWindowModel::Dispose();
    // This gives up only the screen's own share: each panel holds a pointer of its own.
    FriendsModel.reset();
    SquadModel.reset();
}

// ---- friends, their requests and the search

class FriendsPanel final : public BaseElement {
public:
    void Init(std::shared_ptr<FriendsPanelModel> model) {
        // Must be set before the subscriptions, whose callbacks read it.
        _model = std::move(model);
        // State and Friends are both read with Get inside the followed function, so a change in
        // either one shows the list again.
        Disposables += Following([this] { return std::pair(_model->State.Get(), _model->Friends.Get()); },
                                 [this](const auto& shown) { ShowFriends(shown.first, shown.second); });
        Disposables += Invites().Subscribe([this](const PlayerIds& ids) { ShowInvites(ids); });
        Disposables += _playerDataField->OnValueChange.Subscribe(
            [this](const std::string& text) { OnInputFieldChanged(text); });
        Disposables += _tabContainer->OnChangeTab.Subscribe([this](int tab) {
            if (tab == AddFriendTabIndex) _playerDataField->Focus();
        });
        Reset();
    }

    /// Return in the field comes here too, whatever the key's state.
    void SearchPlayers() {
        // An empty field starts nothing here. An empty search text is what ShowEverybody uses to
        // ask for all.
        if (!_playerDataField->Text().empty()) Tasks.Start(Search(_playerDataField->Text()));
    }
    void AcceptAllInvites() { _model->RespondAllFriendInvites(true); }
    void DeclineAllInvites() { _model->RespondAllFriendInvites(false); }
    void AddFriendButtonClick() { _tabContainer->SetIndex(AddFriendTabIndex); }
    /// Where there is something to do.
    void ChooseTab() {
        const bool hasFriends = !_model->Friends.Peek().empty();
        // Requests come first, then friends, then the search. With 2 requests and 5 friends the
        // requests' tab opens; with neither, tab 2 does.
        _tabContainer->SetForceIndex(!Invites().Peek().empty() ? _invitesTabIndex
                                     : hasFriends              ? _friendsTabIndex
                                                               : AddFriendTabIndex);
    }
    /// Without a server those who can be found are few.
    void ShowEverybody() { Tasks.Start(Search("")); }
    ACTIONS(FriendsPanel, SearchPlayers, AcceptAllInvites, DeclineAllInvites, AddFriendButtonClick,
            ChooseTab);

private:
    // Has to agree with the order of tabs in the layout. The other two indices are fields, which
    // the layout can set.
    static constexpr int AddFriendTabIndex = 2;

    const Observable<PlayerIds>& Invites() const { return Use<SocialService>().Friends().Invites(); }

    void Reset() {
        _state->SetValue("SearchNull");
        _state->SetValue("NotSearching"); // the screen may have closed over a search
        _playerDataField->SetText("");
        // Called outright, so the state fits the empty field whether or not SetText reports a
        // change.
        OnInputFieldChanged("");
        Fill(*_searchContainer, {});
        _model->ClearSentInvites();
    }

    void OnInputFieldChanged(const std::string& text) {
        _state->SetValue(text.empty() ? "InputFieldEmpty" : "InputFieldNotEmpty");
    }

    void Fill(ContainerComponent& list, const PlayerIds& ids) {
        list.SetData(ids, [this](const std::string& id, ItemView& view) {
            auto& player = view.GetItemComponent<OtherPlayerView>();
            player.SetData(id, *_model);
            player.SetRichStatus(id);
        });
    }

    void ShowFriends(FriendsPanelState state, const PlayerIds& ids) {
        _state->SetValue(ids.empty() ? "FriendsEmpty" : "FriendsNotEmpty");
        _state->SetValue(state);
        // Only the list of the current state is filled. The other keeps its old rows until the
        // state changes, which brings the call here again.
        Fill(state == FriendsPanelState::Default ? *_defaultFriendsContainer
                                                 : *_addSquadMemberFriendsContainer,
             ids);
    }

    void ShowInvites(const PlayerIds& ids) {
        // The buttons that answer all requests at once appear from two on: 0 gives "InvitesEmpty",
        // 1 hides them, 3 shows them.
        _state->SetValue(ids.empty()       ? "InvitesEmpty"
                         : ids.size() == 1 ? "InvitesHideButtons"
                                           : "InvitesShowButtons");
        _invitesContainer->SetData(ids, [](const std::string& id, ItemView& view) {
            view.GetItemComponent<OtherPlayerView>().SetDataFromWidget(id);
        });
    }

    // The text is taken by value, because the coroutine goes on after its caller has returned.
    // Earlier results stay in the list until the answer is there, and an empty answer clears them.
    Task<> Search(std::string text) {
        _state->SetValue("Searching");
        Task<PlayerIds> search = _model->SearchPlayers(std::move(text));
        PlayerIds found = co_await search;
        _state->SetValue("NotSearching");
        Fill(*_searchContainer, found);
        _state->SetValue(found.empty() ? "SearchEmpty" : "SearchNotEmpty");
    }

    Ref<TabContainerComponent> _tabContainer;
    Ref<ContainerComponent> _defaultFriendsContainer, _addSquadMemberFriendsContainer, _invitesContainer,
        _searchContainer;
    Ref<InputFieldComponent> _playerDataField;
    Ref<StateComponent> _state;
    int _friendsTabIndex = 0, _invitesTabIndex = 1;
    std::shared_ptr<FriendsPanelModel> _model; ///< the rows point at it, so it outlasts the screen's own
    FIELDS(FriendsPanel, _tabContainer, _defaultFriendsContainer, _addSquadMemberFriendsContainer,
           _invitesContainer, _searchContainer, _playerDataField, _state, _friendsTabIndex, _invitesTabIndex);
};
REGISTER_CONTENT(FriendsPanel);

// ---- the squad

class SquadPanel final : public BaseElement {
public:
    void Init(std::shared_ptr<SquadPanelModel> model) {
        _model = std::move(model);
        auto& social = Use<SocialService>();
        // The squad's size and the waiting places below set the same state component, each with
        // names of its own, so neither replaces the other.
        Disposables += Use<SocialWidgetModel>().SquadState.Subscribe(
            [this](SquadSizeState size) { _squadSlotsState->SetValue(size); });
        Disposables += Following([&social] { return ShownMembers(social); },
                                 [this](const SquadUsers& members) { ShowMembers(members); });
        Disposables += Following([&social] { return WaitingSlots(social.Squad()); },
                                 [this](const char* state) { _squadSlotsState->SetValue(state); });
    }

    void LeaveSquad() { _model->Leave(); }
    void CancelAllInvites() { _model->CancelAllInvites(); }
    void GoToFriends() {
        // The outer tab is turned to the friends' panel first, then the tab inside it to the list
        // of friends.
        _mainTabContainer->SetForceIndex(_friendsMainTabIndex);
        _friendsTabContainer->SetForceIndex(_friendsTabIndex);
    }
    ACTIONS(SquadPanel, LeaveSquad, CancelAllInvites, GoToFriends);

private:
    /// Which of the two places beside the player wait for an answer.
    static const char* WaitingSlots(const SquadLogic& squad) {
        // With one invitation out, the place depends on the squad: in a squad the right one waits,
        // since a member has the left; alone, the left one does. Two or more give "WaitingAll".
        int pending = squad.SentInvitesCount().Get();
        if (pending == 1) return squad.IsSquad() ? "WaitingRight" : "WaitingLeft";
        return pending == 0 ? "NoWaiting" : "WaitingAll";
    }

    void ShowMembers(const SquadUsers& members) {
        _squadContainer->SetData(members,
                                 [this](const std::shared_ptr<const SquadUser>& member, ItemView& view) {
                                     auto& player = view.GetItemComponent<OtherPlayerView>();
                                     player.SetData(member->PlayerId, *_model);
                                     player.SetIsReady(member->IsReady);
                                     player.SetRichStatus(member->PlayerId);
                                 });
    }

    Ref<ContainerComponent> _squadContainer;
    Ref<StateComponent> _squadSlotsState;
    Ref<TabContainerComponent> _mainTabContainer, _friendsTabContainer;
    int _friendsMainTabIndex = 1, _friendsTabIndex = 0;
    // The members' rows are given a reference to it, so the panel keeps a share of its own.
    std::shared_ptr<SquadPanelModel> _model;
    FIELDS(SquadPanel, _squadContainer, _squadSlotsState, _mainTabContainer, _friendsMainTabIndex,
           _friendsTabContainer, _friendsTabIndex);
};
REGISTER_CONTENT(SquadPanel);

// ---- the screen

class FriendsScreen final : public BaseWindow<FriendsScreenModel> {
public:
    void CopyIdToClipboard() { Use<WidgetViewModel>().CopyToClipboard(Model().PlayerId()); }
    // Setting the state is enough: the friends' panel follows it and fills the list that belongs
    // to it.
    void SetFriendsPanelState(FriendsPanelState state) { Model().FriendsModel->State.Set(state); }
    void ReturnToFriends() {
        SetFriendsPanelState(FriendsPanelState::Default);
        _squad->GoToFriends();
    }

    // True means that the step was taken inside the screen, which stays open. While friends are
    // being picked for the squad, the first Back returns to the plain list and the second leaves
    // the screen.
    bool OnBack() override {
        if (Model().FriendsModel->State.Peek() == FriendsPanelState::Default) return false;
        ReturnToFriends();
        return true;
    }

private:
    void OnIniting() override {
        _friends->Init(Model().FriendsModel);
        _squad->Init(Model().SquadModel);
        _playerId->SetValue(Model().PlayerId());
        const bool isAlone = Model().PlayerId().empty();
        _state->SetValue(isAlone ? "NoId" : "HasId");
        // Must follow the panel's Init, whose Reset empties the search list and would wipe these
        // results.
        if (isAlone) _friends->ShowEverybody();
        _state->PlayState("Init");
    }

    Task<> OnShowing() override {
        // Each showing begins at the first tab, wherever the last one ended.
        _leftPanel->SetForceIndex(0);
        co_return;
    }

    Ref<FriendsPanel> _friends;
    Ref<SquadPanel> _squad;
    Ref<LocaleComponent> _playerId;
    Ref<StateComponent> _state;
    Ref<TabContainerComponent> _leftPanel;
    FIELDS_OF(FriendsScreen, BaseView, _friends, _squad, _playerId, _state, _leftPanel);
    ACTIONS_OF(FriendsScreen, BaseView, CopyIdToClipboard, SetFriendsPanelState, ReturnToFriends);
};
REGISTER_CONTENT(FriendsScreen);
REGISTER_WINDOW(FriendsScreenModel, "Gui/Screens/FriendsScreen");

} // namespace Quarvel
