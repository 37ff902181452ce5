/*
 * Runs the simulation and its views in one process, joined by a SyncFactory, and checks what the
 * views get to see and when. A step advances the clock by 20 ms, runs one cycle of the logic and
 * then updates the views, which show each change a few steps later. Inputs go the other way and
 * are there for the next cycle. The last tests end one or both sides and check that nothing passes
 * into the next match or out of a finished one.
 */
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "foundation/contracts/watch.h"
#include "replication/core/sync_factory.h"
#include "tests/log_lines.h"
#include "tests/replication/seen_component.h"

using namespace Quarvel;

namespace {

struct LocalMatchTest : testing::Test {
    static constexpr int Hero = 5;

    LocalMatchTest() { Begin(); }
    // Also used in the middle of a test to start a second match on the same factory. Player 2 is
    // bound to entity 1002, the id under which its inputs reach the logic.
    void Begin() {
        Logic = Factory.CreateLogic(true, {});
        Views = Factory.CreatePresentation(2, true, 0.02f, {});
        Logic->Creator().Storage().BindPlayerId(2, 1002);
    }
    template<class Simulate>
    void Step(Simulate simulate) {
        // The clock moves by the same 20 ms as the cycle, and Update comes last so that the views
        // can take in what the cycle has just finished.
        Clock.Advance(0.02);
        Logic->Process().StartCycle(0.02f);
        simulate();
        Logic->Process().EndCycle();
        Views->Update();
    }
    void Steps(int count) {
        for (int i = 0; i < count; i++)
            Step([] {});
    }
    IHpOutputComponent& Hp() { return Logic->Output().GetSync(Hero).GetOutput<IHpOutputComponent>(); }

