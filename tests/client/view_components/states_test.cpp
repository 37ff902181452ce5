/*
 * Runs states written as short lines of text, which move, switch, call, signal and play sounds,
 * and checks what they do, in which order and when they count as reached. WithStates builds a root
 * with the children A and B and gives back its StateComponent. Calls and signals leave notes in
 * the SignalProbe, Value reads a moving channel, and SecondsUntil measures a wait on the clock of
 * the main loop. The later tests cover the camera, the tutorial, mistakes in the content, graphs
 * and linked neighbours.
 */
#include "client/services/audio/audio_service.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_graph.h"
#include "engine/motion/channel.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "tests/client/elements_fixture.h"
#include "tests/memory_storage.h"

namespace Quarvel {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

/// Notes what it is told, and takes a second over each awaited signal.
struct SignalProbe : SceneComponent, ICustomSignalReceiver, IParamAsyncSignalHandler {
    void CustomSignal(const std::string& signal) override { Notes.push_back(signal); }
    // This overload is the awaited one: a state goes on only when the task ends, whereas the
    // overload with a text returns at once.
    Task<> CustomSignal() override {
        Notes.push_back(EnumText(SignalType));
        // Stop is noted and then fails before the delay, so it adds no time to a sequence.
        if (SignalType == SignalType::Stop) throw std::runtime_error("the handler failed");
        // Just under a second, which the time checks below count as one.
        co_await MainLoop().After(0.99);
        Notes.push_back("handled");
    }
    void Note(const std::string& note) { Notes.push_back(note); }
    void Fail() { throw std::runtime_error("the call failed"); }
    ACTIONS(SignalProbe, Note, Fail);

    std::vector<std::string> Notes;
};
REGISTER_CONTENT(SignalProbe);

// Gives the camera lines of a state the StateComponent on its own object to play.
struct CameraProbe : BaseCameraController {
    StateComponent* State() const override { return Object().Find<StateComponent>(); }
};
REGISTER_CONTENT(CameraProbe);

class States : public Tests::ElementsFixture {
protected:
    // Each call makes a new root and points Root at it, so Notes and Value then speak of the
    // latest one. The text must be the inside of a JSON object.
    StateComponent& WithStates(const std::string& states) {
        Root = &Make(R"({"Name": "Root", "Rect": "w 100 h 100", "SignalProbe": {}, "States": {)" + states +
                     R"json(},
            "Children": [{"Name": "A", "Image": {}, "States": {"Pop": "call Note(pop)"}},
                         {"Name": "B", "Label": "", "Locale": "{0} b", "Audio": "Sounds/Music/Lobby"}]})json");
        return *Root->Find<StateComponent>();
    }
    float Value(const char* path, const char* channel) {
        return Channel::Of(*Root->FindByPath(path), channel).Get().x;
    }
    // Reading takes the notes away, so each check sees only what came since the last one.
    std::vector<std::string> Notes() { return std::exchange(Root->Find<SignalProbe>()->Notes, {}); }
    // Time passes only in whole frames, hence the tolerances where this is compared.
    double SecondsUntil(AnySignal signal) {
        double start = MainLoop().Clock.Time;
        Player.WaitUntil([&] { return signal.Done(); });
        return MainLoop().Clock.Time - start;
    }

    SceneObject* Root = nullptr;
};

TEST_F(States, AreNamedByValuesAndOnlyPlayedOnesRepeat) {
    auto& state =
        WithStates(R"json("Animate|3|True|7": "call Note(in)", "OnStateChanged": ["Note(changed)"])json");
    state.SetValue(SignalType::Animate);
    state.SetValue("Animate");
    // The second SetValue with the same name did nothing, or there would be four notes.
    EXPECT_THAT(Notes(), ElementsAre("in", "changed"));
    state.PlayState("Animate");
    state.SetValue(3);
    state.SetValue(true);
    state.SetValue(SignalType(7));
    // Four calls with two notes each make 8. PlayState repeats the current state, and 3, true and
    // 7 each count as a change although they name the same lines.
    EXPECT_EQ(Notes().size(), 8u);

    Player.ExpectError("There isn't found state \"Nowhere\" in Root");
    int calls = 0;
    state.SetValueAsync("Nowhere", [&] { calls++; });
    // An unknown state still calls back, so nobody waits in vain, and the state before it stays.
    EXPECT_TRUE(calls == 1 && state.IsIn(7));
}

