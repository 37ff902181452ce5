/*
 * Exercises the entity tables, their queries and command buffers first, then worlds that run
 * systems in fixed steps, and finally the transforms that follow their parents. The entity tests
 * use a bare EntityManager and tiny components. The system tests write each start, update and stop
 * into one shared diary, which they empty before they begin and compare after each update.
 */
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/ecs/transform.h"
#include "engine/ecs/world.h"

using namespace Engine;

namespace {

struct Health {
    int Value = 0;
};
struct Target {
    Entity Aim;
};
struct Dead {};
// Enableable gives the component a switch of its own: it can be turned off without being removed
// and keeps its data.
struct Shield {
    static constexpr bool Enableable = true;
    int Strength = 0;
};
struct Wound {
    int Depth = 0;
    Entity Dealer;
};

// Gives the matches in the order in which a query visits them, so a comparison checks the order
// too.
template<class... Terms>
std::vector<Entity> List(EntityManager& entities) {
    return entities.Each<Terms...>().ToList();
}

} // namespace

TEST(Ecs, HandlesOfDestroyedEntitiesReadAsMissing) {
    EntityManager entities;
    Entity old = entities.Create(Health{5});
    entities.Destroy(old);
    Entity reused = entities.Create(Health{7});
    // The index is used again, so it alone doesn't identify an entity: the old handle has to stay
    // missing although its place is taken.
    EXPECT_EQ(reused.Index, old.Index);
    EXPECT_FALSE(entities.Exists(old));
    EXPECT_EQ(entities.Find<Health>(old), nullptr);
    EXPECT_FALSE(entities.Remove<Health>(old));
    EXPECT_THROW(entities.Get<Health>(old), std::out_of_range);
    EXPECT_EQ(entities.Get<Health>(reused).Value, 7);
    EXPECT_FALSE(entities.Exists(Entity{}));
}

TEST(Ecs, QueriesKeepCreationOrderWhateverChanges) {
    EntityManager entities;
    Entity a = entities.Create(Health{1});
    Entity b = entities.Create();
    Entity c = entities.Create(Health{3}, Dead{});
    EXPECT_EQ(List<Health>(entities), (std::vector{a, c}));
    entities.Add<Health>(b);
    entities.Remove<Health>(a);
    // Removing and adding Health doesn't move a to the end, because the order is that of the
    // entities' creation and not of their components.
    entities.Add<Health>(a);
    EXPECT_EQ(List<Health>(entities), (std::vector{a, b, c}));
    // The extra parentheses keep the macro from splitting its arguments at the comma between the
    // template arguments.
    EXPECT_EQ((List<With<Health>, Without<Dead>>(entities)), (std::vector{a, b}));
    entities.Destroy(b);
    Entity late = entities.Create(Health{4}); // takes the place of b in the table, not in the order
    EXPECT_EQ(List<Health>(entities), (std::vector{a, c, late}));
}

TEST(Ecs, PassSeesItsSnapshotWhileTheBodyChangesEverything) {
    EntityManager entities;
    std::vector<Entity> all;
    for (int i = 0; i < 100; i++)
        all.push_back(entities.Create(Health{i}));
    // Each even entity destroys the odd one after it before its turn comes, so 50 of the 100 are
    // visited. The 50 created on the way wait for a later pass, and with them the count is 100
    // again.
    std::vector<int> seen;
    for (auto [entity, health] : entities.Each<Health>()) {
        seen.push_back(health.Value);
        entities.Create(Health{1000 + health.Value});
        if (health.Value % 2 == 0) entities.Destroy(all[health.Value + 1]);
        entities.Add<Dead>(entity);
    }
    ASSERT_EQ(seen.size(), 50u);
    for (int i = 0; i < 50; i++)
        EXPECT_EQ(seen[i], 2 * i);
    EXPECT_EQ(entities.Each<Health>().Count(), 100u);
    EXPECT_EQ(entities.Each<With<Dead>>().Count(), 50u);
}

TEST(Ecs, PassWithinAPassSeesWhatIsNew) {
    EntityManager entities;
    entities.Create(Health{1});
    int seen = 0;
    for (auto [entity, health] : entities.Each<Health>()) {
        seen += health.Value;
        entities.Create(Health{2});
        // The inner query starts after the creation and counts both entities, while the outer pass
        // keeps to the one it began with.
        EXPECT_EQ(entities.Each<Health>().Count(), 2u);
    }
    EXPECT_EQ(seen, 1);
}

