// The friends' screen, and what pops up when other players do something.
#include "client/view_components/states/state_component.h"
#include "devtools/emulation/emulated_backend.h"
#include "engine/input/desktop.h"
#include "engine/ui/image.h"
#include "foundation/characters/character.h"
#include "network/backend/protocol/match_messages.h"
#include "network/match/match_service.h"
#include "network/social/social_service.h"
#include "presentation/lobby/environments.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/models/shared_models_helper.h"
#include "tests/app/lobby/in_lobby.h"

namespace {

using namespace Engine;
using namespace Quarvel;
using namespace Protocol;
using testing::ElementsAre;
using testing::HasSubstr;

// Plays the other players by sending the client the events a backend would send. The helpers wait
// a little after each event so that the screen has caught up when the test looks at it.
class FriendsTest : public InLobby {
protected:
    // Waits for the key to appear and then for the screen to settle, so that a test can click at
    // once.
    void OpenScreen() {
        EnterRoom(RoomType::Friends);
        WaitFor("FriendsScreen/Go");
        Wait(0.6);
    }

    // What other players do

    EmulateConnectionSystem& Backend() const { return Get<EmulateConnectionSystem>(); }
    // Each command gets a higher number than the last, starting with 1001, so no two requests of a
    // test share one.
    void AsksToBeFriends(const std::string& id) {
        Backend().SendEvent(
            RemoteCommandsAddedEvent{{{++_commands, "ReceiveInviteRequest", Meta::MakeArguments(id)}}});
        Wait(1);
    }
    // The requests must have arrived before they can be accepted together. The friends are then
    // reported online, and the last wait lets the notices about all this pass.
    void Befriend(std::initializer_list<const char*> ids) {
        for (const char* id : ids)
            AsksToBeFriends(id);
        Social().Friends().RespondAllInvites(true);
        for (const char* id : ids)
            Tell({id, true});
        Wait(6);
    }
    void InvitesIntoSquad(const PlayerIds& members) {
        Get<EmulatedBackend>().Squad().SendInvite("theirs", members);
        Wait(1);
    }
    void Tell(RichStatus status) {
        Backend().SendEvent(RichStatusesUpdatedEvent{{status}});
        Wait(0.2);
    }
    // The game's own clock in whole seconds, from which tests count back to say when somebody was
    // last seen.
    int Now() const { return static_cast<int>(Account().Mechanics().GetCurrentTime()); }