TEST_F(States, WhatAStateDoesNotSwitchGoesTheOtherWayWithinItsGroup) {
    // P, Q and R form one group and S is in another. The question mark lets ./Missing be absent
    // without an error.
    auto& state =
        WithStates(R"("P": ["on ./A", "lock ."], "Q": "off ./B:Label ./Missing?", "R": [], "Other/S": [])");
    auto switches = [&] {
        return std::tuple(Root->FindChild("A")->IsActiveSelf(), Root->Find<Ui::CanvasGroup>()->BlocksRaycasts,
                          Root->FindInTree<Ui::Label>(Inactive::Include)->IsEnabled());
    };
    Root->SetActive(false);
    // Q mentions only the label. A and the lock, which P switches on, therefore go off, and an
    // unlocked root blocks raycasts.
    state.SetValue("Q");
    EXPECT_EQ(switches(), std::tuple(false, true, false));
    state.SetValue("P");
    // S is in the other group, so it leaves the switches of P as they are.
    state.SetValue("S");
    EXPECT_EQ(switches(), std::tuple(true, false, true));
    // R has no lines, so all three switches go opposite to what P and Q do to them.
    state.SetValue("R");
    EXPECT_EQ(switches(), std::tuple(false, true, true));
}

TEST_F(States, AreReachedWhenTheLongestTweenEndsOrAnotherStateComes) {
    // The scale ends last, at 0.5 + 2 * 1 = 2.5, after the move at 2. The endless turn doesn't
    // count, or the state would never be reached.
    auto& state = WithStates(R"(
        "Go": ["./A Scale from 1 to 2 after 0.5 in 1 loops 2", "./B X by 9 in 2", ". Angle by 90 endless"],
        "Stay": [], "Other/Aside": [])");
    EXPECT_FALSE(state.SetValueAsync("Stay").Done());
    Task<> going = state.SetValueAsync("Go");
    // Aside belongs to another group, so it doesn't cut Go short.
    state.SetValue("Aside");
    EXPECT_NEAR(SecondsUntil(going), 2.5, 0.02);
    EXPECT_GT(Value(".", "Angle"), 10);

    int calls = 0;
    state.SetValue("Stay");
    EXPECT_NEAR(Value(".", "Angle"), 0, 0.01); // what is endless is rewound
    state.SetValueAsync("Go", [&] { calls++; });
    Player.Wait(1);
    state.SetValue("Stay");
    // Leaving Go calls back at once, and the check after the next wait shows that it isn't called
    // a second time.
    EXPECT_EQ(calls, 1);
    Player.Wait(3);
    EXPECT_EQ(calls, 1);
    // Stay stopped the scale where it was: 0.5 into a loop of 1 after the delay. Half the time
    // gives three quarters of the way, as the default easing isn't linear.
    EXPECT_NEAR(Value("./A", "Scale"), 1.75, 0.01);

    state.SetValueAsync(
        "Go", [&] { calls++; }, true);
    // With true the callback comes at once, but the tween still starts from 1 and runs to its end.
    EXPECT_EQ(std::pair(calls, Value("./A", "Scale")), std::pair(2, 1.f));
    Player.Wait(3);
    EXPECT_EQ(Value("./A", "Scale"), 2);
}

