/*
 * Checks how parts live under a container: injection, the start and updates of widgets, disposal
 * by priority, and slide states passed to registered parts. The parts write what happens to them
 * into a string, so one comparison proves both the calls and their order. Exceptions end up in
 * Log, which Take empties between steps.
 */
#include <gmock/gmock.h>

#include "client/elements/base_element.h"
#include "client/elements/bind_elements_service.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "tests/log_lines.h"

namespace Quarvel {
namespace {

using namespace Engine;
using testing::ElementsAre;

struct Diary {
    std::string Text;
};

struct TellingWidget : BaseWidget {
    int ItsOrder = 1;
    int Order() const override { return ItsOrder; }
    void Tell(const char* what) { Use<Diary>().Text += Object().Name + what; }
    void OnIniting() override { Tell(" begins;"); }
    void OnDisabled() override { Tell(" is off;"); }
    void OnUpdating() override { throw std::runtime_error(Object().Name + " stumbles"); }
};

struct BrokenPart : SceneComponent, Injectable {
    void OnInject() override { Use<std::string>(); }
};

struct Elements : testing::Test {
    ~Elements() override {
        // A test may have destroyed Root already, which leaves the Ref empty. The members outlive
        // this body, so Services still stands during the step that completes the destruction.
        if (Root) Destroy(*Root);
        MainLoop().Step(0);
    }
    DependencyManager Services;
    Diary& Told = Services.Make<Diary>();
    Ref<SceneObject> Root = &Scenes::Active().Top.AddChild("Root");
    LogLines Log;
};

TEST_F(Elements, WidgetsBeginByTheirOrderAndStopAtTheirFirstFailure) {
    Root->Add<BrokenPart>();
    Root->AddChild("a").Add<TellingWidget>().SetEnabled(false);
    Root->AddChild("b").Add<TellingWidget>().ItsOrder = 0;
    Root->AddChild("c").Add<TellingWidget>().Object().SetActive(false);
    Services.SetInjectSceneObject(*Root);
    EXPECT_THAT(Log.Take(),
                ElementsAre("Exception in gameObject = Root", testing::HasSubstr("Nothing is bound")));

    BaseWidgetUtility::InitWidgets(*Root);
    // b has order 0 and goes first. a is disabled and hears so right after its own beginning; c,
    // on an inactive object, begins too but hears nothing.
    EXPECT_EQ(Told.Text, "b begins;a begins;a is off;c begins;");
    MainLoop().Step(0.1);
    MainLoop().Step(0.1);
    // Two frames give one line: b isn't updated again once it has thrown, and a and c aren't
    // updated.
    EXPECT_THAT(Log.Take(), ElementsAre(testing::HasSubstr("b stumbles")));
}

TEST_F(Elements, TheContainerDisposesFromTheHighestPriorityDownWhateverFails) {
    Services.AddSceneObject(*Root, 4);
    for (auto [priority, name] : {std::pair{0, "a"}, {2, "b"}, {1, "c"}, {2, "d"}})
        Services.OnDispose(priority, [this, name = name] { Told.Text += name; });
    Services.OnDispose(3, [] { throw std::runtime_error("no"); });
    Services.Dispose();
    Services.Dispose();
    MainLoop().Step(0);
    // The failure at 3 stops none of the later steps: b and d share 2 and keep the order they were
    // added in, then come c at 1 and a at 0. The second Dispose repeats nothing.
    EXPECT_EQ(Told.Text, "bdca");
    EXPECT_EQ(Log.Take().size(), 1);
    EXPECT_FALSE(Root);
}

struct HeldPart : ITutorialStateElement {
    std::string Story;
    Property<TutorialTriggerState> Trigger;
    int Id() const override { return 7; }
    void SetState(const std::string& state) override { Story += state + ";"; }
    Property<TutorialTriggerState>& LockTrigger(const std::string&) override { return Trigger; }
    void UnlockTrigger() override { Story += "unlocked;"; }
};

TEST_F(Elements, SlidesReachOnlyThePartsThatAreAlive) {
    BindElementsService registry;
    HeldPart part;
    Subscription registration = registry.Register(part);
    EXPECT_EQ(registry.TryLockTrigger({7, "Shown"}), &part.Trigger);
    registry.Enabled({{7, "Hidden"}, {8, "Nobody"}});
    registry.Disabled({{7, "Hidden"}}, {7, "Shown"});
    registration.reset();
    // Nobody is registered as 8, which does no harm. The story is read after both Disabled and the
    // reset, so it fixes the order of the words and not which call gave the last ones.
    EXPECT_EQ(part.Story, "Hidden;unlocked;Idle;Default;");
    EXPECT_EQ(registry.TryLockTrigger({7, "Shown"}), nullptr);

    EXPECT_EQ(&registry.Get(5, 0), &registry.Get(5, 1));
    EXPECT_EQ(registry.Get(5, 0).RTransform().Name, "error_control_id_5");
    EXPECT_THAT(Log.Take().back(), testing::HasSubstr("No control for id = 5 context = 0"));
}

} // namespace
} // namespace Quarvel
