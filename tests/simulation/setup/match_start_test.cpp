/*
 * Runs whole matches on a small test level and checks which entities appear, when hosts and
 * systems are called and what is left afterwards. The logic classes registered here leave traces
 * with an id and a text, from which the tests read what was created. A test fills a handler's
 * start record, loads the scene, passes a container to the entry's Init and then steps the main
 * loop until the returned task is done. The world belongs to the fixture and outlasts a match, so
 * several can follow each other within one test.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/configs/match_creator.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/level_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/yard_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Gives the level's entity its surroundings, elimination settings and bounds before the base class
// takes over with the same entity and storage.
struct LevelLogic : TracingConfig<SceneRootConfig::InitData> {
    bool Init(const SceneRootConfig::InitData& data, const NewEntity& entity,
              ILogicComponentStorage& storage) override {
        entity.Add(EnvironmentData{});
        entity.Add(EliminationSettings{});
        entity.Add(WorldBoundsData{{100, 100, 100}, 50});
        return TracingConfig::Init(data, entity, storage);
    }
};
struct ObjectLogic : TracingConfig<SceneObjectConfig::InitData> {
    bool Init(const SceneObjectConfig::InitData& data, const NewEntity& entity,
              ILogicComponentStorage& storage) override {
        // An unavailable object is still created and goes through the base class, but disabled.
        // Queries that should see it have to include disabled entities.
        if (!data.Available) entity.Buffer->SetDisabled(entity.Entity, true);
        return TracingConfig::Init(data, entity, storage);
    }
};
struct MechanicLogic : TracingConfig<MechanicObjectConfig::InitData> {
    bool Init(const MechanicObjectConfig::InitData& data, const NewEntity& entity,
              ILogicComponentStorage& storage) override {
        // Without a position the entity gets no transform here, so a query for transforms finds
        // the placed mechanics and passes over the rest.
        if (data.Position) entity.Add(LocalTransform{*data.Position});
        return TracingConfig::Init(data, entity, storage);
    }
};
// These add no behaviour of their own; being separate types is enough, since the class name begins
// the text of each trace.
struct PlayerLogic : TracingConfig<PlayerConfig::InitData> {};
struct HeroLogic : TracingConfig<HeroConfig::InitData> {};
struct AbilityLogic : TracingConfig<AbilityConfig::InitData> {};
struct ConsumableLogic : TracingConfig<ConsumableConfig::InitData> {};
struct ExplosionLogic : TracingConfig<ExplosionConfig::InitData> {};
struct RagdollLogic : TracingConfig<RagdollConfig::InitData> {};
// Registration makes the types known by name, so that content can refer to them.
REGISTER_CONTENT(LevelLogic);
REGISTER_CONTENT(ObjectLogic);
REGISTER_CONTENT(MechanicLogic);
REGISTER_CONTENT(PlayerLogic);
REGISTER_CONTENT(HeroLogic);
REGISTER_CONTENT(AbilityLogic);
REGISTER_CONTENT(ConsumableLogic);
REGISTER_CONTENT(ExplosionLogic);
REGISTER_CONTENT(RagdollLogic);

// Writes the game mode and the gems into the start record, which lets a test see whether the
// level's presets reached the record of the handler.
class GemsPreset : public Asset, public ISharedLevelPreset {
public:
    void Initialize(StartData& data) override {
        data.GameModeType = GameModeType::GemGrab;
        data.GemData = {50, Count};
    }
    int Count = 0;
    FIELDS(GemsPreset, Count);
};
REGISTER_CONTENT(GemsPreset);

/// Writes down what it is handed.
struct Asking : QuarvelSystemBase, IProcessHandlerSystem, IInputHandlerSystem, IConnectHandlerSystem {
    std::vector<std::string> Diary;
    // Systems are handed null when a match is cleared, so the diary shows both the beginning and
    // the end of a match.
    void Init(ILogicInput* handler) override { Diary.push_back(handler ? "input" : "no input"); }
    void Init(ILogicProcess* handler) override { Diary.push_back(handler ? "process" : "no process"); }
    void SetStatus(int, bool) override {}
    void OnUpdate() override {}
};
struct CheatSystem : System {
    void OnUpdate() override {}
};

class MatchStartTest : public testing::Test {
protected:
    // The content root has to change before the two loads below, which resolve their paths against
    // it. The old root is kept for the destructor, as it is shared by the whole process.
    MatchStartTest() : _contentRoot(std::exchange(Assets::Root(), "tests/simulation/content")) {
        Levels = Assets::Load<CoreConfigLogicStorage>("Data/Levels");
        Templates = Assets::Load<CoreConfigPresentationStorage>("Data/Templates");
    }
    ~MatchStartTest() override {
        // A test may end early on a failed assertion with its level still loaded, so the level is
        // unloaded here, while the world still exists.
        Unload();
        Assets::Root() = _contentRoot;
    }

    /// One player with two heroes, of which only the first exists.
    static StartData TwoHeroes() {
        StartData data;
        data.LevelId = 7;
        StartPlayerData& player = data.Players.emplace_back();
        // Both entries name hero 10; level 0 is what makes the second one count as absent.
        player.Heroes = {{.Id = 10, .Level = 1}, {.Id = 10, .Level = 0}};
        return data;
    }

    CoreLogicEntry& LoadLevel() {
        Level = &Scenes::Load("Yard");
        Scenes::SetActive(*Level);
        // The instance is read after the scene is loaded, because it belongs to the scene and
        // changes with it.
        return *CoreLogicEntry::Instance();
    }
    void Unload() {
        // Level is cleared before the scene goes, so a second call, such as the one from the
        // destructor, does not unload it twice.
        if (Level) Scenes::Unload(*std::exchange(Level, nullptr));
        // One more pass of the loop, with no time added, for work left over from unloading.
        MainLoop().Step(0);
    }
    // The handler is passed by address and has to outlive the match that is started with it.
    LogicContainer Container(TestHandler& handler) const {
        return {{0.02f, 0.1f, false}, &handler, Levels, Templates};
    }
    static void Step(int count = 1) {
        for (int i = 0; i < count; i++)
            MainLoop().Step(0.02);
    }
    /// In the order of their creation, disabled ones too.
    std::vector<std::pair<int, std::string>> Traces() {
        std::vector<std::pair<int, std::string>> traces;
        // Without the disabled ones, the objects that ObjectLogic switches off would be missing
        // from the lists.
        for (auto [entity, id, trace] : World.Entities.Each<NetworkData, Trace, IncludeDisabled>())
            traces.emplace_back(id.Id, trace.Text);
        return traces;
    }

    SimulationWorld World;
    LogLines Log;
    Scene* Level = nullptr;
    CoreConfigLogicStorage* Levels;
    CoreConfigPresentationStorage* Templates;

private:
    std::filesystem::path _contentRoot;
};

} // namespace

TEST_F(MatchStartTest, TheStartRecordBecomesEntitiesWithTheirIds) {
    TestHandler handler;
    handler.Start = TwoHeroes();
    CoreLogicEntry& entry = LoadLevel();
    Step(3);
    // Three steps have passed with the scene loaded, yet the world holds a single entity: loading
    // waits for Init.
    EXPECT_THAT(World.Entities.All(), testing::SizeIs(1)) << "nothing loads before the match is asked for";

    Task<> start = entry.Init(Container(handler));
    EXPECT_EQ(entry.State(), CoreLogicEntry::StateType::Init);
    // One step is enough for the whole start; the task is done right after it.
    Step();
    EXPECT_TRUE(start.Done());
    start.Result().ThrowIfFailed();

    using Pair = std::pair<int, std::string>;
    std::vector<Pair> traces = Traces();
    // Traces come in order of creation, which need not follow the ids, so they are sorted before
    // the comparison.
    std::sort(traces.begin(), traces.end());
    // The numbers in a text follow the owners: 7_9_10 is ability 10 of hero 9 of player 7. A
    // single HeroLogic appears although two heroes were listed, because the second has level 0.
    EXPECT_THAT(
        traces,
        ElementsAre(
            Pair(1, "LevelLogic 1"), Pair(2, "MechanicLogic 2_"), Pair(3, "MechanicLogic 3_"),
            Pair(4, "MechanicLogic 4_"), Pair(5, "MechanicLogic 5_"), Pair(6, "MechanicLogic 6_"),
            Pair(7, "PlayerLogic 7"), Pair(9, "HeroLogic 7_9"), Pair(10, "AbilityLogic 7_9_10"),
            Pair(11, "ConsumableLogic 7_9"), Pair(12, "ConsumableLogic 7_9"), Pair(13, "ConsumableLogic 7_9"),
            Pair(14, "ExplosionLogic 14"), Pair(15, "ConsumableLogic 7_9"), Pair(16, "ConsumableLogic 7_9"),
            Pair(17, "ConsumableLogic 7_9"), Pair(18, "ExplosionLogic 18"), Pair(19, "ExplosionLogic 19"),
            Pair(20, "AbilityLogic 7_9_20"), Pair(21, "RagdollLogic 7_9"), Pair(22, "ExplosionLogic 22"),
            Pair(2045, "ObjectLogic 2045_Dynamic"), Pair(2046, "ObjectLogic 2046_Dynamic")));
    // The linkers exist just while the start is under way. The query includes disabled entities
    // and templates so that none can hide.
    EXPECT_TRUE((World.Entities.Each<With<ConfigLinker>, IncludeDisabled, IncludeTemplates>().IsEmpty()));
    EXPECT_TRUE((World.Entities.Each<With<Template>>().IsEmpty()));
    EXPECT_THAT(Log.Take(), ElementsAre("EntryCreator Init", "EntryCreator Init", "create players",
                                        "No GridData found. Disabling GridModificationSystem",
                                        "GridData not found. Disable PathfindingSystem"));
    EXPECT_THAT(handler.Diary, ElementsAre("start cycle", "end cycle"));
    // Read from the handler itself and not from a copy: the GemGrab mode was not set by the test
    // but written during the start.
    EXPECT_EQ(handler.Start.GameModeType, GameModeType::GemGrab)
        << "whoever looks later sees the level's mode";
}

TEST_F(MatchStartTest, TheHostGoesOnBeforeTheFirstMessagesLeave) {
    TestHandler handler;
    handler.Start = TwoHeroes();
    // The handler comes in as a parameter and not as a capture, because captures live in the
    // lambda and not in the coroutine. The task is taken by value so that it lasts as long as the
    // wait does; the handler has to outlive both.
    static auto wait = [](Task<> start, TestHandler& seen) -> Task<> {
        co_await start;
        seen.Diary.push_back("host");
    };
    Task<> host = wait(LoadLevel().Init(Container(handler)), handler);
    Step(2);
    // The host resumes inside the first cycle, so what it does on waking still comes before the
    // end of that cycle.
    EXPECT_THAT(handler.Diary, ElementsAre("start cycle", "host", "end cycle"));
}

TEST_F(MatchStartTest, SystemsGetWhatTheyAskFor) {
    // Added once and kept for both matches, which shows that a system is handed the new handler
    // each time.
    auto& asking = World.AddSystem<Asking>();
    // The world may already have a system of this name, and the lookup below goes by name, so
    // another is added only when it is missing.
    if (!World.FindSystem("CheatSystem")) World.AddSystem<CheatSystem>();
    for (bool cheats : {false, true}) {
        TestHandler handler;
        handler.Start = TwoHeroes();
        LogicContainer container = Container(handler);
        // Has to be set before Init, which receives the container.
        container.InitData.IsEnableCheats = cheats;
        CoreLogicEntry& entry = LoadLevel();
        Task<> start = entry.Init(container);
        Step(2);
        // Exchanging the diary for an empty one leaves the check after Clear with just the entries
        // that Clear causes.
        EXPECT_THAT(std::exchange(asking.Diary, {}), ElementsAre("input", "process"));
        EXPECT_THAT(handler.Listeners, Contains(&asking));
        // The second round also shows that a system switched off by one match is switched on again
        // by the next.
        EXPECT_EQ(World.FindSystem("CheatSystem")->Enabled, cheats);
        (void)entry.Clear();
        // The handler dies at the end of this round, so the systems must let go of it here.
        EXPECT_THAT(std::exchange(asking.Diary, {}), ElementsAre("no input", "no process"));
        Unload();
    }
}

TEST_F(MatchStartTest, BarrelsStandWhereOtherThingsWould) {
    // With 0 there is no object to place, so nothing with a transform appears and the log says
    // why. With 50 one barrel stands at (1, 2, 3).
    for (int barrel : {0, 50}) {
        TestHandler handler;
        handler.Start.LevelId = 7;
        handler.Start.ModifierData = {MatchModifierType::ExplosiveBarrels, barrel};
        CoreLogicEntry& entry = LoadLevel();
        Task<> start = entry.Init(Container(handler));
        Step(2);
        std::vector<glm::vec3> places;
        for (auto [entity, place] : World.Entities.Each<const LocalTransform, With<Trace>>())
            places.push_back(place.Position);
        if (barrel == 0) {
            EXPECT_THAT(places, IsEmpty());
            EXPECT_THAT(Log.Take(), Contains("ExplosiveBarrels Mechanics Object Id is 0"));
        } else {
            EXPECT_THAT(places, ElementsAre(glm::vec3(1, 2, 3)));
        }
        Entity crate;
        // The crate is disabled, so without IncludeDisabled the search would find nothing and
        // leave the entity empty.
        for (auto [entity, trace] : World.Entities.Each<const Trace, IncludeDisabled>())
            if (trace.Text == "ObjectLogic 2046_Dynamic") crate = entity;
        // Checked in both rounds: the crate gives way even when no barrel could be placed.
        EXPECT_TRUE(World.Entities.IsDisabled(crate));
        (void)entry.Clear();
        Unload();
    }
}

TEST_F(MatchStartTest, MatchesFollowEachOtherInOneWorld) {
    std::vector<std::pair<int, std::string>> traces;
    std::vector<std::size_t> counts;
    for (int match = 0; match < 10; match++) {
        TestHandler handler;
        // A fresh handler and record for each match let the ids begin anew, which the comparison
        // of traces depends on.
        handler.Start = TwoHeroes();
        CoreLogicEntry& entry = LoadLevel();
        Task<> start = entry.Init(Container(handler));
        Step(1000);
        ASSERT_TRUE(start.Done());
        start.Result().ThrowIfFailed();
        EXPECT_EQ(handler.Steps, 1000);
        // A second one would be left over from the match before.
        EXPECT_EQ(World.Entities.Each<With<Buffer<SyncEnabledStateOutput>>>().Count(), 1u);

        // The first match sets the measure, and the later ones must create the same entities with
        // the same ids in the same order.
        if (match == 0) traces = Traces();
        EXPECT_EQ(Traces(), traces) << match;
        // Two counts are kept per match: this one while it runs, and another after everything has
        // stopped. A leak in either would make a later match differ from the first.
        std::vector<std::size_t> now{World.Entities.All().size()};
        (void)entry.Clear();
        EXPECT_THAT(Traces(), IsEmpty());
        // Some hosts go on at once, others let the world rest a little.
        if (match % 2) Step(3);
        // Clear ends the ticking at once, so the count stays at 1000 even in the rounds that took
        // three more steps.
        EXPECT_EQ(handler.Steps, 1000);
        Unload();
        // Systems may still have to hear of the stop, and what they remove then must be gone
        // before the second count.
        World.DeliverStops();
        now.push_back(World.Entities.All().size());
        if (match == 0) counts = now;
        EXPECT_EQ(now, counts) << match;
    }
}

TEST_F(MatchStartTest, AStartThatCannotSucceedEnds) {
    // Turns a task into text so that the three outcomes can be compared alike: still waiting, the
    // message of the failure, or success.
    auto failure = [](const Task<>& start) -> std::string {
        if (!start.Done()) return "still waiting";
        try {
            start.Result().ThrowIfFailed();
        } catch (const std::exception& reason) {
            return reason.what();
        }
        return "succeeded";
    };
    TestHandler handler;
    handler.Start = TwoHeroes();
    handler.Start.Players[0].Heroes[0].Id = 999;
    CoreLogicEntry* entry = &LoadLevel();
    Task<> start = entry->Init(Container(handler));
    Step(2);
    EXPECT_THAT(failure(start), HasSubstr("no Quarvel.HeroConfig with id 999"));
    // A failed start must also remove its half-linked entities, or the next one would come upon
    // them.
    EXPECT_TRUE((World.Entities.Each<With<ConfigLinker>, IncludeDisabled, IncludeTemplates>().IsEmpty()));
    EXPECT_THAT(Log.Take(), Contains("No id = 999"));
    (void)entry->Clear();

    // The templates went with the failed match: without its scene anew, the level never completes.
    start = entry->Init(Container(handler));
    // Ten steps add just 0.2 to the clock, which is not enough to give up.
    Step(10);
    EXPECT_EQ(failure(start), "still waiting");
    // Lets the time run out in a single step instead of many small ones.
    MainLoop().Step(31);
    EXPECT_EQ(failure(start), "the match didn't start in time");

    // A start that timed out can be followed by another without Clear in between.
    start = entry->Init(Container(handler));
    // False means that the level is not complete yet. Clear then cancels the waiting start.
    EXPECT_FALSE(entry->AddEntryPoint());
    (void)entry->Clear();
    EXPECT_EQ(failure(start), "cancelled");
    start = entry->Init(Container(handler));
    // Were the entry point from before Clear still counted, this one would complete the level and
    // return true.
    EXPECT_FALSE(entry->AddEntryPoint()) << "half a level of the start before doesn't count";

    start = entry->Init(Container(handler));
    // Unloading the scene without Clear also has to end the waiting task, or the host would wait
    // for an entry that no longer exists.
    Unload();
    EXPECT_EQ(failure(start), "cancelled");
    EXPECT_EQ(CoreLogicEntry::Instance(), nullptr);

    // The record still names hero 999, so it is made anew, and the id counter goes back to 0. The
    // scene is loaded again too, since it brings the templates.
    handler.Start = TwoHeroes();
    handler.LastId = 0;
    start = LoadLevel().Init(Container(handler));
    Step(2);
    EXPECT_EQ(failure(start), "succeeded");
}

TEST_F(MatchStartTest, ATemplateThatIsMissingHarmsOnlyWhoNeedsIt) {
    TestHandler handler;
    handler.Start = TwoHeroes();
    // An empty entry among the templates must not fail a match that never asks for it.
    Templates->Configs.emplace_back();
    Task<> start = LoadLevel().Init(Container(handler));
    Step(2);
    // Taken out before the assertion, which leaves the test on failure and would keep the empty
    // entry in the list.
    Templates->Configs.pop_back();
    ASSERT_TRUE(start.Done());
    EXPECT_NO_THROW(start.Result().ThrowIfFailed());
}

TEST_F(MatchStartTest, TheLevelBeforeMayGoLate) {
    LoadLevel();
    // Kept aside because the next LoadLevel overwrites Level, and the first scene would then be
    // out of reach.
    Scene& before = *Level;
    CoreLogicEntry& entry = LoadLevel();
    Scenes::Unload(before);
    Step();
    // The old scene leaves after the new one has registered its entry, so it may clear the
    // instance only if that is still its own.
    EXPECT_EQ(CoreLogicEntry::Instance(), &entry);
}