TEST_F(States, WhatADisposalCutsOffIsPlayedWhenTheElementIsUsedAgain) {
    auto& state = WithStates(R"json("Motion/Sway": "./A Angle from 0 by 90 in 1 Linear endless",
                                     "Far/Ready": "play ./A Pop", "Near/Plain": "call Note(plain)")json");
    // The three states are in three groups, so they hold together. In the second round the sway
    // must run again, to half of 90 after half a second, while one of the two notes stays away.
    for (bool isFirst : {true, false}) {
        for (const char* name : {"Sway", "Ready", "Plain"})
            state.SetValue(name);
        Player.Wait(0.5);
        EXPECT_NEAR(Value("./A", "Angle"), 45, 2);
        EXPECT_EQ(Notes().size(), isFirst ? 2u : 1u) << "what had come to rest isn't repeated";
        state.Dispose();
    }
}

TEST_F(States, ADisposalLeavesNothingHalfway) {
    auto& state = WithStates(R"("Motion/Bought": ["./A Scale from 3 to 1 in 1", "./B X to 9 after 2"])");
    state.PlayState("Bought");
    Player.Wait(0.3);
    EXPECT_GT(Value("./A", "Scale"), 1);
    // Disposal carries both tweens to their ends, even the move that would have begun only at 2.
    state.Dispose();
    EXPECT_EQ(std::pair(Value("./A", "Scale"), Value("./B", "X")), std::pair(1.f, 9.f));
}

