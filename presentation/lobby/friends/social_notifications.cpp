// What pops up in the lobby when other players do something: one invitation at a time, which waits for its
// answer, and a short line for each event.
#include "client/services/content/content_service.h"
#include "client/services/locale/localization_service.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/text/literal.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/image.h"
#include "network/match/match_service.h"
#include "presentation/lobby/friends/other_player_view.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/lobby/navigation/free_moment.h"

namespace Quarvel {

using namespace Engine;

// What the two kinds of notification share: one state for what is shown, another for how it moves,
// and the name of the player it is about.
class NotificationView : public BaseElement {
public:
    Task<> PlayAnimation(const char* name) { return _stateAnimation->SetValueAsync(name); }

protected:
    /// Tells the player's name, fit to stand among tags, now and whenever it changes.
    void FollowName(const std::string& playerId, std::function<void(const std::string&)> show) {
        Disposables += Use<SocialService>().Users().GetPlayer(playerId).Profile.Subscribe(
            [this, show = std::move(show)](const std::optional<PlayerProfileData>& profile) {
                // Dashes stand in until the profile has arrived.
                show(profile ? Text::Literal(ShownName(Use<ILocalizationService>(), profile->Name)) : "---");
            });
    }

    Ref<StateComponent> _state, _stateAnimation;
    FIELDS(NotificationView, _state, _stateAnimation);
};

class EventNotificationView final : public NotificationView {
public:
    void SetData(const SocialEvent& event) {
        _state->SetValue(event.Type);
        // A template may have several texts with the name in them; each one gets it.
        FollowName(event.PlayerId, [this](const std::string& name) {
            for (const auto& locale : _locales)
                locale->SetValue(name);
        });
    }

private:
    std::vector<Ref<LocaleComponent>> _locales;
    FIELDS_OF(EventNotificationView, NotificationView, _locales);
};
REGISTER_CONTENT(EventNotificationView);

// Shows one invitation at a time and is used again for the next. SetData starts its time; Accept,
// Decline or Skip ends its turn. The widget reads IsAnswering to know when it must not take the
// view away.
class InviteNotificationView final : public NotificationView {
public:
    /// In place of the one before. Its time runs from now on.
    void SetData(std::shared_ptr<SocialInvite> invite) {
        // First of all, so that nothing begun for the last invitation, such as following its
        // sender's name, writes over the new one.
        Dispose();
        _invite = std::move(invite);
        StartCountdown();

        // A friend's request shows the one who asks, an invitation to a squad those whom the
        // invitation lists.
        PlayerIds players = _invite->Type == SocialInviteType::FriendInvite ? PlayerIds{_invite->PlayerId}
                                                                            : _invite->PlayerIds;
        // Five players become three; one stays one.
        players.resize(std::min(players.size(), FullSquadSize));
        _playersContainer->SetData(players, [](const std::string& id, ItemView& view) {
            view.GetItemComponent<OtherPlayerView>().SetData(id);
        });
        // An acceptance of the last invitation may have left the view at Processing, and
        // SendAcceptance doesn't reset it once another has taken its place.
        _state->SetValue("Ready");
        _state->SetValue(_invite->Type);
        _stateAnimation->SetValue("HideVFX");
        FollowName(_invite->PlayerId, [this](const std::string& name) { _inviteLocale->SetValue(name); });
        Tasks.Start(OfferKeysSoon());
    }
    /// The player's answer is on its way.
    bool IsAnswering() const { return !_isCounting; }

    void Accept() { Tasks.Start(SendAcceptance(_invite)); }
    void Decline() {
        // Before the answer goes out: that may bring the next invitation at once, and its
        // countdown must not be stopped here.
        _isCounting = false;
        std::shared_ptr(_invite)->Success(false); // a copy, since the next one takes its place meanwhile
    }
    /// A friend's request can still be answered on the friends' screen. A squad would wait in vain.
    void Skip() {
        _invite->Type == SocialInviteType::SquadInvite ? Decline() : std::shared_ptr(_invite)->Remove();
    }
    ACTIONS(InviteNotificationView, Accept, Decline, Skip);

private:
    /// Or a click on its way to something else would answer it.
    Task<> OfferKeysSoon() {
        _stateAnimation->SetValue("New");
        co_await MainLoop().After(GraceTime);
        _stateAnimation->SetValue("Known");
    }

    // Also used after an acceptance that failed, when the invitation is made active again and
    // tells anew how much time it has.
    void StartCountdown() {
        _timeLeft = _invite->SetActive();
        _isCounting = true;
        ShowTime();
    }
    void OnUpdating() override {
        if (!_isCounting) return;
        // This only moves the bar; reaching zero sets off nothing in this view.
        _timeLeft -= FrameTime();
        ShowTime();
    }
    /// The bar is full until the last seconds.
    void ShowTime() { _image->FillAmount = std::clamp(_timeLeft / _progressBarLifeTime, 0.f, 1.f); }

    // Holds its own pointer, which keeps the invitation alive through the wait and shows
    // afterwards whether the view still has the same one.
    Task<> SendAcceptance(std::shared_ptr<SocialInvite> invite) {
        _state->SetValue("Processing");
        // Stops the bar, and through IsAnswering keeps the widget from setting the invitation
        // aside while the answer is awaited.
        _isCounting = false;
        Signal<bool> answer = invite->Success(true);
        bool isAccepted = co_await answer;
        // The view belongs to another invitation by now, whose state must stay as it is.
        if (invite != _invite) co_return;
        // After a success the countdown stays off; after a failure the time starts over and the
        // player can try again.
        isAccepted ? _stateAnimation->PlayState("ShowVFX") : StartCountdown();
        _state->SetValue("Ready");
    }

