/*
 * Drives SceneService and TransitionService frame by frame. The scene tests start loads, let five
 * frames pass and look at the outcome and the object tree. The transition tests hand over stages
 * that write their steps into a shared diary, whose text shows the order in which the service ran
 * them.
 */
#include "client/gui/scene_service.h"
#include "client/gui/transition_service.h"
#include "engine/time/frame_loop.h"
#include "tests/client/gui/gui_fixture.h"

using namespace Engine;
using namespace Quarvel;

namespace {

const std::string Here = "../../tests/client/gui/Here", There = "../../tests/client/gui/There";

struct Exhibit {
    std::string Name;
};

class TrialRoot final : public BaseRootContainer {};
class TrialStand final : public BaseSceneContainer<Exhibit> {
public:
    using BaseSceneContainer::Model;
};
REGISTER_CONTENT(TrialRoot);
REGISTER_CONTENT(TrialStand);

class Stage final : public BaseInitializer {
public:
    Stage(std::string name, std::string& diary) : _name(std::move(name)), _diary(diary) {}
    Task<> PrepareLoad() override { return Note("prepare"); }
    Task<> Load() override { return Note("load"); }
    Task<> Unload() override { return Note("unload"); }

private:
    Task<> Note(std::string step) {
        // Each step ends a frame after it began, so steps that overlapped or came in another order
        // would show in the diary. Broken throws here too, and thus fails in its very first step.
        co_await MainLoop().NextFrame();
        if (_name == "Broken") throw std::runtime_error("the stage is broken");
        _diary += _name + " " + step + ", ";
    }

    std::string _name;
    std::string& _diary;
};

Ref<Scene> Outcome(Signal<Ref<Scene>> load) {
    EXPECT_TRUE(load.Done());
    Ref<Scene> scene;
    // The load has to be done by now: the coroutine then runs through without waiting, and scene
    // is filled before it is returned. A load that was overtaken or failed leaves it empty.
    Task<> reading = [](Signal<Ref<Scene>> load, Ref<Scene>& scene) -> Task<> {
        scene = co_await load;
    }(load, scene);
    return scene;
}

} // namespace

TEST_F(GuiTest, OfTwoLoadsTheSecondWins) {
    SceneService scenes(Services, Settings, {});
    auto first = scenes.LoadScene(Here), second = scenes.LoadScene(There);
    Frames(5);
    EXPECT_FALSE(Outcome(first));
    EXPECT_TRUE(Outcome(second));
    EXPECT_EQ(scenes.LoadedScene().Peek(), There);
    EXPECT_FALSE(TryFind("Here"));

    EXPECT_FALSE(TryFind("Stand"));
    Exhibit exhibit{"vase"};
    scenes.Bind(exhibit)->Show();
    EXPECT_EQ(Find<TrialStand>("There/Stand").Model(), &exhibit);
    scenes.Unbind(exhibit);
    EXPECT_EQ(Find<TrialStand>("There/Stand").Model(), nullptr);

    Ref<SceneObject> stand = &Find("There/Stand");
    // A plain load of the scene that is already there keeps its objects, while the one below, with
    // a second argument, replaces them.
    scenes.LoadScene(There);
    Frames(5);
    EXPECT_TRUE(stand);
    scenes.LoadScene(There, "Gui/Kit/Spinner");
    Frames(5);
    EXPECT_FALSE(stand) << "a level that was played in is entered anew";
    EXPECT_TRUE(TryFind("Spinner"));
}

TEST_F(GuiTest, ALobbyThatCantBeLoadedIsReported) {
    // Set before the service is made. The failed load gives two errors, its own and one because
    // the scene is the lobby, and its result is empty rather than an exception.
    Settings.LobbySceneName = "Nowhere";
    SceneService scenes(Services, Settings, {});
    ExpectError("Nowhere");
    ExpectError("The lobby can't be loaded");
    auto lobby = scenes.LoadScene("Nowhere");
    Frames(5);
    EXPECT_FALSE(Outcome(lobby));
}

TEST_F(GuiTest, TheNextStagePreparesBeforeTheOldOneGoes) {
    TransitionService transitions(Services);
    std::string diary;
    for (const char* name : {"A", "B"}) {
        transitions.InitializeAsync(std::make_shared<Stage>(name, diary));
        // Five frames are enough for B's turn, which takes three steps of a frame: B prepares, A
        // unloads, B loads.
        Frames(5);
    }
    EXPECT_EQ(diary, "A prepare, A load, B prepare, A unload, B load, ");

    ExpectError("the stage is broken");
    Signal<> swap = transitions.InitializeAsync(std::make_shared<Stage>("Broken", diary));
    Frames(5);
    // The failure is logged and also reaches whoever holds the signal.
    EXPECT_ANY_THROW(swap.ThrowIfFailed());
}

TEST_F(GuiTest, WaitingScenariosRunOneAtATimeWhenTheyMay) {
    TransitionService transitions(Services);
    std::string diary;
    Stage late("late", diary), early("early", diary);
    bool mayRun = false;
    transitions.PushWaitingScenario([&] { return late.Load(); }, [&] { return mayRun; });
    transitions.PushWaitingScenario([&] { return early.Load(); });
    // The first in line may not run yet, and the second overtakes it. The condition is asked again
    // later, so setting mayRun is enough to start the other.
    Frames(5);
    EXPECT_TRUE(transitions.IsWaiting());
    mayRun = true;
    Frames(5);
    EXPECT_EQ(diary, "early load, late load, ");
}