TEST(Ecs, EnableableComponentHasABitOfItsOwn) {
    EntityManager entities;
    Entity entity = entities.Create(Shield{3});
    EXPECT_TRUE(entities.SetEnabled<Shield>(entity, false));
    EXPECT_TRUE(entities.Has<Shield>(entity));
    EXPECT_EQ(entities.Find<Shield>(entity)->Strength, 3);
    // A switched-off Shield is still there for Has and Find, but queries treat it as missing: Each
    // passes it over, and Without<Shield> matches.
    EXPECT_TRUE(entities.Each<Shield>().IsEmpty());
    EXPECT_EQ((entities.Each<Shield, AnyEnabledState>().Count()), 1u);
    entities.Add<Health>(entity);
    EXPECT_EQ((entities.Each<Health, Without<Shield>>().Count()), 1u);
    entities.SetEnabled<Shield>(entity, true);
    EXPECT_TRUE((entities.Each<Health, Without<Shield>>().IsEmpty()));
}

TEST(Ecs, DisabledAndTemplatesHideFromDefaultQueries) {
    EntityManager entities;
    Entity part = entities.Create(Health{2});
    Entity whole = entities.Create(Health{1});
    entities.Add(whole, Buffer<LinkedEntity>{{whole}, {part}});
    // Disabling the whole also disables the entities in its LinkedEntity buffer, so the part
    // disappears from the query as well.
    entities.SetDisabled(whole, true);
    EXPECT_TRUE(entities.Each<Health>().IsEmpty());
    EXPECT_EQ((entities.Each<Health, IncludeDisabled>().Count()), 2u);
    entities.SetDisabled(whole, false);
    entities.Add<Template>(part);
    EXPECT_EQ(List<Health>(entities), std::vector{whole});
    // Naming Template in the query brings the templates back that it would otherwise leave out.
    EXPECT_EQ((List<Health, With<Template>>(entities)), std::vector{part});
}

TEST(Ecs, InstancesReferToTheirOwnParts) {
    EntityManager entities;
    Entity outside = entities.Create();
    Entity root = entities.Create(Health{1}, Template{});
    Entity hand = entities.Create(Target{root}, Template{}, Shield{1});
    entities.SetEnabled<Shield>(hand, false);
    entities.Add(root, Target{outside});
    // This list decides what belongs to the group. Instantiate copies its members and redirects
    // references among them, while references to outside stay as they are.
    entities.Add(root, Buffer<LinkedEntity>{{root}, {hand}});
    entities.Add(root, Buffer<Wound>{{4, hand}, {5, outside}});

    Entity copy = entities.Instantiate(root);
    auto& wounds = entities.Get<Buffer<Wound>>(copy);
    Entity copiedHand = wounds[0].Dealer;
    EXPECT_NE(copiedHand, hand);
    EXPECT_EQ(entities.Get<Target>(copiedHand).Aim, copy);
    EXPECT_EQ(entities.Get<Target>(copy).Aim, outside);
    EXPECT_EQ(wounds[1].Dealer, outside);
    EXPECT_FALSE(entities.IsEnabled<Shield>(copiedHand));
    // Only the copy turns up: it has lost the Template that still hides the root it was made from.
    EXPECT_EQ(List<Health>(entities), std::vector{copy});

    // Destroying the copy takes its own linked hand along and leaves the template's hand alone.
    entities.Destroy(copy);
    EXPECT_FALSE(entities.Exists(copiedHand));
    EXPECT_TRUE(entities.Exists(hand));
}

TEST(Ecs, SingletonMeansExactlyOne) {
    EntityManager entities;
    EXPECT_EQ(entities.FindSingleton<Health>(), nullptr);
    Entity one = entities.Create(Health{1});
    EXPECT_EQ(entities.SingletonEntity<Health>(), one);
    entities.Create(Health{2});
    // Two matches are as bad as none: Find answers with null and Get throws.
    EXPECT_EQ(entities.FindSingleton<Health>(), nullptr);
    EXPECT_THROW(entities.GetSingleton<Health>(), std::logic_error);
}