    SocialService& Social() const { return Get<SocialService>(); }
    PlayerIds Friends() const { return Social().Friends().Collection().Peek(); }
    std::size_t SquadSize() const { return Social().Squad().CurrentSquad().Peek().size(); }
    // The profile must have been loaded already, since it is read here without a check.
    std::string NameOf(const std::string& id) const {
        return Social().Users().GetPlayer(id).Profile.Peek()->Name;
    }

private:
    int _commands = 1000;
};

TEST_F(FriendsTest, APlayerIsFoundAskedInvitedAndKicked) {
    OpenScreen();
    Pictures("friends_empty");
    EXPECT_TRUE(TryFind("First/Hero")) << "also before his first match";
    // Neither key may set off a match from this screen, even though nothing else is there to take
    // it.
    for (KeyCode key : {KeyCode::Return, KeyCode::Space}) {
        Hit(key);
        Wait(0.5);
        EXPECT_EQ(Get<MatchService>().State().Peek(), MatchmakingState::Idle) << "only its own key plays";
    }
    EXPECT_FALSE(TryFind("Own/Id")) << "only a real backend gives him one";

    EXPECT_TRUE(TryFind("Stranger[4]/Add")) << "who has no friends yet is shown everybody";

    Use("Tabs/AllTab");
    Use("All/Nobody/Look");
    Tell({"test_3", true});
    // 7200 s ago, which the list shows below as 2 hours. Nothing is told about the third stranger,
    // who is therefore listed as offline.
    Tell({"test_4", false, Now() - 7200});
    Use("Search/Input");
    Type("anna");
    Hit(KeyCode::Return);
    WaitForText("Nobody by that name");
    Picture("friends_nobody");
    // One Backspace for each letter of "anna", so that the next search starts from an empty field.
    for (int i = 0; i < 4; i++)
        Hit(KeyCode::Backspace);
    Type("BOT");
    Hit(KeyCode::Return);
    Use("Stranger[1]/Add");
    EXPECT_THAT(Text("Stranger[0]"), HasSubstr(NameOf("test_3")));
    EXPECT_THAT(Text("Stranger[1]"), HasSubstr("Away for 2h"));
    EXPECT_THAT(Text("Stranger[2]"), HasSubstr("Offline"));
    EXPECT_TRUE(SeesText("Request sent to " + NameOf("test_4")));
    // Once asked he can't be asked again. When he accepts, the same row shows him as known.
    EXPECT_FALSE(TryFind("Stranger[1]/Add"));
    Picture("friends_search");
    WaitForText("are friends now");
    EXPECT_TRUE(TryFind("Stranger[1]/Keys/Known"));

    Use("Second/Add");
    EXPECT_FALSE(TryFind("Recruit/Invite")) << "he is offline";
    Hit(KeyCode::Escape); // back to the friends, not to the ship
    EXPECT_TRUE(Get<GuiService>().Get<LobbyEnvironmentModel>().Model().CurrentRoom.Peek());
    Use("Second/Add");
    // Coming online is enough for the key to invite him to appear; the list needn't be opened
    // again.
    Tell({"test_4", true});
    Picture("friends_recruiting");
    Use("Recruit/Invite");
    EXPECT_EQ(SquadSize(), 2u);
    EXPECT_FALSE(TryFind("Recruit/Invite"));
    Use("Recruiting/Return");
    Use("Members/Left/More");
    // He is a friend already, so his menu has nothing to offer there.
    EXPECT_FALSE(TryFind("MemberMenu/Befriend"));
    Hit(KeyCode::Escape);
    EXPECT_FALSE(TryFind("MemberMenu"));
    Use("Members/Left/More");
    Use("MemberMenu/Kick");
    EXPECT_EQ(SquadSize(), 1u);
    EXPECT_FALSE(TryFind("MemberMenu"));
    EXPECT_FALSE(TryFind("Friend/Invite")) << "he has been invited from this screen";

    Hit(KeyCode::Escape);
    WaitUntilGone("FriendsScreen");
    // What the screen remembers of its invitations and its last search ends with it: opened anew,
    // it offers him again and shows everybody.
    OpenScreen();
    EXPECT_TRUE(TryFind("Friend/Invite"));
    Use("Tabs/SearchTab");
    EXPECT_TRUE(TryFind("Stranger[4]")) << "everybody again";
}

TEST_F(FriendsTest, AnIdFromTheBackendCanBeHandedOn) {
    // Written straight into the state, past its read-only view, before the screen opens and shows
    // it.
    const_cast<std::string&>(Account().State().TechnicalState.PublicId) = "QV-1234";
    OpenScreen();
    Use("FriendsScreen/Copy");
    EXPECT_EQ(Text("Own/Id"), "QV-1234");
    EXPECT_EQ(Desktop::Clipboard(), "QV-1234");
}

TEST_F(FriendsTest, RequestsAreAnsweredAndOnlyAConfirmedRemovalCounts) {
    // A name that looks like a tag.
    Backend().Register<GetAccountsInfoRequest>([this](auto& request) {
        GetAccountsInfoResponse response;
        for (const std::string& id : request.PlayerIds) {
            // Answers with a full default account for each id, in the order asked, changing just
            // the name. The tag in it has to show up as plain text wherever the name is shown.
            auto state =
                Meta::StateData::Parse(Meta::EmulateServerFacade::CreateDefaultData(Account().Static(), id));
            state->PlayerState->Name.Set("<size=99>" + id);
            response.AccountInfoJsons.push_back(state->ToJson());
        }
        return response;
    });
    // Skipping closes the notice but doesn't answer it, so all four wait in the list afterwards.
    for (auto id : {"a", "b", "c", "d"}) {
        AsksToBeFriends(id);
        EXPECT_TRUE(SeesText(fmt::format("<size=99>{0} wants to be friends", id)));
        Use("Invite/Skip");
    }
    OpenScreen();
    Picture("friends_requests");
    // Declining "a" moves "b" up to the first row, so the same path then accepts "b". "c" and "d"
    // are left for the key that accepts all.
    Use("Request[0]/Decline");
    Use("Request[0]/Accept");
    EXPECT_TRUE(SeesText("You and <size=99>b are friends"));
    Use("Requests/AcceptAll");
    EXPECT_THAT(Friends(), ElementsAre("b", "c", "d"));
    AsksToBeFriends("e");
    // A single request has no key to accept all.
    EXPECT_TRUE(TryFind("Request/Accept") && !TryFind("AcceptAll"));
    Use("Invite/Decline");
    EXPECT_TRUE(TryFind("Requests/Nobody"));

    Use("Tabs/AllTab");
    Use("Friend[0]/Remove");
    // The question is shown in capitals, and so is the tag, which proves that it is still treated
    // as text.
    EXPECT_TRUE(SeesText("Remove <SIZE=99>B from friends?"));
    Use("ConfirmActionDialog/Confirm");
    // "b" is gone, so the first row is "c" by now. Leaving the question without a yes must keep
    // him.
    Use("Friend[0]/Remove");
    Back(1);
    EXPECT_THAT(Friends(), ElementsAre("c", "d"));
}

TEST_F(FriendsTest, TheSquadStandsOnTheStageAndAtTheTopOfTheList) {
    Befriend({"test_0", "test_1", "test_2", "test_3", "test_4", "test_5", "test_6", "test_7"});
    // Three days in seconds. Being offline puts test_0 at the end of the list, although he became
    // a friend first.
    Tell({"test_0", false, Now() - 3 * 86400});
    Tell({"test_1", true, 0, true, 3});
    Tell({"test_2", true, 0, false, 2});
    OpenScreen();
    EXPECT_FALSE(TryFind("Friend[7]/Invite")) << "he is offline";
    EXPECT_FALSE(TryFind("Squad/Leave"));
    // With test_0 last and not first, this row is test_4. Once he has joined he moves up to row 0.
    Use("Friend[3]/Invite");
    EXPECT_THAT(Text("Friend[0]"), HasSubstr(NameOf("test_4") + " In your squad"));
    Wait(6);
    Pictures("friends");

    // Whatever a backend says, three are shown.
    Get<EmulatedBackend>().Squad().AddMember("stranger");
    // Makes four with the player himself and test_4. The squad keeps that size below, though the
    // stage has just three places.
    Get<EmulatedBackend>().Squad().AddMember("one too many");
    Wait(7);
    EXPECT_FALSE(TryFind("Friend/Invite"));
    EXPECT_FALSE(TryFind("Vacant"));
    Use("Members/Right/More");
    Picture("friends_full");
    // The stranger isn't a friend yet, so his menu does offer this.
    Use("MemberMenu/Befriend");
    EXPECT_TRUE(SeesText("Request sent to " + NameOf("stranger")));
    Scroll("All/List", -10);
    Wait(1);
    EXPECT_TRUE(Sees("Friend[7]"));

    Use("Members/Own/More");
    Use("OwnMenu/Leave");
    Use("ConfirmActionDialog/Cancel");
    // Cancel leaves the squad as it was; only the confirmation below brings it down to 1, the
    // player himself.
    EXPECT_EQ(SquadSize(), 4u);
    Use("Squad/Leave");
    Use("ConfirmActionDialog/Confirm");
    EXPECT_EQ(SquadSize(), 1u);
    EXPECT_TRUE(TryFind("Second/Free") && TryFind("Third/Free") && !TryFind("Second/Hero"));
}

TEST_F(FriendsTest, AMembersFigureIsLoadedAnewOnlyForAnotherHero) {
    // Sends a new account state in which test_0 last played the given hero, and returns the figure
    // that then stands in his place. The Ref doesn't keep the figure alive: it turns false once
    // the figure is destroyed, which the checks below rely on.
    auto plays = [&](std::string_view hero, std::string_view skin = "") {
        auto state = Meta::StateData::Parse(Meta::CreateDefaultData("test_0"));
        auto& worn = state->HeroesState->HeroCollection.Ensure(Tests::Id(hero)).CounterCollection;
        // Puts on a skin and a weapon skin made for this hero. Where several fit, the last one in
        // the collection stays.
        for (const auto& [id, item] : Account().Static().CosmeticsStatic.Cosmetics) {
            if (item.Hero != Tests::Id(hero)) continue;
            auto wear = [&](CounterLabelType label) {
                worn.Ensure(Account().Mechanics().GetCounterId(label)).Value.Set(id);
            };
            if (item.Type == CosmeticsItemType::HeroSkin) wear(CounterLabelType::HeroSkin);
            if (item.Type == CosmeticsItemType::HeroWeaponSkin) wear(CounterLabelType::HeroWeaponSkin);
        }
        // Comes after the loop, since it has to replace the skin chosen there.
        if (!skin.empty())
            worn.Ensure(Account().Mechanics().GetCounterId(CounterLabelType::HeroSkin))
                .Value.Set(Tests::Id(skin));
        state->CountersState->CounterCollection.Ensure(Tests::Id("Counter.LastPlayedHero"))
            .Value.Set(Tests::Id(hero));
        Backend().SendEvent(AccountsInfoUpdatedEvent{{state->ToJson()}});
        Wait(0.5);
        return Ref(Find("Common_1/Pivot").Children().at(0).get());
    };
    OpenScreen();
    Get<EmulatedBackend>().Squad().AddMember("test_0");
    Wait(1);
    EXPECT_TRUE(Find("Common_1/Pivot").FindInTree<BaseCharacterInfo>())
        << "also before his first match he has a figure";
    Ref<SceneObject> lynx = plays("Hero.Lynx");
    // Another member joining changes the squad as well, and that too must leave the figure of
    // test_0 alone.
    Get<EmulatedBackend>().Squad().AddMember("test_1");
    Wait(1);
    EXPECT_EQ(plays("Hero.Lynx").Get(), lynx.Get());
    // Held from before the change of skin: the object around it has to stay while the character
    // inside is replaced.
    Ref<BaseCharacterInfo> festive = lynx->FindInTree<BaseCharacterInfo>();
    EXPECT_EQ(plays("Hero.Lynx", "CosmeticsItem.LynxSkinClassic").Get(), lynx.Get());
    EXPECT_TRUE(lynx->FindInTree<BaseCharacterInfo>() && !festive) << "only the skin is another";
    Picture("friends_member_in_classic");
    // Another hero does need a new figure, so the old one must be gone.
    plays("Hero.Bulwark");
    EXPECT_FALSE(lynx);
}

TEST_F(FriendsTest, ASquadThatIsReadySetsOffFromTheScreen) {
    Befriend({"test_0"});
    OpenScreen();
    Use("Friend/Invite");
    // Adding him once more, though he is in the squad already, makes him one who isn't ready yet.
    auto friendIsntReady = [&] { Get<EmulatedBackend>().Squad().AddMember("test_0"); };
    friendIsntReady();
    WaitForText("needs a moment");
    Backend().Send(InviteToSquadRequest{.PlayerId = "test_0"}, [](auto) {}); // now he is
    Use("Go/Choice/Ready");
    Wait(3);
    EXPECT_FALSE(IsInMatch()) << "the emulated backend searches for no squad";

    // What a real one does once all are ready.
    Backend().SendEvent(MatchmakingStartedEvent{.MaxTime = 60});
    Use("Go/Cancel");
    // The emulated backend runs no search for a squad, so the test also sends the end of it by
    // itself.
    Backend().SendEvent(MatchmakingCanceledEvent());
    Use("Go/Choice/Ready");
    Backend().SendEvent(MatchmakingStartedEvent{.MaxTime = 60});
    // Sent past the client's own services, to have the backend find a match after all, while the
    // client knows of the search from the event above.
    Backend().Send(StartMatchmakingRequest(), [](auto) {});
    WaitUntil([&] { return Get<MatchService>().State().Peek() == MatchmakingState::Found; });
    EXPECT_FALSE(SeesText("needs a moment"));
    friendIsntReady();
    Wait(0.5);
    EXPECT_FALSE(SeesText("needs a moment")) << "that is so for everybody once a match is found";
    WaitUntil([&] { return IsInMatch(); }, "the match");
    // Takes back the player's readiness during the match, so that the lobby offers the choice
    // again on return.
    Backend().Send(UpdateReadyStatusRequest{.Ready = false}, [](auto) {});
    Wait(1);
    QuitMatch();
    WaitFor("PlayButton/Choice/Ready");
    // The match must not have dissolved the squad.
    EXPECT_EQ(SquadSize(), 2u);
}

TEST_F(FriendsTest, FreePlacesWaitForThoseWhoAreInvited) {
    Squad squad{.SquadId = "ours", .Members = {{Account().State().TechnicalState.Id}}};
    // Sends the squad with new invitations and tells whether the second and the third place show
    // somebody awaited. The version goes up each time so that every change counts as newer than
    // the last.
    auto show = [&](SquadInvites invites) {
        squad.Version++;
        squad.Invites = invites;
        Backend().SendEvent(SquadChangedEvent{{squad, 5}});
        Wait(1);
        return std::pair(TryFind("Second/Waiting") != nullptr, TryFind("Third/Waiting") != nullptr);
    };
    OpenScreen();
    EXPECT_EQ(show(SquadInvites::One), std::pair(true, false));
    EXPECT_EQ(show(SquadInvites::TwoOrMore), std::pair(true, true));
    // test_0 now takes the second place, so a single invitation moves on to the third.
    squad.Members.push_back({"test_0"});
    EXPECT_EQ(show(SquadInvites::One), std::pair(false, true));
    Picture("friends_waiting");

    // Answers as a backend would, with a newer squad that has no invitations left. Without it the
    // place would keep waiting.
    Backend().Register<CancelSquadInvitesRequest>([&](auto&) {
        squad.Version++;
        squad.Invites = {};
        return CancelSquadInvitesResponse{{squad, 5}};
    });
    Use("Third/Cancel");
    Use("ConfirmActionDialog/Confirm");
    EXPECT_TRUE(TryFind("Third/Free"));
}

TEST_F(FriendsTest, InvitationsPopUpOneAfterTheOther) {
    // The share of the time left to answer, from 1 down to 0.
    auto bar = [&] { return Find<Ui::Image>("Invite/Time/Left").FillAmount; };
    AsksToBeFriends("test_0");
    // Comes while the first notice is still up, so it has to wait its turn behind it.
    InvitesIntoSquad({"test_1", "test_2"});
    EXPECT_TRUE(Find<StateComponent>("Invite").IsIn("Appear"));
    EXPECT_TRUE(SeesText(NameOf("test_0") + " wants to be friends"));
    EXPECT_EQ(bar(), 1);
    Use("Invite/Accept");
    EXPECT_THAT(Friends(), ElementsAre("test_0"));
    // The first of a row appears in another way than one that follows directly on another.
    EXPECT_TRUE(Find<StateComponent>("Invite").IsIn("AppearNext"));
    EXPECT_THAT(Text("Invite/Players"), HasSubstr(NameOf("test_2")));
    Picture("invite");

    // Skipping a squad declines it; one who asks while it slides away isn't taken along.
    std::vector<bool> answers;
    Backend().Register<RespondToSquadInviteRequest>([&](auto& request) {
        // Records what the client answers, then says that the invitation has expired, whichever
        // answer it was.
        answers.push_back(request.Accept);
        return RespondToSquadInviteResponse{JsonRespondResult::InviteExpired};
    });
    Use("Invite/Skip");
    InvitesIntoSquad({"test_3"});
    // Exactly one answer: the invitation from test_3 arrived during the slide and must not be
    // declined with the skipped one.
    EXPECT_THAT(answers, ElementsAre(false));
    Use("Invite/Accept");
    EXPECT_TRUE(SeesText("Too late"));
    WaitUntilGone("Invite");

    // One that nobody answers runs out, and stays among the requests.
    AsksToBeFriends("test_4");
    Wait(16.5);
    // 17.5 s after the request about half of the time is gone; the margin allows for 0.3 to 0.7.
    EXPECT_NEAR(bar(), 0.5, 0.2);
    WaitUntilGone("Invite");
    // Running out isn't a refusal: the request can still be answered on the friends' screen.
    EXPECT_THAT(Social().Friends().Invites().Peek(), ElementsAre("test_4"));
    EXPECT_FALSE(TryFind("Events/Event"));
}

TEST_F(FriendsTest, AnAcceptanceThatFailsLeavesTheInvitationWithAllItsTime) {
    InvitesIntoSquad({"test_0"});
    // A second model, made after the invitation has arrived, so it can't have heard the event
    // itself.
    SocialWidgetModel late(Social(), Get<SharedModelsHelper>());
    EXPECT_TRUE(late.CurrentInvite().Peek()) << "what has come before the model was made is offered too";

    Backend().Register<RespondToSquadInviteRequest>(
        [](auto&) -> RespondToSquadInviteResponse { throw std::runtime_error("out of order"); });
    // Both errors are announced before the click that causes them: the message thrown and the name
    // of the request that failed.
    ExpectError("out of order");
    ExpectError("RespondToSquadInviteRequest");
    // Uses up a good part of the time first, so that a full bar afterwards can only mean that it
    // was given back.
    Wait(17);
    Use("Invite/Accept");
    Wait(10);
    // Still exactly full 10 s after the failure, so the time isn't running again either.
    EXPECT_EQ(Find<Ui::Image>("Invite/Time/Left").FillAmount, 1);
    EXPECT_TRUE(TryFind("Invite/Accept"));
}

TEST_F(FriendsTest, ASearchEndsWithItsScreenAndWithTheClient) {
    auto search = [&] {
        Use("Tabs/SearchTab");
        Type("anybody");
        Hit(KeyCode::Return);
    };
    const_cast<std::string&>(Account().State().TechnicalState.PublicId) = "QV-1234"; // as with a server
    OpenScreen();
    // Finds nobody and answers at once, so the first search is over before the slow ones begin.
    Backend().Register<SearchPlayersRequest>([](auto&) { return SearchPlayersResponse(); });
    search();
    WaitForText("Nobody by that name");

    // This one's answer takes its time.
    Get<SettingsContainer>().Emulate->NetworkDelay = 3000;
    search();
    EXPECT_TRUE(TryFind("Search/Spinner"));
    Hit(KeyCode::Escape);
    WaitUntilGone("FriendsScreen");
    OpenScreen();
    Use("Tabs/SearchTab");
    // Longer than the 3 s the answer takes. It arrives while a new screen is open, which must go
    // on showing its hint and not the result of the old search.
    Wait(4);
    EXPECT_TRUE(TryFind("Results/Hint"));

    // This search is still under way when the client is torn down. Its late answer must not touch
    // what is gone, and the new client has to open the screen as usual.
    search();
    Reload();
    WaitForLobby();
    OpenScreen();
}

} // namespace
