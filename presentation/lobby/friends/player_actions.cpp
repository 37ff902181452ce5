// The keys that apply to one player: one small view for each list that he can stand in.
#include "client/view_components/states/state_component.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/friends/other_player_view.h"
#include "presentation/lobby/friends/panel_models.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/models/following.h"

namespace Quarvel {

using namespace Engine;

// Holds the player for whom the keys stand, from Bind until Dispose. A derived view adds the
// actions, which go through Act, and in OnBound the states that depend on the player.
class PlayerActionsView : public BaseElement {
public:
    void Dispose() override {
        BaseElement::Dispose();
        // From here on Act does nothing, until the next Bind.
        _target.reset();
    }

protected:
    void Bind(ActionsTarget target) {
        // Ends the followings of the player before. The new target is a parameter by value, so
        // clearing _target can't touch it.
        Dispose();
        _target = std::move(target);
        // Last, because OnBound reads PlayerId(), which needs the target.
        OnBound();
    }
    virtual void OnBound() {}
    // Only while there is a target: an empty optional must not be dereferenced.
    const std::string& PlayerId() const { return _target->PlayerId; }

    /// On a copy: the action may fill the list anew, and give this view another player.
    void Act(FunctionRef<void(const ActionsTarget&)> action) const {
        // A click on a view without a player is ignored.
        if (!_target) return;
        ActionsTarget target = *_target;
        action(target);
        if (target.OnClick) target.OnClick();
    }

    /// Keeps the state at `yes` or `no`, as long as the view has this player.
    void ShowWhether(std::function<bool(const std::string& playerId)> test, const char* yes, const char* no) {
        // The id is copied, so the test doesn't depend on _target. The two names are kept as bare
        // pointers and must outlive the following; string literals do.
        Disposables += Following([test, id = PlayerId()] { return test(id); },
                                 [this, yes, no](bool is) { _state->SetValue(is ? yes : no); });
    }
    bool IsFriend(const std::string& id) const { return Friends().FriendCollection.Shown().Contains(id); }
    bool IsRequestSent(const std::string& id) const {
        return Friends().SentInviteCollection.Shown().Contains(id);
    }

    Ref<StateComponent> _state;
    FIELDS(PlayerActionsView, _state);

private:
    const Meta::FriendsState& Friends() const { return *Use<Meta::ClientMetaFacade>().State().FriendsState; }