TEST_F(States, ChildrenMoveOneAfterAnother) {
    // B starts 0.25 after A, so at that moment A is halfway through its 0.5 and B is still at 0. A
    // line without a duration sets both children at once.
    auto& state = WithStates(R"("Show": ["./* Scale 2", "./* Alpha from 0 to 1 in 0.5 apart 0.25 Linear"])");
    state.SetValue("Show");
    Player.Wait(0.25);
    EXPECT_NEAR(Value("./A", "Alpha"), 0.5, 0.01);
    EXPECT_NEAR(Value("./B", "Alpha"), 0, 0.01);
    EXPECT_EQ(Value("./B", "Scale"), 2);
}

TEST_F(States, ChangeTextsAndPlacesAndSound) {
    MemoryStorage storage;
    Services.Make<AudioService>(storage, 0.01f);
    auto& state =
        WithStates(R"("Sold": ["text ./B {0} sold", "rect . w 300", "sound Sounds/Ui/Coin after 0.5",
                                         "music ./B", "music Tension 1"])");
    state.SetValue("Sold");
    EXPECT_EQ(Player.Text("B"), "[{0} sold]");
    EXPECT_EQ(Value(".", "Width"), 300);
    // The music starts with the state, while the coin waits for its 0.5.
    EXPECT_THAT(Sounds, ElementsAre("Lobby"));
    Player.Wait(0.6);
    EXPECT_THAT(Sounds, ElementsAre("Lobby", "Coin"));
}

TEST_F(States, LinksAndSignalsComeAfterTheirDelaysUnlessTheElementIsDisposed) {
    auto& state = WithStates(R"("Go": ["play ./A Pop after 0.5 if-active", "signal . Late after 1",
                                       "signal . Soon after 0.25"], "Rest": [])");
    Task<> going = state.SetValueAsync("Go");
    // Only the link is waited for, with its 0.5; the signal due at 1 comes after the state is
    // reached.
    EXPECT_NEAR(SecondsUntil(going), 0.5, 0.04);
    Player.Wait(1);
    EXPECT_THAT(Notes(), ElementsAre("Soon", "pop", "Late"));

    state.SetValue("Rest");
    state.SetValue("Go");
    // Set without waiting, the state plays its link at once and skips the delay, while both
    // signals are still to come.
    EXPECT_THAT(Notes(), ElementsAre("pop"));
    going = state.SetValueAsync("Go");
    // Disposal ends the wait and cancels the link and the signals that were pending, those of the
    // earlier SetValue too.
    state.Dispose();
    EXPECT_LT(SecondsUntil(going), 0.02);
    Player.Wait(2);
    EXPECT_THAT(Notes(), IsEmpty());

    // With A inactive, if-active drops the link, and the two signals come as before.
    Root->FindChild("A")->SetActive(false);
    state.PlayState("Go");
    Player.Wait(2);
    EXPECT_THAT(Notes(), ElementsAre("Soon", "Late"));
}

TEST_F(States, HandlersAreAwaitedInTurnAndAFailureStopsNothing) {
    // Each delay counts from the end of the handler before: Animate runs from 1 to 2, Stop fails
    // at once, and Start runs from 2.5 to 3.5.
    auto& state = WithStates(
        R"("Go": ["call Fail", "await . Animate after 1", "await . Stop", "await . Start after 0.5"])");
    Player.ExpectError("the call failed");
    Player.ExpectError("the handler failed");
    Task<> going = state.SetValueAsync("Go");
    EXPECT_NEAR(SecondsUntil(going), 3.5, 0.07);
    EXPECT_THAT(Notes(), ElementsAre("Animate", "handled", "Stop", "Start", "handled"));
}

TEST_F(States, NobodyWaitsForEverForWhatIsDestroyed) {
    auto& state = WithStates(R"("Go": "await .")");
    Task<> going = state.SetValueAsync("Go");
    // The handler is destroyed in the middle of its second, and the wait ends without it. Below,
    // the same goes for a whole element with a tween of 9.
    Destroy(*Root->Find<SignalProbe>());
    EXPECT_LT(SecondsUntil(going), 0.05);

    auto& other = WithStates(R"("Go": "./A Scale to 2 in 9")");
    going = other.SetValueAsync("Go");
    Destroy(*Root);
    EXPECT_LT(SecondsUntil(going), 0.05);
}

TEST_F(States, TheCameraOfTheSceneIsWaitedForStateByState) {
    // Without a camera only the delay of 0.5 is left. With one, In and Out each add a tween of the
    // default length 1, which makes 2.5.
    auto& state = WithStates(R"("Go": ["camera In after 0.5", "camera Out"])");
    Task<> withoutCamera = state.SetValueAsync("Go", true);
    EXPECT_NEAR(SecondsUntil(withoutCamera), 0.5, 0.04);

    SceneObject& camera =
        Player.Make(R"({"CameraProbe": {}, "States": {"In": ". Z to 4", "Out": ". Z by -1"}})");
    Task<> going = state.SetValueAsync("Go");
    EXPECT_NEAR(SecondsUntil(going), 2.5, 0.07);
    // Out starts only after In has ended: z goes to 4 and then by -1 to 3.
    EXPECT_EQ(camera.LocalPosition.z, 3);
}

TEST_F(States, TheTutorialHoldsAFlowAtItsState) {
    auto& elements = Services.Make<BindElementsService>();
    auto& state =
        WithStates(R"("Open": ". Scale to 2 in 0.5", "Default": [], "_tutorialState": true, "_id": 5)");
    auto* trigger = elements.TryLockTrigger({5, "Open"});
    // A plain SetValue passes the trigger without being held; only the awaited one below locks it.
    state.SetValue("Open");
    EXPECT_EQ(trigger->Get(), TutorialTriggerState::Wait);
    Task<> opening = state.SetValueAsync("Open");
    EXPECT_EQ(trigger->Get(), TutorialTriggerState::Locked);
    Player.Wait(3);
    // The tween took 0.5, so after 3 it is the tutorial alone that holds the state back, until
    // Disabled lets it go.
    EXPECT_FALSE(opening.Done());
    elements.Disabled({}, {5, "Open"});
    EXPECT_LT(SecondsUntil(opening), 0.02);

    state.Dispose();
    // Disposal brings the element back to its Default state.
    EXPECT_TRUE(state.IsIn("Default"));
}

TEST_F(States, MistakesAreReportedWhenTheContentIsRead) {
    // Each pair holds the states and a part of the error that reading them must give.
    std::pair<const char*, const char*> mistakes[] = {
        {R"("X": "./C Scale 2")", "there is no ./C"},
        {R"("X": "./A Scael to 2")", "A has no Scael"},
        {R"("X": "paint ./A")", "paint is neither a path nor a verb"},
        {R"("X": "play ./A Burst")", "A has no such state"},
        {R"("X": "text ./B no_such_key")", "there is no text with the key no_such_key"},
        {R"("X": "sound Sounds/Music/Lobby")", "no sound that ends by itself"},
        {R"("X": "await ./A")", "No signal handler on A gameObject."},
        {R"("X": "await . if-active")", "await takes no if-active"},
        {R"json("X": [], "OnStateChanged": ["./A:PlayState(Bang)"])json", "A has no state Bang"},
        {R"json("X": "call ./B:SetLocaleKey(no_key)")json", "there is no text with the key no_key"},
        {R"("X": "call Explode")", "nothing there has this action"},
        {R"("X": "on ./A", "Y": "off ./A")", "Error state id = Y value = A"},
        {R"("X": [], "Group/X": [])", "there are two states X"}};
    for (auto [states, message] : mistakes) {
        // The error comes while the element is being made, so it has to be expected before that. A
        // bad line doesn't take its state away: X is still there.
        Player.ExpectError(message);
        EXPECT_TRUE(WithStates(states).Has("X"));
    }
}

TEST_F(States, AGraphRunsItsNodesInTurnOnlyWhenItIsForced) {
    StateGraph graph;
    // The outer node runs its two parts in turn. The first starts the awaited signal and a call
    // side by side, and "after" belongs to the second.
    graph.OutTransitions =
        Json::Read<std::vector<StateNode>>(R"json([{"Id": "Go", "Nodes": [{"Type": "Secuence", "Nodes": [
        {"Type": "Parallel", "Nodes": [{"Lines": "await . Start"}, {"Lines": "call Note(beside)"}]},
        {"Type": "Root", "Nodes": [{"Lines": "call Note(after)"}]}]}]}])json");
    StateController controller(graph.States(WithStates("")), "Graph");
    Signal<> forced, unforced;
    controller.SetState(
        "Go", [&] { forced.Complete(); }, false, true);
    EXPECT_NEAR(SecondsUntil(forced), 1, 0.02);
    // The first part ends only with its slowest line, so "handled" comes before "after".
    EXPECT_THAT(Notes(), ElementsAre("Start", "beside", "handled", "after"));
    controller.SetState(
        "Go", [&] { unforced.Complete(); }, false, false);
    EXPECT_TRUE(unforced.Done());
    // Unforced, the graph doesn't wait for the handler: all its lines have run at once, and
    // "handled" would come only a second later.
    EXPECT_THAT(Notes(), ElementsAre("Start", "beside", "after"));
}

TEST_F(States, NeighboursOfOneSquadAreLinked) {
    // Draws the links as one sign each: "(" for First, "-" for Second, ")" for Last and "o" for
    // anything else.
    auto linksOf = [&](std::vector<std::string> ids) {
        std::vector<Ref<StateComponent>> links;
        // SetLinks gets one link for each id, matched by position.
        while (links.size() < ids.size())
            links.push_back(
                &Make<StateComponent>(R"({"Name": "Link", "States": {"Single|First|Second|Last": []}})"));
        SetLinks(ids, links);
        std::string text;
        for (const auto& link : links)
            text += link->IsIn("First") ? '(' : link->IsIn("Second") ? '-' : link->IsIn("Last") ? ')' : 'o';
        return text;
    };
    // Two A make a pair, the empty id stands alone, and three B have a first, a middle and a last.
    EXPECT_EQ(linksOf({"A", "A", "", "B", "B", "B"}), "()o(-)");
    EXPECT_EQ(linksOf({"A", "", "A", "", ""}), "oo)oo");
}

} // namespace
} // namespace Quarvel
