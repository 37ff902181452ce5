/*
 * Checks how object pools hand out, take back and destroy scene objects, and how the registry
 * fills its pools from a table. Objects enter a pool as clones made ahead or through AddNewObject,
 * leave it through LoadObject and return through UnloadObject. The pool's flag decides whether it
 * keeps a source from which it can clone. Destroying takes effect at a step of the main loop, so
 * the tests step by zero seconds before they look for what is gone.
 */
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/time/frame_loop.h"
#include "foundation/pools/cache_system.h"

using namespace Quarvel;
using Engine::SceneObject;

namespace {

struct Pools : testing::Test {
    SceneObject& Template = Engine::Scenes::Active().Top.AddChild("Icon");

    ~Pools() override {
        // The registry is shared by the process, so its pools are disposed here and do not reach
        // the next test.
        CacheSystem::GetInstance()->Dispose();
        Engine::Destroy(Template);
        Engine::MainLoop().Step(0);
    }
};

} // namespace

TEST_F(Pools, ClonesMadeAheadAreHandedOutFirst) {
    ObjectPool pool("Made ahead", false);
    pool.SetCacheItems("Icon", Template, true, 3);
    // The clones are made from the template, which itself stays in its scene.
    EXPECT_EQ(Template.Scene(), &Engine::Scenes::Active());
    for (int i = 0; i < 3; i++) {
        PooledObject loaded = pool.LoadObject("Icon");
        EXPECT_TRUE(loaded.Object && loaded.IsNew);
        EXPECT_FALSE(loaded.Object->IsActive());
    }
    PooledObject none = pool.LoadObject("Icon");
    EXPECT_EQ(none.Object, nullptr);
    // IsNew tells two misses apart: false for a known name whose clones have run out, true for a
    // name the pool has not met.
    EXPECT_FALSE(none.IsNew);
    EXPECT_TRUE(pool.LoadObject("Unknown").IsNew);

    // On an entry that is already known and used up, a count of 1 adds nothing to hand out, while
    // a count of 2 does.
    pool.SetCacheItems("Icon", Template, true, 1);
    EXPECT_EQ(pool.LoadObject("Icon").Object, nullptr);
    pool.SetCacheItems("Icon", Template, true, 2);
    EXPECT_NE(pool.LoadObject("Icon").Object, nullptr);
    EXPECT_FALSE(pool.HasItem("Icon"));
    pool.Dispose();
}

TEST_F(Pools, TheLastIdleObjectStaysAsTheSource) {
    ObjectPool pool("With source", false);
    // The added object goes to the caller and is also the source, so HasItem is true and the next
    // load returns a clone of it.
    SceneObject& first = pool.AddNewObject("Icon", Template);
    EXPECT_TRUE(pool.HasItem("Icon"));
    PooledObject second = pool.LoadObject("Icon");
    EXPECT_TRUE(second.IsNew);
    EXPECT_NE(second.Object, &first);

    pool.UnloadObject("Icon", &first);
    // Returning an object twice must not store it twice, or two callers would get the same one.
    // The second load below checks this.
    pool.UnloadObject("Icon", &first);
    PooledObject again = pool.LoadObject("Icon");
    EXPECT_EQ(again.Object, &first);
    EXPECT_FALSE(again.IsNew);
    EXPECT_NE(pool.LoadObject("Icon").Object, &first);
    pool.Dispose();
}

TEST_F(Pools, WithoutASourceEveryIdleObjectIsHandedOut) {
    ObjectPool pool("Without source", true);
    SceneObject& only = pool.AddNewObject("Icon", Template);
    // With the flag set no source is kept, so there is nothing to clone while the object is in
    // use.
    EXPECT_FALSE(pool.HasItem("Icon"));
    // Puts the object under another parent, as a user of the pool would; UnloadObject has to
    // switch it off from there.
    only.MoveTo(Engine::Scenes::Active().Top);
    EXPECT_TRUE(only.IsActive());
    pool.UnloadObject("Icon", &only);
    EXPECT_FALSE(only.IsActive());
    EXPECT_EQ(pool.LoadObject("Icon").Object, &only);
    EXPECT_EQ(pool.LoadObject("Icon").Object, nullptr);
    pool.Dispose();
}