TEST(Ecs, CommandBufferPlaysInOrderAndSkipsTheDead) {
    EntityManager entities;
    Entity gone = entities.Create();
    Entity there = entities.Create(Health{1});
    CommandBuffer commands(entities);
    // The entity is made only in Play, so this handle stands for it until then. Play replaces it
    // wherever it was recorded, also inside the Target of another entity.
    Entity made = commands.Create();
    commands.Add(there, Target{made});
    commands.Add(gone, Health{2});
    // There is no Wound buffer yet: the first Append creates it and the second adds to it.
    commands.Append(there, Wound{1, {}});
    commands.Append(there, Wound{2, {}});
    commands.Add(there, Health{3});
    commands.Remove<Dead>(there);
    commands.Add(made, Health{4});
    // Goes away after its command was recorded, so Play has to pass over that command and still
    // carry out the later ones.
    entities.Destroy(gone);
    EXPECT_EQ(entities.Get<Health>(there).Value, 1);
    commands.Play();
    EXPECT_EQ(entities.Get<Health>(there).Value, 3);
    EXPECT_EQ(entities.Get<Buffer<Wound>>(there).size(), 2u);
    EXPECT_EQ(entities.Get<Health>(entities.Get<Target>(there).Aim).Value, 4);
}

TEST(Ecs, LongNamesAreCutBetweenCharacters) {
    EntityManager entities;
    Entity entity = entities.Create();
    // The last character takes two bytes in UTF-8, which makes 62 in all. They don't fit, and the
    // character is dropped whole rather than cut in half.
    entities.SetName(entity, std::string(60, 'x') + "é");
    EXPECT_EQ(std::string_view(entities.Name(entity)), std::string(60, 'x'));
    entities.Destroy(entity);
    EXPECT_EQ(std::string_view(entities.Name(entity)), "ENTITY_NOT_FOUND");
}

#if defined(__SANITIZE_ADDRESS__)
// Needs a build with AddressSanitizer, which reports the read of memory that the manager has
// marked as unused. The volatile variable keeps the compiler from leaving the read out.
TEST(EcsDeathTest, ReferenceToARemovedComponentIsCaught) {
    EntityManager entities;
    Entity entity = entities.Create(Health{1});
    int* held = &entities.Get<Health>(entity).Value;
    entities.Remove<Health>(entity);
    EXPECT_DEATH({ [[maybe_unused]] volatile int value = *held; }, "use-after-poison");
}
#endif

namespace {

// Shared by all systems below, so it records the order among them. Tests call TakeDiary first to
// drop what an earlier one left.
std::vector<std::string> Diary;

struct Chronicler : System {
    std::string Called;
    void OnStartRunning() override { Diary.push_back("start " + Called); }
    void OnUpdate() override { Diary.push_back(Called); }
    void OnStopRunning() override { Diary.push_back("stop " + Called); }
};
struct Thrower : System {
    void OnUpdate() override { throw std::runtime_error("thrown on purpose"); }
};
// Switches itself off while it starts, so it never gets to its update. It is still owed a stop,
// which arrives in the next update as "stop " because its name is empty.
struct OnceOnly : Chronicler {
    void OnStartRunning() override {
        Diary.push_back("once");
        Enabled = false;
    }
};
struct BadStarter : Chronicler {
    void OnStartRunning() override { throw std::runtime_error("thrown on purpose"); }
};
struct WhileHealth : Chronicler {
    // Lets the system run only while some entity has Health.
    void OnCreate() override { RequireForUpdate<Health>(); }
};

std::vector<std::string> TakeDiary() {
    return std::exchange(Diary, {});
}
using Lines = std::vector<std::string>;

} // namespace

TEST(World, SystemsStartAndStopWithTheirSwitch) {
    TakeDiary();
    World world("test");
    auto& a = world.AddSystem<Chronicler>();
    a.Called = "a";
    Log::SetTerminal(false);
    world.AddSystem<Thrower>();
    auto& b = world.AddSystem<OnceOnly>();
    auto& c = world.AddSystem<WhileHealth>();
    c.Called = "c";

    world.Update(0.02);
    EXPECT_EQ(TakeDiary(), (Lines{"start a", "a", "once"}));
    world.Entities.Create(Health{1});
    world.Update(0.04);
    // 0.04 s make two fixed steps. The first brings the stop owed to b and the start of c, the
    // second just the updates of a and c. The Thrower in between throws each time without holding
    // up the others.
    EXPECT_EQ(TakeDiary(), (Lines{"a", "stop ", "start c", "c", "a", "c"}));

    a.Enabled = false;
    b.Enabled = true;
    world.Entities.Destroy(world.Entities.SingletonEntity<Health>());
    world.Update(0.02);
    EXPECT_EQ(TakeDiary(), (Lines{"stop a", "once", "stop c"}));

    a.Enabled = true;
    world.Update(0.02);
    TakeDiary();
    System* root = world.FindSystem("SimulationGroup");
    root->Enabled = false;
    // Switching off the group writes nothing by itself; the stop follows in the next update, and
    // just for a, the only member still running.
    EXPECT_EQ(TakeDiary(), Lines{});
    world.Update(0.02);
    EXPECT_EQ(TakeDiary(), Lines{"stop a"});
    world.Update(0.3);
    root->Enabled = true;
    world.Update(0.02);
    EXPECT_EQ(TakeDiary(), (Lines{"start a", "a"})); // the time in between isn't caught up
    a.Enabled = false;
    // Delivers the pending stop without an update. The second call finds nothing left to deliver.
    world.DeliverStops();
    world.DeliverStops();
    EXPECT_EQ(TakeDiary(), Lines{"stop a"});
    Log::SetTerminal(true);
}