    SharedMatchSettings Settings;
    Engine::FrameClock Clock;
    // The factory takes the two members above it, and both handlers come from the factory. With
    // this order the handlers are destroyed first.
    SyncFactory Factory{Settings, Clock};
    std::unique_ptr<LogicHandler> Logic;
    std::unique_ptr<PresentationHandler> Views;
};

TEST_F(LocalMatchTest, TheViewsFollowAFewStepsBehind) {
    Seen<IHpOutputComponent> view;
    Views->Output().Bind(Hero, &view);
    Views->Connect({});
    Step([&] {
        Hp().Set<"Hp">(100);
        // Overwrites the 100 within the same step, so the views only ever hear of 80.
        Hp().Set<"Hp">(80);
    });
    Steps(1);
    // Two steps have run, fewer than the views are behind; after four the value is there.
    EXPECT_EQ(StateOf<"Hp">(view).Value, 0);
    Steps(2);
    EXPECT_EQ(StateOf<"Hp">(view).All, (std::vector{0, 80}));
}

TEST_F(LocalMatchTest, WhatWasSetBeforeTheConnectionIsShownAtOnceAndNotAgain) {
    Seen<IHpOutputComponent> view;
    Seen<IRagdollOutputComponent> ragdoll;
    Views->Output().Bind(Hero, &view);
    Views->Output().Bind(Hero, &ragdoll);
    for (int hp = 1; hp <= 10; hp++)
        Step([&] { Hp().Set<"Hp">(hp); });
    Logic->Output().GetSync(Hero).GetOutput<IRagdollOutputComponent>().Get<"Bones">().SetValue(
        3, Engine::Math::FromEuler({0, 90, 0}));
    Views->Connect({});
    // Connect itself hands over the present state; no Update has run since.
    EXPECT_EQ(StateOf<"Hp">(view).Value, 10);
    EXPECT_LT(
        Engine::Math::Angle(StateOf<"Bones">(ragdoll).Slots.at(3).Value, Engine::Math::FromEuler({0, 90, 0})),
        1);
    Steps(2);
    Step([&] { Hp().Set<"Hp">(20); });
    Steps(50);
    // 1 to 9 were gone before the connection, and 10 was shown by it, so neither may be played
    // back later.
    EXPECT_EQ(StateOf<"Hp">(view).All, (std::vector{0, 10, 20}));
}

TEST_F(LocalMatchTest, WhoComesBackSeesWhatIsSetByNowAndTheClockHasGoneOn) {
    Seen<IHpOutputComponent> view;
    Views->Output().Bind(Hero, &view);
    Views->Connect({});
    Steps(20);
    Views->Disconnect();
    // Set while nobody is connected, so only the state handed over by the next Connect can bring
    // it.
    Step([&] { Hp().Set<"Hp">(70); });
    Steps(20);
    const int before = Logic->Teleport().CurrentTime();
    Views->Connect({});
    EXPECT_EQ(StateOf<"Hp">(view).Value, 70);
    Step([&] { Hp().Set<"Hp">(60); });
    // One step must add exactly 20: reconnecting neither resets the clock nor makes it catch up.
    EXPECT_EQ(Logic->Teleport().CurrentTime(), before + 20);
    Steps(3);
    EXPECT_EQ(StateOf<"Hp">(view).All, (std::vector{0, 70, 60}));
}

TEST_F(LocalMatchTest, ViewsMayComeWhileTheyAreTold) {
    Seen<IHpOutputComponent> others;
    Watch<IHpOutputComponent> view;
    view.On<"Hp">([&](int hp) {
        // The check for `hp > 0` keeps a first call with 0 from binding anything, so the hundred
        // views are bound while Connect is still telling this one. The 70 of entity 150 must then
        // reach one of them.
        for (int entity = 100; hp > 0 && entity < 200; entity++)
            Views->Output().Bind(entity, &others);
    });
    Views->Output().Bind(Hero, &view);
    Hp().Set<"Hp">(50);
    Logic->Output().GetSync(150).GetOutput<IHpOutputComponent>().Set<"Hp">(70);
    Views->Connect({});
    EXPECT_THAT(StateOf<"Hp">(others).All, testing::Contains(70));
}

TEST_F(LocalMatchTest, AHeroWhoJumpsDoesntSlide) {
    Seen<ITransformOutputComponent> view;
    Views->Output().Bind(Hero, &view);
    Views->Connect({});
    for (int i = 0; i < 60; i++)
        Step([&] {
            auto& transform = Logic->Output().GetSync(Hero).GetOutput<ITransformOutputComponent>();
            // The jump is announced in step 30, but the new position follows only in step 34. A
            // blend across that gap would show places between 2.9 and 100.
            if (i == 30) Logic->Teleport().Teleportation(Hero);
            if (i < 30 || i > 33) transform.Set<"Position">({i < 30 ? i * 0.1f : 100, 0, 0});
        });
    for (glm::vec3 position : StateOf<"Position">(view).All)
        EXPECT_TRUE(position.x < 3 || position.x > 99);
    EXPECT_EQ(StateOf<"Position">(view).Value.x, 100);
}

TEST_F(LocalMatchTest, InputsReachTheNextStepEachWithItsOwnValues) {
    Views->Connect({});
    Views->Input().SetValue<ITauntInputComponent>(7);
    Views->Input().SetValue<ITauntInputComponent>(7);
    Views->Input().SetValue<IMoveInputComponent>(MoveData{1, 0});
    Views->Input().SetValue<IMoveInputComponent>(MoveData{1, 0});
    Step([&] {
        // Two equal taunts are two wishes and both arrive, while a repeated move is no change and
        // arrives once.
        ASSERT_EQ(Logic->Input().GetList<ITauntInputComponent>().size(), 2u);
        EXPECT_EQ(Logic->Input().GetList<ITauntInputComponent>()[0].NetworkPlayerId, 1002);
        EXPECT_EQ(Logic->Input().GetList<IMoveInputComponent>().size(), 1u);
    });
    // Inputs last for one step only.
    Step([&] { EXPECT_TRUE(Logic->Input().GetList<ITauntInputComponent>().empty()); });
}

TEST_F(LocalMatchTest, TheNextMatchBeginsWithNothingOfTheLast) {
    Views->Connect({});
    Hp().Set<"Hp">(50);
    Views->Input().SetValue<IMoveInputComponent>(MoveData{1, 0});
    Factory.ClearLocalPresentation(*Views);
    Factory.ClearLocalLogic(*Logic);
    Begin();
    Seen<IHpOutputComponent> view;
    Views->Output().Bind(Hero, &view);
    Views->Connect({});
    // The same move as in the last match: if its value were still remembered, it would count as no
    // change and the list would stay empty.
    Views->Input().SetValue<IMoveInputComponent>(MoveData{1, 0});
    Step([&] { EXPECT_EQ(Logic->Input().GetList<IMoveInputComponent>().size(), 1u); });
    Steps(20);
    EXPECT_EQ(StateOf<"Hp">(view).Value, 0);
}

TEST_F(LocalMatchTest, AClientWhoLeavesLateDoesntCloseTheNextMatch) {
    Factory.ClearLocalLogic(*Logic);
    Logic = Factory.CreateLogic(true, {});
    // The old views are cleared only after the new logic exists. This must not touch the new
    // match, so the value set below still arrives.
    Factory.ClearLocalPresentation(*Views);
    Views = Factory.CreatePresentation(2, true, 0.02f, {});
    Watch<IHpOutputComponent> view;
    Views->Output().Bind(Hero, &view);
    Hp().Set<"Hp">(50);
    Views->Connect({});
    EXPECT_EQ(view.Last<"Hp">(), 50);
}

TEST_F(LocalMatchTest, ASideThatIsDoneChangesNothingAnyMore) {
    Seen<IHpOutputComponent> view;
    Views->Output().Bind(Hero, &view);
    Views->Connect({});
    Factory.ClearLocalLogic(*Logic);
    LogLines log;
    // The finished side logs the error but still returns a component, so late callers can set
    // values that lead nowhere.
    Hp().Set<"Hp">(50);
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr(
                                "Error TryCreateLogicObject. Get object id = 5 before dispose")));
    Steps(10);
    EXPECT_EQ(StateOf<"Hp">(view).Value, 0);
    Factory.ClearLocalPresentation(*Views);
    Views->Output().Bind(Hero, &view);
    // Exactly one line is expected, so the earlier Take must have removed the one before.
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr(
                                "Error TryCreatePresentationObject. Get object id = 5 before dispose")));
}

} // namespace