TEST_F(Pools, DestroyedObjectsAreSkipped) {
    ObjectPool pool("Destroyed", true);
    SceneObject &a = pool.AddNewObject("Icon", Template), &b = pool.AddNewObject("Icon", Template);
    // Becomes empty once the object is destroyed, unlike the plain reference b, which must not be
    // used after the step.
    Engine::Ref<SceneObject> gone = &b;
    pool.UnloadObject("Icon", &a);
    pool.UnloadObject("Icon", &b);
    Engine::Destroy(b);
    Engine::MainLoop().Step(0);
    // The reference is empty by now, so this returns nothing to the pool. The next load skips the
    // destroyed b and finds a.
    pool.UnloadObject("Icon", gone);
    EXPECT_EQ(pool.LoadObject("Icon").Object, &a);

    pool.UnloadObject("Icon", &a);
    Engine::Ref<SceneObject> last = &a;
    // Destroys the idle objects under this name, which the empty reference shows after the step.
    pool.Remove("Icon");
    Engine::MainLoop().Step(0);
    EXPECT_FALSE(last);
    EXPECT_FALSE(pool.HasItem("Icon"));

    SceneObject& kept = pool.AddNewObject("Icon", Template);
    // Moved out of the pool, the object survives Dispose. The disposed pool no longer takes it
    // back, so it stays active and the test destroys it.
    kept.MoveTo(Engine::Scenes::Active().Top);
    pool.Dispose();
    pool.UnloadObject("Icon", &kept);
    EXPECT_TRUE(kept.IsActive());
    Engine::Destroy(kept);
    // A disposed pool makes no clones ahead. AddNewObject still returns a clone, which then
    // belongs to the caller.
    pool.SetCacheItems("Icon", Template, true, 2);
    EXPECT_FALSE(pool.LoadObject("Icon").Object);
    SceneObject& late = pool.AddNewObject("Icon", Template);
    EXPECT_NE(&late, &Template);
    Engine::Destroy(late);
}

TEST_F(Pools, TheRegistryFillsItsPoolsFromTheTable) {
    // The process id keeps test runs that happen at the same time out of each other's folder.
    std::filesystem::path root =
        std::filesystem::temp_directory_path() / fmt::format("pools_test_{}", getpid());
    auto write = [&](const std::string& name, std::string_view json) {
        std::filesystem::create_directories(root / "Data");
        std::ofstream(root / "Data" / name) << json;
    };
    write("Icon.json", R"({"Name": "Icon"})");
    // The same prefab is listed twice for one pool. The later size counts: two loads succeed below
    // and the third finds nothing.
    write("CacheTable.json", R"({"CacheTable": {
        "_poolSizes": [
            {"Prefab": "Data/Icon", "PoolName": "ItemsContainer", "PoolSize": 9},
            {"Prefab": "Data/Icon", "PoolName": "ItemsContainer", "PoolSize": 2}],
        "_corePoolSizes": [{"_type": "Hero", "ItemId": 5, "ContentPrefix": 6, "PoolSize": 7}]}})");
    auto contentRoot = std::exchange(Engine::Assets::Root(), root);
    auto* table = Engine::Assets::Load<CacheTable>("Data/CacheTable");
    ASSERT_NE(table, nullptr);
    Engine::Assets::Root() = contentRoot;
    // The clones are made after this, so the prefab must have been loaded together with the table.
    std::filesystem::remove_all(root);
    ASSERT_EQ(table->GetCorePoolSizes().size(), 1u);
    EXPECT_EQ(table->GetCorePoolSizes()[0].ContentPrefix, 6);

    auto registry = CacheSystem::Create(std::make_shared<ObjectPool::Factory>(), *table);
    auto pool = CacheSystem::GetPool("ItemsContainer", true);
    EXPECT_EQ(pool, CacheSystem::GetPool("ItemsContainer", false));
    Engine::Ref<SceneObject> made = pool->LoadObject("Icon").Object;
    EXPECT_TRUE(made);
    EXPECT_NE(pool->LoadObject("Icon").Object, nullptr);
    EXPECT_EQ(pool->LoadObject("Icon").Object, nullptr);
    // Changes the count in the table by the item's name, in whichever pool it is listed.
    table->SetCount("Icon", 3);
    EXPECT_EQ(table->GetPoolSizes()["ItemsContainer"]["Icon"].Count, 3);

    CacheSystem::ClearPool("ItemsContainer");
    Engine::MainLoop().Step(0);
    // The object had been handed out but not moved elsewhere, so it goes with its pool. Asking for
    // the name again makes a new pool.
    EXPECT_FALSE(made);
    EXPECT_NE(CacheSystem::GetPool("ItemsContainer", true), pool);
    registry->Dispose();
    EXPECT_NE(CacheSystem::GetInstance(), registry);
}