TEST(World, AnExceptionAtTheStartEndsThatUpdateOnly) {
    TakeDiary();
    World world("test");
    world.AddSystem<BadStarter>().Called = "bad";
    world.AddSystem<Chronicler>().Called = "next";
    Log::SetTerminal(false);
    world.Update(0.02);
    Log::SetTerminal(true);
    EXPECT_EQ(TakeDiary(), (Lines{"start next", "next"}));
    world.Update(0.02);
    // A start that threw still counts as a start: it isn't tried again, and the system goes on
    // with its updates.
    EXPECT_EQ(TakeDiary(), (Lines{"bad", "next"}));
}

TEST(World, FixedStepsFollowTheClockUpToACap) {
    TakeDiary();
    World world("test");
    world.AddSystem<Chronicler>().Called = "x";
    world.MaximumDeltaTime = 0.1;
    world.Update(0.01);
    EXPECT_TRUE(TakeDiary().empty());
    world.Update(0.01);
    EXPECT_EQ(TakeDiary().size(), 2u); // start and one step
    // Five seconds are capped to 0.1, which is five steps of 0.02.
    world.Update(5);
    EXPECT_EQ(TakeDiary().size(), 5u);
    // As a float, 0.02 is slightly less than the step. The shortfall adds up over 1000 updates and
    // still may not cost a step.
    for (int i = 0; i < 1000; i++)
        world.Update(0.02f);
    EXPECT_EQ(TakeDiary().size(), 1000u);
}

TEST(World, OrderTableSortsMembers) {
    auto names = [](std::vector<Place> members) {
        std::string line;
        for (const Place& place : Sort(std::move(members)))
            line += place.Name;
        return line;
    };
    EXPECT_EQ(names({"A", "B", "C"}), "ABC");
    // A is held back until C is out, while members without a wish keep the order in which they
    // were given. A circle of wishes has no order and throws.
    EXPECT_EQ(names({Place("A").After("C"), "B", "C"}), "BCA");
    EXPECT_EQ(names({"A", "B", Place("C").Before("A")}), "BCA");
    EXPECT_EQ(names({Place("A").Last(), "B", Place("C").First()}), "CBA");
    EXPECT_THROW(names({Place("A").After("B"), Place("B").After("A")}), std::logic_error);
}

TEST(Transform, WorldMatrixFollowsTheParents) {
    World world("test");
    auto& entities = world.Entities;
    // Its parent comes later in creation order, so going through the entities in that order would
    // use a matrix of the hand that is out of date.
    Entity sword = entities.Create(LocalTransform{{0, 0, 3}}, LocalToWorld{}); // older than who holds it
    Entity body = entities.Create(LocalTransform{{1, 0, 0}, 2, {1, 0, 0, 0}}, LocalToWorld{});
    Entity hand = entities.Create(LocalTransform{{0, 1, 0}}, LocalToWorld{}, Parent{body});
    Entity finger = entities.Create(LocalTransform{{0.5f, 0, 0}}, LocalToWorld{}, Parent{hand});
    entities.Add(sword, Parent{hand});
    auto at = [&](Entity entity) { return glm::vec3(entities.Get<LocalToWorld>(entity).Value[3]); };
    for (float x : {1.0f, 5.0f}) {
        entities.Get<LocalTransform>(body).Position.x = x;
        world.Update(0.02);
        // The body's scale of 2 reaches everything below it: the hand is 2 up, the finger 2 * 0.5
        // = 1 further along and the sword 2 * 3 = 6 deep.
        EXPECT_EQ(at(hand), glm::vec3(x, 2, 0));
        EXPECT_EQ(at(finger), glm::vec3(x + 1, 2, 0));
        EXPECT_EQ(at(sword), glm::vec3(x, 2, 6));
    }
    EXPECT_EQ(Transforms::Children(entities, body), std::vector{hand});
}