    std::optional<ActionsTarget> _target;
};

// The part that depends on the model. OtherPlayerView looks for the interface with its own Model
// type, so a view is found only by lists with a matching model.
template<class Model>
class ActionsViewOf : public PlayerActionsView, public IOtherPlayerActionsView<Model> {
public:
    void SetData(ActionsTarget target, Model& model) final {
        // Before Bind, whose OnBound may start tests that use the model at once.
        _model = &model;
        Bind(std::move(target));
    }

protected:
    // Not owned. Null until SetData, but no action gets that far, since Act needs a target and
    // that is set after it.
    Model* _model = nullptr;
};

// ---- friends

class FriendActionsView final : public ActionsViewOf<FriendsPanelModel> {
public:
    void RemoveFriend() {
        // The name goes along for the question. OnClick follows as soon as the question has been
        // started, not when it is answered.
        Act([this](const ActionsTarget& target) {
            _model->RemoveFriend(target.PlayerId, target.PlayerName);
        });
    }
    void InviteToSquad() {
        Act([this](const ActionsTarget& target) { _model->InviteToSquad(target.PlayerId); });
    }
    ACTIONS(FriendActionsView, RemoveFriend, InviteToSquad);

private:
    void OnBound() override {
        ShowWhether([this](const auto& id) { return _model->IsNeedShowInvite(id); }, "ShowInvite",
                    "HideInvite");
    }
};
REGISTER_CONTENT(FriendActionsView);

class FriendsSquadInviteActionsView final : public ActionsViewOf<FriendsPanelModel> {
public:
    void InviteToSquad() {
        Act([this](const ActionsTarget& target) {
            // This marks the invitation as sent, which moves the state to InviteSent; the effect
            // is played on top of that.
            _model->InviteToSquad(target.PlayerId);
            _state->PlayState("ShowVFX");
        });
    }
    ACTIONS(FriendsSquadInviteActionsView, InviteToSquad);

private:
    void OnBound() override {
        ShowWhether([this](const auto& id) { return _model->IsNeedShowInvite(id); }, "InviteNotSent",
                    "InviteSent");
        // The view may be given a new player after the effect was played for the last one.
        _state->SetValue("HideVFX");
    }
};
REGISTER_CONTENT(FriendsSquadInviteActionsView);

class FriendInviteActionsView final : public ActionsViewOf<SocialWidgetModel> {
public:
    void AcceptInvite() { Respond(true); }
    void DeclineInvite() { Respond(false); }
    ACTIONS(FriendInviteActionsView, AcceptInvite, DeclineInvite);

private:
    void Respond(bool accept) {
        // Capturing by reference is enough, since Act runs the action before it returns.
        Act([&](const ActionsTarget& target) { _model->RespondFriendInvite(target.PlayerId, accept); });
    }
};
REGISTER_CONTENT(FriendInviteActionsView);

/// For whoever was found by the search, or met in a match.
class OtherPlayerActionsView final : public PlayerActionsView,
                                     public IOtherPlayerActionsView<FriendsPanelModel>,
                                     public IOtherPlayerActionsView<SocialWidgetModel> {
public:
    void SetData(ActionsTarget target, FriendsPanelModel& model) override {
        // Both overloads reduce their model to this one call, so the key itself needn't know which
        // list it is in. It is set before Bind, like the model in ActionsViewOf.
        _invite = std::bind_front(&FriendsPanelModel::InviteFriend, &model);
        Bind(std::move(target));
    }
    void SetData(ActionsTarget target, SocialWidgetModel& model) override {
        _invite = std::bind_front(&SocialWidgetModel::SentFriendInvite, &model);
        Bind(std::move(target));
    }
    void InviteFriend() {
        // The function is copied too: sending may lead to another SetData, which would replace
        // _invite while it runs.
        Act([this, invite = _invite](const ActionsTarget& target) {
            invite(target.PlayerId);
            _state->PlayState("ShowVFX");
        });
    }
    ACTIONS(OtherPlayerActionsView, InviteFriend);

private:
    void OnBound() override {
        ShowWhether([this](const auto& id) { return IsRequestSent(id); }, "RequestSent", "RequestNotSent");
        // The local player counts as a friend already, so he isn't offered an invitation to
        // himself.
        ShowWhether(
            [this](const auto& id) { return Use<SocialService>().Users().IsLocal(id) || IsFriend(id); },
            "AlreadyFriend", "NotAFriend");
        _state->SetValue("HideVFX");
    }

    std::function<void(const std::string&)> _invite;
};
REGISTER_CONTENT(OtherPlayerActionsView);

// ---- the squad

class LocalPlayerSquadActionsView final : public ActionsViewOf<SquadPanelModel> {
public:
    void Leave() {
        // The target isn't needed, since only the local player can leave this way. The model asks
        // him first.
        Act([this](const ActionsTarget&) { _model->Leave(); });
    }
    ACTIONS(LocalPlayerSquadActionsView, Leave);
};
REGISTER_CONTENT(LocalPlayerSquadActionsView);

class SquadMemberActionsView final : public ActionsViewOf<SquadPanelModel> {
public:
    void InviteFriend() {
        Act([this](const ActionsTarget& target) { _model->InviteFriend(target.PlayerId); });
    }
    void KickPlayer() {
        // Unlike leaving, this goes out without a question.
        Act([this](const ActionsTarget& target) { _model->Kick(target.PlayerId); });
    }
    ACTIONS(SquadMemberActionsView, InviteFriend, KickPlayer);

private:
    void OnBound() override {
        // A request that still waits hides the button as well as a friendship does.
        ShowWhether([this](const auto& id) { return IsFriend(id) || IsRequestSent(id); }, "HideInviteButton",
                    "ShowInviteButton");
    }
};
REGISTER_CONTENT(SquadMemberActionsView);

} // namespace Quarvel