    Ref<LocaleComponent> _inviteLocale;
    Ref<ContainerComponent> _playersContainer;
    Ref<Ui::Image> _image;
    // The seconds over which the bar empties. With 5, a remaining time of 12 gives 2.4, cut to a
    // full bar; 2 gives 0.4, and anything below zero an empty one.
    float _progressBarLifeTime = 5;

    std::shared_ptr<SocialInvite> _invite;
    float _timeLeft = 0;
    bool _isCounting = false;
    FIELDS_OF(InviteNotificationView, NotificationView, _inviteLocale, _playersContainer, _image,
              _progressBarLifeTime);
};
REGISTER_CONTENT(InviteNotificationView);

// Two flows that don't wait for each other. The current invitation of the model drives
// _inviteMotion, of which there is one at a time; every event worth telling starts a task of its
// own, so several lines can stand together.
class SocialNotificationsWidget final : public BaseWidget {
public:
    void Dispose() override {
        BaseWidget::Dispose();
        // This task isn't among the widget's Tasks and has to be dropped separately. Hiding the
        // view then makes IsInviteShown start from false next time.
        _inviteMotion.Drop();
        if (_inviteView) _inviteView->Object().SetActive(false);
    }

private:
    void OnIniting() override {
        const auto& model = Use<SocialWidgetModel>();
        Disposables += model.AreFriendsAvailable().Subscribe([this](bool isAvailable) {
            _mechanicState->SetValue(isAvailable ? "Available" : "Unavailable");
        });
        Disposables += model.CurrentInvite().Subscribe([this](const auto& invite) { RefreshInvite(invite); });

        auto& social = Use<SocialService>();
        for (const auto* events : {&social.Squad().CurrentEvent(), &social.Friends().CurrentEvent()}) {
            Disposables += events->SubscribeToChanges([this](const std::optional<SocialEvent>& event) {
                // ShowEvent takes its event by value, since the task goes on after this reference
                // has ended.
                if (event && IsWorthTelling(*event)) Tasks.Start(ShowEvent(*event));
            });
        }
    }

    void RefreshInvite(const std::shared_ptr<SocialInvite>& invite) {
        _inviteMotion.Drop(); // or the leaving of the last one would take this one along
        if (invite)
            _inviteMotion = Offer(invite);
        else if (IsInviteShown())
            _inviteMotion = HideInvite();
    }

    // The object's own flag is the only record of this. It stays true until HideInvite has
    // finished, so an invitation that interrupts the leaving finds the view still shown.
    bool IsInviteShown() const { return _inviteView->Object().IsActiveSelf(); }
    bool IsFreeMoment() const { return MayOpenByItself(Services(), Interruption::Notice); }

    /// It steps aside for whatever has his attention, and comes back with all its time.
    Task<> Offer(std::shared_ptr<SocialInvite> invite) {
        // Nothing inside ends this loop. It stops when _inviteMotion is dropped, on a change of
        // the current invitation or on Dispose.
        while (true) {
            if (!IsFreeMoment() && IsInviteShown()) co_await HideInvite();
            co_await WaitForFreeMoment(Services(), Interruption::Notice);

            // Asked before SetActive, after which the answer would be yes in every case.
            const char* motion = IsInviteShown() ? "AppearNext" : "Appear";
            _inviteView->Object().SetActive(true);
            _inviteView->SetData(invite);
            // Not awaited, so the watch below begins while the view is still moving in.
            Task<> appearing = _inviteView->PlayAnimation(motion);
            _state->PlayState(invite->Type);
            // Checked each frame. Even when something else needs the player, the view stays while
            // an answer is under way.
            while (IsFreeMoment() || _inviteView->IsAnswering())
                co_await MainLoop().NextFrame();
            // The counterpart of SetActive, which the next round calls again through SetData.
            invite->SetAside();
        }
    }

    Task<> HideInvite() {
        Task<> leaving = _inviteView->PlayAnimation("Disappear");
        // Switched off only after the motion, or it would not be seen.
        co_await leaving;
        _inviteView->Object().SetActive(false);
    }

    /// When a match is found everybody stops being ready, which is no news.
    bool IsWorthTelling(const SocialEvent& event) const {
        // Only this one type is ever held back, and only while a match has been found.
        return event.Type != SocialEventType::SquadPlayerNotReady ||
               Use<MatchService>().State().Peek() != MatchmakingState::Found;
    }

    Task<> ShowEvent(SocialEvent event) {
        Ref<EventNotificationView> toast =
            &Use<ContentService>().Instantiate(*_eventViewPrefab, _eventsViewContainer.Get());
        // Tied to the task's scope, so the line is removed at the end and also if the task is
        // stopped halfway.
        Subscription removal = DestroyOnRelease(toast->Object());
        toast->SetData(event);
        Task<> motion = toast->PlayAnimation("Appear");
        _state->PlayState(event.Type);
        // Counted from the start of the appearing, which isn't awaited: with 5 the leaving begins
        // five seconds after the line was put up.
        co_await MainLoop().After(_eventLifetime);
        motion = toast->PlayAnimation("Disappear");
        co_await motion;
    }

    Ref<StateComponent> _mechanicState, _state;
    Ref<InviteNotificationView> _inviteView;
    Ref<SceneObject> _eventsViewContainer;
    Ref<EventNotificationView> _eventViewPrefab;
    float _eventLifetime = 5;
    // Kept out of Tasks so that it can be dropped and replaced alone, without stopping the events.
    Task<> _inviteMotion;
    FIELDS(SocialNotificationsWidget, _mechanicState, _state, _inviteView, _eventsViewContainer,
           _eventViewPrefab, _eventLifetime);
};
REGISTER_CONTENT(SocialNotificationsWidget);

} // namespace Quarvel
